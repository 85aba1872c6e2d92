#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/app/Application.h"
#include "platform/input/Input.h"
#include "platform/object/SceneObject.h"
#include "platform/template/EventValue.h"
#include "support/Devices.h"

namespace platform {
class ManualClock;
class MemoryStoreFile;
}  // namespace platform

namespace test {

class ManualWallClock;

// Content that is missing, late, or other than what is shipped.
struct ScriptedContent {
    void Add(std::string address, std::string text) const;
    void Fail(std::string address) const;
    void Hold(std::string address) const;  // stays loading until Let
    void Let(std::string address) const;
};

// One finger on the screen. Every call takes a frame.
class TestFinger {
public:
    TestFinger(class TestPlatform& platform, int finger) : m_platform(platform), m_finger(finger) {}
    TestFinger& Down(platform::Vec2 point);
    TestFinger& MoveTo(platform::Vec2 point);
    TestFinger& Up();

private:
    TestFinger& Send(platform::TouchPhase phase);
    class TestPlatform& m_platform;
    int m_finger;
    platform::Vec2 m_position;
};

// The whole platform without a window: clocks moved by hand, scripted devices, a fixed random seed, 1080 x
// 1920. One at a time; everything in it ends with it.
//
//     TestPlatform p;
//     p.Sdk.On("login", [&] { p.Sdk.Answer("didLoginCallback", account); });
//     p.RunUntil([&] { return p.IsShown("UIStart/btnEnter"); });
//     p.Tap("UIStart/btnEnter");
class TestPlatform {
public:
    TestPlatform();
    ~TestPlatform();
    TestPlatform(const TestPlatform&) = delete;
    TestPlatform& operator=(const TestPlatform&) = delete;

    // The program ends and begins anew on the same device, which keeps its files. `ended` runs in between.
    void Restart(const std::function<void()>& ended);

    // --- Time
    void Step(int64_t ms = 20);                                                 // one frame
    void Run(float seconds);                                                    // frames of 20 ms
    std::function<void()> BeforeFrame;                                          // what the world outside does
    bool RunUntil(const std::function<bool()>& condition, float seconds = 10);  // fails when time runs out
    // The clock on the wall, which the frames move on.
    void SetLocalTime(const platform::DateTime& time, int utcOffsetSeconds = 0);

    // --- What a player sees. In a path each name may stand at any depth below the one before; those that
    // are active come first.
    platform::SceneObject* Find(std::string_view path) const;  // null when there is none
    bool IsShown(std::string_view path) const;                 // false as well when there is none
    std::string TextOf(std::string_view path) const;           // without tags
    bool IsOn(std::string_view path) const;
    // Draws the present frame to a PNG, with the renderer of the game.
    void Screenshot(const std::string& file) const;

    // --- What a player does
    // Fails, saying what is in the way, when another gets touches that are meant for the widget.
    static void ExpectInReach(const platform::SceneObject* widget);
    // Down and up in the middle of the widget, which must be in reach.
    void Tap(const platform::SceneObject* widget);
    void Tap(std::string_view path);
    void Tap(platform::Vec2 point);
    static platform::Vec2 CentreOf(const platform::SceneObject* widget);
    // Where that place of a window of 1080 x 1920 is in the present one.
    static platform::Vec2 At(platform::Vec2 point);
    TestFinger Touch(int finger = 1) { return TestFinger(*this, finger); }
    void Key(platform::Key key);
    void Write(std::string text);  // into whatever has the focus
    // Runs a described handler of the view, or of the nearest object above it that has it.
    void Press(platform::SceneObject* view, std::string_view handler,
               const platform::EventValue& argument = {});
    void Press(std::string_view view, std::string_view handler, const platform::EventValue& argument = {});

private:
    void Start();

    // First made, last gone: it hears everything.
    LogBook m_log;
    std::shared_ptr<platform::ManualClock> m_clock;
    std::shared_ptr<platform::MemoryStoreFile> m_store;
    std::shared_ptr<ScriptedSdk> m_sdk;
    std::shared_ptr<ScriptedHttp> m_http;
    std::shared_ptr<ScriptedNotifications> m_notifications;
    std::shared_ptr<ScriptedAudio> m_audio;
    std::unique_ptr<ManualWallClock> m_wallClock;

public:
    LogBook& Log;
    ScriptedSdk& Sdk;
    ScriptedHttp& Http;
    ScriptedNotifications& Notifications;
    ScriptedAudio& Audio;
    platform::MemoryStoreFile& Store;  // the files behind platform::Store
    ScriptedContent Content;
};

}  // namespace test
