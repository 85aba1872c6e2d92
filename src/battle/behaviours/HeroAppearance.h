#pragma once

#include <string_view>

#include "battle/actors/ActorAppearance.h"

namespace VelmorGames {

// A hero in battle: its materials for the field, a shadow, and a ring about its feet.
class HeroAppearance : public ActorAppearance {
    VELMOR_CLASS(HeroAppearance);

    static constexpr std::string_view HERO_FOOT_EFFECT = "FX/Common/EF_Shadow_Green.prefab";

    using ActorAppearance::ActorAppearance;

    void OnObjectLoaded(SceneObject* obj) override;
    void OnPostLoaded() override;
    void OnUpdate(int time, int delta) override;
    void SetFootEffectEnable(bool value) override;
    void OnRecycle() override;

private:
    // With a neighbour right behind he stands upright, so that both are seen.
    bool HasNeighbourBehind() const;

    float m_upright = 0;  // 0..1
    Ref<SceneObject> m_transFootEffect;
    Subscription m_footLoad;
};

}  // namespace VelmorGames
