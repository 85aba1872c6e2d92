/*
 * Stress test for object lifetimes: the callbacks of a component carry out random acts on random
 * objects, such as destroying, cloning, moving or switching them off, their own included. Each of
 * 150 seeds runs 30 frames on a fresh platform, and acts set off callbacks that act again, within
 * a budget per frame. Writing to m_memory before and after an act shows whether the component's
 * memory is still there, and s_living must be back at 0 once the platform has ended.
 */
#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "platform/app/Platform.h"
#include "platform/app/Random.h"
#include "platform/object/Scenes.h"
#include "platform/routine/Routine.h"
#include "platform/rx/Signal.h"
#include "platform/rx/Timers.h"
#include "support/TestPlatform.h"

using namespace platform;

namespace {

// Whatever calls it, it may do anything to any object, its own included, and goes on to use its own memory.
class Meddler : public Component {
public:
    static inline int s_actsLeft = 0;  // in this frame, for acts lead to others
    static inline int s_living = 0;
    static inline std::vector<Ref<SceneObject>> s_objects;

    static SceneObject* Make(SceneObject* parent) {
        SceneObject* const object = SceneObject::Create("object", parent);
        // Listed before Add, because Add runs OnCreated, which acts at once and may already pick
        // this object.
        s_objects.push_back(object);
        object->Add<Meddler>();
        return object;
    }

    void OnCreated() override {
        ++s_living;
        Act();
    }
    void OnEnabled() override { Act(); }
    void OnDisabled() override { Act(); }
    void OnStarted() override { Act(); }
    void OnUpdate() override { Act(); }
    void OnLateUpdate() override { Act(); }
    void OnFixedStep() override { Act(); }
    void OnDestroyed() override {
        Act();
        --s_living;
    }

private:
    // Acts once more when the routine's frame goes, whether it ran to its end or was stopped while
    // waiting, so routines must go before the component's memory does.
    struct Guard {
        Meddler* m_self;
        ~Guard() { m_self->Act(); }
    };
    Routine Run() {
        const Guard guard{this};
        co_await NextFrame();
        // Comes true one time in three, as Range leaves out its upper bound. The act before it may
        // stop the very routine that is waiting.
        const Until condition{[this] {
            Act();
            return Random::Range(0, 3) == 0;
        }};
        co_await condition;
        Act();
        co_await EndOfFrame();
    }

    static SceneObject* Pick() {
        // Entries may be long gone, so it draws up to 20 times and otherwise makes a new object.
        for (int i = 0; i < 20; ++i) {
            const int index = Random::Range(0, static_cast<int>(s_objects.size()));
            if (SceneObject* const object = s_objects[static_cast<size_t>(index)].Get()) return object;
        }
        return Make(nullptr);
    }

    void Act() {
        m_memory += '.';
        // Ends the chain of acts setting off acts, which could otherwise recurse without limit.
        if (--s_actsLeft < 0) return;
        SceneObject* const object = Random::Range(0, 3) ? Pick() : Object();
        SceneObject* const other = Pick();
        const auto later = [this] { Act(); };
        // These run before Act returns and may refer to its locals; later outlives the call and so
        // captures only this.
        const std::function<void()> acts[] = {
            [&] { object->Destroy(); },
            [&] { object->DestroyNow(); },
            [&] { object->SetActive(!object->IsActiveSelf()); },
            [&] { object->SetActive(true); },
            [&] { Make(object); },
            [&] { Make(object); },
            [&] { s_objects.push_back(Clone(object, other)); },
            [&] { object->Add<Meddler>(); },
            [&] { object->Add<Meddler>()->Destroy(); },
            [&] { SetEnabled(!Enabled()); },
            [&] { Destroy(); },
            [&] {
                // Moving an object below its own descendant would close a ring of parents.
                if (!other->IsUnder(object)) object->SetParent(other);
            },
            [&] { Scenes::KeepAcrossScenes(object); },
            [&] {
                if (Object()->IsActive()) Start(Run());
            },
            [&] { StopRoutines(); },
            [&] { AfterFrames(this, 1, later); },
            [&] { Post(this, later); },
            [&] { m_signal.Subscribe(later).EndWith(Disposer()); },
            [&] { m_signal.Raise(); },
        };
        acts[Random::Range(0, static_cast<int>(std::size(acts)))]();
        // Reached even if the act has just destroyed this component.
        m_memory += '.';
    }

    Signal<> m_signal;
    std::string m_memory;
};

}  // namespace

// Runs under the address sanitiser too.
TEST(Hooks, MayDoAnythingToAnybody) {
    for (uint64_t seed = 0; seed < 150; ++seed) {
        SCOPED_TRACE(seed);
        Meddler::s_living = 0;
        {
            test::TestPlatform p;
            Random::SetSeed(seed);
            for (int frame = 0; frame < 30; ++frame) {
                Meddler::s_actsLeft = 40;
                Meddler::Make(nullptr);
                p.Step();
            }
            // A fresh budget for the acts set off while the platform ends with this scope.
            Meddler::s_actsLeft = 40;
        }
        EXPECT_EQ(Meddler::s_living, 0) << "who was created must be told of the end, once";
        Meddler::s_objects.clear();
    }
}
