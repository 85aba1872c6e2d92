/*
 * Queues the announcements of what the player has gained and hands them to UIViewManager one at a
 * time. The Push methods only append to or amend m_actionList; PopAction picks the next entry,
 * moves it into m_activeAction and opens it. While m_activeAction is set nothing further is
 * popped, so a view has to give its parameter back through OnActionDone, which frees the slot and
 * normally pops again. Offers and entries marked IsImmediatelyExecute can stay in the queue while
 * others pass them.
 */
#include "ui/core/UIActionManager.h"

#include <algorithm>
#include <functional>

#include "session/interfaces/SceneFlow.h"
#include "ui/core/GainScreens.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {

UIActionManager::ParamTeamLevelUp::ParamTeamLevelUp(int oldLevel, int raisedLevel)
    : ActionParam(ActionType::OPEN_TEAM_LEVELUP_DLG), level(oldLevel), newLevel(raisedLevel) {
    // Makes PopAction leave a queued team level-up where it is until SetActionExecute clears the
    // flag. OpenTeamLevelUpDlg can still show one directly, since that path doesn't look at the
    // flag.
    IsImmediatelyExecute = true;
}

void UIActionManager::OnCreated() {
    SystemServiceComponent::OnCreated();
    // From here on, callers that know only the RewardQueue interface reach this object.
    RewardQueue::Provide(this);
}

void UIActionManager::Setup() {
    SystemServiceComponent::Setup();
    Reset();
}

void UIActionManager::Shutdown() {
    Reset();
}

// The hold on offers and the count of opened announcements survive this. A view that reports its
// end after a reset only causes the warning in OnActionDone, because its parameter is no longer
// the active one.
void UIActionManager::Reset() {
    m_actionList.clear();
    m_activeAction = nullptr;
}

void UIActionManager::TryReset() {
    if (m_activeAction) {
        m_logger.WarningFormat("Enter battle scene, TryReset _activeAction = {0}, _actionList count={1}",
                               m_activeAction->actType, GetActionListCount());
    }
    Reset();
}

// --- Showing

void UIActionManager::PopAction() {
    // What comes in while the lobby loads is shown there: it would go with the screens of before.
    if (m_activeAction || UIViewManager::Instance()->IsLoading()) return;
    // Offers come last, so that what one has brought shows before the next, and wait for the lobby: over a battle's
    // result nobody could buy them.
    const auto isOffer = [](const ActionPointer& action) {
        return action->actType == ActionType::OPEN_TIMELIMIT_PACKAGE_VIEW;
    };
    // Stable, so that both groups keep the order in which they were queued: offer, cards, rewards
    // becomes cards, rewards, offer.
    std::ranges::stable_partition(m_actionList, std::not_fn(isOffer));
    // A weak pointer that was never set counts as expired, so without a call of HoldOffersFor only
    // the lobby condition decides.
    const bool canOffer = SceneFlow::Current().IsLobbyActive() && m_offersWaitFor.expired();
    const auto isWaiting = [&](const ActionPointer& action) { return !canOffer && isOffer(action); };
    // Also true of an empty list. FinishAction is therefore raised when nothing is queued and when
    // only offers that can't be shown yet remain, but not when a flagged team level-up is still
    // held back.
    if (std::all_of(m_actionList.begin(), m_actionList.end(), isWaiting)) return FinishAction.Raise();
    const auto next = std::find_if(
        m_actionList.begin(), m_actionList.end(),
        [&](const ActionPointer& action) { return !action->IsImmediatelyExecute && !isWaiting(action); });
    if (next == m_actionList.end()) return;
    // The slot is filled before the view opens, so a PopAction called during the opening returns
    // at once. The pointer is copied out before erase, which invalidates the iterator.
    m_activeAction = *next;
    m_actionList.erase(next);
    OpenActive();
}

void UIActionManager::OpenActive() {
    UIViewManager& views = *UIViewManager::Instance();
    // A copy of its own keeps the parameter alive even if the view reports back during the call
    // and m_activeAction is cleared.
    const ActionPointer action = m_activeAction;
    ++m_openedCount;
    // The static casts below rely on each parameter's constructor setting the actType that belongs
    // to its class. A new type needs both its struct and a case here.
    switch (action->actType) {
        case ActionType::OPEN_TEAM_LEVELUP_DLG:
            m_logger.LogFormat("PopTeamLevelUpDlg[{0}]\r\n", GetActionListCount());
            return views.OpenTeamLevelUpDlg(std::static_pointer_cast<ParamTeamLevelUp>(action));
        case ActionType::OPEN_PLAYER_LEVELUP_VIEW:
            return views.OpenPlayerLevelUpView(std::static_pointer_cast<ParamPlayerLevelUp>(action));
        case ActionType::OPEN_SHOW_NEW_CARD_VIEW:
            return views.OpenNewCardListView(std::static_pointer_cast<ParamNewCardList>(action));
        case ActionType::OPEN_SHOW_REWAD_VIEW:
            return views.OpenRewardListView(std::static_pointer_cast<ParamRewardList>(action));
        case ActionType::OPEN_TIMELIMIT_PACKAGE_VIEW:
            return views.OpenPopupActivityBoardView(std::static_pointer_cast<ParamTimeLimitPackage>(action),
                                                    UIActivityTypeEnum::ValuePackage);
        case ActionType::OPEN_PLAYER_VIP_LEVEL_VIEW:
            return views.OpenPlayerVipLevelUpView(std::static_pointer_cast<ParamPlayerVipLevelUp>(action));
        case ActionType::UNKNOWN:
            // No view opens for this type, so nobody would call OnActionDone; the slot is freed
            // here to keep the queue from blocking.
            m_activeAction = nullptr;
    }
}

void UIActionManager::OnActionDone(const ActionPointer& doneParam, bool isPopNext) {
    // The null test comes first because a null parameter would otherwise equal an empty
    // m_activeAction and pass as a valid end.
    if (!doneParam || doneParam != m_activeAction) {
        m_logger.Warning("The done action is not the active action!\r\n");
        return;
    }
    m_activeAction = nullptr;
    // With isPopNext false the slot is free, but the rest of the queue waits for someone else's
    // PopAction.
    if (isPopNext) PopAction();
}

void UIActionManager::SetActionExecute(std::initializer_list<ActionType> actTypes) {
    // Clears the flag on entries queued now, not on later ones, and shows nothing by itself: a
    // PopAction has to follow.
    for (const ActionPointer& action : m_actionList) {
        if (std::find(actTypes.begin(), actTypes.end(), action->actType) != actTypes.end())
            action->IsImmediatelyExecute = false;
    }
}

// --- Queueing

void UIActionManager::OpenTeamLevelUpDlg(int preLevel, int newLevel) {
    if (m_activeAction || !m_actionList.empty()) {
        PushTeamLevelUpDlg(preLevel, newLevel);
        PopAction();
        return;
    }
    // With nothing active and nothing queued, the dialog skips the queue, and with it PopAction's
    // check for loading.
    m_activeAction = std::make_shared<ParamTeamLevelUp>(preLevel, newLevel);
    OpenActive();
}

void UIActionManager::PushTeamLevelUpDlg(int preLevel, int newLevel) {
    m_actionList.push_back(std::make_shared<ParamTeamLevelUp>(preLevel, newLevel));
    m_logger.LogFormat("PushTeamLevelUpDlg[{0}]\r\n", GetActionListCount());
}

template <class Param>
void UIActionManager::PushLevels(int oldLevel, int newLevel) {
    // Looks for a queued entry of the same parameter class. One that is already being shown has
    // left the list, so it is neither replaced nor removed.
    const auto queued = std::find_if(
        m_actionList.begin(), m_actionList.end(),
        [](const ActionPointer& action) { return dynamic_cast<Param*>(action.get()) != nullptr; });
    // With 5 to 6 queued, a push of 5 to 7 takes over its place in the queue, while a push of 7 to
    // 7 removes it. With none queued, a push that raises nothing is ignored.
    if (queued == m_actionList.end()) {
        if (newLevel > oldLevel) m_actionList.push_back(std::make_shared<Param>(oldLevel, newLevel));
    } else if (newLevel > oldLevel) {
        *queued = std::make_shared<Param>(oldLevel, newLevel);
    } else {
        m_actionList.erase(queued);
    }
}

void UIActionManager::PushPlayerLevelUp(int oldLevel, int newLevel) {
    PushLevels<ParamPlayerLevelUp>(oldLevel, newLevel);
}

void UIActionManager::PushVipLevelUp(int oldLevel, int newLevel) {
    PushLevels<ParamPlayerVipLevelUp>(oldLevel, newLevel);
}

void UIActionManager::PushNewCardList(const std::vector<std::shared_ptr<Card>>& cardList) {
    m_actionList.push_back(std::make_shared<ParamNewCardList>(cardList));
}

void UIActionManager::PushNewCard(const std::shared_ptr<Card>& card) {
    // Searches from the back so that the card joins the most recent list. A list on display is no
    // longer in the queue, so a card that arrives meanwhile gets an entry of its own unless
    // another list is waiting.
    for (auto it = m_actionList.rbegin(); it != m_actionList.rend(); ++it) {
        if (ParamNewCardList* const cards = dynamic_cast<ParamNewCardList*>(it->get())) {
            cards->newCardList.push_back(card);
            return;
        }
    }
    PushNewCardList({card});
}

void UIActionManager::PushRewardList(const std::vector<std::shared_ptr<Item>>& list, bool isDecompose) {
    m_actionList.push_back(std::make_shared<ParamRewardList>(list, isDecompose));
}

void UIActionManager::PushTimeLimitPackage(int64_t endTime) {
    // The server tells of an offer again after each reconnection.
    const auto isSame = [endTime](const ActionPointer& action) {
        const auto* const offer = dynamic_cast<const ParamTimeLimitPackage*>(action.get());
        return offer && offer->endTime == endTime;
    };
    // With nothing active the cast yields null and the comparison is false. An offer counts as
    // known only while shown or queued; once closed, the same end time is queued again.
    if (isSame(m_activeAction) || std::any_of(m_actionList.begin(), m_actionList.end(), isSame)) return;
    m_actionList.push_back(std::make_shared<ParamTimeLimitPackage>(endTime));
}

}  // namespace VelmorGames
