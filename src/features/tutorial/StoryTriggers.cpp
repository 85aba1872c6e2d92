/*
 * Decides whether a battle's story may begin; one trigger that fires is enough. Some triggers wait
 * a while after their condition is met, and these waits live in the object between calls. Fire is
 * therefore meant to be asked frame after frame, and Reset to be called once a story begins.
 */
#include "features/tutorial/StoryTriggers.h"

#include <algorithm>

#include "battle/BattleTypes.h"

namespace VelmorGames {

bool StoryTriggers::Fire(const std::vector<Template::StoryTemplate::Trigger>& triggers,
                         const StoryBattle& battle, float frameSeconds, const HealthOf& healthOf) {
    constexpr int FRAMES_AFTER_A_KILL = 30, SECONDS_AFTER_A_HERO = 1;
    const auto fires = [&](const auto& trigger) {
        switch (static_cast<StoryTiggerEnum>(trigger.Id)) {
            case StoryTiggerEnum::OverTime:
                return battle.BattleTime >= trigger.Param;
            case StoryTiggerEnum::HeroHp:
                return HasFallen(battle.HeroIds, trigger.Param, battle.Delta, healthOf);
            case StoryTiggerEnum::MonsterHp:
                return HasFallen(battle.MonsterIds, trigger.Param, battle.Delta, healthOf);
            case StoryTiggerEnum::KillMoster:
                // Calls are counted once there are enough kills, so with 30 it fires at the 31st
                // such call.
                return battle.KilledMonsters >= trigger.Param && ++m_delayCount > FRAMES_AFTER_A_KILL;
            case StoryTiggerEnum::PutHeroCount:
                return battle.HeroesOnField >= trigger.Param &&
                       (m_putHeroPupDelayTime += frameSeconds) >= SECONDS_AFTER_A_HERO;
            case StoryTiggerEnum::GameOver:
                return battle.State == static_cast<int>(BattleState::Settlement);
            case StoryTiggerEnum::FinishStory:
                break;
        }
        return false;
    };
    return std::ranges::any_of(triggers, fires);
}

// The first actor found below the limit starts a wait, after which this is true without another
// look at anybody's health. With a delta of 50, the call that finds it is followed by four that
// count 200 down to 0; the sixth returns true.
bool StoryTriggers::HasFallen(const std::vector<uint64_t>& actors, int param, int delta,
                              const HealthOf& healthOf) {
    constexpr int MS_AFTER_A_HURT = 200;
    if (m_delayTime > 0) {
        m_delayTime -= delta;
        return false;
    }
    if (m_startDelayTime) return true;
    for (const uint64_t actor : actors) {
        const std::optional<int> health = healthOf(actor);
        // `param` is in hundredths of a percent: for 3000, a health of 29 is below the limit and
        // 30 is not.
        if (!health || *health * 100 >= param) continue;
        m_delayTime = MS_AFTER_A_HURT;
        m_startDelayTime = true;
        break;
    }
    return false;
}

void StoryTriggers::Reset() {
    m_delayCount = 0;
    // Left set, it would let the next health trigger fire with nobody hurt.
    m_startDelayTime = false;
    m_putHeroPupDelayTime = 0;
}

}  // namespace VelmorGames
