#pragma once

#include <vector>

#include "features/lineup/FormationSlotView.h"
#include "features/lineup/UILineupViewModel.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UICardIconComponent.h"

namespace platform {
class Button;
}

namespace VelmorGames {

class UIFilterControl;
class UILineupCardList;

// Seats above, heroes below. A tap on a hero places him or takes him away.
class UILineupView : public UIScreenView<UILineupViewModel> {
    VELMOR_CLASS(UILineupView);

    void OnFight();
    void OnAutoFill() { Model()->OnAutoFill(); }
    void OnViewBuffs(int isBlue);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowSeats();
    void ShowStage();
    void ShowEnemy();
    void ShowBuffs(SceneObject* row, const std::vector<int>& activated,
                   RowList<UIArenaTeamBuffItemView>& icons);

    std::vector<Link<FormationSlotView>> formationSlotViewList;  // first row, then second
    std::vector<FormationSlotView*> dictFormation;               // by seat
    Link<UILineupCardList> listCards;
    Link<UIFilterControl> filterControl;
    Link<platform::Label> textTitle, textEffect, textCombatSquadLimit, textSelectedNum, textWarning;
    Link<SceneObject> objEffect, objSelectedTexts, objTeachDisableMask;
    Link<platform::Button> btnFight, btnAutoFilling;

    // Only in the arena.
    Link<SceneObject> objEnemy, objBuffs, objLineupRoot, objOursBuffRoot, objEnemyBuffRoot, objEnemyBuff;
    Link<platform::Image> imgEnemy;
    Link<platform::Label> textName, textLevel, textForce;
    Link<UICardIconComponent> objLineupItem;
    Link<UIArenaTeamBuffItemView> objItemBuff;
    RowList<UICardIconComponent> m_enemies;
    RowList<UIArenaTeamBuffItemView> m_oursBuffs, m_enemyBuffs;
};

}  // namespace VelmorGames
