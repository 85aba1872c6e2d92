/*
 * Holds work that threads ask for until the Posted phase of a later frame, and starts and stops
 * the modules around it. PostToLaterFrame stamps work with s_frame and queues it under the mutex;
 * RunDue, added as a frame step by StartOutside, takes out what an earlier frame asked for and
 * runs it in order. StopOutside saves the store, stops the modules and drops what still waits.
 */
#include "platform/app/LaterFrame.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <vector>

#include "platform/app/Frame.h"
#include "platform/app/Platform.h"
#include "platform/app/Random.h"
#include "platform/local/Phrase.h"
#include "platform/log/Log.h"
#include "platform/motion/Clips.h"
#include "platform/motion/Effects.h"
#include "platform/physics/Physics.h"
#include "platform/rx/Signal.h"
#include "platform/store/Store.h"
#include "platform/template/Classes.h"
#include "platform/time/Time.h"
#include "platform/ui/RegisterUi.h"

namespace platform::detail {
namespace {

void RegisterClasses() {
    Classes::Add<BoxCollider>("BoxCollider");
    Classes::Add<CapsuleCollider>("CapsuleCollider");
    Classes::Add<FlatCollider>("FlatCollider");
    Classes::Add<Terrain>("Terrain");
    Classes::Add<TweenPlayer>("TweenPlayer");
    Classes::Add<ClipPlayer>("ClipPlayer");
    Classes::Add<Animator>("Animator");
    Classes::Add<ParticleSystem>("ParticleSystem");
    Classes::Add<EffectComponent>("EffectComponent");
    Classes::Add<Phrase>("Phrase");
}

struct Later {
    int64_t m_askedIn;  // frame
    Owner m_owner;
    std::function<void()> m_work;
};

std::mutex s_mutex;  // guards s_waiting alone
std::vector<Later> s_waiting;
// A copy of the frame number, atomic so that PostToLaterFrame can read it on another thread.
std::atomic<int64_t> s_frame = 0;

void RunDue() {
    const int64_t frame = Time::Frame();
    s_frame = frame;
    std::vector<Later> due;
    {
        const std::lock_guard lock(s_mutex);
        // Work stamped 7 stays when frame 7 gets here and runs in frame 8; being stable, the
        // partition keeps the order of posting.
        const auto firstLater = std::stable_partition(
            s_waiting.begin(), s_waiting.end(), [&](const Later& later) { return later.m_askedIn < frame; });
        due.assign(std::move_iterator(s_waiting.begin()), std::move_iterator(firstLater));
        s_waiting.erase(s_waiting.begin(), firstLater);
    }
    // The lock is released by now, so work may post again without a deadlock.
    for (Later& later : due) {
        // Asked just before each call, as earlier work in this batch may have ended the owner.
        if (later.m_owner.IsGone()) continue;
        try {
            later.m_work();
        } catch (...) {
            LogCallbackException("late answer");
        }
        later.m_work = nullptr;  // what it holds goes in order, too
    }
}

}  // namespace

void PostToLaterFrame(const Owner& owner, std::function<void()> work) {
    const std::lock_guard lock(s_mutex);
    s_waiting.push_back({s_frame, owner, std::move(work)});
}

// Each module's own beginning and end.
void StartHttp();
void StopHttp();
void StartSdk();
void StopSdk();
void StartAudio();
void StopAudio();
void StartContent();
void StopContent();
void StartMotion();

void StartOutside() {
    s_frame = Time::Frame();
    Frame::AddStep(Phase::Input, [] { s_frame = Time::Frame(); });
    Frame::AddStep(Phase::Posted, RunDue);

    Log::ForgetFirsts();
    RegisterClasses();
    RegisterUi();
    const Services& services = Platform::Outside();
    Store::Open(services.m_store);
    Random::SetSeed(services.m_random ? services.m_random->Seed() : 1);
    StartHttp();
    StartSdk();
    StartAudio();
    StartContent();
    StartMotion();
}

void StopOutside() {
    Store::Save();
    StopHttp();
    StopSdk();
    StopAudio();
    StopContent();
    // Declared before the lock, so it is destroyed after the unlock: what the dropped work holds
    // may then post again in its destructor without a deadlock.
    std::vector<Later> dropped;
    const std::lock_guard lock(s_mutex);
    dropped.swap(s_waiting);
}

}  // namespace platform::detail
