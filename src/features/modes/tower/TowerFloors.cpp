#include "features/modes/tower/TowerFloors.h"

#include <algorithm>

#include "config/ConfigManager.h"

namespace VelmorGames {
namespace {

using Floor = TowerFloors::Floor;
using State = Floor::State;

constexpr int TOWER = 7, VISIBLE_FLOORS = 5;

bool IsPassed(const Floor* floor) {
    return floor->state == State::kOpen || floor->state == State::kOpenInvisible;
}

}  // namespace

TowerFloors TowerFloors::Look() {
    TowerFloors tower;
    for (const auto& [chapterId, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        if (chapter->Type != TOWER) continue;
        int passed = 0, locked = 0;
        for (const auto& [id, floor] : chapter->dictMission) passed += IsPassed(floor);
        for (const auto& [id, floor] : chapter->dictMission) {
            if (floor->state == State::kUnLock) {
                tower.CurrentDuplicateId = id;
            } else if (IsPassed(floor)) {
                floor->SetState(passed-- > VISIBLE_FLOORS ? State::kOpenInvisible : State::kOpen, false);
            } else {
                floor->SetState(locked++ < VISIBLE_FLOORS ? State::kLock : State::kInvisible, false);
            }
            if (floor->state != State::kOpenInvisible && floor->state != State::kInvisible) tower.Shown.push_back(floor);
        }
    }
    std::ranges::sort(tower.Shown, {}, [](const Floor* floor) { return floor->ID; });
    return tower;
}

}  // namespace VelmorGames
