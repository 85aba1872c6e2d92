/*
 * Runs three popups of the draws: choosing a profession for a free call, wishing for heroes, and
 * paying for another pair of professions. Each view writes its choice into its view model, and the
 * outside hears of it through a dialog result or a command. The wish list changes at once and is
 * announced afterwards, while a switch of professions changes the model only when the server's
 * reply has come.
 */
#include "features/draws/DrawPopups.h"

#include <algorithm>

#include "config/Kinds.h"
#include "features/draws/UICardDrawShow.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/Toggle.h"
#include "session/interfaces/ShopPayments.h"
#include "session/model/DailyRefresh.h"
#include "session/model/PackItem.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

constexpr int WISHES_EXPLAINED = 101000141;
// Handed to Ask with the switch request; it gives the same text that OnSwitchClick shows when
// crystals are short.
constexpr ReplyTip SWITCH_REFUSED[] = {{2, "UI_SUMMON_NOT_ENOUGH"}};

}  // namespace

// --- One free call

int UIPopupFreeProfessionDrawViewModel::DrawItemId() const {
    return m_drawItemId ? m_drawItemId : GameDefines::DRAW_ITEM_ID;
}
int UIPopupFreeProfessionDrawViewModel::Owned() const {
    return static_cast<int>(Me::Instance()->GetItemCount(DrawItemId()));
}

void UIPopupFreeProfessionDrawView::Describe(Description& d) {
    VELMOR_LINKS(d, textTitle, textCanDrawCount, btnUsed);
    VELMOR_HANDLERS(d, OnProfessionChanged, OnUseClick);
}
void UIPopupFreeProfessionDrawView::Bind() {
    UIPopupViewBase::Bind();
    // Off until a profession is picked; OnProfessionChanged then decides by what the player owns.
    btnUsed->SetInteractable(false, "UI_WHY_CHOOSE");
    const std::string& title = Model()->Title;
    LabelTextX::SetTextValue(textTitle,
                             title.empty() ? LanguageManager::GetText("UI_SUMMON_PROF_REWARD_TITLE") : title);
    LabelTextX::SetTextValue(textCanDrawCount, LanguageManager::GetText("UI_SUMMON_PROF_ITEM_HAS") +
                                                   std::to_string(Model()->Owned()));
}
void UIPopupFreeProfessionDrawView::OnProfessionChanged(int id) {
    // An id below 1 leaves the earlier choice and the button as they were.
    if (id < 1) return;
    Model()->CurProfession = id;
    btnUsed->SetInteractable(Model()->Owned() > 0, "UI_MSG_NOT_ENOUGH");
}
void UIPopupFreeProfessionDrawView::OnUseClick() {
    // The count is read again, since it may have changed after the pick. The pick itself is not
    // tested here: that rests on the button being off until there is one.
    if (Model()->Owned() != 0) SetResult(DialogResult::OK);
}

// --- Wishes

const UIPopupHeroWishListViewModel::Cards& UIPopupHeroWishListViewModel::Candidates(int profession) {
    // Each list is built on the first request for its profession and kept, even when it is empty.
    // The map does not move its entries, so a returned reference stays good when other professions
    // are added.
    const auto [list, isNew] = ProfessionTotalCardList.try_emplace(profession);
    if (!isNew) return list->second;
    for (const Template::DrawTemplate* const row : ConfigManager::Instance().GetWishDrawTemplates()) {
        // Rows whose hero is not in the tables are passed over.
        const auto* const hero = ConfigManager::Instance().FindHeroTemplate(row->HeroId);
        if (hero && hero->Profession == profession) list->second.push_back(Card::CreateFromTemplate(*hero));
    }
    return list->second;
}
bool UIPopupHeroWishListViewModel::IsWished(const Card& card) const {
    return std::ranges::count(WishCardList.Value(), card.ConfigId) > 0;
}
bool UIPopupHeroWishListViewModel::Wish(const Card& card) {
    if (IsWished(card)) return false;
    // The new hero goes in first and try_emplace never replaces, so the old wish of his profession
    // falls out. With 11 (profession 1) and 23 (profession 2) wished, choosing 15 of profession 1
    // gives 15, 23. The map also puts the list in order of profession, and ids without a hero are
    // lost.
    std::map<int, int> wishes{{card.Profession(), card.ConfigId}};
    for (const int id : WishCardList.Value()) {
        if (const auto* const hero = ConfigManager::Instance().FindHeroTemplate(id))
            wishes.try_emplace(hero->Profession, id);
    }
    std::vector<int> list;
    for (const auto& [profession, id] : wishes)
        list.push_back(id);
    // Set before the command, so a listener that refuses can put the old list back without it
    // being overwritten here.
    WishCardList.Set(list);
    WishChangeCmd.Execute(list);
    return true;
}

void UIPopupHeroWishListView::Describe(Description& d) {
    VELMOR_LINKS(d, loopVerticalScrollRect, txtInfo);
    d.Template("objItem", objItem).Field("wishHeroToggles", wishHeroToggles);
    VELMOR_HANDLERS(d, SelectedProfession, Close);
}
void UIPopupHeroWishListView::Bind() {
    UIPopupViewBase::Bind();
    int profession = 0;
    // The place in the list is the profession: the first toggle is 1, the second 2. Reordering the
    // toggles would put wishes under the wrong ones.
    for (const Link<platform::Toggle>& toggle : wishHeroToggles) {
        SceneObject* const place = Clone(objItem->Object(), toggle->Object());
        place->ResetLocal();
        place->SetActive(false);
        UICardDrawShowItemView* const wish = place->Get<UICardDrawShowItemView>();
        wish->ButtonEnlable = false;  // the toggle below it is tapped
        wishHeroItems[++profession] = wish;
    }
    LabelTextX::SetLanguageText(txtInfo, WISHES_EXPLAINED);
    // The filler has to be there before SelectedProfession below fills the list.
    loopVerticalScrollRect->SetFill([this](SceneObject* cell, int index) { FillCell(*cell, index); });
    RefreshOn(Model()->WishCardList);
    // Needs at least one toggle. The first matches currentProfession, which starts at 1, and the
    // call below does the choosing.
    wishHeroToggles.front()->SetSilently(true);
    SelectedProfession(currentProfession);
}

void UIPopupHeroWishListView::Refresh() {
    // All are hidden first, so a profession whose wish is gone does not keep its old hero.
    for (const auto& [profession, place] : wishHeroItems)
        if (place) place->Object()->SetActive(false);
    for (const int id : Model()->WishCardList.Value()) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(id);
        // An id without a card is treated like a profession without a place, and both are skipped.
        const auto place = card ? wishHeroItems.find(card->Profession()) : wishHeroItems.end();
        if (place == wishHeroItems.end() || !place->second) continue;
        place->second->Object()->SetActive(true);
        place->second->SetData(card, false);
    }
    // The candidates are the same; only the marks on the cells in view need redoing.
    loopVerticalScrollRect->RefreshVisible();
}

void UIPopupHeroWishListView::SelectedProfession(int profession) {
    if (!Model()) return;
    // Set before the list is filled, because FillCell reads it to find the hero.
    currentProfession = profession;
    loopVerticalScrollRect->SetCount(static_cast<int>(Model()->Candidates(profession).size()));
    loopVerticalScrollRect->Refill();
}

void UIPopupHeroWishListView::FillCell(SceneObject& cell, int index) {
    // The index is within range as long as the count set in SelectedProfession comes from this
    // same list.
    const std::shared_ptr<Card>& hero = Model()->Candidates(currentProfession)[static_cast<size_t>(index)];
    UICardDrawShowItemView* const tile = cell.Get<UICardDrawShowItemView>();
    // Cells are reused, so everything that differs between heroes is set each time, the handler
    // included.
    tile->ButtonEnlable = true;
    tile->SetData(hero, false);
    tile->SetSelected(Model()->IsWished(*hero));
    // Wish changes WishCardList, which brings Refresh and with it the new marks; nothing needs to
    // be marked here. Tapping a hero already wished for does nothing.
    tile->OnSelected = [this](const std::shared_ptr<Card>& chosen) { Model()->Wish(*chosen); };
}

// --- Other professions

void UIPopupSwitchProfessionCardPackageView::Describe(Description& d) {
    d.Field("m_activeObjs", m_activeObjs).Field("m_normalObjs", m_normalObjs);
    d.Field("m_txtCosts", m_txtCosts).Field("m_timers", m_timers);
    VELMOR_HANDLERS(d, OnSwitchClick, OnHelpClick);
}
void UIPopupSwitchProfessionCardPackageView::Bind() {
    UIPopupViewBase::Bind();
    RefreshOn(Model()->CrrentProfessionId, Me::Instance()->PlayerInfo->OnCrystalChanged);
}
void UIPopupSwitchProfessionCardPackageView::Refresh() {
    for (const Link<UIUpdateTimerUTC>& timer : m_timers) {
        if (!timer) continue;
        timer->SetEndTimeFromUTC(NextDailyRefresh());
        timer->BeginUpdate();
    }
    std::vector<int> pairs;
    for (const Template::CardPackageTemplate* const row : ConfigManager::Instance().GetCardPackageTemplates())
        if (row->ProfessionId > 0) pairs.push_back(row->ProfessionId);
    // Slots follow the pairs in rising order, whatever the order of the rows. With pairs 3, 1, 2
    // and 2 as the current one, slot 1 shows its active object and slots 0 and 2 their normal
    // ones. Slots beyond the pairs show neither.
    std::ranges::sort(pairs);
    const int price = ConfigManager::Global()->SwitchProfessionGroupPrice;
    for (size_t i = 0; i < m_activeObjs.size(); ++i) {
        const bool isThere = i < pairs.size(),
                   isCurrent = isThere && pairs[i] == Model()->CrrentProfessionId.Value();
        SetShown(m_activeObjs[i], isCurrent);
        if (i < m_normalObjs.size()) SetShown(m_normalObjs[i], isThere && !isCurrent);
    }
    for (const Link<platform::Label>& cost : m_txtCosts)
        LabelTextX::SetCost(cost, Me::Instance()->PlayerInfo->Crystal(), price);
}

void UIPopupSwitchProfessionCardPackageView::OnSwitchClick(int id) {
    const int price = ConfigManager::Global()->SwitchProfessionGroupPrice;
    if (id < 1) return;
    // Tested before the question, so nobody is asked to agree to a price he cannot pay.
    if (Me::Instance()->PlayerInfo->Crystal() < price) return ShowPrompt("UI_SUMMON_NOT_ENOUGH");
    // The question is tied to the view's bindings because its answer calls back into this view.
    AskToPay(
        price, "UI_SUMMON_PROF_SWITCH_COST_CONTENT", [this, id] { Switch(id); },
        LanguageManager::GetText(Format("UI_SUMMON_ELEMENT_{0}", id)))
        .EndWith(Bindings());
}
void UIPopupSwitchProfessionCardPackageView::Switch(int id) {
    Ask(Network::CardLotteryProfessiontRefreshReq(id), SWITCH_REFUSED, [this, id](const auto&) {
        // The id is set before the command runs, so listeners already find the new pair in the
        // model.
        Model()->CrrentProfessionId.Set(id);
        Model()->ChangeProfessionCmd.Execute(id);
        ShopPayments::Current().RequestData();  // the day's letter is for the same ones
    });
}

}  // namespace VelmorGames
