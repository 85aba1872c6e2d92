#pragma once

#include <memory>

#include "platform/time/Time.h"

namespace platform {

class IAudioDevice;
class IHttpClient;
class INotificationCentre;
class IRandomSource;
class ISdk;
class IStoreFile;
struct KeyEvent;

// Where frames get their time from.
class IClock {
public:
    virtual ~IClock() = default;
    // Since the clock's making; moves all the time.
    virtual TimeSpan Now() = 0;
    // The most scaled time that one frame may hand out: a stall is not caught up.
    virtual TimeSpan LongestFrame() const = 0;
};

// The machine's clock, for the window.
class SystemClock : public IClock {
public:
    SystemClock();
    TimeSpan Now() override;
    TimeSpan LongestFrame() const override { return TimeSpan::FromMs(333); }

private:
    int64_t m_startNs;
};

// Moved by hand, for tests and headless runs.
class ManualClock : public IClock {
public:
    void Advance(TimeSpan time) { m_now += time; }
    TimeSpan Now() override { return m_now; }
    TimeSpan LongestFrame() const override { return TimeSpan::FromMs(int64_t{1} << 40); }

private:
    TimeSpan m_now;
};

// The outside world. What is left empty gets a silent stand-in.
struct Services {
    std::shared_ptr<IClock> m_clock;
    std::shared_ptr<IRandomSource> m_random;
    std::shared_ptr<IStoreFile> m_store;
    std::shared_ptr<IHttpClient> m_http;
    std::shared_ptr<ISdk> m_sdk;
    std::shared_ptr<INotificationCentre> m_notifications;
    std::shared_ptr<IAudioDevice> m_audio;
};

class Platform {
public:
    static void Start(Services services);
    static void RunFrame();
    // Tells OnApplicationQuit, then destroys the scenes, newest first.
    static void Stop();
    static bool IsRunning();
    static const Services& Outside();

    // The main loop ends after this frame.
    static void Quit();
    static bool IsQuitting();

    // For the window: to every active component that listens.
    static void SendPause(bool isPaused);
    static void SendKey(const KeyEvent& event);
};

}  // namespace platform
