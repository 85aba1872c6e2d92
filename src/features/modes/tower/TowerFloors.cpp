#include "features/modes/tower/TowerFloors.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

using Floor = TowerFloors::Floor;
using State = Floor::State;

constexpr int TOWER_CHAPTER = 7, VISIBLE_FLOORS = 5;

bool IsPassed(const Floor& floor) {
    const State state = ProgressOf(floor).state;
    return state == State::kOpen || state == State::kOpenInvisible;
}

}  // namespace

TowerFloors TowerFloors::Look() {
    TowerFloors tower;
    for (const auto& [chapterId, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        if (chapter->Type != TOWER_CHAPTER) continue;
        int passed = 0, locked = 0;
        for (const auto& [id, floor] : chapter->dictMission)
            passed += IsPassed(*floor);
        for (const auto& [id, floor] : chapter->dictMission) {
            StageProgress& progress = ProgressOf(*floor);
            if (progress.state == State::kUnLock) {
                tower.CurrentDuplicateId = id;
            } else if (IsPassed(*floor)) {
                progress.SetState(passed-- > VISIBLE_FLOORS ? State::kOpenInvisible : State::kOpen, false);
            } else {
                progress.SetState(locked++ < VISIBLE_FLOORS ? State::kLock : State::kInvisible, false);
            }
            if (progress.state != State::kOpenInvisible && progress.state != State::kInvisible)
                tower.Shown.push_back(floor);
        }
    }
    std::ranges::sort(tower.Shown, {}, [](const Floor* floor) { return floor->ID; });
    return tower;
}

}  // namespace VelmorGames
