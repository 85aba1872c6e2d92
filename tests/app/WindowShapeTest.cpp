/*
 * Compares two layouts of a screen in the TALL window: one that was opened in WIDE and lived
 * through the change, and one opened afresh. PlacesOn() lets the screen settle and has Collect()
 * note each active rectangle under its path, and the paths join the two layouts. Each screen is
 * revoked before the next is opened.
 */
#include "app/Visit.h"
#include "platform/app/Application.h"

namespace VelmorGames {
namespace {

constexpr Int2 WIDE{1440, 1080}, TALL{886, 1920};

// A screen that was open while the window got another shape looks as one that is opened in it.
class WindowShape : public Visit {
protected:
    using Places = std::map<std::string, Rect>;

    static void Collect(const SceneObject& object, const std::string& path, Places& places) {
        // An inactive object hides its children too, so the whole branch is left out.
        if (!object.IsActiveSelf()) return;
        std::string name = path + "/" + object.Name();
        // Siblings may share a name: a second "/list/item" becomes "/list/item'", and its children
        // follow under that path.
        while (places.contains(name))
            name += "'";
        if (object.Rect()) places[name] = object.Rect()->ScreenRect();
        for (const SceneObject* const child : object.Children())
            Collect(*child, name, places);
    }
    Places PlacesOn(const UIScreenController& screen) {
        m_platform.Run(2);
        Places places;
        // Without a view the map stays empty, which the check on the number of places catches.
        if (screen.GetBindView()) Collect(*screen.GetBindView()->PanelObject(), "", places);
        return places;
    }
    static bool IsSame(const Rect& a, const Rect& b) {
        // Each of the four edges may be off by less than 3: 10 and 12.9 are the same, 10 and 13
        // are not.
        constexpr float PIXELS = 3;
        return std::abs(a.x - b.x) < PIXELS && std::abs(a.y - b.y) < PIXELS &&
               std::abs(a.XMax() - b.XMax()) < PIXELS && std::abs(a.YMax() - b.YMax()) < PIXELS;
    }
};

TEST_F(WindowShape, MayChangeWhileAScreenIsOpen) {
    EnterVillage();
    for (const char* const stem :
         {"UIBounty", "UICardAdvanced", "UIChapter", "UIDrawCard", "UIFriends", "UIMailBox", "UIMap",
          "UIMateGroup", "UIMaze", "UIPVP", "UIPack", "UIProfile", "UIShop", "UISpiritualLink", "UITask",
          "UITower", "UIVarietyStore"}) {
        SCOPED_TRACE(stem);
        const auto screen = std::dynamic_pointer_cast<UIScreenController>(
            GameKernel::Container().Resolve<Controller>(std::string(stem) + "ViewModel"));
        platform::Application::Device().m_screenSize = WIDE;
        ASSERT_TRUE(OpenScreen(stem));
        PlacesOn(*screen);
        platform::Application::Device().m_screenSize = TALL;
        const Places changed = PlacesOn(*screen);
        UIViewManager::Instance()->RevokeCurrentScreen();
        m_platform.Run(1);
        ASSERT_TRUE(OpenScreen(stem));
        // The second call runs two seconds after the first, so whatever differs between them moves
        // by itself and can't be compared.
        const Places fresh = PlacesOn(*screen), later = PlacesOn(*screen);
        EXPECT_GT(fresh.size(), 20u);
        for (const auto& [name, place] : fresh) {
            const auto former = changed.find(name), next = later.find(name);
            if (former == changed.end() || next == later.end() || !IsSame(place, next->second))
                continue;  // it moves
            EXPECT_TRUE(IsSame(place, former->second)) << name;
        }
        UIViewManager::Instance()->RevokeCurrentScreen();
        m_platform.Run(1);
    }
}

}  // namespace
}  // namespace VelmorGames
