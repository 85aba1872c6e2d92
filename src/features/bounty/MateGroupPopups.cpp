/*
 * Runs the two popups that seat a hero in a bond. In the first a tap marks a candidate and keeps
 * its card; confirming raises SetCmd, and the popup stays until RespCmd reports that the seat is
 * taken. The second shows a single own hero from HeroProperty.
 */
#include "features/bounty/MateGroupPopups.h"

#include "ui/core/Links.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {

void UIPopupMateGroupActivateViewModel::OnItemClick(const UIMateGroupHeroItemViewModel& tapped) {
    m_chosen = tapped.Card;
    // Compares addresses, so one tile is marked even if several candidates are the same hero. The
    // others are cleared, among them whoever was marked for having the seat.
    for (const auto& candidate : CardList)
        candidate->IsSelectedProperty.Set(candidate.get() == &tapped);
}

void UIPopupMateGroupActivateView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, rows, list, textEmpty);
    VELMOR_HANDLERS(d, OnCancelClick, OnConfirmClick);
    d.Template("objTemplate", objTemplate);
}
void UIPopupMateGroupActivateView::Bind() {
    UIPopupViewBase::Bind();
    const auto& candidates = Model()->CardList.Items();
    textEmpty->SetActive(candidates.empty());
    list->SetActive(!candidates.empty());
    m_candidates.Fill(objTemplate.Get(), rows.Get(), candidates,
                      [this](UIMateGroupHeroItemView& tile, const auto& candidate) {
                          tile.SetViewModelObject(candidate);
                          // The tile reports the tap and doesn't mark itself, because its
                          // neighbours have to lose their marks as well.
                          tile.OnItemClicked = [this](const UIMateGroupHeroItemViewModel& tapped) {
                              Model()->OnItemClick(tapped);
                          };
                      });
    Model()->RespCmd.Subscribe([this] { SetResult(DialogResult::OK); }).EndWith(Bindings());
}
void UIPopupMateGroupActivateView::OnConfirmClick() {
    // A candidate who was marked from the start isn't chosen until tapped, so confirming without a
    // tap changes nothing and simply closes.
    if (!Model()->Chosen()) return SetResult(DialogResult::OK);
    Model()->SetCmd.Execute(Model());
}

void UIPopupMateGroupHighOrderActivateView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    d.Link("itemHero", itemHero, Optional).Link("iconHero", iconHero);
    VELMOR_HANDLERS(d, OnConfirmClick);
}
void UIPopupMateGroupHighOrderActivateView::Bind() {
    UIPopupViewBase::Bind();
    RefreshOn(Model()->HeroProperty);
}
void UIPopupMateGroupHighOrderActivateView::Refresh() {
    const auto& hero = Model()->HeroProperty.Value();
    if (itemHero) itemHero->SetViewModelObject(hero);
    // The property may still be without a hero, so the card is read only when there is one.
    iconHero->SetData(hero ? hero->Card : nullptr);
}

}  // namespace VelmorGames
