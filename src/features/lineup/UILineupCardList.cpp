/*
 * Marks the heroes in the list who can't fight or who cost more. A cell follows IsLimitProperty of
 * its model from Bind to Unbind, and a limit and a lock share the grey of the icon, so Unlock
 * works out the state from both. The list adds the cost mark whenever it fills a cell.
 */
#include "features/lineup/UILineupCardList.h"

#include "ui/core/Links.h"
#include "ui/core/Tips.h"

namespace VelmorGames {

void UILineupCardItem::Describe(Description& d) {
    UICardListItem::Describe(d);
    VELMOR_LINKS(d, objCostUp, objLimit, objIsFriend);
}

void UILineupCardItem::Bind() {
    UICardListItem::Bind();
    // Ends the subscription to the former model, which could otherwise still change this cell.
    m_limit.Rearm();
    Model()->IsLimitProperty.Subscribe([this](bool isLimited) { SetLimit(isLimited); }).EndWith(m_limit);
    objIsFriend->SetActive(Model()->Card && !Model()->Card->FriendPlayerId.empty());
}
void UILineupCardItem::Unbind() {
    m_limit.Rearm();
    UICardListItem::Unbind();
}

void UILineupCardItem::SetCostUp(bool isCostUp) {
    objCostUp->SetActive(isCostUp);
}
void UILineupCardItem::SetLimit(bool isLimited) {
    isLimited ? Lock(true) : Unlock();
}
void UILineupCardItem::Lock(bool isLimit) {
    if (!isLimit) return UICardListItem::Lock(false);
    objLimit->SetActive(true);
    Icon()->SetGray(true);
}
void UILineupCardItem::Unlock() {
    // Lifting one mark must not lift the other. If a hero is limited and no longer locked, the
    // icon is unlocked but SetGray still gets true. Without a model both marks go.
    const bool isLimited = Model() && Model()->IsLimitProperty.Value();
    const bool isLocked = Model() && Model()->IsLockProperty.Value();
    objLimit->SetActive(isLimited);
    if (!isLocked) Icon()->Unlock();
    Icon()->SetGray(isLimited || isLocked);
}

void UILineupCardItem::OnIconClick(UICardIconComponent& icon) {
    // A locked hero gets no word about borrowing, but the click is passed on to the base class in
    // either case.
    if (Model() && !Model()->IsLockProperty.Value()) {
        if (Model()->LimitStatus == CardLimitStatus::BorrowMazeLimit)
            ShowPrompt("UI__MERCENARY_USED_TIP_MAZE");
        if (Model()->LimitStatus == CardLimitStatus::BorrowMainLimit)
            ShowPrompt("UI__MERCENARY_USED_TIP_STAGE");
    }
    UICardListItem::OnIconClick(icon);
}

void UILineupCardList::UpdateItem(SceneObject* item, int index, int realIndex) {
    UICardList::UpdateItem(item, index, realIndex);
    const std::shared_ptr<Card>& card = Item(realIndex)->Card;
    if (UILineupCardItem* const cell = item->Get<UILineupCardItem>())
        cell->SetCostUp(card && CheckCostUp && CheckCostUp(*card));
}

}  // namespace VelmorGames
