#pragma once

#include "battle/arena/RecordPlayer.h"
#include "battle/hud/BattleLoader.h"
#include "battle/hud/BattleScene.h"

namespace VelmorGames {

// One side's record, shown alone:
//
//     const auto settings = std::make_shared<RecordSettings>();
//     settings->Name = "SC_Chapter01";
//     settings->LevelDesignPath = "Levels/530101";
//     settings->Report = BattleReport::Decompress(data);
//     OpenBattle<RecordPlayer>(settings);
class RecordLoader : public BattleLoader<BattleScene, RecordPlayer> {
    VELMOR_CLASS(RecordLoader);

protected:
    void FillHud(UIGameViewModel& model) override;
    Routine LoadRecorder() override { return SpawnRecorded(dynamic_cast<RecordPlayer*>(m_player)); }
    Routine SpawnHero() override { return {}; }
    // Waves and restrictions are in the record.
    Routine PostLoad() override { return {}; }
};

}  // namespace VelmorGames
