/*
 * Feeds a level's timed commands to an actor, one at a time. AddCommand keeps the queue sorted,
 * and StepCommands moves the front one into the cached slot once its time has come, then starts it
 * when no node is active.
 */
#include "battle/behaviours/LaneBehavior.h"

#include <algorithm>

#include "battle/actors/Actor.h"
#include "battle/behaviours/PatrolNode.h"

namespace VelmorGames {

void LaneBehavior::Reset() {
    ActorBehavior::Reset();
    m_delayCommands.clear();
    m_standLeft = 0;
    m_delayTimer = 0;
}

void LaneBehavior::AddCommand(int time, ActorCommandPtr command) {
    command->ActorId = m_master->GetActorId();
    // Stops at the first strictly later entry: with 100, 200, 300 queued, a new 200 lands just
    // before 300.
    const auto later = std::find_if(m_delayCommands.begin(), m_delayCommands.end(),
                                    [=](const DelayCommand& other) { return other.Time > time; });
    m_delayCommands.insert(later, {time, std::move(command)});
}

void LaneBehavior::StepCommands(int delta) {
    m_delayTimer += delta;
    // The clock above runs on while standing, so commands that fall due meanwhile are late, not
    // lost.
    if (m_standLeft >= 1) {
        m_standLeft -= delta;
        return;
    }
    if (!m_cachedCmd) {
        if (m_delayCommands.empty() || m_delayCommands.front().Time > m_delayTimer) return;
        m_cachedCmd = std::move(m_delayCommands.front().Command);
        m_delayCommands.pop_front();
        if (m_activeNode && m_activeNode == m_patrolNode) Break(BreakType::General, 0);
    }
    // What runs hands the command over at its end; what was broken off doesn't.
    if (m_activeNode) return;
    m_doCached = true;
    m_state = BehaviorState::Acting;
}

}  // namespace VelmorGames
