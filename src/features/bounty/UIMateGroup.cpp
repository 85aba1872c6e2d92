/*
 * Runs the screen of hero bonds, from fetching the heroes that friends lend to sending a chosen
 * hero to the server. The controller first asks for the friends' heroes, and the reply to that
 * builds the list of bonds, so both kinds of hero are known when the rows appear. A click travels
 * from the seat through its bond to the controller, which opens one of two popups and then sends
 * the request. The server's answer comes back as a command on the bond, whose view redraws itself
 * and celebrates a newly reached step.
 */
#include "features/bounty/UIMateGroup.h"

#include <algorithm>

#include "features/bounty/BountyPopups.h"
#include "features/bounty/MateGroupPopups.h"
#include "features/bounty/MateGroupRules.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/Cheer.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr const char *REACHED = "#6FFFFD", *NOT_REACHED = "#1A3063";
constexpr const char* BETWEEN_BUFFS = "         ";

}  // namespace

// --- View models

std::string UIMateGroupItemViewModel::Name() const {
    return LanguageManager::GetText(Info->NameId);
}

// No sorting happens after the join, so a friend's strongest hero still stands behind the player's
// weakest.
Cards UIMateGroupViewModel::AllCards() const {
    Cards cards = Me::Instance()->GetDescendCardListByRealLevel();
    cards.insert(cards.end(), ForeignCards.begin(), ForeignCards.end());
    return cards;
}

// --- Controller

void UIMateGroupController::Wire(UIMateGroupViewModel& model) {
    // After a lost connection the whole chain runs again, friends' heroes first and then the
    // bonds.
    WhenReconnected(model, [this, &model] { GetForeignAidList(model); });
}
void UIMateGroupController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    GetForeignAidList(*Model());
}

// The bonds are built inside the reply, because UpdateHotPoints reads ForeignCards through
// AllCards and would miss the friends' heroes before that.
void UIMateGroupController::GetForeignAidList(UIMateGroupViewModel& model) {
    Look(model, Network::ForeignAidList(Protocol::C2SForeignAidListReq::FunctionType::Fetter),
         [this, &model](const auto& reply) {
             model.ForeignCards = CreateAidCards(reply.ForeignAidInfos);
             GetMateGroupInfo(model);
         });
}

void UIMateGroupController::GetMateGroupInfo(UIMateGroupViewModel& model) {
    UpdateHotPoints(model);
    // The rows are gathered here first, so the collection is filled by one AddRange instead of row
    // by row. Each row shares its Info with the player's model, so a later change of ActiveStep
    // reaches the view without a new list.
    std::vector<std::shared_ptr<UIMateGroupItemViewModel>> groups;
    for (const std::shared_ptr<MateGroupItemInfo>& info : Me::Instance()->MateGroupInfo.List) {
        const auto& group = groups.emplace_back(std::make_shared<UIMateGroupItemViewModel>());
        group->Info = info;
        group->SlotCmd.Subscribe([this](const auto* slot) { OnSlotClick(*slot); }).EndWith(group->Bindings());
    }
    model.MateGroupCollection.Clear();
    model.MateGroupCollection.AddRange(groups);
}

void UIMateGroupController::UpdateHotPoints(const UIMateGroupViewModel& model) {
    Me::Instance()->MateGroupInfo.UpdateHotPoint(BestCopies(model.AllCards()), false, true);
}

// Decides from the heroes at hand what a click on a seat leads to. A locked seat gives only a
// hint. If FindHighOrderMate returns a hero, the player merely confirms that one; otherwise a
// popup offers the heroes from MateCandidates.
void UIMateGroupController::OnSlotClick(const UIMateGroupHeroItemViewModel& slot) {
    const auto model = Model();
    if (!model) return;
    if (slot.Slot.IsLocked) return ShowPrompt(HintSign::Locked, "UI_BAND_HERO_LOCKED_HINT");
    const Cards cards = model->AllCards();
    if (const std::shared_ptr<Card> hero = FindHighOrderMate(cards, slot.HeroId())) {
        // The first lambda borrows local variables, so it has to run before AskPopup returns. The
        // second waits for the player's answer, so it keeps its own share of the hero and a copy
        // of the group's id.
        AskPopup<UIPopupMateGroupHighOrderActivateViewModel>(
            [&](UIPopupMateGroupHighOrderActivateViewModel& popup) {
                popup.HeroProperty.Set(
                    std::make_shared<UIMateGroupHeroItemViewModel>(hero, slot.GroupId, slot.Slot));
            },
            [this, hero, group = slot.GroupId](DialogResult result) {
                if (result == DialogResult::OK) SetMateGroup(group, *hero);
            });
        return;
    }
    AskPopup<UIPopupMateGroupActivateViewModel>([&](UIPopupMateGroupActivateViewModel& popup) {
        for (const std::shared_ptr<Card>& card : MateCandidates(cards, slot.HeroId()))
            popup.CardList.Add(std::make_shared<UIMateGroupHeroItemViewModel>(card, slot.GroupId, slot.Slot));
        popup.SetCmd
            .Subscribe([this, group = slot.GroupId](UIPopupMateGroupActivateViewModel* chosen) {
                // Without a choice nothing is sent.
                const std::shared_ptr<Card> hero = chosen->Chosen();
                if (!hero) return;
                // The popup may be gone when the server answers. The weak pointer doesn't keep it
                // alive, and RespCmd runs only if it still exists.
                SetMateGroup(
                    group, *hero,
                    [popup = std::weak_ptr(std::static_pointer_cast<UIPopupMateGroupActivateViewModel>(
                         chosen->shared_from_this()))] {
                        if (const auto open = popup.lock()) open->RespCmd.Execute();
                    });
            })
            .EndWith(popup.Bindings());
    });
}

void UIMateGroupController::SetMateGroup(int groupId, const Card& hero, std::function<void()> seated) {
    Network::MateGroupSet request;
    request.SetGroupId(groupId);
    // A friend's hero is named by the pair of owner and hero id, an own one by LocalId alone, so
    // just one of the two forms is filled in.
    if (IsFriendsHero(hero)) {
        request.SetAidPlayerId(hero.FriendPlayerId).SetAidHeroId(hero.Id);
    } else {
        request.SetHeroIndex(hero.LocalId);
    }
    Ask(request, [this, groupId, seated = std::move(seated)](const auto&) {
        // This comes before the model check, so the popup hears of the success even when this
        // screen has lost its model by then.
        if (seated) seated();
        const auto model = Model();
        if (!model) return;
        UpdateHotPoints(*model);
        // Only the bond with this id is told; the other rows aren't redrawn by it.
        for (const auto& group : model->MateGroupCollection)
            if (group->Info->Id == groupId) group->InsetCmd.Execute();
    });
}

// --- A bond

void UIMateGroupItemView::AddProperty::Describe(Description& d) {
    VELMOR_LINKS(d, objActive, textTitle, textNum, textProperties);
}
void UIMateGroupItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, objMateGroup2, objMateGroup3);
    d.Field("addProperties", addProperties).Template("objCard", objCard);
}

// The step is noted when the row is bound, so a bond that was active before doesn't celebrate just
// for coming into view. Only a rise after this counts in OnInset.
void UIMateGroupItemView::Bind() {
    SampleView::Bind();
    step = Model()->Info->ActiveStep;
    Model()->InsetCmd.Subscribe([this] { OnInset(); }).EndWith(Bindings());
    MarkStale();
}

void UIMateGroupItemView::Refresh() {
    textName->SetText(Model()->Name());
    BindProperties();
    BindSlots();
}

// Fills one row for each step and stops at the shorter of the linked rows and the three qualities.
// With ActiveStep 2, rows 0 and 1 are reached, since 2 > 0 and 2 > 1, but row 2 isn't. If two of
// three heroes count for a row, its number reads (2/3).
void UIMateGroupItemView::BindProperties() const {
    const MateGroupItemInfo& group = *Model()->Info;
    const int counts[] = {group.FirstSectionActiveNum, group.SecondSectionActiveNum,
                          group.ThirdSectionActiveNum};
    constexpr int QUALITIES[] = {MateGroupInfo::ActiveStepFirstQuality,
                                 MateGroupInfo::ActiveStepSecondQuality,
                                 MateGroupInfo::ActiveStepThirdQuality};
    const size_t seats = group.Heroes.size();
    for (size_t i = 0; i < addProperties.size() && i < std::size(QUALITIES); ++i) {
        const AddProperty& row = addProperties[i];
        const bool isReached = group.ActiveStep > static_cast<int>(i);
        std::string buffs;
        // There may be fewer buff groups than rows; a row without one gets an empty text.
        if (i < group.Buffs.size()) {
            // The gap goes in front of each buff but the first, so it stands only between two of
            // them.
            for (const MateGroupBuff& buff : group.Buffs[i].BuffGroup)
                buffs += (buffs.empty() ? "" : BETWEEN_BUFFS) + MateBuffText(buff);
        }
        LabelTextX::SetTextValue(row.textProperties, "<color={0}>{1}</color>",
                                 isReached ? REACHED : NOT_REACHED, buffs);
        row.objActive->SetActive(isReached);
        LabelTextX::SetTextKey(
            row.textTitle, seats == 3 ? "UI_MATE_GROUP_LABEL_HIRE_THREE" : "UI_MATE_GROUP_LABEL_HIRE_TWO",
            LanguageManager::GetText(Format("UI_MATE_GROUP_PROPERTY_QUALITY_{0}", QUALITIES[i])));
        LabelTextX::SetTextValue(row.textNum, "({0}/{1})", counts[i], seats);
    }
}

// Exactly two heroes use the layout for two; any other number uses the one for three.
void UIMateGroupItemView::BindSlots() {
    const MateGroupItemInfo& group = *Model()->Info;
    const bool areTwo = group.Heroes.size() == 2;
    objMateGroup2->SetActive(areTwo);
    objMateGroup3->SetActive(!areTwo);
    const std::vector<SceneObject*> seats = (areTwo ? objMateGroup2 : objMateGroup3)->Children();
    for (size_t i = 0; i < listSlots.size() && i < seats.size(); ++i) {
        // Each seat is a list of its own that holds one hero or none, so a seat beyond the bond's
        // heroes is filled with an empty list.
        std::vector<std::shared_ptr<UIMateGroupHeroItemViewModel>> hero;
        if (i < group.Heroes.size()) {
            hero.push_back(std::make_shared<UIMateGroupHeroItemViewModel>(group.Id, group.Heroes[i]));
            // The click is passed on to the bond's SlotCmd, which the controller listens to.
            hero.back()
                ->SlotCmd.Subscribe([this](auto* slot) { Model()->SlotCmd.Execute(slot); })
                .EndWith(Bindings());
        }
        listSlots[i].Fill(
            objCard.Get(), seats[i], hero,
            [](UIMateGroupHeroItemView& tile, const auto& model) { tile.SetViewModelObject(model); });
    }
}

// Runs after a hero has been seated. From step 1 to 2 there is a prompt and the tiles cheer; from
// 2 to 2 the row is only redrawn, because its counts may have changed. The new step is stored
// either way, so the same rise isn't celebrated twice.
void UIMateGroupItemView::OnInset() {
    const int reached = Model()->Info->ActiveStep;
    const bool hasRisen = reached > step;
    step = reached;
    MarkStale();
    if (!hasRisen) return;
    ShowPrompt("UI_BOUND_ACTIVE_TEXT");
    for (const RowList<UIMateGroupHeroItemView>& slot : listSlots)
        for (const UIMateGroupHeroItemView* const tile : slot.Views())
            Cheer(tile->Object());
}

// --- All bonds

void UIMateGroupView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, listGroups);
    VELMOR_HANDLERS(d, OnForeignHeroClick, ShowHelp);
}
void UIMateGroupView::Bind() {
    UIScreenView::Bind();
    listGroups->Bind(Model()->MateGroupCollection);
}
// The rows go before the base class unbinds the screen, the reverse of the order in Bind.
void UIMateGroupView::Unbind() {
    listGroups->Clear();
    UIScreenView::Unbind();
}
void UIMateGroupView::OnForeignHeroClick() {
    AskPopup<UIPopupBountyForeignHeroViewModel>();
}

}  // namespace VelmorGames
