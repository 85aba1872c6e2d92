#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/BattleUtility.h"
#include "battle/actors/ActorCommands.h"
#include "battle/actors/ActorEvents.h"
#include "battle/actors/ActorProperty.h"
#include "battle/actors/PropertyModifier.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "platform/object/Ref.h"
#include "tables/heroes.h"

namespace VelmorGames {

class Ability;
class ActorAbility;
class ActorAppearance;
class ActorAtb;
class ActorBehavior;
class ActorCollision;
class ActorFetter;
class ActorHud;
class ActorItem;
class ActorReport;
class ActorStatus;
class ActorVision;
class ActorZone;
class EffectManager;
class IBattleAssets;
class IBattlePlayer;
class Spawner;
class StatusManager;
class Status;
struct ModelMeasures;

// A unit of the battle: hero, creep, missile, trap, barrier, spawner, treasure or model. It is a container: its
// components do the work, and it tells them, in a fixed order, what happens.
//
// Made, numbered, stepped and destroyed by the ActorManager of its side. Whoever remembers one beyond a call holds
// a Ref<Actor> or its id, and looks again after everything that can hurt, move or kill.
class Actor : public platform::Trackable, public IUtilityActor {
    VELMOR_CLASS(Actor);

    explicit Actor(const Template::HeroTemplate& actorTemplate);
    ~Actor() override;

    // Makes the components; false when one of them can't be made, and then the actor is of no use.
    bool Init();
    // What the kind is made of: all the components it needs, in its order, stopping at the first that fails.
    virtual bool Initialize();

    // --- Who it is
    uint64_t GetActorId() const override { return m_actorId; }
    void SetActorId(uint64_t id) { m_actorId = id; }
    ActorType GetActorType() const { return m_actorType; }
    void SetActorType(ActorType type) { m_actorType = type; }
    ActorRace GetActorRace() const;
    void SetActorRace(ActorRace race);
    std::string_view GetAka() const override;
    int GetActorElemental() const;  // as a flag
    int GetActorProfession() const;
    bool IsInCombat() const;
    bool IsActorDied() const;  // also without numbers
    bool IsBlockable() const;
    platform::Int2 GetZonePosition() const;
    // On its way out: nothing steps it any more.
    bool IsRecycling() const { return m_recycling; }
    void SetRecycling(bool value) { m_recycling = value; }
    // Of different sides.
    static bool CheckEnemy(const Actor* a, const Actor* b);
    // Null for a kind without layers.
    const IActorLayer* GetLayered() const { return dynamic_cast<const IActorLayer*>(this); }

    const Template::HeroTemplate* GetActorTemplate() const { return m_actorTemplate; }
    int GetConfigId() const { return m_actorTemplate ? m_actorTemplate->Id : 0; }
    platform::SceneObject* GetActorObject() const { return m_actorObject.Get(); }
    Spawner* GetSpawner() const { return m_actorSpawner; }
    void SetSpawner(Spawner* spawner) { m_actorSpawner = spawner; }

    // --- What its side shares. All null without a manager, or when the side has none.
    ActorManager* GetActorManager() const { return m_actorMgr; }
    void SetActorManager(ActorManager* manager) { m_actorMgr = manager; }
    ZoneManager* GetZoneManager() const;
    URandom* GetRandom() const;
    IBattlePlayer* GetPlayer() const;
    EffectManager* GetEffectManager() const;
    IBattleAssets* GetAssets() const;
    float SampleHeight(const platform::Vec3& position) const;

    // --- Components; null for a kind that has none
    ActorProperty* GetActorProperty() const { return m_actorProperty; }
    ActorAppearance* GetActorAppearance() const { return m_actorAppearance; }
    ActorBehavior* GetActorBehavior() const { return m_actorBehavior; }
    ActorAbility* GetActorAbility() const { return m_actorAbility; }
    ActorItem* GetActionItem() const { return m_actorItem; }
    ActorZone* GetActorZone() const { return m_actorZone; }
    ActorAtb* GetActorAtb() const { return m_actorAtb; }
    ActorVision* GetActorVision() const { return m_actorVision; }
    ActorStatus* GetActorStatus() const { return m_actorStatus; }
    ActorCollision* GetActorCollision() const { return m_actorCollision; }

    // --- Events on its own bus
    template <class E>
    [[nodiscard]] platform::Subscription OnRecive(std::function<void(E&)> handler) {
        return m_messageBroker.Subscribe<E>(std::move(handler));
    }
    // As Sender this actor; the Pre… events about sums are told without one.
    template <class E>
    void FireEvent(E& event) {
        event.Sender = this;
        m_messageBroker.Publish(event);
    }
    platform::Signal<float, float, float> onActorPositionChanged;

    // --- Place. These change the numbers; Sync… moves the model after them.
    platform::Vec3 GetPosition() const override;
    const platform::Vec3& GetRotation() const { return m_actorProperty->GetRotation(); }
    const platform::Vec3& GetStartPosition() const { return m_actorProperty->GetStartPosition(); }
    const platform::Vec3& GetStartRotation() const { return m_actorProperty->GetStartRotation(); }
    void SetPosition(float x, float y, float z);
    void SetPosition(const platform::Vec3& position) { SetPosition(position.x, position.y, position.z); }
    void SetRotation(float x, float y, float z);
    void SetRotation(const platform::Vec3& rotation) { SetRotation(rotation.x, rotation.y, rotation.z); }
    const ModelMeasures& GetMeasures() const;
    float GetCapsuleRadius() const override;
    float GetCapsuleHeight() const;
    // Where others aim.
    platform::Vec3 GetTrackPoint() const;

    // --- Hits and heals
    // Returns what was really done.
    Damage Hurt(const Damage& input, HurtCalculateParam param);
    VelmorGames::Heal Heal(const VelmorGames::Heal& input, const HealCalculateParam& param);
    VelmorGames::Heal Heal(int percent);
    // What this actor's listeners make of a hit before it leaves the ability.
    void PreCalculate(Actor* target, HurtCalculateParam& param);
    void PreBeCalculate(Actor* caster, HurtCalculateParam& param);
    void PreBeHurt(Actor* source, Damage& damage);
    void PreHurtTarget(Actor* target, Damage& damage);
    void OnActorHurted(Actor* source, Damage& damage);
    void PostHurtTarget(Actor* target, Damage& damage);
    void OnActorHealed(Actor* source, VelmorGames::Heal& heal);
    bool PreAddStatus(Status* status, Actor* caster);

    // --- Modifiers
    void AddModifiers(const std::vector<PropertyModifier>& modifiers);
    void ApplyModifiers();
    void ApplyBasePropertyModifier(PropertyType type, int modifyType, int value);
    void ApplyFinalPropertyModifier(PropertyType type, int modifyType, int value);
    // The first modifier of this number decides.
    bool PropertyIsFixed(PropertyType type) const;

    // --- Statuses, effects, abilities. 0, false or null when nothing comes of it.
    int AddStatus(int cid, Actor* caster);
    Status* GetStatus(int cid) const;
    bool HasStatus(int cid) const;
    bool HasStatus(DebuffType type) const;
    bool StopStatus(int uid);
    bool StopStatusByConfigId(int cid);
    uint32_t AppendEffect(int cid);
    uint32_t AppendEffect(int cid, std::string_view bindNode);
    uint32_t AppendEffect(int cid, const platform::Vec3& angle, std::string_view bindNode);
    virtual bool StopEffect(uint32_t uid);
    virtual bool StopEffectByConfigId(int cid);
    Ability* GetAbilityByIndex(AbilityIndex index) const;

    // --- Life. Start runs once; the manager calls the rest.
    virtual bool Start();
    virtual void OnUpdate(int time, int delta);
    virtual void OnFixedUpdate(int time, int delta);
    virtual void Shutdown();
    virtual void Reset();
    virtual void OnRecycle();
    virtual void OnPlayReady();
    virtual void OnPlayBegin() { Start(); }
    virtual void OnPlayPaused() {}
    virtual void OnPlayContinue() {}
    virtual void OnPlayOver() {}
    virtual void OnRecvCmd(const ActorCommandPtr& cmd);
    virtual float GetBlockRadius() const { return 0; }
    virtual bool SetObject(platform::SceneObject* object);
    virtual void OnPositionChanged(float x, float y, float z);
    virtual void OnRotationChanged(float x, float y, float z);
    virtual void SyncAppearance();
    virtual void SyncPosition();
    virtual void SyncRotation();
    virtual void RestoreAvatar();
    // On the field and off it. `vpos` is 1 on a placement area, else 0.
    virtual void PutOn(int /*vpos*/) {}
    virtual void PutOff(bool /*isDied*/) {}
    virtual void LoadObject(std::string_view path);
    virtual void FreeObject();
    virtual void OnObjectFree(platform::SceneObject* /*object*/) {}
    virtual void OnObjectBind(platform::SceneObject* object);
    virtual void OnObjectUnbind(platform::SceneObject* /*object*/) {}
    virtual void OnObjectLoaded(platform::SceneObject* object);
    virtual void OnActorArrived();
    virtual void OnActorKill(Actor* dead);
    virtual bool PreActorDied() { return true; }  // false: it revives instead
    virtual void OnActorDied(Actor* killer);
    virtual void OnActorRevived();
    virtual void OnEnterCombat();
    virtual void OnLeaveCombat();
    virtual void OnGroupPutOn(Actor* actor);
    virtual void OnGroupPutOff(Actor* actor);
    virtual void OnGroupHurted(Actor* /*source*/) {}
    virtual void OnGroupHealed(Actor* /*source*/) {}
    virtual void OnGroupDied(Actor* /*died*/) {}
    virtual void OnGroupRevived(Actor* /*revived*/) {}
    virtual void PreBeHealed(Actor* source, VelmorGames::Heal& heal);
    virtual void PreHealTarget(Actor* target, VelmorGames::Heal& heal);
    virtual void PostHealTarget(Actor* /*target*/, VelmorGames::Heal& /*heal*/) {}
    virtual void OnPropertyEPChanged(int newEP, int maxEP);
    virtual void OnPropertyMoveSpeedChanged(int speed);
    virtual void OnPropertyAttackSpeedChanged(int speed);
    virtual void OnPropertyBlockedChanged(int count);
    virtual void StartReviving();
    virtual void CalcRestraint(HurtCalculateParam& param);
    virtual void OnActorEnterVision(Actor* actor);
    virtual void OnActorLeaveVision(Actor* actor);
    virtual void OnEnterVision(Actor* target);
    virtual void OnLeaveVision(Actor* target);

    void OnPropertyMaxHpChanged(int before, int after);
    void OnPropertyHpChanged(int before, int after, int maxHp);
    void OnPropertyCombatStatusChanged(bool value);
    void StartDying(bool playAni);
    void OnChangeCost(int modifyCost);
    void OnAttack(uint64_t targetId);
    void OnAbility(AbilityIndex index, uint64_t targetId);
    bool BindObject(platform::SceneObject* object);
    // Off the field for good, once this frame's updates are over.
    void Recycle();

protected:
    virtual void PostInit();
    virtual bool InitAppearance();
    virtual bool InitBehavior();
    virtual bool InitProperty();

    bool InitAbility();
    bool InitItem();
    bool InitFetter();
    bool InitStatus();
    bool InitZone();
    bool InitVision();
    bool InitHud();
    bool InitAtb();
    bool InitCollision();
    bool InitReport();  // recorded fights that are only watched have none

    // For the kinds' own versions: the component goes into its slot and the list, and is initialised. Some take
    // part in the life only once that succeeded.
    enum class Listed { Always, IfInitialised };
    template <class Slot>
    bool Put(Slot*& slot, std::unique_ptr<std::type_identity_t<Slot>> component, Listed listed) {
        slot = component.get();
        return PutComponent(std::move(component), listed);
    }
    template <class Behavior>
    bool PutBehavior() {
        return Put(m_actorBehavior, std::make_unique<Behavior>(this), Listed::IfInitialised);
    }
    template <class Appearance>
    bool PutAppearance() {
        return Put(m_actorAppearance, std::make_unique<Appearance>(this), Listed::Always);
    }

    const DebugLogger m_logger{"Actor"};
    ActorProperty* m_actorProperty = nullptr;
    ActorAppearance* m_actorAppearance = nullptr;
    ActorBehavior* m_actorBehavior = nullptr;
    ActorAbility* m_actorAbility = nullptr;
    ActorItem* m_actorItem = nullptr;
    ActorZone* m_actorZone = nullptr;
    ActorHud* m_actorHud = nullptr;
    ActorAtb* m_actorAtb = nullptr;
    ActorVision* m_actorVision = nullptr;
    ActorStatus* m_actorStatus = nullptr;
    ActorCollision* m_actorCollision = nullptr;
    ActorReport* m_actorReport = nullptr;
    ActorFetter* m_actorFetter = nullptr;
    const Template::HeroTemplate* m_actorTemplate;
    platform::Ref<platform::SceneObject> m_actorObject;
    std::vector<PropertyModifier> m_modifiers;
    bool m_started = false;

private:
    friend class ActorManager;
    bool PutComponent(std::unique_ptr<ActorComponent> component, Listed listed);
    void LetGoObject();

    ActorEventBus m_messageBroker;
    ActorManager* m_actorMgr = nullptr;
    std::vector<std::unique_ptr<ActorComponent>> m_components;  // mine, also those that failed
    std::vector<ActorComponent*> m_actorComponents;             // those that are told, in this order
    Spawner* m_actorSpawner = nullptr;
    platform::Subscription m_objectLoad;
    uint64_t m_actorId = 0;
    ActorType m_actorType = ActorType::General;
    bool m_recycling = false;
    bool m_recycled = false;
};

}  // namespace VelmorGames
