/*
 * Keeps the hero page on a valid hero and sends his level and gear requests. The view's commands
 * reach the controller through Wire, which ties its subscriptions to the model's bindings. The
 * model holds the shown Card object, so FindAgain fetches it anew by LocalId after a change, a
 * reconnect or a return from another screen. Replies arrive later, when the screen may have closed
 * or show another hero, so they ask for the model again.
 */
#include "features/cards/UICardDetails.h"

#include "features/cards/BetterGear.h"
#include "framework/mvvm/JsonStream.h"
#include "platform/audio/Audio.h"
#include "session/model/Me.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NOT_RAISED[] = {
    {2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_CARD_MSG_UPGRADE_LEVEL_LIMIT"}, {4, "UI_SPIRITUALLINK_MSG_UNUPGRADE"}};
constexpr ReplyTip NOT_DRESSED[] = {{ReplyTip::ANY, "TEXT_ERROR_DATA"}};

}  // namespace

void UICardDetailsViewModel::Choose(int localId) {
    // An id that finds no hero leaves the present choice as it is.
    if (const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(localId))
        ReactivePropertyCard.Set(card);
}
void UICardDetailsViewModel::FindAgain() {
    const Me& me = *Me::Instance();
    const std::shared_ptr<Card>& shown = CurSelectedCard();
    std::shared_ptr<Card> card = shown ? me.GetCardByLocalId(shown->LocalId) : nullptr;
    // If the shown hero is gone, the one with the highest level takes his place; with no heroes
    // left the property becomes null.
    if (!card && me.CardList().Count() > 0) card = me.GetDescendCardListByLevel().front();
    // Listeners must hear of it even when the lookup gives the same object, whose contents may
    // have changed.
    ReactivePropertyCard.SetAndNotify(card);
}

void UICardDetailsViewModel::Read(ISerializerStream& stream) {
    UIScreenViewModel::Read(stream);
    Choose(stream.DeserializeInt("LocalId"));
}
void UICardDetailsViewModel::Write(ISerializerStream& stream) const {
    UIScreenViewModel::Write(stream);
    stream.SerializeInt("LocalId", CurSelectedCard() ? CurSelectedCard()->LocalId : 0);
}

void UICardDetailsController::Wire(UICardDetailsViewModel& model) {
    model.SyncLevelCmd.Subscribe([this](int level) { DoSyncLevel(level); }).EndWith(model.Bindings());
    model.GearEquipCmd.Subscribe([this] { DoGearEquip(); }).EndWith(model.Bindings());
    model.GearRemoveCmd.Subscribe([this] { DoGearRemove(); }).EndWith(model.Bindings());
    Me::Instance()
        ->OnCardChanged
        .Subscribe([&model](const std::shared_ptr<Card>& old, const std::shared_ptr<Card>&) {
            const std::shared_ptr<Card>& shown = model.CurSelectedCard();
            // Compares ids, not pointers, because the change may have put a new object in the old
            // one's place.
            if (shown && old && old->LocalId == shown->LocalId) model.FindAgain();
        })
        .EndWith(model.Bindings());
    WhenReconnected(model, [&model] {
        model.FindAgain();
        model.SetDirty();
    });
}

// What the screens above have done to him.
void UICardDetailsController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenControllerOf::OnGetToForeground(viewModel);
    if (const std::shared_ptr<UICardDetailsViewModel> model = Model()) model->FindAgain();
}

// The screen shows the new level already: whatever doesn't come of it has to be taken back there.
void UICardDetailsController::DoSyncLevel(int level) {
    const std::shared_ptr<Card> card = Model()->CurSelectedCard();
    if (!card) return;
    const auto takeBack = [this] {
        // Marks the model dirty so that the view draws the hero's real level again.
        if (const auto model = Model()) model->SetDirty();
    };
    const Complaints complaints(NOT_RAISED);
    Network::CardIntensify()
        .SetLocalId(card->LocalId)
        .SetLevel(level)
        .SendAsObservable()
        .Subscribe(
            [this, complaints, takeBack, level, localId = card->LocalId](const auto& reply) {
                // Asked again after a lost answer, the server finds it done.
                const std::shared_ptr<Card> raised = Me::Instance()->GetCardByLocalId(localId);
                const bool isDone = raised && raised->Level() >= level;
                // The order matters: for a hero who has the level already, Accept isn't called and
                // no complaint appears. Asked for 21, he counts as done at 21 or above.
                if (!isDone && !complaints.Accept(reply)) return takeBack();
                const auto model = Model();
                // The player may have turned to another hero meanwhile, and the success must not
                // play on that one.
                const bool isShown =
                    model && model->CurSelectedCard() && model->CurSelectedCard()->LocalId == localId;
                if (isShown) model->IntensifyResCmd.Execute();
            },
            [complaints, takeBack](const std::exception_ptr&) {
                complaints.TellLost();
                takeBack();
            })
        .ForGood();
}

void UICardDetailsController::DoGearEquip() {
    const std::shared_ptr<Card> card = Model()->CurSelectedCard();
    if (!card) return;
    Network::NetEquipEquipment request;
    request.SetCard(*card);
    for (const std::shared_ptr<Equip>& equip : FindBetterEquip(*card, *Me::Instance()))
        request.AddEquip(*equip);
    // With no better gear found there may be nothing to put on, and then no request goes out.
    if (request.IsEquipable())
        Ask(request, NOT_DRESSED, [](const auto&) {
            platform::Audio::PlayTouch("gear", "on");
            EndDoubleTap();
        });
}
void UICardDetailsController::DoGearRemove() {
    const std::shared_ptr<Card> card = Model()->CurSelectedCard();
    // One request takes off the gear; no pieces are named here, unlike in DoGearEquip.
    if (card)
        Ask(Network::NetUnEquipEquipment().SetCard(*card).SetQuick(true), NOT_DRESSED,
            [](const auto&) { EndDoubleTap(); });
}

}  // namespace VelmorGames
