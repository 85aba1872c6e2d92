/*
 * Measures the player's card list, with the game's own widgets, tables and texts, at 5,000 cards.
 * HeroScreen starts the platform, registers what the screens need, loads the configuration and
 * binds the cards to the list. Scroll then moves the content, and Frame runs one frame and records
 * the canvas. Scrolling frames are compared with still ones, and their allocations are counted
 * once enough has been shown.
 */
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "bench/support/Allocations.h"
#include "bench/support/DrawList.h"
#include "bench/support/RatioBench.h"
#include "config/ConfigManager.h"
#include "framework/RegisterFramework.h"
#include "framework/services/AssetManager.h"
#include "look/RegisterLook.h"
#include "platform/app/Application.h"
#include "platform/app/Platform.h"
#include "platform/local/Localisation.h"
#include "platform/log/Log.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/CanvasPicture.h"
#include "session/model/Me.h"
#include "ui/RegisterScreens.h"
#include "ui/core/UIViewManager.h"
#include "ui/widgets/UICardList.h"

namespace {

using namespace VelmorGames;

constexpr int CARDS = 5000;
constexpr float PIXELS_PER_FRAME = 24;

// Gives an empty text when the file can't be opened.
std::string ReadShipped(const std::string& path) {
    std::ifstream file(Application::ShippedFolder() + "/" + path, std::ios::binary);
    std::stringstream bytes;
    bytes << file.rdbuf();
    return bytes.str();
}

// A screen with the player's 5,000 heroes, four in a row.
class HeroScreen {
public:
    HeroScreen() {
        Services services;
        services.m_clock = m_clock;
        Platform::Start(std::move(services));
        Application::ReadDevice();
        // Comes after ReadDevice, so that this size is the one that stands, the same as in
        // bench::Draw.
        Application::Device().m_screenSize = {1080, 1920};
        RegisterFramework();
        RegisterScreenFramework();
        // Needed before the cards, which are made from templates by id.
        LoadTables();
        Localisation::Parse("English", ReadShipped("Localized/English.csv"));
        Localisation::SetCurrent("English");
        Me::Create();
        SceneObject::Create("services")->Add<AssetManager>();
        SceneObject::Create("services")->Add<UIViewManager>();

        SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
        m_canvas = canvas->Add<Canvas>();
        m_list =
            Clone(Templates::Parse("list", "<Object from='UI/Widgets/UICardList' size='960,1800'/>"), canvas)
                ->Get<UICardList>();
        constexpr int HEROES[] = {101001, 101002, 102001, 102002, 103001,
                                  103002, 104001, 104002, 105001, 106001};
        for (int i = 0; i < CARDS; ++i) {
            // Hero, quality and level each go round at their own pace, 10, 11 and 99 cards long:
            // card 123 is hero 102002 with quality 3, level 25 and no lock.
            const std::shared_ptr<Card> card = Card::CreateFromTemplate(HEROES[i % 10]);
            card->LocalId = i + 1;
            card->SetQuality(1 + i % 11);
            card->SetLevel(1 + i % 99);
            m_cards.Add(std::make_shared<UICardItemViewModel>(card));
            m_cards[i]->IsLockProperty.Set(i % 7 == 0);
        }
        m_list->Bind(m_cards);
        // Ten frames let the list build its first cards before anything is measured.
        for (int i = 0; i < 10; ++i)
            Frame();
    }
    ~HeroScreen() {
        Me::Destroy();
        Platform::Stop();
    }

    void Scroll() {
        UiRect* const content = m_list->Scroll()->Content();
        Vec2 place = content->AnchoredPosition();
        place.y += PIXELS_PER_FRAME;
        // Starts again from the top before the end is reached, so that the 1,800 pixels of the
        // list stay filled: with a content of 10,000, the place after 7,992 is 0.
        if (place.y > content->Size().y - 2000) place.y = 0;
        content->SetAnchoredPosition(place);
    }
    const UiDrawList& Frame() {
        m_clock->Advance(TimeSpan::FromMs(16));
        Platform::RunFrame();
        return m_canvas->Picture().Record();
    }

private:
    static void LoadTables() {
        // A new configuration for each screen, as the library enters a measurement several times
        // and a screen is made each time.
        ConfigManager::Renew();
        ConfigManager& config = ConfigManager::Instance();
        config.BeginLoad();
        for (const char* const table : {"HerosConfig", "HeroClasssConfig", "HeroGrowthsConfig", "TextsConfig",
                                        "SkillsConfig", "SkillLevelsConfig"})
            config.LoadAsset(table, Codec::AsBytes(ReadShipped("Tables/" + std::string(table) + ".bytes")));
    }

    std::shared_ptr<ManualClock> m_clock = std::make_shared<ManualClock>();
    Collection<std::shared_ptr<UICardItemViewModel>> m_cards;
    Canvas* m_canvas;
    UICardList* m_list;
};

void DrawScrolling(benchmark::State& state) {
    HeroScreen screen;
    for (auto _ : state) {
        screen.Scroll();
        bench::Draw(screen.Frame());
    }
}

// The same frames without a Scroll, so that the ratio shows what moving adds.
void DrawStill(benchmark::State& state) {
    HeroScreen screen;
    for (auto _ : state)
        bench::Draw(screen.Frame());
}

double CountAllocations() {
    HeroScreen screen;
    constexpr int FRAMES = 1000;
    // Until every hero and level has been seen: letters and pictures are kept from their first showing on.
    for (int i = 0; i < 400; ++i) {
        screen.Scroll();
        screen.Frame();
    }
    const size_t before = AllocationCount();
    for (int i = 0; i < FRAMES; ++i) {
        screen.Scroll();
        screen.Frame();
    }
    // An average: one allocation in the 1,000 frames gives 0.001, which is printed as 0.00 but is
    // still over the limit of 0.
    return static_cast<double>(AllocationCount() - before) / FRAMES;
}

}  // namespace

int main(int argc, char** argv) {
    platform::Log::SetConsole(false);
    look::RegisterLook();
    bench::AddRatio("ui.scrolling_5000_cards", 2, DrawScrolling, DrawStill);
    bench::AddFigure("ui.allocations_in_a_scrolled_frame", 0, CountAllocations);
    return bench::RunRatios(argc, argv);
}
