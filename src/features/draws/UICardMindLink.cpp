/*
 * Keeps fifty numbered seats, each in one of five states, and draws them as a sorted list. A
 * server reply fills the view model. A tap goes from a cell through the view to the controller,
 * which may ask in a popup, sends a request and on success moves the seat on. UpdateSlotViewCmd
 * then makes the view sort and draw again. Apart from that, a tick once a second lets cooling
 * seats count down and become free without the server.
 */
#include "features/draws/UICardMindLink.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "features/draws/MindLinkPopups.h"
#include "features/draws/UIPopupSelectCard.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/AssetManager.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/DelegateX.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Image.h"
#include "platform/ui/RecyclingList.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardItemView.h"

namespace VelmorGames {
namespace {

using SlotState = UICardMindLinkSlotViewModel::SlotState;
using SortState = UICardMindLinkViewModel::SortState;

constexpr int SKIPPED_HEROES = 5;
constexpr const char* HERO_TEMPLATE = "UI/PackItem.prefab";
// The lock is drawn half transparent on the seat that can be bought next, and solid on those
// behind it.
constexpr float FOR_SALE_ALPHA = 0.5f;

}  // namespace

// --- A seat

void UICardMindLinkSlotViewModel::SetData(const Protocol::MindlinkInfoProto& record) {
    // This writes the state without the check in Change, because Fill has just made the seat as a
    // free one. A record with neither a known hero nor a cooldown leaves it free. When there is a
    // hero, the record's cooldown is ignored.
    const std::shared_ptr<Card> hero = Me::Instance()->GetCardByLocalId(record.HeroIndex);
    if (!hero && record.CooldownTime == 0) return;
    slotState = hero ? SlotState::kHaveCard : SlotState::kCoolDown;
    card = hero;
    coolDown = hero ? 0 : record.CooldownTime;
    slotIndex = record.Slot;
}
void UICardMindLinkSlotViewModel::Change(SlotState from, SlotState to, std::shared_ptr<Card> hero,
                                         int64_t end) {
    // An answer that comes late or twice finds the seat in another state and changes nothing.
    // Otherwise state, hero and end are written together, so the default arguments also clear what
    // the former state has left.
    if (slotState != from) return;
    slotState = to;
    card = std::move(hero);
    coolDown = end;
}
void UICardMindLinkSlotViewModel::SetHaveRoleState(std::shared_ptr<Card> hero) {
    Change(SlotState::kNotCard, SlotState::kHaveCard, std::move(hero));
}
void UICardMindLinkSlotViewModel::SetCoolDownSlotState(int64_t end) {
    // An end of 0 or less frees the seat at once and is stored as 0. A positive one starts the
    // cooldown. Either way the hero is gone from the seat.
    Change(SlotState::kHaveCard, end > 0 ? SlotState::kCoolDown : SlotState::kNotCard, nullptr,
           std::max<int64_t>(end, 0));
}
void UICardMindLinkSlotViewModel::RefreshCoolDown() {
    Change(SlotState::kCoolDown, SlotState::kNotCard);
}
void UICardMindLinkSlotViewModel::SetUnlockSlotState() {
    Change(SlotState::kUnlock, SlotState::kNotCard);
}
void UICardMindLinkSlotViewModel::SetLockToUnlockState() {
    Change(SlotState::kLock, SlotState::kUnlock);
}

// --- All of them

void UICardMindLinkViewModel::Fill(const Protocol::S2CPlayerMindlinkInfoAck& reply) {
    // All seats are made anew, so whoever holds the former ones must fetch them again. With a
    // Count of 3, seats 1 to 3 are free, 4 is for sale and 5 to 50 are locked. With a Count of 50
    // none is for sale.
    dictCardMindLinkSlotVM.clear();
    for (int i = 1; i <= MOST_SLOTS; ++i) {
        const SlotState state = i <= reply.Count       ? SlotState::kNotCard
                                : i == reply.Count + 1 ? SlotState::kUnlock
                                                       : SlotState::kLock;
        dictCardMindLinkSlotVM[i] = std::make_shared<UICardMindLinkSlotViewModel>(state, i);
    }
    for (const auto& record : reply.Infos) {
        // SetData doesn't look at the state, so a record beyond Count would turn a locked seat
        // into a used one. Find answers null for numbers that have no seat.
        if (record.Slot <= reply.Count)
            if (const Slot slot = Find(record.Slot)) slot->SetData(record);
    }
    // Both stand one above what was bought: after 2 purchases the value is 3. Unlock later adds
    // only the seats that were sold since.
    Purchases = {.m_mindCrystal = reply.MindCrystalBuyCount + 1, .m_diamond = reply.DiamondBuyCount + 1};
    // Fill runs again after each reconnect, and without clearing the sources would be listed
    // twice.
    CardLinkSource.Clear();
    CardLinkSource.AddRange(MindLinkRules::Sources());
}

UICardMindLinkViewModel::Slot UICardMindLinkViewModel::Find(int index) const {
    const auto slot = dictCardMindLinkSlotVM.find(index);
    return slot == dictCardMindLinkSlotVM.end() ? nullptr : slot->second;
}

// Takes the server's new total, not a number of seats to add. With 4 open seats and a count of 5,
// seat 5 is sold and 6 comes up for sale. If the count jumps to 7, seats 5, 6 and 7 count as sold
// and 8 comes up. The same count sent twice sells nothing.
void UICardMindLinkViewModel::Unlock(int count, bool isForDiamonds) {
    int sold = 0;
    for (const auto& [index, slot] : dictCardMindLinkSlotVM) {
        if (index > count + 1) break;
        // A locked seat must be put up for sale first, because the sale below starts only from
        // that state. This also serves the one seat after the last open one, for which the loop
        // stops right here.
        slot->SetLockToUnlockState();
        if (index > count) break;
        sold += slot->slotState == SlotState::kUnlock;
        slot->SetUnlockSlotState();
    }
    Purchases.Add(sold, isForDiamonds);
}

bool UICardMindLinkViewModel::isInMindLinkSlot(const Card& card) const {
    // Heroes are compared by LocalId, so two objects for the same hero count as one. Seats without
    // a hero are passed over.
    return std::ranges::any_of(dictCardMindLinkSlotVM, [&](const auto& entry) {
        return entry.second->card && entry.second->card->LocalId == card.LocalId;
    });
}

std::vector<UICardMindLinkViewModel::Slot> UICardMindLinkViewModel::Sorted() const {
    // Free seats all rank alike.
    const auto heroRank = [this](const Card& hero) {
        // The order is ascending, so the minus puts the highest quality first: 5 becomes -5 and
        // comes before -3. A hero without a template ranks as 0 in the order by faction.
        return sortState == SortState::kSortByQuality ? -hero.Quality()
               : hero.Template()                      ? hero.Template()->Elemental
                                                      : 0;
    };
    const auto rank = [&](const Slot& slot) {
        const int64_t end = slot->slotState == SlotState::kCoolDown ? slot->coolDown : 0;
        // The state's number counts first: heroes, free seats, cooling ones, the one for sale,
        // then the locked. Among cooling seats the one that ends soonest leads, among heroes their
        // rank decides.
        return std::tuple(slot->slotState, end, slot->card ? heroRank(*slot->card) : 0);
    };
    std::vector<Slot> slots;
    for (const auto& [index, slot] : dictCardMindLinkSlotVM)
        slots.push_back(slot);
    // The map hands the seats over by number, which is all that kSortBySlot needs. In the other
    // orders a stable sort keeps that sequence among equals, so seats don't jump about between two
    // drawings.
    if (sortState != SortState::kSortBySlot) std::ranges::stable_sort(slots, {}, rank);
    return slots;
}

// --- Controller

// What was asked for may have been done behind a lost answer.
void UICardMindLinkController::Wire(UICardMindLinkViewModel& model) {
    WhenReconnected(model, [&model] {
        Look(model, Network::PlayerMindLinkInfo(), [&model](const auto& reply) {
            model.Fill(reply);
            // Fill has replaced the seats, and the view's sorted list holds the former ones until
            // it is told to refresh.
            model.UpdateSlotViewCmd.Execute();
        });
    });
}

void UICardMindLinkController::Change(int slot,
                                      const std::function<void(UICardMindLinkSlotViewModel&)>& change) {
    // The screen may have closed while the request was out, and then there is nothing to change.
    // The seat is looked up by number only now, since a reconnect may have replaced it in the
    // meantime.
    const auto model = Model();
    if (!model) return;
    if (const auto seat = model->Find(slot)) change(*seat);
    model->UpdateSlotViewCmd.Execute();
}

void UICardMindLinkController::OpenMindLinkPutHeroPopup(int slot) {
    AskPopup<UIPopupSelectCardViewModel>(
        [this](UIPopupSelectCardViewModel& popup) {
            // Heroes who already have a seat are left out of the choice. Without an open model
            // nobody is left out on that ground.
            const auto model = Model();
            popup.CardList.AddRange(MindLinkRules::Candidates(
                SKIPPED_HEROES, [&](const Card& card) { return !model || !model->isInMindLinkSlot(card); }));
        },
        [this, slot](DialogResult result, const UIPopupSelectCardViewModel& popup) {
            // A Yes without a chosen hero sends nothing.
            if (result == DialogResult::Yes && popup.SelectedCard) PutHero(slot, popup.SelectedCard->LocalId);
        });
}
void UICardMindLinkController::PutHero(int slot, int heroId) {
    // Used for a success and for one kind of refusal alike. The hero is looked up by id when the
    // answer comes, not when the question was sent.
    const auto sitDown = [this, slot, heroId](const auto&) {
        Change(slot,
               [heroId](auto& seat) { seat.SetHaveRoleState(Me::Instance()->GetCardByLocalId(heroId)); });
    };
    // Who sits there already was asked for twice, because the first answer was lost.
    constexpr std::span REFUSED = std::span(MindLinkRules::PUT_REFUSED).first(2);
    // Of the refusals only Already seats the hero. If the seat isn't free any more, its own state
    // check turns that into nothing.
    Ask(Network::PlayerMindLinkPutHero(heroId, slot), REFUSED, sitDown, [sitDown](const auto& reply) {
        if (reply.Code == Protocol::S2CPlayerMindlinkPutHeroAck::ResultCode::Already) sitDown(reply);
    });
}

void UICardMindLinkController::OpenMindLinkOutHeroPopup(int slot, bool isSkipPopup) {
    if (isSkipPopup) return OutHero(slot);
    const auto seat = Model() ? Model()->Find(slot) : nullptr;
    AskPopup<UIPopupMindLinkOutHeroViewModel>(
        [&](UIPopupMindLinkOutHeroViewModel& popup) { popup.SelectCard = seat ? seat->card : nullptr; },
        [this, slot](DialogResult result) {
            if (result == DialogResult::Yes) OutHero(slot);
        });
}
void UICardMindLinkController::OutHero(int slot) {
    Ask(Network::PlayerMindLinkOutHero(slot), MindLinkRules::OUT_REFUSED, [this, slot](const auto& reply) {
        // The server's CooldownTime decides what follows: 0 makes the seat free at once, anything
        // above is the time at which it will be.
        Change(slot, [&](auto& seat) { seat.SetCoolDownSlotState(reply.CooldownTime); });
    });
}

void UICardMindLinkController::OpenMindLinkRefreshCoolDownPopup(int slot, bool isSkipPopup) {
    if (isSkipPopup) return EndCoolDown(slot);
    const auto seat = Model() ? Model()->Find(slot) : nullptr;
    AskPopup<UIPopupMindLinkRefreshCoolDownViewModel>(
        [&](UIPopupMindLinkRefreshCoolDownViewModel& popup) {
            // The popup gets the end of the cooldown, not the time that is left. Without a seat it
            // is 0.
            popup.CoolDownTime = seat ? seat->coolDown : 0;
        },
        [this, slot](DialogResult result) {
            if (result == DialogResult::Yes) EndCoolDown(slot);
        });
}
void UICardMindLinkController::EndCoolDown(int slot) {
    // The tick may have freed the seat before the answer arrives. RefreshCoolDown then finds it
    // free and leaves it so.
    Ask(Network::PlayerMindLinkCoolDown(slot), MindLinkRules::COOLDOWN_REFUSED,
        [this, slot](const auto&) { Change(slot, [](auto& seat) { seat.RefreshCoolDown(); }); });
}

void UICardMindLinkController::OpenMindLinkUnlockPopup(int slot, bool isSkipPopup) {
    if (isSkipPopup) return Unlock();
    AskPopup<UIPopupMindLinkUnlockViewModel>(
        [&](UIPopupMindLinkUnlockViewModel& popup) {
            // The number is for the popup alone. The request names no seat, and the reply's count
            // of open seats settles which ones are unlocked.
            popup.MindLinkIndex = slot;
            if (const auto model = Model()) popup.SetPurchases(model->Purchases);
            // The choice is kept in the controller, since the popup's bindings end with it while
            // the answer to the request comes later. When the popup is skipped, the last choice
            // still stands.
            popup.UseDiamondCountProperty
                .Subscribe([this](bool isForDiamonds) { m_isForDiamonds = isForDiamonds; })
                .EndWith(popup.Bindings());
        },
        [this](DialogResult result) {
            if (result == DialogResult::Yes) Unlock();
        });
}
void UICardMindLinkController::Unlock() {
    Ask(Network::PlayerMindLinkUnlock(), MindLinkRules::UNLOCK_REFUSED, [this](const auto& reply) {
        const auto model = Model();
        if (!model) return;
        model->Unlock(reply.MindLinkCount, m_isForDiamonds);
        model->UpdateSlotViewCmd.Execute();
    });
}

// --- A seat's view

void UICardMindLinkSlotView::Describe(Description& d) {
    VELMOR_LINKS(d, imgAdd, imgLock, textTime);
}
void UICardMindLinkSlotView::Bind() {
    SampleView::Bind();
    Model()->IntervalCmd.Subscribe([this] { OnInterval(); }).EndWith(Bindings());
    LabelTextX::SetTextValue(textTime, "24:00:00");
    // A cooling seat gets its real time at once in place of the text above, instead of waiting for
    // the next tick. That is why this comes after it.
    OnInterval();
}

void UICardMindLinkSlotView::OnInterval() {
    // Both times are in milliseconds, and the rest is cut to whole seconds: 90,500 left are shown
    // as 90 seconds. At 0 or below the seat becomes free, and only this cell is drawn again. The
    // list keeps its order until the next refresh.
    if (Model()->slotState != SlotState::kCoolDown || Model()->coolDown == 0) return;
    const int64_t left = Model()->coolDown - TimerUtil::CurDateTimeUnix();
    if (left > 0)
        return LabelTextX::SetTextValue(textTime, TimerUtil::FormatHMS(static_cast<int>(left / 1000)));
    Model()->RefreshCoolDown();
    SetData();
}

void UICardMindLinkSlotView::SetData() {
    const SlotState state = Model()->slotState;
    SetShown(imgAdd, state == SlotState::kNotCard);
    SetShown(imgLock, state == SlotState::kUnlock || state == SlotState::kLock);
    imgLock->SetColour(imgLock->GetColour().WithAlpha(state == SlotState::kUnlock ? FOR_SALE_ALPHA : 1));
    SetShown(textTime, state == SlotState::kCoolDown);
    // The tile is only hidden when the hero leaves, so the next hero on this cell needs no
    // loading.
    if (cardItemView) cardItemView->Object()->SetActive(state == SlotState::kHaveCard);
    if (state == SlotState::kHaveCard) ShowHero();
}

void UICardMindLinkSlotView::ShowHero() {
    if (cardItemView) return cardItemView->SetBaseData(Model()->card, true);
    // The tile is loaded once per cell. Calls that come while it loads end here. They lose
    // nothing, because SetData runs again at the end and reads the state of that moment. If the
    // hero has left by then, the tile is hidden.
    if (std::exchange(m_isLoading, true)) return;
    AssetManager::Instance()->InstantiateAsync(
        HERO_TEMPLATE, Object(), [self = Ref<UICardMindLinkSlotView>(this)](bool, SceneObject* tile) {
            // The view may have been destroyed during the load, which empties the Ref.
            if (!self || !tile) return;
            self->m_isLoading = false;
            tile->ResetLocal();
            self->cardItemView = tile->Get<UICardItemView>();
            if (!self->cardItemView) return;
            // A tap on the hero's tile takes the same way as a tap on the seat itself.
            self->cardItemView->OnItemClickedAsView = [self](UICardItemView&) {
                if (self) self->Click();
            };
            if (self->Model()) self->SetData();
        });
}

void UICardMindLinkSlotView::Click() {
    if (Model()) DelegateX::InvokeSafely(onClickAction, *Model());
}
void UICardMindLinkSlotView::OnPointerClick(const PointerEvent&) {
    Click();
}
void UICardMindLinkSlotView::OnDestroyed() {
    // The tile came from InstantiateAsync and has to go back through the manager. When the whole
    // game ends, the manager may already be gone.
    if (AssetManager* const assets = AssetManager::Instance(); assets && cardItemView)
        assets->ReleaseInstance(cardItemView->Object());
    SampleView::OnDestroyed();
}

// --- View

void UICardMindLinkView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, loopScrollRect, textMindCrystal, textCrystal);
    d.Field("cardLinkSource", cardLinkSource);
    VELMOR_HANDLERS(d, OnSortByQuality, OnSortByFaction, OnSortBySlot);
}

void UICardMindLinkView::Bind() {
    UIScreenView::Bind();
    loopScrollRect->SetFill([this](SceneObject* cell, int index) { SetMindLinkData(*cell, index); });
    const std::vector<std::shared_ptr<Card>>& sources = Model()->CardLinkSource.Items();
    // Labels beyond the last source read null: with 5 labels and 3 sources these are the last two.
    for (size_t i = 0; i < cardLinkSource.size(); ++i) {
        LabelTextX::SetTextValue(cardLinkSource[i], i < sources.size()
                                                        ? Format("{0}/LV.{1}/{2}", sources[i]->LocalId,
                                                                 sources[i]->Level(), sources[i]->Name())
                                                        : "null");
    }
    RefreshOn(Model()->UpdateSlotViewCmd);
    // One timer serves all seats. A seat passes the tick on to the cell bound to it. A seat
    // without a cell has no listener, and OnInterval in Bind makes up for that once it gets one.
    Every(this, 1, [this] {
        if (!Model()) return;
        for (const auto& [index, slot] : Model()->dictCardMindLinkSlotVM)
            slot->OnInterval();
    }).EndWith(Bindings());
}

void UICardMindLinkView::Refresh() {
    UIScreenView::Refresh();
    MyLoading();
}
void UICardMindLinkView::MyLoading() {
    // The fill callback reads this list by index, so it must be replaced before the count is set
    // or any cell is drawn.
    cardMindLinkSlotList = Model()->Sorted();
    const int count = static_cast<int>(cardMindLinkSlotList.size());
    // Fill makes fifty seats each time, so once the list has fifty, later changes only redraw the
    // cells in sight.
    const bool isNew = loopScrollRect->Count() != count;
    loopScrollRect->SetCount(count);
    isNew ? loopScrollRect->Refill() : loopScrollRect->RefreshVisible();
    LabelTextX::SetShortNumber(textMindCrystal, Me::Instance()->PlayerInfo->MindCrystal());
    LabelTextX::SetShortNumber(textCrystal, Me::Instance()->PlayerInfo->Crystal());
}

void UICardMindLinkView::SetMindLinkData(SceneObject& cell, int index) {
    UICardMindLinkSlotView* const slot = cell.Get<UICardMindLinkSlotView>();
    cell.SetName(std::to_string(index));
    // Cells are reused for other seats. The seat must be set before SetData, which reads it. A tap
    // hands over the seat and not the index, so it hits the right one even after another sort.
    slot->SetViewModelObject(cardMindLinkSlotList[static_cast<size_t>(index)]);
    slot->onClickAction = [this](const UICardMindLinkSlotViewModel& tapped) { OnItemClicked(tapped); };
    slot->SetData();
}

void UICardMindLinkView::OnItemClicked(const UICardMindLinkSlotViewModel& slot) {
    UICardMindLinkController& controller = *GameKernel::Container().Resolve<UICardMindLinkController>();
    // A hero leaves without a question, while ending a cooldown and unlocking ask first. A free
    // seat needs its popup in any case, because there the hero is chosen. A locked seat only tells
    // that the one before it comes first.
    switch (slot.slotState) {
        case SlotState::kHaveCard:
            return controller.OpenMindLinkOutHeroPopup(slot.slotIndex, true);
        case SlotState::kNotCard:
            return controller.OpenMindLinkPutHeroPopup(slot.slotIndex);
        case SlotState::kCoolDown:
            return controller.OpenMindLinkRefreshCoolDownPopup(slot.slotIndex, false);
        case SlotState::kUnlock:
            return controller.OpenMindLinkUnlockPopup(slot.slotIndex, false);
        case SlotState::kLock:
            return ShowPrompt(HintSign::Locked, "UI_SPIRITUALLINK_MSG_UNLOCK_PREVIOUS_SLOT_FIRST");
    }
}

void UICardMindLinkView::SortBy(bool isOn, SortState sort) {
    // Switching from one order to another also reports the one that goes off. Acting on that could
    // put the old order back.
    if (!isOn || !Model()) return;
    Model()->sortState = sort;
    MarkStale();
}

}  // namespace VelmorGames
