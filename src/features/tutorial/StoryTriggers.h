#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "config/Templates.h"
#include "session/interfaces/Tutorial.h"

namespace VelmorGames {

// What a battle's story may wait for, as its table numbers them. `Param` says how much of it.
enum class StoryTiggerEnum {
    OverTime = 1,     // ms of play
    FinishStory = 2,  // nothing in a battle
    HeroHp = 3,       // below so many hundredths of a per cent
    KillMoster = 4,
    PutHeroCount = 5,
    GameOver = 6,
    MonsterHp = 7,  // as HeroHp
};

// Decides, frame by frame, when a battle's story begins. All but the time come a moment late, so that the
// player sees first what has happened. All stories that are asked about share the counters of that moment.
class StoryTriggers {
public:
    // Per cent; none for somebody who isn't there.
    using HealthOf = std::function<std::optional<int>(uint64_t actorId)>;

    // Whether one of them fires. Those behind it aren't looked at.
    bool Fire(const std::vector<Template::StoryTemplate::Trigger>& triggers, const StoryBattle& battle,
              float frameSeconds, const HealthOf& healthOf);
    // A story has begun.
    void Reset();

private:
    bool HasFallen(const std::vector<uint64_t>& actors, int param, int delta, const HealthOf& healthOf);

    int m_delayCount = 0;             // frames since enough monsters were beaten
    bool m_startDelayTime = false;    // somebody is weak enough
    int m_delayTime = 0;              // ms that are left then
    float m_putHeroPupDelayTime = 0;  // seconds since enough heroes were placed
};

}  // namespace VelmorGames
