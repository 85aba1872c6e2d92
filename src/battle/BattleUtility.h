#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/services/DebugLogger.h"
#include "framework/util/Format.h"
#include "platform/physics/Physics.h"

namespace VelmorGames {

// What the helpers below need to know of a unit on the battle field, and of an ability.
class IUtilityActor {
public:
    virtual ~IUtilityActor() = default;
    virtual platform::Vec3 GetPosition() const = 0;
    virtual float GetCapsuleRadius() const = 0;
    virtual uint64_t GetActorId() const = 0;
    virtual std::string_view GetAka() const = 0;
};
class IUtilityAbility {
public:
    virtual ~IUtilityAbility() = default;
    virtual uint32_t GetConfigId() const = 0;
    virtual int GetNameTextId() const = 0;
    virtual bool IsPassive() const = 0;
};

namespace Utility {

// --- Ground and obstacles. Masks are of layers: terrain and colliders, terrain alone, the slots' layer.
constexpr uint32_t MASK_GROUND = 0x20100;
constexpr uint32_t MASK_WALL = 0x100;
constexpr uint32_t MASK_SLOT = 0x8;

// 0 where there is nothing.
float SampleHeight(const platform::Vec3& origin, uint32_t mask = MASK_GROUND);
// True when there is a wall.
bool CheckCollisionWall(const platform::Vec3& from, const platform::Vec3& direction, float length,
                        std::optional<platform::RayHit>& hit);
// True when the way is free: nothing there, or not closer than `radius`.
bool CheckCollision(const platform::Vec3& from, const platform::Vec3& direction, float radius, float length,
                    uint32_t layerMask, std::optional<platform::RayHit>& hit);
// True when a step from one point to the other is free and doesn't climb.
bool CheckCollision(const platform::Vec3& from, const platform::Vec3& to, const platform::Vec3& direction,
                    std::optional<platform::RayHit>* hit = nullptr);

// --- Areas on the ground
bool IsPointIsInLine(const platform::Vec3& point, const platform::Vec3& p1, const platform::Vec3& p2,
                     double range);
bool IsPointInSphere(const IUtilityActor* dstActor, const platform::Vec3& center, float radius,
                     bool ignoreHeight);
bool IsPointInDirRectangle(const platform::Vec3& dstPoint, const platform::Vec3& startPoint,
                           const platform::Vec3& normallizeDir, float length, float halfWidth,
                           float deltHeight);
// Within `angle` degrees to either side of the direction.
bool IsPointInFunShape(const IUtilityActor* dstActor, const platform::Vec3& center,
                       const platform::Vec3& normallizeDir, float length, int angle, float deltHeight);

// --- One line for each effect that an ability triggers, while the settings' log switch is on. The values
// fill the caller's `format` alone.
bool IsTraceOn();
std::string TraceHead(const IUtilityActor* source, const IUtilityActor* target,
                      const IUtilityAbility* ability, std::string_view type);
template <class... Args>
void Log(const DebugLogger& log, const IUtilityActor* source, const IUtilityActor* target,
         const IUtilityAbility* ability, std::string_view type, std::string_view format,
         const Args&... args) {
    if (IsTraceOn()) log.Log(TraceHead(source, target, ability, type) + Format(format, args...));
}

}  // namespace Utility
}  // namespace VelmorGames
