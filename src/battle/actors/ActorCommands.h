#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "battle/BattleTypes.h"
#include "platform/math/Vec.h"

namespace VelmorGames {

struct WaveSetting;

// An order to one actor: the player's, a wave's, a boss's. The battle player stamps and queues it, the actor gets
// it on the next fixed tick and the report keeps it, so that a recorded fight can give the same orders again.
// Shared by queue, behaviour and report, and never changed once it is given.
struct ActorCommand {
    virtual ~ActorCommand() = default;
    // Reads what a wave command says beside its name. False when that makes no sense.
    virtual bool TryParseAttr(std::string_view /*attr*/) { return true; }

    // For the commands of a level's waves, by name or number. Null for all but "StandBy" with its time.
    static std::shared_ptr<ActorCommand> Create(std::string_view command, std::string_view attr);

    uint64_t PlayerId = 0;
    uint32_t FrameCount = 0;  // of the battle, when it was queued
    CommandType CmdType;
    uint64_t ActorId = 0;

protected:
    explicit ActorCommand(CommandType type) : CmdType(type) {}
};
using ActorCommandPtr = std::shared_ptr<ActorCommand>;

namespace detail {
template <CommandType TYPE>
struct CommandOf : ActorCommand {
    CommandOf() : ActorCommand(TYPE) {}
};
}  // namespace detail

struct ActorUseAbilityCommand : detail::CommandOf<CommandType::UseAbility> {
    AbilityIndex Index = AbilityIndex::Attack;
    AbilityUseFlag UseFlag = AbilityUseFlag::ToNone;
    uint64_t TargetId = 0;
    int16_t cx = 0, cy = 0, cz = 0;
    int16_t power = 1;

    // The same order, to nobody yet.
    std::shared_ptr<ActorUseAbilityCommand> Clone() const;
};
struct ActorStandByCommand : detail::CommandOf<CommandType::StandBy> {
    bool TryParseAttr(std::string_view attr) override;
    uint32_t Duration = 0;  // ms
};
struct ActorReverseBackCommand : detail::CommandOf<CommandType::ReverseBack> {};
struct ActorTeleportCommand : detail::CommandOf<CommandType::Teleport> {
    platform::Int2 Pos;
    float Rot = 0;      // yaw
    int ReadyTime = 0;  // ms
};
struct ActorSummonCommand : detail::CommandOf<CommandType::Summon> {
    std::shared_ptr<const WaveSetting> Setting;
};
struct ActorRepatrolCommand : detail::CommandOf<CommandType::Repatrol> {};
struct ActorPutOnCommand : detail::CommandOf<CommandType::PutOn> {
    VelmorGames::AreaType AreaType = VelmorGames::AreaType::Placement;
    int32_t x = 0, y = 0;
};
struct ActorPutOffCommand : detail::CommandOf<CommandType::PutOff> {
    bool IsDied = false;
};

}  // namespace VelmorGames
