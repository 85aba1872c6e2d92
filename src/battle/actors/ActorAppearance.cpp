/*
 * Shows an actor on screen: moves its model, drives the animator, flashes on hits, carries the
 * effects bound to its body and asks the assets for rising numbers. Model, shadow and effect
 * objects can come late, so calls first store their state or do nothing without a model, and
 * OnObjectLoaded catches up on place, attack speed and effects. Effects live in m_effectList from
 * binding until UpdateAllEffects finds them recycled, or until they are unbound or all recycled
 * together. The render order offset in m_addedRenderQuene is shared by the model and its effects,
 * so binding adds it and unbinding takes it off again.
 */
#include "battle/actors/ActorAppearance.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/IBattlePlayer.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorProxy.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "framework/util/GameObjectX.h"
#include "framework/util/Pictures.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/Clips.h"
#include "platform/object/SceneObject.h"
#include "platform/time/Time.h"

namespace VelmorGames {

namespace {
// Both colours are white and differ only in alpha, so a fading flash changes nothing but the
// strength of the mask.
constexpr Colour AT_REST{1, 1, 1, 0};
constexpr Colour STRUCK{1, 1, 1, 1};
constexpr std::string_view MASK = "_MaskColor";

// Traps have no case of their own here: they are told by their class name and share layer 18 with
// heroes. Whatever else falls through stays on layer 0.
int LayerOf(const Actor& actor) {
    switch (actor.GetActorType()) {
        case ActorType::Creep:
            return 21;
        case ActorType::Barrier:
            return 19;
        case ActorType::Hero:
            return 18;
        case ActorType::Model:
            return 24;
        default:
            return actor.ClassName() == "Trap" ? 18 : 0;
    }
}

struct TriggerName {
    AnimationType m_type;
    std::string_view m_name;
};
// Idle01 fires "Idle_Trigger", without the number, so the trigger can't be built from the name of
// the type. A type without a row plays nothing.
constexpr TriggerName TRIGGERS[] = {
    {AnimationType::Idle01, "Idle_Trigger"},         {AnimationType::Attack, "Attack_Trigger"},
    {AnimationType::Attack_A, "Attack_A_Trigger"},   {AnimationType::Attack_B, "Attack_B_Trigger"},
    {AnimationType::Skill01, "Skill01_Trigger"},     {AnimationType::Skill01_A, "Skill01_A_Trigger"},
    {AnimationType::Skill01_B, "Skill01_B_Trigger"}, {AnimationType::Skill01_C, "Skill01_C_Trigger"},
    {AnimationType::Skill02, "Skill02_Trigger"},     {AnimationType::Skill03, "Skill03_Trigger"},
    {AnimationType::Skill04, "Skill04_Trigger"},     {AnimationType::Skill05, "Skill05_Trigger"},
    {AnimationType::Skill06, "Skill06_Trigger"},     {AnimationType::Skill07, "Skill07_Trigger"},
    {AnimationType::Skill08, "Skill08_Trigger"},     {AnimationType::Show, "Show_Trigger"},
    {AnimationType::ShowIdle, "ShowIdle_Trigger"},
};
// Looks at the parents only, so an object isn't below itself. With a null `top` the walk ends at
// the root and the answer is false.
bool IsBelow(const SceneObject& object, const SceneObject* top) {
    const SceneObject* above = object.Parent();
    while (above && above != top)
        above = above->Parent();
    return above != nullptr;
}
}  // namespace

ActorAppearance::ActorAppearance(Actor* master) : ActorComponent(master) {}
ActorAppearance::~ActorAppearance() = default;

void ActorAppearance::Reset() {
    ActorComponent::Reset();
    ResetAllAnimatorParameters();
}
// The load is ended before the shadow is given back, so that its callback doesn't set
// m_transShadow again afterwards.
void ActorAppearance::OnRecycle() {
    RecycleAllEffects();
    m_shadowLoad.End();
    if (SceneObject* const shadow = m_transShadow.Get()) m_master->GetAssets()->Release(shadow);
    m_transShadow = nullptr;
}

void ActorAppearance::OnUpdate(int time, int delta) {
    UpdateAllEffects(time, delta);
    if (m_flashingTime > 0) {
        // Stops at 0, so the last step of a flash sets exactly AT_REST. With 200 ms left and a
        // delta of 50, 150 remain and the share is 0.75.
        m_flashingTime = std::max(0, m_flashingTime - delta);
        const float share = static_cast<float>(m_flashingTime) / HIGHLIGHT_FLASH_TIME;
        SetHighlight(Colour::Lerp(AT_REST, STRUCK, share));
    }
    if (m_postLoaded) {
        // Cleared before the call, so that a model loaded during OnPostLoaded gets its own call in
        // the next frame.
        m_postLoaded = false;
        OnPostLoaded();
    }
}

void ActorAppearance::UpdateAllEffects(int time, int delta) {
    // By index, with the size read anew each time: an update may bind further effects and make the
    // vector move its storage. Those added are updated in this same pass.
    for (size_t i = 0; i < m_effectList.size(); ++i)
        m_effectList[i]->OnUpdate(time, delta);
    for (size_t i = 0; i < m_effectList.size();) {
        if (!m_effectList[i]->IsRecycled()) {
            ++i;
            continue;
        }
        // Taken out of the list before it is unbound and recycled, so nothing called from there
        // finds it in the list. The index stays, since the next effect has moved into its place.
        const std::unique_ptr<Effect> ended = std::move(m_effectList[i]);
        m_effectList.erase(m_effectList.begin() + static_cast<std::ptrdiff_t>(i));
        InternalUnbindEffect(*ended);
        ended->OnRecycle();
    }
}

// Place and rotation are read from the actor's numbers, not from what was set here before. A null
// object skips the model's part, but OnPostLoaded still follows in the next frame.
void ActorAppearance::OnObjectLoaded(SceneObject* object) {
    m_actorObject = object;
    if (object) {
        object->SetLayerDeep(LayerOf(*m_master));
        object->GetOrAdd<ActorProxy>()->Bind(m_master);
    }
    if (ActorProperty* const numbers = m_master->GetActorProperty()) {
        SetPosition(numbers->GetPosition());
        SetRotation(numbers->GetRotation());
    }
    if (object) {
        m_animator = object->FirstInChildren<platform::Animator>(true);
        // Animator values set before there was an animator are lost, so the speed has to be sent
        // again.
        OnAttackSpeedChanged(m_master->GetActorProperty()->GetFinalProperty(PropertyType::AttackSpeed));
        // A flash is this actor's alone: its materials are no longer those of its kind.
        for (auto* renderer : object->InChildren<platform::MeshRenderer>(true)) {
            auto materials = renderer->Materials();
            for (auto& material : materials)
                material = material->Copy();
            renderer->SetMaterials(std::move(materials));
        }
    }
    // Effects bound before the model came have no parent yet; now they are hung on the body.
    for (const auto& effect : m_effectList)
        InternalBindEffect(*effect);
    m_postLoaded = true;
}

// Moves by delta / duration and stays within 0 to 1. From 0.5 with a delta of 50 and a duration of
// 200 it gives 0.75 when taken, 0.25 when left. `duration` must be above 0.
float ActorAppearance::Approach(float share, bool isTaken, int delta, int duration) {
    const float step = static_cast<float>(delta) / static_cast<float>(duration);
    return std::clamp(isTaken ? share + step : share - step, 0.0f, 1.0f);
}

// m_position keeps the actor's own place, without m_aside; only the object is shifted. GetPosition
// therefore doesn't tell where the model is drawn.
void ActorAppearance::SetPosition(const Vec3& position) {
    m_position = position;
    if (SceneObject* const object = m_actorObject.Get()) object->SetPosition(position + m_aside);
}
void ActorAppearance::SetRotation(float x, float y, float z) {
    m_rotation = {x, y, z};
    if (SceneObject* const object = m_actorObject.Get()) object->SetAngles(m_rotation);
}

// Like the other three setters, this drops the value when there is no animator.
void ActorAppearance::SetFloat(std::string_view name, float value) {
    if (m_animator) m_animator->SetFloat(name, value);
}
void ActorAppearance::SetInteger(std::string_view name, int value) {
    if (m_animator) m_animator->SetInt(name, value);
}
void ActorAppearance::SetTrigger(std::string_view name) {
    if (m_animator) m_animator->Trigger(name);
}
void ActorAppearance::SetBool(std::string_view name, bool value) {
    if (m_animator) m_animator->SetBool(name, value);
}
void ActorAppearance::PlayAnimation(AnimationType type) {
    for (const TriggerName& row : TRIGGERS) {
        if (row.m_type == type) return SetTrigger(row.m_name);
    }
}
// A bool, not a trigger: it holds until ResetAllAnimatorParameters or OnMasterRevived clears it.
void ActorAppearance::PlayDeathAnimation() {
    SetBool("IsDeath", true);
}
void ActorAppearance::ResetAllAnimatorParameters() {
    SetBool("IsDeath", false);
    SetFloat("MoveSpeed", 0);
    PlayAnimation(AnimationType::Idle01);
}
// The speed comes in thousandths: 1500 plays at 1.5.
void ActorAppearance::OnAttackSpeedChanged(int speed) {
    SetFloat("Attack_Speed", static_cast<float>(speed) * 0.001f);
}
// Without a model it returns at once, and the callback isn't called; don't let the flow of the
// battle hang on it alone.
void ActorAppearance::PlayBornAnimation(std::function<void()> callback) {
    SceneObject* const object = m_actorObject.Get();
    if (!object) return;
    object->GetOrAdd<ActorProxy>()->PlayForwardBirthAnimation(std::move(callback));
    m_master->GetAssets()->PlaySound("", "Play_audio_ui_heroenter");
}

// Writes straight into the renderers' materials. This colours one actor only because
// OnObjectLoaded has given the model its own copies.
void ActorAppearance::SetHighlight(const Colour& colour) {
    SceneObject* const object = m_actorObject.Get();
    if (!object) return;
    for (auto* renderer : object->InChildren<platform::MeshRenderer>(true)) {
        for (const auto& material : renderer->Materials())
            material->SetColour(MASK, colour);
    }
}
void ActorAppearance::ResetHighlight() {
    // Without this the next OnUpdate would go on fading and overwrite the colour.
    m_flashingTime = 0;
    SetHighlight(AT_REST);
}
// `add` is the whole offset from the model's own order, not a further step. Going from 100 to 30
// passes on -70, and asking for 30 again does nothing. Without a model the old offset is kept.
void ActorAppearance::ChangeRenderQuene(int add) {
    if (add == m_addedRenderQuene) return;
    ResetHighlight();
    if (!m_actorObject) return;
    Utility::ChangeRenderQuene(m_actorObject.Get(), add - m_addedRenderQuene);
    m_addedRenderQuene = add;
}

// The result is shared with the renderer, so the caller can go on changing the values of the added
// material.
std::shared_ptr<platform::Material> ActorAppearance::AddShader(platform::MeshRenderer* renderer,
                                                               std::string_view name) {
    constexpr int AFTER_THE_MODEL = 2451;  // render queue
    const platform::Shader* const shader = platform::Shader::Find(name);
    if (!renderer || !shader) return nullptr;
    const auto added = std::make_shared<platform::Material>(shader);
    added->SetRenderQueue(AFTER_THE_MODEL);
    auto materials = renderer->Materials();
    materials.push_back(added);
    renderer->SetMaterials(std::move(materials));
    return added;
}
// Goes by the shader's name and removes every material that uses it, including one of the model's
// own.
void ActorAppearance::RemoveShader(platform::MeshRenderer* renderer, std::string_view name) {
    if (!renderer) return;
    auto materials = renderer->Materials();
    std::erase_if(materials, [=](const auto& material) {
        return material->GetShader() && material->GetShader()->Name() == name;
    });
    renderer->SetMaterials(std::move(materials));
}

uint32_t ActorAppearance::BindEffect(int cid) {
    EffectManager* const effects = m_master->GetEffectManager();
    std::unique_ptr<Effect> effect = effects ? effects->SpawnEffect(cid) : nullptr;
    if (!effect) return 0;
    // Read before the move, after which `effect` is null.
    const uint32_t id = effect->GetUniqueId();
    BindEffect(std::move(effect));
    return id;
}
// Only a null pointer gives false. The effect enters the list before it is bound, because
// OnEffectLoaded accepts only effects it finds there.
bool ActorAppearance::BindEffect(std::unique_ptr<Effect> effect) {
    if (!effect) return false;
    InternalBindEffect(*m_effectList.emplace_back(std::move(effect)));
    return true;
}
// Can run several times for one effect: when it is bound, when its object loads and when the model
// loads. An empty or unknown node name means the body itself, at its origin; under a found node
// the local position is kept.
void ActorAppearance::InternalBindEffect(Effect& effect) {
    effect.BindActor(m_master);
    SceneObject* const object = effect.GetEffectObject();
    SceneObject* const body = m_actorObject.Get();
    if (!object || !body) return;  // it is placed once both are there
    SceneObject* const node = effect.GetBindNode().empty() ? nullptr : body->FindDeep(effect.GetBindNode());
    // Its sparks are drawn in the actor's order, also when that was changed.
    if (!IsBelow(*object, body)) Utility::ChangeRenderQuene(object, m_addedRenderQuene);
    object->SetParent(node ? node : body, Keep::Local);
    if (!node) object->SetLocalPosition({});
    object->SetLayerDeep(EFFECT_LAYER);
}
void ActorAppearance::InternalUnbindEffect(Effect& effect) {
    effect.UnbindMaster();
    SceneObject* const object = effect.GetEffectObject();
    if (!object) return;
    // Also before the parent changes, since afterwards IsBelow would be false and the offset would
    // stay on the object.
    if (IsBelow(*object, m_actorObject.Get())) Utility::ChangeRenderQuene(object, -m_addedRenderQuene);
    object->SetParent(nullptr);
}
// Ownership goes to the caller. The effect is neither stopped nor recycled here.
std::unique_ptr<Effect> ActorAppearance::UnbindEffect(Effect& effect) {
    const auto it = std::find_if(m_effectList.begin(), m_effectList.end(),
                                 [&](const auto& bound) { return bound.get() == &effect; });
    if (it == m_effectList.end()) return nullptr;
    std::unique_ptr<Effect> unbound = std::move(*it);
    m_effectList.erase(it);
    InternalUnbindEffect(*unbound);
    return unbound;
}
// Stopping doesn't remove it: the effect stays in the list until UpdateAllEffects sees it
// recycled.
bool ActorAppearance::StopEffect(uint32_t uid) {
    for (const auto& effect : m_effectList) {
        if (effect->GetUniqueId() != uid) continue;
        effect->Stop();
        return true;
    }
    return false;
}
// Stops all effects of this number, not just the first.
bool ActorAppearance::StopEffectByConfigId(int cid) {
    bool hasStopped = false;
    for (const auto& effect : m_effectList) {
        if (effect->GetConfigId() != cid) continue;
        effect->Stop();
        hasStopped = true;
    }
    return hasStopped;
}
void ActorAppearance::StartAllEffects() {
    for (const auto& effect : m_effectList)
        effect->Start();
}
// The first bound one of this number. The list still owns it, so the pointer mustn't be kept
// across an update.
Effect* ActorAppearance::GetEffect(int cid) const {
    for (const auto& effect : m_effectList) {
        if (effect->GetConfigId() == cid) return effect.get();
    }
    return nullptr;
}
void ActorAppearance::RecycleAllEffects() {
    // The list is emptied first, so that calls coming back from Stop or OnRecycle can't disturb
    // this loop. The effects are destroyed when the function ends.
    const std::vector<std::unique_ptr<Effect>> effects = std::move(m_effectList);
    m_effectList.clear();
    for (const auto& effect : effects) {
        effect->Stop();
        InternalUnbindEffect(*effect);
        effect->OnRecycle();
    }
}
void ActorAppearance::OnEffectLoaded(Effect& effect) {
    // Compares addresses: an effect that has been unbound meanwhile must not be hung on this body
    // again.
    const bool isHere = std::any_of(m_effectList.begin(), m_effectList.end(),
                                    [&](const auto& bound) { return bound.get() == &effect; });
    if (isHere) InternalBindEffect(effect);
}

// Values below 1 are never shown, not even with `prompt`. Without `prompt` numbers appear only in
// PVPNormal, and a missing player counts as another mode.
bool ActorAppearance::ShowsNumber(float value, bool prompt) const {
    if (value < 1 || !m_master->GetAssets()) return false;
    const IBattlePlayer* const player = m_master->GetPlayer();
    return prompt || (player && player->BattleMode() == BattleMode::PVPNormal);
}
// Each hit starts the flash anew at full strength, also when no number is shown. The number takes
// the current waiting time first, and only then is the next one set.
void ActorAppearance::OnMasterHurted(Actor* source, Damage& damage) {
    m_flashingTime = HIGHLIGHT_FLASH_TIME;
    SetHighlight(STRUCK);
    if (!ShowsNumber(damage.Value, damage.Prompt)) return;
    m_master->GetAssets()->ShowDamage(*m_master, source, damage, GetNextPromtTime(PromptType::NormalHurt));
    SetPromptWait(PromptType::NormalHurt);
}
void ActorAppearance::OnMasterHealed(Actor* source, Heal& heal) {
    if (!ShowsNumber(heal.FinalValue(), heal.Prompt)) return;
    m_master->GetAssets()->ShowHeal(*m_master, source, heal, GetNextPromtTime(PromptType::NormalHeal));
    SetPromptWait(PromptType::NormalHeal);
}
// Doesn't pass through ShowsNumber or the waiting times, so neither the mode nor earlier numbers
// hold it back.
void ActorAppearance::OnMasterGainEP(int count) {
    if (m_master->GetAssets()) m_master->GetAssets()->ShowEnergy(*m_master, count);
}
// Hides only the shadow; the death animation is started by PlayDeathAnimation.
void ActorAppearance::OnMasterDied(Actor* /*killer*/) {
    SetFootEffectEnable(false);
}
void ActorAppearance::OnMasterRevived() {
    SetBool("IsDeath", false);  // else nobody would see it again
    SetFootEffectEnable(true);
}
void ActorAppearance::OnMasterPutDown() {
    RecycleAllEffects();
    PlayAnimation(AnimationType::Idle01);
}
float ActorAppearance::GetNextPromtTime(PromptType type) const {
    // The enum's value is the index, so a new kind needs a further element in m_promptWaitSpan,
    // starting at -1.
    return m_promptWaitSpan[static_cast<size_t>(type)];
}
void ActorAppearance::SetPromptWait(PromptType type) {
    float& wait = m_promptWaitSpan[static_cast<size_t>(type)];
    // Numbers of one kind queue up on the real clock. One at 10.0 s shows at once and sets 10.4;
    // one at 10.1 gets 10.4 and sets 10.8; one at 12.0 gets 10.8, already past, and sets 12.4.
    wait = std::max(wait, Time::Real().Seconds()) + PROMPT_INTERVAL;
}

void ActorAppearance::AddShadow() {
    SceneObject* const object = m_actorObject.Get();
    if (!object) return;
    // An earlier load is ended first, so that two callbacks don't compete for m_transShadow.
    m_shadowLoad.End();
    m_shadowLoad = m_master->GetAssets()->Instantiate(ACTOR_SHADOW, object, [this](SceneObject* shadow) {
        m_transShadow = shadow;
        if (!shadow) return;
        const IActorLayer* const layered = m_master->GetLayered();
        // Kinds without layers count as not flying. For a flying actor the shadow lies one unit
        // lower relative to the model.
        const bool flies = layered && layered->GetActorLayer() == ActorLayer::Midair;
        // Has to come before the position is set, which it would otherwise undo.
        shadow->ResetLocal();
        shadow->SetLocalPosition({0, flies ? -0.98f : 0.02f, 0});
        shadow->SetLayerDeep(EFFECT_LAYER);
    });
}
void ActorAppearance::SetFootEffectEnable(bool value) {
    GameObjectX::SetVisibility(m_transShadow.Get(), value);
}

}  // namespace VelmorGames
