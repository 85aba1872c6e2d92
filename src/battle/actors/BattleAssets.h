#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "battle/BattleTypes.h"
#include "platform/math/Vec.h"
#include "platform/rx/Subscription.h"

namespace platform {
class SceneObject;
}

namespace VelmorGames {

class Actor;
class ActorHud;
struct Damage;
struct Heal;

// What the battle asks of pictures and sound. It stands in the side's SystemContext under the name "BattleAssets";
// a battle without it comes out the same. All of this is answered later, on the main thread, or not at all.
class IBattleAssets {
public:
    static constexpr std::string_view NAME = "BattleAssets";
    virtual ~IBattleAssets() = default;

    // A new object of this template below `parent` (null: the battle's own root), or null when that failed.
    // Ending the subscription calls it off; an object that comes all the same goes back by itself.
    virtual platform::Subscription Instantiate(std::string_view address, platform::SceneObject* parent,
                                               std::function<void(platform::SceneObject*)> done) = 0;
    virtual void Release(platform::SceneObject* object) = 0;
    // So that the first one of its kind appears at once.
    virtual void Preload(std::string_view address) = 0;

    // 0 when it doesn't play.
    virtual uint32_t PlaySound(std::string_view bank, std::string_view sound) = 0;
    virtual void StopSound(uint32_t playingId) = 0;

    // Numbers that rise above an actor. `wait`: the moment from which on it may appear (Time::Real, seconds).
    virtual void ShowDamage(Actor& actor, Actor* source, const Damage& damage, float wait) = 0;
    virtual void ShowHeal(Actor& actor, Actor* source, const Heal& heal, float wait) = 0;
    virtual void ShowEnergy(Actor& actor, int count) = 0;

    // Its health bar and signs; null for none.
    virtual std::unique_ptr<ActorHud> MakeHud(Actor& actor) = 0;
};

// How high the ground lies and what stands on it. In the side's SystemContext under "BattleGround"; flat and empty
// without it.
class IBattleGround {
public:
    static constexpr std::string_view NAME = "BattleGround";
    virtual ~IBattleGround() = default;
    virtual float SampleHeight(const platform::Vec3& position) const = 0;
    // Whether nothing stands closer than `reach` in this direction, a unit vector.
    virtual bool IsWayFree(const platform::Vec3& from, const platform::Vec3& direction,
                           float reach) const = 0;
};

// What a model's size decides in a fight. Known for each model's address without loading it.
struct ModelMeasures {
    float m_capsuleRadius = 0.3f;
    float m_capsuleHeight = 1;
    platform::Vec3 m_aimPoint{0, 1, 0};      // where others aim, from its feet
    platform::Vec3 m_startNode{0, 1, 0.3f};  // where its missiles begin, from its feet, looking along +z
};
const ModelMeasures& MeasuresOf(std::string_view modelAddress);
void SetModelMeasures(std::string modelAddress, const ModelMeasures& measures);

}  // namespace VelmorGames
