/*
 * Shows the survival levels as a list and leads from a level into its fight. Opening the screen
 * asks the server for the records, and the reply replaces LevelCollection, from which the screen
 * view redraws. A click on a row travels from the row's callback to a command of the view model
 * and on to the controller, which answers with a popup. An OK in the details popup opens the
 * lineup screen, which is handed the level's id, the battle mode and the record.
 */
#include "features/modes/survival/UISurvivalChallenge.h"

#include "features/lineup/UILineupViewModel.h"
#include "features/modes/survival/SurvivalPopups.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// --- Controller

void UISurvivalChallengeController::Wire(UISurvivalChallengeViewModel& model) {
    model.ItemClickCmd.Subscribe([](const Level& level) { OnSurvivalLevelClick(level); })
        .EndWith(model.Bindings());
    model.ItemRewardClickCmd
        .Subscribe([](const Level& level) {
            AskPopup<UIPopupSurvivalRewardsViewModel>(
                [&level](UIPopupSurvivalRewardsViewModel& popup) { popup.Level = level; });
        })
        .EndWith(model.Bindings());
}

void UISurvivalChallengeController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    UISurvivalChallengeViewModel& model = *Model();
    // LevelCollection stays as it was until the reply comes; clearing it first keeps a second
    // SetData from listing the levels twice.
    Look(model, Network::SurvivalDulicateInfo(), [&model](const auto& reply) {
        model.LevelCollection.Clear();
        model.LevelCollection.AddRange(UISurvivalLevelItemViewModel::All(reply.Infos));
    });
}

void UISurvivalChallengeController::OnSurvivalLevelClick(const Level& level) {
    // The result callback holds its own copy of the shared pointer, because the level must live
    // until the player answers. The id and the record are thus read when OK is pressed, not when
    // the popup opens.
    AskPopup<UIPopupSurvivalLevelDetailsViewModel>(
        [&level](UIPopupSurvivalLevelDetailsViewModel& popup) { popup.Level = level; },
        [level](DialogResult result) {
            if (result == DialogResult::OK) OpenFormationView(level->DuplicateId(), level->RecordWipe());
        });
}

void UISurvivalChallengeController::OpenFormationView(int duplicateId, int record) {
    OpenScreen<UILineupViewModel>([=](UILineupViewModel& lineup) {
        lineup.DuplicateId = duplicateId;
        lineup.BattleMode = BattleMode::PVESurvival;
        lineup.SurvivalCurrentLevelWipeRecord = record;
    });
}

// --- A level

void UISurvivalLevelItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, textRecord, textRewards, textLockText, btnRewards, objNotAcquired, objCollected,
                 objMask, objHotPoint, imgArtifacts);
    VELMOR_HANDLERS(d, OnEnterClick, OnRewardClick);
}
void UISurvivalLevelItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->OnChanged);
}
void UISurvivalLevelItemView::Refresh() {
    const UISurvivalLevelItemViewModel& level = *Model();
    // May be null; then the rewards button is hidden and the picture is not greyed.
    const auto* const last = level.LastTemplate();
    textName->SetText(level.Name());
    LabelTextX::SetNumber(textRecord, level.RecordWipe());
    textRewards->SetText(Format("{0}/{1}", level.SurvivalInfo.RewardPickedIds.size(), level.Tasks.size()));
    textLockText->SetText(level.OpenTips);
    btnRewards->SetActive(last != nullptr);
    objCollected->SetActive(level.PickedArtifacts());
    objNotAcquired->SetActive(!level.PickedArtifacts());
    objMask->SetActive(!level.IsUnLock);
    objHotPoint->SetActive(level.IsHotPointLight());
    ShowTexture(imgArtifacts, std::string(level.ChapterTemplate->ChapterBanner));
    // An unlocked level is greyed while its last goal is still ahead: with Wipe at 30, a record of
    // 29 is grey and one of 30 is not. The default colour is set explicitly, since a row is
    // refreshed again on OnChanged and would otherwise stay grey.
    const bool isAhead = level.IsUnLock && last && level.RecordWipe() < last->Wipe;
    imgArtifacts->SetColour(isAhead ? Colour::Hex(0xA0A0A0) : Colour{});
}

// --- All levels

void UISurvivalChallengeView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objRoot);
    VELMOR_HANDLERS(d, ShowHelp);
    d.Template("objItem", objItem);
}
void UISurvivalChallengeView::Bind() {
    UIScreenView::Bind();
    RefreshOn(Model()->LevelCollection);
}
void UISurvivalChallengeView::Refresh() {
    UIScreenView::Refresh();
    levels.FillOneByOne(objItem.Get(), objRoot.Get(), Model()->LevelCollection.Items(),
                        [this](UISurvivalLevelItemView& view, const auto& level) {
                            // Both callbacks are set before the model and hold the level by shared
                            // pointer, so a click still has its level if the collection is cleared
                            // meanwhile.
                            view.OnEnter = [this, level] { Model()->ItemClickCmd.Execute(level); };
                            view.OnReward = [this, level] { Model()->ItemRewardClickCmd.Execute(level); };
                            view.SetViewModelObject(level);
                        });
}

}  // namespace VelmorGames
