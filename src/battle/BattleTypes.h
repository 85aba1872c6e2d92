#pragma once

#include <cstdint>

#include "session/model/CardProperty.h"

// The words that level, actors, behaviours, abilities and the flow of a battle share. Tables, level documents
// and stored battle reports hold the values.
namespace VelmorGames {

// --- Who stands on the field

// Flags: an actor has one, queries may name several.
enum class ActorType : int32_t {
    General = 0,
    Hero = 1,
    Retinue = 2,
    Creep = 4,
    Boss = 8,
    Pet = 16,
    Npc = 32,
    Treasure = 256,
    Spawner = 512,
    Trigger = 1024,
    Ammo = 2048,  // missiles and traps
    Model = 4096,
    Barrier = 8192,
};

// The side. Heroes are red, in the arena those of both players.
enum class ActorRace : int32_t { Unknown = 0, Red = 1, Blue = 2, Green = 3 };

constexpr ActorRace GetOppositeRace(ActorRace race) {
    switch (race) {
        case ActorRace::Red:
            return ActorRace::Blue;
        case ActorRace::Blue:
            return ActorRace::Red;
        case ActorRace::Green:
            return ActorRace::Green;
        default:
            return ActorRace::Unknown;
    }
}

// Flags, for what an ability reaches.
enum class ActorLayer : int32_t { Unknown = 0, Aground = 1, Midair = 2, Underground = 4 };

// Heroes, creeps and treasures have a layer.
class IActorLayer {
public:
    virtual ~IActorLayer() = default;
    virtual ActorLayer GetActorLayer() const = 0;
};

// --- Where

// Flags: what may be put on a cell.
enum class AreaType : int32_t { None = 0, Placement = 1, Terrian = 2, Water = 4 };

enum class SpawnType : int32_t { Hero = 0, Retinue = 1, Monster = 2 };

// --- What they do

enum class CommandType : int32_t {
    Unknow = 0,
    UseAbility = 1,
    StandBy = 2,
    ReverseBack = 3,
    Teleport = 4,
    Summon = 5,
    Repatrol = 6,
    MoveTo = 7,
    PutOn = 8,
    PutOff = 9,
};

// What asks a behaviour node to give way.
enum class BreakType : int32_t {
    General = 1,
    Turn = 2,
    Move = 3,
    Attack = 4,
    Ability = 5,
    Item = 6,
    Death = 7,
    Teleport = 8,
    Passive = 9,
    Beattacked = 10,
    Story = 11,
    ForeMove = 12,
    StandBy = 13,
};

// The models' animations; the names are those of their triggers.
enum class AnimationType : int32_t {
    None = 0,
    Idle01 = 1,
    Attack = 101,
    Attack_A = 102,
    Attack_B = 103,
    Skill01 = 110,
    Skill01_A = 111,
    Skill01_B = 112,
    Skill01_C = 113,
    Skill02 = 120,
    Skill03 = 130,
    Skill04 = 140,
    Skill05 = 150,
    Skill06 = 160,
    Skill07 = 170,
    Skill08 = 180,
    Show = 181,
    ShowIdle = 182,
};

// --- Abilities

enum class AbilityIndex : int32_t {
    Unknown = -1,
    Attack = 0,
    Active = 1,
    Passive1 = 2,
    Passive2 = 3,
    Ability4 = 4,
    Ability5 = 5,
    Ability6 = 6,
    Ability7 = 7,
    Relic = 8,
    Max = 16,  // the number of slots
};

// Flags of the skill table.
enum class AbilityUseFlag : int32_t {
    ToNone = 0,
    ToUnit = 1,
    ToGround = 2,
    ToFriend = 4,
    ToSelf = 8,
    ToEnemy = 16,
    Instant = 32,
};
enum class AbilityUseTarget : int32_t { None = 0, Enemy = 1, Friend = 2, Self = 4 };

enum class AbilityStage : int32_t { Operate = 0, Track = 1, Process = 2, Execute = 3, Continue = 4 };

enum class AbilityUseState : int32_t {
    Pending = 0,
    PreUsing = 1,
    Using = 2,
    PostUsing = 3,
    Tracking = 4,
    Turning = 5,
};

// When an action of a skill takes place.
enum class TriggerTime : int32_t {
    OnActorEnterCombat = 1,
    OnActorLeaveCombat = 2,
    OnPreUseAbility = 3,
    OnUseAbility = 4,
    OnPostUseAbility = 5,
    OnActorPreBeHeal = 6,
    OnActorPostBeHeal = 7,
    OnActorPreHealTarget = 8,
    OnActorPostHealTarget = 9,
    OnActorPreBeHurt = 10,
    OnActorPostBeHurt = 11,
    OnActorPreHurtTarget = 12,
    OnActorPostHurtTarget = 13,
    OnActorKill = 14,
    OnEnterVision = 15,
    OnLeaveVision = 16,
    OnActorPutOn = 17,
    OnActorPutOff = 18,
    OnGroupPutOn = 19,
    OnGroupPutOff = 20,
    OnActorPreCalculate = 21,
    OnActorDied = 22,
    WaitingForTrigger = 23,
    OnActorRevived = 24,
    OnActorPreBeCalculate = 25,
};

// What an action does, and what its Param1 to Param4 are. Shares in 1/10000.
enum class ActionType : int32_t {
    ChangeProperty = 1,         // PropertyType; 1 adds, 2 scales; how much
    AppendStatus = 2,           // status; ms; p1 and p2 of its class
    RemoveStatus = 3,           // status
    DamageAmplify = 4,          // share; 1: only the greatest counts
    DamageReduction = 5,        // share; 1: only the last counts
    DamageLimit = 6,            // does nothing
    IgnoreArmor = 7,            // share
    HealAmplify = 8,            // 1; share. Or 3; PropertyType; share of it
    DamageReflect = 9,          // 1; share of the hit. Or 2; PropertyType; share of it
    Heal = 10,                  // 2; PropertyType; share of it
    CalculateParamModify = 11,  // share of the attack
    CalculateParamDodge = 12,   // 1 physical hits, 2 magic ones, 3 both; share
    AddEP = 13,                 // energy
    CustomAction = 14,          // the unit's skill that does it; three numbers for its class
    ChangeCost = 15,            // cost
};

// --- Hits and heals

enum class DamageType : int32_t { Default = 0, Physical = 1, Magic = 2, Dot = 3, Reflect = 4, Real = 5 };
enum class DamageResult : int32_t { Unknown = 0, Normal = 1, Critical = 2, Block = 3, Miss = 4 };
enum class HealResult : int32_t { Unknow = 0, Normal = 1 };

// --- Statuses

enum class MainType : int32_t { Undefine = 0, Buff = 1, Debuff = 2, Max = 3 };
enum class DebuffType : int32_t { MoveSpeedDown = 10, Stun = 15, Silence = 21, Oblivion = 22 };

// --- The battle as a whole

enum class BattleMode : int32_t {
    Unknow = 0,  // plays like a story battle
    PVENormal = 1,
    PVEResource = 2,
    PVEMaze = 3,
    PVESurvival = 4,
    PVETower = 5,
    PVPNormal = 10,
};

enum class BattleState : int32_t {
    Pending = 0,
    Ready = 1,
    Begin = 2,
    Playing = 3,
    PreOver = 4,  // never entered: up to here nothing is decided
    Over = 5,
    Settlement = 6,
    Result = 7,
    Stop = 8,
    Resettlement = 9,
};

enum class BattleResult : int32_t { Unknown = 0, Win = 1, Lose = 2, Dogfall = 3, Timeout = 4 };

// --- Flags

// True when they share a bit.
template <class E>
constexpr bool HasFlag(E flags, E flag) {
    return (static_cast<int32_t>(flags) & static_cast<int32_t>(flag)) != 0;
}

}  // namespace VelmorGames
