#pragma once

#include <memory>
#include <string>

#include "framework/kernel/GamePlayer.h"
#include "framework/services/InputManager.h"
#include "minigame/Ball.h"
#include "minigame/Chains.h"
#include "minigame/LevelData.h"
#include "platform/ui/Slider.h"
#include "platform/ui/Toggle.h"

namespace VelmorGames::Marble {

class ColorCollectionGoal;
class TargetCounter;

// The tuning table: the marble chain with its speed, colours and rules in the hands of whoever looks at it.
// The board beside it lends the path and the places of the marbles.
//
// It has the form of a game player, but nobody runs it as one: the scene calls OnUpdate each frame.
class MarblePlayer : public Component, public IGamePlayer {
    VELMOR_CLASS(MarblePlayer);

    enum class GameState { beginEnvirment = 0, runningTime = 1 };

    static MarblePlayer* Instance() { return s_instance.Get(); }
    GameState State() const { return mgameState; }
    const Chains& Marbles() const { return m_chains; }

    // --- The controls
    void OnIntervelValueChanged() { _ballIntervel = sliderIntervel->Value(); }
    void OnSpeedValueChanged() { mAttackSpeed = _ballSpeed = sliderSpeed->Value(); }
    void OnColorCountChanged() { _ballColorCount = static_cast<int>(sliderColorCount->Value()); }

    // --- As the InputManager tells it
    void OnLButtonDown(const Vec3& position);  // taps the marble there
    void OnMouseMove(const Vec3& /*position*/) {}
    void OnMouseRotation(const Vec3& /*rotation*/) {}
    void OnMouseWheel(float /*way*/) {}
    void OnLButtonUp(const Vec3& /*position*/) {}
    void OnRButtonDown(const Vec3& /*position*/) {}
    void OnRButtonUp(const Vec3& /*position*/) {}
    void OnKeyDown(const KeyEvent& /*event*/) {}
    void OnKeyUp(const KeyEvent& /*event*/) {}
    [[noreturn]] void OnFingerGesture(Gesture gesture);
    [[noreturn]] void OnMulitiTouchBegin(int finger);
    [[noreturn]] void OnMulitiTouchEnd(int finger);

    // In the world, while the board's own is in its root.
    Vec3 GetPoint(float place) const;
    void RegisteCollectionCounter(TargetCounter* counter);
    void OnBallPrepareToDestroy(SimpleBall* ball);
    void OnClick(SimpleBall& pressed);
    ItemColor GameStrategy() const;
    void Setup() {}
    void InitObjectPool() {}
    // Where the camera is, not where the board's effects are.
    static ILiveContent* Emit(ILiveContent* reference);
    static ILiveContent* Emit(ILiveContent* reference, const Vec3& position, float scale);

    // --- IGamePlayer
    const std::string& Name() const override;
    const std::shared_ptr<IGamePlayerSettings>& Settings() const override { return m_settings; }
    void SetSettings(std::shared_ptr<IGamePlayerSettings> settings) override {
        m_settings = std::move(settings);
    }
    IScene* SceneObject() const override;  // throws, as starting and stopping do
    bool Initialize() override { return true; }
    void OnActivate() override {}
    void OnDeactivate() override {}
    void OnGameStart(int time, int delta) override;
    void OnGameStop(int time, int delta) override;
    bool OnGameLoading(int /*time*/, int /*delta*/) override { return true; }
    void OnGameUnload(int /*time*/, int /*delta*/) override {}
    bool OnGameUnloading(int /*time*/, int /*delta*/) override { return true; }
    bool OnGamePlaying(int /*time*/, int /*delta*/) override { return true; }
    bool OnUpdate(int time, int delta) override;
    void OnFixedUpdate(int /*time*/, int /*delta*/) override {}
    void Preload() override {}
    void PostLoad() override {}
    void BindScene(IScene* scene) override;
    bool BindMainCamera(platform::SceneObject* /*camera*/) override { return true; }

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnStarted() override;

private:
    Routine Begin();
    SimpleBall* CreateBall();
    void MarkWhoArrives();

    static inline Ref<MarblePlayer> s_instance;

    std::string level;
    std::shared_ptr<LevelData> levelData;
    Link<SimpleBall> ball;
    Link<platform::SceneObject> MapBallMountNode;
    Link<ColorCollectionGoal> collectionGoal;  // optional
    Link<platform::Toggle> toggleFallback, toggleThrust;
    Link<platform::Slider> sliderIntervel, sliderSpeed, sliderColorCount;
    int maxMatchCount = 3;

    Chains m_chains;
    GameState mgameState = GameState::beginEnvirment;
    float _ballIntervel = 0.5f, _ballSpeed = 2, mAttackSpeed = 0.5f;
    int _ballColorCount = 3;
    int m = 0;  // marbles made so far
    IScene* m_bindScene = nullptr;
    std::shared_ptr<IGamePlayerSettings> m_settings;
};

}  // namespace VelmorGames::Marble
