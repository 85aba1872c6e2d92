#pragma once

#include <cstdint>

// What the numbers in the tables' columns mean, for the game, its server and the tests:
//
//     if (chapter->Type == ChapterType::Campaign) …
namespace VelmorGames {

struct ChapterType {
    enum : int32_t {
        FirstEvening = 0,
        Campaign = 1,
        Supplies = 3,
        ArenaLadder = 4,
        Survival = 5,
        Maze = 6,
        Tower = 7,
        Duel = 9,
    };
};

// Of stages.
struct MissionTypeEnum {
    enum : int32_t {
        Constraint = 0,
        Normal = 1,
        Boss = 2,
        Teach = 3,   // with given heroes
        Pounce = 4,  // a raid, beside the stage of the same order
        Resource = 5,
        Survival = 6,
        PVP = 7,  // a place of the ladder
        Maze = 9,
        Tower = 10,
    };
};

// What a task counts, up to its ConditionParam.
struct TaskCondition {
    enum : int32_t {
        BattleWon = 1,
        IdleRewards = 2,
        Call = 3,
        Training = 4,
        FriendshipGiven = 5,
        Bounty = 6,
        DailyBox = 7,
        ChapterWon = 11,  // the parameter of these two is an id
        StageWon = 13,
        HeroesOwned = 15,
        HeroLevel = 16,
    };
};

// Of rows in the table of items; what a reward is tells ItemChangeProto.
struct BagItemType {
    enum : int32_t {
        Currency = 1,  // never lies in the bag
        ToBeOpened = 2,
        GearMaterial = 3,
        MaterialAndTime = 4,
        Pieces = 5,
    };
};

}  // namespace VelmorGames
