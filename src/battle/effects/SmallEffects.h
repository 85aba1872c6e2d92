#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "battle/effects/MaterialLook.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/Effects.h"
#include "platform/template/Description.h"

// Components that effects' templates carry. Nobody calls them: they act when they are enabled and in each frame.
namespace VelmorGames {

// A beam from its object to a place: whatever reaches from 0 to 1 along z ends there. This one keeps its broad side to
// the viewer.
class NcChainLightning : public Component {
    VELMOR_CLASS(NcChainLightning);

    void SetTarget(const Vec3& target) { m_TargetPos = target; }
    void UpdateBillboard();
    void Describe(Description& d) override;
    void OnUpdate() override { UpdateBillboard(); }

protected:
    // None while nobody looks at it.
    virtual std::optional<Vec3> AnglesFor(const Vec3& direction) const;

private:
    Vec3 m_TargetPos, m_OldStartPos, m_OldEndPos;
};
class NcChainLightning2 : public NcChainLightning {
    VELMOR_CLASS(NcChainLightning2);

protected:
    std::optional<Vec3> AnglesFor(const Vec3& direction) const override;
};

// Shows a part of an effect after a delay, for a while, as often as it says.
class XNcDelayActive : public platform::MovingComponent {
    VELMOR_CLASS(XNcDelayActive);

    platform::Signal<> Ended;
    int GetAnimationState() const;  // 1 running, 0 ended, -1 neither
    void Describe(Description& d) override;
    void OnEnabled() override;

private:
    void Move(TimeSpan delta) override;
    void SetTargetActive(bool isActive);
    bool IsTargetActive() const;

    Link<SceneObject> m_TargetObect;  // its own object when empty
    bool m_bDelayTargetChilden = false, m_bLoop = false, m_isIdle = false, m_isSwitching = false;
    float m_fDelayTime = 0, m_fAliveTime = 10, m_time = 0;
    int m_LoopCount = 1, m_CurLoopCount = 0;
};

// Puts another of its materials in the present one's place.
class XChangeMaterial : public Component {
    VELMOR_CLASS(XChangeMaterial);

    void SetMaterialList(std::vector<std::shared_ptr<platform::Material>> materials);
    void ChangeMaterial(int index);
    // Copies have their original's name at their beginning.
    static bool IsFindMaterialName(std::string_view current, std::string_view name) {
        return name.starts_with(current);
    }
    void Describe(Description& d) override;
    void OnCreated() override;

private:
    Link<platform::MeshRenderer> m_Render;  // its object's own when empty
    std::vector<MaterialLook> m_looks;
    std::vector<std::shared_ptr<platform::Material>> m_MaterialList;
    int m_CurIdx = 0;
};

// Everything below it is drawn in this place of the order.
class XChangeRenderQueue : public Component {
    VELMOR_CLASS(XChangeRenderQueue);
    void Describe(Description& d) override { d.Field("m_RenderQueue", m_RenderQueue); }
    void OnStarted() override;

private:
    int m_RenderQueue = 5000;
};

// Holds objects a little way before where they stand, towards the viewer and as large as before, or towards a target.
class XGameObjectDirMove : public Component {
    VELMOR_CLASS(XGameObjectDirMove);
    void Describe(Description& d) override;
    void OnStarted() override;
    void OnUpdate() override;

private:
    void Place();

    std::vector<Link<SceneObject>> m_SourceObjList;
    Link<SceneObject> m_TargetObj;
    float m_fMoveLength = 1;
    bool m_bCamera = true;
    std::vector<Vec3> m_SourcePosList, m_SourceScaleList;
    Vec3 m_TargetPos;
};

// Keeps looking one way, however its parents turn.
class XNoRotationObject : public Component {
    VELMOR_CLASS(XNoRotationObject);
    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnUpdate() override;

private:
    SceneObject* Target() const { return m_Target ? m_Target.Get() : Object(); }

    Link<SceneObject> m_Target;
    Vec3 m_EulerAngles, m_held;
    bool m_bSet = false;
};

// Streaks of sparks turn with their object, about one of its axes.
class XParticleRotation : public Component {
    VELMOR_CLASS(XParticleRotation);
    enum class XROTATE_TYPE { X_ROTATE, Y_ROTATE, Z_ROTATE };
    friend std::span<const EnumName<XROTATE_TYPE>> EnumNames(XROTATE_TYPE);
    void Describe(Description& d) override { d.Field("m_Type", m_Type); }
    void OnUpdate() override;

private:
    XROTATE_TYPE m_Type = XROTATE_TYPE::Y_ROTATE;
};

// Larger sparks, which fly faster by as much.
class ParticleScale : public Component {
    VELMOR_CLASS(ParticleScale);
    void DoScale(float scale);
    void Describe(Description& d) override;
    void OnCreated() override;

private:
    float m_Scale = 1, m_CurScale = 1;
    bool m_bUseOjectScale = false, m_bScaleOnAwake = false;
};

// Keeps the sparks below it at their own pace, however fast the battle is played.
class SimulateSpeed : public Component {
    VELMOR_CLASS(SimulateSpeed);
    void OnStarted() override;
    void OnUpdate() override;

private:
    float _fSimulationSpeed = 1, _fPrevTimeScale = 1;
    std::vector<Ref<platform::ParticleSystem>> _mParticles;
};

class Autorotate : public Component {
    VELMOR_CLASS(Autorotate);
    void Describe(Description& d) override;
    void OnUpdate() override;

private:
    Vec3 rotationSpeed;  // degrees a second
    bool localSpace = false;
};

// A ribbon behind a moving point, such as a blade's tip. It ages out and fades along its length.
class XWeaponTrail : public platform::Drawable {
    VELMOR_CLASS(XWeaponTrail);

    struct XTronTrailSection {
        Vec3 point, upDir;
        float time = 0;
    };

    // Takes down where the point is.
    void Itterate(float now);
    void UpdateTrail(float now, float delta);
    void ClearTrail() { sections.clear(); }

    // How long a section lives moves there, within this time or at this speed.
    void StartTrail(float timeToTweenTo, float fadeInTime);
    void SetTime(float trailTime, float timeToTweenTo, float tweenSpeed);
    void FadeOut(float fadeTime);
    float TrailTime() const { return time; }

    void SetTrailColor(const Colour& color) { m_tint = color; }
    const Colour& GetTrailColor() const { return m_tint; }
    void SetTrailAlpha(float alpha) { m_TrailAlpha = alpha; }
    void UpdateTrailBeginTime(float added);
    const std::vector<XTronTrailSection>& Sections() const { return sections; }  // newest first

    void AddTo(platform::World& world) const override;
    void Describe(Description& d) override;

private:
    Colour ColourOf(const XTronTrailSection& section) const;

    float height = 2, time = 2, minDistance = 0.1f, timeTransitionSpeed = 1, desiredTime = 2,
          m_TrailAlpha = 1;
    bool alwaysUp = false;
    Colour startColor{}, endColor{1, 1, 1, 0}, m_tint{};
    std::vector<XTronTrailSection> sections;
    float m_now = 0;
};

struct GaussianKernel {
    static std::vector<float> Calculate(float sigma, int size);
};

// On a camera: a line around whatever it sees on the chosen layers.
class OutlineEffect : public platform::Drawable {
    VELMOR_CLASS(OutlineEffect);
    void Describe(Description& d) override;
    void AddTo(platform::World& world) const override;

private:
    uint32_t cullingMask = 0;  // bit n is layer n
    Colour outlineColor{0, 1, 0};
    int outlineWidth = 4;  // pixels
    int iterations = 1;
};

void RegisterSmallEffects();

}  // namespace VelmorGames
