#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/behaviours/Missile.h"
#include "platform/math/Vec.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// When an effect or sound of a skill plays.
enum class PlayTime {
    None = 0,
    OnPreUseAbility = 1,
    OnUseAbility = 2,
    OnPostUseAbility = 3,
    OnImpact = 4,
    Custom1 = 5,
    Custom2 = 6,
};
// Where: on an actor, following it, or at the place where it stands.
enum class BindTarget { None = 0, Master = 1, Target = 2, MasterPosition = 3, TargetPosition = 4 };
// How a skill reaches its target.
enum class AbilityType { ParticleEffect = 0, RayCast = 1, Melee = 2, ReachSpell = 3 };

// Where something begins on an actor: from a node of its model.
struct AdditionalStartingPosition {
    std::string positionOnNode;
    platform::Vec3 positionOffset;
    float forwardOffset = 0, rightOffset = 0;
    platform::Vec3 rotation;
    bool setEulerRotation = false;
    void Describe(platform::Description& d);
};
struct EffectReference : AdditionalStartingPosition {
    int effectId = 0;
    PlayTime playTime = PlayTime::None;
    BindTarget bindTarget = BindTarget::None;
    void Describe(platform::Description& d);
};
struct SoundReference {
    std::string databaseName, soundName;
    PlayTime playTime = PlayTime::None;
    BindTarget bindTarget = BindTarget::None;
    void Describe(platform::Description& d);
};

// How one skill is carried out: its times, its missiles, and what is seen and heard of it. Stands in
// content/data/Abilities. Times in seconds unless they say ms.
struct AbilityData {
    int skillId = 0;
    std::string displayName, description;
    AbilityType abilityType = AbilityType::Melee;
    float prepareTime = 0, continueTime = 0, postTime = 0, usingTime = 0;
    int hitTimes = 1;
    EffectReference mainGraphic, subGraphic, impactGraphic;
    std::vector<EffectReference> graphicReferences;
    std::vector<SoundReference> soundReferences;
    bool isScattering = false;
    float scatterAngle = 0;
    bool isPenetrating = false;
    float bulletSpeed = 0;
    int bulletCount = 1;
    EffectReference bulletGraphic;
    int bulletHover = 0;  // ms
    int bulletTail = 0;
    MissileMotionMode motionMode = MissileMotionMode::Line;
    MissileImpactMode impactMode = MissileImpactMode::None;
    MissilePersistMode persistMode = MissilePersistMode::None;
    float persistDistance = 0, persistTime = 0;
    AnimationType prepareAnimationType = AnimationType::None;
    AnimationType prepareAnimationType2 = AnimationType::None;
    AnimationType postAnimationType = AnimationType::None;
    void Describe(platform::Description& d);
};

// The skills' data by skill. Read once; a broken file is logged and left out.
void LoadAbilityData();
const AbilityData* FindAbilityData(int skillId);
void AddAbilityData(std::shared_ptr<const AbilityData> data);

}  // namespace VelmorGames
