#pragma once

#include <map>
#include <memory>
#include <vector>

#include "battle/actors/PropertyModifier.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/hud/BattleLoader.h"
#include "battle/hud/BattleScene.h"
#include "codec/Codec.h"
#include "protocol/battle.h"

namespace VelmorGames {

class Card;

// A hero whom a training stage lends, at once or when its story brings him.
struct TrainningPut {
    uint64_t ActorId = 0;  // 0 until he is there
    bool IsPosition = false;
    Int2 Pos;  // where he stands by himself
    std::shared_ptr<VelmorGames::Card> Card;
    std::vector<PropertyModifier> Modifiers;
    bool IsPuted = false;
};

// The battles of the story and of the modes: heroes whom stories bring, and what comes after the result.
class PVEScene : public BattleScene {
    VELMOR_CLASS(PVEScene);

    // By story; 0 for those who stand there from the beginning.
    std::map<int, std::vector<TrainningPut>> StoryTrainningActorIn;

    void PutStoryActor(int id);
    // For this chapter's next automatic fight.
    void SaveBattleReport(int chapterId, const Codec::Bytes& reportData);

    void KernelLoaded() override;
    void OnGamePlayerStart() override;
    void OnGamePlayerPlaying(int time, int delta) override;
    void OnGamePlayerStop() override;
    void OnBattleStateChanged(BattleState prevState, BattleState nextState) override;
    void ShowGameResult(const Protocol::S2CDuplicateBattleEndAck& ack) override;

private:
    const DebugLogger m_logger{"PVEScene"};
    PVEPlayer* GetPlayer() const { return dynamic_cast<PVEPlayer*>(GamePlayerObject()); }
    void OpenResult(const Protocol::S2CDuplicateBattleEndAck& ack);
    void KeepReport();
};

class PVELoader : public BattleLoader<PVEScene, PVEPlayer> {
    VELMOR_CLASS(PVELoader);

protected:
    Routine LoadLevel() override;
    Routine SpawnHero() override;
    Routine PostLoad() override;
    void FillHud(UIGameViewModel& model) override;

private:
    PVESettings* Settings() const;
    // Null for any other stage.
    const Template::TrainningDuplicateTemplate* Training() const;
    bool IsTraining() const;
    void SpawnTrainingHeroes();
};

}  // namespace VelmorGames
