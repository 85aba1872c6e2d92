/*
 * Paints the lineup screen from its view model and hands the player's taps back to it. Bind ties
 * the board and the list of saved teams to the model and asks for a refresh when the lineup or the
 * saved teams change, so handlers change the model and leave the seats to Refresh. A stage, an
 * arena battle and the setting of a defence share this one screen; ShowStage and ShowEnemy pick
 * texts, rows and offsets by the model's flags. A team tapped in the list waits in
 * SelectedSaveLinupCardsGroup until it is confirmed or the list closes.
 */
#include "features/lineup/UILineupView.h"

#include <algorithm>

#include "battle/hud/UIGameFinished.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/lineup/FormationTeams.h"
#include "features/lineup/UILineupBoard.h"
#include "features/social/UIPopupPlayerSummary.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int FIGHT = 101000109, FILL_SEATS = 101000110, GIVEN_HEROES = 101000035;
constexpr float BELOW_TITLE = 272, BELOW_ENEMY = 436;  // where the seats begin
constexpr float ABOVE_SEATS = 168, BELOW_SEATS = 884, BUFF_HEIGHT = 80;

}  // namespace

void UILineupView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, board, textTitle, textEffect, textWarning, objEffect, objTeachDisableMask, btnFight,
                 btnAutoFilling, formationTeamComponent, objSaveFormations, btnFormation,
                 btnQuickSaveFormation, btnTakeTeam, objEnemy, objBuffs, objLineupRoot, objOursBuffRoot,
                 objEnemyBuffRoot, objEnemyBuff, objOursBuffInactivated, objEnemyBuffInactivated, imgEnemy,
                 textName, textLevel, textForce);
    // OnAutoFill and AutoFill are two different things: the first empties the seats and fills them
    // anew, the second keeps whoever sits there and fills the rest.
    VELMOR_HANDLERS(d, OnFight, OnAutoFill, AutoFill, OnClearPlayerPrefs, OnViewEnemyTeam, OnViewBuffs,
                    OnFormationListOpen, OnFormationListClose, OnFormationConfirmClick, OnQuickSaveFormation);
    // The patterns from which ShowEnemy and ShowBuffs fill their rows.
    d.Template("objLineupItem", objLineupItem).Template("objItemBuff", objItemBuff);
}

void UILineupView::Bind() {
    UIScreenView::Bind();
    board->SetLineup(*Model());
    formationTeamComponent->OnlyHave = true;
    // Goes through the virtual OnTeamSelected, so a derived screen can do something else with a
    // tapped team than keep it for the confirm button.
    formationTeamComponent->OnSelectClick = [this](const Cards& team) { OnTeamSelected(team); };
    objSaveFormations->SetActive(false);
    SelectedSaveLinupCardsGroup.reset();
    RefreshOn(Model()->OnLineupChanged, Me::Instance()->FormationTeamsInfo.OnChanged);
}

void UILineupView::Refresh() {
    UIScreenView::Refresh();
    board->Refresh();
    ShowTeams();
    ShowStage();
    ShowEnemy();
}

// --- Saved teams

void UILineupView::ShowTeams() {
    SetShown(btnFormation.Get(), !Model()->IsFixed());
    SetShown(btnQuickSaveFormation.Get(), CanQuickSave());
}
bool UILineupView::CanQuickSave() const {
    return !Model()->IsFixed() && !Me::Instance()->FormationTeamsInfo.IsFull();
}
void UILineupView::OnFormationListOpen() {
    formationTeamComponent->LineupNumber = Model()->CandidateHero();
    formationTeamComponent->BindDatas();
    objSaveFormations->SetActive(true);
}
void UILineupView::OnFormationListClose() {
    objSaveFormations->SetActive(false);
    formationTeamComponent->ResetView();
    SelectedSaveLinupCardsGroup.reset();
}
void UILineupView::OnFormationConfirmClick() {
    const bool isChosen = SelectedSaveLinupCardsGroup && !SelectedSaveLinupCardsGroup->empty();
    if (!isChosen) return ShowPrompt("UI_FORMATION_MSG_SELECTED_EMPTY");
    // A copy, because closing the list resets the optional that holds the team.
    const Cards team = *SelectedSaveLinupCardsGroup;
    OnFormationListClose();
    Model()->OnSetFormation(team);
}
void UILineupView::OnQuickSaveFormation(bool isNeedFormationChanged) {
    if (Model()->LineupCards.empty()) return ShowPrompt("UI_BATTLE_FORMULA_NO_HERO_HINT");
    // The answer comes later and its callback holds a bare `this`, which is why the request ends
    // with the view's Disposer.
    AskPopup<UIPopupConfirmViewModel>(
        [](UIPopupConfirmViewModel& question) {
            question.TitleTextID = LanguageManager::TITLE_REMINDER;
            question.ContentTextKey = "UI_FORMATION_MSG_SAVE_FORMATION";
        },
        [this, isNeedFormationChanged](DialogResult result) {
            const bool isWanted = !isNeedFormationChanged || Model()->FormationChanged;
            if (result == DialogResult::OK && isWanted) SaveTeam();
        })
        .EndWith(Disposer());
}
void UILineupView::SaveTeam() {
    UIFormationTeamComponent::TryAddNewFormation(Model()->LineupCards);
    // From here the lineup counts as saved: with isNeedFormationChanged a second request saves
    // nothing until a tap or a filling sets the mark again.
    Model()->FormationChanged = false;
    OnFormationListOpen();
}

void UILineupView::ConfirmTeamsAtOnce() {
    SetShown(btnTakeTeam.Get(), false);
}

// --- The stage

void UILineupView::ShowStage() {
    const UILineupViewModel& model = *Model();
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const stage = model.DuplicateTemplate();
    const bool isFixed = model.IsFixed();
    const auto* const chapter = config.GetChapterTemplate(model.ChapterId());
    std::string title =
        LanguageManager::GetText(model.IsPvpDefendSetting ? "UI_PVP_DEFENCE" : "UI_PVP_CHALLENGE");
    if (stage) title = LanguageManager::GetText(stage->NameText);
    // Elsewhere the names say which one it is.
    const bool isOnRoad = chapter && chapter->Type <= ChapterType::Campaign;
    if (stage && isOnRoad) title = Format("{0}  {1}", std::string(stage->Tip), title);
    LabelTextX::SetTextValue(textTitle, title);
    btnFight->SetText(model.IsPvpDefendSetting ? LanguageManager::GetText("UI_BUTTON_SAVE")
                                               : LanguageManager::GetText(FIGHT));
    btnAutoFilling->SetText(LanguageManager::GetText(FILL_SEATS));
    // The button needs both an empty seat and somebody who may take it. The text names the
    // obstacle, and a full lineup is named before a lack of heroes.
    btnAutoFilling->SetInteractable(
        !model.IsFull() && model.GetFreeCard(),
        model.IsFull() ? "TEXT_MSG_MAIN_LINEUP_IS_FULL" : "UI_LINEUP_NOBODY_LEFT");
    SetShown(btnAutoFilling.Get(), !isFixed);
    objTeachDisableMask->SetActive(isFixed);
    LabelTextX::SetLanguageText(textWarning, GIVEN_HEROES);

    // What is special about it; the nearest rule goes first.
    int textId = 0;
    if (chapter && !model.IsArena() && model.BattleMode != BattleMode::PVESurvival)
        textId = chapter->ChapterDescriptionText;
    // Each later match overwrites the text before it, also with 0: a tower stage without a
    // description hides the chapter's text too. An unknown maze debuff changes nothing, so the
    // text found so far stays.
    if (stage && (model.BattleMode == BattleMode::PVETower || stage->Type == MissionTypeEnum::Pounce))
        textId = stage->DescriptionText;
    if (model.BattleMode == BattleMode::PVEMaze) {
        if (const auto* const debuff = config.FindMazeDebuffTemplate(model.MazeDebuffId))
            textId = debuff->TextId;
    }
    const std::string text = textId > 0 ? LanguageManager::GetText(textId) : "";
    objEffect->SetActive(!text.empty());
    textEffect->SetText(text);
}

// --- The arena

void UILineupView::ShowEnemy() {
    const UILineupViewModel& model = *Model();
    // Setting a defence shows the team buffs but neither an enemy nor his buffs.
    const bool hasBuffs = model.IsArena() || model.IsPvpDefendSetting;
    objBuffs->SetActive(hasBuffs);
    objEnemyBuff->SetActive(model.IsArena());
    // This must be set first: the board's edge, the place of the buffs and the last part of the
    // method all ask whether it is active.
    objEnemy->SetActive(model.IsArena() && model.PlayerEnemy);
    UiRect* const place = board->Object()->Rect();
    // Moves just the upper edge: to -436 under an enemy's panel, to -272 without one.
    place->SetOffsets(place->OffsetMin(),
                      {place->OffsetMax().x, objEnemy->IsActiveSelf() ? -BELOW_ENEMY : -BELOW_TITLE});
    if (!hasBuffs) return;
    // On the rim below the seats, in place of their number, or above them where no enemy stands.
    UiRect* const buffs = objBuffs->Rect();
    // With an enemy the strip runs from -884 to -964; without one from -168 to -248, which ends
    // short of the board's edge at -272.
    const float top = objEnemy->IsActiveSelf() ? -BELOW_SEATS : -ABOVE_SEATS;
    buffs->SetOffsets({buffs->OffsetMin().x, top - BUFF_HEIGHT}, {buffs->OffsetMax().x, top});
    ShowBuffs(objOursBuffRoot.Get(), objOursBuffInactivated.Get(), model.ActivatedBlueBuffs, m_oursBuffs);
    ShowBuffs(objEnemyBuffRoot.Get(), objEnemyBuffInactivated.Get(), model.ActivatedRedBuffs, m_enemyBuffs);
    // Active means that PlayerEnemy is set, so it can be dereferenced from here on.
    if (!objEnemy->IsActiveSelf()) return;

    const Protocol::PlayerSummaryInfoProto& enemy = *model.PlayerEnemy;
    const std::string name = PlayerName(std::string(enemy.Name), model.PvpEnemyIsRobot);
    LabelTextX::SetPlayerText(textName, name);
    LabelTextX::SetTextKey(textLevel, "UI_LEVEL", enemy.Level);
    LabelTextX::SetTextValue(textForce, LabelTextX::Format(enemy.CombatValue));
    const auto* const head = ConfigManager::Instance().FindHeroTemplate(enemy.HeadIconId);
    SetShown(imgEnemy, head != nullptr);
    if (head) ShowTexture(imgEnemy, std::string(head->Icon));
    m_enemies.Fill(
        objLineupItem.Get(), objLineupRoot.Get(), model.PvpEnemyDefendCards,
        [](UICardIconComponent& icon, const std::shared_ptr<Card>& card) { icon.SetData(card, nullptr); });
}

void UILineupView::ShowBuffs(SceneObject* row, SceneObject* none, const std::vector<int>& activated,
                             RowList<UIArenaTeamBuffItemView>& icons) {
    constexpr size_t SHOWN = 3;
    std::vector<std::shared_ptr<UIArenaTeamBuffItemViewModel>> buffs;
    // Walks the buffs in the model's order, not in that of their activation, and keeps the first
    // three. With buffs 2, 4, 7, 9 and 9, 7, 4, 2 activated, the row shows 2, 4 and 7.
    for (const auto& buff : Model()->PvpTeamBuffs) {
        if (buffs.size() < SHOWN && std::ranges::count(activated, buff->Id)) buffs.push_back(buff);
    }
    none->SetActive(buffs.empty());
    icons.Fill(objItemBuff.Get(), row, buffs,
               [](UIArenaTeamBuffItemView& icon, const auto& buff) { icon.SetViewModelObject(buff); });
}

void UILineupView::OnViewEnemyTeam() {
    const UILineupViewModel& model = *Model();
    AskPopup<UIPopupPlayerSummaryLiteViewModel>([&](auto& summary) {
        summary.Player = model.PlayerEnemy;
        summary.IsRobot = model.PvpEnemyIsRobot;
        summary.IsPVP = true;
        summary.PvpEnemyDefendCards = model.PvpEnemyDefendCards;
    });
}

void UILineupView::OnViewBuffs(int isBlue) {
    const UILineupViewModel& model = *Model();
    const std::vector<int>& activated = isBlue ? model.ActivatedBlueBuffs : model.ActivatedRedBuffs;
    AskPopup<UIPopupArenaTeamBuffViewModel>([&](UIPopupArenaTeamBuffViewModel& popup) {
        for (const auto& buff : model.PvpTeamBuffs) {
            // New items, so that IsActivated is set on the popup's own copies and not on those the
            // row of icons shares with the model. Unlike the row, the popup lists the inactive
            // buffs too.
            const auto shown = std::make_shared<UIArenaTeamBuffItemViewModel>(*buff->Template);
            shown->IsActivated = std::ranges::count(activated, buff->Id) > 0;
            popup.BuffCollection.Add(shown);
        }
    });
}

// --- The way on

void UILineupView::OnFight() {
    UILineupViewModel& model = *Model();
    if (model.LineupCards.empty()) return ShowPrompt("UI_BATTLE_FORMULA_NO_HERO_HINT");
    // The defence goes out by its own command and returns before SaveLineup, so this method stores
    // nothing for it.
    if (model.IsPvpDefendSetting) return model.SetDefendCmd.Execute();
    model.FightCmd.Execute();
    // Stored when a battle is asked for, not at each tap; SaveLineup leaves fixed lineups out.
    model.SaveLineup();
}

}  // namespace VelmorGames
