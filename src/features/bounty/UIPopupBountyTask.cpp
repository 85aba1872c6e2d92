/*
 * Lets the player put together the heroes for one bounty and keeps the popup in step with the
 * choice. SetTask builds tiles, slots and conditions; friends' heroes follow through SetForeignAid
 * when the server has answered. The slots alone hold the choice, and OnChosen derives marks, locks
 * and counts from them, so it has to run after a slot has changed. ShowList, separately, copies
 * the tiles that pass mode and filter into BindList, from which the view draws. The view doesn't
 * send the heroes itself: it raises a command and closes when DispatchRespCmd comes back.
 */
#include "features/bounty/UIPopupBountyTask.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "features/bounty/UIBountyTaskItem.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/RecyclingList.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIFilterControl.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {
namespace {

constexpr float HINT_HEIGHT = 122;  // above friends' heroes

using ListMode = UIPopupBountyTaskViewModel::ListModeEnum;

bool IsPerforming(const UICardItemViewModel& tile) {
    return tile.ListState == CardStateEnum::PerformingBountyTask;
}

}  // namespace

// --- View model

void UIPopupBountyTaskViewModel::SetTask(const UIBountyTaskItemViewModel& task,
                                         const std::vector<int>& performing) {
    TaskIndex = task.TaskIndex;
    TaskId = task.TaskId;
    Template = task.Template;
    TaskMode = task.IsTeamTask() ? TaskModeEnum::Team : TaskModeEnum::Peronal;
    Rewards = task.Rewards;

    std::vector<Tile> tiles;
    for (const std::shared_ptr<Card>& card : Me::Instance()->GetDescendCardListByRealLevel()) {
        const Tile& tile = tiles.emplace_back(std::make_shared<UICardItemViewModel>(card));
        if (std::ranges::count(performing, card->LocalId))
            tile->ListState = CardStateEnum::PerformingBountyTask;
    }
    // Busy heroes move to the end. The partition has to be stable so that both parts keep their
    // order by level: 90, 80 (busy), 70 becomes 90, 70, 80.
    std::ranges::stable_partition(tiles, [](const Tile& tile) { return !IsPerforming(*tile); });
    // Friends' heroes from an earlier task go as well, and come back only with SetForeignAid.
    CardList.Clear();
    CardForeignList.Clear();
    CardList.AddRange(tiles);

    Slots.clear();
    for (int i = 0; i < Template->HeroNum; ++i) {
        // In a team task the last slot is the friend's. With HeroNum 3, slots 0 and 1 take own
        // heroes and slot 2 a borrowed one; in any other task all three are for own heroes.
        const bool isMercenary = TaskMode == TaskModeEnum::Team && i == Template->HeroNum - 1;
        const auto slot = Slots.emplace_back(std::make_shared<UIBountyLineupItemViewModel>(i, isMercenary));
        slot->LinedownCmd.Subscribe([this](const auto&) { OnChosen(); }).EndWith(slot->Bindings());
        slot->ChangeListModeCmd
            .Subscribe([this](bool isFriends) {
                ChangeListMode(isFriends ? ListModeEnum::Mercenary : ListModeEnum::Mine);
            })
            .EndWith(slot->Bindings());
    }
    // The conditions must exist before OnChosen, which counts the choice into them.
    Conditions = UIBountyConditionItemViewModel::CreateAll(*Template);
    OnChosen();
    ShowList();
}

void UIPopupBountyTaskViewModel::SetForeignAid(const std::vector<Protocol::ForeignAidInfoProto>& aids) {
    CardForeignList.Clear();
    for (const std::shared_ptr<Card>& card : CreateAidCards(aids))
        CardForeignList.Add(std::make_shared<UICardItemViewModel>(card));
    // The new tiles have had neither mark nor lock worked out yet; OnChosen does both from the
    // slots.
    OnChosen();
    // While own heroes are on show, BindList doesn't depend on friends and is left alone.
    if (ListMode == ListModeEnum::Mercenary) ShowList();
}

void UIPopupBountyTaskViewModel::ChangeListMode(ListModeEnum mode) {
    if (ListMode == mode) return;
    ListMode = mode;
    ShowList();
}
void UIPopupBountyTaskViewModel::Filter(bool isFaction, int id) {
    ListIsFactionFilter = isFaction;
    ListFilterId = id;
    ShowList();
}
void UIPopupBountyTaskViewModel::ShowList() {
    // One id serves both filters, and the one not in use gets 0. With faction on and id 3 the
    // filter is faction 3, profession 0; with id 0 both are 0.
    const CardFilter filter{.m_faction = ListIsFactionFilter ? ListFilterId : 0,
                            .m_profession = ListIsFactionFilter ? 0 : ListFilterId};
    BindList.Clear();
    for (const Tile& tile : ListMode == ListModeEnum::Mercenary ? CardForeignList : CardList)
        if (filter.Matches(tile->Faction, tile->Profession)) BindList.Add(tile);
}

// --- The choice

Cards UIPopupBountyTaskViewModel::Chosen() const {
    // Empty slots are skipped, so the size is the number of heroes and not of slots. IsFull relies
    // on that.
    Cards chosen;
    for (const auto& slot : Slots)
        if (slot->Card()) chosen.push_back(slot->Card());
    return chosen;
}
std::vector<int32_t> UIPopupBountyTaskViewModel::HeroIndexs() const {
    std::vector<int32_t> heroes;
    for (const std::shared_ptr<Card>& card : Chosen())
        if (!IsFriendsHero(*card)) heroes.push_back(card->LocalId);
    return heroes;
}
std::shared_ptr<Card> UIPopupBountyTaskViewModel::FriendsHero() const {
    const Cards chosen = Chosen();
    const auto hero = std::ranges::find_if(chosen, [](const auto& card) { return IsFriendsHero(*card); });
    return hero == chosen.end() ? nullptr : *hero;
}

// The slot's kind is checked before anything else, so a friend's hero can't land in an own slot,
// nor an own hero in the friend's.
UIBountyLineupItemViewModel* UIPopupBountyTaskViewModel::GetSlot(const Card& card, bool isFree) const {
    const auto slot = std::ranges::find_if(Slots, [&](const auto& one) {
        if (one->IsMercenary != IsFriendsHero(card)) return false;
        return isFree ? !one->Card() : one->Card() && IsSameHero(*one->Card(), card);
    });
    return slot == Slots.end() ? nullptr : slot->get();
}

// Nobody goes twice, and only one friend lends the same hero.
bool UIPopupBountyTaskViewModel::IsLock(const UICardItemViewModel& tile) const {
    // If one friend's hero with Id 5 is chosen, another friend's hero 5 is locked. The chosen tile
    // itself isn't, so it can be taken out again, and an own hero 5 stays open, because the two
    // kinds are compared apart.
    return IsPerforming(tile) || std::ranges::any_of(Chosen(), [&tile](const std::shared_ptr<Card>& card) {
               return card->Id == tile.TemplateID && IsFriendsHero(*card) == IsFriendsHero(*tile.Card) &&
                      !IsSameHero(*card, *tile.Card);
           });
}

// Goes over both lists, not just the one on show, so a change of mode needs no new marks.
// ChosenCmd comes last, because the view then asks CanDispatch, which reads the fresh counts.
void UIPopupBountyTaskViewModel::OnChosen() {
    const Cards chosen = Chosen();
    for (const auto* const tiles : {&CardList, &CardForeignList}) {
        for (const Tile& tile : *tiles) {
            tile->IsSelectedProperty.Set(GetSlot(*tile->Card, false) != nullptr);
            tile->IsLockProperty.Set(IsLock(*tile));
        }
    }
    for (const auto& condition : Conditions)
        condition->Count(chosen);
    ChosenCmd.Execute();
}

std::string_view UIPopupBountyTaskViewModel::OnItemClick(const UICardItemViewModel& tile) {
    if (!tile.Card) return "";
    // This has to come before the lock check: a busy hero is locked too, and in the other order
    // the player would get no reason.
    if (IsPerforming(tile)) return "UI_BOUNTY_MSG_HERO_PERFORMING_TASK";
    if (tile.IsLockProperty.Value()) return "";
    // The first search looks for the slot that holds this hero, the second for a free one. That
    // makes a click a toggle.
    if (UIBountyLineupItemViewModel* const slot = GetSlot(*tile.Card, false)) {
        slot->CardProperty.Set(nullptr);
    } else if (UIBountyLineupItemViewModel* const place = GetSlot(*tile.Card, true)) {
        place->CardProperty.Set(tile.Card);
    } else {
        // No slot of the right kind is free. In a team task for three, two own heroes and no
        // friend make 2 < 3, so a third own hero is turned down without a text; the message comes
        // only when all places are taken.
        return std::cmp_less(Chosen().size(), Template->HeroNum) ? "" : "UI_BOUNTY_MSG_LINEUP_FULL";
    }
    OnChosen();
    return "";
}

void UIPopupBountyTaskViewModel::OnFillingClick() {
    // Everyone is taken out first. OnItemClick toggles and ignores locked tiles, so heroes left in
    // place could be thrown out again or block others. The OnChosen that follows lifts the old
    // locks.
    for (const auto& slot : Slots)
        slot->CardProperty.Set(nullptr);
    OnChosen();
    const bool isTeam = TaskMode == TaskModeEnum::Team;
    std::vector<Tile> tiles = CardList.Items();
    // LoadHeroesOn gets bare cards, which don't tell who is out, so busy heroes have to be dropped
    // while the tiles are at hand.
    std::erase_if(tiles, [](const Tile& tile) { return IsPerforming(*tile); });
    if (isTeam) tiles.insert(tiles.end(), CardForeignList.begin(), CardForeignList.end());
    Cards cards;
    for (const Tile& tile : tiles)
        cards.push_back(tile->Card);
    const Cards chosen = LoadHeroesOn(cards, *Template, isTeam);
    // The heroes go in as if clicked by hand, so each lands in a slot of its kind. Cards are
    // compared by pointer, which relies on LoadHeroesOn handing back the very cards it was given.
    for (const Tile& tile : tiles)
        if (std::ranges::count(chosen, tile->Card)) OnItemClick(*tile);
}

bool UIPopupBountyTaskViewModel::IsFull() const {
    return Chosen().size() == Slots.size();
}
bool UIPopupBountyTaskViewModel::CanDispatch() const {
    return IsFull() &&
           std::ranges::all_of(Conditions, [](const auto& condition) { return condition->IsMatch(); });
}

// --- View

void UIPopupBountyTaskView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textTitle, textDescription, objReward, objSlotRoot, objConditionRoot, btnDispatch,
                 btnFill, objTips, objEmpty, filterControl, rtList);
    VELMOR_HANDLERS(d, OnDispatchClick, OnFillingClick);
    d.Template("objHeroSlot", objHeroSlot).Template("objCondition", objCondition);
}

void UIPopupBountyTaskView::OnCreated() {
    UIPopupViewBase::OnCreated();
    // Taken once, before Refresh first moves the list, so that each shift starts from the same
    // place.
    m_listTop = rtList->Object()->Rect()->OffsetMax();
}

void UIPopupBountyTaskView::Bind() {
    UIPopupViewBase::Bind();
    UIPopupBountyTaskViewModel& model = *Model();
    listHeroes.Fill(objHeroSlot.Get(), objSlotRoot.Get(), model.Slots,
                    [](UIBountyLineupItemView& view, const auto& slot) { view.SetViewModelObject(slot); });
    listHeroConditions.Fill(
        objCondition.Get(), objConditionRoot.Get(), model.Conditions,
        [](UIBountyConditionItemView& view, const auto& condition) { view.SetViewModelObject(condition); });
    rtList->SetFill([this](SceneObject* cell, int index) { SetCardData(cell, index); });
    filterControl->FilterCallback = [this](bool isFaction, int id) { RefreshLoopScrollView(isFaction, id); };
    // The button for filling is hidden when the player's level has no template or when that
    // template's BountyQuick is 0.
    const auto* const vip =
        ConfigManager::Instance().FindVIPLevelTemplate(Me::Instance()->PlayerInfo->VIPLevel);
    btnFill->SetActive(vip && vip->BountyQuick != 0);
    // Two things can keep the button off, and the text depends on which: places still empty, or a
    // full lineup that misses a condition.
    const auto showSend = [this] {
        btnDispatch->SetInteractable(Model()->CanDispatch(), Model()->IsFull()
                                                                 ? "UI_BOUNTY_MSG_INVALID_DISPATCH_CONDITION"
                                                                 : "UI_WHY_CHOOSE");
    };
    // The command tells only of later choices, so the first state is set by hand.
    showSend();
    model.ChosenCmd.Subscribe(showSend).EndWith(Bindings());
    model.DispatchRespCmd.Subscribe([this] { SetResult(DialogResult::OK); }).EndWith(Bindings());
    RefreshOn(model.BindList);
    Look(model, Network::ForeignAidList(Protocol::C2SForeignAidListReq::FunctionType::Bounty),
         [&model](const auto& reply) { model.SetForeignAid(reply.ForeignAidInfos); });
}

void UIPopupBountyTaskView::Refresh() {
    const UIPopupBountyTaskViewModel& model = *Model();
    const std::string name =
        model.Template->NameText < 1 ? "" : LanguageManager::GetText(model.Template->NameText);
    // The task's id stands in for a missing name; a NameText below 1 isn't even looked up.
    textTitle->SetText(name.empty() ? std::to_string(model.TaskId) : name);
    LabelTextX::SetLanguageText(textDescription, model.Template->DescriptionText);
    SetShown(objReward.Get(), model.Rewards.has_value());
    if (model.Rewards) objReward->Bind(*model.Rewards);

    const bool isFriends = model.ListMode == ListMode::Mercenary;
    UiRect* const list = rtList->Object()->Rect();
    // Both lines look at CardForeignList and not at BindList, so a filter that hides all friends'
    // heroes doesn't bring up the empty notice.
    objTips->SetActive(isFriends && !model.CardForeignList.IsEmpty());
    objEmpty->SetActive(isFriends && model.CardForeignList.IsEmpty());
    // Counted from the stored top, so repeated refreshes don't add up. With a top of -100 the list
    // begins at -222 for friends' heroes and at -100 again for own ones.
    list->SetOffsets(list->OffsetMin(), m_listTop - Vec2{0, isFriends ? HINT_HEIGHT : 0});
    rtList->SetCount(model.BindList.Count());
    rtList->Refill();
}

void UIPopupBountyTaskView::SetCardData(SceneObject* cell, int index) {
    UIBountyHeroTile* const tile = cell->Get<UIBountyHeroTile>();
    // Cells are reused for other heroes, so the handler takes the hero from the click instead of
    // remembering an index.
    tile->OnItemClicked = [this](const UICardItemViewModel& chosen) {
        const std::string_view why = Model()->OnItemClick(chosen);
        if (!why.empty()) VelmorGames::ShowPrompt(why);
    };
    tile->SetViewModelObject(Model()->BindList[index]);
}

}  // namespace VelmorGames
