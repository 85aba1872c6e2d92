/*
 * Runs the mind link screen, where heroes sit in numbered seats. The controller asks the server
 * for the seats, and the view model's Show turns the answer into seat states. A tap on a seat goes
 * through its ClickCmd to OnItemClick, which opens the popup that fits the state; a Yes sends a
 * request, and its reply changes the seat's properties, which the seat views follow. Popups and
 * replies come back later, so the controller carries seat numbers across them and looks the seat
 * up again with SeatAt.
 */
#include "features/draws/UISpiritualLink.h"

#include <algorithm>
#include <utility>

#include "features/draws/MindLinkPopups.h"
#include "features/draws/UIPopupSelectCard.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/GameObjectX.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Toggle.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/widgets/Cheer.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

using SeatState = SpiritualLinkSlotTypeEnum;

constexpr int SORT_BY_PROFESSION = 101000117;

}  // namespace

// --- Seats

UISpiritualLinkPackItemViewModel::UISpiritualLinkPackItemViewModel(const Template::MindlinkTemplate& row)
    : MindCrystal(row.MindCrystal), Diamond(row.Diamond) {}

// The order of the tests decides: a hero outranks a cool-down, and both outrank the seat's number.
// With 3 seats unlocked and neither of them present, seats 1 to 3 are Empty, seat 4 is CanUnlock
// and seat 5 is Locked.
void UISpiritualLinkPackItemViewModel::SetState(int unlocked) {
    SlotStateProperty.SetAndNotify(CardProperty.Value()    ? SeatState::Occupied
                                   : CooldownTime >= 1     ? SeatState::CoolDown
                                   : Index == unlocked + 1 ? SeatState::CanUnlock
                                   : Index > unlocked      ? SeatState::Locked
                                                           : SeatState::Empty);
}

void UISpiritualLinkViewModel::Show(const Protocol::S2CPlayerMindlinkInfoAck& reply, int seats) {
    // Purchases holds the number of the next purchase, not of those made: after 2 for crystals it
    // starts at 3.
    Purchases = {.m_mindCrystal = reply.MindCrystalBuyCount + 1, .m_diamond = reply.DiamondBuyCount + 1};
    std::vector<Seat> items = ItemCollection.Items();
    // Seats are kept while their number stays the same, so views bound to them simply see the
    // properties change. Another number builds a new set, numbered from 1.
    const bool isNew = ItemCollection.Count() != seats;
    if (isNew) {
        items.clear();
        for (int i = 1; i <= seats; ++i)
            items.push_back(std::make_shared<UISpiritualLinkPackItemViewModel>(i));
    }
    for (const Seat& seat : items) {
        const auto record = std::ranges::find(reply.Infos, seat->Index, &Protocol::MindlinkInfoProto::Slot);
        const bool isKnown = record != reply.Infos.end();
        // A seat that the reply doesn't mention is emptied, so nothing stays from an earlier
        // answer.
        seat->CooldownTime = isKnown ? record->CooldownTime : 0;
        seat->CardProperty.SetAndNotify(isKnown ? Me::Instance()->GetCardByLocalId(record->HeroIndex)
                                                : nullptr);
        // Comes after the hero and the cool-down, because SetState reads both.
        seat->SetState(reply.Count);
    }
    // New seats enter the collection once they are filled in. Adding them also lets the controller
    // subscribe to their clicks.
    if (isNew) {
        ItemCollection.Clear();
        ItemCollection.AddRange(items);
    }
    UnlockSlotNumProperty.SetAndNotify(reply.Count);
    CountTaken();
    ReloadCmd.Execute();
}

void UISpiritualLinkViewModel::UnlockSlots(int unlocked) {
    UnlockSlotNumProperty.SetAndNotify(unlocked);
    // Going from 3 to 5 with no heroes or cool-downs beyond seat 3 makes seats 4 and 5 Empty and
    // seat 6 CanUnlock.
    for (const Seat& seat : ItemCollection.Items())
        seat->SetState(unlocked);
}

void UISpiritualLinkViewModel::CountTaken() {
    SetNumProperty.SetAndNotify(static_cast<int>(std::ranges::count_if(
        ItemCollection.Items(), [](const Seat& seat) { return seat->CardProperty.Value() != nullptr; })));
}

// --- Controller

void UISpiritualLinkController::Wire(UISpiritualLinkViewModel& model) {
    m_isOffering = false;
    model.CardsCollection.AddRange(MindLinkRules::Sources());
    // Known before the server tells who sits where.
    const Me& me = *Me::Instance();
    model.UnlockSlotNumProperty.Set(me.UnlockMindlinkCount);
    // A level above 0 is taken as the sign of a seated hero, the counterpart of the test in
    // AskForHero. Show later replaces both numbers with the server's.
    model.SetNumProperty.Set(static_cast<int>(
        std::ranges::count_if(me.CardList(), [](const auto& card) { return card->MindLinkLevel() > 0; })));
    model.SortCmd.Subscribe([this](UISpiritualLinkViewModel* screen) { GetInfo(*screen); })
        .EndWith(model.Bindings());
    // Must be in place before the first reply fills the collection, or those seats would not react
    // to taps. The inner subscription ends with its seat, the outer one with the screen's model.
    model.ItemCollection.Added
        .Subscribe([this](int, const UISpiritualLinkViewModel::Seat& seat) {
            seat->ClickCmd.Subscribe([this](Item* item) { OnItemClick(*item); }).EndWith(seat->Bindings());
        })
        .EndWith(model.Bindings());
    WhenReconnected(model, [this, &model] { GetInfo(model); });
}
void UISpiritualLinkController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    // Reset before GetInfo, which sends this order with the request.
    Model()->Sort = UISpiritualLinkViewModel::SortType::None;
    GetInfo(*Model());
}

void UISpiritualLinkController::GetInfo(UISpiritualLinkViewModel& model) {
    Look(model, Network::PlayerMindlinkInfo(model.Sort), [this, &model](const auto& reply) {
        Me::Instance()->UnlockMindlinkCount = reply.Count;
        model.Show(reply, ConfigManager::Global()->MindlinkLimit);
        // Comes after Show, since the offer is worked out from the seat count, unlocked number and
        // purchases set there.
        AutoUnlockSlots(model);
    });
}

// For all that the mind crystals pay for.
void UISpiritualLinkController::AutoUnlockSlots(const UISpiritualLinkViewModel& model) {
    // The seats that can still be bought: 20 seats with 8 unlocked leave 12.
    const int left = model.ItemCollection.Count() - model.UnlockSlotNumProperty.Value();
    const MindLinkRules::Offer offer =
        MindLinkRules::FindOffer(model.Purchases, Me::Instance()->PlayerInfo->MindCrystal(), left);
    // Who is on the way out wants no question after him.
    const bool isLeaving = model.Status() == ScreenState::Revoke || model.Status() == ScreenState::Destroyed;
    // Replies also come after sorting and reconnecting, so m_isOffering keeps a second question
    // from opening over the first.
    if (offer.m_price > 0 && !m_isOffering && !isLeaving) AskToUnlock(offer.m_seats, offer.m_price);
}

void UISpiritualLinkController::AskToUnlock(int seats, int price) {
    // Set before the popup opens and cleared by its answer, whether Yes or No.
    m_isOffering = true;
    AskPopup<UIPopupMindlinkUnlockViewModel>(
        [&](UIPopupMindlinkUnlockViewModel& popup) {
            if (const auto model = Model()) popup.SetPurchases(model->Purchases);
            popup.UnlockNum = seats;
            popup.MindCrystal = price;
            popup.UseDiamondCountProperty
                .Subscribe([this](bool isForDiamonds) {
                    // Kept on the screen's model because OnUnlockSlot needs it when the server's
                    // reply arrives, after the popup has been answered.
                    if (const auto model = Model()) model->IsDiamondBuy = isForDiamonds;
                })
                .EndWith(popup.Bindings());
        },
        [this, seats](DialogResult result) {
            m_isOffering = false;
            if (result == DialogResult::Yes) OnUnlockSlot(seats);
        });
}

void UISpiritualLinkController::OnItemClick(Item& item) {
    // The answers below capture this number and not the item: a reply may replace the seats while
    // a popup is open.
    const int index = item.Index;
    switch (item.SlotStateProperty.Value()) {
        case SeatState::Locked:
            return ShowPrompt(HintSign::Locked, "UI_SPIRITUALLINK_MSG_UNLOCK_PREVIOUS_SLOT_FIRST");
        case SeatState::CanUnlock:
            // One seat at price 0, unlike the automatic offer, which brings its own number of
            // seats and a price above 0.
            return AskToUnlock(1, 0);
        case SeatState::Empty:
            return AskForHero(index);
        case SeatState::CoolDown:
            AskPopup<UIPopupMindLinkRefreshCoolDownViewModel>(
                [&](UIPopupMindLinkRefreshCoolDownViewModel& popup) {
                    popup.CoolDownTime = item.CooldownTime;
                },
                [this, index](DialogResult result) {
                    if (result == DialogResult::Yes) OnCooldownAccelerate(index);
                });
            return;
        case SeatState::Occupied:
            AskPopup<UIPopupMindLinkOutHeroViewModel>(
                [&](UIPopupMindLinkOutHeroViewModel& popup) {
                    popup.SelectCard = item.CardProperty.Value();
                    popup.CooldownTime = item.CooldownTime;
                },
                [this, index](DialogResult result) {
                    if (result == DialogResult::Yes) OnUninstallHero(index);
                });
            return;
        case SeatState::None:
            return;
    }
}

void UISpiritualLinkController::AskForHero(int index) {
    AskPopup<UIPopupSelectCardViewModel>(
        [](UIPopupSelectCardViewModel& popup) {
            popup.CardList.AddRange(
                MindLinkRules::Candidates(GameDefines::MIND_LINK_ORIGIN_HEROES_COUNT,
                                          [](const Card& card) { return card.MindLinkLevel() < 1; }));
        },
        [this, index](DialogResult result, const UIPopupSelectCardViewModel& popup) {
            if (result == DialogResult::Yes && popup.SelectedCard) OnSelectHero(index, *popup.SelectedCard);
        });
}

std::shared_ptr<UISpiritualLinkController::Item> UISpiritualLinkController::SeatAt(int index) const {
    const auto model = Model();
    // Seats count from 1 and the collection from 0: seat 1 is element 0, and with 20 seats both 0
    // and 21 give null.
    return model && index >= 1 && index <= model->ItemCollection.Count() ? model->ItemCollection[index - 1]
                                                                         : nullptr;
}

void UISpiritualLinkController::OnUnlockSlot(int seats) {
    Ask(Network::PlayerMindlinkUnlock(seats), MindLinkRules::UNLOCK_REFUSED, [this](const auto& reply) {
        const auto model = Model();
        if (!model) return;
        // Must come before UnlockSlots, which overwrites the old number. From 5 unlocked to 8 in
        // the reply, 3 purchases are added; afterwards the difference would be 0.
        model->Purchases.Add(reply.MindLinkCount - model->UnlockSlotNumProperty.Value(), model->IsDiamondBuy);
        model->UnlockSlots(reply.MindLinkCount);
    });
}

void UISpiritualLinkController::OnSelectHero(int index, const Card& card) {
    Ask(
        Network::PlayerMindlinkPutHero(card.LocalId, index), MindLinkRules::PUT_REFUSED,
        [this, index, id = card.LocalId](const auto&) {
            const std::shared_ptr<Item> seat = SeatAt(index);
            if (!seat) return;
            seat->CardProperty.SetAndNotify(Me::Instance()->GetCardByLocalId(id));
            seat->SlotStateProperty.SetAndNotify(SeatState::Occupied);
            // Counts the seats by their CardProperty, so it has to follow the change above.
            Model()->CountTaken();
            Model()->SeatedCmd.Execute(index);
        },
        [this](const auto& reply) {
            // Asked twice because the first answer was lost: he sits somewhere already.
            const auto model = Model();
            // The reply doesn't say here which seat he has, so the whole list is fetched again.
            if (model && reply.Code == Protocol::S2CPlayerMindlinkPutHeroAck::ResultCode::Already)
                GetInfo(*model);
        });
}

void UISpiritualLinkController::OnUninstallHero(int index) {
    Ask(Network::PlayerMindlinkOutHero(index), MindLinkRules::OUT_REFUSED, [this, index](const auto& reply) {
        const std::shared_ptr<Item> seat = SeatAt(index);
        if (!seat) return;
        seat->CooldownTime = reply.CooldownTime;
        seat->CardProperty.SetAndNotify(nullptr);
        // Without a cool-down in the reply the seat can be used again at once.
        seat->SlotStateProperty.SetAndNotify(reply.CooldownTime > 0 ? SeatState::CoolDown : SeatState::Empty);
        Model()->CountTaken();
    });
}

void UISpiritualLinkController::OnCooldownAccelerate(int index) {
    Ask(Network::PlayerMindlinkCooldown(index), MindLinkRules::COOLDOWN_REFUSED, [this, index](const auto&) {
        const std::shared_ptr<Item> seat = SeatAt(index);
        if (!seat) return;
        // Cleared along with the state, or the next SetState would find the old time and turn the
        // seat back to CoolDown.
        seat->CooldownTime = 0;
        seat->SlotStateProperty.SetAndNotify(SeatState::Empty);
    });
}

// --- A seat's view

void UISpiritualLinkPackItemView::Describe(Description& d) {
    VELMOR_LINKS(d, imgEmpty, imgNegative, objAdd, objLock, timerCooling);
    d.Link("cardIcon", cardIcon, Optional)
        .Link("objHero", objHero, Optional)
        .Link("objRoot", objRoot, Optional);
    d.Field("disableNegativeColor", disableNegativeColor).Field("enableNegativeColor", enableNegativeColor);
    d.Field("disableLockColor", disableLockColor);
}

void UISpiritualLinkPackItemView::Bind() {
    SampleView::Bind();
    if (cardIcon) cardIcon->OnIconClicked = [this](UICardIconComponent&) { Click(); };
    timerCooling->OnTimerEnd = [this](UIUpdateTimerUTC& ended) {
        ended.Object()->SetActive(false);
        // A hero may have been seated or the view unbound by then, so just a seat that is still
        // cooling becomes Empty.
        if (Model() && Model()->SlotStateProperty.Value() == SeatState::CoolDown)
            Model()->SlotStateProperty.Set(SeatState::Empty);
    };
    Model()
        ->SlotStateProperty.Subscribe([this](SeatState state) { ChangeItemState(state); })
        .EndWith(Bindings());
    Model()
        ->CardProperty.Subscribe([this](const std::shared_ptr<Card>& card) { ShowCard(card); })
        .EndWith(Bindings());
}
void UISpiritualLinkPackItemView::Unbind() {
    ClearCard();
    // Stops the countdown before the base class lets go of the model.
    timerCooling->EndUpdate();
    SampleView::Unbind();
}

void UISpiritualLinkPackItemView::ChangeItemState(SeatState state) {
    const bool isLocked = state == SeatState::Locked;
    objAdd->SetActive(state == SeatState::Empty);
    // Locked and CanUnlock share the lock picture; the two colours below tell them apart.
    SetShown(objLock, isLocked || state == SeatState::CanUnlock);
    SetShown(timerCooling, state == SeatState::CoolDown);
    imgNegative->SetColour(isLocked ? disableNegativeColor : enableNegativeColor);
    objLock->SetColour(isLocked ? disableLockColor : Colour{});
    // Leaving CoolDown by whatever way ends the countdown, so it can't fire for a later state.
    state == SeatState::CoolDown ? SetCountDown() : timerCooling->EndUpdate();
}

void UISpiritualLinkPackItemView::SetCountDown() {
    // The state may be notified again while the seat is cooling, perhaps with another end time, so
    // a running countdown is ended first.
    timerCooling->EndUpdate();
    timerCooling->SetEndTimeFromUTC(Model()->CooldownTime);
    timerCooling->BeginUpdate();
}

void UISpiritualLinkPackItemView::ShowCard(const std::shared_ptr<Card>& card) {
    // Show notifies even when the hero is the same; without clearing, copies would pile up in
    // objRoot.
    ClearCard();
    if (!card) return;
    if (cardIcon) {
        cardIcon->SetData(card);
        SetShown(cardIcon, true);
    } else if (objHero && objRoot) {
        SceneObject* const tile = Clone(objHero.Get(), objRoot.Get());
        tile->SetActive(true);
        if (UICardItemView* const hero = tile->FirstInChildren<UICardItemView>(true))
            hero->SetBaseData(card, true);
    }
}
void UISpiritualLinkPackItemView::ClearCard() {
    SetShown(cardIcon, false);
    // Children of objRoot are copies made by ShowCard just when there is no icon, so with an icon
    // they are left alone.
    if (!cardIcon && objRoot) objRoot->DestroyChildren();
}

void UISpiritualLinkPackItemView::Click() {
    if (Model()) Model()->ClickCmd.Execute(Model());
}

void UISpiritualLinkPackList::UpdateItem(SceneObject* cell, int index, int realIndex) {
    UIWrapList::UpdateItem(cell, index, realIndex);
    // The name carries the cell's index and the seat's number: index 2 showing seat 8 becomes
    // [2]_8.
    cell->SetName(Format("[{0}]_{1}", index, Item(realIndex)->Index));
    cell->SetActive(true);
}

// --- View

void UISpiritualLinkView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, rtTopImage, ModelsCompnent, textNum, textSlot, textProfession, tgMain);
    d.Link("listCards", listCards, Optional)
        .Link("objRoot", objRoot, Optional)
        .Link("objScroll", objScroll, Optional);
    d.Template("objItem", objItem, Optional).Link("threads", threads, Optional);
    VELMOR_HANDLERS(d, OnSortByQuality, OnSortByProfession, ShowHelp);
}

void UISpiritualLinkView::Bind() {
    UIScreenView::Bind();
    GameObjectX::FillRect2Screen(rtTopImage);
    textProfession->SetText(LanguageManager::GetText(SORT_BY_PROFESSION));
    LabelTextX::SubscribeToText(Model()->SetNumProperty, textNum).EndWith(Bindings());
    LabelTextX::SubscribeToText(Model()->UnlockSlotNumProperty, textSlot).EndWith(Bindings());
    Model()->SeatedCmd.Subscribe([this](int index) { OnSeated(index); }).EndWith(Bindings());
    SetShown(objScroll, !listCards);
    // With listCards the seats are bound in DoArrange instead. Copies need both the template and a
    // parent.
    if (listCards || !objItem || !objRoot) return;
    m_seats.Follow(
        objItem.Get(), objRoot.Get(), Model()->ItemCollection,
        [](UISpiritualLinkPackItemView& seat, const auto& item) { seat.SetViewModelObject(item); });
}
void UISpiritualLinkView::Unbind() {
    ModelsCompnent->Unbind(*this);
    // Cleared before the base class unbinds, as the counterpart of the Bind in DoArrange.
    if (listCards) listCards->Clear();
    UIScreenView::Unbind();
}
void UISpiritualLinkView::DoArrange() {
    UIScreenView::DoArrange();
    if (listCards) listCards->Bind(Model()->ItemCollection);
}

// Light runs to him.
void UISpiritualLinkView::OnSeated(int index) {
    constexpr float DIM = 0.45f, SECONDS = 1.6f;
    const std::vector<UISpiritualLinkPackItemView*> seats = m_seats.Views();
    // When listCards shows the seats, m_seats follows nothing and is empty, so this test skips the
    // cheer.
    if (index >= 1 && index <= static_cast<int>(seats.size()))
        Cheer(seats[static_cast<size_t>(index - 1)]->Object());
    if (!threads) return;
    // Full light first, then a fade to 0.45 within 1.6 seconds; each newly seated hero starts it
    // from 1 again.
    threads->SetAlpha(1);
    platform::Tween::To(threads.Get(), platform::TweenProperty::Alpha, DIM, SECONDS);
}

void UISpiritualLinkView::OnSortByQuality(bool isOn) {
    // Switching from one toggle to the other reports an off and an on; reacting to the on alone
    // sends one request.
    if (isOn) SortBy(UISpiritualLinkViewModel::SortType::Quality);
}
void UISpiritualLinkView::OnSortByProfession(bool isOn) {
    if (isOn) SortBy(UISpiritualLinkViewModel::SortType::Profession);
}
void UISpiritualLinkView::SortBy(UISpiritualLinkViewModel::SortType sort) {
    // Once an order has been chosen, one toggle has to stay on.
    tgMain->SetAllowAllOff(false);
    // Set before the command runs, because GetInfo reads the order from the model.
    Model()->Sort = sort;
    Model()->SortCmd.Execute(Model());
}

}  // namespace VelmorGames
