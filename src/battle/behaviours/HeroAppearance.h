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
    void SetFootEffectEnable(bool value) override;
    void OnRecycle() override;

private:
    Ref<SceneObject> m_transFootEffect;
    Subscription m_footLoad;
};

}  // namespace VelmorGames
