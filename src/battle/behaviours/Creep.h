#pragma once

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"

namespace VelmorGames {

// A monster of a wave: walks its lane, fights who blocks it, and hurts the crystal when it gets to the end.
class Creep : public Actor, public IActorLayer {
    VELMOR_CLASS(Creep);

    using Actor::Actor;

    int LaneId = 0;
    int RewardCost = 0;
    bool IsSummon = false;  // called in during the battle: doesn't count as killed

    bool Initialize() override;
    // Places it and begins its walk; false when it has begun before.
    bool Start() override;
    void OnActorArrived() override;

    ActorLayer GetActorLayer() const override;
    // What the crystal loses when it arrives.
    virtual int GetHurtHealth() const { return 1; }

    int Level() const { return m_level; }
    void SetLevel(int level);
    int Quality() const { return m_quality; }
    void SetQuality(int quality);

    // How far it has to go, in squared cells, by which targets are ranked; -1 when that isn't known.
    float GetLaneDistance() const;

protected:
    bool InitAppearance() override;
    bool InitBehavior() override;

private:
    int m_level = 0;
    int m_quality = 0;
};

class CreepAppearance : public ActorAppearance {
    VELMOR_CLASS(CreepAppearance);
    using ActorAppearance::ActorAppearance;

    void OnPostLoaded() override;
    void OnUpdate(int time, int delta) override;

private:
    // Held before him, or on its way past: then it goes round him.
    bool HidesHero() const;

    Vec3 m_inCrowd;
    float m_away = 1;      // along z, from the viewer
    float m_sidestep = 0;  // 0..1
};

class Creep_201011 : public Creep {
    VELMOR_CLASS(Creep_201011);
    using Creep::Creep;
};
class Creep_202011 : public Creep {
    VELMOR_CLASS(Creep_202011);
    using Creep::Creep;
};
class Creep_203011 : public Creep {
    VELMOR_CLASS(Creep_203011);
    using Creep::Creep;
};

// Comes down from the sky.
class CreepKongJiangBin : public Creep {
    VELMOR_CLASS(CreepKongJiangBin);
    using Creep::Creep;

protected:
    bool InitAppearance() override;
};
class CreepKongJiangBinAppearance : public CreepAppearance {
    VELMOR_CLASS(CreepKongJiangBinAppearance);
    static constexpr int EFFECT_1 = 200163;
    static constexpr int EFFECT_2 = 200164;
    using CreepAppearance::CreepAppearance;

    void Start() override;
};

// Nobody can block it.
class CreepYouLing : public Creep {
    VELMOR_CLASS(CreepYouLing);
    using Creep::Creep;

protected:
    bool InitProperty() override;
};

// Explodes 2 s after its death.
class CreepZiBaoJiQiRen : public Creep {
    VELMOR_CLASS(CreepZiBaoJiQiRen);
    using Creep::Creep;

protected:
    bool InitBehavior() override;
};

}  // namespace VelmorGames
