/*
 * Ties the components of one battle actor together and carries a hit, a heal, a death or a change
 * of numbers to those that must hear of it. Most calls go to a component if the actor has it and
 * otherwise give a neutral answer, so an actor may have only some of them. Hurt and Heal are the
 * main paths: they let subscribers change the numbers, apply them to the properties, then tell
 * components, the other actor and event listeners in a fixed order. For its life cycle the actor
 * walks one list of components, which is filled during initialisation and emptied in Shutdown.
 * Start works once until Reset.
 */
#include "battle/actors/Actor.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorHud.h"
#include "battle/actors/ActorItem.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/ActorReport.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/WalkNode.h"
#include "battle/level/Spawner.h"
#include "config/ConfigManager.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {

namespace {
constexpr float BELOW_THE_FIELD = -2000;  // where those stand who have arrived
// Health is compared as a float, so a remainder smaller than this counts as none.
constexpr float NO_HEALTH = 1e-7f;
}  // namespace

// Only the address is kept, so the template has to outlive the actor.
Actor::Actor(const Template::HeroTemplate& actorTemplate) : m_actorTemplate(&actorTemplate) {}
Actor::~Actor() = default;

// PostInit runs only when all the basic components are ready. A failure stops the chain at once,
// and the components after it are not created.
bool Actor::Init() {
    const bool isWhole = Initialize();
    if (isWhole) PostInit();
    return isWhole;
}
bool Actor::Initialize() {
    return InitProperty() && InitAppearance() && InitBehavior();
}
void Actor::PostInit() {
    if (m_actorProperty) m_actorProperty->PostInit();
}

// m_components owns the component whatever happens, while m_actorComponents decides who gets
// Start, updates, Reset and Shutdown. With Always the component is listed before its Init and
// stays listed if that fails. With IfInitialised a failed one is still owned but left out of those
// calls.
bool Actor::PutComponent(std::unique_ptr<ActorComponent> component, Listed listed) {
    ActorComponent* const added = component.get();
    m_components.push_back(std::move(component));
    if (listed == Listed::Always) m_actorComponents.push_back(added);
    const bool isReady = added->Init();
    if (listed == Listed::IfInitialised && isReady) m_actorComponents.push_back(added);
    return isReady;
}
bool Actor::InitProperty() {
    return Put(m_actorProperty, std::make_unique<ActorProperty>(this), Listed::Always);
}
bool Actor::InitAppearance() {
    return Put(m_actorAppearance, std::make_unique<ActorAppearance>(this), Listed::Always);
}
bool Actor::InitBehavior() {
    return Put(m_actorBehavior, std::make_unique<ActorBehavior>(this), Listed::IfInitialised);
}
bool Actor::InitAbility() {
    return Put(m_actorAbility, std::make_unique<ActorAbility>(this), Listed::IfInitialised);
}
bool Actor::InitItem() {
    return Put(m_actorItem, std::make_unique<ActorItem>(this), Listed::Always);
}
bool Actor::InitFetter() {
    return Put(m_actorFetter, std::make_unique<ActorFetter>(this), Listed::Always);
}
bool Actor::InitStatus() {
    return Put(m_actorStatus, std::make_unique<ActorStatus>(this), Listed::IfInitialised);
}
bool Actor::InitZone() {
    return Put(m_actorZone, std::make_unique<ActorZone>(this), Listed::Always);
}
bool Actor::InitVision() {
    return Put(m_actorVision, std::make_unique<ActorVision>(this), Listed::IfInitialised);
}
bool Actor::InitHud() {
    // Only where somebody shows one.
    std::unique_ptr<ActorHud> hud = GetAssets() ? GetAssets()->MakeHud(*this) : nullptr;
    // Having no HUD counts as success, so an actor can be set up where nothing is displayed.
    return !hud || Put(m_actorHud, std::move(hud), Listed::Always);
}
bool Actor::InitAtb() {
    return Put(m_actorAtb, std::make_unique<ActorAtb>(this), Listed::Always);
}
bool Actor::InitCollision() {
    return Put(m_actorCollision, std::make_unique<ActorCollision>(this), Listed::Always);
}
bool Actor::InitReport() {
    // As with the HUD, a battle without a report is no failure; m_actorReport is then checked
    // before each use.
    if (!m_actorMgr || !m_actorMgr->GetReport()) return true;
    return Put(m_actorReport, std::make_unique<ActorReport>(this), Listed::Always);
}

// --- Who it is

ActorRace Actor::GetActorRace() const {
    return m_actorProperty ? m_actorProperty->GetActorRace() : ActorRace::Unknown;
}
void Actor::SetActorRace(ActorRace race) {
    if (m_actorProperty) m_actorProperty->SetActorRace(race);
}
std::string_view Actor::GetAka() const {
    return m_actorTemplate->Aka;
}
// Turns the element number into a single bit, so that it can be tested against a mask: element 3
// gives 8 and element 0 gives 1. Without properties the result is 0, which matches no mask. The
// remainder keeps the shift below 32, beyond which it would be undefined.
int Actor::GetActorElemental() const {
    return m_actorProperty
               ? static_cast<int>(1u << (static_cast<unsigned>(m_actorProperty->GetElemental()) % 32))
               : 0;
}
int Actor::GetActorProfession() const {
    return m_actorProperty ? m_actorProperty->GetProfession() : 0;
}
bool Actor::IsInCombat() const {
    return m_actorProperty && m_actorProperty->IsInCombat();
}
// An actor without properties counts as dead, so callers that skip the dead skip it too.
bool Actor::IsActorDied() const {
    return !m_actorProperty || m_actorProperty->IsActorDied();
}
bool Actor::IsBlockable() const {
    return m_actorProperty && m_actorProperty->IsBlockable();
}
Int2 Actor::GetZonePosition() const {
    return m_actorZone ? m_actorZone->GetZonePos() : Int2{-1, -1};
}
// Null actors and actors without properties are nobody's enemy. Without that check a missing race
// would read as Unknown and differ from every real one.
bool Actor::CheckEnemy(const Actor* a, const Actor* b) {
    return a && b && a->m_actorProperty && b->m_actorProperty && a->GetActorRace() != b->GetActorRace();
}

// The lookups from here on go through the manager and give null, or height 0, for an actor that
// has none. Their callers have to check.
ZoneManager* Actor::GetZoneManager() const {
    return m_actorMgr ? m_actorMgr->GetZoneManager() : nullptr;
}
URandom* Actor::GetRandom() const {
    return m_actorMgr ? m_actorMgr->GetRandom() : nullptr;
}
IBattlePlayer* Actor::GetPlayer() const {
    return m_actorMgr ? m_actorMgr->GetPlayer() : nullptr;
}
EffectManager* Actor::GetEffectManager() const {
    return m_actorMgr ? m_actorMgr->GetEffectManager() : nullptr;
}
IBattleAssets* Actor::GetAssets() const {
    return m_actorMgr ? m_actorMgr->GetAssets() : nullptr;
}
float Actor::SampleHeight(const Vec3& position) const {
    return m_actorMgr ? m_actorMgr->SampleHeight(position) : 0;
}

// --- Place

Vec3 Actor::GetPosition() const {
    return m_actorProperty ? m_actorProperty->GetPosition() : Vec3{};
}
// Changes the stored position and tells the listeners, but does not move the model. SyncPosition
// or SyncAppearance must follow where the model should stand there at once. The value is stored
// first, so a listener that asks GetPosition gets the new place.
void Actor::SetPosition(float x, float y, float z) {
    if (!m_actorProperty) return;
    m_actorProperty->SetPosition(x, y, z);
    OnPositionChanged(x, y, z);
}
void Actor::SetRotation(float x, float y, float z) {
    if (!m_actorProperty) return;
    m_actorProperty->SetRotation(x, y, z);
    OnRotationChanged(x, y, z);
}
void Actor::OnPositionChanged(float x, float y, float z) {
    onActorPositionChanged.Raise(x, y, z);
    if (m_actorReport) m_actorReport->OnPositionChanged(x, y, z);
}
void Actor::OnRotationChanged(float x, float y, float z) {
    if (m_actorReport) m_actorReport->OnRotationChanged(x, y, z);
}
void Actor::SyncAppearance() {
    SyncPosition();
    SyncRotation();
}
void Actor::SyncPosition() {
    if (m_actorAppearance && m_actorProperty) m_actorAppearance->SetPosition(m_actorProperty->GetPosition());
}
void Actor::SyncRotation() {
    if (m_actorAppearance && m_actorProperty) m_actorAppearance->SetRotation(m_actorProperty->GetRotation());
}
// Looked up by the template's asset path and not from the loaded model, so the measures are
// available before loading and do not change when LoadObject is given another path.
const ModelMeasures& Actor::GetMeasures() const {
    return MeasuresOf(m_actorTemplate->AssetPath);
}
float Actor::GetCapsuleRadius() const {
    return GetMeasures().m_capsuleRadius;
}
float Actor::GetCapsuleHeight() const {
    return GetMeasures().m_capsuleHeight;
}
// The aim point is added without being turned by the actor's rotation: position (3, 0, 2) and aim
// point (0, 1.5, 0) give (3, 1.5, 2).
Vec3 Actor::GetTrackPoint() const {
    return GetPosition() + GetMeasures().m_aimPoint;
}

// --- The model

void Actor::RestoreAvatar() {
    // Goes back to the template's own model, whatever path was loaded last.
    FreeObject();
    LoadObject(m_actorTemplate->AssetPath);
}
void Actor::LoadObject(std::string_view path) {
    if (!GetAssets() || path.empty()) return;
    // The callback may run after the caller's text is gone, so it captures this copy and not the
    // view.
    const std::string address(path);
    // The earlier request is ended before its handle is overwritten, so two loads do not compete
    // for the same actor.
    m_objectLoad.End();
    m_objectLoad = GetAssets()->Instantiate(address, nullptr, [this, address](SceneObject* object) {
        // The old model stays in place until the new one has arrived. It is let go before the null
        // check, so a failed load leaves the actor without a model.
        LetGoObject();
        if (!object) {
            m_logger.ErrorFormat("Load error, {0}", address);
            return;
        }
        m_actorObject = object;
        OnObjectLoaded(object);
    });
}
// Ends a pending load first, since its callback holds a pointer to this actor. OnObjectFree runs
// while the model still exists, and only then is it released.
void Actor::FreeObject() {
    m_objectLoad.End();
    if (SceneObject* const object = m_actorObject.Get()) {
        OnObjectFree(object);
        LetGoObject();
    }
}
void Actor::LetGoObject() {
    SceneObject* const object = m_actorObject.Get();
    // Cleared before Release, so code that runs during the release no longer finds the model here.
    m_actorObject = nullptr;
    if (object && GetAssets()) GetAssets()->Release(object);
}
// Stores the object without telling anybody, while BindObject also tells the properties and the
// zone. An object given either way is later released by FreeObject like a loaded one.
bool Actor::SetObject(SceneObject* object) {
    m_actorObject = object;
    return true;
}
bool Actor::BindObject(SceneObject* object) {
    m_actorObject = object;
    if (object) OnObjectBind(object);
    return true;
}
void Actor::OnObjectBind(SceneObject* object) {
    if (m_actorProperty) m_actorProperty->OnObjectBind(object);
    if (m_actorZone) m_actorZone->OnObjectBind(object);
}
void Actor::OnObjectLoaded(SceneObject* object) {
    if (m_actorAbility) m_actorAbility->OnObjectLoaded(object);
    if (m_actorAppearance) m_actorAppearance->OnObjectLoaded(object);
    if (m_actorBehavior) m_actorBehavior->OnObjectLoaded(object);
    if (m_actorHud) m_actorHud->OnObjectLoaded(object);
    if (m_actorAtb) m_actorAtb->OnObjectLoaded(object);
}

// --- Life. Components may be told while one of them ends the actor: the list itself only changes in Shutdown.

bool Actor::Start() {
    // A second Start is refused until Reset has cleared the flag, so components are not started
    // twice in one life.
    if (m_started) return false;
    for (ActorComponent* component : m_actorComponents)
        component->Start();
    m_started = true;
    return true;
}
void Actor::OnUpdate(int time, int delta) {
    for (ActorComponent* component : m_actorComponents)
        component->OnUpdate(time, delta);
}
void Actor::OnFixedUpdate(int time, int delta) {
    for (ActorComponent* component : m_actorComponents)
        component->OnFixedUpdate(time, delta);
}
// Prepares the actor for another life: Start is allowed again and the modifiers are gone, so they
// have to be added and applied anew.
void Actor::Reset() {
    m_messageBroker.Reset();
    for (ActorComponent* component : m_actorComponents)
        component->Reset();
    m_recycled = m_started = m_recycling = false;
    m_modifiers.clear();
}
// Each component is stopped and recycled before the next one is touched. The broker is disposed
// last, so it is still there for whatever the components do with it while stopping. Recycle below
// does none of this itself but hands the actor to the manager.
void Actor::OnRecycle() {
    for (ActorComponent* component : m_actorComponents) {
        component->Stop();
        component->OnRecycle();
    }
    m_messageBroker.Dispose();
    m_recycled = true;
}
// The model goes first, while the components are still listed. Clearing the list destroys none of
// them: m_components still owns them, so pointers such as m_actorProperty stay valid until the
// actor itself is deleted.
void Actor::Shutdown() {
    FreeObject();
    for (ActorComponent* component : m_actorComponents)
        component->Shutdown();
    m_actorComponents.clear();
    MarkDestroyed();
}
void Actor::Recycle() {
    if (m_actorMgr) m_actorMgr->RecycleActor(this);
}

void Actor::OnPlayReady() {
    if (m_actorAppearance) m_actorAppearance->OnPlayReady();
    if (m_actorBehavior) m_actorBehavior->OnPlayReady();
}
void Actor::OnRecvCmd(const ActorCommandPtr& cmd) {
    if (m_actorBehavior) m_actorBehavior->OnRecvCmd(cmd);
    if (m_actorReport) m_actorReport->OnRecvCmd(cmd);
}
void Actor::OnActorArrived() {
    SetPosition(0, BELOW_THE_FIELD, 0);
    // SetPosition alone would leave the model standing on the field.
    SyncPosition();
}
void Actor::OnActorKill(Actor* dead) {
    ActorKillEvent event;
    event.Dead = dead;
    FireEvent(event);
}
// The killer hears of the death first, then the dead actor's components, then the spawner, and
// last those who listen for ActorDiedEvent, who therefore find the components already informed.
// The killer may be null. The components have an order of their own here, with the behaviour last,
// and not the order in which they were initialised.
void Actor::OnActorDied(Actor* killer) {
    if (killer) killer->OnActorKill(this);
    ActorComponent* const told[] = {m_actorAppearance, m_actorProperty, m_actorHud,
                                    m_actorAtb,        m_actorAbility,  m_actorItem,
                                    m_actorStatus,     m_actorZone,     m_actorBehavior};
    for (ActorComponent* component : told) {
        if (component) component->OnMasterDied(killer);
    }
    if (m_actorSpawner) m_actorSpawner->OnActorDied(this, killer);
    ActorDiedEvent event;
    event.Killer = killer;
    FireEvent(event);
}
// Uses a shorter list than death does, with the abilities first and the model last; the event
// again follows the components.
void Actor::OnActorRevived() {
    ActorComponent* const told[] = {m_actorAbility, m_actorStatus, m_actorVision, m_actorZone,
                                    m_actorAppearance};
    for (ActorComponent* component : told) {
        if (component) component->OnMasterRevived();
    }
    ActorRevivedEvent event;
    FireEvent(event);
}
// Starts only the behaviour's part of dying. Hurt sets the died mark and tells the others.
void Actor::StartDying(bool playAni) {
    if (m_actorBehavior) m_actorBehavior->StartDying(playAni);
}
void Actor::StartReviving() {
    // Set before the behaviour starts, so the actor is already unassailable when the revival
    // begins.
    if (m_actorProperty) m_actorProperty->SetAssailable(false);
    if (m_actorBehavior) m_actorBehavior->StartReviving();
}
// Abilities and behaviour switch to combat before the event goes out, so its listeners meet them
// in the new state. OnLeaveCombat keeps the same order.
void Actor::OnEnterCombat() {
    if (m_actorAbility) m_actorAbility->OnEnterCombat();
    if (m_actorBehavior) m_actorBehavior->OnEnterCombat();
    ActorEnterCombatEvent event;
    FireEvent(event);
}
void Actor::OnLeaveCombat() {
    if (m_actorAbility) m_actorAbility->OnLeaveCombat();
    if (m_actorBehavior) m_actorBehavior->OnLeaveCombat();
    ActorLeaveCombatEvent event;
    FireEvent(event);
}
void Actor::OnGroupPutOn(Actor* actor) {
    if (m_actorAbility) m_actorAbility->OnGroupPutOn(actor);
}
void Actor::OnGroupPutOff(Actor* actor) {
    if (m_actorAbility) m_actorAbility->OnGroupPutOff(actor);
}
// Two pairs of similar names differ in who hears them: the ActorEnterVision and ActorLeaveVision
// calls reach the abilities, while OnEnterVision and OnLeaveVision reach the behaviour.
void Actor::OnActorEnterVision(Actor* actor) {
    if (m_actorAbility) m_actorAbility->OnActorEnterVision(actor);
}
void Actor::OnActorLeaveVision(Actor* actor) {
    if (m_actorAbility) m_actorAbility->OnActorLeaveVision(actor);
}
void Actor::OnEnterVision(Actor* target) {
    if (m_actorBehavior) m_actorBehavior->OnEnterVision(target);
}
void Actor::OnLeaveVision(Actor* target) {
    if (m_actorBehavior) m_actorBehavior->OnLeaveVision(target);
}

// --- Changes of its numbers

void Actor::OnPropertyMaxHpChanged(int before, int after) {
    ActorPropertyMaxHpChangedEvent event;
    event.PreValue = before;
    event.CurValue = after;
    FireEvent(event);
}
void Actor::OnPropertyHpChanged(int before, int after, int maxHp) {
    ActorPropertyHpChangedEvent event;
    event.PreValue = before;
    event.CurValue = after;
    event.MaxHp = maxHp;
    FireEvent(event);
}
void Actor::OnPropertyEPChanged(int newEP, int maxEP) {
    if (m_actorReport) m_actorReport->OnPropertyChanged(PropertyType::EP, static_cast<float>(newEP));
    ActorPropertyEpChangedEvent event;
    event.CurValue = newEP;
    event.MaxEP = maxEP;
    FireEvent(event);
}
// A walk under way is given the new speed at once, and a walk node that is not working is left
// alone. With a rate of 2, speed 150 becomes 300 for the walk, while the report gets the plain
// 150.
void Actor::OnPropertyMoveSpeedChanged(int speed) {
    const auto* global = ConfigManager::Global();
    WalkNode* const walk = m_actorBehavior ? m_actorBehavior->GetWalkNode() : nullptr;
    if (walk && global && walk->IsWorking()) {
        walk->SetMoveSpeed(static_cast<float>(global->MoveSpeedRate) * static_cast<float>(speed));
    }
    if (m_actorReport) m_actorReport->OnPropertyChanged(PropertyType::Speed, static_cast<float>(speed));
}
void Actor::OnPropertyAttackSpeedChanged(int speed) {
    if (m_actorAppearance) m_actorAppearance->OnAttackSpeedChanged(speed);
    if (m_actorReport) m_actorReport->OnPropertyChanged(PropertyType::AttackSpeed, static_cast<float>(speed));
}
void Actor::OnPropertyBlockedChanged(int count) {
    if (m_actorHud) m_actorHud->SetBlockCount(count);
}
void Actor::OnPropertyCombatStatusChanged(bool value) {
    if (m_actorReport) m_actorReport->OnPropertyCombatStatusChanged(value);
}
void Actor::OnChangeCost(int modifyCost) {
    ActorChangeCostEvent event;
    event.ModifyCost = modifyCost;
    FireEvent(event);
}
void Actor::OnAttack(uint64_t targetId) {
    if (m_actorReport) m_actorReport->OnMasterAttack(targetId);
}
void Actor::OnAbility(AbilityIndex index, uint64_t targetId) {
    if (m_actorReport) m_actorReport->OnMasterAbility(index, targetId);
}

// --- Modifiers

void Actor::AddModifiers(const std::vector<PropertyModifier>& modifiers) {
    m_modifiers.insert(m_modifiers.end(), modifiers.begin(), modifiers.end());
}
// Goes through the whole list from the start, including entries that an earlier call already
// applied, so it belongs once after the last AddModifiers.
void Actor::ApplyModifiers() {
    for (const PropertyModifier& m : m_modifiers)
        ApplyBasePropertyModifier(m.PropertyType, m.ModifyType, m.Value);
}
void Actor::ApplyBasePropertyModifier(PropertyType type, int modifyType, int value) {
    if (!m_actorProperty) return;
    if (type == PropertyType::EP) {
        // EP ignores the kind of modifier and is set outright: a value of 5 gives 5000.
        m_actorProperty->SetFinalEP(static_cast<float>(value) * 1000);
        return;
    }
    switch (modifyType) {
        case PropertyModifier::FIX:
            m_actorProperty->ChangeBaseValue(type, value);
            break;
        case PropertyModifier::SCALE:
            m_actorProperty->ChangeBaseFactor(type, static_cast<float>(value) * SHARE);
            break;
        case PropertyModifier::ADD:
            m_actorProperty->ChangeBaseExtra(type, value);
            break;
        default:
            break;
    }
    // Maximum health follows health with the same kind and value, so ADD 200 on Hp also goes to
    // MaxHp as ADD 200. The recursion ends after one step because MaxHp is not Hp.
    if (type == PropertyType::Hp) ApplyBasePropertyModifier(PropertyType::MaxHp, modifyType, value);
}
// Works on the final values and knows only SCALE and ADD; FIX changes nothing here except for EP,
// which is set as in the base version.
void Actor::ApplyFinalPropertyModifier(PropertyType type, int modifyType, int value) {
    if (!m_actorProperty) return;
    if (type == PropertyType::EP) {
        m_actorProperty->SetFinalEP(static_cast<float>(value) * 1000);
        return;
    }
    if (modifyType == PropertyModifier::SCALE) {
        m_actorProperty->ChangeFinalFactor(type, static_cast<float>(value) * SHARE);
    } else if (modifyType == PropertyModifier::ADD) {
        m_actorProperty->ChangeFinalExtra(type, value);
    }
    if (type == PropertyType::Hp) ApplyFinalPropertyModifier(PropertyType::MaxHp, modifyType, value);
}
// The first modifier of this type in the list decides. One that was added later does not change
// the answer.
bool Actor::PropertyIsFixed(PropertyType type) const {
    const auto it = std::find_if(m_modifiers.begin(), m_modifiers.end(),
                                 [=](const PropertyModifier& m) { return m.PropertyType == type; });
    return it != m_modifiers.end() && it->ModifyType == PropertyModifier::FIX;
}

// --- Hits and heals

Damage Actor::Hurt(const Damage& input, HurtCalculateParam param) {
    // Without properties there is nothing to hurt, and the caller gets its own damage back
    // unchanged.
    if (!m_actorProperty) return input;
    const uint64_t sourceId = param.CasterId != 0 ? param.CasterId : param.ImpactorId;
    // Held as a Ref because handlers further down may end the attacker. It is null when nobody has
    // that id, and every later use allows for that.
    const Ref<Actor> source = m_actorMgr ? m_actorMgr->FindActor(sourceId) : nullptr;

    // Listeners and the elements change param before CalcDamage reads it; after that call such
    // changes have no effect. Param is this function's own copy, so the caller's stays as it was.
    PreBeCalculate(source.Get(), param);
    CalcRestraint(param);
    Damage damage = m_actorProperty->CalcDamage(input, param);
    damage.Prompt = param.Prompt;
    // Real damage skips both events, so no listener can weaken or raise it here. For other kinds
    // the victim's listeners come before the attacker's and write into the same damage.
    if (damage.DamageType != DamageType::Real) {
        PreBeHurt(source.Get(), damage);
        if (source) source->PreHurtTarget(this, damage);
    }

    // Of each pair only the larger share counts; they are not added. With growth 0.2 and 0.5 and
    // cuts 0.3 and 0.1, 100 becomes 150 and then 105.
    damage.Value *= std::max(damage.DamageScaleGrow, damage.DamageScaleGrowOnly) + 1;
    if (!damage.IgnoreReduction) {
        damage.Value *= 1 - std::max(damage.DamageScaleCut, damage.DamageScaleCutOnly);
    }
    // Read after the events, so health that their listeners changed is already included.
    damage.PreHealth = static_cast<float>(m_actorProperty->GetFinalHp());
    // The cap comes after growth and reduction and so holds for the final value: 105 with a limit
    // of 80 takes 80. A limit of 0 or less means none.
    if (damage.DamageLimit > 0) damage.Value = std::min(damage.Value, damage.DamageLimit);
    damage.PostHealth = m_actorProperty->ChangeHp(-damage.Value);
    // Somebody already marked dead raises no further hurt events and does not die again.
    if (IsActorDied()) return damage;

    OnActorHurted(source.Get(), damage);
    // What answered the hit may have healed or killed it already.
    if (damage.PostHealth >= NO_HEALTH || IsActorDied()) return damage;
    // PreActorDied chooses between death and revival. The died mark is set before OnActorDied, so
    // everybody told of the death sees IsActorDied answer true. On the way to revival the mark
    // stays unset.
    if (PreActorDied()) {
        StartDying(true);
        m_actorProperty->SetActorDied(true);
        OnActorDied(source.Get());
    } else {
        StartReviving();
    }
    return damage;
}

// The attacker's counterpart of PreBeCalculate. The event carries a pointer to param, so
// subscribers change the caller's numbers directly.
void Actor::PreCalculate(Actor* target, HurtCalculateParam& param) {
    ActorPreCalculateEvent event;
    event.Caster = this;
    event.Target = target;
    event.Param = &param;
    m_messageBroker.Publish(event);
}
void Actor::PreBeCalculate(Actor* caster, HurtCalculateParam& param) {
    ActorPreBeCalculateEvent event;
    event.Caster = caster;
    event.Param = &param;
    m_messageBroker.Publish(event);
}
// An element below 1 on either side, or a pair without a table entry, leaves param as it is. The
// critical bonus is added flat, while the attack bonus is a share of param.Attack: with attack 200
// and a share of 0.25, AttackModifier grows by 50.
void Actor::CalcRestraint(HurtCalculateParam& param) {
    if (!m_actorProperty || param.CasterElemental < 1 || m_actorProperty->GetElemental() < 1) return;
    const auto* restraint = ConfigManager::Instance().FindRestraintTemplate(param.CasterElemental,
                                                                            m_actorProperty->GetElemental());
    if (!restraint) return;
    param.CriticalRateModifier += static_cast<float>(restraint->CriticalRateAdditional);
    param.AttackModifier += param.Attack * static_cast<float>(restraint->AttackAdditional) * SHARE;
}
void Actor::PreBeHurt(Actor* source, Damage& damage) {
    ActorPreBeHurtEvent event;
    event.Source = source;
    event.Damage = &damage;
    FireEvent(event);
}
void Actor::PreHurtTarget(Actor* target, Damage& damage) {
    ActorPreHurtTargetEvent event;
    event.Target = target;
    event.Damage = &damage;
    FireEvent(event);
}
void Actor::OnActorHurted(Actor* source, Damage& damage) {
    // Keeps the attacker reachable through the handlers below, which may end it; it is tested
    // again before it is told of its hit.
    const Ref<Actor> attacker = source;
    if (m_actorBehavior) m_actorBehavior->OnMasterHurted(source, damage);
    if (m_actorAppearance) m_actorAppearance->OnMasterHurted(source, damage);
    if (m_actorHud) m_actorHud->OnActorHurted(source, damage);
    if (m_actorReport) m_actorReport->OnMasterHurted(source, damage);
    ActorPostBeHurtEvent event;
    event.Source = source;
    event.Damage = &damage;
    FireEvent(event);
    if (attacker) attacker->PostHurtTarget(this, damage);
    // The abilities hear last, when the attacker has already drained health and its own listeners
    // have answered.
    if (m_actorAbility) m_actorAbility->OnMasterHurted(attacker.Get(), damage);
}
void Actor::PostHurtTarget(Actor* target, Damage& damage) {
    const float drain =
        m_actorProperty
            ? static_cast<float>(m_actorProperty->GetFinalProperty(PropertyType::DrainRate)) * SHARE
            : 0;
    // Only ordinary damage drains, and the share is taken from the damage value after growth, cuts
    // and cap: 0.1 of 300 offers 30 to Heal.
    if (drain > 0 && damage.IsOrdinary()) {
        // Inside Actor the plain name Heal means the member function, so the struct needs its
        // namespace.
        VelmorGames::Heal heal;
        heal.HealResult = HealResult::Normal;
        heal.Value = drain * damage.Value;
        // The amount passes through Heal like any other healing, so its calculation and listeners
        // can change it. The log gets the returned value.
        const float healed = Heal(heal, {}).Value;
        Utility::Log(m_logger, this, target, nullptr, "", "吸血：比例={0}， 值={1}", drain, healed);
    }
    ActorPostHurtTargetEvent event;
    event.Target = target;
    event.Damage = &damage;
    FireEvent(event);
}

Heal Actor::Heal(const VelmorGames::Heal& input, const HealCalculateParam& param) {
    if (!m_actorProperty) return input;
    const uint64_t sourceId = param.CasterId != 0 ? param.CasterId : param.TargetId;
    const Ref<Actor> source = m_actorMgr ? m_actorMgr->FindActor(sourceId) : nullptr;

    VelmorGames::Heal heal = m_actorProperty->CalcHeal(input, param);
    // The healer's listeners come first and the healed actor's second, the reverse of Hurt. Both
    // run before FinalValue is read, so what they change still counts.
    if (source) source->PreHealTarget(this, heal);
    PreBeHealed(source.Get(), heal);
    heal.Prompt = param.Prompt;
    heal.PreHealth = static_cast<float>(m_actorProperty->GetFinalHp());
    m_actorProperty->ChangeHp(heal.FinalValue());
    // Read back from the properties and not added up, so it shows the health the actor really has
    // afterwards.
    heal.PostHealth = static_cast<float>(m_actorProperty->GetFinalHp());
    OnActorHealed(source.Get(), heal);
    return heal;
}
// The percentage goes in as the skill scale with an intensity of 1, so 25 becomes 0.25. The amount
// comes from CalcHeal, since the heal passed in is empty.
Heal Actor::Heal(int percent) {
    HealCalculateParam param;
    param.SkillIntensity = 1;
    param.SkillScale = static_cast<float>(percent) * 0.01f;
    return Heal(VelmorGames::Heal(), param);
}
void Actor::PreHealTarget(Actor* target, VelmorGames::Heal& heal) {
    ActorPreHealTargetEvent event;
    event.Target = target;
    event.Heal = &heal;
    FireEvent(event);
}
void Actor::PreBeHealed(Actor* source, VelmorGames::Heal& heal) {
    ActorPreBeHealEvent event;
    event.Source = source;
    event.Heal = &heal;
    FireEvent(event);
}
// The healed actor's components hear first and the healer last. The healer may be null.
void Actor::OnActorHealed(Actor* source, VelmorGames::Heal& heal) {
    if (m_actorBehavior) m_actorBehavior->OnMasterHealed(source, heal);
    if (m_actorAppearance) m_actorAppearance->OnMasterHealed(source, heal);
    if (m_actorReport) m_actorReport->OnMasterHealed(source, heal);
    if (source) source->PostHealTarget(this, heal);
}

// --- Statuses, effects, abilities

bool Actor::PreAddStatus(Status* status, Actor* caster) {
    // Subscribers can refuse the status by changing CanBeAdd, which is read back after publishing.
    // A null status is refused without asking them.
    if (!status) return false;
    ActorPreAddStatusEvent event;
    event.MainType = status->GetMainType();
    event.SubType = status->GetSubType();
    event.Status = status;
    event.Caster = caster;
    m_messageBroker.Publish(event);
    return event.CanBeAdd;
}
// Returns the id of this one status and not its config id, with 0 for none. Keep it for
// StopStatus; StopStatusByConfigId takes the cid instead.
int Actor::AddStatus(int cid, Actor* caster) {
    const Status* const status = m_actorStatus ? m_actorStatus->AddStatus(cid, caster) : nullptr;
    return status ? status->GetUniqueId() : 0;
}
Status* Actor::GetStatus(int cid) const {
    return m_actorStatus ? m_actorStatus->GetStatus(cid) : nullptr;
}
bool Actor::HasStatus(int cid) const {
    return m_actorStatus && m_actorStatus->HasStatus(cid);
}
bool Actor::HasStatus(DebuffType type) const {
    return m_actorStatus && m_actorStatus->HasStatus(type);
}
bool Actor::StopStatus(int uid) {
    return m_actorStatus && m_actorStatus->StopStatus(uid);
}
bool Actor::StopStatusByConfigId(int cid) {
    return m_actorStatus && m_actorStatus->StopStatusByConfigId(cid);
}
uint32_t Actor::AppendEffect(int cid) {
    return AppendEffect(cid, {});
}
uint32_t Actor::AppendEffect(int cid, std::string_view bindNode) {
    // Without an angle of its own the effect takes the actor's present rotation.
    return AppendEffect(cid, m_actorProperty ? m_actorProperty->GetRotation() : Vec3{}, bindNode);
}
uint32_t Actor::AppendEffect(int cid, const Vec3& angle, std::string_view bindNode) {
    if (!m_actorAppearance || !GetEffectManager()) return 0;
    std::unique_ptr<Effect> effect = GetEffectManager()->SpawnEffect(cid);
    if (!effect) return 0;
    // The reference stays good after the move below, which hands over ownership but leaves the
    // effect where it is in memory.
    Effect& bound = *effect;
    bound.SetBindNode(std::string(bindNode));
    bound.SetAngle(angle);
    // Node and angle are set before the appearance takes the effect, and Start comes last, so the
    // effect starts with its place already known.
    m_actorAppearance->BindEffect(std::move(effect));
    bound.Start();
    return bound.GetUniqueId();
}
bool Actor::StopEffect(uint32_t uid) {
    return m_actorAppearance && m_actorAppearance->StopEffect(uid);
}
bool Actor::StopEffectByConfigId(int cid) {
    return m_actorAppearance && m_actorAppearance->StopEffectByConfigId(cid);
}
Ability* Actor::GetAbilityByIndex(AbilityIndex index) const {
    return m_actorAbility ? m_actorAbility->GetAbilityByIndex(index) : nullptr;
}

}  // namespace VelmorGames
