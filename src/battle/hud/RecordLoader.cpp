/*
 * Fills the HUD's model for a replay: the common part first, then duplicate id and mode.
 */
#include "battle/hud/RecordLoader.h"

#include "battle/hud/UIGame.h"

namespace VelmorGames {

void RecordLoader::FillHud(UIGameViewModel& model) {
    BattleLoading::FillHud(model);
    model.DuplicateId = m_settings->DuplicateId;
    model.AutoMode = AutoMode::Replay;
}

}  // namespace VelmorGames
