#pragma once

#include <algorithm>
#include <cstdint>

#include "battle/BattleTypes.h"

namespace VelmorGames {

class ActorProperty;

// What an attacker brings to a hit. Made anew for each target: listeners change it.
struct HurtCalculateParam {
    uint64_t CasterId = 0;
    uint64_t ImpactorId = 0;  // the trap or missile, when there is no caster
    int32_t SkillId = 0;
    int32_t CasterElemental = 0;
    float Hit = 0;
    VelmorGames::DamageType DamageType = VelmorGames::DamageType::Default;
    float Intensity = 0;
    float Attack = 0;
    float AttackModifier = 0;
    float Extra = 0;
    float DamageScale = 0;  // 0 counts as 1
    float CriticalRate = 0;
    float CriticalRateModifier = 0;
    float CriticalRateResist = 0;
    float CriticalMultiple = 0;
    float CriticalMultipleModifier = 0;
    float DefenseIgnoreScale = 0;
    float MagicDefenseIgnoreScale = 0;
    float Dodge = 0;  // chance that the target evades
    bool Prompt = false;

    void CopyFromProperty(const ActorProperty& caster);
};

struct HealCalculateParam {
    uint64_t CasterId = 0;
    uint64_t TargetId = 0;
    float SkillIntensity = 0;
    float SkillScale = 0;  // share of the healed actor's health
    float SkillExtra = 0;
    float Attack = 0;
    bool Prompt = false;

    void CopyFromProperty(const ActorProperty& caster);
};

// One hit, as its target takes it. Several causes of one kind compound in Grow and Cut; of the "Only" ones just
// the largest counts.
struct Damage {
    VelmorGames::DamageType DamageType = VelmorGames::DamageType::Default;
    VelmorGames::DamageResult DamageResult = VelmorGames::DamageResult::Unknown;  // any other: Value is final
    int32_t SkillId = 0;
    float Value = 0;
    float PreHealth = 0;
    float PostHealth = 0;
    float DamageScaleGrow = 0;
    float DamageScaleGrowOnly = 0;
    float DamageScaleCut = 0;
    float DamageScaleCutOnly = 0;
    float DamageLimit = -1;  // counts above 0
    bool IgnoreReduction = false;
    bool IgnoreShield = false;
    bool Prompt = false;

    // What abilities deal, and shields and dodging answer: not over time, nor thrown back, nor fixed.
    bool IsOrdinary() const { return DamageType <= VelmorGames::DamageType::Magic; }
    // Kind, result and value alone.
    Damage Clone() const {
        Damage copy;
        copy.DamageType = DamageType;
        copy.DamageResult = DamageResult;
        copy.Value = Value;
        return copy;
    }
    // "+20 %" and "+50 %" are "+80 %".
    void Grow(float share) { DamageScaleGrow = (DamageScaleGrow + 1) * (share + 1) - 1; }
    void Cut(float share) { DamageScaleCut = 1 - (1 - DamageScaleCut) * (1 - share); }
};

struct Heal {
    VelmorGames::HealResult HealResult = VelmorGames::HealResult::Unknow;
    float Value = 0;
    float PreHealth = 0;
    float PostHealth = 0;
    int32_t SkillId = 0;
    float Extra = 0;
    float ScaleGrow = 0;
    float ScaleCut = 0;
    float ScaleCutOnly = 0;
    bool Prompt = false;

    float FinalValue() const {
        return Extra + Value * (ScaleGrow + 1) * (1 - std::max(ScaleCut, ScaleCutOnly));
    }
};

}  // namespace VelmorGames
