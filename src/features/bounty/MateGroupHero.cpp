/*
 * Prepares and shows one hero tile of a bond, which is either a seat or an entry in the list of
 * those who could take it. The constructor that is used settles which: the one with a card makes a
 * list entry and finds out its owner and whether that hero sits there already. The view asks for
 * the Type both when it refreshes and when it is tapped, so one view serves both uses.
 */
#include "features/bounty/MateGroupHero.h"

#include "framework/services/DebugLogger.h"
#include "framework/util/Format.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {

using Protocol::GenderEnum;

namespace {

// Whoever sits there, or without anybody whom the seat is for.
std::shared_ptr<Card> CardOf(const MateGroupItemHeroSlot& slot) {
    // The seat's PlayerId becomes the card's FriendPlayerId, so an empty one makes this an own
    // hero.
    if (slot.HeroSummaryInfo) return CreateAidCard({.PlayerId = slot.PlayerId, .Hero = slot.HeroSummaryInfo});
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(slot.HeroId);
    if (!card) DebugLogger("Bounty").Error(Format("There is no hero {0}.", slot.HeroId));
    return card;
}

}  // namespace

UIMateGroupHeroItemViewModel::UIMateGroupHeroItemViewModel(int groupId, const MateGroupItemHeroSlot& slot)
    : Card(CardOf(slot)), GroupId(groupId), Slot(slot) {}

UIMateGroupHeroItemViewModel::UIMateGroupHeroItemViewModel(std::shared_ptr<VelmorGames::Card> card,
                                                           int groupId, const MateGroupItemHeroSlot& slot)
    : Type(TypeEnum::List), Card(std::move(card)), GroupId(groupId), Slot(slot) {
    const Me& me = *Me::Instance();
    if (IsMine()) {
        PlayerName = me.RoleName;
        Gender = me.Gender;
    } else if (const FriendsInfo::FriendPtr owner = me.FriendsInfo.FindFriend(Card->FriendPlayerId)) {
        PlayerName = owner->SummaryInfo.Name;
        Gender = owner->SummaryInfo.Gender;
    }
    // Own heroes have an empty FriendPlayerId, so this compares owners for both kinds. After that
    // an own copy is known by its local id and a friend's by its kind, as in IsSameHero.
    if (!slot.HeroSummaryInfo || slot.PlayerId != Card->FriendPlayerId) return;
    IsSelectedProperty.Set(IsMine() ? slot.HeroSummaryInfo->HeroIndex == Card->LocalId
                                    : slot.HeroSummaryInfo->HeroId == Card->Id);
}

void UIMateGroupHeroItemView::Describe(Description& d) {
    d.Link("iconCardComponent", iconCardComponent).Link("objHotPoint", objHotPoint, Optional);
    d.Link("textPlayerName", textPlayerName, Optional).Link("imgGender", imgGender, Optional);
}

void UIMateGroupHeroItemView::OnCreated() {
    SampleView::OnCreated();
    // The icon reports taps of its own, so they are led to the same place as those on the tile.
    iconCardComponent->OnIconClicked = [this](UICardIconComponent&) { OnClick(); };
}

void UIMateGroupHeroItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->IsSelectedProperty);
}

void UIMateGroupHeroItemView::Refresh() {
    const UIMateGroupHeroItemViewModel& hero = *Model();
    iconCardComponent->SetData(hero.Card);
    if (hero.Type == UIMateGroupHeroItemViewModel::TypeEnum::List) {
        iconCardComponent->SetSelected(hero.IsSelectedProperty.Value());
        // Lock, grey and hot point concern seats only, so a list entry stops here.
        return ShowOwner();
    }
    // An empty seat still shows the hero it is for, grey and locked. Both states are set each
    // time, so the lock goes once somebody sits there.
    const bool isEmpty = !hero.Slot.HeroSummaryInfo;
    iconCardComponent->SetGray(isEmpty);
    isEmpty ? iconCardComponent->Lock() : iconCardComponent->Unlock();
    SetShown(objHotPoint, hero.Slot.IsHotPointLight);
}

void UIMateGroupHeroItemView::ShowOwner() {
    LabelTextX::SetPlayerText(textPlayerName, Model()->PlayerName);
    if (!imgGender) return;
    imgGender->SetIcon(Model()->Gender == GenderEnum::Female ? "female" : "male");
    // Other is also what remains when the owner isn't found among the friends; no picture is shown
    // then.
    SetShown(imgGender.Get(), Model()->Gender != GenderEnum::Other);
}

void UIMateGroupHeroItemView::OnPointerClick(const PointerEvent&) {
    OnClick();
}
void UIMateGroupHeroItemView::OnClick() {
    if (Model()->Type == UIMateGroupHeroItemViewModel::TypeEnum::Slot) {
        // A seat whose hero the tables don't have has no card and ignores taps.
        if (Model()->Card) Model()->SlotCmd.Execute(Model());
    } else if (OnItemClicked) {
        OnItemClicked(*Model());
    }
}

}  // namespace VelmorGames
