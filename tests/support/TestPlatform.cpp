/*
 * Runs the platform inside a test, on clocks, services and a random seed that the test controls.
 * The constructor sets what is shared by the whole process, such as wall clock, device and
 * display, before it starts the platform, and the destructor undoes this after stopping it. Step
 * moves all clocks by the same amount and then runs one frame; Run and RunUntil are loops around
 * it. Looking things up goes through Find, which searches the object trees of the scenes, and
 * IsShown, TextOf, IsOn and Press by path build on its answer.
 */
#include "support/TestPlatform.h"

#include <unistd.h>

#include <atomic>
#include <filesystem>

#include "look/RegisterLook.h"
#include "platform/app/Platform.h"
#include "platform/app/Random.h"
#include "platform/content/Content.h"
#include "platform/graphics/Screen.h"
#include "platform/object/Scenes.h"
#include "platform/object/UiRect.h"
#include "platform/store/Store.h"
#include "platform/template/Description.h"
#include "platform/text/TextLayout.h"
#include "platform/ui/Canvas.h"

namespace test {

using namespace platform;

// Moved by the frames alone, so that a run is the same on every day of the year.
class ManualWallClock : public WallClock {
public:
    // Log lines of every thread ask for the time.
    std::atomic<int64_t> m_utcMicros =
        DateTime{.m_year = 2024, .m_month = 3, .m_day = 14, .m_hour = 12}.ToUnixMs() * 1000;
    int m_offsetSeconds = 0;
    std::atomic<int64_t> m_ticks = 0;

    int64_t UtcMicros() override { return m_utcMicros; }
    int UtcOffsetSeconds(int64_t) override { return m_offsetSeconds; }
    int64_t TickCount() override { return m_ticks; }
};

namespace {

// Start makes a new one each time, so a restarted platform gets the same seed as the first.
struct FixedSeed : IRandomSource {
    uint64_t Seed() override { return 20240314; }
};

// Active ones before the others, nearer ones before those deeper down.
SceneObject* FindBelow(const std::vector<SceneObject*>& objects, std::string_view path) {
    // "a/b/c" splits into "a" and the rest "b/c". Without a slash, find gives npos and substr
    // takes the whole path as the name.
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    std::vector<SceneObject*> level = objects, hidden;
    std::vector<SceneObject*> matches, hiddenMatches;
    // Goes down one level at a time, through matching objects as well, so matches are gathered
    // from the shallowest to the deepest.
    while (!level.empty()) {
        std::vector<SceneObject*> next;
        for (SceneObject* object : level) {
            if (object->Name() == name) (object->IsActive() ? matches : hiddenMatches).push_back(object);
            next.insert(next.end(), object->Children().begin(), object->Children().end());
        }
        level.swap(next);
    }
    // Inactive matches go behind all active ones, however near the top they are.
    matches.insert(matches.end(), hiddenMatches.begin(), hiddenMatches.end());
    if (slash == std::string_view::npos) return matches.empty() ? nullptr : matches.front();
    SceneObject* inactive = nullptr;
    for (SceneObject* match : matches) {
        // Each match has to be tried: with two objects "a" of which the second alone holds "b",
        // the path "a/b" is found by going on past the first.
        SceneObject* const found = FindBelow(match->Children(), path.substr(slash + 1));
        if (found && found->IsActive()) return found;
        // Keeps the first inactive find as a fallback; a null leaves the place free for a later
        // match.
        if (!inactive) inactive = found;
    }
    return inactive;
}

std::string Roots() {
    std::string names;
    for (const Scene* scene : Scenes::All()) {
        for (const SceneObject* root : scene->Roots())
            names += " " + root->Name();
    }
    return names;
}

}  // namespace

// The struct holds no state, as the script lives in ContentScript. That is why these methods can
// be const.
void ScriptedContent::Add(std::string address, std::string text) const {
    ContentScript::Add(std::move(address), std::move(text));
}
void ScriptedContent::Fail(std::string address) const {
    ContentScript::Fail(std::move(address));
}
void ScriptedContent::Hold(std::string address) const {
    ContentScript::Hold(std::move(address));
}
void ScriptedContent::Let(std::string address) const {
    ContentScript::Let(std::move(address));
}

// The public references bind to what the private members hold. Members are initialised in the
// order of their declaration, so those pointers must stay declared before the references.
TestPlatform::TestPlatform()
    : m_clock(std::make_shared<ManualClock>()),
      m_store(std::make_shared<MemoryStoreFile>()),
      m_sdk(std::make_shared<ScriptedSdk>()),
      m_http(std::make_shared<ScriptedHttp>()),
      m_notifications(std::make_shared<ScriptedNotifications>()),
      m_audio(std::make_shared<ScriptedAudio>()),
      m_wallClock(std::make_unique<ManualWallClock>()),
      Log(m_log),
      Sdk(*m_sdk),
      Http(*m_http),
      Notifications(*m_notifications),
      Audio(*m_audio),
      Store(*m_store) {
    EXPECT_FALSE(Platform::IsRunning()) << "one TestPlatform at a time";
    platform::Log::SetConsole(false);
    // A raw pointer is handed over while m_wallClock stays the owner, so the destructor has to
    // take it back before the member goes.
    Application::UseWallClock(m_wallClock.get());
    DeviceInfo& device = Application::Device();
    // Clears what an earlier test in the same process may have set.
    device = {};
    // The process id keeps apart the files of test programs that run at the same time.
    device.m_dataFolder = "/tmp/velmor-test-" + std::to_string(getpid());
    device.m_shippedFolder = VELMOR_SHIPPED;
    device.m_id = "11111111-2222-3333-4444-555555555555";
    device.m_model = "Test";
    device.m_name = "test";
    Application::Display() = {};

    look::RegisterLook();
    Start();
}

// The services other than the random source are shared with this object and outlive a Stop. This
// is how the store keeps its files over a Restart.
void TestPlatform::Start() {
    Services services;
    services.m_clock = m_clock;
    services.m_random = std::make_shared<FixedSeed>();
    services.m_store = m_store;
    services.m_http = m_http;
    services.m_sdk = m_sdk;
    services.m_notifications = m_notifications;
    services.m_audio = m_audio;
    Platform::Start(std::move(services));
}

TestPlatform::~TestPlatform() {
    // Stopped first, while the wall clock and the data folder are still there.
    Platform::Stop();
    Application::UseWallClock(nullptr);
    // With an error code remove_all reports a failed removal instead of throwing, which a
    // destructor must not do.
    std::error_code ignored;
    std::filesystem::remove_all(Application::DataFolder(), ignored);
    platform::Log::SetConsole(true);
}

// `ended` runs while no platform is running, so it can change stored files before the next start.
// It must not be empty, as calling an empty std::function throws.
void TestPlatform::Restart(const std::function<void()>& ended) {
    Platform::Stop();
    ended();
    Start();
}

void TestPlatform::Step(int64_t ms) {
    m_clock->Advance(TimeSpan::FromMs(ms));
    // The wall clock counts microseconds and the ticks milliseconds: a frame of 20 ms adds 20000
    // and 20.
    m_wallClock->m_utcMicros += ms * 1000;
    m_wallClock->m_ticks += ms;
    // Called after the clocks have moved but before the frame, so the frame already meets what it
    // brings.
    if (BeforeFrame) BeforeFrame();
    Platform::RunFrame();
}

void TestPlatform::Run(float seconds) {
    // The last frame takes what is left: 0.25 s gives twelve frames of 20 ms and one of 10.
    for (int64_t ms = TimeSpan::FromSeconds(seconds).MsUp(); ms > 0; ms -= 20)
        Step(std::min<int64_t>(ms, 20));
}

bool TestPlatform::RunUntil(const std::function<bool()>& condition, float seconds) {
    // The condition is asked before the time is checked. One that already holds costs no frame,
    // and one that comes true in the last frame still counts.
    for (int64_t ms = TimeSpan::FromSeconds(seconds).MsUp(); !condition(); ms -= 20) {
        if (ms <= 0) {
            ADD_FAILURE() << "still waiting after " << seconds << " s; objects there:" << Roots();
            return false;
        }
        Step();
    }
    return true;
}

void TestPlatform::SetLocalTime(const DateTime& time, int utcOffsetSeconds) {
    m_wallClock->m_offsetSeconds = utcOffsetSeconds;
    // The time given is local, so the offset is taken off to get UTC: 12:00 with an offset of 3600
    // is stored as 11:00. The ticks and the game's clock stay as they are.
    m_wallClock->m_utcMicros = (time.ToUnixMs() - int64_t{utcOffsetSeconds} * 1000) * 1000;
}

SceneObject* TestPlatform::Find(std::string_view path) const {
    SceneObject* inactive = nullptr;
    for (const Scene* scene : Scenes::All()) {
        SceneObject* const found = FindBelow(scene->Roots(), path);
        // An active object in a later scene wins over an inactive one in an earlier scene.
        if (found && found->IsActive()) return found;
        if (!inactive) inactive = found;
    }
    return inactive;
}

bool TestPlatform::IsShown(std::string_view path) const {
    const SceneObject* const object = Find(path);
    if (!object || !object->IsActive()) return false;
    // A group hides all that stands below it, so every ancestor is asked, not just the object
    // itself.
    for (const SceneObject* o = object; o; o = o->Parent()) {
        const CanvasGroup* const group = o->Get<CanvasGroup>();
        if (group && (group->IsHidden() || group->Alpha() <= 0)) return false;
    }
    return true;
}

std::string TestPlatform::TextOf(std::string_view path) const {
    SceneObject* const object = Find(path);
    if (!object) {
        ADD_FAILURE() << "there is no '" << path << "'";
        return {};
    }
    bool hasText = false;
    for (Component* component : object->InChildren<Component>(true)) {
        // Reading through the description finds a field called "text" in a component of whatever
        // type.
        const Description d(component, Description::Wanted::Fields);
        for (const Description::Entry& entry : d.Entries()) {
            if (entry.m_name != "text" || entry.m_type->m_kind != FieldKind::Text) continue;
            // A button without a text of its own has a label.
            const std::string text = PlainText(entry.m_type->m_print(entry.m_field));
            if (!text.empty()) return text;
            // Tells a text that is empty, which is a valid answer, from an object without any
            // text, which is a failure.
            hasText = true;
        }
    }
    if (hasText) return {};
    ADD_FAILURE() << "'" << path << "' has no text";
    return {};
}

bool TestPlatform::IsOn(std::string_view path) const {
    SceneObject* const object = Find(path);
    if (!object) {
        ADD_FAILURE() << "there is no '" << path << "'";
        return false;
    }
    // Looks at the object's own components, not at those below it as TextOf does.
    for (Component* component : object->Components()) {
        const Description d(component, Description::Wanted::Fields);
        for (const Description::Entry& entry : d.Entries()) {
            if (entry.m_name == "on" && entry.m_type->m_kind == FieldKind::Bool) {
                return *static_cast<const bool*>(entry.m_field);
            }
        }
    }
    ADD_FAILURE() << "'" << path << "' is no switch";
    return false;
}

void TestPlatform::Screenshot(const std::string& file) const {
    EXPECT_TRUE(Screen::Save(file));
}

// Calls the handler directly, without a touch. Whether the view is in reach isn't checked and no
// frame is run, so the caller has to step.
void TestPlatform::Press(SceneObject* view, std::string_view handler, const EventValue& argument) {
    if (!view) {
        ADD_FAILURE() << "no view to call " << handler << " on";
    } else if (!CallNearestHandler(view, handler, argument)) {
        ADD_FAILURE() << view->Path() << " has no handler " << handler;
    }
}

void TestPlatform::Press(std::string_view view, std::string_view handler, const EventValue& argument) {
    Press(Find(view), handler, argument);
}

}  // namespace test
