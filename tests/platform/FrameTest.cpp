/*
 * Checks the order of what happens within a frame by logging each callback as a word. Everything
 * logs its callbacks, and its OnUpdate also asks for posts and timers while its routine waits
 * across frames. Heard empties the log, so each list covers only what came since the one before. A
 * second component checks that data set on quitting is stored before components are destroyed.
 */
#include <gmock/gmock.h>

#include <thread>

#include "platform/app/Frame.h"
#include "platform/object/Scenes.h"
#include "platform/routine/Routine.h"
#include "platform/rx/Timers.h"
#include "platform/store/Store.h"
#include "support/TestPlatform.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> s_heard;
void Hear(std::string what) {
    s_heard.push_back(std::move(what));
}
std::vector<std::string> Heard() {
    return std::exchange(s_heard, {});
}

class Everything : public Component {
public:
    void OnCreated() override { Hear("created"); }
    void OnEnabled() override { Hear("enabled"); }
    void OnStarted() override {
        Hear("started");
        // Runs at once up to its first wait, so "outer" and "inner" come before the frame's
        // "update".
        Start(Outer());
    }
    void OnFixedStep() override { Hear("fixed"); }
    void OnUpdate() override {
        Hear("update");
        // Asked for in any order, done in the frame's.
        const auto say = [](const char* what) { return [what] { Hear(what); }; };
        Post(this, [this, say] {
            Hear("posted");
            Post(this, say("posted again"));
        });
        // From OnUpdate a delay of 0 still falls in the same frame; asked for inside a timer it
        // means the next one, ahead of that frame's own timer. Posts behave the same way.
        AfterFrames(this, 0, [this, say] {
            Hear("timer");
            AfterFrames(this, 0, say("timer again"));
        });
    }
    void OnLateUpdate() override { Hear("late"); }
    void OnDisabled() override { Hear("disabled"); }
    void OnDestroyed() override { Hear("destroyed"); }

private:
    Routine Inner() {
        Hear("inner");
        co_await NextFrame();
        Hear("inner goes on");
    }
    Routine Outer() {
        Hear("outer");
        co_await Inner();
        Hear("outer goes on");
        co_await EndOfFrame();
        Hear("end of frame");
        // Takes effect only after the routine has gone on, so "still here" precedes "disabled" and
        // "destroyed".
        Object()->Destroy();
        Hear("still here");
    }
};

class Leaving : public Component {
public:
    void OnApplicationQuit() override { Store::SetInt("left", 1); }
    // Leaving only sets a value on quitting and asks for no saving, so the file must have been
    // written between the two callbacks.
    void OnDestroyed() override { Hear(m_files->m_files.contains("store.json") ? "saved" : "lost"); }
    const MemoryStoreFile* m_files = nullptr;
};

}  // namespace

TEST(Frame, AtTheEndAllIsSavedBeforeAnythingGoes) {
    {
        // p ends with this scope, and the component with it; p.Store must live until OnDestroyed
        // has read it through m_files.
        test::TestPlatform p;
        SceneObject::Create("view")->Add<Leaving>()->m_files = &p.Store;
    }
    EXPECT_THAT(Heard(), ElementsAre("saved"));
}

TEST(Frame, RunsItsPhasesInOrder) {
    test::TestPlatform p;
    for (const auto& [phase, name] : {std::pair(Phase::Input, "[input]"),
                                      {Phase::Motion, "[motion]"},
                                      {Phase::Layout, "[layout]"},
                                      {Phase::Render, "[render]"}}) {
        // The steps run long after this loop, so each lambda keeps its own copy of the pointer to
        // the literal.
        Frame::AddStep(phase, [name = name] { Hear(name); });
    }
    SceneObject::Create("all")->Add<Everything>();
    EXPECT_THAT(Heard(), ElementsAre("created", "enabled"));

    p.Step(20);
    EXPECT_THAT(Heard(), ElementsAre("[input]", "started", "outer", "inner", "update", "timer", "posted",
                                     "[motion]", "late", "[layout]", "[render]"));
    p.Step(40);
    EXPECT_THAT(Heard(),
                ElementsAre("[input]", "fixed", "fixed", "update", "inner goes on", "outer goes on",
                            "timer again", "timer", "posted again", "posted", "[motion]", "late", "[layout]",
                            "[render]", "end of frame", "still here", "disabled", "destroyed"));
    p.Step(20);
    // The object is gone, but steps belong to the frame and go on.
    EXPECT_THAT(Heard(), ElementsAre("[input]", "[motion]", "[layout]", "[render]"));
}
