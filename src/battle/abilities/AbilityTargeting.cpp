/*
 * Chooses the units that an ability acts on. FindTarget gathers candidates from the ZoneManager
 * through a filter, adds the units its master blocks when enemies are wanted, and ranks by
 * CalculateScore only if there are more than asked for; FindAllTarget returns its finds without
 * ranking, and HasTarget merely asks whether somebody is there. The shorter overloads fill in
 * range, count, centre and filter and pass on to the longest.
 */
#include <algorithm>

#include "battle/abilities/Ability.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/Creep.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "framework/util/MathUtil.h"

// How an ability finds whom it can reach: by the cells around its unit, not by distance.
namespace VelmorGames {

namespace {
constexpr float CURRENT_TARGET_BONUS = 0.0009f;  // keeps it on equal scores
constexpr float NOBODY = -1;                     // scores up to here don't count

// What a unit may be preferred for.
enum class Priority {
    NearCrystal = 1,
    Distance = 2,
    Wounds = 3,
    Status = 4,
    Profession = 5,
    Layer = 6,
    Element = 7,
    CombatTime = 8,
    Blocked = 9,
};

bool IsBlockedBy(const Actor& target, const Actor& master) {
    if (!master.GetActorCollision()) return false;
    const std::vector<Actor*> blocked = master.GetActorCollision()->GetBlocked();
    return std::find(blocked.begin(), blocked.end(), &target) != blocked.end();
}
}  // namespace

// Ids below 1 mean no custom range, so SetUseRange(0) returns to the template's.
const AbilityUseRange& Ability::GetUseRange() const {
    return AbilityUseRange::OfId(m_customRange >= 1 ? m_customRange : m_template->UseRange);
}
void Ability::CheckRangeId(int id) const {
    if (AbilityUseRange::IsKnown(id)) return;
    m_logger.WarningFormat("Skill {0} has the unknown range {1}: it reaches a single cell", m_template->Id,
                           id);
}
void Ability::SetUseRange(int id) {
    if (id >= 1) CheckRangeId(id);
    m_customRange = id;
}

bool Ability::InUseRange(const Vec3& /*target*/) const {
    // The position itself has no say: a skill that may be used on ground reaches it anywhere.
    return m_master && HasFlag(UseFlag(), AbilityUseFlag::ToGround);
}
bool Ability::InUseRange(const Actor* target, bool /*buffer*/) const {
    if (!target || !m_master || !HasFlag(UseFlag(), AbilityUseFlag::ToUnit)) return false;
    return m_template->UseRange == AbilityUseRange::WHOLE_FIELD ||
           GetUseRange().InRange(m_master->GetZonePosition(), target->GetZonePosition());
}
bool Ability::TryGetFacePosition(Vec3& position) const {
    position = {};
    return false;
}
Vec3 Ability::GetUsePosition(const Actor* target) const {
    const Vec3 here = m_master->GetPosition();
    const ActorType type = m_master->GetActorType();
    // Hero and Retinue units act from where they stand. For others the place is worked out from
    // both positions, levelled to the unit's height, and the target's start rotation.
    if (!target || type == ActorType::Hero || type == ActorType::Retinue) return here;
    Vec3 there = target->GetPosition();
    there.y = here.y;
    return MathUtil::CalcProject(here, there, target->GetStartRotation());
}

Ability::Filter Ability::UsualFilter() const {
    // Captures this, so the filter must not outlive the ability.
    return [this](Int2 center, const Actor& target) { return FindFilter(center, target); };
}

std::vector<Actor*> Ability::FindTarget() {
    return FindTarget(GetUseRange().Slots);
}
std::vector<Actor*> Ability::FindTarget(const std::vector<Int2>& slots) {
    return FindTarget(slots, m_useCount, UsualFilter());
}
std::vector<Actor*> Ability::FindTarget(const std::vector<Int2>& slots, int count, const Filter& filter) {
    return m_master ? FindTarget(m_master->GetZonePosition(), slots, count, filter) : std::vector<Actor*>();
}
std::vector<Actor*> Ability::FindTarget(Int2 center, const std::vector<Int2>& slots, int count,
                                        const Filter& filter) {
    ZoneManager* const zones = GetZoneManager();
    if (!zones) return {};
    std::vector<Actor*> candidates = zones->FindInZone(center, slots, filter);
    // A unit blocked by the master stays reachable even outside the slots. These come in without
    // passing the filter, and the search below keeps one from being listed twice.
    if (HasFlag(UseTarget(), AbilityUseTarget::Enemy) && m_master->GetActorCollision()) {
        for (Actor* blocked : m_master->GetActorCollision()->GetBlocked()) {
            if (std::find(candidates.begin(), candidates.end(), blocked) == candidates.end()) {
                candidates.push_back(blocked);
            }
        }
    }
    // Few enough candidates go out unscored, in the order found, so the first isn't necessarily
    // the best and the NOBODY limit doesn't apply. Ranking starts only when somebody has to be
    // left out.
    if (count >= static_cast<int>(candidates.size())) return candidates;

    std::vector<std::pair<float, Actor*>> scored;
    scored.reserve(candidates.size());
    for (Actor* candidate : candidates)
        scored.emplace_back(CalculateScore(*candidate), candidate);
    // Stable, so units with equal scores keep the order in which they were found.
    std::stable_sort(scored.begin(), scored.end(),
                     [](const auto& a, const auto& b) { return a.first > b.first; });
    std::vector<Actor*> best;
    // count is below the number of candidates here, so the index stays in range. With scores 5, 0
    // and -3, a count of 2 gives the first two; with 5, -3 and -4 it gives only the first.
    for (int i = 0; i < count && scored[static_cast<size_t>(i)].first > NOBODY; ++i) {
        best.push_back(scored[static_cast<size_t>(i)].second);
    }
    return best;
}
Actor* Ability::FindBestTarget() {
    if (!m_master) return nullptr;
    // Over the whole field the slots count from cell (0, 0) instead of the unit's own.
    const Int2 center =
        m_template->UseRange == AbilityUseRange::WHOLE_FIELD ? Int2{0, 0} : m_master->GetZonePosition();
    const std::vector<Actor*> best = FindTarget(center, GetUseRange().Slots, 1, UsualFilter());
    return best.empty() ? nullptr : best.front();
}

std::vector<Actor*> Ability::FindAllTarget() {
    return FindAllTarget(GetUseRange().Slots, UsualFilter());
}
std::vector<Actor*> Ability::FindAllTarget(const std::vector<Int2>& slots, const Filter& filter) {
    return m_master ? FindAllTarget(m_master->GetZonePosition(), slots, filter) : std::vector<Actor*>();
}
std::vector<Actor*> Ability::FindAllTarget(Int2 center, const std::vector<Int2>& slots, const Filter& filter,
                                           bool findInvisibale) {
    ZoneManager* const zones = GetZoneManager();
    if (!zones) return {};
    std::vector<Actor*> found = zones->FindInZone(center, slots, filter);
    // The ranked search has no such step of its own. A unit without properties stays in the list.
    if (!findInvisibale) {
        std::erase_if(found, [](const Actor* actor) {
            return actor->GetActorProperty() && actor->GetActorProperty()->IsInvisibale();
        });
    }
    return found;
}

std::vector<Actor*> Ability::FindAllFriends(bool inCombat, bool includeSelf) const {
    std::vector<Actor*> friends;
    if (!m_master || !m_master->GetSpawner()) return friends;
    // Friends are those from the same spawner. The list holds ids, so units that can no longer be
    // found are passed over.
    for (const uint64_t id : m_master->GetSpawner()->GetSpawnedList()) {
        Actor* const actor = FindActorById(id);
        if (actor && (!inCombat || actor->IsInCombat()) && (includeSelf || actor != m_master)) {
            friends.push_back(actor);
        }
    }
    return friends;
}
Actor* Ability::FindActorById(uint64_t id) const {
    return GetActorManager() ? GetActorManager()->FindActor(id) : nullptr;
}
bool Ability::CheckTarget(const Actor* source, const Actor* target, bool league) {
    if (!source || !target || target->IsActorDied() || target->IsRecycling()) return false;
    // With league true a unit of the source's race passes, with false one of another race.
    return (source->GetActorRace() == target->GetActorRace()) == league;
}
// Tests only life and race, so true doesn't promise that FindTarget, with its fuller filter, finds
// anybody. m_master must be set.
bool Ability::HasTarget(bool league) {
    ZoneManager* const zones = GetZoneManager();
    return zones &&
           !zones
                ->FindInZone(m_master->GetZonePosition(), GetUseRange().Slots,
                             [=, this](Int2, const Actor& target) {
                                 return !target.IsActorDied() &&
                                        (target.GetActorRace() == m_master->GetActorRace()) == league;
                             })
                .empty();
}

bool Ability::FindFilter(Int2 /*center*/, const Actor& target) const {
    const IActorLayer* const layered = target.GetLayered();
    // Layers are compared only when the template sets a filter and the unit has a layer.
    if (m_template->UseFilter > 0 && layered && !HasFlag(layered->GetActorLayer(), UseLayer())) return false;
    const ActorProperty* const numbers = target.GetActorProperty();
    if (target.IsActorDied() || !numbers || !numbers->IsInCombat()) return false;
    const bool isAttack = m_template->DamageType == 1 || m_template->DamageType == 2;
    if (isAttack && !numbers->IsAssailable()) return false;

    // Friend leaves out the unit itself, so a skill for its whole side needs Self and Friend
    // together.
    const bool isWanted =
        (HasFlag(UseTarget(), AbilityUseTarget::Enemy) && Actor::CheckEnemy(m_master, &target)) ||
        (HasFlag(UseTarget(), AbilityUseTarget::Self) && &target == m_master) ||
        (HasFlag(UseTarget(), AbilityUseTarget::Friend) && &target != m_master &&
         target.GetActorRace() == m_master->GetActorRace());
    return isWanted && FindCustomFilter(target);
}

float Ability::CalculateScore(const Actor& target) const {
    const auto& priorities = m_template->UsePrioritys;
    if (priorities.empty()) return 0;
    // Each priority weighs 100 times the next, and the last weighs 1. With Wounds first and
    // Distance second, both of value 1, a target at 40% health that is 1 and 2 cells away scores
    // 100 * 60 + 1 * 5 = 6005.
    float weight = 1;
    for (size_t i = 0; i < priorities.size(); ++i)
        weight *= 100;
    float score = 0;
    const ActorProperty* const numbers = target.GetActorProperty();
    for (const auto& priority : priorities) {
        weight /= 100;
        const auto value = static_cast<float>(priority.Value);
        switch (static_cast<Priority>(priority.Type)) {
            case Priority::NearCrystal:
                if (const auto* creep = dynamic_cast<const Creep*>(&target)) {
                    // The smaller the lane distance, the higher the score for a positive value: 30
                    // gives 70 times weight and value. Units other than creeps gain nothing.
                    score += weight * value * (100 - creep->GetLaneDistance());
                }
                break;
            case Priority::Distance: {
                if (!m_master->GetActorZone() || !target.GetActorZone()) return 0;
                const Int2 a = m_master->GetZonePosition(), b = target.GetZonePosition();
                const int x = a.x - b.x, y = a.y - b.y;
                // The squared distance in cells: (2, 3) and (5, 7) give 9 + 16 = 25. A positive
                // value favours the farther unit.
                score += weight * value * static_cast<float>(x * x + y * y);
                break;
            }
            case Priority::Wounds:
                if (numbers) score += weight * value * static_cast<float>(100 - numbers->GetPercentHP());
                break;
            case Priority::Status:
                // For Status and Layer, Value says what to look for and isn't a factor; a match
                // adds the plain weight.
                if (target.HasStatus(priority.Value)) score += weight;
                break;
            case Priority::Layer:
                if (const IActorLayer* const layered = target.GetLayered();
                    layered && HasFlag(layered->GetActorLayer(), static_cast<ActorLayer>(priority.Value))) {
                    score += weight;
                }
                break;
            case Priority::CombatTime:
                // Milliseconds become seconds: 2500 adds 2.5 times weight and value.
                if (numbers) score += weight * value * (numbers->GetInCombatTime() * 0.001f);
                break;
            case Priority::Blocked:
                if (m_master->GetActorType() == ActorType::Hero && IsBlockedBy(target, *m_master))
                    score += weight;
                break;
            case Priority::Profession:
            case Priority::Element:
                break;  // no unit answers for these yet
        }
    }
    const ActorBehavior* const behavior = m_master->GetActorBehavior();
    // Less than the 0.001 that one millisecond of combat time adds at weight 1 and value 1, so it
    // settles ties without overturning such a difference.
    if (behavior && behavior->GetTargetId() == target.GetActorId()) score += CURRENT_TARGET_BONUS;
    return score;
}

}  // namespace VelmorGames
