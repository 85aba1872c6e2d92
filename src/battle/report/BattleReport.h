#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/actors/ActorCommands.h"
#include "battle/actors/Damage.h"
#include "codec/Codec.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

class Actor;

// --- What a report holds of a battle. Places and turns are in thousandths.

struct SkillData {
    int32_t Id = 0;
    int32_t Level = 0;
};
struct ActorData {
    uint64_t ActorId = 0;
    int32_t ConfigId = 0;
    ActorRace RaceType = ActorRace::Unknown;
    VelmorGames::ActorType ActorType = VelmorGames::ActorType::General;
    int32_t Health = 0, Attack = 0, Defense = 0;
    int32_t CriticalRate = 0, CriticalAnti = 0, CriticalMultiplier = 0, Dodge = 0, Hit = 0,
            MoveSpeed = 0;  // unused
    int32_t MagicDefence = 0;
    int32_t DrainRate = 0, AttackSpeed = 0;  // unused
    int32_t LaneId = 0;                      // of creeps and treasures
    std::vector<SkillData> Skills;
};

struct SpawnData {
    int32_t px = 0, py = 0, pz = 0;
    int32_t rx = 0, ry = 0, rz = 0;
    std::shared_ptr<VelmorGames::ActorData> ActorData;  // the very one in the report's list
};
struct PositionData {
    uint64_t ActorId = 0;
    int32_t cx = 0, cy = 0, cz = 0;
    std::string ToString() const;
};
struct RotationData {
    uint64_t ActorId = 0;
    int32_t cx = 0, cy = 0, cz = 0;
    std::string ToString() const;
};
struct PropertyData {
    uint64_t ActorId = 0;
    VelmorGames::PropertyType PropertyType = VelmorGames::PropertyType::Unknown;
    float FinalValue = 0;
    std::string ToString() const;
};
// A number that rose above an actor.
struct PromptData {
    uint64_t ActorId = 0;
    float Value = 0;
    bool IsDamage = false;
    VelmorGames::DamageType DamageType = VelmorGames::DamageType::Default;
    VelmorGames::DamageResult DamageResult = VelmorGames::DamageResult::Unknown;
};
struct AttackData {
    uint64_t ActorId = 0;
    AbilityIndex Index = AbilityIndex::Attack;
    uint64_t TargetId = 0;
};
struct CombatStatusData {
    uint64_t ActorId = 0;
    bool Status = false;
};
struct GameOver {};

// One thing that happened. The frequent ones are kept by value.
using Entity = std::variant<PositionData, RotationData, PropertyData, PromptData, AttackData,
                            CombatStatusData, GameOver, std::shared_ptr<SpawnData>, ActorCommandPtr>;

struct FrameData {
    uint32_t FrameSeq = 0;
    std::vector<Entity> Snapshoots;
};

// The record of one side of a battle: who took part, and frame by frame what happened between two ticks. Actors add
// to the open frame; the side closes it on each tick that delivers its commands.
class BattleReport {
public:
    std::string BattleToken;
    std::string Seed;  // the token too
    int32_t VercionCode = 0;
    int64_t StartTime = 0, EndTime = 0;
    VelmorGames::BattleMode BattleMode = VelmorGames::BattleMode::Unknow;
    int32_t LevelId = 0;
    VelmorGames::BattleResult BattleResult = VelmorGames::BattleResult::Unknown;
    std::vector<std::shared_ptr<ActorData>> m_actors;
    std::vector<FrameData> m_data;  // of a record that was read; a battle's own are there after Frames()

    void AddActor(Actor& actor);
    // Nothing when no frame is open, as in a report that was read back.
    template <class T>
    void Enquene(T&& entity) {
        if (!m_isOpen) return;
        if (m_pages.empty() || m_pages.back().size() >= PAGE) m_pages.emplace_back().reserve(PAGE);
        m_pages.back().emplace_back(std::forward<T>(entity));
        ++m_openCount;
    }
    void SampleAttack(const Actor& actor, uint64_t targetId) {
        SampleAbility(actor, AbilityIndex::Attack, targetId);
    }
    void SampleAbility(const Actor& actor, AbilityIndex index, uint64_t targetId);
    void SampleActorHurt(const Actor& hurter, const Actor* source, const Damage& damage);
    void SampleActorHeal(const Actor& actor, const Actor* source, const Heal& heal);
    void SampleProperty(const Actor& actor, PropertyType type, float finalValue);
    void SampleCombatStatus(const Actor& actor, bool value);
    void SamplePosition(const Actor& actor, float x, float y, float z);
    void SampleRotation(const Actor& actor, float x, float y, float z);
    void SampleGameOver(VelmorGames::BattleResult result);
    // Closes the open frame, unless nothing happened in it, and opens the one of this number.
    void Sample(uint32_t frameSeq);

    // The closed ones, oldest first.
    std::vector<FrameData>& Frames();

    // --- To be played again: the oldest frame not later than `seq`, one a call. Null when there is none.
    const FrameData* Pop(uint32_t seq);
    size_t Length() { return Frames().size() - m_popped; }

    // --- As the server keeps it. Nothing, with a line in the log, when something in it has no stored form.
    std::optional<Codec::Bytes> Compress();
    // Small enough for one packet, without the places of actors if need be; nothing when it is too large.
    std::optional<Codec::Bytes> CompressForUpload(size_t maxSize);
    // Takes no further entries. Null when the bytes hold something else; throws CodecError when they are damaged.
    static std::unique_ptr<BattleReport> Decompress(Codec::ByteView data);

private:
    // Tens of thousands of entries come in a battle, and most are never looked at: so they are only put down, one
    // after another, and cut into frames by whoever wants these.
    static constexpr size_t PAGE = 1024;
    struct ClosedFrame {
        uint32_t m_seq;
        size_t m_count;  // entries
    };
    std::vector<std::vector<Entity>> m_pages;
    std::vector<ClosedFrame> m_closed;
    uint32_t m_openSeq = 0;
    size_t m_openCount = 0;

    DebugLogger m_logger{"BattleReport"};
    size_t m_popped = 0;
    bool m_isOpen = true;
};

}  // namespace VelmorGames
