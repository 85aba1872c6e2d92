/*
 * Feeds raw touches, mouse buttons and keys to the input manager and compares what its events
 * report, frame by frame. The fixture subscribes to the events and turns each into a line of text
 * in a shared trace. Frame and Wait clear that trace, let time pass and return what was heard, so
 * each expectation covers just its own stretch of time. Gestures depend on the time and place of
 * samples, so the durations in the tests matter as much as the positions.
 */
#include <gmock/gmock.h>

#include "KernelFixture.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/TouchArea.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class InputTraces : public testing::Test {
protected:
    InputTraces() {
        m_game.Add<InputManager>();
        m_game.Boot();
        const auto note = [this](const char* name) {
            return [this, name](const Vec3& at) { Note(Format("{0} {1},{2}", name, at.x, at.y)); };
        };
        const auto count = [this](const char* name) {
            return [this, name](int number) { Note(Format("{0} {1}", name, number)); };
        };
        // The events are static and would outlast the fixture, so each subscription is tied to
        // m_listeners.
        InputManager::onLButtonDown.Subscribe(note("down")).EndWith(m_listeners);
        InputManager::onLButtonUp.Subscribe(note("up")).EndWith(m_listeners);
        InputManager::onRButtonDown.Subscribe(note("both down")).EndWith(m_listeners);
        InputManager::onRButtonUp.Subscribe(note("both up")).EndWith(m_listeners);
        InputManager::onMouseMove.Subscribe(note("move")).EndWith(m_listeners);
        InputManager::onMultiTouchBegin.Subscribe(count("long press")).EndWith(m_listeners);
        InputManager::onMultiTouchEnd.Subscribe(count("let go after")).EndWith(m_listeners);
        InputManager::onClickUI.Subscribe([this](Vec2 at) { Note(Format("click {0},{1}", at.x, at.y)); })
            .EndWith(m_listeners);
        InputManager::onFingerGesture
            .Subscribe([this](Gesture gesture) {
                // In the order of the enum, because the gesture is used as an index.
                constexpr const char* NAMES[] = {"SwipeUp",  "SwipeDown", "SwipeLeft", "SwipeRight",
                                                 "PanStart", "PanEnd",    "Pinch",     "Stretch"};
                Note(NAMES[static_cast<int>(gesture)]);
            })
            .EndWith(m_listeners);
    }

    // Repeated lines count once: a finger moves in every frame.
    void Note(std::string line) {
        // Drops a line only if it equals the one just before it, so the same move is noted again
        // after something else was heard.
        if (m_trace.empty() || m_trace.back() != line) m_trace.push_back(std::move(line));
    }
    // One frame, with this news of the fingers. What was heard in it.
    struct News {
        int m_finger;
        TouchPhase m_phase;
        Vec2 m_at;
    };
    std::vector<std::string> Frame(const std::vector<News>& news, int ms = 20) {
        // News is sent before the step, which is when the manager gets to handle it.
        for (const News& touch : news)
            Input::SendTouch(touch.m_finger, touch.m_phase, touch.m_at);
        m_trace.clear();
        m_game.Step(ms);
        return m_trace;
    }
    std::vector<std::string> Wait(int ms) {
        m_trace.clear();
        // Steps of at most 20 ms, with a shorter last one: 50 becomes 20, 20 and 10.
        for (; ms > 0; ms -= 20)
            m_game.Step(std::min(ms, 20));
        return m_trace;
    }

    static constexpr TouchPhase BEGAN = TouchPhase::Began, MOVED = TouchPhase::Moved,
                                ENDED = TouchPhase::Ended;
    KernelFixture m_game;
    std::vector<std::string> m_trace;
    // Declared last and so destroyed first, which ends the subscriptions while the trace they
    // write to still exists.
    Disposer m_listeners;
};

TEST_F(InputTraces, OfOneFinger) {
    EXPECT_THAT(Frame({{0, BEGAN, {100, 200}}}), ElementsAre("down 100,200", "move 100,200"));
    EXPECT_THAT(Frame({{0, ENDED, {100, 200}}}, 50), ElementsAre("move 100,200", "up 100,200", "SwipeDown"))
        << "a tap counts as a swipe down";
    EXPECT_THAT(Wait(40), IsEmpty());

    // Held for long: a sample each time that more than 100 ms have passed.
    Frame({{0, BEGAN, {100, 200}}});
    EXPECT_THAT(Wait(220), ElementsAre("move 100,200"));
    // With frames of 20 ms, "more than 100" is first true after 120. Samples fall at 0, 120 and
    // 240 ms, and the third makes it a long press. The one at 360 makes it 4 by the time of
    // letting go.
    EXPECT_THAT(Wait(20), ElementsAre("move 100,200", "long press 3"));
    EXPECT_THAT(Wait(200), ElementsAre("move 100,200"));
    EXPECT_THAT(Frame({{0, ENDED, {100, 200}}}), ElementsAre("move 100,200", "let go after 4", "SwipeDown"));

    // The swipe ends at the last sample.
    Frame({{0, BEGAN, {100, 200}}});
    EXPECT_THAT(Frame({{0, MOVED, {160, 210}}}, 120), ElementsAre("move 160,210"));
    // The frame of 120 ms took a sample at 160,210, but these 20 ms take none. The swipe therefore
    // runs from 100,200 to 160,210, which is mostly to the right, and the jump to 900 shows up in
    // the move alone.
    EXPECT_THAT(Frame({{0, ENDED, {100, 900}}}), ElementsAre("move 100,900", "up 160,210", "SwipeRight"));
}

TEST_F(InputTraces, OfTwoFingers) {
    // Two fingers are reported as one point halfway between them: 100 and 200 give 150.
    EXPECT_THAT(Frame({{0, BEGAN, {100, 300}}, {1, BEGAN, {200, 300}}}),
                ElementsAre("both down 150,300", "move 150,300"));
    // The distance grows from 100 to 110, which is a stretch. The next frame adds 3 and counts for
    // nothing, and the one after brings it from 113 down to 103, a pinch.
    EXPECT_THAT(Frame({{0, MOVED, {95, 300}}, {1, MOVED, {205, 300}}}), ElementsAre("Stretch"));
    EXPECT_THAT(Frame({{0, MOVED, {94, 300}}, {1, MOVED, {207, 300}}}), IsEmpty()) << "3 pixels are none";
    EXPECT_THAT(Frame({{0, MOVED, {98, 300}}, {1, MOVED, {201, 300}}}), ElementsAre("Pinch"));
    Frame({{0, ENDED, {98, 300}}, {1, ENDED, {201, 300}}});
    EXPECT_THAT(Frame({{0, BEGAN, {1, 1}}}), IsEmpty()) << "the fingers went apart: the next one is awaited";
    Frame({{0, ENDED, {1, 1}}});

    // Together to the right, then one is lifted after the other.
    Frame({{0, BEGAN, {100, 300}}, {1, BEGAN, {200, 300}}});
    // Both move by 50 and stay 100 apart, so this is a move of the middle and no pinch.
    EXPECT_THAT(Frame({{0, MOVED, {150, 300}}, {1, MOVED, {250, 300}}}), ElementsAre("move 200,300"));
    // Lifting one finger ends the gesture for both. Too little time has passed for a second
    // sample, so it counts as a swipe down like a tap. The other finger is ignored until it is
    // lifted too, and then a new touch starts afresh.
    EXPECT_THAT(Frame({{1, ENDED, {250, 300}}}), ElementsAre("move 200,300", "both up 200,300", "SwipeDown"));
    EXPECT_THAT(Frame({{0, MOVED, {500, 300}}}), IsEmpty());
    EXPECT_THAT(Frame({{0, ENDED, {500, 300}}}), IsEmpty());
    EXPECT_THAT(Frame({{0, BEGAN, {1, 2}}}), ElementsAre("down 1,2", "move 1,2"));
}

TEST_F(InputTraces, OverTheUi) {
    SceneObject* const canvas = SceneObject::CreateUi("Canvas", nullptr);
    canvas->Add<Canvas>();
    SceneObject* const button = SceneObject::CreateUi("button", canvas);
    button->Add<TouchArea>();
    m_game.Step();
    const Vec2 onButton{540, 960};  // the middle of the screen
    // Without the button under the pointer, the checks below would be about something else.
    ASSERT_TRUE(EventSystemX::IsPointerOverGameObject(onButton));

    Input::SendButton(0, true, onButton);
    EXPECT_THAT(Frame({}), ElementsAre("click 540,960"));
    // A press that began on the UI stays a click: holding it gives neither moves nor a long press.
    EXPECT_THAT(Wait(300), IsEmpty());
    Input::SendButton(0, false, onButton);
    EXPECT_THAT(Frame({}), IsEmpty());

    // From here on a finger does what the mouse button did above, and its number needn't be 0.
    Application::Device().m_isMobile = true;
    EXPECT_THAT(Frame({{3, BEGAN, onButton}}), ElementsAre("click 540,960"));
    EXPECT_THAT(Frame({{3, ENDED, onButton}}), IsEmpty());
}

TEST_F(InputTraces, OfClicksByHandAndKeys) {
    m_trace.clear();
    // The down is heard during the call itself, without a frame, and the up follows in the next
    // one.
    InputManager::Instance()->DoButtonClick({7, 8, 0});
    EXPECT_THAT(m_trace, ElementsAre("down 7,8"));
    EXPECT_THAT(Frame({}), ElementsAre("up 7,8"));

    std::vector<Key> keys;
    InputManager::onKeyDown.Subscribe([&](const KeyEvent& event) { keys.push_back(event.key); })
        .EndWith(m_listeners);
    // Pressed and released before the same frame, and the press is still reported, once.
    Input::SendKey({.key = Key::Back});
    Input::SendKey({.key = Key::Back, .isDown = false});
    Frame({});
    EXPECT_THAT(keys, ElementsAre(Key::Back));
}

}  // namespace
}  // namespace VelmorGames
