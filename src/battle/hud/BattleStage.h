#pragma once

#include "battle/actors/BattleAssets.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

class UIGameView;

// Gives a battle its pictures and sounds. Models and effects stand below its object.
class BattleStage : public Component, public IBattleAssets {
    VELMOR_CLASS(BattleStage);

    // Where numbers rise and bars hang; null for none.
    void SetGameView(UIGameView* view);

    Subscription Instantiate(std::string_view address, SceneObject* parent,
                             std::function<void(SceneObject*)> done) override;
    void Release(SceneObject* object) override;
    void Preload(std::string_view address) override;
    // Loads under way.
    int GetTaskCount() const { return m_taskCount; }

    uint32_t PlaySound(std::string_view bank, std::string_view sound) override;
    void StopSound(uint32_t playingId) override;
    void ShowDamage(Actor& actor, Actor* source, const Damage& damage, float wait) override;
    void ShowHeal(Actor& actor, Actor* source, const Heal& heal, float wait) override;
    void ShowEnergy(Actor& actor, int count) override;
    std::unique_ptr<ActorHud> MakeHud(Actor& actor) override;

    // Whoever walks stops in his step: nothing has to be drawn while nobody plays.
    void SetStill(bool isStill);

private:
    Ref<UIGameView> m_gameView;
    int m_taskCount = 0;
};

}  // namespace VelmorGames
