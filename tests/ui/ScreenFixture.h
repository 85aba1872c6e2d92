/*
 * Boots a game with the services that screens need and gives tests the means to open screens, let
 * time pass and read the result. The macro makes a view model, a controller and a view for each
 * bare screen; the constructor registers them, adds services and canvas, and boots only then.
 * After that two listeners collect log complaints and screen events, so that a test can compare
 * whole sequences as short texts. Test classes derive from it beside testing::Test.
 */
#pragma once

#include <string>
#include <vector>

#include "framework/KernelFixture.h"
#include "framework/mvvm/JsonStream.h"
#include "platform/ui/Canvas.h"
#include "ui/RegisterScreens.h"
#include "ui/core/RegisterScreen.h"
#include "ui/core/Screens.h"
#include "ui/core/UIActionManager.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/core/UIScreenView.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {

// A screen of its own name with nothing in it.
#define VELMOR_TEST_SCREEN(Stem)                                            \
    class Stem##ViewModel : public UIScreenViewModel {                      \
        VELMOR_CLASS(Stem##ViewModel);                                      \
        using UIScreenViewModel::UIScreenViewModel;                         \
        int Number = 0;                                                     \
        void Read(ISerializerStream& stream) override {                     \
            UIScreenViewModel::Read(stream);                                \
            Number = stream.DeserializeInt("Number");                       \
        }                                                                   \
        void Write(ISerializerStream& stream) const override {              \
            UIScreenViewModel::Write(stream);                               \
            stream.SerializeInt("Number", Number);                          \
        }                                                                   \
    };                                                                      \
    class Stem##Controller : public UIScreenControllerOf<Stem##ViewModel> { \
        VELMOR_CLASS(Stem##Controller);                                     \
        void SetFullScreen(bool isFull) {                                   \
            m_isFullScreen = isFull;                                        \
        }                                                                   \
        void SetSlidePanel(bool isSlidePanel) {                             \
            m_isSlidePanel = isSlidePanel;                                  \
        }                                                                   \
    };                                                                      \
    class Stem##View : public UIScreenView<Stem##ViewModel> {               \
        VELMOR_CLASS(Stem##View);                                           \
    }

// Number is the one value these models save beyond their base, which tells a screen that came back
// from a fresh one holding 0. Read and Write both begin with the base. SetFullScreen and
// SetSlidePanel let a test choose the kind of screen, and must be called before it is opened to
// count for that opening.
VELMOR_TEST_SCREEN(UIInn);
VELMOR_TEST_SCREEN(UIShop);
VELMOR_TEST_SCREEN(UIForge);
VELMOR_TEST_SCREEN(UIMap);

// A game with the screens' services, a main canvas and four screens, as the lobby leaves it.
class ScreenFixture {
public:
    // The order matters: screens, services and canvas are in place before Boot, so that they are
    // there when the game starts.
    ScreenFixture() {
        RegisterScreenFramework();
        RegisterScreenControllers(GameKernel::Container());
        Register<UIInnController, UIInnView>();
        Register<UIShopController, UIShopView>();
        Register<UIForgeController, UIForgeView>();
        Register<UIMapController, UIMapView>();

        m_game.Add<AssetManager>();
        m_views = m_game.Add<UIViewManager>();
        m_queue = m_game.Add<UIActionManager>();
        SceneObject* const canvas = SceneObject::CreateUi("Canvas", nullptr);
        canvas->Add<Canvas>();
        canvas->Add<UIMainCanvas>();
        m_game.Boot();
        m_game.Step();  // the first one tells services of the whole start
        // Listening begins after the start, so complaints from booting don't enter the counts of a
        // test.
        m_log = DebugPublisher::Listener().Subscribe([this](const LoggerEntry& entry) {
            if (entry.Type == LogType::Error || entry.Type == LogType::Warning)
                m_complaints.emplace_back(entry.Message);
        });
        // Nothing has been saved yet, so no screen comes back. It runs before the listener below
        // is set up.
        m_views->Restore();
        GameKernel::EventAggregator().Receive<ScreenSwitchEvent>().Subscribe([this](const auto& event) {
            // Indexed by the number of the ScreenState, so the names must stand in the order of
            // that enum.
            static constexpr const char* STATES[] = {"None",      "Init",       "Perform",
                                                     "Performed", "Revoke",     "Revoking",
                                                     "Destroyed", "Foreground", "Background"};
            const std::string name = ReplaceAll(event.Screen->ClassName(), "Controller", "");
            if (event.State != ScreenState::None)
                m_events += name.substr(2) + STATES[static_cast<int>(event.State)] + " ";
        });
    }

    // m_game is declared first and so destroyed last. Without this, a line logged during its end
    // could reach m_complaints when that is gone.
    ~ScreenFixture() { m_log.End(); }

    template <class Controller>
    Controller& Get() {
        return *GameKernel::Container().Resolve<Controller>();
    }
    // With a template that has the view alone.
    template <class Controller, class View>
    void Register() {
        RegisterScreen<Controller, View>(GameKernel::Container());
        const std::string view(TypeName<View>());
        // UIInnView gets the template "UI/UIInn.xml", stretched over its parent. ReplaceAll
        // removes "View" wherever it stands, so a name may hold it at the end alone.
        m_game.m_platform.Content.Add("UI/" + ReplaceAll(view, "View", "") + ".xml",
                                      "<Object anchors='0,0,1,1'><" + view + "/></Object>");
    }
    // Opens it and waits until it is shown.
    template <class Model>
    void Open(const PerformOptions& options = {}) {
        bool isOpen = false;
        EXPECT_TRUE(OpenScreen<Model>(nullptr, options, [&] { isOpen = true; }));
        m_game.RunUntil([&] { return isOpen; });
        // The callback can come before the last movements are over, so a further half second
        // passes before the test goes on.
        Settle();
    }
    // Half a second covers one opening or closing in these tests. Where one step has to follow
    // another, they call it twice.
    void Settle() { m_game.m_platform.Run(0.5f); }

    // "Inn 20, Shop 40": bottom first, with depths.
    std::string Stack() const {
        std::string text;
        // GetScreens lists the top screen first, hence the walk from the back.
        std::vector<UIScreenController*> screens = m_views->GetScreens(0, 0);
        for (auto it = screens.rbegin(); it != screens.rend(); ++it) {
            if (!text.empty()) text += ", ";
            text += ReplaceAll((*it)->ClassName(), "Controller", "").substr(2) + " " +
                    std::to_string((*it)->PanelDepthSeaLevel());
        }
        return text;
    }
    // How many error and warning lines have this text in them.
    int Complaints(std::string_view text) const {
        // Looks for a part of the line, not the whole. An empty text would count every line.
        return static_cast<int>(
            std::count_if(m_complaints.begin(), m_complaints.end(),
                          [&](const std::string& line) { return line.find(text) != std::string::npos; }));
    }
    // Empties the list as it hands it over, so the next call tells only what happened since.
    std::string TakeEvents() { return std::exchange(m_events, ""); }
    int LivingViews() const {
        // Counted in the scene and not on the stack, so that the two can be held against each
        // other.
        return static_cast<int>(UIMainCanvas::MainCanvas()->Object()->InChildren<AnyScreenView>(true).size());
    }

    KernelFixture m_game;
    // Set by the constructor and owned by the game; nothing here deletes them.
    UIViewManager* m_views = nullptr;
    UIActionManager* m_queue = nullptr;
    std::string m_events;
    std::vector<std::string> m_complaints;
    Subscription m_log;
};

}  // namespace VelmorGames
