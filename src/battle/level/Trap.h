#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "battle/behaviours/Missile.h"
#include "tables/skills.h"

namespace VelmorGames {

class Trap;

struct LevelExtensionTrap;

// What a trap does to whom it strikes: a status, for how long, and its numbers.
using DebuffParam = Template::TrapTemplate::Buff;

struct TrapParam {
    // Of a trap that the player lays: by its row of the trap table, or as the level itself says. None for a row that
    // isn't there.
    static std::optional<TrapParam> Of(const Template::TrapTemplate& row);
    static std::optional<TrapParam> Of(const LevelExtensionTrap& extension);

    uint64_t nSourceId = 0;
    ActorRace SourceRace = ActorRace::Unknown;  // it strikes all others
    Vec3 vStartPosition;
    int EffectHolding = 0;
    int EffectExplode = 0;
    int PersistTime = 0;    // ms
    int CheckInterval = 0;  // ms between strikes
    int ImpactRange = 0;    // as in the skill table, from 1 on
    int AttackType = 0;     // the usual strike is number 4
    HurtCalculateParam calcParam;
    int Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
    std::vector<DebuffParam> Debuffs;
};
using TrapImpactDelegate = std::function<void(Trap& trap, TrapParam& param)>;

// Lies on a cell and strikes those around it at even times, until its own time is over.
class Trap : public Ammo {
    VELMOR_CLASS(Trap);

    static constexpr int STRIKES_AREA = 4;

    explicit Trap(const Template::HeroTemplate& actorTemplate);

    // Before it is put on. Without a callback the usual strike follows the parameters.
    void SetParam(TrapImpactDelegate proc, TrapParam param);
    const std::optional<TrapParam>& GetParam() const { return m_param; }

    bool Initialize() override;
    void OnFixedUpdate(int time, int delta) override;
    void OnPositionChanged(float x, float y, float z) override;
    void RestoreAvatar() override;
    void PutOn(int vpos) override;
    void PutOff(bool isDied) override;
    void Stop() override;
    void Shutdown() override;
    virtual bool FindFilter(Int2 center, const Actor& target) const;

    // The cells that it strikes, on the ground about it.
    void ShowAttackRange();
    void HideAttackRange();

private:
    void DoImpact();
    void PlaceRange(const Vec3& position);

    const DebugLogger m_logger{"Trap"};
    TrapImpactDelegate m_proc;
    std::optional<TrapParam> m_param;
    bool m_trapStarted = false;
    int m_persistTime = 0, m_impactTime = 0;  // ms
    platform::Subscription m_rangeLoad;
    Ref<SceneObject> m_rangeObject;
    bool m_showing = false;
};

}  // namespace VelmorGames
