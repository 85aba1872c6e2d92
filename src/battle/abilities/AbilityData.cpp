/*
 * Keeps the data of skills in one table by skill id and fills it from two built-in JSON files.
 * LoadAbilityData parses each file through the Describe methods, which tie JSON keys to members,
 * and the name tables, which tie enum values to their text; AddAbilityData then stores each entry.
 * FindAbilityData only looks up and never loads, so LoadAbilityData has to run before the files'
 * skills can be found.
 */
#include "battle/abilities/AbilityData.h"

#include <span>
#include <unordered_map>

#include "framework/services/DebugLogger.h"
#include "platform/content/Content.h"
#include "platform/data/Records.h"
#include "platform/template/FieldType.h"

namespace VelmorGames {

using platform::EnumName;

namespace {
// Built on first call, so the table is ready even if code running before main asks for it.
std::unordered_map<int, std::shared_ptr<const AbilityData>>& AllData() {
    static std::unordered_map<int, std::shared_ptr<const AbilityData>> s_data;
    return s_data;
}

// The texts stand apart from the enumerators: renaming an enumerator leaves the name in the data
// as it was, and a new value needs a row here.
constexpr EnumName<PlayTime> PLAY_TIMES[] = {
    {PlayTime::None, "None"},
    {PlayTime::OnPreUseAbility, "OnPreUseAbility"},
    {PlayTime::OnUseAbility, "OnUseAbility"},
    {PlayTime::OnPostUseAbility, "OnPostUseAbility"},
    {PlayTime::OnImpact, "OnImpact"},
    {PlayTime::Custom1, "Custom1"},
    {PlayTime::Custom2, "Custom2"},
};
constexpr EnumName<BindTarget> BIND_TARGETS[] = {
    {BindTarget::None, "None"},
    {BindTarget::Master, "Master"},
    {BindTarget::Target, "Target"},
    {BindTarget::MasterPosition, "MasterPosition"},
    {BindTarget::TargetPosition, "TargetPosition"},
};
constexpr EnumName<AbilityType> ABILITY_TYPES[] = {
    {AbilityType::ParticleEffect, "ParticleEffect"},
    {AbilityType::RayCast, "RayCast"},
    {AbilityType::Melee, "Melee"},
    {AbilityType::ReachSpell, "ReachSpell"},
};
constexpr EnumName<MissileMotionMode> MOTION_MODES[] = {
    {MissileMotionMode::Line, "Line"},
    {MissileMotionMode::Track, "Track"},
    {MissileMotionMode::LineTrack, "LineTrack"},
    {MissileMotionMode::Curve, "Curve"},
};
// Sets, as skills use them.
constexpr EnumName<MissileImpactMode> IMPACT_MODES[] = {
    {MissileImpactMode::None, "None"},
    {MissileImpactMode::Distance, "Distance"},
    {MissileImpactMode::Time, "Time"},
    {MissileImpactMode::Target, "Target"},
    {MissileImpactMode::Track, "Track"},
    {MissileImpactMode::Lost, "Lost"},
    {static_cast<MissileImpactMode>(24), "Track Lost"},
};
// A combination of modes has a row of its own, with one text for the whole set, as value 6 has
// here. A set without a row has no name in the table.
constexpr EnumName<MissilePersistMode> PERSIST_MODES[] = {
    {MissilePersistMode::None, "None"},         {MissilePersistMode::Collide, "Collide"},
    {MissilePersistMode::Distance, "Distance"}, {MissilePersistMode::Time, "Time"},
    {MissilePersistMode::Track, "Track"},       {static_cast<MissilePersistMode>(6), "Distance Time"},
};
constexpr EnumName<AnimationType> ANIMATION_TYPES[] = {
    {AnimationType::None, "None"},           {AnimationType::Idle01, "Idle01"},
    {AnimationType::Attack, "Attack"},       {AnimationType::Attack_A, "Attack_A"},
    {AnimationType::Attack_B, "Attack_B"},   {AnimationType::Skill01, "Skill01"},
    {AnimationType::Skill01_A, "Skill01_A"}, {AnimationType::Skill01_B, "Skill01_B"},
    {AnimationType::Skill01_C, "Skill01_C"}, {AnimationType::Skill02, "Skill02"},
    {AnimationType::Skill03, "Skill03"},     {AnimationType::Skill04, "Skill04"},
    {AnimationType::Skill05, "Skill05"},     {AnimationType::Skill06, "Skill06"},
    {AnimationType::Skill07, "Skill07"},     {AnimationType::Skill08, "Skill08"},
    {AnimationType::Show, "Show"},           {AnimationType::ShowIdle, "ShowIdle"},
};
}  // namespace

// The argument only selects the overload; its value is not read. The span views a static array, so
// it stays valid.
std::span<const EnumName<PlayTime>> EnumNames(PlayTime) {
    return PLAY_TIMES;
}
std::span<const EnumName<BindTarget>> EnumNames(BindTarget) {
    return BIND_TARGETS;
}
std::span<const EnumName<AbilityType>> EnumNames(AbilityType) {
    return ABILITY_TYPES;
}
std::span<const EnumName<MissileMotionMode>> EnumNames(MissileMotionMode) {
    return MOTION_MODES;
}
std::span<const EnumName<MissileImpactMode>> EnumNames(MissileImpactMode) {
    return IMPACT_MODES;
}
std::span<const EnumName<MissilePersistMode>> EnumNames(MissilePersistMode) {
    return PERSIST_MODES;
}
std::span<const EnumName<AnimationType>> EnumNames(AnimationType) {
    return ANIMATION_TYPES;
}

// Null for an unknown skill. The table owns the data: adding other skills leaves the pointer good,
// but replacing this skill can free what it points to.
const AbilityData* FindAbilityData(int skillId) {
    const auto it = AllData().find(skillId);
    return it == AllData().end() ? nullptr : it->second.get();
}
// The data must not be null. A later entry replaces an earlier one of the same id, so
// monsters.json, read second, wins over heroes.json.
void AddAbilityData(std::shared_ptr<const AbilityData> data) {
    const int skill = data->skillId;
    AllData()[skill] = std::move(data);
}
void LoadAbilityData() {
    static const DebugLogger s_logger{"AbilityData"};
    static bool s_isLoaded = false;
    // The flag is set before reading, so a file that fails is not tried again by a later call.
    if (std::exchange(s_isLoaded, true)) return;
    struct File {
        std::vector<AbilityData> abilities;
        void Describe(platform::Description& d) { d.Field("abilities", abilities); }
    };
    for (const char* name : {"Data/Abilities/heroes.json", "Data/Abilities/monsters.json"}) {
        const std::optional<std::string> text = platform::Content::BuiltIn(name);
        // The try stands inside the loop so that an error in one file does not keep the next from
        // loading. Parsing ends before the first skill is added, so a file with a format error
        // adds none of its skills, not even those before the error.
        try {
            File file;
            // A file that is not there leaves the list empty: nothing is added and nothing is
            // logged.
            if (text) platform::FromJson(*text, file);
            for (AbilityData& data : file.abilities)
                AddAbilityData(std::make_shared<AbilityData>(std::move(data)));
        } catch (const platform::FormatError& error) {
            s_logger.ErrorFormat("{0}: {1}", name, error.what());
        }
    }
}

void AdditionalStartingPosition::Describe(platform::Description& d) {
    d.Field("positionOnNode", positionOnNode).Field("positionOffset", positionOffset);
    d.Field("forwardOffset", forwardOffset).Field("rightOffset", rightOffset);
    d.Field("rotation", rotation).Field("setEulerRotation", setEulerRotation);
}
void EffectReference::Describe(platform::Description& d) {
    d.Field("effectId", effectId).Field("playTime", playTime).Field("bindTarget", bindTarget);
    // The base writes to the same description, so its position fields stand beside effectId rather
    // than in a nested object. The qualified name is needed: a plain Describe would call this
    // method again without end.
    AdditionalStartingPosition::Describe(d);
}
void SoundReference::Describe(platform::Description& d) {
    d.Field("databaseName", databaseName).Field("soundName", soundName);
    d.Field("playTime", playTime).Field("bindTarget", bindTarget);
}
// A member added to AbilityData must be listed here too, or its key in the files has nothing to
// fill.
void AbilityData::Describe(platform::Description& d) {
    d.Field("skillId", skillId).Field("displayName", displayName).Field("description", description);
    d.Field("abilityType", abilityType);
    d.Field("prepareTime", prepareTime).Field("continueTime", continueTime);
    d.Field("postTime", postTime).Field("usingTime", usingTime).Field("hitTimes", hitTimes);
    d.Field("mainGraphic", mainGraphic).Field("subGraphic", subGraphic).Field("impactGraphic", impactGraphic);
    d.Field("graphicReferences", graphicReferences).Field("soundReferences", soundReferences);
    d.Field("isScattering", isScattering)
        .Field("scatterAngle", scatterAngle)
        .Field("isPenetrating", isPenetrating);
    d.Field("bulletSpeed", bulletSpeed)
        .Field("bulletCount", bulletCount)
        .Field("bulletGraphic", bulletGraphic);
    d.Field("bulletHover", bulletHover).Field("bulletTail", bulletTail);
    d.Field("motionMode", motionMode).Field("impactMode", impactMode).Field("persistMode", persistMode);
    d.Field("persistDistance", persistDistance).Field("persistTime", persistTime);
    d.Field("prepareAnimationType", prepareAnimationType)
        .Field("prepareAnimationType2", prepareAnimationType2);
    d.Field("postAnimationType", postAnimationType);
}

}  // namespace VelmorGames
