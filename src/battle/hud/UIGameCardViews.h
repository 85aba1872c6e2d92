#pragma once

#include <memory>

#include "battle/actors/ActorCommands.h"
#include "battle/actors/ActorEvents.h"
#include "battle/hud/UIGameActorHeadView.h"
#include "platform/routine/Routine.h"

namespace VelmorGames {

struct LevelExtension;

// A hero's card. Its hero waits off the field until he is dragged onto it; once there, his energy grows on the card,
// and a tap casts his skill.
class UIGameCardView : public UIGameActorHeadView {
    VELMOR_CLASS(UIGameCardView);

    static constexpr float CUT_IN = 1;  // second, whatever the battle's speed

    bool SkillUsable() const { return m_epFull; }
    void SetSkillUsable(bool isUsable);
    // Of the pulse that tells of a full energy.
    float EnergyFullPosition() const;
    // Casts the hero's skill after a moment in which the battle stands still. False when that can't be.
    bool TryUseAbility();

    void OnPointerClick(const platform::PointerEvent& event) override;
    void CheckStatus() override;
    void PutOn(Int2 gridPosition) override;
    int ActiveCost() const override;
    int CooldownTime() const override;
    void OnInCombat() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void OnTaken() override;
    bool IsRested() const override;

private:
    void OnActorPropertyEpChanged(const ActorPropertyEpChangedEvent& event);
    Routine UseAbility(ActorCommandPtr command);
    // Brings the hero back before his time.
    Routine ResetHero();

    Link<SceneObject> onUseAbilityPrefab, objSkillUsable;
    Link<TweenManager> dtEnergyFullAnim;
    Link<platform::Image> pgrSkillEnergy;
    bool m_epFull = false;
    bool m_isCasting = false;
};

// A card of barriers or traps, as many as the level allows at once. Each drag brings a new one; one that isn't placed
// is given back.
class UIGamePropView : public UIGameActorHeadView {
    VELMOR_CLASS(UIGamePropView);

    std::shared_ptr<const LevelExtension> Extension;
    int Counter() const { return m_counter; }
    void SetCounter(int counter);
    void SetTableFull(bool isFull) override;

    void CheckStatus() override;
    // A barrier must leave every lane its way.
    bool TestAvailable(Int2 point) override;
    void PutOn(Int2 gridPosition) override;
    bool IsDeployable() const override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    const char* HowToPlay() const override;
    void OnTaken() override;
    void OnDragged(bool isPlaced, bool isRefused) override;

private:
    bool IsBarrier() const;
    Actor* SpawnActor();
    void OnPlaced();
    // However it goes, there is room for another one then.
    void Follow(Actor& prop);

    Link<platform::Label> textLeftCount;
    int m_counter = 0;
    bool m_isTableFull = false;
    platform::Disposer m_placed;  // ends with those on the field
};

}  // namespace VelmorGames
