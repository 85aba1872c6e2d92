/*
 * Keeps the list of the player's heroes, with tabs for the album and the teams, and sells more
 * places. The controller fills and sorts the full list; the view asks the model to copy out those
 * that pass the filter, and only that copy is drawn. Each return to the foreground sorts anew and
 * fires UpdateCmd, which starts the list over. Changes of single cards in between keep the order
 * as it is. Both lists share the same item objects, so an item refreshed in one is refreshed in
 * the other.
 */
#include "features/cards/UIPack.h"

#include <algorithm>
#include <tuple>

#include "config/ConfigManager.h"
#include "features/cards/UICardDetails.h"
#include "features/cards/album/UIHandbookComponent.h"
#include "features/lineup/FormationTeams.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/Toggle.h"
#include "session/model/Me.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {
namespace {

using PackTab = UIPackViewModel::TabTypeEnum;
using Function = Template::UnlockFunctionType;

constexpr ReplyTip NO_PLACES[] = {{2, "TEXT_CRYSTAL_LESS"}, {3, "UI_CARDPACK_EXTEND_LIMIT_HINT"}};

}  // namespace

// --- View model

std::span<const platform::EnumName<PackTab>> EnumNames(PackTab) {
    // Static, because the span that is returned only points to the names and they must outlive the
    // call.
    static constexpr platform::EnumName<PackTab> NAMES[] = {
        {PackTab::Formation, "Formation"}, {PackTab::Hero, "Hero"}, {PackTab::Illustrated, "Illustrated"}};
    return NAMES;
}

UIPackViewModel::UIPackViewModel(MessageBroker& aggregator) : UIScreenViewModel(aggregator) {
    const Me& me = *Me::Instance();
    if (me.FunctionIsOpen(Function::HerosTab)) ActiveTabs.push_back(PackTab::Hero);
    // Added without a condition, so the list is never empty and Wire can take its front as the
    // first tab. The order here is that of preference: heroes if they are open, else the album.
    // What is open is asked only once, when the model is made.
    ActiveTabs.push_back(PackTab::Illustrated);
    if (me.FunctionIsOpen(Function::FormationTeams)) ActiveTabs.push_back(PackTab::Formation);
}

bool UIPackViewModel::CardCompare(const Hero& x, const Hero& y) {
    const auto rank = [](const Card& card) {
        // Negated values sort from high to low, the profession from low to high. Two heroes alike
        // in both levels, with qualities 5 and 3, compare as -5 and -3, so the one with 5 comes
        // first.
        return std::tuple(-card.ELevel(), -card.Level(), -card.Quality(), card.Profession());
    };
    return rank(*x->Card) < rank(*y->Card);
}

void UIPackViewModel::List(const CardFilter& filter) {
    // Kept for OnCardChanged, which has to decide whether a new hero belongs in the list that is
    // shown.
    m_filter = filter;
    std::vector<Hero> shown;
    // Copies in the order of AllCardItems, which is therefore the order on the screen; nothing is
    // sorted here.
    std::ranges::copy_if(AllCardItems, std::back_inserter(shown),
                         [&](const Hero& hero) { return filter.Matches(*hero); });
    CardItemCollection.Clear();
    CardItemCollection.AddRange(shown);
}

// --- Controller

void UIPackController::Wire(UIPackViewModel& model) {
    model.ActionTypeProperty.SetAndNotify(model.ActiveTabs.front());
    for (const std::shared_ptr<Card>& card : Me::Instance()->GetDescendCardListByLevel())
        model.AllCardItems.push_back(std::make_shared<UICardItemViewModel>(card));
    model.AddPlacesCmd.Subscribe([this] { BackpackCapacity(); }).EndWith(model.Bindings());
    // The handler holds the model by reference, so the subscription must end with the model's own
    // bindings.
    Me::Instance()
        ->OnCardChanged
        .Subscribe([&model](const auto& old, const auto& card) { OnCardChanged(model, old, card); })
        .EndWith(model.Bindings());
}

void UIPackController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenControllerOf::OnGetToForeground(viewModel);
    const std::shared_ptr<UIPackViewModel> model = Model();
    if (!model) return;
    // The items are refreshed before the sorting, as the comparison reads their cards. The new
    // order reaches the screen only through UpdateCmd, whose subscriber in the view calls List.
    for (const UIPackViewModel::Hero& hero : model->AllCardItems)
        hero->Refresh();
    std::ranges::stable_sort(model->AllCardItems, UIPackViewModel::CardCompare);
    model->UpdateCmd.Execute();
}

// Nobody changes his place before the list starts anew: nothing jumps away under the player's finger.
void UIPackController::OnCardChanged(UIPackViewModel& model, const std::shared_ptr<Card>& old,
                                     const std::shared_ptr<Card>& card) {
    auto& heroes = model.AllCardItems;
    // No old card means a hero has been gained, no new one that he is gone, and both that his card
    // was replaced. A new hero goes to the end, whatever his level.
    if (!old) {
        const auto hero = std::make_shared<UICardItemViewModel>(card);
        heroes.push_back(hero);
        if (model.m_filter.Matches(*hero)) model.CardItemCollection.Add(hero);
        return;
    }
    const auto it = std::ranges::find(heroes, old->LocalId, &UICardItemViewModel::CardLocalId);
    if (it == heroes.end()) return;
    // The item stays the same object and gets the new card, so it keeps its place in both lists.
    if (card) return (*it)->RefreshCard(card);
    // Comes before the erase, after which the iterator can no longer be used.
    model.CardItemCollection.Remove(*it);
    heroes.erase(it);
}

void UIPackController::BackpackCapacity() {
    Ask(Network::NetHeroBagBuy(), NO_PLACES, [this](const auto&) {
        // The model is fetched again because the reply comes later, when the screen may be gone.
        // It is marked by hand, since the number of places is not among the things that Bind
        // redraws on.
        if (const auto model = Model()) model->SetDirty();
    });
}

// --- View

void UIPackView::TabObject::Describe(Description& d) {
    d.Field("Type", Type).Link("objTab", objTab);
}

void UIPackView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textCurNum, textMaxNum, list, filterControl, objFormationView, objHeroView,
                 objIllustratedView, objEmpty);
    d.Field("arrayTab", arrayTab).Link("popupPackAddUI", popupPackAddUI, Optional);
    VELMOR_HANDLERS(d, OnTabFormationActive, OnTabHeroActive, OnTabIllustratedActive, AddPackCount);
}

void UIPackView::OnCreated() {
    UIScreenView::OnCreated();
    list->SetFill([this](SceneObject* cell, int index) { SetPackItemData(cell, index); });
}

void UIPackView::Bind() {
    UIScreenView::Bind();
    UIPackViewModel& model = *Model();
    for (const TabObject& tab : arrayTab)
        SetShown(tab.objTab.Get(), std::ranges::find(model.ActiveTabs, tab.Type) != model.ActiveTabs.end());
    model.ActionTypeProperty.Subscribe([this](PackTab tab) { ChangeTab(tab); }).EndWith(Bindings());
    model.UpdateCmd
        .Subscribe([this] {
            // Starting anew also drops the filter the player had chosen, and the filter control is
            // reset to go with it.
            RefreshLoopScrollView(false, 0);
            filterControl->ShowAll();
            RefreshTabsContent();
        })
        .EndWith(Bindings());
    RefreshOn(model.CardItemCollection, Me::Instance()->OnCardChanged);
}

void UIPackView::Refresh() {
    UIScreenView::Refresh();
    const Me& me = *Me::Instance();
    // The number counts all heroes, while the list and the empty sign go by the filter. With 40
    // heroes and none that passes, 40 shows beside the empty sign.
    LabelTextX::SetNumber(textCurNum, me.CardList().Count());
    LabelTextX::SetNumber(textMaxNum, me.BagMaxCount);
    objEmpty->SetActive(Model()->CardItemCollection.Count() == 0);
    list->SetCount(Model()->CardItemCollection.Count());
    list->RefreshVisible();
}

// --- Heroes

void UIPackView::RefreshLoopScrollView(bool isFilterFaction, int filterID) {
    // Only one of the two criteria is set and the other keeps its default, so choosing a faction
    // lifts the choice of a profession, and the other way round.
    Model()->List(isFilterFaction ? CardFilter{.m_faction = filterID} : CardFilter{.m_profession = filterID});
    list->SetCount(Model()->CardItemCollection.Count());
    list->Refill();
}

void UIPackView::SetPackItemData(SceneObject* cell, int index) {
    UICardIconComponent* const icon = cell->FirstInChildren<UICardIconComponent>(true);
    // The collection can shrink before Refresh gives the list its new count, so an index past the
    // end is left alone.
    if (!icon || !Model() || index >= Model()->CardItemCollection.Count()) return;
    icon->OnIconClicked = [this](UICardIconComponent& clicked) { OnItemClicked(clicked); };
    icon->SetData(Model()->CardItemCollection[index]);
    icon->CheckHotDot();
}

void UIPackView::OnItemClicked(UICardIconComponent& icon) {
    // With kAdvanced a tap on a hero opens nothing.
    if (Model()->uiType != UIPackViewModel::UIType::kCardPack) return;
    OpenScreen<UICardDetailsViewModel>(
        [&icon](UICardDetailsViewModel& details) { details.SetCurCardItemVM(*icon.GetCardModel()); });
}

// --- Tabs

void UIPackView::Choose(bool isOn, PackTab tab) {
    // Toggles also report being switched off. Only the one switched on counts, and the property
    // then leads to ChangeTab.
    if (isOn && Model()) Model()->ActionTypeProperty.Set(tab);
}

void UIPackView::ChangeTab(PackTab tab) {
    objFormationView->SetActive(tab == PackTab::Formation);
    objHeroView->SetActive(tab == PackTab::Hero);
    objIllustratedView->SetActive(tab == PackTab::Illustrated);
    for (const TabObject& entry : arrayTab)
        if (entry.objTab) entry.objTab->SetSilently(entry.Type == tab);
    if (tab != PackTab::Formation) return;
    if (auto* const teams = objFormationView->FirstInChildren<UIFormationTeamComponent>(true))
        teams->BindDatas();
}

void UIPackView::RefreshTabsContent() {
    // Runs with UpdateCmd and not when the tab changes, so here the album is told only if it is
    // the tab in front.
    if (Model()->ActionTypeProperty.Value() != PackTab::Illustrated) return;
    if (auto* const album = objIllustratedView->FirstInChildren<UIHandbookComponent>(true))
        album->OnForeground();
}

// --- More places

void UIPackView::AddPackCount() {
    // The number of the purchase about to be made: after 4 it is 5. The popup gets this number
    // too.
    const int count = Me::Instance()->TotalBagBuyCount + 1;
    if (count >= ConfigManager::Instance().GetCountPriceMax())
        return ShowPrompt("UI_CARDPACK_EXTEND_LIMIT_HINT");
    // A template with its own popup asks on the screen, any other through a separate one. Both
    // ways end in AddPlacesCmd, and the controller sends the request.
    if (popupPackAddUI) {
        popupPackAddUI->SetData([this] { Model()->AddPlacesCmd.Execute(); }, count);
        return popupPackAddUI->Open();
    }
    AskPopup<UIPopupPackAddViewModel>([count](UIPopupPackAddViewModel& popup) { popup.BuyCount = count; },
                                      [this](DialogResult result) {
                                          if (result == DialogResult::Yes) Model()->AddPlacesCmd.Execute();
                                      })
        .EndWith(Bindings());
}

void UIPackView::OnHidden() {
    // The icons in the cells have handlers that point to this view, so they go before the base
    // class does its part.
    list->ClearCells();
    UIScreenView::OnHidden();
}

// --- A place that hides itself

void UIPackItemView::Bind() {
    SampleView::Bind();
    Model()
        ->IsHideProperty.Subscribe([this](bool isHidden) { Object()->SetActive(!isHidden); })
        .EndWith(Bindings());
}
void UIPackItemView::OnPointerClick(const PointerEvent& /*event*/) {
    // Hands over the model, not the view, so the listener can hide the place through its property.
    if (OnItemClicked && Model()) OnItemClicked(*Model());
}

}  // namespace VelmorGames
