#pragma once

#include <memory>
#include <string>

#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "minigame/Ball.h"
#include "minigame/Chains.h"
#include "minigame/LevelData.h"
#include "platform/template/Description.h"

namespace VelmorGames::Marble {

class ColorCollectionGoal;
class TargetCounter;

// The board: coloured marbles roll out of the gate and along a groove, a tap takes away neighbours of one
// colour, what reaches the end falls into the well. It has no end. Whoever owns it calls Init once and then
// OnUpdate each frame.
class MatchMarble : public Component {
    VELMOR_CLASS(MatchMarble);

    static constexpr float SPEED_ON_GAME_BEGIN = 5;

    // The scene's board, or null.
    static MatchMarble* Instance() { return s_instance.Get(); }

    // False, with an error in the log, for a level that can't be played: nothing moves then.
    bool Init();
    bool OnUpdate(int time, int delta);  // ms; not the component's own call

    // Where a marble lies in its root.
    Vec3 GetPoint(float place) const;
    const LevelData* Level() const { return levelData.get(); }
    const Chains& Marbles() const { return m_chains; }
    float Speed() const { return m_speed; }
    SceneObject* BallRoot() const { return ballRoot.Get(); }

    void SubscribeGoal(TargetCounter* counter);
    void OnBallPrepareToDestroy(SimpleBall* ball);
    void OnClick(SimpleBall& pressed);

    // Copies an effect from its template, or from another copy. Null without one.
    template <class T>
    static T* Emit(T* reference) {
        return reference ? static_cast<T*>(CopyContent(*reference)) : nullptr;
    }
    // On the board's root of effects; the position is the world's.
    template <class T>
    static T* Emit(T* reference, const Vec3& position, float scale) {
        T* const copy = Emit(reference);
        if (copy) PutEffect(*copy, position, scale);
        return copy;
    }

    void OnCreated() override { s_instance = this; }
    void Describe(Description& d) override;

private:
    static ILiveContent* CopyContent(ILiveContent& reference);
    static void PutEffect(ILiveContent& copy, const Vec3& position, float scale);
    void SlowDown(int delta);
    void CheckGameFailurePoint();
    SimpleBall* CreateActiveBall();
    void UpdateBallRender(float seconds);

    static inline Ref<MatchMarble> s_instance;

    DebugLogger m_logger{"MatchMarble"};
    std::string level;  // its name
    std::shared_ptr<LevelData> levelData;
    Link<SceneObject> ballRoot, effectRoot, m_mapBallMountNode;
    Link<SimpleBall> ball;
    Link<BlackHole> blackHole;
    Link<ColorCollectionGoal> collectionGoal;  // optional
    int maxMatchCount = 3;

    Chains m_chains;
    bool m_isReady = false;
    float m_finalSpeed = 0.3f, m_speed = 0.1f;  // places a second
    int timer = 0;                              // ms
    int m_ballColorCount = 5;
    int m_ballNumber = 0;
};

}  // namespace VelmorGames::Marble
