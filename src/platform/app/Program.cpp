/*
 * Takes a game from its command line to its exit code. Parse turns the words into options;
 * RunProgram then claims a log folder, opens a window unless headless, starts the platform with
 * the real services and loops in RunFrames. Each turn of the loop feeds window events to input,
 * runs one frame and then tells the window what that frame changed. A signal to end only sets a
 * flag which the loop reads, so that way out leads through Platform::Stop just as quitting does.
 */
#include "platform/app/Program.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <string_view>
#include <thread>

#include "platform/app/Application.h"
#include "platform/app/Platform.h"
#include "platform/app/Random.h"
#include "platform/audio/Audio.h"
#include "platform/graphics/Screen.h"
#include "platform/http/Http.h"
#include "platform/input/Input.h"
#include "platform/log/Log.h"
#include "platform/object/Component.h"
#include "platform/sdk/Notifications.h"
#include "platform/sdk/SdkBridge.h"
#include "platform/store/PrivateFile.h"
#include "platform/store/Store.h"
#include "platform/template/FieldType.h"
#include "platform/time/Time.h"
#include "platform/window/Window.h"

namespace platform {
namespace {

// Limits for both sides given with --size, ends included.
constexpr int MIN_SIDE = 64, MAX_SIDE = 8192;

// Written in a signal handler and read by the loop between frames. Nothing sets it back to false.
std::atomic<bool> s_isAskedToEnd = false;

// Headless leaves only the sound empty. The clock is still the machine's, so a headless run takes
// real time too.
Services RealServices(bool isHeadless) {
    Services services;
    services.m_clock = std::make_shared<SystemClock>();
    services.m_random = MakeSystemRandomSource();
    services.m_store = MakeStoreFolder(Application::DataFolder());
    services.m_http = MakeHttpClient();
    services.m_sdk = MakeDesktopSdk();
    services.m_notifications = MakeDesktopNotifications();
    if (!isHeadless) services.m_audio = MakeAudioDevice();
    return services;
}

// Each running game has a folder for its logs to itself: "logs", or "logs-2" while that one is in use. The
// claim lasts as long as the process. Empty when nothing can be written.
std::string ClaimLogs(const std::string& folder) {
    for (int number = 1; number <= 100; ++number) {
        const std::string own = number == 1 ? folder : folder + "-" + std::to_string(number);
        if (!MakePrivateFolder(own)) return "";
        // O_CLOEXEC keeps the descriptor from programs begun by exec, which could otherwise hold
        // the lock after this process has ended. O_NOFOLLOW makes the call fail if the lock is a
        // symbolic link.
        const int lock = open((own + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
        if (lock < 0) return "";
        // The lock hangs on the open descriptor, so it is left open here and the system frees it
        // when the process ends. LOCK_NB turns a folder in use into a failure at once, and the
        // next number is tried.
        if (flock(lock, LOCK_EX | LOCK_NB) == 0) return own;
        close(lock);
    }
    return "";
}

void HandleEvents(Window& window) {
    for (const WindowEvent& event : window.TakeEvents()) {
        switch (event.kind) {
            case WindowEvent::Kind::PointerMoved:
                Input::SendPointerMove(event.position);
                break;
            case WindowEvent::Kind::PointerDown:
            case WindowEvent::Kind::PointerUp:
                Input::SendButton(event.button, event.kind == WindowEvent::Kind::PointerDown, event.position);
                break;
            case WindowEvent::Kind::Wheel:
                Input::SendWheel(event.position.y);
                break;
            case WindowEvent::Kind::TouchDown:
                Input::SendTouch(event.finger, TouchPhase::Began, event.position);
                break;
            case WindowEvent::Kind::TouchMoved:
                Input::SendTouch(event.finger, TouchPhase::Moved, event.position);
                break;
            case WindowEvent::Kind::TouchUp:
                Input::SendTouch(event.finger, TouchPhase::Ended, event.position);
                break;
            case WindowEvent::Kind::Key:
                Input::SendKey(event.key);
                break;
            case WindowEvent::Kind::Text:
                Input::SendText(event.text);
                break;
            case WindowEvent::Kind::FocusLost:
                Input::LoseAll();
                break;
            case WindowEvent::Kind::Resized:
                // Asks the window instead of the event, so after several resizes in one batch the
                // present size stands.
                Application::Device().m_screenSize = window.PixelSize();
                break;
            case WindowEvent::Kind::Minimised:
                Platform::SendPause(true);
                break;
            case WindowEvent::Kind::Restored:
                Platform::SendPause(false);
                break;
            case WindowEvent::Kind::CloseAsked:
                // Only a flag: the remaining events and this turn's frame are still handled before
                // the loop ends.
                Platform::Quit();
                break;
        }
    }
}

// Text arrives only while somebody writes.
void FollowFocus(Window& window) {
    // Kept only for comparison, so that the window is told once for each change of focus and not
    // in each frame. The writing place is therefore the one at the moment of the change.
    static const Component* writing = nullptr;
    const Component* const focus = Input::Focus();
    if (focus == writing) return;
    writing = focus;
    // The cast gives null for no focus as well as for a component that takes no keys; both turn
    // text input off.
    const auto* const taker = dynamic_cast<const IKeyTaker*>(focus);
    window.SetTextInput(taker != nullptr, taker ? taker->WritingPlace() : Rect{});
}

void RunFrames(const ProgramOptions& options, Window* window) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end =
        options.m_seconds > 0
            ? Clock::now() + std::chrono::microseconds(static_cast<int64_t>(options.m_seconds * 1e6f))
            : Clock::time_point::max();
    Clock::time_point next = Clock::now();
    bool isAwake = false;
    // Looked at only between frames, so a frame once begun is always finished before the loop
    // ends.
    while (!Platform::IsQuitting() && !s_isAskedToEnd && Clock::now() < end) {
        if (window) HandleEvents(*window);
        Platform::RunFrame();
        // After the frame, since the frame's own code may have moved the focus.
        if (window) FollowFocus(*window);
        if (window && isAwake != Application::Display().m_keepsAwake) {
            isAwake = !isAwake;
            window->SetKeepsAwake(isAwake);
        }
        // A late frame isn't made up for.
        next = std::max(
            next + std::chrono::microseconds(1'000'000 / std::max(1, Application::Display().m_frameRate)),
            Clock::now());
        // At 60 frames a second a step is 16,666 us. After a frame of 10 ms this sleeps for about
        // 6.7 ms; after one of 50 ms `next` is the present, the sleep returns at once and the
        // following steps count from there. A rate of 0 or less is taken as 1.
        std::this_thread::sleep_until(next);
    }
}

}  // namespace

std::optional<ProgramOptions> ProgramOptions::Parse(int argc, const char* const* argv,
                                                    const OwnOptions& own) {
    ProgramOptions options;
    std::string problem;
    // Ends at the first problem, so the message names the first bad word and later ones are not
    // looked at.
    for (int i = 1; i < argc && problem.empty(); ++i) {
        const std::string_view word = argv[i];
        const std::string_view value = i + 1 < argc ? argv[i + 1] : "";
        if (word == "--headless" || word == "--verbose") {
            (word == "--headless" ? options.m_isHeadless : options.m_isVerbose) = true;
            // Skips the step over a value at the end of the loop; without this the word after a
            // flag would be swallowed.
            continue;
        }
        bool isGood = !value.empty();
        if (word == "--size") {
            options.m_isSizeGiven = true;
            const size_t times = value.find('x');
            // For "540x960" the x is at 3, which gives "540" and "960". Without an x the && stops
            // before anything is cut. A bad size may already stand in m_size by then, but the
            // options are not returned in that case.
            isGood = times != std::string_view::npos &&
                     detail::ParseNumber(value.substr(0, times), options.m_size.x) &&
                     detail::ParseNumber(value.substr(times + 1), options.m_size.y) &&
                     std::min(options.m_size.x, options.m_size.y) >= MIN_SIDE &&
                     std::max(options.m_size.x, options.m_size.y) <= MAX_SIDE;
        } else if (word == "--seconds") {
            // The upper limit keeps the end time in RunFrames within 64 bits even in nanoseconds:
            // 1e9 seconds are 1e18 of them, and about 9.2e18 fit.
            isGood = detail::ParseNumber(value, options.m_seconds) && options.m_seconds > 0 &&
                     options.m_seconds < 1e9f;
        } else if (word == "--screenshot") {
            options.m_screenshot = value;
        } else if (std::find_if(own.begin(), own.end(), [&](const auto& o) { return o.first == word; }) !=
                   own.end()) {
            // Given twice, an option keeps its last value.
            options.m_own[std::string(word)] = value;
        } else {
            problem = "unknown option " + std::string(word);
        }
        // An unknown last word has no value either; the check for an earlier problem keeps
        // "unknown option" as its message.
        if (problem.empty() && !isGood) problem = std::string(word) + " needs another value";
        ++i;
    }
    if (problem.empty()) return options;
    std::string ownOptions;
    for (const auto& [name, value] : own)
        ownOptions += "  " + name + " " + value;
    std::fprintf(
        stderr,
        "%s\noptions: --size WIDTHxHEIGHT  --headless  --seconds N  --screenshot FILE.png  --verbose%s\n",
        problem.c_str(), ownOptions.c_str());
    return std::nullopt;
}
std::string ProgramOptions::Own(const std::string& name) const {
    const auto it = m_own.find(name);
    return it == m_own.end() ? "" : it->second;
}

int RunProgram(const std::string& title, const ProgramOptions& options, const std::function<void()>& start) {
    const auto end = [](int) { s_isAskedToEnd = true; };
    for (const int signal : {SIGINT, SIGTERM})
        std::signal(signal, end);
    // std::signal returns the handling from before. If hangups were ignored, as under nohup, that
    // is put back.
    if (std::signal(SIGHUP, end) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);  // begun to outlive its terminal
    // Nobody reading the console, or a peer gone while it is written to, ends no game.
    std::signal(SIGPIPE, [](int) {});

    Application::ReadDevice();
    const std::string logs = ClaimLogs(Application::DataFolder() + "/logs");
    const bool hasFile = !logs.empty();
    if (hasFile) Log::OpenFile(logs);
    // Without a log folder the console is the only place left for the whole log.
    const bool isConsoleFull = options.m_isVerbose || !hasFile;
    Log::SetConsole(isConsoleFull);
    if (hasFile) std::fprintf(stderr, "The log is kept in %s/game.log\n", logs.c_str());
    std::atomic<int> exceptions = 0;
    const int sink = Log::AddSink([&](const LogEntry& entry) {
        // Adds 1 for an exception and 0 for anything else; a headless run's exit code rests on
        // this count.
        exceptions += entry.m_kind == LogKind::Exception;
        if (!isConsoleFull && (entry.m_kind == LogKind::Error || entry.m_kind == LogKind::Exception)) {
            std::fprintf(stderr, "%s: %s\n", LogKindName(entry.m_kind), entry.m_text.c_str());
        }
    });

    // Stays as it is when headless; with a window, the size in pixels that it really got replaces
    // it below.
    Application::Device().m_screenSize = options.m_size;
    std::shared_ptr<Window> window;
    if (!options.m_isHeadless) {
        window = Window::Open(title, options.m_size, !options.m_isSizeGiven);
        if (!window) {
            std::fprintf(stderr, "No window can be opened here; --headless runs without one.\n");
            return 1;
        }
        Application::Device().m_screenSize = window->PixelSize();
    }

    Platform::Start(RealServices(options.m_isHeadless));
    if (window) Screen::UseWindow(window);
    bool isGood = true;
    try {
        start();
        RunFrames(options, window.get());
        // Must come before Platform::Stop, which destroys the scenes. Not reached when `start` or
        // a frame threw.
        if (!options.m_screenshot.empty()) isGood = Screen::Save(options.m_screenshot);
    } catch (...) {
        Log::Caught("main loop");
        isGood = false;
    }
    // The sink and the log file are let go only after this, so what is logged while the scenes are
    // destroyed is still written and its exceptions still count.
    Platform::Stop();
    Screen::UseWindow(nullptr);
    Log::RemoveSink(sink);
    Log::CloseFile();
    // A logged exception fails only a headless run; with a window the code is 1 just for a failed
    // screenshot or an exception that left the main loop.
    return isGood && !(options.m_isHeadless && exceptions > 0) ? 0 : 1;
}

}  // namespace platform
