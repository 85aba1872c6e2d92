#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/level/ObjectProxy.h"
#include "framework/PlatformNames.h"
#include "platform/template/CurveField.h"

namespace platform {
class Material;
class MeshRenderer;
}  // namespace platform

namespace VelmorGames {

class Actor;

// On every actor's model: whose it is, for whoever is tapped, and the motion with which it is born or goes.
class ActorProxy : public ObjectProxy {
public:
    // What the model wears on the field, and where cards show it.
    struct MeshAndMatBinder {
        Link<platform::MeshRenderer> MeshRenderer;
        std::shared_ptr<platform::Material> MatBattle, MatShow;
    };
    std::vector<MeshAndMatBinder> Binders;

    float AnimationLength = 0.5f;  // seconds
    // Dropped from where he was held, he bounces once; he gets flat when he lands.
    platform::Curve heightCurve{{{0, 0.5f}, {0.32f, 0, -3, 1}, {0.48f, 0.08f}, {0.64f, 0, -1}, {1, 0}}};
    platform::Curve scaleXCurve{{{0, 1}, {0.32f, 1}, {0.38f, 1.1f}, {0.56f, 1}, {1, 1}}};
    platform::Curve scaleYCurve{{{0, 1}, {0.32f, 1}, {0.38f, 0.84f}, {0.56f, 1}, {1, 1}}};
    platform::Curve scaleZCurve{{{0, 1}, {1, 1}}};
    bool ignoreTimeScale = false;

    void Bind(Actor* actor) { m_actor = actor; }
    void Unbind(Actor*) {}
    Actor* GetActor() const { return m_actor.Get(); }

    void PlayForwardBirthAnimation(std::function<void()> callback);
    void PlayBackwardsBirthAnimation(std::function<void()> callback);
    bool IsLeaving() const { return m_reversed; }  // or has left

    void Describe(Description& d) override;
    void OnUpdate() override;

private:
    void Play(bool isReversed, std::function<void()> callback);
    void Interpolate(float progress);

    Ref<Actor> m_actor;
    std::function<void()> m_bornAnimationFinisedCallback;
    bool m_started = false;
    bool m_reversed = false;
    float m_interpolationArg = 0;
    Vec3 m_sourcePos;
};

}  // namespace VelmorGames
