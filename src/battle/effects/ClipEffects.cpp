/*
 * Plays animation clips together with the trails and particles that go with them. XAnimationPlayer
 * starts each clip of a list once its delay is over. XAnimationController is steered by keys: a
 * digit picks a clip through SelectClip, which clears the trails and particles of the one before,
 * starts a crossfade and sets up the new ones, the particles as XTaskAction timers. OnUpdate then
 * runs these timers and sets the alpha of the trails, and OnLateUpdate samples the visible trails
 * along the way the object moved since the last frame.
 */
#include "battle/effects/ClipEffects.h"

#include <algorithm>
#include <cmath>

#include "framework/RegisterFramework.h"
#include "platform/object/SceneObject.h"
#include "platform/time/Time.h"

namespace VelmorGames {

namespace {
float RealTime() {
    // Clip delays, tasks and trail windows go by this clock, whereas OnLateUpdate takes Time::Now
    // for the trails. Readings of the two shouldn't be mixed.
    return platform::Time::Real().Seconds();
}
}  // namespace

// --- A list of clips

void XAnimationPlayer::XAnimationInfo::Describe(Description& d) {
    d.Field("m_Clip", m_Clip)
        .Field("m_Delay", m_Delay)
        .Field("m_Speed", m_Speed)
        .Field("m_FadeTime", m_FadeTime);
}
void XAnimationPlayer::Describe(Description& d) {
    d.Field("m_AnimClip", m_AnimClip);
    d.Link("m_Animation", m_Animation, platform::Optional).Link("m_Animator", m_Animator, platform::Optional);
}
void XAnimationPlayer::OnStarted() {
    if (!m_Animation && !m_Animator) m_Animation = Object()->Get<platform::ClipPlayer>();
    Reset();
}
void XAnimationPlayer::Reset() {
    m_bComplete = false;
    m_StartTime = RealTime();
    for (XAnimationInfo& clip : m_AnimClip)
        clip.m_IsPlayed = false;
}
void XAnimationPlayer::OnUpdate() {
    if (m_bComplete) return;
    // The list is taken as complete until a clip turns out to be still waiting. Once none is, the
    // early return above holds until Reset.
    m_bComplete = true;
    for (XAnimationInfo& clip : m_AnimClip) {
        if (clip.m_IsPlayed) continue;
        // Each delay counts from m_StartTime, not from the clip before: with delays of 0 and 0.5
        // the second clip starts half a second after Reset, however long the first one lasts.
        if (RealTime() - m_StartTime < clip.m_Delay) {
            m_bComplete = false;
            continue;
        }
        clip.m_IsPlayed = true;
        if (m_Animation) {
            m_Animation->SetSpeed(clip.m_Speed);
            m_Animation->Play(clip.m_Clip);
        } else if (m_Animator) {
            m_Animator->CrossFade(clip.m_Clip, clip.m_FadeTime);
        }
    }
}
void XAnimationPlayer::OnUpdatePlayerSpeed(float rate) {
    // The products are written back into the list, so calls add up: two calls with 2 make a delay
    // of 0.5 into 2, and Reset doesn't undo this.
    for (XAnimationInfo& clip : m_AnimClip) {
        clip.m_Delay *= rate;
        clip.m_Speed *= rate;
        clip.m_FadeTime *= rate;
    }
}

// --- Tasks

void XTaskAction::Start() {
    eState = ETaskActionState::WaitForStart;
    bEnable = true;
    fStartTime = RealTime() + fDelay;
    fEndTime = fStartTime + fLife;
}
bool XTaskAction::CheckTime() const {
    return RealTime() > fStartTime;
}
void XTaskAction::Update() {
    if (!updateHandler || !bEnable) return;
    switch (eState) {
        case ETaskActionState::WaitForStart:
            if (!CheckTime()) return;
            eState = ETaskActionState::Invoking;
            return updateHandler();
        case ETaskActionState::Invoking:
            // With an fLife of 0 the handler runs exactly once: CheckTime lets it start only after
            // fStartTime, which is then fEndTime too, so this test fails on the next tick.
            if (RealTime() <= fEndTime) return updateHandler();
            eState = ETaskActionState::Finish;
            return;
        case ETaskActionState::Finish:
            if (eType != ETaskActionType::Loop) return Stop();
            eState = ETaskActionState::WaitForStart;
            fStartTime = RealTime() + fDelay;
            return;
        case ETaskActionState::None:
            return;
    }
}

// --- The preview

void XAnimationController::XWeaponTrailInfo::Describe(Description& d) {
    d.Field("m_TrailIndex", m_TrailIndex).Field("m_StartDelay", m_StartDelay).Field("m_StartOut", m_StartOut);
    d.Field("m_EndDelay", m_EndDelay).Field("m_EndOut", m_EndOut);
}
void XAnimationController::XAnimationItemSetting::Describe(Description& d) {
    d.Field("fDelay", fDelay).Field("fPLife", fPLife);
    d.Link("playPosition", playPosition, platform::Optional)
        .Link("particleObject", particleObject, platform::Optional);
}
void XAnimationController::XAnimationInfo::Describe(Description& d) {
    d.Field("m_Clip", m_Clip)
        .Field("m_Speed", m_Speed)
        .Field("m_TrailInfo", m_TrailInfo)
        .Field("m_Actions", m_Actions);
}
void XAnimationController::XTrailObjectInfo::Describe(Description& d) {
    d.Link("m_TrailTemplate", m_TrailTemplate, platform::Optional)
        .Link("m_TrailParent", m_TrailParent, platform::Optional);
}
void XAnimationController::Describe(Description& d) {
    d.Field("m_AnimClip", m_AnimClip)
        .Field("m_Trails", m_Trails)
        .Link("m_Animation", m_Animation, platform::Optional);
    d.Field("m_AnimIncrement", m_AnimIncrement);
}
void XAnimationController::OnStarted() {
    constexpr float SLOWEST = 0.001f, SHORTEST = 0.001f;
    if (!m_Animation) m_Animation = Object()->Get<platform::Animator>();
    // OnLateUpdate adds this increment until it has covered the frame; with zero its loop would
    // never end.
    m_AnimIncrement = std::max(m_AnimIncrement, SHORTEST);
    // The digit keys count the clips that remain after this. The list must keep its size from then
    // on, as m_CurAnimIdx and the waiting tasks refer into it.
    std::erase_if(m_AnimClip, [](const XAnimationInfo& clip) { return clip.m_Clip.empty(); });
    for (XAnimationInfo& clip : m_AnimClip) {
        // AddActions divides by the speed, so it must not be zero.
        clip.m_Speed = std::max(clip.m_Speed, SLOWEST);
        std::erase_if(clip.m_Actions,
                      [](const auto& action) { return !action.playPosition || !action.particleObject; });
    }
    m_LastPosition = Object()->Position();
    m_LastEulerAngles = Object()->Angles();
}

void XAnimationController::OnKey(const KeyEvent& event) {
    if (event.key != Key::Character) return;
    m_heldKeys[event.character] = event.isDown;
    // Repeats are left out, or a held digit would start its clip over and over. Key 1 gives index
    // 0 and key 6 index 5; SelectClip ignores an index beyond the list.
    if (!event.isDown || event.isRepeat || event.character < '1' || event.character > '6') return;
    SelectClip(static_cast<size_t>(event.character - '1'));
}
void XAnimationController::OnUpdate() {
    const platform::Quaternion turn = platform::Quaternion::FromAngles(Object()->Angles());
    const Vec3 forward = turn.Rotate({0, 0, 1}), right = turn.Rotate({1, 0, 0});
    const std::pair<char, Vec3> steps[] = {{'w', -forward}, {'s', forward}, {'a', right}, {'d', -right}};
    // The first held key in the order w, s, a, d wins: w together with d moves the object only
    // along w, at one unit a second.
    for (const auto& [key, way] : steps) {
        if (!m_heldKeys[key]) continue;
        Object()->SetPosition(Object()->Position() + way * platform::Time::Delta().Seconds());
        break;
    }
    UpdateTrails();
    for (XTaskAction& action : animationTaskAction)
        action.Update();
}

void XAnimationController::SelectClip(size_t index) {
    constexpr float FADE = 0.3f;
    if (index >= m_AnimClip.size()) return;
    XAnimationInfo& clip = m_AnimClip[index];
    ClearTrails();
    ClearActions();
    CrossfadeAnimation({clip.m_Clip, clip.m_Speed}, FADE);
    m_LastPosition = Object()->Position();
    m_LastEulerAngles = Object()->Angles();
    m_CurAnimIdx = index;
    if (!clip.m_TrailInfo.empty() && !m_Trails.empty()) PrepareTrails(clip);
    AddActions(clip);
}
void XAnimationController::ClearTrails() {
    m_bShowTrail = false;
    for (XTrailObjectInfo& trail : m_Trails) {
        trail.m_bVisible = false;
        if (!trail.m_WeaponTrail) continue;
        trail.m_WeaponTrail->ClearTrail();
        trail.m_WeaponTrail->Object()->SetActive(false);
    }
}
void XAnimationController::ClearActions() {
    // The tasks go together with the particle slots, since each task holds an index into them.
    animationTaskAction.clear();
    for (const Ref<SceneObject>& sparks : animationParticleObject) {
        if (sparks) sparks->DestroyNow();
    }
    animationParticleObject.clear();
}
void XAnimationController::AddActions(const XAnimationInfo& clip) {
    using enum XTaskAction::ETaskActionType;
    animationParticleObject.resize(clip.m_Actions.size());
    for (size_t i = 0; i < clip.m_Actions.size(); ++i) {
        const XAnimationItemSetting& action = clip.m_Actions[i];
        // The task keeps a reference to its action inside m_AnimClip and runs later, so that list
        // must not be changed while tasks are waiting.
        const auto spawn = [this, i, &action] {
            if (!action.particleObject || !action.playPosition) return;  // gone meanwhile
            SceneObject* const sparks =
                platform::Clone(action.particleObject.Get(), action.playPosition.Get());
            sparks->SetActive(true);
            animationParticleObject[i] = sparks;
        };
        const auto remove = [this, i] {
            if (animationParticleObject[i]) animationParticleObject[i]->DestroyNow();
        };
        // The times are those of the clip at normal speed: with fDelay 1, fPLife 2 and a speed of
        // 2, spawn comes after 0.5 s and remove after 1.5 s.
        animationTaskAction.emplace_back(Once, action.fDelay / clip.m_Speed, spawn);
        animationTaskAction.emplace_back(Once, (action.fDelay + action.fPLife) / clip.m_Speed, remove);
    }
    for (XTaskAction& action : animationTaskAction)
        action.Start();
}

void XAnimationController::PrepareTrails(XAnimationInfo& clip) {
    m_bShowTrail = true;
    for (XWeaponTrailInfo& window : clip.m_TrailInfo) {
        if (window.m_TrailIndex < 0 || window.m_TrailIndex >= static_cast<int>(m_Trails.size())) continue;
        XTrailObjectInfo& trail = m_Trails[static_cast<size_t>(window.m_TrailIndex)];
        // The trail is cloned when first needed and then kept; ClearTrails only switches it off,
        // so later clips use it again.
        if (!trail.m_WeaponTrail && trail.m_TrailTemplate && trail.m_TrailParent) {
            trail.m_WeaponTrail =
                platform::Clone(trail.m_TrailTemplate.Get(), trail.m_TrailParent.Get())->Get<XWeaponTrail>();
        }
        if (!trail.m_WeaponTrail) continue;
        trail.m_WeaponTrail->Object()->SetActive(true);
        window.m_BeginTime = RealTime();
    }
}
std::optional<float> XAnimationController::XWeaponTrailInfo::AlphaAt(float seconds) const {
    constexpr float NEAR = 0.001f;
    // The alpha rises from m_StartDelay to m_StartOut, stays at 1, and falls from m_EndDelay to
    // m_EndOut. With 0.2, 0.4, 0.8 and 1.0 for these, 0.3 gives 0.5, 0.6 gives 1 and 0.9 gives
    // 0.5, while 0.1 and 1.1 give no value and hide the trail.
    if (seconds < m_StartDelay - NEAR || seconds > m_EndOut + NEAR) return std::nullopt;
    const auto share = [](float at, float from, float to) { return (at - from) / (to - from); };
    if (seconds > m_EndOut) return 0.0f;
    if (seconds > m_EndDelay)
        return m_EndOut - m_EndDelay > NEAR ? 1 - share(seconds, m_EndDelay, m_EndOut) : 0;
    if (seconds > m_StartOut) return 1.0f;
    if (seconds <= m_StartDelay) return 0.0f;
    // A rise of a thousandth or less is a jump to full alpha, which keeps share from dividing by
    // zero.
    return m_StartOut - m_StartDelay > NEAR ? share(seconds, m_StartDelay, m_StartOut) : 1;
}
void XAnimationController::UpdateTrails() {
    if (!m_CurAnimIdx || !m_bShowTrail) return;
    const XAnimationInfo& clip = m_AnimClip[*m_CurAnimIdx];
    for (const XWeaponTrailInfo& window : clip.m_TrailInfo) {
        if (window.m_TrailIndex < 0 || window.m_TrailIndex >= static_cast<int>(m_Trails.size())) continue;
        XTrailObjectInfo& trail = m_Trails[static_cast<size_t>(window.m_TrailIndex)];
        // The windows are in clip time: at a speed of 2, a moment 0.3 s after the start is looked
        // up as 0.6.
        const std::optional<float> alpha = window.AlphaAt((RealTime() - window.m_BeginTime) * clip.m_Speed);
        trail.m_bVisible = trail.m_WeaponTrail && alpha;
        if (trail.m_bVisible) trail.m_WeaponTrail->SetTrailAlpha(*alpha);
    }
}

void XAnimationController::SetAnimationSampleRate(int perSecond) {
    m_AnimIncrement = 1 / static_cast<float>(std::max(perSecond, 1));
}
void XAnimationController::PlayAnimation(const ClipState& state) {
    m_FadingStates.clear();
    m_CurrentState = {state.name, state.speed, 1, 0};
    if (m_Animation) m_Animation->Play(state.name);
}
void XAnimationController::CrossfadeAnimation(const ClipState& state, float fadeTime) {
    // Both directions of the fade divide by this time.
    m_AnimationFadeTime = std::max(fadeTime, 0.001f);
    const auto fading = std::ranges::find(m_FadingStates, state.name, &ClipState::name);
    ClipState next{state.name, state.speed};
    if (fading != m_FadingStates.end()) {
        next = *fading;  // it comes back from where it is
        m_FadingStates.erase(fading);
    }
    // A name stands at most once, either as the current state or in the fading list. That is why a
    // clip picked again while it is current isn't added.
    if (m_CurrentState && m_CurrentState->name != state.name) m_FadingStates.push_back(*m_CurrentState);
    m_CurrentState = next;
    if (!m_Animation) return;
    m_Animation->SetSpeed(next.speed);
    m_Animation->CrossFade(next.name, m_AnimationFadeTime);
}
bool XAnimationController::FadeOutAnimation(ClipState& state, float step) const {
    // With a fade time of 0.3, a step of 0.15 takes away half of the full weight. The answer true
    // makes Fade remove the state.
    state.weight -= step / m_AnimationFadeTime;
    state.time += state.speed * step;
    return state.weight <= 0;
}
void XAnimationController::FadeInCurrentState(float step) {
    if (!m_CurrentState) return;
    m_CurrentState->weight = std::clamp(m_CurrentState->weight + step / m_AnimationFadeTime, 0.0f, 1.0f);
    m_CurrentState->time += m_CurrentState->speed * step;
}
void XAnimationController::Fade(float step) {
    std::erase_if(m_FadingStates, [&](ClipState& state) { return FadeOutAnimation(state, step); });
    FadeInCurrentState(step);
}

void XAnimationController::OnLateUpdate() {
    if (m_Trails.empty()) return;
    // The lower limit keeps the division by delta valid, and the upper one bounds the loop after a
    // long frame: with the smallest increment of 0.001 it takes some 66 steps.
    const float delta = std::clamp(platform::Time::Delta().Seconds(), 0.001f, 0.066f);
    const float now = platform::Time::Now().Seconds();
    const Vec3 place = Object()->Position(), angles = Object()->Angles();
    if (m_bShowTrail) {
        // The way between two frames in small steps, so that a quick blade leaves a round trail.
        while (m_TempT < delta) {
            // Steps of 0.005 in a frame of 0.016 go on to 0.020, so the last share is 1.25, a
            // little beyond the new place. The 0.004 left over is carried into the next frame,
            // which keeps the samples evenly spaced.
            m_TempT += m_AnimIncrement;
            const float share = m_TempT / delta;
            const auto turned = [&](float from, float to) {
                // The remainder picks the shorter way round: from 350 to 10 it is 20 and not -340,
                // so halfway is 360.
                return from + std::remainder(to - from, 360.0f) * share;
            };
            Object()->SetPosition(m_LastPosition + (place - m_LastPosition) * share);
            Object()->SetAngles({turned(m_LastEulerAngles.x, angles.x), turned(m_LastEulerAngles.y, angles.y),
                                 turned(m_LastEulerAngles.z, angles.z)});
            Fade(m_AnimIncrement);
            for (const XTrailObjectInfo& trail : m_Trails) {
                if (!trail.m_WeaponTrail) continue;
                if (trail.m_bVisible && trail.m_WeaponTrail->TrailTime() > 0) {
                    trail.m_WeaponTrail->Itterate(now - delta + m_TempT);
                } else {
                    trail.m_WeaponTrail->ClearTrail();
                }
            }
        }
        m_TempT -= delta;
        // The sampling moved the object itself, as the trails hang on it; here it gets back its
        // true place for this frame.
        Object()->SetPosition(place);
        Object()->SetAngles(angles);
    } else {
        Fade(delta);
        m_TempT = 0;
    }
    // Kept up while no trail shows as well, so that one switched on later starts from the last
    // frame and not from an old place.
    m_LastPosition = place;
    m_LastEulerAngles = angles;
    for (const XTrailObjectInfo& trail : m_Trails) {
        if (trail.m_WeaponTrail && trail.m_bVisible && trail.m_WeaponTrail->TrailTime() > 0) {
            trail.m_WeaponTrail->UpdateTrail(now, delta);
        }
    }
}

void RegisterClipEffects() {
    RegisterComponent<XAnimationPlayer>();
    RegisterComponent<XAnimationController>();
}

}  // namespace VelmorGames
