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

// Of rows in the table of items; what a reward is tells ItemChangeProto::ItemType.
struct BagItemType {
    enum : int32_t {
        Currency = 1,  // never lies in the bag
        ToBeOpened = 2,
        GearMaterial = 3,
        MaterialAndTime = 4,
        Pieces = 5,
    };
};

// What an item does.
struct ItemEffectType {
    enum : int32_t {
        Gives = 1,            // Num of item Param1
        GivesIdleTime = 2,    // what comes in of item Param1 within Num minutes
        CallsProfession = 3,  // Num heroes of a profession that the player chooses
        NeedsPieces = 4,      // Param1 of them for Num draws from group Param2
        ForgeMaterial = 5,    // Num experience for gear
    };
};

// When the bonus of an offer comes.
struct GoodsBonusType {
    enum : int32_t { FirstPurchase = 1, EveryDay = 2 };
};

// How heroes whom an advance takes stand to the one who advances.
struct HelperKind {
    enum : int32_t { SameHero = 1, SameElement = 2, Anybody = 3, SameProfession = 4 };
};

// Of bounties, and of what they ask of their heroes.
struct BountyType {
    enum : int32_t { Personal = 1, Team = 2 };
};
struct BountyConditionType {
    enum : int32_t { Quality = 1, Profession = 2 };
};

// Rows of the table of items that the rules name.
namespace GameDefines {
inline constexpr int GOOD_ITEM_ID = 601001;     // coins
inline constexpr int CRYSTAL_ITEM_ID = 601002;  // gems
inline constexpr int PLAYER_EXP_ITEM_ID = 601003;
inline constexpr int EQUIP_EXP_ITEM_ID = 601004;
inline constexpr int MIND_CRYSTAL_ITEM_ID = 601005;
inline constexpr int FRIEND_SHIP_ITEM_ID = 601006;
inline constexpr int VIP_POINT_ITEM_ID = 601007;
inline constexpr int COMEMORATIVE_BADGES_ITEM_ID = 601008;
inline constexpr int CORE_POWER_ITEM_ID = 601009;
inline constexpr int RESET_CRYSTAL_ITEM_ID = 601010;
inline constexpr int ENERGY_ITEM_ID = 601011;
inline constexpr int HERO_EXP_ITEM_ID = 602001;
inline constexpr int MAGIC_CRYSTAL_ITEM_ID = 602002;
inline constexpr int IRON_DUST_ITEM_ID = 602003;
inline constexpr int SUMMON_CRYSTAL_ITEM_ID = 602004;     // calling scrolls
inline constexpr int SUMMON_PROFESSION_ITEM_ID = 602006;  // guild letters
inline constexpr int STAR_IRON_ITEM_ID = 602007;
inline constexpr int DRAW_ITEM_ID = 606001;
}  // namespace GameDefines

}  // namespace VelmorGames
