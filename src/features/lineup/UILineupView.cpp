#include "features/lineup/UILineupView.h"

#include <algorithm>

#include "battle/hud/UIGameFinished.h"
#include "config/ConfigManager.h"
#include "features/lineup/UILineupCardList.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIFilterControl.h"

namespace VelmorGames {
namespace {

constexpr int SEATS = 101000111, FIGHT = 101000109, FILL_SEATS = 101000110, GIVEN_HEROES = 101000035;
constexpr int TOWER = 4;
constexpr size_t IN_ROW = 5;

// Six seats stand in rows of three, seven of three and four, eight of four, ten of five.
size_t PlaceOf(size_t seat, size_t seats) {
    const size_t first = seats / 2;
    return seat < first ? seat : IN_ROW + seat - first;
}

}  // namespace

void UILineupView::Describe(Description& d) {
    UIScreenView::Describe(d);
    d.Field("formationSlotViewList", formationSlotViewList)
        .Link("listCards", listCards)
        .Link("filterControl", filterControl)
        .Link("textTitle", textTitle)
        .Link("textEffect", textEffect)
        .Link("textCombatSquadLimit", textCombatSquadLimit)
        .Link("textSelectedNum", textSelectedNum)
        .Link("textWarning", textWarning)
        .Link("objEffect", objEffect)
        .Link("objSelectedTexts", objSelectedTexts)
        .Link("objTeachDisableMask", objTeachDisableMask)
        .Link("btnFight", btnFight)
        .Link("btnAutoFilling", btnAutoFilling)
        .Link("objEnemy", objEnemy)
        .Link("objBuffs", objBuffs)
        .Link("objLineupRoot", objLineupRoot)
        .Link("objOursBuffRoot", objOursBuffRoot)
        .Link("objEnemyBuffRoot", objEnemyBuffRoot)
        .Link("objEnemyBuff", objEnemyBuff)
        .Link("imgEnemy", imgEnemy)
        .Link("textName", textName)
        .Link("textLevel", textLevel)
        .Link("textForce", textForce)
        .Template("objLineupItem", objLineupItem)
        .Template("objItemBuff", objItemBuff)
        .Handler("OnFight", &UILineupView::OnFight)
        .Handler("OnAutoFill", &UILineupView::OnAutoFill)
        .Handler("OnViewBuffs", &UILineupView::OnViewBuffs);
}

void UILineupView::Bind() {
    UIScreenView::Bind();
    UILineupViewModel& model = *Model();
    dictFormation.clear();
    listCards->CheckCostUp = [this](const Card& card) { return Model()->CheckCostUp(card); };
    listCards->OnItemClicked = [this](UICardIconComponent& icon) { Model()->OnItemClicked(icon.GetData()); };
    listCards->Bind(model.CardCollection);
    filterControl->FilterCallback = [this](bool isFaction, int id) {
        Model()->IsFilterFaction = isFaction;
        Model()->FilterID = id;
        Model()->GetFilterCards();
    };
    filterControl->SetFilterProfession(model.FilterID);
    RefreshOn(model.OnLineupChanged);
}

void UILineupView::Refresh() {
    UIScreenView::Refresh();
    ShowSeats();
    ShowStage();
    ShowEnemy();
}

void UILineupView::ShowSeats() {
    const UILineupViewModel& model = *Model();
    const size_t seats = std::min(model.Seats.size(), formationSlotViewList.size());
    if (dictFormation.size() != seats) {
        for (const auto& view : formationSlotViewList) view->Object()->SetActive(false);
        dictFormation.resize(seats);
        for (size_t seat = 0; seat < seats; ++seat) {
            FormationSlotView* const view = formationSlotViewList[PlaceOf(seat, seats)].Get();
            dictFormation[seat] = view;
            view->Object()->SetActive(true);
            view->Init(static_cast<int>(seat), [this](FormationSlotView& slot) { Model()->SelectedOnClick(slot.Index()); });
        }
    }
    for (size_t seat = 0; seat < seats; ++seat) dictFormation[seat]->SetData(model.Seats[seat]);
    LabelTextX::SetTextValue(textCombatSquadLimit, LanguageManager::GetText(SEATS));
    LabelTextX::SetTextValue(textSelectedNum, Format("{0}/{1}", model.LineupCards.size(), seats));
    objSelectedTexts->SetActive(!model.IsArena());
}

void UILineupView::ShowStage() {
    const UILineupViewModel& model = *Model();
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const stage = model.DuplicateTemplate();
    const bool isFixed = model.IsFixed();
    LabelTextX::SetTextValue(textTitle, stage ? Format("{0}  {1}", std::string(stage->Tip), LanguageManager::GetText(stage->NameText)) : "");
    btnFight->SetText(model.IsPvpDefendSetting ? LanguageManager::GetText("UI_BUTTON_SAVE") : LanguageManager::GetText(FIGHT));
    btnAutoFilling->SetText(LanguageManager::GetText(FILL_SEATS));
    SetShown(btnAutoFilling.Get(), !isFixed);
    objTeachDisableMask->SetActive(isFixed);
    textWarning->SetText(LanguageManager::GetText(GIVEN_HEROES));

    // What is special about it; the nearest rule goes first.
    int textId = 0;
    if (const auto* const chapter = config.GetChapterTemplate(model.ChapterId());
        chapter && !model.IsArena() && model.BattleMode != BattleMode::PVESurvival) {
        textId = chapter->ChapterDescriptionText;
    }
    if (stage && (model.BattleMode == BattleMode::PVETower || stage->Type == TOWER)) textId = stage->DescriptionText;
    if (model.BattleMode == BattleMode::PVEMaze) {
        if (const auto* const debuff = config.FindMazeDebuffTemplate(model.MazeDebuffId)) textId = debuff->TextId;
    }
    const std::string text = textId > 0 ? LanguageManager::GetText(textId) : "";
    objEffect->SetActive(!text.empty());
    textEffect->SetText(text);
}

// --- The arena

void UILineupView::ShowEnemy() {
    const UILineupViewModel& model = *Model();
    const bool hasBuffs = model.IsArena() || model.IsPvpDefendSetting;
    objBuffs->SetActive(hasBuffs);
    objEnemyBuff->SetActive(model.IsArena());
    objEnemy->SetActive(model.IsArena() && model.PlayerEnemy);
    if (!hasBuffs) return;
    ShowBuffs(objOursBuffRoot.Get(), model.ActivatedBlueBuffs, m_oursBuffs);
    ShowBuffs(objEnemyBuffRoot.Get(), model.ActivatedRedBuffs, m_enemyBuffs);
    if (!objEnemy->IsActiveSelf()) return;

    const Protocol::PlayerSummaryInfoProto& enemy = *model.PlayerEnemy;
    const std::string name = GameFinishedRules::NameOf(std::string(enemy.Name), model.PvpEnemyIsRobot);
    LabelTextX::SetTextValue(textName, platform::Label::Escape(name));
    LabelTextX::SetTextKey(textLevel, "UI_LEVEL", enemy.Level);
    LabelTextX::SetTextValue(textForce, LabelTextX::Format(enemy.CombatValue));
    if (const auto* const hero = ConfigManager::Instance().FindHeroTemplate(enemy.HeadIconId)) {
        ShowTexture(imgEnemy, std::string(hero->Icon));
    }
    m_enemies.Fill(objLineupItem.Get(), objLineupRoot.Get(), model.PvpEnemyDefendCards,
                   [](UICardIconComponent& icon, const std::shared_ptr<Card>& card) { icon.SetData(card, nullptr); });
}

void UILineupView::ShowBuffs(SceneObject* row, const std::vector<int>& activated,
                             RowList<UIArenaTeamBuffItemView>& icons) {
    constexpr size_t SHOWN = 3;
    std::vector<std::shared_ptr<UIArenaTeamBuffItemViewModel>> buffs;
    for (const auto& buff : Model()->PvpTeamBuffs) {
        if (buffs.size() < SHOWN && std::ranges::count(activated, buff->Id)) buffs.push_back(buff);
    }
    icons.Fill(objItemBuff.Get(), row, buffs,
               [](UIArenaTeamBuffItemView& icon, const auto& buff) { icon.SetViewModelObject(buff); });
}

void UILineupView::OnViewBuffs(int isBlue) {
    const UILineupViewModel& model = *Model();
    const std::vector<int>& activated = isBlue ? model.ActivatedBlueBuffs : model.ActivatedRedBuffs;
    AskPopup<UIPopupArenaTeamBuffViewModel>([&](UIPopupArenaTeamBuffViewModel& popup) {
        for (const auto& buff : model.PvpTeamBuffs) {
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
    if (model.IsPvpDefendSetting) return model.SetDefendCmd.Execute();
    model.FightCmd.Execute();
    model.SaveLineup();
}

}  // namespace VelmorGames
