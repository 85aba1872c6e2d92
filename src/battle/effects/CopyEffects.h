#pragma once

#include <memory>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/MovingComponent.h"
#include "platform/template/Description.h"

// Effects that put copies of something into the world.
namespace VelmorGames {

// Puts copies of a part of its template below its own object, one after another.
class XNcAttachPrefab : public platform::MovingComponent {
    VELMOR_CLASS(XNcAttachPrefab);

    Signal<SceneObject*> OnCreateAttachObject;
    void Describe(Description& d) override;

private:
    void Move(TimeSpan delta) override;

    Link<SceneObject> m_AttachPrefab;
    float m_fDelayTime = 0, m_fRepeatTime = 0;
    int m_nRepeatCount = 1;  // 0 never ends
    int m_madeCount = 0;
    TimeSpan m_time;
};

// Leaves ghosts of the models on and below its object behind, while that moves.
class XNcShadowSpanwer : public Component {
    VELMOR_CLASS(XNcShadowSpanwer);

    void Describe(Description& d) override { d.Field("duration", duration).Field("interval", interval); }
    void OnStarted() override;
    void OnUpdate() override;
    void OnDestroyed() override;

private:
    friend class XNCShadowItem;
    void Leave(const platform::MeshRenderer& model);

    float duration = 2, interval = 0.1f;
    TimeSpan m_lastTime;
    Vec3 m_lastPos;
    std::vector<Ref<platform::MeshRenderer>> m_models;
    std::vector<Ref<SceneObject>> m_pool;
};

// One such ghost: red, soon gone, and back with its spawner after a while.
class XNCShadowItem : public Component {
    VELMOR_CLASS(XNCShadowItem);

    void Show(XNcShadowSpanwer* spawner, const platform::MeshRenderer& model);
    void OnUpdate() override;

private:
    void Fade();

    Ref<XNcShadowSpanwer> m_spawner;
    std::shared_ptr<platform::Material> m_material;
    Vec3 m_scale;
    float m_duration = 0, m_timer = 0;
};

void RegisterCopyEffects();

}  // namespace VelmorGames
