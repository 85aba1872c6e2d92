#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/math/Vec.h"

namespace platform {

// What the program knows about the machine it runs on. Filled at start; tests write into it.
struct DeviceInfo {
    Int2 m_screenSize{1080, 1920};
    bool m_isMobile = false;
    std::string m_dataFolder;     // the user's own: store, keys, logs, downloads
    std::string m_shippedFolder;  // what came with the program, read only
    std::string m_id;             // random, made at the first run, the same ever after
    std::string m_model;
    std::string m_name;
};

// How the game wants to be shown. Here pictures are always as fine as the window.
struct DisplayWishes {
    int m_frameRate = 60;
    Int2 m_resolution;  // only kept
    bool m_keepsAwake = false;
    int m_qualityLevel = 5;  // 0 to 5, the best: see render/Fineness.h
};

// The user's clock on the wall, which may jump; game time is Time's affair.
class WallClock {
public:
    virtual ~WallClock() = default;
    virtual int64_t UtcMicros() = 0;  // since 1970
    virtual int UtcOffsetSeconds(int64_t utcMicros) = 0;
    virtual int64_t TickCount() = 0;  // milliseconds since some start
};
std::unique_ptr<WallClock> MakeSystemWallClock();

// A date and time of day without zone.
struct DateTime {
    int m_year = 1970, m_month = 1, m_day = 1;
    int m_hour = 0, m_minute = 0, m_second = 0, m_millisecond = 0;
    int m_weekday = 4;  // 0 is Sunday
    bool operator==(const DateTime&) const = default;

    static DateTime FromUnixMs(int64_t ms);
    int64_t ToUnixMs() const;
};

// The running program and its surroundings.
class Application {
public:
    static DeviceInfo& Device();
    static Int2 ScreenSize() { return Device().m_screenSize; }
    static bool IsMobile() { return Device().m_isMobile; }
    static const std::string& DataFolder() { return Device().m_dataFolder; }
    static const std::string& ShippedFolder() { return Device().m_shippedFolder; }
    static const std::string& DeviceId() { return Device().m_id; }
    static const std::string& DeviceModel() { return Device().m_model; }
    static const std::string& DeviceName() { return Device().m_name; }

    static DisplayWishes& Display();
    static void SetFrameRate(int framesPerSecond) { Display().m_frameRate = framesPerSecond; }
    static void SetResolution(Int2 size) { Display().m_resolution = size; }
    static void KeepAwake(bool isOn) { Display().m_keepsAwake = isOn; }
    static int QualityLevel() { return Display().m_qualityLevel; }
    static void SetQualityLevel(int level) { Display().m_qualityLevel = level; }

    // Folders by the XDG rules, made when missing and closed to other users; device id and names.
    static void ReadDevice();
    // Tries again where a full disk has kept the device's id from being stored.
    static void KeepDeviceId();

    // The clock behind the operations below; the system's until another is set. Not owned.
    static void UseWallClock(WallClock* clock);
    static DateTime LocalTime();
    static int64_t LocalTimeMs();  // since 1970-01-01 00:00 local time
    static int64_t UtcTimeMs();    // since 1970-01-01 00:00 UTC
    static int64_t UtcOffsetMs();  // local time minus UTC, now
    static int64_t TickCount();

    // False when refused: only http, https and market addresses are opened, and no shell sees them.
    static bool OpenUrl(std::string_view url);
    // What OpenUrl hands an accepted address to; tests put their own here.
    using UrlOpener = bool (*)(const std::string& url);
    static void UseUrlOpener(UrlOpener opener);
};

std::string NewGuid();  // 36 lower-case characters
std::vector<uint8_t> SecureRandom(size_t count);

}  // namespace platform
