#pragma once

#include <deque>

#include "battle/BattleTypes.h"
#include "battle/IBattleScene.h"
#include "battle/hud/CameraManager.h"
#include "framework/kernel/Scene.h"
#include "framework/util/Holds.h"
#include "platform/template/Description.h"

namespace platform {
class Canvas;
}

namespace VelmorGames {

class BattleStage;
class FieldView;
class IBattlePlayer;
class UIGameView;
struct BattleSettings;

// What is seen and touched of a battle: its camera, who is tapped on the field, how fast time runs, and the counters
// of its HUD. The kinds of battle derive theirs.
class BattleScene : public Scene, public IBattleScene, public IRecordable {
    VELMOR_CLASS(BattleScene);

    static constexpr float PICKUP_RAY_LENGTH = 1024;
    static constexpr uint32_t PICK_LAYERS =
        1u << 18 | 1u << 19 |
        1u << CameraManager::OUTLINED_LAYER;         // heroes and traps; barriers; who is picked
    static constexpr int SILENT_DUPLICATE = 510000;  // its music goes on into the story

    IBattlePlayer* Player() const;
    BattleSettings* Settings() const;
    BattleState GetBattleState() const { return m_battleState; }
    // Nobody can change its end any more.
    bool IsDecided() const { return m_battleState > BattleState::PreOver; }
    BattleStage* Stage() const { return m_stage; }
    FieldView* Field() const { return m_field; }
    CameraManager& GetMainCamera() { return m_cameraMgr; }
    UIGameView* GameView() const { return m_gameView.Get(); }
    // Null for none: then the battle has no HUD.
    void SetGameView(UIGameView* view) override;

    // --- How fast time runs: from 1 on. Slow while a card is dragged or somebody is picked.
    int PlaySpeed() const { return m_gameSpeed; }
    void SetPlaySpeed(int speed);
    void RefreshPlaySpeed() override;
    bool IsDragging() const override { return m_isDragging; }
    void OnActorDragBegin(AreaType areaType);
    void OnActorDragEnd();
    // The battle stands still and lies in the dark around whoever casts.
    void OnAbilityAnimationBegin(Actor* actor);
    void OnAbilityAnimationEnd(Actor* actor);

    void EmitDropCost(const Vec3& position, int value);
    // Presents this monster once the battle has got so far (ms).
    void AddBossWarning(int time, int configId);
    void OnPickNoActor();
    // Fights there, or is a prop that holds its cell.
    bool IsOnField(const Actor& actor) const;

    // --- IBattleScene
    SceneObject* GetPropRoot() override { return objectRoot; }
    SceneObject* GetAttachRoot() override;
    bool BindMainCamera(SceneObject* object) override;
    SceneObject* GetSceneObject() override { return Object(); }
    void OnBattleStateChanged(BattleState prevState, BattleState nextState) override;
    void OnCrystalHurt() override;
    void OnActorDied(Actor* died, Actor* killer) override;
    void OnRemainingHeroCountChanged(int remaining) override;

    // --- Scene
    void KernelLoaded() override;
    void OnGamePostLoad() override;
    void OnGamePlayerStart() override;
    void OnGamePlayerPlaying(int time, int delta) override;
    void OnGamePlayerStop() override;
    void Describe(Description& d) override;

protected:
    void OnLButtonDown(const Vec3& point);
    void OnLButtonUp(const Vec3& point);
    // Whose panels a tap opens. Taps on anybody else change nothing.
    virtual bool HasPanels(Actor& actor) const;
    void OnShowGameResult();
    bool KeepsMusic() const;

private:
    Actor* PickupActor(const Vec3& point) const;
    void ShowBossWarning();
    void TellWhyItWaits();
    void ApplyTimeScale();
    void SlowDown();

    const DebugLogger m_logger{"BattleScene"};
    Link<platform::Canvas> masterCanvas;
    Link<SceneObject> objectRoot;
    Link<BattleStage> m_stage;
    Link<FieldView> m_field;
    CameraManager m_cameraMgr;
    Ref<UIGameView> m_gameView;
    Ref<Actor> m_picked;
    BattleState m_battleState = BattleState::Pending;
    int m_gameSpeed = 1;
    bool m_isDragging = false;
    bool m_isSlow = false;  // somebody is dragged, picked or described
    Hold m_cutIn;
    Hold m_question;         // whether to wait for the result any longer
    float m_waitsSince = 0;  // seconds of real time; 0 while it doesn't wait
    struct BossWarning {
        int m_time, m_configId;
    };
    std::deque<BossWarning> m_bossWarnings;
    int m_nextWarning = 0;        // ms, the earliest
    platform::Disposer m_battle;  // ends when the battle stops
};

}  // namespace VelmorGames
