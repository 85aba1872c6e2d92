/*
 * Runs the tower screen, from the choice of floors to the start of a fight. SetData lets
 * TowerFloors mark the states, then builds a model for each floor on show together with the
 * friends who stand on it; the view lists these models upside down, highest first. A fight starts
 * from a floor's row: its details popup must end with OK, then OnFight, LineupCmd and the
 * controller pass the floor's id on to the lineup screen. Rankings are fetched when asked for,
 * while a floor's friends come from data already at hand.
 */
#include "features/modes/tower/UITower.h"

#include <algorithm>
#include <ranges>

#include "config/ConfigManager.h"
#include "features/lineup/UILineupViewModel.h"
#include "features/modes/tower/TowerFloors.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/GameObjectX.h"
#include "platform/ui/Graphic.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/RewardRow.h"

namespace VelmorGames {

using StageState = Template::DuplicateTemplateX::State;

// --- Controller

void UITowerController::Wire(UITowerViewModel& model) {
    model.LineupCmd
        .Subscribe([](int floor) {
            OpenScreen<UILineupViewModel>([floor](UILineupViewModel& lineup) {
                lineup.BattleMode = BattleMode::PVETower;
                lineup.DuplicateId = floor;
            });
        })
        .EndWith(model.Bindings());
    // The handler keeps a reference to the model, so the subscription ends with the model's own
    // bindings.
    model.RankListCmd.Subscribe([&model] { GetRankListInfo(model); }).EndWith(model.Bindings());
}

void UITowerController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    UITowerViewModel& model = *Model();
    // Look has to come first: it also writes the states that ProgressOf returns below and in the
    // rows.
    const TowerFloors tower = TowerFloors::Look();
    model.CurrentDuplicateId = tower.CurrentDuplicateId;
    model.LevelCollection.Clear();
    for (const TowerFloors::Floor* const floor : tower.Shown) {
        const auto level = std::make_shared<UITowerLevelItemViewModel>(*floor);
        for (const auto& friendInfo : Me::Instance()->FriendsInfo.FriendList) {
            const bool standsHere = friendInfo->SummaryInfo.TowerDuplicateId == floor->ID;
            // A friend on a floor that is still locked for the player is left out, so a locked row
            // shows no friends.
            if (standsHere && ProgressOf(*floor).state != StageState::kLock)
                level->Friends.push_back(
                    std::make_shared<UITowerFriendItemViewModel>(friendInfo->SummaryInfo));
        }
        model.LevelCollection.Add(level);
    }
}

Vec3 UITowerController::GetDuplicateWorldPosition(int /*duplicateId*/) const {
    // Null when no view is bound or it is of another type; the position is then zero.
    const auto* const view = dynamic_cast<const UITowerView*>(GetBindView());
    return view ? view->GetItemPosition() : Vec3{};
}

void UITowerController::GetRankListInfo(UITowerViewModel& model) {
    Look(model, Network::TowerDulicateRankings(), [](const auto& reply) {
        AskPopup<UIPopupTowerRankListViewModel>(
            [&reply](UIPopupTowerRankListViewModel& popup) { popup.Fill(reply); });
    });
}

// --- A floor

void UITowerLevelItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textLevel, textName, textDesc, textLock, textFriendLevel, imgLevel, objMask,
                 objButtonFight, objClear, objFriend, avatarComponent, rewards);
    VELMOR_HANDLERS(d, OnEnterClick, OnRecordClick, OnFriendClick);
    d.Field("colorMask", colorMask);
}
void UITowerLevelItemView::Bind() {
    SampleView::Bind();
    MarkStale();
}
void UITowerLevelItemView::Refresh() {
    const TowerFloors::Floor& floor = *Model()->DuplicateTemplate;
    // kOpen means already passed and kUnLock means free to fight, so at most one of the mask, the
    // clear sign and the fight button is active.
    const StageState state = ProgressOf(floor).state;
    const bool isLocked = state == StageState::kLock;
    textLevel->SetText(std::string(floor.Tip));
    textLevel->SetColour(isLocked ? colorMask : OWN_COLOUR);
    imgLevel->SetColour(isLocked ? colorMask : OWN_COLOUR);
    LabelTextX::SetLanguageText(textName, floor.NameText);
    LabelTextX::SetLanguageText(textDesc, floor.DescriptionText);
    objMask->SetActive(isLocked);
    LabelTextX::SetTextKey(textLock, "UI_TOWER_MSG_LEVEL_UNLOCK");
    objClear->SetActive(state == StageState::kOpen);
    objButtonFight->SetActive(state == StageState::kUnLock);
    rewards->Show(RewardRow::GoodsOf(floor.Bonuss));

    const auto& friends = Model()->Friends;
    objFriend->SetActive(!friends.empty());
    // Without friends there is no front() to read. Otherwise the first one stands for them all;
    // OnFriendClick shows the whole list.
    if (friends.empty()) return;
    const auto& first = friends.front()->Player();
    LabelTextX::SetTextKey(textFriendLevel, "UI_LEVEL", first.Level);
    avatarComponent->SetHead(first.HeadIconId);
}

void UITowerLevelItemView::OnEnterClick() {
    // The callbacks use this view, so the question is tied to its bindings. OnFight may be unset
    // and is checked before the call.
    AskPopup<UIPopupTowerLevelDetailsViewModel>(
        [this](UIPopupTowerLevelDetailsViewModel& popup) {
            popup.DuplicateTemplate = Model()->DuplicateTemplate;
        },
        [this](DialogResult result) {
            if (result == DialogResult::OK && OnFight) OnFight(Model()->DuplicateTemplate->ID);
        })
        .EndWith(Bindings());
}
void UITowerLevelItemView::OnRecordClick() {
    AskPopup<UIPopupTowerRecordViewModel>(
        [this](UIPopupTowerRecordViewModel& popup) { popup.DuplicateId = Model()->DuplicateTemplate->ID; });
}
// Copies the vector, not the friends: the popup and the floor share the row models.
void UITowerLevelItemView::OnFriendClick() {
    AskPopup<UIPopupTowerFriendsProgressViewModel>(
        [this](UIPopupTowerFriendsProgressViewModel& popup) { popup.FriendCollection = Model()->Friends; });
}

// --- The tower

void UITowerView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objLevelRoot, srContent);
    VELMOR_HANDLERS(d, OnRankListClick, ShowHelp);
    d.Template("objLevelItem", objLevelItem);
}
void UITowerView::Bind() {
    UIScreenView::Bind();
    RefreshOn(Model()->LevelCollection);
}
void UITowerView::Refresh() {
    UIScreenView::Refresh();
    // The items are copied into a local list, so the reversal leaves LevelCollection ordered from
    // the ground up, as DoOnscreen needs it for its index.
    auto levels = Model()->LevelCollection.Items();
    std::ranges::reverse(levels);
    items.Fill(objLevelItem.Get(), objLevelRoot.Get(), levels,
               [this](UITowerLevelItemView& view, const auto& level) {
                   // The row hands up a floor's id; here it becomes the command that the
                   // controller listens to.
                   view.OnFight = [this](int floor) { Model()->LineupCmd.Execute(floor); };
                   view.SetViewModelObject(level);
               });
}

// The floor to climb next stands in the middle, two floors above the edge. Without one the ground is shown.
void UITowerView::DoOnscreen() {
    UIScreenView::DoOnscreen();
    constexpr int FLOORS_BELOW = 2;
    const auto& levels = Model()->LevelCollection;
    const int current = Model()->CurrentDuplicateId;
    const auto isCurrent = [current](const auto& level) { return level->DuplicateTemplate->ID == current; };
    // The index counts from the ground: a current floor at index 6 asks for position 4, two floors
    // lower. Without a current floor the index is 0 and -2 is passed on.
    const int index =
        current ? static_cast<int>(std::ranges::find_if(levels, isCurrent) - levels.begin()) : 0;
    srContent->SetVerticalPosition(
        GameObjectX::GetScrollViewNormalizedPosition(*srContent, index - FLOORS_BELOW, false, 0));
}

Vec3 UITowerView::GetItemPosition() const {
    // Looks through the rows that exist at this moment. Before they are made, or without a current
    // floor, the answer is zero, which a caller can't tell from a row at the origin.
    for (const UITowerLevelItemView* const item : items.Views()) {
        if (item->Model()->DuplicateTemplate->ID == Model()->CurrentDuplicateId)
            return item->Object()->ToWorld({});
    }
    return {};
}

}  // namespace VelmorGames
