/*
 * Runs effects on a countdown in milliseconds while their scene objects load on the side. The
 * manager makes an effect from its table record, Init asks for the object, and Start sets the
 * clock going; OnUpdate counts down until Stop marks the effect, and the manager's next sweep
 * recycles it. The object may arrive before or after Start, so place and text are remembered and
 * applied on arrival. The manager needs its assets before it spawns anything, because Init copies
 * the pointer.
 */
#include "battle/actors/Effect.h"

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/BattleAssets.h"
#include "battle/effects/NumberEffects.h"
#include "config/ConfigManager.h"
#include "platform/motion/Clips.h"
#include "platform/object/SceneObject.h"
#include "platform/ui/TrailRenderer.h"

namespace VelmorGames {

Effect::Effect(const Template::EffectTemplate& effect, uint32_t id)
    : m_effectTemplate(&effect), m_indentity(id) {}
Effect::~Effect() {
    // The load callback holds `this`, so it must be called off before the members go. An object
    // can only have come through m_assets, which is therefore not null below.
    m_loading.End();
    if (SceneObject* const object = m_effectObject.Get()) m_assets->Release(object);
}

bool Effect::Init(IBattleAssets* assets) {
    m_assets = assets;
    m_duration = m_effectTemplate->Duration;
    LoadObject();
    return true;
}
void Effect::Shutdown() {
    FreeObject();
    m_master = nullptr;
}

void Effect::BindActor(Actor* actor) {
    m_master = actor;
    OnBindMaster(actor);
}
// The master is cleared before the hook runs, so GetMaster gives null inside OnUnbindMaster.
// Without a living master the hook is left out.
void Effect::UnbindMaster() {
    Actor* const actor = m_master.Get();
    m_master = nullptr;
    if (actor) OnUnbindMaster();
}

// Resets duration and delay to the table's time and 0, so values set with SetDuration or SetDelay
// must come after it.
void Effect::Start() {
    m_duration = m_effectTemplate->Duration;
    m_delay = 0;
    m_state = EffectState::Working;
    SetActive(true);
}
void Effect::Restart() {
    LoadObject();
    Start();
}
// Only hides and marks. OnDeactivate isn't called here but later, through OnRecycle.
void Effect::Stop() {
    if (SceneObject* const object = m_effectObject.Get()) object->SetActive(false);
    m_state = EffectState::Recycling;
}
void Effect::OnUpdate(int /*time*/, int delta) {
    if (m_state != EffectState::Working) return;
    if (m_delay > 0) {
        m_delay -= delta;
        if (m_delay < 1) SetActive(true);
    }
    m_duration -= delta;
    if (m_duration <= 0) Stop();
}
void Effect::OnRecycle() {
    m_state = EffectState::Pending;
    UnbindMaster();
    // Forgets the place set by hand, so that an object loaded later isn't put there.
    m_isDirty = false;
    SetActive(false);
    FreeObject();
}

std::string_view Effect::GetBindNode() const {
    return m_bindNode.empty() ? std::string_view(m_effectTemplate->BindNode) : m_bindNode;
}
void Effect::SetActive(bool isActive) {
    if (SceneObject* const object = m_effectObject.Get()) object->SetActive(isActive);
    if (isActive) {
        OnActivate();
    } else {
        OnDeactivate();
    }
}

// False means that no load was begun, for want of assets or a path; true doesn't promise that an
// object will come.
bool Effect::LoadObject() {
    FreeObject();
    if (!m_assets || m_effectTemplate->AssetPath.empty()) return false;
    m_loading = m_assets->Instantiate(m_effectTemplate->AssetPath, nullptr, [this](SceneObject* object) {
        if (!object) return;  // it runs its time without one
        FreeObject();
        m_effectObject = object;
        // Hidden until OnObjectLoaded has put it in its place and knows whether the effect is
        // running.
        object->SetActive(false);
        OnObjectLoaded();
    });
    return true;
}
void Effect::FreeObject() {
    m_loading.End();
    SceneObject* const object = m_effectObject.Get();
    m_effectObject = nullptr;
    if (object) m_assets->Release(object);
}
// The order matters: the actor's appearance goes first, then a place set by hand overrides it,
// then trails are cleared, and only then is the object shown. If the effect has stopped meanwhile,
// it stays hidden. After an earlier Start, OnActivate runs here a second time.
void Effect::OnObjectLoaded() {
    if (m_master && m_master->GetActorAppearance()) m_master->GetActorAppearance()->OnEffectLoaded(*this);
    if (m_isDirty) {
        m_effectObject->SetPosition(m_postion);
        m_effectObject->SetAngles(m_rotation);
    }
    // The way to its place isn't its own.
    for (auto* trail : m_effectObject->InChildren<platform::TrailRenderer>(true))
        trail->Clear();
    if (IsWorking()) SetActive(true);
    onObjectLoaded.Raise(*this);
}

void Effect::SetPosition(const Vec3& position) {
    m_postion = position;
    m_isDirty = true;
    if (SceneObject* const object = m_effectObject.Get()) object->SetPosition(position);
}
void Effect::SetRotation(const Vec3& rotation) {
    m_rotation = rotation;
    m_isDirty = true;
    if (SceneObject* const object = m_effectObject.Get()) object->SetAngles(rotation);
}
// Divides out the actor's world scale: an object of size 1 on a body scaled by 2 gets 0.5. It
// works from the current scale, so a second call divides again. An axis of length 0 leaves
// everything as it is.
void Effect::ResetScale() {
    SceneObject* const object = m_effectObject.Get();
    const SceneObject* const body = m_master ? m_master->GetActorObject() : nullptr;
    if (!object || !body) return;
    const Vec3 own = object->LocalScale();
    const Affine& world = body->World();
    const float x = world.m_x.Length(), y = world.m_y.Length(), z = world.m_z.Length();
    if (x > 0 && y > 0 && z > 0) object->SetLocalScale({own.x / x, own.y / y, own.z / z});
}

void EffectAnimation::OnObjectLoaded() {
    Effect::OnObjectLoaded();
    ShowText();
}
void EffectAnimation::SetText(std::string text) {
    // Kept, because the object may not be there yet; OnObjectLoaded shows it then.
    m_text = std::move(text);
    ShowText();
}
void EffectAnimation::ShowText() const {
    if (m_text.empty() || !GetEffectObject()) return;
    if (auto* prompt = GetEffectObject()->FirstInChildren<NumberPrompt>(true)) prompt->SetText(m_text);
}
void EffectAnimation::Play() {
    Start();
    if (!GetEffectObject()) return;
    if (auto* clips = GetEffectObject()->FirstInChildren<platform::ClipPlayer>(true)) clips->Play();
}

ClassRegistry<Effect, const Template::EffectTemplate&, uint32_t>& EffectClasses() {
    static ClassRegistry<Effect, const Template::EffectTemplate&, uint32_t> s_classes("effect");
    return s_classes;
}

// Even an unknown id uses up a number. The caller owns the result and must update it or give it to
// ManageEffect.
std::unique_ptr<Effect> EffectManager::SpawnEffect(int cid) {
    const uint32_t id = ++m_nUniqueIdAdd;
    const Template::EffectTemplate* const record = ConfigManager::Instance().FindEffectTemplate(cid);
    if (!record) return nullptr;
    std::unique_ptr<Effect> effect = EffectClasses().Create(record->Script, *record, id);
    if (effect) effect->Init(m_assets);
    return effect;
}
// The manager keeps ownership: the pointer is good only until the effect is swept in OnUpdate or
// dropped by Reset.
Effect* EffectManager::AppendEffect(const Vec3& pos, const Vec3& rot, int cid, bool paussable) {
    std::unique_ptr<Effect> effect = SpawnEffect(cid);
    if (!effect) return nullptr;
    effect->SetCanPause(paussable);
    effect->SetPosition(pos);
    effect->SetRotation(rot);
    effect->Start();
    Effect* const shown = effect.get();
    ManageEffect(std::move(effect));
    return shown;
}
void EffectManager::ManageEffect(std::unique_ptr<Effect> effect) {
    if (effect) m_ManagedList.push_back(std::move(effect));
}
void EffectManager::RecycleEffect(std::unique_ptr<Effect> effect) {
    if (effect) effect->OnRecycle();
}
void EffectManager::OnUpdate(int time, int delta) {
    // By index and with the size read anew, since an effect's update may append others and move
    // the list's storage.
    for (size_t i = 0; i < m_ManagedList.size(); ++i)
        m_ManagedList[i]->OnUpdate(time, delta);
    std::erase_if(m_ManagedList, [](std::unique_ptr<Effect>& effect) {
        if (!effect->IsRecycled()) return false;
        RecycleEffect(std::move(effect));
        return true;
    });
}
// They are only marked here and leave the list in the next OnUpdate.
void EffectManager::StopEffect(int cid) {
    for (const auto& effect : m_ManagedList) {
        if (effect->GetConfigId() == cid && !effect->IsRecycled()) effect->Stop();
    }
}
bool EffectManager::PreloadEffect(int configId) {
    const Template::EffectTemplate* const record = ConfigManager::Instance().FindEffectTemplate(configId);
    if (record && m_assets) m_assets->Preload(record->AssetPath);
    return record != nullptr;
}
// Destroys the effects without OnRecycle; their destructors give the objects back. Numbering
// begins at 1 again.
void EffectManager::Reset() {
    m_ManagedList.clear();
    m_nUniqueIdAdd = 0;
}

}  // namespace VelmorGames
