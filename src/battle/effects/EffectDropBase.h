#pragma once

#include <string>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

class Effect;
class IBattleAssets;

// Something that lies on the field until it is picked up. Kinds of it move it and set its state; this one stands where
// it begins.
class EffectDropBase : public platform::Trackable {
    VELMOR_CLASS(EffectDropBase);

    enum class XDROP_STATE {
        DS_NULL = 0,
        DS_PREPARE = 1,
        DS_DROP = 2,
        DS_WAIT = 3,
        DS_PICKUP_ANI = 4,
        DS_PICKUP_CURVE = 5,
        DS_PICKUP_TRACE = 6,
    };
    using OnDropEffectEnd = platform::Signal<EffectDropBase&>;
    OnDropEffectEnd onEffectEnd;

    // `assets` live longer. Without an address there is nothing to be seen of it.
    EffectDropBase(IBattleAssets& assets, std::string address, const Vec3& beginPos);
    ~EffectDropBase() override;

    bool IsActive() const { return m_State != XDROP_STATE::DS_NULL; }
    virtual void Update(int /*nTime*/, int /*nDelta*/) {}
    void SpawnEffectObj();
    virtual void BeginEffect();
    virtual void OnEffectEnd();
    virtual void PlaySound() {}

protected:
    XDROP_STATE m_State = XDROP_STATE::DS_NULL;
    Ref<Effect> m_SuckEffect;  // while it is drawn to whoever picks it up
    Ref<SceneObject> m_GoldObj, m_GoldModel;
    Vec3 m_BeginPos;
    float m_DropCurveFactor = 0;  // how high it jumps; each another way

private:
    IBattleAssets& m_assets;
    std::string m_address;
    platform::Subscription m_loading;
};

}  // namespace VelmorGames
