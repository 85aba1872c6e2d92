#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/ClassRegistry.h"
#include "tables/skills.h"

namespace VelmorGames {

class Actor;
class EffectManager;
class IBattleAssets;

// One effect that is to be seen in a battle, for as long as its table says. Its object comes later or not at all;
// time runs all the same. Owned by the EffectManager, or by the appearance of the actor it hangs on.
class Effect : public platform::Trackable {
    VELMOR_CLASS(Effect);

    enum class EffectState { Pending = 0, Working = 1, Recycling = 2 };
    static constexpr int ENDLESS = 999999999;  // ms

    Effect(const Template::EffectTemplate& effect, uint32_t id);
    ~Effect() override;

    platform::Signal<Effect&> onObjectLoaded;

    // `assets` may be null.
    virtual bool Init(IBattleAssets* assets);
    virtual void Shutdown();
    virtual void BindActor(Actor* actor);
    virtual void UnbindMaster();
    virtual void OnUpdate(int time, int delta);
    virtual void OnRecycle();
    virtual void Start();
    virtual void Restart();
    virtual void Stop();
    virtual bool IsWorking() const { return m_state == EffectState::Working; }
    virtual bool IsRecycled() const { return m_state == EffectState::Recycling; }
    virtual int GetConfigId() const { return m_effectTemplate->Id; }
    virtual std::string_view GetBindNode() const;
    virtual void SetActive(bool isActive);
    virtual bool LoadObject();
    virtual void FreeObject();
    virtual void OnObjectLoaded();
    virtual void OnBindMaster(Actor* /*actor*/) {}
    virtual void OnUnbindMaster() {}
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}

    void SetAngle(const Vec3& angle) { m_eulerAngle = angle; }
    const Vec3& GetAngle() const { return m_eulerAngle; }
    void SetCanPause(bool bCanPause, bool /*bUpdate*/ = false) { m_pausable = bCanPause; }
    bool CanPause() const { return m_pausable; }
    Actor* GetMaster() const { return m_master.Get(); }
    uint32_t GetUniqueId() const { return m_indentity; }
    int GetUsage() const { return m_effectTemplate->Usage; }
    void SetBindNode(std::string node) { m_bindNode = std::move(node); }
    SceneObject* GetEffectObject() const { return m_effectObject.Get(); }
    void SetPosition(const Vec3& position);
    const Vec3& GetPosition() const { return m_postion; }
    void SetRotation(const Vec3& rotation);
    void ResetScale();
    void SetScale(float) {}
    void SetDelay(int delay) { m_delay = delay; }
    void SetDuration(int duration) { m_duration = duration; }
    void OnGamePause(bool) {}

private:
    const Template::EffectTemplate* m_effectTemplate;
    uint32_t m_indentity;
    IBattleAssets* m_assets = nullptr;
    platform::Subscription m_loading;
    Ref<SceneObject> m_effectObject;
    std::string m_bindNode;
    Ref<Actor> m_master;
    bool m_isDirty = false;
    Vec3 m_postion, m_rotation, m_eulerAngle;
    EffectState m_state = EffectState::Pending;
    int m_duration = ENDLESS;
    int m_delay = 0;
    bool m_pausable = true;
};

class EffectGeneral : public Effect {
    VELMOR_CLASS(EffectGeneral);
    using Effect::Effect;
};

// A number or word that moves with an animation of its own.
class EffectAnimation : public Effect {
    VELMOR_CLASS(EffectAnimation);
    using Effect::Effect;

    void OnObjectLoaded() override;
    void SetText(std::string text);
    void Play();

private:
    void ShowText() const;
    std::string m_text;
};

// All classes that the effect table names. Filled by RegisterBattle.
ClassRegistry<Effect, const Template::EffectTemplate&, uint32_t>& EffectClasses();

// The effects of one battle: makes and numbers them, and runs those that stand free. In the side's context under its
// class name.
class EffectManager {
    VELMOR_CLASS(EffectManager);
    virtual ~EffectManager() = default;

    void SetAssets(IBattleAssets* assets) { m_assets = assets; }
    void OnUpdate(int time, int delta);
    void Reset();

    // Not started. Null for an unknown one.
    std::unique_ptr<Effect> SpawnEffect(int cid);
    // Runs where it is put until its time is over. Null for an unknown one.
    Effect* AppendEffect(const Vec3& pos, const Vec3& rot, int cid, bool paussable = true);
    // One that was spawned, or that an actor leaves behind, runs on by itself.
    void ManageEffect(std::unique_ptr<Effect> effect);
    // Nothing of it is kept: its object would have to be loaded anew all the same.
    static void RecycleEffect(std::unique_ptr<Effect> effect);
    // All free ones of this kind.
    void StopEffect(int cid);
    // Its object, so that the first one appears at once. False for an unknown one.
    bool PreloadEffect(int configId);

private:
    uint32_t m_nUniqueIdAdd = 0;
    IBattleAssets* m_assets = nullptr;
    std::vector<std::unique_ptr<Effect>> m_ManagedList;
};

}  // namespace VelmorGames
