#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "features/lineup/UILineupViewModel.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UICardIconComponent.h"

namespace platform {
class Button;
}

namespace VelmorGames {

class UIFormationTeamComponent;
class UILineupBoard;

// Seats above, heroes below. A tap on a hero places him or takes him away.
class UILineupView : public UIScreenView<UILineupViewModel> {
    VELMOR_CLASS(UILineupView);

    void OnFight();
    void OnAutoFill() { Model()->OnAutoFill(); }
    void AutoFill() { Model()->AutoFill(); }
    void OnClearPlayerPrefs() { Model()->OnClearPlayerPrefs(); }
    void OnViewEnemyTeam();
    void OnViewBuffs(int isBlue);
    // --- The player's saved teams
    void OnFormationListOpen();
    void OnFormationListClose();
    virtual void OnFormationConfirmClick();
    // With `isNeedFormationChanged` only what was changed by hand is saved.
    virtual void OnQuickSaveFormation(bool isNeedFormationChanged);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    using Cards = std::vector<std::shared_ptr<Card>>;

    void Bind() override;
    virtual void OnTeamSelected(const Cards& team) { SelectedSaveLinupCardsGroup = team; }
    virtual bool CanQuickSave() const;
    void SaveTeam();
    // Without a button that takes the chosen one.
    void ConfirmTeamsAtOnce();

private:
    void ShowTeams();
    void ShowStage();
    void ShowEnemy();
    // `none` stands there for a side without any.
    void ShowBuffs(SceneObject* row, SceneObject* none, const std::vector<int>& activated,
                   RowList<UIArenaTeamBuffItemView>& icons);

    Link<UILineupBoard> board;
    Link<platform::Label> textTitle, textEffect, textWarning;
    Link<SceneObject> objEffect, objTeachDisableMask;
    Link<platform::Button> btnFight, btnAutoFilling;

    Link<UIFormationTeamComponent> formationTeamComponent;
    Link<SceneObject> objSaveFormations;
    Link<platform::Button> btnFormation, btnQuickSaveFormation, btnTakeTeam;
    std::optional<Cards> SelectedSaveLinupCardsGroup;  // chosen in the list of teams

    // Only in the arena.
    Link<SceneObject> objEnemy, objBuffs, objLineupRoot, objOursBuffRoot, objEnemyBuffRoot, objEnemyBuff,
        objOursBuffInactivated, objEnemyBuffInactivated;
    Link<platform::Image> imgEnemy;
    Link<platform::Label> textName, textLevel, textForce;
    Link<UICardIconComponent> objLineupItem;
    Link<UIArenaTeamBuffItemView> objItemBuff;
    RowList<UICardIconComponent> m_enemies;
    RowList<UIArenaTeamBuffItemView> m_oursBuffs, m_enemyBuffs;
};

}  // namespace VelmorGames
