#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/actors/ActorComponent.h"
#include "framework/PlatformNames.h"
#include "platform/math/Colour.h"

namespace platform {
class Animator;
class Drawable;
class Material;
class MeshRenderer;
}  // namespace platform

namespace VelmorGames {

class Effect;

// Kinds of rising numbers; those of one kind wait for each other.
enum class PromptType { NormalHeal = 0, NormalHurt = 1 };

// What is to be seen of an actor: its model, animations, the flash of a hit, the effects on its body. Without a
// model all of this does nothing, and effects still run their time.
class ActorAppearance : public ActorComponent {
    VELMOR_CLASS(ActorAppearance);

    static constexpr std::string_view ACTOR_SHADOW = "FX/Common/ShadowDecal1_p.prefab";
    static constexpr int HIGHLIGHT_FLASH_TIME = 200;  // ms
    static constexpr bool HIGHLIGHT_FLASH_FADE = true;
    static constexpr float PROMPT_INTERVAL = 0.4f;  // seconds between two numbers of one kind

    explicit ActorAppearance(Actor* master);
    ~ActorAppearance() override;

    bool Init() override { return true; }
    void Reset() override;
    void OnRecycle() override;
    void OnUpdate(int time, int delta) override;
    void OnMasterHealed(Actor* source, Heal& heal) override;
    void OnMasterHurted(Actor* source, Damage& damage) override;
    void OnMasterDied(Actor* killer) override;
    void OnMasterRevived() override;
    virtual void OnPlayReady() {}
    virtual void OnObjectLoaded(SceneObject* object);
    virtual void SetPosition(const Vec3& position);
    void SetRotation(const Vec3& rotation) { SetRotation(rotation.x, rotation.y, rotation.z); }
    virtual void SetRotation(float x, float y, float z);
    virtual void SetFootEffectEnable(bool value);
    virtual void InternalUnbindEffect(Effect& effect);
    virtual void UpdateAllEffects(int time, int delta);
    // In the frame after the model came.
    virtual void OnPostLoaded() {}

    const Vec3& GetPosition() const { return m_position; }
    // From the actor's place to that of its object, so that each can be seen.
    const Vec3& Aside() const { return m_aside; }

    // --- Animation
    void SetFloat(std::string_view name, float value);
    void SetInteger(std::string_view name, int value);
    void SetTrigger(std::string_view name);
    void SetBool(std::string_view name, bool value);
    void PlayAnimation(AnimationType type);
    void PlayDeathAnimation();
    void ResetAllAnimatorParameters();
    void OnAttackSpeedChanged(int speed);
    // The model rises out of the ground, with its sound.
    void PlayBornAnimation(std::function<void()> callback);

    // --- Colour and order of drawing
    void SetHighlight(const Colour& colour);
    void ResetHighlight();
    void ChangeRenderQuene(int add);
    // One more material, over the model's own. Null without a renderer, or for a shader that nobody knows.
    static std::shared_ptr<platform::Material> AddShader(platform::MeshRenderer* renderer,
                                                         std::string_view name);
    static void RemoveShader(platform::MeshRenderer* renderer, std::string_view name);
    int AddedRenderQuene() const { return m_addedRenderQuene; }

    // --- Effects on its body. This owns them until they have ended.
    uint32_t BindEffect(int cid);  // not started; 0 when there is none
    // False for one that is bound already.
    bool BindEffect(std::unique_ptr<Effect> effect);
    std::unique_ptr<Effect> UnbindEffect(Effect& effect);  // null for one that isn't here
    bool StopEffect(uint32_t uid);
    bool StopEffectByConfigId(int cid);
    void StartAllEffects();
    Effect* GetEffect(int cid) const;
    void RecycleAllEffects();
    void OnEffectLoaded(Effect& effect);

    // --- Numbers
    void OnMasterGainEP(int count);
    void OnMasterPutDown();
    float GetNextPromtTime(PromptType type) const;  // -1: at once
    void SetPromptWait(PromptType type);

protected:
    void AddShadow();
    SceneObject* GetObject() const { return m_actorObject.Get(); }
    // The share of a stance that is taken, or left, within `duration` ms.
    static float Approach(float share, bool isTaken, int delta, int duration);

    Vec3 m_aside;

private:
    void InternalBindEffect(Effect& effect);
    bool ShowsNumber(float value, bool prompt) const;

    Ref<SceneObject> m_actorObject;
    Ref<platform::Animator> m_animator;
    Vec3 m_position, m_rotation;
    int m_flashingTime = 0;
    int m_addedRenderQuene = 0;
    bool m_postLoaded = false;
    Ref<SceneObject> m_transShadow;
    Subscription m_shadowLoad;
    std::array<float, 2> m_promptWaitSpan{-1, -1};
    std::vector<std::unique_ptr<Effect>> m_effectList;
};

}  // namespace VelmorGames
