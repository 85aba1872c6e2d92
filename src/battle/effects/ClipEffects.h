#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "battle/effects/SmallEffects.h"
#include "platform/input/Key.h"
#include "platform/motion/Clips.h"

// Components that start a model's clips, and what goes with them.
namespace VelmorGames {

// Starts clips one after another, each with a delay of its own, in real time.
class XAnimationPlayer : public Component {
    VELMOR_CLASS(XAnimationPlayer);

    struct XAnimationInfo {
        std::string m_Clip;
        float m_Delay = 0, m_Speed = 1, m_FadeTime = 0.3f;  // seconds
        bool m_IsPlayed = false;
        void Describe(Description& d);
    };

    // From the beginning.
    void Reset();
    void OnUpdatePlayerSpeed(float rate);
    bool IsComplete() const { return m_bComplete; }

    void Describe(Description& d) override;
    void OnStarted() override;
    void OnUpdate() override;

private:
    std::vector<XAnimationInfo> m_AnimClip;
    Link<platform::ClipPlayer> m_Animation;  // its object's own without any
    Link<platform::Animator> m_Animator;
    float m_StartTime = 0;
    bool m_bComplete = false;
};

// Something to be done once or again and again, after a delay and for a while; in real time.
class XTaskAction {
public:
    enum class ETaskActionType { None, Once, Loop };
    enum class ETaskActionState { None, WaitForStart, Invoking, Finish };

    XTaskAction(ETaskActionType type, float delay, std::function<void()> handler, float life = 0)
        : eType(type), fDelay(delay), fLife(life), updateHandler(std::move(handler)) {}

    void Start();
    void Update();
    void Stop() { bEnable = false; }
    bool CheckTime() const;
    bool IsEnabled() const { return bEnable; }
    ETaskActionState State() const { return eState; }

private:
    ETaskActionType eType;
    ETaskActionState eState = ETaskActionState::None;
    float fDelay, fLife, fStartTime = 0, fEndTime = 0;
    std::function<void()> updateHandler;
    bool bEnable = false;
};

// Shows a model's clips to whoever works on them: the keys 1 to 6 play one, W, A, S and D move the model. Each clip
// brings its blades' trails and its sparks.
class XAnimationController : public Component {
    VELMOR_CLASS(XAnimationController);

    struct XWeaponTrailInfo {
        int m_TrailIndex = 0;
        // Seconds of the clip: it begins to show, is there, begins to fade, is gone.
        float m_StartDelay = 0, m_StartOut = 0, m_EndDelay = 0, m_EndOut = 0;
        float m_BeginTime = -1;
        void Describe(Description& d);
        // Nothing outside of it.
        std::optional<float> AlphaAt(float seconds) const;
    };
    struct XAnimationItemSetting {
        float fDelay = 0, fPLife = 1;
        Link<SceneObject> playPosition, particleObject;
        void Describe(Description& d);
    };
    struct XAnimationInfo {
        std::string m_Clip;
        float m_Speed = 1;
        std::vector<XWeaponTrailInfo> m_TrailInfo;
        std::vector<XAnimationItemSetting> m_Actions;
        void Describe(Description& d);
    };
    struct XTrailObjectInfo {
        Link<SceneObject> m_TrailTemplate, m_TrailParent;
        Ref<XWeaponTrail> m_WeaponTrail;
        bool m_bVisible = false;
        void Describe(Description& d);
    };
    struct ClipState {
        std::string name;
        float speed = 1, weight = 0, time = 0;
    };

    void SetAnimationSampleRate(int perSecond);
    void PlayAnimation(const ClipState& state);
    void CrossfadeAnimation(const ClipState& state, float fadeTime);
    // True once nothing of it is left.
    bool FadeOutAnimation(ClipState& state, float step) const;
    void FadeInCurrentState(float step);
    const std::optional<ClipState>& CurrentState() const { return m_CurrentState; }

    void Describe(Description& d) override;
    void OnStarted() override;
    void OnKey(const KeyEvent& event) override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    void SelectClip(size_t index);
    void PrepareTrails(XAnimationInfo& clip);
    void AddActions(const XAnimationInfo& clip);
    void ClearTrails();
    void ClearActions();
    void UpdateTrails();
    void Fade(float step);

    std::vector<XAnimationInfo> m_AnimClip;
    std::vector<XTrailObjectInfo> m_Trails;
    Link<platform::Animator> m_Animation;
    float m_AnimIncrement = 0.008f, m_AnimationFadeTime = 0.15f, m_TempT = 0;
    std::optional<ClipState> m_CurrentState;
    std::vector<ClipState> m_FadingStates;
    std::vector<XTaskAction> animationTaskAction;
    std::vector<Ref<SceneObject>> animationParticleObject;
    std::optional<size_t> m_CurAnimIdx;
    bool m_bShowTrail = false;
    std::map<char, bool> m_heldKeys;
    Vec3 m_LastEulerAngles, m_LastPosition;
};

void RegisterClipEffects();

}  // namespace VelmorGames
