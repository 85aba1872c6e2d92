#include <algorithm>

#include "app/Visit.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/content/Content.h"
#include "platform/template/Description.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"

namespace VelmorGames {
namespace {

using platform::Description;
using testing::IsEmpty;

class TemplatesTest : public Visit {};

bool IsHeard(const SceneObject* widget, const std::string& handler) {
    for (; widget; widget = widget->Parent())
        for (Component* const component : widget->Components())
            if (!Description(component, Description::Wanted::Handlers, handler).Handlers().empty())
                return true;
    return false;
}

// Widgets that look like any other and do nothing when touched. Only the help button that comes with each
// screen may stay hidden and without an answer.
std::vector<std::string> Unheard(const SceneObject* shown) {
    std::vector<std::string> unheard;
    for (Component* const widget : shown->InChildren<Component>(true)) {
        const Description d(widget, Description::Wanted::Fields);
        for (const Description::Entry& field : d.Entries()) {
            if (field.m_name != "click" && field.m_name != "change" && field.m_name != "submit") continue;
            const std::string call = field.m_type->m_print(field.m_field);
            const bool isHiddenHelp = call.starts_with("ShowHelp") && !widget->Object()->IsActiveSelf();
            if (call.empty() || isHiddenHelp || IsHeard(widget->Object(), call.substr(0, call.find(':'))))
                continue;
            unheard.push_back(widget->Object()->Path() + ": " + call);
        }
    }
    return unheard;
}

// What is misspelt is told with its file and line. Some templates were drawn before their code: only the
// classes that nobody has written yet, and links to them, may be missing there.
TEST_F(TemplatesTest, FitTheirClasses) {
    EnterVillage();
    int count = 0;
    for (const std::string& key : platform::Content::Keys()) {
        if (!key.starts_with("UI/")) continue;
        m_platform.Log.Clear();
        const auto shown = platform::Templates::Parse("all", "<Object from='" + key + "' active='false'/>");
        ASSERT_TRUE(shown) << key;
        SceneObject* const copy = platform::Clone(shown.get(), nullptr);
        // What has no code of its own stands in others.
        if (copy->Get<IViewBase>() || copy->Get<ViewComponent>()) {
            EXPECT_THAT(Unheard(copy), IsEmpty()) << key;
        }
        copy->Destroy();
        m_platform.Run(0);
        ++count;
        std::vector<std::string> warnings = m_platform.Log.Lines(LogKind::Warning);
        const auto isOfClass = [](const std::string& line) {
            return line.find("there is no class") != std::string::npos;
        };
        const auto isOfLink = [](const std::string& line) {
            return line.find("finds nothing for its link") != std::string::npos;
        };
        if (std::erase_if(warnings, isOfClass) > 0) std::erase_if(warnings, isOfLink);
        EXPECT_THAT(warnings, IsEmpty()) << key;
        EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty()) << key;
    }
    EXPECT_GT(count, 50);
}

// What is only there to be looked at may reach over them: touches go through it.
TEST_F(TemplatesTest, LeaveTheirButtonsInReach) {
    constexpr const char* SCREENS[] = {"UIActivity",        "UIBounty",      "UICardAdvanced",
                                       "UIChallenge",       "UIDrawCard",    "UIFriends",
                                       "UIManor",           "UIHeroRetreat", "UIItemPack",
                                       "UIMailBox",         "UIMap",         "UIPack",
                                       "UIMateGroup",       "UIPVP",         "UIShop",
                                       "UIResourceChapter", "UITask",        "UISurvivalChallenge",
                                       "UITower",           "UIVarietyStore"};
    EnterVillage();
    int count = 0;
    for (const char* const screen : SCREENS) {
        SCOPED_TRACE(screen);
        OpenScreen(screen);
        WaitUntilShown(screen);
        m_platform.Run(1);
        for (const platform::Button* const button : m_platform.Find(screen)->InChildren<platform::Button>()) {
            const SceneObject* const widget = button->Object();
            const SceneObject* const hit = platform::Input::TopmostAt(test::TestPlatform::CentreOf(widget));
            if (!hit || !hit->IsUnder(widget)) continue;  // scrolled away, or behind a lock
            test::TestPlatform::ExpectInReach(widget);
            ++count;
        }
        RevokeToBottom();
        m_platform.Run(1);
    }
    EXPECT_GT(count, 100);
}

}  // namespace
}  // namespace VelmorGames
