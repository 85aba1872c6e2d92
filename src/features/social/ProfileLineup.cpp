/*
 * Lets the player seat heroes in the line-up that the profile shows. The view model works on its
 * own copy of the formation, so nothing changes for the player until OnConfirmClick sends it. A
 * tap on a listed card or a seated one takes the same path: the model seats or unseats the card,
 * CheckLock renews the marks on the tiles, and MarkStale has the seats drawn again. InitLineup has
 * to run before the first Refresh, which reads Formation by seat.
 */
#include "features/social/ProfileLineup.h"

#include <algorithm>

#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/UIFilterControl.h"

namespace VelmorGames {
namespace {

constexpr int NOBODY = -1;

}  // namespace

void UIPopupProfileFormationEditConfirmViewModel::InitLineup(size_t seats) {
    Formation = Me::Instance()->Formation;
    // With four seats, a saved {7, 9} becomes {7, 9, -1, -1}; if card 9 is gone, the loop below
    // leaves {7, -1, -1, -1}.
    Formation.resize(seats, NOBODY);
    for (int& localId : Formation) {
        if (!Me::Instance()->GetCardByLocalId(localId)) localId = NOBODY;
    }
    CheckLock();
}

bool UIPopupProfileFormationEditConfirmViewModel::OnItemClicked(int localId) {
    auto seat = std::ranges::find(Formation, localId);
    const bool isSeated = seat != Formation.end();
    // A card not yet seated looks for the first gap, so seats emptied in the middle are filled
    // before later ones.
    if (!isSeated) seat = std::ranges::find(Formation, NOBODY);
    if (seat == Formation.end()) return false;
    *seat = isSeated ? NOBODY : localId;
    CheckLock();
    return true;
}

void UIPopupProfileFormationEditConfirmViewModel::CheckLock() {
    for (const Tile& tile : CardList) {
        const bool isSeated = std::ranges::count(Formation, tile->CardLocalId) > 0;
        // Compares template ids, not local ids: a second copy of a seated hero is locked, while
        // the seated copy itself stays free to be tapped out.
        const bool hasDouble = std::ranges::any_of(Formation, [&tile](int localId) {
            const std::shared_ptr<Card> seated = Me::Instance()->GetCardByLocalId(localId);
            return seated && seated->Id == tile->TemplateID;
        });
        tile->IsSelectedProperty.Set(isSeated);
        tile->IsLockProperty.Set(hasDouble && !isSeated);
    }
}

void UIPopupProfileFormationEditConfirmViewModel::GetFilterCards(bool isFilterFaction, int filterID) {
    std::vector<Tile> shown = CardList;
    std::erase_if(shown, [&](const Tile& tile) {
        // Filter 0 lets everything through. BindList shares its tiles with CardList, so marks set
        // by CheckLock also reach the tiles now filtered out.
        return filterID != 0 && filterID != (isFilterFaction ? tile->Faction : tile->Profession);
    });
    BindList.Clear();
    BindList.AddRange(shown);
}

void UIPopupProfileFormationEditConfirmView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, listCards, filterControl);
    d.Template("objCardItem", objCardItem).Field("objLineupSlots", objLineupSlots);
    VELMOR_HANDLERS(d, OnConfirmClick, OnCancelClick);
}

void UIPopupProfileFormationEditConfirmView::Bind() {
    UIPopupViewBase::Bind();
    m_seats.clear();
    // As many rows as InitLineup gives seats to Formation, so one index serves both in Refresh.
    m_seats.resize(objLineupSlots.size());
    Model()->InitLineup(objLineupSlots.size());
    Model()->GetFilterCards(false, 0);
    filterControl->FilterCallback = [this](bool isFaction, int id) {
        Model()->GetFilterCards(isFaction, id);
    };
    listCards->OnItemClicked = [this](UICardIconComponent& icon) { OnItemClicked(icon.GetData()); };
    listCards->Bind(Model()->BindList);
    MarkStale();
}
void UIPopupProfileFormationEditConfirmView::Unbind() {
    // The callback holds this view, so it is dropped before the view is unbound.
    filterControl->FilterCallback = nullptr;
    listCards->Clear();
    UIPopupViewBase::Unbind();
}

void UIPopupProfileFormationEditConfirmView::Refresh() {
    if (!Model()) return;
    for (size_t i = 0; i < m_seats.size(); ++i) {
        std::vector<std::shared_ptr<Card>> seated = {Me::Instance()->GetCardByLocalId(Model()->Formation[i])};
        // An empty seat must fill its slot with no cards, not with one null card.
        if (!seated.front()) seated.clear();
        m_seats[i].Fill(objCardItem.Get(), objLineupSlots[i].Get(), seated,
                        [this](auto& item, const auto& card) {
                            item.SetViewModelObject(std::make_shared<UIPlayerLineupItemViewModel>(card));
                            item.OnItemClicked = [this](const UIPlayerLineupItemViewModel& tapped) {
                                OnItemClicked(tapped.Card);
                            };
                        });
    }
}

void UIPopupProfileFormationEditConfirmView::OnItemClicked(const std::shared_ptr<Card>& card) {
    if (!card) return;
    if (!Model()->OnItemClicked(card->LocalId)) VelmorGames::ShowPrompt("TEXT_MSG_MAIN_LINEUP_IS_FULL");
    MarkStale();
}

void UIPopupProfileFormationEditConfirmView::OnConfirmClick() {
    Ask(Network::NetFormationShowSet(Model()->Formation), {},
        [this](const auto&) { SetResult(DialogResult::OK); });
}

}  // namespace VelmorGames
