// What a player's hands do: real input, through the same way as the window's.
#include "platform/object/UiRect.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Layout.h"
#include "support/TestPlatform.h"

namespace test {

using namespace platform;

// The point is kept in m_position, so Up, which is given none, lifts the finger where it last was.
TestFinger& TestFinger::Down(Vec2 point) {
    m_position = point;
    return Send(TouchPhase::Began);
}

TestFinger& TestFinger::MoveTo(Vec2 point) {
    m_position = point;
    return Send(TouchPhase::Moved);
}

TestFinger& TestFinger::Up() {
    return Send(TouchPhase::Ended);
}

// The touch is sent before the step, so each call costs one frame of 20 ms, and Down followed by
// Up takes two. Returning the finger itself lets a whole gesture be written as one chain.
TestFinger& TestFinger::Send(TouchPhase phase) {
    Input::SendTouch(m_finger, phase, m_position);
    m_platform.Step();
    return *this;
}

Vec2 TestPlatform::CentreOf(const SceneObject* widget) {
    // The failure is recorded but the test goes on, so callers still have to check the widget
    // before they use the point.
    if (!widget || !widget->Rect()) {
        ADD_FAILURE() << (widget ? widget->Path() + " has no place on the screen"
                                 : "there is no such widget");
        return {};
    }
    // Layout changes made since the last frame must be worked in before the rectangle is read.
    ArrangeChanged();
    return widget->Rect()->ScreenRect().Centre();
}

Vec2 TestPlatform::At(Vec2 point) {
    const platform::Int2 size = platform::Application::ScreenSize();
    // Each axis is scaled by itself: on a screen of 540 x 960 the point {300, 800} becomes {150,
    // 400}.
    return {point.x * float(size.x) / 1080, point.y * float(size.y) / 1920};
}

void TestPlatform::Tap(Vec2 point) {
    Touch().Down(point).Up();
}

void TestPlatform::ExpectInReach(const SceneObject* widget) {
    const Vec2 point = CentreOf(widget);
    // CentreOf has already recorded a failure for these cases.
    if (!widget || !widget->Rect()) return;
    const std::string path = widget->Path();
    const SceneObject* const hit = Input::TopmostAt(point);
    if (!hit) {
        ADD_FAILURE() << path
                      << (widget->IsActive() ? " is out of sight or takes no touches" : " is inactive");
    } else if (!hit->IsUnder(widget)) {
        ADD_FAILURE() << path << " is covered by " << hit->Path();
    } else if (widget->Get<Button>()) {
        // Players don't aim.
        const Vec2 reach = widget->Rect()->ScreenRect().Size() * 0.35f;
        // The four points lie 0.35 of the width or height from the centre: for a button of 200 x
        // 100, 70 to either side and 35 above and below. An empty point passes, and so does an
        // object above or below the button in the tree.
        for (const Vec2 beside : {Vec2{-reach.x, 0}, Vec2{reach.x, 0}, Vec2{0, -reach.y}, Vec2{0, reach.y}}) {
            const SceneObject* const other = Input::TopmostAt(point + beside);
            if (other && !other->IsUnder(widget) && !widget->IsUnder(other))
                ADD_FAILURE() << path << " is partly covered by " << other->Path();
        }
    }
}

void TestPlatform::Tap(const SceneObject* widget) {
    ExpectInReach(widget);
    // A widget out of reach is tapped all the same, so whatever covers it gets the touch.
    if (widget && widget->Rect()) Tap(CentreOf(widget));
}

void TestPlatform::Tap(std::string_view path) {
    const SceneObject* const widget = Find(path);
    if (!widget) ADD_FAILURE() << "there is no '" << path << "'";
    if (widget) Tap(widget);
}

void TestPlatform::Key(platform::Key key) {
    // Press and release both go out before the single step, unlike a tap, which has a frame for
    // each.
    Input::SendKey({.key = key, .isDown = true});
    Input::SendKey({.key = key, .isDown = false});
    Step();
}

void TestPlatform::Write(std::string text) {
    Input::SendText(std::move(text));
    Step();
}

}  // namespace test
