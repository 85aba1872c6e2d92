/*
 * Answers questions of space for a battle, and writes the head of its trace lines. Heights and
 * obstacles come from rays cast through Physics, while the area tests are plain geometry on
 * positions, some widened by the actor's capsule radius. The functions keep no state, and those
 * that take an actor accept null.
 */
#include "battle/BattleUtility.h"

#include <cmath>

#include "framework/kernel/GameDefines.h"
#include "framework/services/GameSettings.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames::Utility {
namespace {

constexpr Vec3 DOWN{0, -1, 0};
// Serves as the highest step up, as the height of the probes above the ground and as their length.
constexpr float STEP = GameDefines::COLLISION_TEST_RADIUS;

}  // namespace

// --- Ground and obstacles

float SampleHeight(const Vec3& origin, uint32_t mask) {
    // The ray starts 20 above the origin and is 100 long, so it finds ground down to 80 below it.
    // Without a hit the ground height at that place counts, and failing that 0.
    constexpr float ABOVE = 20, DEPTH = 100;
    if (const std::optional<RayHit> hit = Physics::RayCast(origin + Vec3{0, ABOVE, 0}, DOWN, DEPTH, mask)) {
        return hit->m_point.y;
    }
    return Physics::GroundHeight(origin.x, origin.z).value_or(0.0f);
}

// True means that a wall is in the way, the opposite of the CheckCollision functions, where true
// means free.
bool CheckCollisionWall(const Vec3& from, const Vec3& direction, float length, std::optional<RayHit>& hit) {
    hit = Physics::RayCast(from, direction, length, MASK_WALL);
    return hit.has_value();
}

bool CheckCollision(const Vec3& from, const Vec3& direction, float radius, float length, uint32_t layerMask,
                    std::optional<RayHit>& hit) {
    hit = Physics::RayCast(from, direction, length, layerMask);
    // A hit at `radius` or beyond doesn't block, but the caller still gets it in `hit`.
    return !hit || hit->m_distance >= radius;
}

bool CheckCollision(const Vec3& from, const Vec3& to, const Vec3& direction, std::optional<RayHit>* hit) {
    std::optional<RayHit> found;
    bool isFree = false;
    // A climb of more than STEP is refused without a ray, so `hit` is then empty. Going down has
    // no limit here.
    if (to.y - from.y <= STEP) {
        const Vec3 start{from.x, SampleHeight(from, MASK_SLOT) + STEP, from.z};
        // The second probe runs only if the first one is free, so `found` belongs to the probe
        // that decided.
        isFree = CheckCollision(start, direction, STEP, STEP, MASK_GROUND, found) &&
                 CheckCollision(to + Vec3{0, STEP, 0}, direction, STEP, STEP, MASK_GROUND, found);
    }
    if (hit) *hit = found;
    return isFree;
}

// --- Areas

bool IsPointIsInLine(const Vec3& point, const Vec3& p1, const Vec3& p2, double range) {
    if (point.y != p1.y) return false;
    const double dx = p2.x - p1.x, dz = p2.z - p1.z;
    const double along = (point.x - p1.x) * dx + (point.z - p1.z) * dz;
    const double square = dx * dx + dz * dz;
    // `along` is scaled by the squared length. From (0,0,0) to (4,0,0), the point (1,0,1) gives 4
    // of 16, so its foot is at x = 1 and its distance 1. The ends themselves are outside, and two
    // equal ends return here before the division by 0.
    if (along <= 0 || along >= square) return false;
    const double footX = p1.x + dx * along / square, footZ = p1.z + dz * along / square;
    return std::hypot(point.x - footX, point.z - footZ) <= range;
}

bool IsPointInSphere(const IUtilityActor* dstActor, const Vec3& center, float radius, bool ignoreHeight) {
    if (!dstActor) return false;
    Vec3 way = dstActor->GetPosition() - center;
    if (ignoreHeight) way.y = 0;
    const float reach = dstActor->GetCapsuleRadius() + radius;
    // Compares squares to save the root. With a reach of 2.5, a distance of 2.4 is inside (5.76 <
    // 6.25) and 2.5 itself is not.
    return way.SquareLength() < reach * reach;
}

bool IsPointInDirRectangle(const Vec3& dstPoint, const Vec3& startPoint, const Vec3& normallizeDir,
                           float length, float halfWidth, float deltHeight) {
    return MathUtil::IsPointInDirRectangle(dstPoint, startPoint, normallizeDir, length, halfWidth,
                                           deltHeight);
}

// `angle` is measured to each side of the direction: 60 covers 120 degrees in all. The direction
// must have length 1, or the comparison with the cosine is off. The capsule radius extends the
// length but not the sides.
bool IsPointInFunShape(const IUtilityActor* dstActor, const Vec3& center, const Vec3& normallizeDir,
                       float length, int angle, float deltHeight) {
    if (!dstActor) return false;
    const Vec3 way = dstActor->GetPosition() - center;
    if (std::fabs(way.y) > deltHeight) return false;
    const Vec3 flat{way.x, 0, way.z};
    const float distance = flat.Length();
    if (distance > dstActor->GetCapsuleRadius() + length) return false;
    // At the centre itself every direction is right.
    if (distance == 0) return true;
    return Vec3::Dot(flat / distance, normallizeDir) >=
           std::cos(static_cast<float>(angle) * MathUtil::TO_RADIANS);
}

// --- Trace

bool IsTraceOn() {
    const GameSettings* const settings = GameSettings::Instance();
    // Until there are settings to ask, the trace is on.
    return !settings || settings->EnableLog();
}

// Source, target and ability may each be null, and their part is left out. Without an ability the
// head is that of an active skill.
std::string TraceHead(const IUtilityActor* source, const IUtilityActor* target,
                      const IUtilityAbility* ability, std::string_view type) {
    std::string head = ability && ability->IsPassive() ? "【被动技能触发】 " : "【主动技能触发】 ";
    head += Format("【{0}】：【", type);
    if (source) head += Format("来源名称={0}, 来源ID={1}, ", source->GetAka(), source->GetActorId());
    if (ability) {
        head += Format("技能名称={0}, 技能ID={1}", LanguageManager::GetText(ability->GetNameTextId()),
                       ability->GetConfigId());
    }
    head += "】";
    if (target) head += Format("【目标名称={0}; 目标ID={1}】", target->GetAka(), target->GetActorId());
    return head;
}

}  // namespace VelmorGames::Utility
