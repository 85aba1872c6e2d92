/*
 * Fills the panels of the result screen that show a survival battle's worth, an arena player, and
 * the player's arena rank. Describe links the labels of a panel to its template, and the setters
 * then write plain values into them; nothing is kept between calls. Reward step and coloured
 * changes come from GameFinishedRules, so the rules for them live in one place. Links marked
 * Optional may be missing from a template and are tested before use.
 */
#include "battle/hud/UIGameFinishedPanels.h"

#include "battle/hud/UIGameFinished.h"
#include "config/ConfigManager.h"
#include "framework/RegisterFramework.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Label.h"
#include "session/model/PlayerSummaryInfo.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/RewardRow.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace VelmorGames {

// --- Last light

void UIGameFinishedPVESurvivalComponent::Describe(Description& d) {
    VELMOR_LINKS(d, labelWipe, textWipe, textRecord, textEmpty, objRewards);
    d.Link("textName", textName, Optional);
}
void UIGameFinishedPVESurvivalComponent::SetResult(int duplicateId, int wipeNumber, int record) {
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(duplicateId);
    if (textName) textName->SetText(stage ? LanguageManager::GetText(stage->NameText) : "");
    // Null when the kills reach no step with rewards. The notice and the reward row then swap
    // places, and the row is given an empty list so it holds no goods.
    const auto* const task = GameFinishedRules::SurvivalReward(duplicateId, wipeNumber);
    textEmpty->Object()->SetActive(!task);
    objRewards->Object()->SetActive(task != nullptr);
    objRewards->Show(task ? RewardRow::GoodsOf(task->Rewardss) : std::vector<Goods>());
    // The record is the one from before this battle, and equalling it isn't enough: 40 kills
    // against 40 show the old record, 41 announce a new one and hide the old.
    const bool isRecord = record < wipeNumber;
    textWipe->SetText(std::to_string(wipeNumber));
    labelWipe->SetText(LanguageManager::GetText(isRecord ? "UI_SURVIVAL_TEXT_NEW_RECORD"
                                                         : "UI_SURVIVAL_TEXT_CLEAR_MONSTER_COLON"));
    textRecord->Object()->SetActive(!isRecord);
    textRecord->SetText(LanguageManager::GetText("UI_SURVIVAL_TEXT_BATTLE_RECORD") + std::to_string(record));
}

// --- The arena

void UIGameFinishedPVPPlayerComponent::Describe(Description& d) {
    VELMOR_LINKS(d, textPlayerName, textPlayerLevel, textHonorCurrent, textHonorChanged, avatarComponent);
}
void UIGameFinishedPVPPlayerComponent::SetData(const std::string& name, int level, int headId, int score,
                                               int changed, bool isRobot) {
    // The flag goes along with the name because a robot's name has to be turned into text first,
    // while a player's is shown as it is.
    LabelTextX::SetPlayerText(textPlayerName, PlayerName(name, isRobot));
    textPlayerLevel->SetText(LanguageManager::GetText("UI_LEVEL", level));
    avatarComponent->SetHead(headId);
    textHonorCurrent->SetText(std::to_string(score));
    textHonorChanged->SetText(GameFinishedRules::HonorChange(changed));
}

void UIGameFinishedPVPRankComponent::Describe(Description& d) {
    d.Link("textRankCurrent", textRankCurrent).Link("textRankChanged", textRankChanged);
    d.Link("textHonorCurrent", textHonorCurrent, Optional)
        .Link("textHonorChanged", textHonorChanged, Optional);
}
void UIGameFinishedPVPRankComponent::SetRank(int current, int changed, bool isWin) {
    textRankCurrent->SetText(std::to_string(current));
    // The change is new minus old, so a move from 10 to 7 arrives as -3 and is shown as a green
    // "3" beside the 7.
    textRankChanged->SetText(GameFinishedRules::RankChange(changed, isWin));
}
void UIGameFinishedPVPRankComponent::SetHonor(int current, int changed) {
    // Both labels are optional, so a template that leaves them out can still use this component
    // for the rank.
    if (textHonorCurrent) textHonorCurrent->SetText(std::to_string(current));
    if (textHonorChanged) textHonorChanged->SetText(GameFinishedRules::HonorChange(changed));
}

void RegisterGameFinishedPanels() {
    // A panel class added to this file needs its own line here as well.
    RegisterComponent<UIGameFinishedPVESurvivalComponent>();
    RegisterComponent<UIGameFinishedPVPPlayerComponent>();
    RegisterComponent<UIGameFinishedPVPRankComponent>();
}

}  // namespace VelmorGames
