#pragma once

#include <memory>
#include <vector>

#include "features/lineup/FormationSlotView.h"

namespace VelmorGames {

class UIFilterControl;
class UILineupCardList;
class UILineupViewModel;

// Seats, and below them the heroes who could take them: what all screens that put a lineup together share.
class UILineupBoard : public Component {
    VELMOR_CLASS(UILineupBoard);

    // Each time the screen gets its view model.
    void SetLineup(UILineupViewModel& lineup);
    // After each change of the lineup.
    void Refresh();
    void Describe(Description& d) override;

private:
    void ArrangeSeats(size_t seats);

    std::weak_ptr<UILineupViewModel> m_lineup;
    std::vector<Link<FormationSlotView>> formationSlotViewList;  // first row, then second
    std::vector<FormationSlotView*> dictFormation;               // by seat
    Link<UILineupCardList> listCards;
    Link<UIFilterControl> filterControl;
    Link<SceneObject> objSelectedTexts;
    Link<platform::Label> textCombatSquadLimit, textSelectedNum;
};

}  // namespace VelmorGames
