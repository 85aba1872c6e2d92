/*
 * Small behaviours that scene objects carry: beams stretched towards a point, parts shown after a
 * delay, swapped materials, held or shifted places and turns, particle tuning, weapon trails and
 * outlines. They share no state with each other. Several take their settings through Describe,
 * note a starting value when created, started or enabled, and then work from it on each update, so
 * what was noted at the start decides the later result. Trails and outlines change no object; they
 * add ribbons or an outline to the world being drawn. The last function registers the components.
 */
#include "battle/effects/SmallEffects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "framework/RegisterFramework.h"
#include "framework/services/DebugLogger.h"
#include "platform/graphics/Camera.h"
#include "platform/math/Quaternion.h"
#include "platform/template/Description.h"

namespace VelmorGames {

using platform::Quaternion;

// --- Beams

void NcChainLightning::Describe(Description& d) {
    d.Field("m_TargetPos", m_TargetPos);
}
// Turns the object towards m_TargetPos and stretches it along z to reach it: a target 5 units away
// gives the local scale (1, 1, 5). Nothing is done while both ends stay where they were.
void NcChainLightning::UpdateBillboard() {
    const Vec3 start = Object()->Position();
    if (start == m_OldStartPos && m_TargetPos == m_OldEndPos) return;
    const Vec3 way = m_TargetPos - start;
    const std::optional<Vec3> angles = AnglesFor(way);
    // The old ends are stored only after this check, so a call that finds no angles is tried again
    // next time even if neither end has moved.
    if (!angles) return;
    m_OldStartPos = start;
    m_OldEndPos = m_TargetPos;
    Object()->SetAngles(*angles);
    Object()->SetLocalScale({1, 1, way.Length()});
}
// Takes the camera's up direction as the up of the look, so the beam's roll follows the camera.
// The quarter turn comes first in the product's own frame, about z, the axis of the beam, so it
// changes the roll but not where the beam points.
std::optional<Vec3> NcChainLightning::AnglesFor(const Vec3& direction) const {
    const platform::Camera* const camera = platform::Camera::Main();
    if (!camera) return std::nullopt;
    const Vec3 up = Quaternion::FromAngles(camera->Object()->Angles()).Rotate({0, 1, 0});
    return (Quaternion::Look(direction, up) * Quaternion::AboutAxis({0, 0, 1}, -90)).Angles();
}
// Needs no camera, so unlike the base it has angles to give even when there is no main one.
std::optional<Vec3> NcChainLightning2::AnglesFor(const Vec3& direction) const {
    return Quaternion::Look(direction).Angles();
}

// --- Parts that come later

void XNcDelayActive::Describe(Description& d) {
    d.Link("m_TargetObect", m_TargetObect, platform::Optional)
        .Field("m_bDelayTargetChilden", m_bDelayTargetChilden)
        .Field("m_fDelayTime", m_fDelayTime)
        .Field("m_fAliveTime", m_fAliveTime)
        .Field("m_bLoop", m_bLoop)
        .Field("m_LoopCount", m_LoopCount);
}
// Restarts the wait on activation. With no delay the target is left as it is until the next Move.
void XNcDelayActive::OnEnabled() {
    MovingComponent::OnEnabled();
    // Switching its own object on can enable this component again from within SetTargetActive;
    // without this check the clock would start over and the part would be hidden once more.
    if (m_isSwitching) return;
    StartTime();
    m_movesWhileInactive = !m_TargetObect;  // it may have to bring back its own object
    m_time = 0;
    m_isIdle = false;
    if (m_fDelayTime > 0) SetTargetActive(false);
}
void XNcDelayActive::SetTargetActive(bool isActive) {
    SceneObject* const target = m_TargetObect ? m_TargetObect.Get() : Object();
    // A list of its own, so the loop does not depend on the children's list staying unchanged
    // while parts are switched.
    const std::vector<SceneObject*> parts = m_bDelayTargetChilden ? target->Children() : std::vector{target};
    m_isSwitching = true;
    for (SceneObject* const part : parts)
        part->SetActive(isActive);
    m_isSwitching = false;
}
// With m_bDelayTargetChilden the first child answers for all of them, since they are switched
// together. No children counts as inactive.
bool XNcDelayActive::IsTargetActive() const {
    const SceneObject* const target = m_TargetObect ? m_TargetObect.Get() : Object();
    if (!m_bDelayTargetChilden) return target->IsActiveSelf();
    return !target->Children().empty() && target->Children().front()->IsActiveSelf();
}
// One clock covers waiting and showing. With a delay of 1 and an alive time of 2, the target is
// off before 1 second, on from 1 through 3, and switched off at the first step after 3.
void XNcDelayActive::Move(TimeSpan delta) {
    if (m_isIdle) return;
    m_time += delta.Seconds();
    const float shown = m_time - m_fDelayTime;
    if (shown < 0) return;
    if (shown <= m_fAliveTime) {
        if (!IsTargetActive()) SetTargetActive(true);
        return;
    }
    if (IsTargetActive()) SetTargetActive(false);
    // m_LoopCount counts whole passes, the first included: from an m_CurLoopCount of 0, a count of
    // 3 restarts twice. Each restart waits through the delay again. Ended is raised only after the
    // last pass.
    if (m_bLoop && m_CurLoopCount + 1 < m_LoopCount) {
        m_time = 0;
        ++m_CurLoopCount;
        return;
    }
    m_isIdle = true;
    Ended.Raise();
}

// 1 while waiting or showing, 0 once the passes are over, -1 while the component is inactive or
// disabled.
int XNcDelayActive::GetAnimationState() const {
    if (!IsActiveAndEnabled()) return -1;
    return m_isIdle ? 0 : 1;
}

// --- Materials

void XChangeMaterial::Describe(Description& d) {
    d.Link("m_Render", m_Render, platform::Optional).Field("m_MaterialList", m_looks);
}
void XChangeMaterial::OnCreated() {
    // An empty list in the template leaves the materials to be given through SetMaterialList.
    if (m_looks.empty()) return;
    std::vector<std::shared_ptr<platform::Material>> materials;
    for (const MaterialLook& look : m_looks)
        materials.push_back(look.Make());
    SetMaterialList(std::move(materials));
}

// Replaces the whole list. One with fewer than two entries is kept all the same, with a warning,
// as there is nothing to change to.
void XChangeMaterial::SetMaterialList(std::vector<std::shared_ptr<platform::Material>> materials) {
    m_MaterialList = std::move(materials);
    if (m_MaterialList.size() < 2) DebugLogger("XChangeMaterial").WarningFormat("Change Material can't use!");
}
// Finds the slot to change by the name of the material shown so far, not by its position on the
// renderer. The first match is replaced and the other slots keep their materials. An index out of
// range, or the current one, is ignored.
void XChangeMaterial::ChangeMaterial(int index) {
    auto* const renderer = m_Render ? m_Render.Get() : Object()->Get<platform::MeshRenderer>();
    if (!renderer || index == m_CurIdx || index < 0 || static_cast<size_t>(index) >= m_MaterialList.size())
        return;
    // The exchange stores the new index and hands back the old one, which names the material to
    // look for.
    const auto current = m_MaterialList[static_cast<size_t>(std::exchange(m_CurIdx, index))];
    const auto next = m_MaterialList[static_cast<size_t>(index)];
    if (!current || !next) return;
    std::vector<std::shared_ptr<platform::Material>> materials = renderer->Materials();
    const auto found = std::ranges::find_if(materials, [&](const auto& material) {
        return IsFindMaterialName(current->Name(), material->Name());
    });
    if (found == materials.end()) return;
    *found = next;
    renderer->SetMaterials(std::move(materials));
}

void XChangeRenderQueue::OnStarted() {
    for (auto* const renderer : Object()->InChildren<platform::MeshRenderer>(true)) {
        // The queue is set on copies, so other renderers that share these materials keep their
        // order.
        std::vector<std::shared_ptr<platform::Material>> own;
        for (const auto& material : renderer->Materials())
            own.push_back(material->Copy());
        for (const auto& material : own)
            material->SetRenderQueue(m_RenderQueue);
        renderer->SetMaterials(std::move(own));
    }
    for (auto* const sparks : Object()->InChildren<platform::ParticleSystem>(true)) {
        sparks->OwnMaterial().SetRenderQueue(m_RenderQueue);
    }
}

// --- Places and turns

void XGameObjectDirMove::Describe(Description& d) {
    d.Field("m_SourceObjList", m_SourceObjList)
        .Link("m_TargetObj", m_TargetObj, platform::Optional)
        .Field("m_fMoveLength", m_fMoveLength)
        .Field("m_bCamera", m_bCamera);
}
void XGameObjectDirMove::OnStarted() {
    const platform::Camera* const camera = platform::Camera::Main();
    if (!m_TargetObj && m_bCamera && camera) m_TargetObj = camera->Object();
    if (!m_TargetObj) return;
    m_TargetPos = m_TargetObj->Position();
    for (const auto& source : m_SourceObjList) {
        // A missing source still gets an entry, because Place reads the three lists by the same
        // index.
        m_SourcePosList.push_back(source ? source->Position() : Vec3{});
        m_SourceScaleList.push_back(source ? source->LocalScale() : Vec3{1, 1, 1});
    }
    Place();
}
// Shifts of the target of up to 0.1 from where it stood at the start cause no new placing.
void XGameObjectDirMove::OnUpdate() {
    constexpr float NEAR = 0.1f;
    if (m_TargetObj && (m_TargetObj->Position() - m_TargetPos).Length() > NEAR) Place();
}
// Works from the places and scales noted at the start, not the current ones, so repeated calls do
// not add up.
void XGameObjectDirMove::Place() {
    for (size_t i = 0; i < m_SourceObjList.size(); ++i) {
        const Vec3 way = m_TargetObj->Position() - m_SourcePosList[i];
        const Vec3 direction = way.Normalised();
        if (!m_SourceObjList[i] || direction == Vec3{}) continue;  // it is there
        const float distance = way.Length();
        m_SourceObjList[i]->SetPosition(m_SourcePosList[i] + direction * m_fMoveLength);
        // Keeps the size as seen from the target. A source 10 away that is moved 4 closer stands
        // at 6 and gets (10 - 4) / 10 = 0.6 of its scale.
        if (m_bCamera)
            m_SourceObjList[i]->SetLocalScale(m_SourceScaleList[i] * ((distance - m_fMoveLength) / distance));
    }
}

void XNoRotationObject::Describe(Description& d) {
    d.Link("m_Target", m_Target, platform::Optional)
        .Field("m_EulerAngles", m_EulerAngles)
        .Field("m_bSet", m_bSet);
}
void XNoRotationObject::OnEnabled() {
    // Without m_bSet, the angles are taken anew at each activation.
    m_held = m_bSet ? m_EulerAngles : Target()->Angles();
}
void XNoRotationObject::OnUpdate() {
    // Set in world angles on every update, which undoes whatever turn a parent has passed on since
    // the last one.
    Target()->SetAngles(m_held);
}

std::span<const EnumName<XParticleRotation::XROTATE_TYPE>> EnumNames(XParticleRotation::XROTATE_TYPE) {
    using enum XParticleRotation::XROTATE_TYPE;
    // Static because the returned span only points at the table and must stay valid after the
    // call.
    static constexpr EnumName<XParticleRotation::XROTATE_TYPE> NAMES[] = {
        {X_ROTATE, "X_ROTATE"}, {Y_ROTATE, "Y_ROTATE"}, {Z_ROTATE, "Z_ROTATE"}};
    return NAMES;
}
void XParticleRotation::OnUpdate() {
    auto* const sparks = Object()->Get<platform::ParticleSystem>();
    if (!sparks) return;
    const Vec3 angles = Object()->Angles();
    // The look is read, changed and set as a whole, so its other settings are kept.
    platform::SparkLook look = sparks->Look();
    look.m_startAngle = m_Type == XROTATE_TYPE::X_ROTATE   ? angles.x
                        : m_Type == XROTATE_TYPE::Y_ROTATE ? angles.y
                                                           : angles.z;
    sparks->SetLook(look);
}

void ParticleScale::Describe(Description& d) {
    d.Field("m_Scale", m_Scale)
        .Field("m_bUseOjectScale", m_bUseOjectScale)
        .Field("m_bScaleOnAwake", m_bScaleOnAwake);
}
void ParticleScale::OnCreated() {
    // The object's own x scale takes the place of the template's m_Scale.
    if (m_bUseOjectScale) m_Scale = Object()->LocalScale().x;
    if (m_bScaleOnAwake) DoScale(m_Scale);
}
// The scale is absolute, while the particle settings hold the result of the previous one, so only
// the ratio is applied. Going from 2 to 3 multiplies sizes and speeds by 1.5.
void ParticleScale::DoScale(float scale) {
    // Nothing could be made larger again.
    if (scale <= 0 || std::abs(scale - m_CurScale) < 1e-5f) return;
    const float change = scale / std::exchange(m_CurScale, scale);
    for (auto* const sparks : Object()->InChildren<platform::ParticleSystem>(true)) {
        platform::SparkLook look = sparks->Look();
        look.m_startSize *= change;
        look.m_speed *= change;
        sparks->SetLook(look);
    }
}

void SimulateSpeed::OnStarted() {
    for (auto* const sparks : Object()->InChildren<platform::ParticleSystem>(false))
        _mParticles.emplace_back(sparks);
    // The first system's speed becomes the pace of all of them.
    if (!_mParticles.empty()) _fSimulationSpeed = _mParticles.front()->Speed();
}
void SimulateSpeed::OnUpdate() {
    const float scale = platform::Time::Scale();
    // While time stands still there is no pace to keep.
    if (scale <= 0 || scale == _fPrevTimeScale) return;
    _fPrevTimeScale = scale;
    for (const auto& sparks : _mParticles) {
        // Dividing cancels the time scale: a speed of 1 at half time is set to 2, so the sparks
        // keep their real pace.
        if (sparks) sparks->SetSpeed(_fSimulationSpeed / scale);
    }
}

void Autorotate::Describe(Description& d) {
    d.Field("rotationSpeed", rotationSpeed).Field("localSpace", localSpace);
}
void Autorotate::OnUpdate() {
    // The speed is per second, so the turn of one update is scaled by the time it took.
    const Quaternion turn = Quaternion::FromAngles(rotationSpeed * platform::Time::Delta().Seconds());
    if (localSpace) {
        Object()->SetLocalAngles((Quaternion::FromAngles(Object()->LocalAngles()) * turn).Angles());
    } else {
        Object()->SetAngles((Quaternion::FromAngles(Object()->Angles()) * turn).Angles());
    }
}

// --- Trails

void XWeaponTrail::Describe(Description& d) {
    d.Field("height", height)
        .Field("time", time)
        .Field("alwaysUp", alwaysUp)
        .Field("minDistance", minDistance);
    d.Field("timeTransitionSpeed", timeTransitionSpeed).Field("desiredTime", desiredTime);
    d.Field("startColor", startColor).Field("endColor", endColor);
}
// Keeps the sections newest first; the other trail methods rely on that order. A new one is added
// only once the object has moved more than minDistance from the newest.
void XWeaponTrail::Itterate(float now) {
    const Vec3 position = Object()->Position();
    if (!sections.empty() && (sections.front().point - position).Length() <= minDistance) return;
    // Subtracting the position leaves a direction, and normalising below removes the object's
    // scale from it.
    const Vec3 up = alwaysUp ? Vec3{0, 1, 0} : Object()->ToWorld({0, 1, 0}) - position;
    sections.insert(sections.begin(), {position, up.Normalised(), now});
}
// Drops sections older than time from the back, where the oldest are, then moves time towards
// desiredTime without passing it. With fewer than two sections there is no ribbon and time stays
// put.
void XWeaponTrail::UpdateTrail(float now, float delta) {
    m_now = now;
    while (!sections.empty() && now > sections.back().time + time)
        sections.pop_back();
    if (sections.size() < 2) return;
    const float step = timeTransitionSpeed * delta;
    time = time > desiredTime ? std::max(desiredTime, time - step) : std::min(desiredTime, time + step);
}
void XWeaponTrail::StartTrail(float timeToTweenTo, float fadeInTime) {
    desiredTime = timeToTweenTo;
    // The speed that covers the difference in fadeInTime: from 0.2 to 0.8 in 0.3 seconds is 2 per
    // second.
    if (time != desiredTime && fadeInTime > 0)
        timeTransitionSpeed = std::abs(desiredTime - time) / fadeInTime;
    if (time <= 0) time = 0.01f;
}
void XWeaponTrail::SetTime(float trailTime, float timeToTweenTo, float tweenSpeed) {
    time = trailTime;
    desiredTime = timeToTweenTo;
    timeTransitionSpeed = tweenSpeed;
    if (time <= 0) ClearTrail();
}
void XWeaponTrail::FadeOut(float fadeTime) {
    desiredTime = 0;
    if (time > 0 && fadeTime > 0) timeTransitionSpeed = time / fadeTime;
}
// Moves the birth of each section later, so that time added to the clock, such as 2 seconds of
// standstill, does not age the trail.
void XWeaponTrail::UpdateTrailBeginTime(float added) {
    for (XTronTrailSection& section : sections)
        section.time += added;
}
// Fades from startColor to endColor by age: with a time of 0.5, a section 0.25 old is halfway. The
// argument must be an element of sections itself, not a copy, as the newest is recognised by its
// address and always has age 0.
Colour XWeaponTrail::ColourOf(const XTronTrailSection& section) const {
    const float age =
        time > 0 && &section != &sections.front() ? std::clamp((m_now - section.time) / time, 0.0f, 1.0f) : 0;
    const auto mix = [&](float from, float to, float tint) {
        return (from + (to - from) * age) * tint * m_TrailAlpha;
    };
    return {mix(startColor.r, endColor.r, m_tint.r), mix(startColor.g, endColor.g, m_tint.g),
            mix(startColor.b, endColor.b, m_tint.b), mix(startColor.a, endColor.a, m_tint.a)};
}
void XWeaponTrail::AddTo(platform::World& world) const {
    // Each ribbon joins two neighbours, so n sections give n - 1 ribbons, and adjoining ones meet
    // in the same colour.
    for (size_t i = 1; i < sections.size(); ++i) {
        const XTronTrailSection &newer = sections[i - 1], &older = sections[i];
        world.ribbons.push_back({newer.point + newer.upDir * (height / 2),
                                 older.point + older.upDir * (height / 2), height / 2, ColourOf(newer),
                                 ColourOf(older)});
    }
}

// --- Outlines

std::vector<float> GaussianKernel::Calculate(float sigma, int size) {
    std::vector<float> kernel;
    for (int i = 0; i < size; ++i) {
        const auto away = static_cast<float>(i - size / 2);
        kernel.push_back(std::exp(-away * away / (2 * sigma * sigma)) /
                         (sigma * std::sqrt(2 * std::numbers::pi_v<float>)));
    }
    return kernel;
}

void OutlineEffect::Describe(Description& d) {
    d.Field("cullingMask", cullingMask).Field("outlineColor", outlineColor);
    d.Field("outlineWidth", outlineWidth).Field("iterations", iterations);
}
void OutlineEffect::AddTo(platform::World& world) const {
    // The chosen objects are drawn into a world apart, seen by the same camera, and only their
    // solids are taken over for the outline.
    platform::World chosen;
    chosen.camera = world.camera;
    for (const platform::Drawable* drawable : All()) {
        // Outline effects are left out, or this one would call its own AddTo without end.
        const bool isSeen = !dynamic_cast<const OutlineEffect*>(drawable) && drawable->IsActiveAndEnabled() &&
                            !drawable->Object()->IsInUi();
        // One bit of the mask per layer: layer 3 is chosen when the bit worth 8 is set.
        if (isSeen && cullingMask >> drawable->Object()->Layer() & 1) drawable->AddTo(chosen);
    }
    if (chosen.solids.empty()) return;
    // At least 1, so sigma stays above 0. A width of 2 with 3 iterations reaches 6, which gives
    // sigma 3 and 13 weights, 6 on either side of the middle.
    const int reach = std::max(1, outlineWidth * iterations);
    // The world holds a single outline, so an effect that adds its own later replaces this one.
    world.outline = {std::move(chosen.solids), outlineColor,
                     GaussianKernel::Calculate(static_cast<float>(reach) / 2, 2 * reach + 1)};
}

void RegisterSmallEffects() {
    RegisterComponent<NcChainLightning>();
    RegisterComponent<NcChainLightning2>();
    RegisterComponent<XNcDelayActive>();
    RegisterComponent<XChangeMaterial>();
    RegisterComponent<XChangeRenderQueue>();
    RegisterComponent<XGameObjectDirMove>();
    RegisterComponent<XNoRotationObject>();
    RegisterComponent<XParticleRotation>();
    RegisterComponent<OutlineEffect>();
    RegisterComponent<ParticleScale>();
    RegisterComponent<SimulateSpeed>();
    RegisterComponent<Autorotate>();
    RegisterComponent<XWeaponTrail>();
}

}  // namespace VelmorGames
