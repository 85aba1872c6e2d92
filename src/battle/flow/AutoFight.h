#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "battle/actors/ActorCommands.h"
#include "battle/report/BattleReport.h"

namespace VelmorGames {

class PVEPlayer;

// Gives the orders of a recorded fight again, each on its tick. What can't be done yet, for want of cost or energy,
// waits and is tried again.
class AutoFight {
public:
    static constexpr int DEFAULT_RETRY_TIME = 200;  // ms

    // Null, with a line in the log, when the record can't be read: then the player fights by hand.
    static std::unique_ptr<AutoFight> Create(PVEPlayer& player, const std::vector<uint8_t>& report);

    // Once a tick.
    void AutoDecision(int delta);

private:
    AutoFight(PVEPlayer& player, std::unique_ptr<BattleReport> record);
    void FindHeroes();
    // Who does here what the one of this number did.
    Actor* Find(uint64_t recordedId) const;
    // A hero who isn't in today's lineup.
    bool IsMissing(uint64_t recordedId) const;
    void Retry(int delta);
    bool TryExecute(const ActorCommandPtr& command);
    bool IsSameStage() const;
    platform::Int2 CellFor(const ActorPutOnCommand& command, bool isBarrier) const;
    bool TryPutOn(const ActorPutOnCommand& command);
    bool TryCast(const ActorUseAbilityCommand& command);
    bool Follow(const Entity& entity);
    int CostOf(const ActorData& prop) const;
    Actor* MakeProp(const ActorData& record);

    PVEPlayer& m_player;
    std::unique_ptr<BattleReport> m_recorder;
    bool m_hasBegun = false;
    std::map<uint64_t, uint64_t> m_heroes;  // today's, by the numbers of the record; 0 for none
    int m_retryTime = DEFAULT_RETRY_TIME;
    std::vector<ActorCommandPtr> m_retryCommands;
    // Traps and barriers that were taken up. They are made when they are put on, which not all of them were.
    std::map<uint64_t, std::shared_ptr<const ActorData>> m_props;
};

}  // namespace VelmorGames
