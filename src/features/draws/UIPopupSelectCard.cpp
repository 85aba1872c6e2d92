/*
 * Lets the player pick one hero from a recycling list. Filter copies the matching heroes from
 * CardList to BindList, Refill gives the list their count, and SetCardData fills a cell from
 * BindList by index. A tap stores the card in the model's SelectedCard, from where the asker reads
 * it after Yes.
 */
#include "features/draws/UIPopupSelectCard.h"

#include <string>

#include "platform/ui/RecyclingList.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UIFilterControl.h"

namespace VelmorGames {

void UIPopupSelectCardViewModel::Filter(const CardFilter& filter) {
    SelectedCard = nullptr;
    BindList.Clear();
    for (const auto& hero : CardList.Items()) {
        if (filter.Matches(hero->Faction, hero->Profession)) BindList.Add(hero);
    }
}

void UIPopupSelectCardView::Describe(Description& d) {
    VELMOR_LINKS(d, view, filterControl);
    VELMOR_HANDLERS(d, Sure, Cancel);
}

void UIPopupSelectCardView::Bind() {
    UIPopupViewBase::Bind();
    // BindList is filled by Filter alone, so this must run before the first Refill.
    Model()->Filter({});
    view->SetFill([this](SceneObject* cell, int index) { SetCardData(*cell, index); });
    filterControl->FilterCallback = [this](bool isFaction, int id) { RefreshLoopScrollView(isFaction, id); };
    Refill();
}
void UIPopupSelectCardView::Unbind() {
    filterControl->FilterCallback = nullptr;
    view->SetFill(nullptr);
    view->ClearCells();
    UIPopupViewBase::Unbind();
}
void UIPopupSelectCardView::DoArrange() {
    UIPopupViewBase::DoArrange();
    Refill();
}

void UIPopupSelectCardView::Refill() {
    view->SetCount(Model()->BindList.Count());
    view->Refill();
}

void UIPopupSelectCardView::SetCardData(SceneObject& cell, int index) {
    UICardItemView* const hero = cell.FirstInChildren<UICardItemView>(true);
    if (!hero) return;
    const std::shared_ptr<UICardItemViewModel>& item = Model()->BindList[index];
    hero->Object()->SetName(std::to_string(index));
    hero->OnItemClickedAsView = [this](const UICardItemView& chosen) { OnItemClick(chosen); };
    hero->SetViewModelObject(item);
    hero->SetBaseData(item->Card, true);
    // Cells are reused, so the mark follows the chosen card and not the tile. The first test keeps
    // a tile without a card from matching while SelectedCard is null.
    hero->SetSelected(item->Card && item->Card == Model()->SelectedCard);
}

void UIPopupSelectCardView::OnItemClick(const UICardItemView& chosen) {
    Model()->SelectedCard = chosen.ShownCard();
    for (const SceneObject* const cell : view->Cells()) {
        // This reaches the cells at hand; one filled later gets its mark in SetCardData.
        if (UICardItemView* const hero = cell->FirstInChildren<UICardItemView>(true))
            hero->SetSelected(hero == &chosen);
    }
}

void UIPopupSelectCardView::RefreshLoopScrollView(bool isFilterFaction, int filterId) {
    // One criterion at a time: choosing a faction drops the profession chosen before, and the
    // other way round.
    Model()->Filter(isFilterFaction ? CardFilter{.m_faction = filterId}
                                    : CardFilter{.m_profession = filterId});
    Refill();
}

void UIPopupSelectCardView::Sure() {
    if (Model()->SelectedCard) return SetResult(DialogResult::Yes);
    VelmorGames::ShowPrompt("UI_SPIRITUALLINK_MSG_SELECT_HERO_FIRST");
}

}  // namespace VelmorGames
