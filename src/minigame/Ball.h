#pragma once

#include <functional>
#include <memory>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "minigame/Chains.h"
#include "minigame/ContentParts.h"
#include "platform/input/Pointer.h"
#include "platform/motion/Tween.h"

namespace VelmorGames::Marble {

class ParticleEffect;

class IColored {
public:
    virtual ~IColored() = default;
    virtual ItemColor color() const = 0;
    virtual void SetColor(ItemColor color) = 0;  // shown with the next Repaint
};

// A marble: what the player sees of a ChainBall.
class Ball : public Component, public ChainBall, public IColored {
public:
    ItemColor color() const override { return _itemColor; }
    void SetColor(ItemColor color) override { _itemColor = color; }
    virtual void Repaint();
    virtual void OnPress() { PlayNamed("Press"); }
    virtual void OnUnpress() { PlayNamed("Unpress"); }
    virtual void OnStartDestroying() {}
    virtual void OnEndDestroying() {}

    bool IsNotHoleExit() const { return processIndex >= 1; }
    bool IsArriveFailurePoint() const;

    void OnCreated() override;

protected:
    void PlayNamed(std::string_view name);

    Ref<ContentAnimator> animator;  // those of its object, both optional
    Ref<ContentSound> sound;
};

// Made and moved by the board, which hears its taps.
class SimpleBall : public Ball, public IPointerClick {
    VELMOR_CLASS(SimpleBall);

    std::function<void(SimpleBall&)> onBallPressed;

    SimpleBall* OnInit(ItemColor color);
    // Its sign turns; light and shadow stay where the lamp is.
    void Tick(float seconds);
    void UpdateBall();
    // The well's flight takes it out of the board's hands.
    void FlyTo(const Vec3& position, float seconds, std::function<void()> arrived);
    // Seen off over a few frames; then it is gone.
    Routine Destroying();
    bool IsDestroy() const { return !Object()->IsActive(); }

    ItemColor Type() const { return _itemColor; }
    void SetPre(SimpleBall* ball) { Pre = ball; }
    void SetNext(SimpleBall* ball) { Next = ball; }
    // How many of its colour touch it, itself included, and who stands at both ends.
    int TheSameColorQueue(SimpleBall*& first, SimpleBall*& last);

    void OnStartDestroying() override;
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    void LetTouchesThrough();

    Link<SceneObject> transBall;
    std::shared_ptr<SceneObject> m_effectTemplate;  // once it has loaded
    Ref<ParticleEffect> destroyingEffect;
    Tween m_flight;
};

// The well at the end of the path.
class BlackHole : public Component {
    VELMOR_CLASS(BlackHole);

    // Once for each marble.
    void Catch(SimpleBall& ball);

    void Describe(Description& d) override;

private:
    Link<ParticleEffect> absorbEffect;
};

}  // namespace VelmorGames::Marble
