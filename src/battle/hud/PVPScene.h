#pragma once

#include <memory>

#include "battle/arena/PVPPlayer.h"
#include "battle/hud/BattleLoader.h"
#include "battle/hud/BattleScene.h"

namespace VelmorGames {

class ZoneManager;

// The table of the arena, where two sides play. Its HUD follows the red one, below.
class PVPScene : public BattleScene, public IArenaScene {
    VELMOR_CLASS(PVPScene);

    // To the seat of whoever plays above.
    void FlipCamera();

    void OnGamePostLoad() override;
    void OnGamePlayerStart() override;
    void OnBattleStateChanged(BattleState prevState, BattleState nextState) override;
    using BattleScene::ShowGameResult;
    void ShowGameResult(const Protocol::S2CPvpBattleEndAck& ack) override;

protected:
    bool HasPanels(Actor& actor) const override;

private:
    // Null while somebody else's record is shown alone.
    PVPPlayer* GetPlayer() const { return dynamic_cast<PVPPlayer*>(GamePlayerObject()); }
};

// Both halves out of one level, or the records of a fight.
class PVPLoader : public BattleLoader<PVPScene, PVPPlayer> {
    VELMOR_CLASS(PVPLoader);

protected:
    void BuildField() override;
    void FillHud(UIGameViewModel& model) override;
    Routine BindObject() override;
    Routine LoadRecorder() override;
    Routine SpawnHero() override;
    Routine PostLoad() override;

private:
    PVPPlayer& GetPlayer() const { return dynamic_cast<PVPPlayer&>(*m_player); }
    std::unique_ptr<ZoneManager> m_lower, m_upper;  // of halves where nobody plays
};

}  // namespace VelmorGames
