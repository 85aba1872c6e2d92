/*
 * Checks when routines run, wait, fail and are cut short. The routines of Actor report to one
 * shared list, a test drives them frame by frame with Step, and Heard hands over what was reported
 * since it was last asked. A Guard inside a routine reports the moment its locals are destroyed,
 * which tells a routine that was stopped from one that merely waits.
 */
#include <gmock/gmock.h>

#include "platform/content/Content.h"
#include "platform/routine/Routine.h"
#include "support/TestPlatform.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Shared by the tests in this process, so whatever one leaves unread would turn up in the next.
std::vector<std::string> s_heard;
void Hear(std::string what) {
    s_heard.push_back(std::move(what));
}
std::vector<std::string> Heard() {
    return std::exchange(s_heard, {});
}

struct Guard {
    const char* m_name;
    ~Guard() { Hear(std::string(m_name) + " undone"); }
};

class Actor : public Component {
public:
    Routine AtOnce() {
        Hear("at once");
        co_return;
    }
    // The wait comes first so that the error arises in a later frame, after Start has returned.
    Routine Fail() {
        co_await NextFrame();
        throw std::runtime_error("tripped");
    }
    Routine Wait(float seconds) {
        const Guard guard{"wait"};
        co_await Seconds{seconds};
        Hear("waited");
    }
    Routine Nested() {
        const Guard guard{"nested"};
        co_await AtOnce();
        co_await Until{[] { return true; }};
        Hear("same frame");
        try {
            co_await Fail();
        } catch (const std::exception& e) {
            Hear(e.what());
        }
        co_await Wait(1);
    }
    // Hiding the object ends the routine, but the code already running goes on to its next
    // co_await.
    Routine HideItself() {
        Object()->SetActive(false);
        Hear("runs on");
        co_await NextFrame();
        Hear("never");
    }
    Routine HideWhenAskedAgain() {
        const Guard guard{"hidden"};
        // The first question, asked at the co_await, gets false; the second, a frame later, hides
        // the object from inside the predicate. The true it then returns must not resume the
        // routine, and the frame that holds the predicate must last until the call is over: "still
        // asking" comes before "hidden undone".
        const Until hidden{[this, times = 0]() mutable {
            if (times++ == 0) return false;
            Object()->SetActive(false);
            Hear("still asking");
            return true;
        }};
        co_await hidden;
        Hear("never");
    }
    Routine Follow(RoutineHandle other) {
        co_await other;
        Hear("the other has ended");
    }
    Routine Ask(Observable<int> question) {
        const int answer = co_await question;
        Hear(std::to_string(answer));
    }
    Routine Load() {
        const LoadHandle<TextAsset> load = Content::Load<TextAsset>("Texts/Any");
        co_await load;
        Hear(load.Result()->Text());
    }
};

class RoutineTest : public testing::Test {
protected:
    test::TestPlatform p;
    // Declared after p because the platform has to exist before an object is created.
    Actor* m_actor = SceneObject::Create("actor")->Add<Actor>();
};

}  // namespace

TEST_F(RoutineTest, WhatEndsAtOnceCostsNoFrame) {
    m_actor->Start(m_actor->Nested());
    EXPECT_THAT(Heard(), ElementsAre("at once", "same frame"));
    p.Step();
    EXPECT_THAT(Heard(), ElementsAre("tripped")) << "an error arrives at whoever awaits";
    p.Step();
    m_actor->Object()->SetActive(false);
    EXPECT_THAT(Heard(), ElementsAre("wait undone", "nested undone")) << "the innermost first";

    m_actor->Start(m_actor->AtOnce());
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_EQ(p.Log.Lines(LogKind::Error).size(), 1u) << "refused on an inactive object";
}

TEST_F(RoutineTest, EndsWithStopAndWithItsObject) {
    const RoutineHandle first = m_actor->Start(m_actor->Wait(0.1f));
    Actor* const other = SceneObject::Create("other")->Add<Actor>();
    other->Start(other->Follow(first));
    // The stopped routine is done at once, but the one that awaits it goes on only in the next
    // step.
    first.Stop();
    EXPECT_TRUE(first.IsDone());
    p.Step();
    EXPECT_THAT(Heard(), ElementsAre("wait undone", "the other has ended"));

    const RoutineHandle hiding = m_actor->Start(m_actor->HideItself());
    EXPECT_TRUE(hiding.IsDone());
    m_actor->Object()->SetActive(true);
    p.Step();
    EXPECT_THAT(Heard(), ElementsAre("runs on")) << "to its next wait";

    m_actor->Start(m_actor->HideWhenAskedAgain());
    p.Step();
    EXPECT_THAT(Heard(), ElementsAre("still asking", "hidden undone"));
    m_actor->Object()->SetActive(true);

    m_actor->Start(m_actor->Wait(0.02f));
    // Destroy takes effect in the next step, not here. The wait is then undone without "waited".
    m_actor->Object()->Destroy();
    EXPECT_THAT(Heard(), IsEmpty());
    p.Step();
    EXPECT_THAT(Heard(), ElementsAre("wait undone"));
}

TEST_F(RoutineTest, WaitsForScaledTimeLoadsAndAnswers) {
    p.Content.Add("Texts/Any", "text");
    const Subject<int> question;
    m_actor->Start(m_actor->Load());
    m_actor->Start(m_actor->Ask(question.Values()));
    m_actor->Start(m_actor->Ask(question.Values()));
    Time::SetScale(2);
    m_actor->Start(m_actor->Wait(0.08f));
    // At scale 2 a step of 20 ms counts as 0.04 s, so the wait of 0.08 s needs both steps.
    p.Step(20);
    EXPECT_THAT(Heard(), IsEmpty());
    question.Next(4);
    question.Complete();
    p.Step(20);
    // "text" precedes the answers although Next was called before the step: routines resume within
    // the step, in the order they were started.
    EXPECT_THAT(Heard(), ElementsAre("text", "4", "4", "waited", "wait undone"));

    // Nobody awaits this one: its error is logged.
    m_actor->Start(m_actor->Fail());
    p.Step();
    EXPECT_EQ(p.Log.Lines(LogKind::Exception).size(), 1u);
}
