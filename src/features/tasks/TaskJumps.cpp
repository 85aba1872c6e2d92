/*
 * Turns the place named in a task's table row into a change of screen. DoJumpScreen hands DoDump
 * to Revoke, and DoDump takes one of three ways: down to the bottom for the village, a popup for
 * the quick rewards, or a lobby screen found in JUMPS. For a screen the view model is made first,
 * then set up by the table's own function, then by one registered through PrepareTaskJump, and
 * last given to the lobby.
 */
#include "features/tasks/TaskJumps.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>

#include "features/bounty/UIBounty.h"
#include "features/cards/retreat/UIHeroRetreat.h"
#include "features/idle/IdlePopups.h"
#include "features/shop/UIVarietyStore.h"
#include "features/tasks/UITask.h"
#include "framework/kernel/GameManager.h"
#include "platform/time/Time.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LobbyPanelType.h"

namespace VelmorGames {
namespace {

constexpr RevokeOptions AT_ONCE{.PlayEnterEffects = false, .PlayExitEffects = false};

// A collected row makes way for the next: a quick tap in the same place still means to collect.
constexpr platform::TimeSpan ROWS_MOVE = platform::TimeSpan::FromMs(700);

// Its screen's stem, where that has another name, and what is set before it opens.
struct Jump {
    std::string_view m_name;
    // Empty when m_name is the stem as well. "UIProfileSetting" has "UIProfile" here, so its model
    // is created as "UIProfileViewModel".
    std::string_view m_screen{};
    void (*m_prepare)(UIScreenViewModel& screen) = nullptr;
};

constexpr Jump JUMPS[] = {
    {"UIActivity"},
    {"UIBounty"},
    {"UIBountyTeam", "UIBounty",
     [](UIScreenViewModel& screen) {
         // A cast to a reference throws when the model is of another class, so the stem in this
         // entry and the class in the cast have to belong together.
         dynamic_cast<UIBountyViewModel&>(screen).Mode = UIBountyViewModel::ModeEnum::team;
     }},
    {"UICardAdvanced"},
    {"UIChapter"},
    {"UIDrawCard"},
    {"UIFriends"},
    {"UIHeroRetreat"},
    {"UIHeroRetreatRetire", "UIHeroRetreat",
     [](UIScreenViewModel& screen) {
         dynamic_cast<UIHeroRetreatViewModel&>(screen).Type = UIHeroRetreatViewModel::ShowTypeEnum::Retire;
     }},
    {"UIItemPack"},
    {"UIMailBox"},
    {"UIMap"},
    {"UIMateGroup"},
    {"UIMaze"},
    {"UIPVP"},
    {"UIPack"},
    {"UIProfileSetting", "UIProfile"},
    {"UIResourceChapter"},
    {"UIRobotized"},
    {"UIShop"},
    {"UISpiritualLink"},
    {"UISurvivalChallenge"},
    {"UITask"},
    {"UITower"},
    {"UIVarietyStore"},
    {"UIVarietyStoreMaze", "UIVarietyStore",
     [](UIScreenViewModel& screen) {
         dynamic_cast<UIVarietyStoreViewModel&>(screen).StoreTypeProperty.Set(ShopType::Maze);
     }},
};
constexpr std::string_view QUICK_REWARDS = "UIPopupFastReward", VILLAGE = "LobbyScene";

const Jump* FindJump(std::string_view name) {
    const auto* const jump = std::ranges::find(JUMPS, name, &Jump::m_name);
    return jump == std::end(JUMPS) ? nullptr : jump;
}

std::map<std::string, std::function<void(UIScreenViewModel&)>, std::less<>>& Preparations() {
    static std::map<std::string, std::function<void(UIScreenViewModel&)>, std::less<>> preparations;
    return preparations;
}

}  // namespace

// A second call for the same name replaces the first function. Names are not checked here: one
// that is missing from JUMPS is stored, but DoDump returns before it would look it up.
void PrepareTaskJump(std::string_view name, std::function<void(UIScreenViewModel&)> prepare) {
    Preparations()[std::string(name)] = std::move(prepare);
}
// The two places that open no lobby screen are not in JUMPS, so they are compared on their own.
bool IsTaskJump(std::string_view name) {
    return name == QUICK_REWARDS || name == VILLAGE || FindJump(name);
}

void UITaskController::DoJumpScreen(const UITaskItemViewModel& task) {
    // A tap 500 ms after the last collecting is dropped, one at 700 ms or later goes through.
    if (platform::Time::Unscaled() - m_lastCollected < ROWS_MOVE) return;
    const std::string jump = task.Template.Jump;
    // The callback keeps its own copy of the name, so it does not need the task to be there when
    // it runs. An empty name leads nowhere.
    if (!jump.empty()) Revoke([this, jump] { DoDump(jump); }, AT_ONCE);
}

void UITaskController::DoDump(const std::string& jump) {
    if (jump == VILLAGE) return RevokeToBottom(nullptr, AT_ONCE);
    if (jump == QUICK_REWARDS) return AskPopup<UIPopupFastRewardViewModel>().ForGood();
    const Jump* const found = FindJump(jump);
    ILobbyPanels* const lobby = GameManager::GetActiveScene<ILobbyPanels>();
    // By now the two special places are dealt with. Any other name needs both an entry and a
    // lobby, or nothing opens.
    if (!found || !lobby) return;
    const std::string screen(found->m_screen.empty() ? found->m_name : found->m_screen);
    const std::shared_ptr<UIScreenViewModel> model =
        UIScreenController::CreateSubScreen(screen + "ViewModel");
    if (model && found->m_prepare) found->m_prepare(*model);
    // Looked up by the place and not by its screen: "UIBountyTeam" and "UIBounty" open the same
    // screen but are prepared separately. It runs after the table's function and so can overrule
    // it.
    if (const auto prepare = Preparations().find(jump); model && prepare != Preparations().end())
        prepare->second(*model);
    lobby->OpenScreen(screen, model, false);
}

}  // namespace VelmorGames
