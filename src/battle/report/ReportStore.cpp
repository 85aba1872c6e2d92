// How a report is stored: one GZip stream of an object record, in which everything bears the class and member names
// below. Reports on the server are of this form, so names, their order and the numbers behind enums stay.
#include <set>

#include "battle/report/BattleReport.h"
#include "codec/Compression.h"
#include "codec/StoredObject.h"

namespace VelmorGames {

using Codec::MAIN_LIBRARY;
using Codec::StoredClass;

namespace {
// The writer of old kept its buffer's unused end.
constexpr size_t FIRST_BUFFER = 256;
// 64 MiB, the most that a packed report may unpack to.
constexpr size_t MAX_UNPACKED = size_t{64} << 20;
constexpr size_t MAX_ACTORS = 1000;  // real battles have some 350
constexpr size_t MAX_SKILLS = 64;    // of one actor
// Counted only after the whole record has been read; exactly 200,000 frames still pass.
constexpr size_t MAX_FRAMES = 200'000;

// Puts the namespace of the battle's classes before a name, so SkillData is stored as
// VelmorGames.TowerDefense.SkillData. The next two helpers do the same for the classes of actors
// and abilities.
template <class T>
void InBattle(StoredClass<T>& c, const char* name) {
    c.Name(std::string("VelmorGames.TowerDefense.") + name, MAIN_LIBRARY);
}
template <class T>
void InActors(StoredClass<T>& c, const char* name) {
    c.Name(std::string("VelmorGames.TowerDefense.ActorSystem.") + name, MAIN_LIBRARY);
}
template <class T>
void InAbilities(StoredClass<T>& c, const char* name) {
    c.Name(std::string("VelmorGames.TowerDefense.AbilitySystem.") + name, MAIN_LIBRARY);
}
// The members that the commands have in common. Each command calls this after its own members, and
// that order is part of the stored form: a stand-by order is Duration, PlayerId, FrameCount,
// CmdType, ActorId.
template <class T>
void AddCommandMembers(StoredClass<T>& c) {
    c.Member("PlayerId", &T::PlayerId);
    c.Member("FrameCount", &T::FrameCount);
    c.Member("CmdType", &T::CmdType);
    c.Member("ActorId", &T::ActorId);
}
}  // namespace

namespace Codec {
// Many may share one list, so that a small record unpacks to a long one: it is refused before anybody reads it.
template <class T, size_t MAX>
struct StoredShortList : StoredList<std::vector<T>, false> {
    static void Read(StoredValue value, StoredReader& reader, std::vector<T>& list) {
        // The limit itself is allowed: a list of 1000 actors passes and one of 1001 throws. The
        // base class does the real reading only after this test.
        if (reader.List(value, 0).size() > MAX) throw CodecError("report: too long a list");
        StoredList<std::vector<T>, false>::Read(value, reader, list);
    }
};
// This and the next specialization have to stand before the descriptions that store such lists,
// since a template can't be specialized after its first use.
template <>
struct StoredAs<std::vector<SkillData>> : StoredShortList<SkillData, MAX_SKILLS> {};
template <>
struct StoredAs<std::vector<std::shared_ptr<ActorData>>>
    : StoredShortList<std::shared_ptr<ActorData>, MAX_ACTORS> {};
}  // namespace Codec

// Enums give just a name and no members. Each must be described under the name that stored reports
// already use.
void DescribeStored(StoredClass<BattleMode>& c) {
    InBattle(c, "BattleMode");
}
void DescribeStored(StoredClass<BattleResult>& c) {
    InBattle(c, "BattleResult");
}
void DescribeStored(StoredClass<ActorRace>& c) {
    InActors(c, "ActorRace");
}
void DescribeStored(StoredClass<ActorType>& c) {
    InActors(c, "ActorType");
}
void DescribeStored(StoredClass<PropertyType>& c) {
    InActors(c, "PropertyType");
}
void DescribeStored(StoredClass<AbilityIndex>& c) {
    InActors(c, "AbilityIndex");
}
void DescribeStored(StoredClass<CommandType>& c) {
    InActors(c, "CommandType");
}
void DescribeStored(StoredClass<DamageType>& c) {
    InAbilities(c, "DamageType");
}
void DescribeStored(StoredClass<DamageResult>& c) {
    InAbilities(c, "DamageResult");
}
void DescribeStored(StoredClass<AbilityUseFlag>& c) {
    InAbilities(c, "AbilityUseFlag");
}
void DescribeStored(StoredClass<AreaType>& c) {
    // Lies in a namespace that none of the three helpers covers, hence the full name.
    c.Name("VelmorGames.TowerDefense.Placement.AreaType", MAIN_LIBRARY);
}

void DescribeStored(StoredClass<SkillData>& c) {
    InBattle(c, "SkillData");
    c.Member("Id", &SkillData::Id);
    c.Member("Level", &SkillData::Level);
}
// Members that Describe never fills, such as Dodge or MoveSpeed, are listed as well. They are
// stored as zeros and keep their place in the order.
void DescribeStored(StoredClass<ActorData>& c) {
    InBattle(c, "ActorData");
    c.Member("ActorId", &ActorData::ActorId);
    c.Member("ConfigId", &ActorData::ConfigId);
    c.Member("RaceType", &ActorData::RaceType);
    c.Member("ActorType", &ActorData::ActorType);
    c.Member("Health", &ActorData::Health);
    c.Member("Attack", &ActorData::Attack);
    c.Member("Defense", &ActorData::Defense);
    c.Member("CriticalRate", &ActorData::CriticalRate);
    c.Member("CriticalAnti", &ActorData::CriticalAnti);
    c.Member("CriticalMultiplier", &ActorData::CriticalMultiplier);
    c.Member("Dodge", &ActorData::Dodge);
    c.Member("Hit", &ActorData::Hit);
    c.Member("MoveSpeed", &ActorData::MoveSpeed);
    c.Member("MagicDefence", &ActorData::MagicDefence);
    c.Member("DrainRate", &ActorData::DrainRate);
    c.Member("AttackSpeed", &ActorData::AttackSpeed);
    c.Member("LaneId", &ActorData::LaneId);
    c.Member("Skills", &ActorData::Skills);
}
void DescribeStored(StoredClass<SpawnData>& c) {
    InBattle(c, "SpawnData");
    c.Member("px", &SpawnData::px);
    c.Member("py", &SpawnData::py);
    c.Member("pz", &SpawnData::pz);
    c.Member("rx", &SpawnData::rx);
    c.Member("ry", &SpawnData::ry);
    c.Member("rz", &SpawnData::rz);
    c.Member("ActorData", &SpawnData::ActorData);
}
void DescribeStored(StoredClass<PositionData>& c) {
    InBattle(c, "PositionData");
    c.Member("ActorId", &PositionData::ActorId);
    c.Member("cx", &PositionData::cx);
    c.Member("cy", &PositionData::cy);
    c.Member("cz", &PositionData::cz);
}
void DescribeStored(StoredClass<RotationData>& c) {
    InBattle(c, "RotationData");
    c.Member("ActorId", &RotationData::ActorId);
    c.Member("cx", &RotationData::cx);
    c.Member("cy", &RotationData::cy);
    c.Member("cz", &RotationData::cz);
}
void DescribeStored(StoredClass<PropertyData>& c) {
    InBattle(c, "PropertyData");
    c.Member("ActorId", &PropertyData::ActorId);
    c.Member("PropertyType", &PropertyData::PropertyType);
    c.Member("FinalValue", &PropertyData::FinalValue);
}
void DescribeStored(StoredClass<PromptData>& c) {
    InBattle(c, "PromptData");
    c.Member("ActorId", &PromptData::ActorId);
    c.Member("Value", &PromptData::Value);
    c.Member("IsDamage", &PromptData::IsDamage);
    c.Member("DamageType", &PromptData::DamageType);
    c.Member("DamageResult", &PromptData::DamageResult);
}
void DescribeStored(StoredClass<AttackData>& c) {
    InBattle(c, "AttackData");
    c.Member("ActorId", &AttackData::ActorId);
    c.Member("Index", &AttackData::Index);
    c.Member("TargetId", &AttackData::TargetId);
}
void DescribeStored(StoredClass<CombatStatusData>& c) {
    InBattle(c, "CombatStatusData");
    c.Member("ActorId", &CombatStatusData::ActorId);
    c.Member("Status", &CombatStatusData::Status);
}
// Has no members: the class name alone says that the battle ended.
void DescribeStored(StoredClass<GameOver>& c) {
    InBattle(c, "GameOver");
}

void DescribeStored(StoredClass<ActorPutOnCommand>& c) {
    InActors(c, "ActorPutOnCommand");
    c.Member("AreaType", &ActorPutOnCommand::AreaType);
    c.Member("x", &ActorPutOnCommand::x);
    c.Member("y", &ActorPutOnCommand::y);
    AddCommandMembers(c);
}
void DescribeStored(StoredClass<ActorPutOffCommand>& c) {
    InActors(c, "ActorPutOffCommand");
    c.Member("IsDied", &ActorPutOffCommand::IsDied);
    AddCommandMembers(c);
}
void DescribeStored(StoredClass<ActorUseAbilityCommand>& c) {
    InActors(c, "ActorUseAbilityCommand");
    c.Member("Index", &ActorUseAbilityCommand::Index);
    c.Member("UseFlag", &ActorUseAbilityCommand::UseFlag);
    c.Member("TargetId", &ActorUseAbilityCommand::TargetId);
    c.Member("cx", &ActorUseAbilityCommand::cx);
    c.Member("cy", &ActorUseAbilityCommand::cy);
    c.Member("cz", &ActorUseAbilityCommand::cz);
    c.Member("power", &ActorUseAbilityCommand::power);
    AddCommandMembers(c);
}
void DescribeStored(StoredClass<ActorStandByCommand>& c) {
    InActors(c, "ActorStandByCommand");
    c.Member("Duration", &ActorStandByCommand::Duration);
    AddCommandMembers(c);
}
// Adds nothing to the common members, so just the class name tells it from the reverse-back order
// below.
void DescribeStored(StoredClass<ActorRepatrolCommand>& c) {
    InActors(c, "ActorRepatrolCommand");
    AddCommandMembers(c);
}
void DescribeStored(StoredClass<ActorReverseBackCommand>& c) {
    InActors(c, "ActorReverseBackCommand");
    AddCommandMembers(c);
}
// Orders to teleport or to summon have no stored form: a report with one can't be stored.
void DescribeStored(StoredClass<ActorCommand>& c) {
    InActors(c, "ActorCommand");
    // The classes that can stand behind a pointer to ActorCommand. A new kind of command needs its
    // own DescribeStored and a place in this list before reports with it can be stored.
    c.Kinds<ActorPutOnCommand, ActorPutOffCommand, ActorUseAbilityCommand, ActorStandByCommand,
            ActorRepatrolCommand, ActorReverseBackCommand>();
}

namespace Codec {
// Whatever happened, as its own class.
template <>
struct StoredAs<Entity> {
    // The common type's name. A written entry doesn't bear it but the class of whatever the
    // variant holds.
    static StoredName Name() { return {"VelmorGames.TowerDefense.Entity", MAIN_LIBRARY}; }
    static StoredType Type() { return TypeOfClass(Name()); }
    static StoredValue Write(const Entity& entity, StoredWriter& writer) {
        // Picks the StoredAs of the type that the variant holds right now: a PositionData is
        // written by StoredAs<PositionData>, a spawn by the one for its shared pointer.
        return std::visit([&]<class T>(const T& one) { return StoredAs<T>::Write(one, writer); }, entity);
    }
    // The way back from class name to variant. The tests run one after another and `||` stops at
    // the first match, so at most one of them changes the entry. A type added to Entity needs a
    // test here too, or it would be taken for a command.
    static void Read(StoredValue value, StoredReader& reader, Entity& entity) {
        const bool isKnown =
            ReadAs<PositionData>(value, reader, entity) || ReadAs<RotationData>(value, reader, entity) ||
            ReadAs<PropertyData>(value, reader, entity) || ReadAs<PromptData>(value, reader, entity) ||
            ReadAs<AttackData>(value, reader, entity) || ReadAs<CombatStatusData>(value, reader, entity) ||
            ReadAs<GameOver>(value, reader, entity);
        if (isKnown) return;
        // Spawns are kept by pointer, so they can't use ReadAs: the class name is that of
        // SpawnData, while the variant's type is the shared pointer to it.
        if (reader.IsOf(value, StoredAs<SpawnData>::Name().m_class)) {
            StoredAs<std::shared_ptr<SpawnData>>::Read(value, reader,
                                                       entity.emplace<std::shared_ptr<SpawnData>>());
        } else {
            // Whatever is left is read as a command, and the command's own description decides
            // which one. Check later refuses a pointer that comes out empty.
            StoredAs<ActorCommandPtr>::Read(value, reader, entity.emplace<ActorCommandPtr>());
        }
    }

private:
    template <class T>
    static bool ReadAs(StoredValue value, StoredReader& reader, Entity& entity) {
        if (!reader.IsOf(value, StoredAs<T>::Name().m_class)) return false;
        // emplace first turns the entry into a default T and returns a reference to it, so Read
        // fills it in place without a copy.
        StoredAs<T>::Read(value, reader, entity.emplace<T>());
        return true;
    }
};
template <>
struct StoredAs<std::vector<Entity>> : StoredList<std::vector<Entity>, true> {};
}  // namespace Codec

void DescribeStored(StoredClass<FrameData>& c) {
    InBattle(c, "FrameData");
    c.Member("FrameSeq", &FrameData::FrameSeq);
    c.Member("Snapshoots", &FrameData::Snapshoots);
}
// The pages, the closed frames' counts and the replay position aren't members of the stored form.
// Entries are therefore stored only once Frames() has moved them into m_data.
void DescribeStored(StoredClass<BattleReport>& c) {
    InBattle(c, "BattleReport");
    c.Member("BattleToken", &BattleReport::BattleToken);
    c.Member("Seed", &BattleReport::Seed);
    c.Member("VercionCode", &BattleReport::VercionCode);
    c.Member("StartTime", &BattleReport::StartTime);
    c.Member("EndTime", &BattleReport::EndTime);
    c.Member("BattleMode", &BattleReport::BattleMode);
    c.Member("LevelId", &BattleReport::LevelId);
    c.Member("BattleResult", &BattleReport::BattleResult);
    c.Member("m_actors", &BattleReport::m_actors);
    c.Member("m_data", &BattleReport::m_data);
}

std::optional<Codec::Bytes> BattleReport::Compress() {
    // Without this, frames closed since the last call would be missing from the record. Entries of
    // the frame still open are left out in any case, so the last one has to be closed with Sample
    // first.
    Frames();
    try {
        Codec::Bytes bytes = Codec::WriteStored(*this);
        size_t buffer = FIRST_BUFFER;
        // The record is filled up to the next size in the row 256, 512, 1024 and so on: 300 bytes
        // become 512, while 256 stay as they are. Decompress hands this tail to ReadStored too,
        // which has to put up with bytes after the record's end.
        while (buffer < bytes.size())
            buffer *= 2;
        bytes.resize(buffer);
        // Names no packing, so it relies on the default being GZip, the one that Decompress asks
        // for.
        Codec::Bytes packed = Codec::Compress(bytes);
        m_logger.WarningFormat("Report Size: {0}", packed.size());
        return packed;
    } catch (const Codec::CodecError& error) {
        m_logger.Error(error.what());
        return std::nullopt;
    }
}

// Tries the whole report first and, when that is too large, once more without PositionData
// entries. Rotations, properties and spawns stay, so a replay still has the spawn places.
std::optional<Codec::Bytes> BattleReport::CompressForUpload(size_t maxSize) {
    std::optional<Codec::Bytes> packed = Compress();
    // Returns both a failure and a fit as they are; exactly maxSize bytes count as a fit.
    if (!packed || packed->size() <= maxSize) return packed;
    // Works on a copy so that this report keeps its positions. The copy has to come after
    // Compress() above, which left no closed frames waiting: otherwise the second Compress() would
    // cut these into m_data after the erasing and bring positions back.
    BattleReport smaller(*this);
    for (FrameData& frame : smaller.m_data) {
        std::erase_if(frame.Snapshoots,
                      [](const Entity& one) { return std::holds_alternative<PositionData>(one); });
    }
    // A frame that held nothing but positions goes away, just as Sample keeps no empty ones. The
    // others keep their numbers, so a replay's timing doesn't shift.
    std::erase_if(smaller.m_data, [](const FrameData& frame) { return frame.Snapshoots.empty(); });
    packed = smaller.Compress();
    if (packed && packed->size() > maxSize) packed.reset();
    return packed;
}

namespace {
// Tests what the reading itself doesn't promise but users of a report rely on: each actor is there
// once, frames don't run backwards, and no pointer in an entry is null.
void Check(const BattleReport& report) {
    std::set<uint64_t> ids;
    for (const auto& actor : report.m_actors) {
        // The null test comes first, as the second one follows the pointer. insert() gives false
        // for an id that is already in the set.
        if (!actor || !ids.insert(actor->ActorId).second)
            throw Codec::CodecError("report: an actor twice, or none");
    }
    uint32_t last = 0;
    for (const FrameData& frame : report.m_data) {
        // Equal numbers pass: 4, 4, 7 is fine and 4, 3 is refused. Pop needs this order, since it
        // stops at the first frame later than the one asked for.
        if (frame.FrameSeq < last) throw Codec::CodecError("report: frames out of order");
        last = frame.FrameSeq;
        for (const Entity& entity : frame.Snapshoots) {
            const auto* const spawn = std::get_if<std::shared_ptr<SpawnData>>(&entity);
            const auto* const command = std::get_if<ActorCommandPtr>(&entity);
            // At most one of the two is set, because a variant holds one type at a time; for
            // entries kept by value both are null. A spawn also needs its ActorData.
            if ((spawn && (!*spawn || !(*spawn)->ActorData)) || (command && !*command)) {
                throw Codec::CodecError("report: an entry without its object");
            }
        }
    }
}
}  // namespace

// Unpacks, reads, then checks, and gives a report out only when all three have passed.
std::unique_ptr<BattleReport> BattleReport::Decompress(Codec::ByteView data) {
    const Codec::Bytes bytes = Codec::Decompress(data, Codec::Packing::GZip, MAX_UNPACKED);
    std::optional<BattleReport> report = Codec::ReadStored<BattleReport>(bytes);
    if (!report) return nullptr;
    if (report->m_data.size() > MAX_FRAMES) throw Codec::CodecError("report: too long");
    Check(*report);
    // Set before the move, which carries the flag along. As nothing can be added any more,
    // Frames() returns m_data just as it was read and Pop begins with its first frame.
    report->m_isOpen = false;
    return std::make_unique<BattleReport>(std::move(*report));
}

}  // namespace VelmorGames
