/*
 * Turns live actors and battle events into report entries and sorts these into frames. AddActor
 * and the sampling methods hand their entries to Enquene, which drops them once the report isn't
 * open and otherwise lays them end to end in pages. Sample only notes how many entries the closed
 * frame had. Frames does the cutting later, moving entries into m_data when somebody asks, and Pop
 * walks that list once for a replay.
 */
#include "battle/report/BattleReport.h"

#include "battle/abilities/ActorAbility.h"
#include "battle/actors/Actor.h"
#include "battle/behaviours/Creep.h"
#include "battle/level/Treasure.h"
#include "framework/util/Format.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames {

namespace {
constexpr float THOUSANDTHS = 1000;

// Rounds toward zero, for spawns: 1.2345 becomes 1234 and -1.2345 becomes -1234. Later moves go
// through RoundedUp, which gives 1235 and -1234 for the same values, so the two can differ by one.
int Truncated(float value) {
    return static_cast<int>(value * THOUSANDTHS);
}
int RoundedUp(float value) {
    return MathUtil::CeilToInt(value * THOUSANDTHS);
}

int LaneOf(const Actor& actor) {
    if (const auto* creep = dynamic_cast<const Creep*>(&actor)) return creep->LaneId;
    if (const auto* treasure = dynamic_cast<const Treasure*>(&actor)) return treasure->LaneId;
    return 0;
}

std::shared_ptr<ActorData> Describe(Actor& actor) {
    auto data = std::make_shared<ActorData>();
    data->ActorId = actor.GetActorId();
    data->ConfigId = actor.GetConfigId();
    data->RaceType = actor.GetActorRace();
    data->ActorType = actor.GetActorType();
    // An actor without properties keeps the zeros of a fresh ActorData here.
    if (const ActorProperty* numbers = actor.GetActorProperty()) {
        data->Health = numbers->GetFinalHp();
        data->Attack = numbers->GetFinalAttack();
        data->Defense = numbers->GetFinalProperty(PropertyType::Defence);
        data->MagicDefence = numbers->GetFinalProperty(PropertyType::MagicDefence);
    }
    data->LaneId = LaneOf(actor);
    if (const ActorAbility* abilities = actor.GetActorAbility()) {
        for (const Ability* ability : abilities->GetAbilities()) {
            data->Skills.push_back({static_cast<int32_t>(ability->GetConfigId()), ability->GetLevel()});
        }
    }
    return data;
}
}  // namespace

std::string PositionData::ToString() const {
    return Format("Actor[{0}] Position: {1}, {2}, {3}", ActorId, cx, cy, cz);
}
std::string RotationData::ToString() const {
    return Format("Actor[{0}] Rotation: {1}, {2}, {3}", ActorId, cx, cy, cz);
}
std::string PropertyData::ToString() const {
    return Format("Actor[{0}] {1} = {2}", ActorId, NameOf(PropertyType), FinalValue);
}

void BattleReport::AddActor(Actor& actor) {
    auto spawn = std::make_shared<SpawnData>();
    spawn->ActorData = Describe(actor);
    const Vec3 position = actor.GetPosition();
    const Vec3 rotation = actor.GetActorProperty() ? actor.GetRotation() : Vec3{};
    spawn->px = Truncated(position.x);
    spawn->py = Truncated(position.y);
    spawn->pz = Truncated(position.z);
    spawn->rx = Truncated(rotation.x);
    spawn->ry = Truncated(rotation.y);
    spawn->rz = Truncated(rotation.z);
    // Must come before the move below, which leaves spawn null.
    m_actors.push_back(spawn->ActorData);
    Enquene(std::move(spawn));
}

void BattleReport::SampleAbility(const Actor& actor, AbilityIndex index, uint64_t targetId) {
    Enquene(AttackData{actor.GetActorId(), index, targetId});
}
// The entry holds the health left, read at this moment, so call this once the damage has been
// taken off. The actor must have properties.
void BattleReport::SampleActorHurt(const Actor& hurter, const Actor* /*source*/, const Damage& damage) {
    SampleProperty(hurter, PropertyType::Hp, static_cast<float>(hurter.GetActorProperty()->GetFinalHp()));
    if (damage.Prompt) {
        Enquene(PromptData{hurter.GetActorId(), damage.Value, true, damage.DamageType, damage.DamageResult});
    }
}
void BattleReport::SampleActorHeal(const Actor& actor, const Actor* /*source*/, const Heal& heal) {
    SampleProperty(actor, PropertyType::Hp, static_cast<float>(actor.GetActorProperty()->GetFinalHp()));
    // IsDamage keeps its default of false, which tells a heal from a hit.
    if (heal.Prompt) Enquene(PromptData{actor.GetActorId(), heal.Value});
}
void BattleReport::SampleProperty(const Actor& actor, PropertyType type, float finalValue) {
    Enquene(PropertyData{actor.GetActorId(), type, finalValue});
}
void BattleReport::SampleCombatStatus(const Actor& actor, bool value) {
    Enquene(CombatStatusData{actor.GetActorId(), value});
}
void BattleReport::SamplePosition(const Actor& actor, float x, float y, float z) {
    Enquene(PositionData{actor.GetActorId(), RoundedUp(x), RoundedUp(y), RoundedUp(z)});
}
void BattleReport::SampleRotation(const Actor& actor, float x, float y, float z) {
    Enquene(RotationData{actor.GetActorId(), RoundedUp(x), RoundedUp(y), RoundedUp(z)});
}
void BattleReport::SampleGameOver(VelmorGames::BattleResult result) {
    BattleResult = result;
    // Goes into the open frame, so it shows up in Frames() only after one more Sample.
    Enquene(GameOver{});
}

// With three entries since the start, Sample(5) notes {0, 3} and opens 5; Sample(6) right after it
// notes nothing and opens 6.
void BattleReport::Sample(uint32_t frameSeq) {
    if (!m_isOpen) return;
    if (m_openCount > 0) m_closed.push_back({m_openSeq, m_openCount});
    m_openSeq = frameSeq;
    m_openCount = 0;
}

std::vector<FrameData>& BattleReport::Frames() {
    if (m_closed.empty()) return m_data;
    std::vector<std::vector<Entity>> pages = std::exchange(m_pages, {});
    size_t page = 0, entry = 0;
    // Cuts the next `count` entries off the pages, across their borders. Frames of 1000 and 100
    // entries take 1000 from the first page, then its last 24 and 76 from the second.
    const auto take = [&](size_t count) {
        std::vector<Entity> entries;
        entries.reserve(count);
        for (; count > 0; --count) {
            if (entry == pages[page].size()) {
                ++page;
                entry = 0;
            }
            entries.push_back(std::move(pages[page][entry++]));
        }
        return entries;
    };
    for (const ClosedFrame& frame : std::exchange(m_closed, {}))
        m_data.push_back({frame.m_seq, take(frame.m_count)});
    // The open frame's entries go back as the only page, so m_openCount still matches what the
    // pages hold.
    if (m_openCount > 0) m_pages.push_back(take(m_openCount));
    return m_data;
}
// A later frame stays for another call: with frames 3 and 7, Pop(5) gives 3, then null until `seq`
// reaches 7. The pointer leads into m_data and is lost when that grows.
const FrameData* BattleReport::Pop(uint32_t seq) {
    const std::vector<FrameData>& frames = Frames();
    return m_popped < frames.size() && frames[m_popped].FrameSeq <= seq ? &frames[m_popped++] : nullptr;
}

}  // namespace VelmorGames
