/*
 * Checks how listeners are told of signals, properties, collections, streams, messages and timers.
 * Most tests subscribe lambdas that write to m_heard and compare the order of the reports, with
 * Heard emptying the list between the stages. Much of it is about calls from inside a listener:
 * ending another subscription, setting the value again or destroying the sender. Time passes only
 * when a test calls Step or Run on the platform.
 */
#include <gmock/gmock.h>

#include "platform/rx/Collection.h"
#include "platform/rx/MessageBroker.h"
#include "platform/rx/Observable.h"
#include "platform/rx/Property.h"
#include "platform/rx/Timers.h"
#include "platform/time/Time.h"
#include "support/TestPlatform.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class RxTest : public testing::Test {
protected:
    std::vector<std::string> Heard() { return std::exchange(m_heard, {}); }
    void Hear(const std::string& what) { m_heard.push_back(what); }

    test::TestPlatform p;
    std::vector<std::string> m_heard;
};

}  // namespace

TEST_F(RxTest, ASignalHeedsWhoComesAndGoesMeanwhile) {
    // Held by pointer so that a listener can destroy it in the middle of a Raise further down.
    auto signal = std::make_unique<Signal<int>>();
    Subscription second;
    signal->Subscribe([&](int value) {
        Hear("first " + std::to_string(value));
        // The second listener is ended before its turn and must stay silent in this very round.
        // The one added on the next line has to wait for a later Raise.
        second.End();
        signal->Subscribe([&](int v) { Hear("new " + std::to_string(v)); });
    });
    second = signal->Subscribe([&](int) { Hear("second"); });
    signal->Subscribe([&](int value) {
        // An error in one listener is logged and doesn't keep "last" from being called.
        if (value == 1) throw std::runtime_error("broken listener");
    });
    signal->Subscribe([&](int) { Hear("last"); });
    signal->Raise(1);
    EXPECT_THAT(Heard(), ElementsAre("first 1", "last"));
    EXPECT_EQ(p.Log.Lines(LogKind::Exception).size(), 1u);

    signal->Clear();
    EXPECT_FALSE(signal->HasListeners());
    // Raise must not touch the signal's own memory after this listener returns, and must skip the
    // listener behind it.
    signal->Subscribe([&](int) { signal.reset(); });
    signal->Subscribe([&](int) { Hear("of a signal that has gone"); });
    signal->Raise(2);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(RxTest, EverybodySeesEveryValueInOrder) {
    Property<int> gold{1};
    gold.Subscribe([&](int value) {
        Hear("a" + std::to_string(value));
        if (value == 2) {
            // Set inside a listener waits until everybody has heard the current value. That is why
            // Value() is still 2 here, and why "b2" comes before "a3".
            gold.Set(3);
            gold.Set(3);  // silent: it is the newest already
            EXPECT_EQ(gold.Value(), 2);
        }
    });
    gold.Subscribe([&](int value) { Hear("b" + std::to_string(value)); });
    EXPECT_THAT(Heard(), ElementsAre("a1", "b1")) << "the present value at once";
    gold.Set(1);
    EXPECT_THAT(Heard(), IsEmpty());
    gold.Set(2);
    EXPECT_THAT(Heard(), ElementsAre("a2", "b2", "a3", "b3"));
    // Unlike Set, this tells the listeners even though the value stays 3.
    gold.SetAndNotify(3);
    EXPECT_THAT(Heard(), ElementsAre("a3", "b3"));

    auto owner = std::make_unique<Property<int>>(0);
    // SubscribeChanges must not report the present value: the listener would then destroy the
    // property here, and the next line would call through null.
    owner->SubscribeChanges([&](int) { owner.reset(); });
    owner->Set(1);
    EXPECT_EQ(owner, nullptr);
}

TEST_F(RxTest, ACollectionTellsAfterEachChange) {
    Collection<int> list;
    // Lists the contents at the moment of the event, which shows that the change has been made
    // before it is told.
    const auto now = [&] {
        std::string text = " of";
        for (const int value : list)
            text += " " + std::to_string(value);
        return text;
    };
    const auto at = [](int index, int value) { return std::to_string(value) + "@" + std::to_string(index); };
    list.Added.Subscribe([&](int i, int v) { Hear("+" + at(i, v) + now()); });
    list.Removed.Subscribe([&](int i, int v) { Hear("-" + at(i, v) + now()); });
    list.Replaced.Subscribe(
        [&](int i, int old, int v) { Hear(std::to_string(old) + "=" + at(i, v) + now()); });
    list.Reset.Subscribe([&] { Hear("reset" + now()); });
    // Reset is raised even though the list is empty already.
    list.Clear();
    // Items are added and told one by one: at "+5@0" the list doesn't hold the 6 yet.
    list.AddRange({5, 6});
    list.Set(0, 7);
    EXPECT_TRUE(list.Remove(6));
    EXPECT_FALSE(list.Remove(6));
    EXPECT_THAT(Heard(), ElementsAre("reset of", "+5@0 of 5", "+6@1 of 5 6", "5=7@0 of 7 6", "-6@1 of 7"));
    // Republish raises Added again for what the list holds, with no Reset before it.
    list.Republish();
    list.Clear();
    EXPECT_THAT(Heard(), ElementsAre("+7@0 of 7", "reset of"));
}

TEST_F(RxTest, AStreamEndsOnce) {
    Subject<int> source;
    const auto listen = [&](const Observable<int>& stream) {
        return stream.Subscribe([&](int value) { Hear(std::to_string(value)); },
                                [&](const std::exception_ptr& error) {
                                    try {
                                        std::rethrow_exception(error);
                                    } catch (const std::exception& e) {
                                        Hear(e.what());
                                    }
                                },
                                [&] { Hear("done"); });
    };
    Subscription all = listen(source.Values());
    // The returned Subscription is dropped, which doesn't end it: the 2 still arrives.
    listen(source.Values().Where([](int value) { return value > 1; }).Timeout(0.1f));
    source.Next(1);
    source.Next(2);
    all.End();
    EXPECT_THAT(Heard(), ElementsAre("1", "2", "2"));
    p.Run(0.2f);
    EXPECT_THAT(Heard(), ElementsAre("The operation has timed out."));
    // The timeout also lets go of the source, and the other listener was ended above, so nobody is
    // left.
    EXPECT_FALSE(source.HasListeners());

    source.Complete();
    source.Next(3);
    // Whoever subscribes after the end is told "done" at once and doesn't get the 3.
    listen(source.Values());
    EXPECT_THAT(Heard(), ElementsAre("done"));

    // An error that nobody handles isn't lost.
    Subject<int> failing;
    failing.Subscribe([](int) {});
    failing.Error(std::make_exception_ptr(std::runtime_error("lost")));
    EXPECT_EQ(p.Log.Lines(LogKind::Exception).size(), 1u);
}

TEST_F(RxTest, AOneShotStartsAnewAndCanBeAborted) {
    std::vector<OneShot<int>::Answer> answers;
    // Runs once for each Subscribe, so the two subscriptions below get an answer of their own. The
    // copies are kept to reply later.
    const OneShot<int> question([&](const OneShot<int>::Answer& answer) {
        answer.OnAbort([&] { Hear("aborted"); });
        answers.push_back(answer);
    });
    question.Subscribe([&](int value) { Hear(std::to_string(value)); }, nullptr, [&] { Hear("done"); });
    Subscription second = question.Subscribe([&](int) { Hear("second"); });
    ASSERT_EQ(answers.size(), 2u);
    answers[0].Succeed(5);
    // The first Succeed has already delivered 5 and "done", so a second one is ignored.
    answers[0].Succeed(6);
    // Ending before the answer calls OnAbort, just once however often End is called. The 7 that
    // follows reaches nobody, and the first question, which was answered, is never aborted.
    second.End();
    second.End();
    answers[1].Succeed(7);
    EXPECT_THAT(Heard(), ElementsAre("5", "done", "aborted"));
}

TEST_F(RxTest, MessagesGoToExactlyTheirType) {
    struct Base {};
    struct Derived : Base {};
    MessageBroker broker;
    broker.Publish(Base());  // nobody listens
    broker.Receive<Base>().Subscribe([&](const Base&) { Hear("base"); });
    broker.Receive<Derived>().Subscribe([&](const Derived&) { Hear("derived"); });
    broker.Publish(Derived());
    // The type named in the call counts, not that of the object: this goes to the listeners of
    // Base, while the line before reached only those of Derived.
    broker.Publish<Base>(Derived());
    EXPECT_THAT(Heard(), ElementsAre("derived", "base"));
    broker.Dispose();
    broker.Publish(Base());
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(RxTest, TimersKeepTheirClockAndTheirOwner) {
    SceneObject* const owner = SceneObject::Create("owner");
    const auto say = [this](const char* what) { return [this, what] { Hear(what); }; };
    Time::SetScale(0);
    // Even a wait of no frames isn't called here but in the next step.
    AfterFrames(owner, 0, say("now"));
    AfterFrames(owner, 2, say("two frames"));
    After(owner, 0.1f, say("0.1 s"));
    // The scale is 0, so this one stands still while the others run on real time.
    After(owner, 0.02f, say("scaled"), TimerClock::Scaled);
    Subscription ticks = Every(owner, 0.03f, say("tick"));
    EXPECT_THAT(Heard(), IsEmpty());
    p.Step(20);
    EXPECT_THAT(Heard(), ElementsAre("now"));
    p.Step(20);
    EXPECT_THAT(Heard(), ElementsAre("two frames", "tick"));
    // The clock goes from 40 to 140 ms, past the beats at 60, 90 and 120, yet only one tick is
    // heard. The beat itself is kept: the next tick is due at 150 ms, not 30 ms after this one, so
    // it comes with the second step of 5.
    p.Step(100);
    EXPECT_THAT(Heard(), ElementsAre("0.1 s", "tick")) << "one tick a frame at most";
    p.Step(5);
    EXPECT_THAT(Heard(), IsEmpty()) << "those that a long frame left out are not made up for";
    p.Step(5);
    EXPECT_THAT(Heard(), ElementsAre("tick"));
    ticks.End();
    Time::SetScale(1);
    p.Step(20);
    EXPECT_THAT(Heard(), ElementsAre("scaled"));

    After(owner, 0.01f, say("too late"));
    const auto shared = std::make_shared<int>();
    // Tied to shared rather than to the scene object, so it survives the Destroy below, while "too
    // late" is dropped with its owner.
    Post(std::weak_ptr(shared), say("still there"));
    owner->Destroy();
    p.Step();
    EXPECT_THAT(Heard(), ElementsAre("still there"));
}
