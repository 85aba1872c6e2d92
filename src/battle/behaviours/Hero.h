#pragma once

#include <memory>

#include "battle/actors/Actor.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

class Card;

// One of the cards on the field. Spawned with its side, it waits off the field until it is deployed, fights
// there by itself, and leaves when it is withdrawn or dies. A dead one revives off the field.
class Hero : public Actor, public IActorLayer {
    VELMOR_CLASS(Hero);

    using Actor::Actor;

    bool Initialize() override;
    void OnFixedUpdate(int time, int delta) override;
    void OnPlayReady() override;
    // Fights from 500 ms later on. `vpos`: 1 on a placement area.
    void PutOn(int vpos) override;
    // Off the field at once: what hurts it over time ends with that.
    void PutOff(bool isDied) override;
    void OnActorDied(Actor* killer) override;
    void OnActorRevived() override;
    ActorLayer GetActorLayer() const override;

    // Level, quality, equipment, bonds and skills come from the card; none only forgets it.
    void SetSpawnInfo(std::shared_ptr<Card> card);
    const std::shared_ptr<Card>& GetSpawnInfo() const { return m_spawnInfo; }
    // It is on the field now.
    void OnActorPutOnCallback();

protected:
    bool InitAppearance() override;
    bool InitBehavior() override;

private:
    DebugLogger m_logger{"Hero"};
    std::shared_ptr<Card> m_spawnInfo;
    int m_putting = 0;  // ms until it fights; 0 when it isn't being deployed
};

// Uses Ability7 in place of its attack whenever it blocks nobody.
class HeroJiXieWuShi : public Hero {
    VELMOR_CLASS(HeroJiXieWuShi);
    using Hero::Hero;

protected:
    bool InitBehavior() override;
};

class HeroJiXieZhaoHuanShi : public Hero {
    VELMOR_CLASS(HeroJiXieZhaoHuanShi);
    using Hero::Hero;

protected:
    bool InitBehavior() override;
};

// Faces the best target of its Passive2 when deployed.
class HeroSunWuKong : public Hero {
    VELMOR_CLASS(HeroSunWuKong);
    using Hero::Hero;

    void PutOn(int vpos) override;

protected:
    bool InitBehavior() override;
};

}  // namespace VelmorGames
