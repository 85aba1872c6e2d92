#pragma once

#include <cstdint>
#include <deque>
#include <initializer_list>
#include <memory>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "session/interfaces/RewardQueue.h"

namespace VelmorGames {

class Card;
class Item;

// Announces what the player has gained: popups and screens in the order in which they were queued, offers last,
// each after the one before has been closed. Whoever queues one also pops, or leaves that to the lobby.
class UIActionManager : public SystemServiceComponent<UIActionManager>, public RewardQueue {
    VELMOR_CLASS(UIActionManager);

    enum class ActionType {
        UNKNOWN,
        OPEN_TEAM_LEVELUP_DLG,
        OPEN_PLAYER_LEVELUP_VIEW,
        OPEN_SHOW_NEW_CARD_VIEW,
        OPEN_SHOW_REWAD_VIEW,
        OPEN_TIMELIMIT_PACKAGE_VIEW,
        OPEN_PLAYER_VIP_LEVEL_VIEW,
    };
    struct ActionParam {
        ActionType actType = ActionType::UNKNOWN;
        int actId = 0;
        bool IsImmediatelyExecute = false;  // passed over by PopAction

        explicit ActionParam(ActionType type = ActionType::UNKNOWN) : actType(type) {}
        virtual ~ActionParam() = default;
    };
    struct ParamTeamLevelUp : ActionParam {
        ParamTeamLevelUp(int oldLevel, int raisedLevel);
        int level, newLevel;
    };
    struct ParamPlayerLevelUp : ActionParam {
        ParamPlayerLevelUp(int from, int to)
            : ActionParam(ActionType::OPEN_PLAYER_LEVELUP_VIEW), oldLevel(from), newLevel(to) {}
        int oldLevel, newLevel;
    };
    struct ParamNewCardList : ActionParam {
        explicit ParamNewCardList(std::vector<std::shared_ptr<Card>> cards)
            : ActionParam(ActionType::OPEN_SHOW_NEW_CARD_VIEW), newCardList(std::move(cards)) {}
        std::vector<std::shared_ptr<Card>> newCardList;
    };
    struct ParamRewardList : ActionParam {
        ParamRewardList(std::vector<std::shared_ptr<Item>> items, bool isDecompose)
            : ActionParam(ActionType::OPEN_SHOW_REWAD_VIEW),
              ItemList(std::move(items)),
              IsDecompose(isDecompose) {}
        std::vector<std::shared_ptr<Item>> ItemList;
        bool IsDecompose;
    };
    struct ParamTimeLimitPackage : ActionParam {
        explicit ParamTimeLimitPackage(int64_t end)
            : ActionParam(ActionType::OPEN_TIMELIMIT_PACKAGE_VIEW), endTime(end) {}
        int64_t endTime;  // Unix milliseconds
    };
    struct ParamPlayerVipLevelUp : ActionParam {
        ParamPlayerVipLevelUp(int from, int to)
            : ActionParam(ActionType::OPEN_PLAYER_VIP_LEVEL_VIEW), oldLevel(from), newLevel(to) {}
        int oldLevel, newLevel;
    };
    using ActionPointer = std::shared_ptr<ActionParam>;

    // Forgets everything queued and shown.
    void Reset();
    // The same when a battle begins; says so in the log when something was being shown.
    void TryReset();

    int GetActionListCount() const { return static_cast<int>(m_actionList.size()); }
    // Since the program began, the present one included.
    int OpenedCount() const { return m_openedCount; }
    // Shows the next one; does nothing while one is being shown.
    void PopAction() override;
    // Offers would tell what this screen is about to reveal. They come with the first pop after its view model's end.
    void HoldOffersFor(std::weak_ptr<const void> viewModel) { m_offersWaitFor = std::move(viewModel); }
    // An announcement has been closed. Ignored, with a warning, unless it is the one being shown.
    void OnActionDone(const ActionPointer& doneParam, bool isPopNext = true);
    // PopAction no longer passes over queued announcements of these types.
    void SetActionExecute(std::initializer_list<ActionType> actTypes);

    // At once when nothing else is to be shown, else in its turn.
    void OpenTeamLevelUpDlg(int preLevel, int newLevel);
    void PushTeamLevelUpDlg(int preLevel, int newLevel);
    // At most one of each is queued: a newer one takes its place.
    void PushPlayerLevelUp(int oldLevel, int newLevel) override;
    void PushVipLevelUp(int oldLevel, int newLevel) override;
    void PushNewCardList(const std::vector<std::shared_ptr<Card>>& cardList);
    // Joins the last queued list of new cards.
    void PushNewCard(const std::shared_ptr<Card>& card) override;
    void PushRewardList(const std::vector<std::shared_ptr<Item>>& list, bool isDecompose) override;
    void PushTimeLimitPackage(int64_t endTime) override;

    Signal<> FinishAction;  // a pop has found nothing to show

    void OnCreated() override;
    void Setup() override;
    void Shutdown() override;

private:
    template <class Param>
    void PushLevels(int oldLevel, int newLevel);
    void OpenActive();

    DebugLogger m_logger{"UIActionManager"};
    std::deque<ActionPointer> m_actionList;
    ActionPointer m_activeAction;
    std::weak_ptr<const void> m_offersWaitFor;
    int m_openedCount = 0;
};

}  // namespace VelmorGames
