/*
 * Decides which floors of the tower chapters are on show and writes that decision into the floors'
 * progress. Look counts the passed floors of a chapter first, then walks the floors again to set
 * their states, collect the visible ones and note the floor that is free to fight. Which floors
 * stay visible depends on dictMission being walked in climbing order.
 */
#include "features/modes/tower/TowerFloors.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

using Floor = TowerFloors::Floor;
using StageState = Floor::State;

constexpr int TOWER_CHAPTER = 7, VISIBLE_FLOORS = 5;

// Hidden passed floors count as well, so a repeated Look reaches the same result.
bool IsPassed(const Floor& floor) {
    const StageState state = ProgressOf(floor).state;
    return state == StageState::kOpen || state == StageState::kOpenInvisible;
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
            if (progress.state == StageState::kUnLock) {
                tower.CurrentDuplicateId = id;
            } else if (IsPassed(*floor)) {
                // With 7 passed floors the counter runs 7, 6, 5 and so on: the first two are
                // hidden and the last five stay.
                progress.SetState(passed-- > VISIBLE_FLOORS ? StageState::kOpenInvisible : StageState::kOpen,
                                  false);
            } else {
                progress.SetState(locked++ < VISIBLE_FLOORS ? StageState::kLock : StageState::kInvisible,
                                  false);
            }
            if (progress.state != StageState::kOpenInvisible && progress.state != StageState::kInvisible)
                tower.Shown.push_back(floor);
        }
    }
    std::ranges::sort(tower.Shown, {}, [](const Floor* floor) { return floor->ID; });
    return tower;
}

}  // namespace VelmorGames
