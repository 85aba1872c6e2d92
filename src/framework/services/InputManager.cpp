/*
 * Turns each frame's touches into the shared signals. OnUpdate first asks whether the first finger
 * lies on the UI; if not, the frame goes to the path for one finger or for two. A touch's Began
 * frame stores the start points, time and distance that its later frames are measured against, so
 * the members carry a gesture from frame to frame.
 */
#include "framework/services/InputManager.h"

#include <cmath>

#include "platform/app/Application.h"

namespace VelmorGames {
namespace {

constexpr int SAMPLE_INTERVAL_MS = 100;
constexpr int LONG_PRESS_SAMPLES = 3;
constexpr float PINCH_STEP = 4;  // pixels
constexpr float NO_DISTANCE = -1;
// Of the product of both ways in pixels: more is a pan, less the opposite of it.
constexpr float PARALLEL = 0.87f;

Vec3 OnScreen(Vec2 position) {
    return {position.x, position.y, 0};
}

bool GoTheSameWay(Vec2 a, Vec2 b) {
    // A finger that stands still goes with the other.
    return a == Vec2() || b == Vec2() || Vec2::Dot(a, b) > 0;
}

// The longer axis decides: (30, -10) is SwipeRight. Equal lengths count as vertical, and no
// movement at all, (0, 0), ends as SwipeDown.
Gesture SwipeAlong(Vec2 way) {
    if (std::fabs(way.x) > std::fabs(way.y)) return way.x > 0 ? Gesture::SwipeRight : Gesture::SwipeLeft;
    return way.y > 0 ? Gesture::SwipeUp : Gesture::SwipeDown;
}

}  // namespace

void InputManager::DoButtonClick(const Vec3& position) {
    onLButtonDown.Raise(position);
    AfterFrames(this, 1, [position] { onLButtonUp.Raise(position); });
}

void InputManager::Reset() {
    m_mousePosition = m_superPosition = OnScreen(Input::PointerPosition());
    m_isOnHitUi = false;
}

void InputManager::OnUpdate(int time, int /*delta*/) {
    const std::vector<Touch>& touches = Input::Touches();
    if (!touches.empty() &&
        (Input::IsOverUi(touches[0].finger) || EventSystemX::IsPointerOverGameObject(touches[0].position))) {
        InterruptByUi(touches[0].position);
    } else {
        // Also runs without touches, since that is what clears the finger distance and the wait
        // for all fingers.
        ProcessTouch(time);
    }
}

void InputManager::InterruptByUi(Vec2 position) const {
    if (!Application::IsMobile()) {
        if (Input::ButtonWentDown(0)) onClickUI.Raise(position);
        return;
    }
    for (const Touch& touch : Input::Touches()) {
        // Each finger that begins in this frame raises the signal once, with the first finger's
        // position, the only one tested against the UI.
        if (touch.phase == TouchPhase::Began) onClickUI.Raise(position);
    }
}

void InputManager::ProcessTouch(int time) {
    const std::vector<Touch>& touches = Input::Touches();
    if (touches.size() == 2) {
        ProcessTwo(touches[0], touches[1]);
    } else {
        m_fingerDistance = NO_DISTANCE;
    }

    // The frame that ends the wait doesn't reach ProcessOne either, so the last finger of a
    // two-finger gesture raises no button up and no swipe.
    if (m_waitsForAllFingers) {
        const bool isLastOver = touches.size() == 1 && touches[0].phase == TouchPhase::Ended;
        m_waitsForAllFingers = !touches.empty() && !isLastOver;
    } else if (touches.size() == 1) {
        ProcessOne(touches[0], time);
    }
}

void InputManager::ProcessTwo(const Touch& first, const Touch& second) {
    const Vec3 middle = OnScreen((first.position + second.position) * 0.5f);
    const float distance = (first.position - second.position).Length();
    // One new finger restarts both ways. They are zero in this frame, which counts as the same way
    // and raises a mouse move as well.
    if (first.phase == TouchPhase::Began || second.phase == TouchPhase::Began) {
        m_firstStart = first.position;
        m_secondStart = second.position;
        m_fingerDistance = distance;
        onRButtonDown.Raise(middle);
    }

    const Vec2 firstWay = first.position - m_firstStart, secondWay = second.position - m_secondStart;
    if (GoTheSameWay(firstWay, secondWay)) {
        onMouseMove.Raise(middle);
    } else if (std::fabs(distance - m_fingerDistance) > PINCH_STEP) {
        const bool isStretch = distance > m_fingerDistance;
        // Stored anew with each gesture, so a long stretch repeats it: from 100 to 105 pixels
        // raises Stretch, 108 nothing, 110 Stretch again.
        m_fingerDistance = distance;
        onFingerGesture.Raise(isStretch ? Gesture::Stretch : Gesture::Pinch);
    }

    if (first.phase == TouchPhase::Ended || second.phase == TouchPhase::Ended) {
        onRButtonUp.Raise(middle);
        m_fingerDistance = NO_DISTANCE;
        const float product = Vec2::Dot(firstWay, secondWay);
        // Ways of (0, 10) and (0, 8) give 80, opposite ones -80, and both start the wait. If one
        // finger stood still the product is 0, and the finger that remains is read as a single
        // one.
        m_waitsForAllFingers = std::fabs(product) > PARALLEL;
        if (product > PARALLEL) onFingerGesture.Raise(Gesture::SwipeDown);
    }
}

void InputManager::ProcessOne(const Touch& touch, int time) {
    if (touch.phase == TouchPhase::Began) {
        m_touchPosition = m_touchStart = touch.position;
        m_sampledAt = time;
        m_samples = 1;
        onLButtonDown.Raise(OnScreen(touch.position));
    }
    onMouseMove.Raise(OnScreen(touch.position));
    const bool isHeld = touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Stationary;
    if (isHeld && time - m_sampledAt > SAMPLE_INTERVAL_MS) {
        m_touchPosition = touch.position;
        m_sampledAt = time;
        // The count starts at 1 with the touch, so the third sample comes after a little more than
        // 200 ms. Equality raises the signal once, however long the finger stays, and a moving
        // finger counts as held too.
        if (++m_samples == LONG_PRESS_SAMPLES) onMultiTouchBegin.Raise(m_samples);
    }
    if (touch.phase == TouchPhase::Ended) {
        if (m_samples >= LONG_PRESS_SAMPLES) {
            onMultiTouchEnd.Raise(std::exchange(m_samples, 0));
        } else {
            // The last sampled point, not the present one: a tap that is over within 100 ms
            // reports where it began.
            onLButtonUp.Raise(OnScreen(m_touchPosition));
        }
        onFingerGesture.Raise(SwipeAlong(m_touchPosition - m_touchStart));
    }
}

void InputManager::OnKey(const KeyEvent& event) {
    if (event.key == Key::None) return;
    (event.isDown ? onKeyDown : onKeyUp).Raise(event);
}

}  // namespace VelmorGames
