#pragma once

#include <memory>
#include <vector>

#include "battle/BattleTypes.h"
#include "framework/util/Holds.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Image;
class Label;
class Toggle;
class TweenPlayer;
}  // namespace platform

namespace VelmorGames {

class Actor;
class PromptManager;
class TweenManager;
class CostCollector;
class UIGameActorHeadView;
class UIGameCardView;
class UIGamePropView;
struct LevelExtension;

enum class AutoMode { Manual = 0, Trusted = 1, Replay = 2 };

class UIGameViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIGameViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Property<int> MonsterDiedCountProperty;    // those that got through as well
    Property<int> MonsterMissedCountProperty;  // 0 or below
    Property<int> PlayingTimeProperty;         // ms
    Property<float> TotalCostProperty;
    Property<int> CrystalHealthProperty;  // as the battle began
    Property<int> TotalMonsterProperty;   // and one more for each that is summoned
    Property<int> RemainingHeroProperty;  // who may still be deployed
    // Whose panels are open. Empty once he has left the field.
    Property<Actor*> PickedCardProperty;
    Property<Actor*> PickedCardDescriptionProperty;

    std::vector<std::shared_ptr<LevelExtension>> Extensions;
    float MaxCost = 0;
    int DuplicateId = 0;
    VelmorGames::AutoMode AutoMode = VelmorGames::AutoMode::Manual;
    VelmorGames::BattleMode BattleMode = VelmorGames::BattleMode::Unknow;
};

class UIGameView;
class UIGameController : public UIScreenControllerOf<UIGameViewModel> {
    VELMOR_CLASS(UIGameController);
    // Null while it is closed.
    UIGameView* GetGameView() const;
};

// Over the field while a battle runs: cost, crystal, monsters, and the cards of the player's hand.
class UIGameView : public UIScreenView<UIGameViewModel> {
    VELMOR_CLASS(UIGameView);

    void InitCards(int initialCost);
    // Null for what isn't a prop.
    UIGamePropView* AddExtensionView(const std::shared_ptr<LevelExtension>& extension, int initialCost);
    // For heroes and props that a story brings; null for anybody else.
    UIGameCardView* AddNewCard(Actor* actor, int initialCost);
    UIGamePropView* AddNewPropView(int initialCost);
    // `isProp`: the first one of props, whatever the id. Null when there is none.
    UIGameActorHeadView* FindCardView(uint64_t actorId, bool isProp) const;
    const std::vector<Ref<UIGameActorHeadView>>& Cards() const { return cardThumbs; }

    SceneObject* AttachRoot() const { return attachRoot; }
    PromptManager* Prompts() const { return m_prompts; }
    // A recorded fight gives the orders, in an automatic one until the player takes over. The arena's automatic play
    // shares the hand.
    bool IsLedByRecord() const;
    // Opens somebody's panels, or closes them.
    void Pick(Actor* actor);
    void Change(Property<int> UIGameViewModel::* counter, int delta);
    // Flies to the counter from a place on the field, and counts on arrival.
    void EmitDropCost(const Vec3& position, int value);
    void PlayStartAnimation();
    float GetTweenPosition() const;
    float GetCardEnergyFullTweenPosition() const;

    void OnClick_Pause();
    void OnClick_TakeOver();
    void OnToggle_AutoMode(bool isAuto);

    void Describe(Description& d) override;
    void OnUpdate() override;
    void OnApplicationPause(bool isPaused) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void TakeIntoHand(UIGameActorHeadView* card);
    bool IsArena() const { return Model() && Model()->BattleMode == BattleMode::PVPNormal; }
    void PlaceCrystal();
    void ShowCost(float cost);
    void ShowMonsters();
    void OnPlayingTimeChanged(int millisecond);
    void BloodFlash();
    void OnRemainingHeroChanged(int remaining);
    void FollowBattle();
    void FollowPicked();
    void SetHandStill(bool isStill);

    Link<SceneObject> attachRoot, transCardGrid, objLeftHerosBg, objAutoFightMask, objReplayMask,
        objAutoButton, objStatus, hand, objCostRoot, missedGroup, startBanner, m_crystal;
    Link<UIGameCardView> cardPrefab;
    Link<UIGamePropView> propPrefab;
    Link<platform::Label> tmpMyHealth, textMissed, tmpMonsterDied, tmpMonsterTotal, tmpTotalCost,
        tmpLeftHeros, tmpTimer;
    Link<platform::Image> pgrMonsterDied, pgrTotalCost, objBloodShank;
    Link<platform::Toggle> toggleAuto;
    Link<PromptManager> m_prompts;
    Link<CostCollector> m_collector;
    std::vector<Ref<UIGameActorHeadView>> cardThumbs;
    std::vector<Ref<platform::TweenPlayer>> m_restingPulses;  // while the battle is paused
    bool m_inited = false;
    Int2 m_placedFor;  // the screen's size
    Hold m_pause;      // while the question is open
    platform::Disposer m_pickedLeaves;
};

}  // namespace VelmorGames
