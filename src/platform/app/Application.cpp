/*
 * Answers what the game asks of a Linux machine: folders, a lasting device id, wall-clock time,
 * web addresses and random bytes. ReadDevice fills the shared DeviceInfo and has to run before its
 * folders and id are of use; KeepDeviceId can later store an id that could not be written then.
 * Time questions go through s_clock and accepted addresses through s_openUrl, both replaceable,
 * with the system's own as fallback. No lock guards these shared values.
 */
#include "platform/app/Application.h"

#include <openssl/rand.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <thread>

#include "base/Hex.h"
#include "platform/log/Log.h"
#include "platform/store/PrivateFile.h"

extern char** environ;

namespace platform {
namespace {

constexpr const char* FOLDER_NAME = "velmor";

class SystemWallClock : public WallClock {
public:
    int64_t UtcMicros() override {
        return std::chrono::duration_cast<std::chrono::microseconds>(
                   std::chrono::system_clock::now().time_since_epoch())
            .count();
    }
    // Asks for the offset at that very moment, since summer time changes it; east of Greenwich it
    // is positive.
    int UtcOffsetSeconds(int64_t utcMicros) override {
        const time_t seconds = static_cast<time_t>(utcMicros / 1'000'000);
        tm local{};
        localtime_r(&seconds, &local);
        return static_cast<int>(local.tm_gmtoff);
    }
    // Goes on while the machine sleeps, unlike the steady clock.
    int64_t TickCount() override {
        timespec now{};
        clock_gettime(CLOCK_BOOTTIME, &now);
        return int64_t{now.tv_sec} * 1000 + now.tv_nsec / 1'000'000;
    }
};

SystemWallClock s_systemClock;
// False once ReadDeviceId had to hand out an id it could not store, until KeepDeviceId succeeds.
bool s_isIdStored = true;
WallClock* s_clock = &s_systemClock;

std::string Environment(const char* name) {
    const char* const value = std::getenv(name);
    return value ? value : "";
}

// Relative folders in the XDG variables are to be ignored, as their rules say.
std::string FindDataFolder() {
    const std::string base = Environment("XDG_DATA_HOME");
    if (base.starts_with('/')) return base + "/" + FOLDER_NAME;
    const std::string home = Environment("HOME");
    if (home.starts_with('/')) return home + "/.local/share/" + FOLDER_NAME;
    return "/tmp/" + std::string(FOLDER_NAME) + "-" + std::to_string(getuid());
}

// "shipped" beside the program or in a folder above it, as in a build folder.
std::string FindShippedFolder() {
    namespace fs = std::filesystem;
    std::error_code error;
    fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
    // Climbs from /a/build/bin to /a/build and so on, and ends at the root, which has no relative
    // path. If the link can't be read, the folder is empty and the result is plain "shipped",
    // relative to the working folder.
    while (!fs::is_directory(folder / "shipped", error) && folder.has_relative_path()) {
        folder = folder.parent_path();
    }
    return (folder / "shipped").string();
}

std::string DeviceIdFile(const std::string& dataFolder) {
    return dataFolder + "/device-id";
}

bool IsDeviceId(const std::string& id) {
    const auto isIdCharacter = [](char c) {
        return c == '-' || (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f');
    };
    // Checks length and characters, not where the dashes stand. Upper-case digits fail, so a file
    // with them is set aside and replaced.
    return id.size() == 36 && std::all_of(id.begin(), id.end(), isIdCharacter);
}

// The player's account hangs on it. Another run of the game may make one at this moment: the first one to do so
// wins.
std::string ReadDeviceId(const std::string& dataFolder) {
    const std::string path = DeviceIdFile(dataFolder);
    std::error_code error;
    const bool isThere = std::filesystem::is_regular_file(path, error);
    std::optional<std::string> stored = ReadPrivateFile(path);
    if (stored && IsDeviceId(*stored)) return *stored;
    // Also one that can't be read: else each start would have another one.
    if (isThere) SetFileAside(path, "The device id is damaged");
    const std::string id = NewGuid();
    if (CreatePrivateFile(path, id)) return id;
    // Creating may have failed because another run was quicker: its id is then taken, so that both
    // use the same one.
    stored = ReadPrivateFile(path);
    if (stored && IsDeviceId(*stored)) return *stored;
    Log::Warning("The device id could not be stored yet.");
    s_isIdStored = false;
    return id;
}

// Starts the desktop's opener directly, with the address as one argument, and doesn't wait for it.
bool OpenWithDesktop(const std::string& url) {
    std::string program = "xdg-open", address = url;
    char* arguments[] = {program.data(), address.data(), nullptr};
    pid_t process = 0;
    if (posix_spawnp(&process, program.c_str(), nullptr, nullptr, arguments, environ) != 0) {
        Log::Warning("No program was found to open a web address with.");
        return false;
    }
    // Someone has to collect the ended process, or it would stay as a zombie; a thread of its own
    // does so while the game goes on.
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();
    return true;
}

Application::UrlOpener s_openUrl = OpenWithDesktop;

// Rounds down, where C++ rounds toward zero; b must be positive. FloorDivide(-1, 1000) is 0 - 1 =
// -1.
int64_t FloorDivide(int64_t a, int64_t b) {
    return a / b - (a % b < 0 ? 1 : 0);
}

}  // namespace

std::unique_ptr<WallClock> MakeSystemWallClock() {
    return std::make_unique<SystemWallClock>();
}

DateTime DateTime::FromUnixMs(int64_t ms) {
    using namespace std::chrono;
    constexpr int64_t DAY_MS = 86'400'000;
    const int64_t days = FloorDivide(ms, DAY_MS);
    // Thanks to the floor this is 0 to 86'399'999 even before 1970: -1 ms is day -1 with rest
    // 86'399'999, so 1969-12-31 23:59:59.999.
    const int rest = static_cast<int>(ms - days * DAY_MS);
    const sys_days day{std::chrono::days(days)};
    const year_month_day date(day);
    DateTime time;
    time.m_year = static_cast<int>(date.year());
    time.m_month = static_cast<int>(static_cast<unsigned>(date.month()));
    time.m_day = static_cast<int>(static_cast<unsigned>(date.day()));
    time.m_hour = rest / 3'600'000;
    time.m_minute = rest / 60'000 % 60;
    time.m_second = rest / 1000 % 60;
    time.m_millisecond = rest % 1000;
    time.m_weekday = static_cast<int>(weekday(day).c_encoding());
    return time;
}

int64_t DateTime::ToUnixMs() const {
    using namespace std::chrono;
    // Counting days from the first of the month lets m_day run over: 30 February 2023 becomes 2
    // March. The month itself must be 1 to 12; m_weekday is not looked at.
    const sys_days day =
        sys_days{year(m_year) / month(static_cast<unsigned>(m_month)) / 1} + std::chrono::days(m_day - 1);
    return ((day.time_since_epoch().count() * int64_t{24} + m_hour) * 60 + m_minute) * 60'000 +
           m_second * 1000 + m_millisecond;
}

void Application::KeepDeviceId() {
    if (!s_isIdStored) s_isIdStored = CreatePrivateFile(DeviceIdFile(DataFolder()), DeviceId());
}

DeviceInfo& Application::Device() {
    static DeviceInfo device;
    return device;
}

DisplayWishes& Application::Display() {
    static DisplayWishes display;
    return display;
}

void Application::ReadDevice() {
    DeviceInfo& device = Device();
    device.m_dataFolder = FindDataFolder();
    device.m_shippedFolder = FindShippedFolder();
    if (!MakePrivateFolder(device.m_dataFolder)) Log::Warning("The data folder could not be made.");
    device.m_id = ReadDeviceId(device.m_dataFolder);
    utsname system{};
    if (uname(&system) == 0) {
        device.m_model = std::string(system.sysname) + " " + system.machine;
        device.m_name = system.nodename;
    }
}

void Application::UseWallClock(WallClock* clock) {
    s_clock = clock ? clock : &s_systemClock;
}

int64_t Application::UtcTimeMs() {
    return FloorDivide(s_clock->UtcMicros(), 1000);
}

int64_t Application::UtcOffsetMs() {
    return int64_t{s_clock->UtcOffsetSeconds(s_clock->UtcMicros())} * 1000;
}

int64_t Application::LocalTimeMs() {
    return UtcTimeMs() + UtcOffsetMs();
}

// The result carries no zone, so ToUnixMs on it gives local milliseconds, not UTC.
DateTime Application::LocalTime() {
    return DateTime::FromUnixMs(LocalTimeMs());
}

int64_t Application::TickCount() {
    return s_clock->TickCount();
}

bool Application::OpenUrl(std::string_view url) {
    const auto hasScheme = [&](std::string_view scheme) {
        return url.size() > scheme.size() &&
               std::equal(scheme.begin(), scheme.end(), url.begin(),
                          [](char a, char b) { return a == (b >= 'A' && b <= 'Z' ? b - 'A' + 'a' : b); });
    };
    // Refuses spaces and control characters. Without the cast, bytes from 128 up would be negative
    // where char is signed, and UTF-8 addresses would be refused.
    const bool isPlain = std::all_of(url.begin(), url.end(),
                                     [](char c) { return static_cast<unsigned char>(c) > ' ' && c != 127; });
    if (!isPlain || !(hasScheme("https://") || hasScheme("http://") || hasScheme("market://"))) {
        Log::Warning("An address was not opened: neither http, https nor market.");
        return false;
    }
    return s_openUrl(std::string(url));
}

void Application::UseUrlOpener(UrlOpener opener) {
    s_openUrl = opener ? opener : OpenWithDesktop;
}

std::vector<uint8_t> SecureRandom(size_t count) {
    std::vector<uint8_t> bytes(count);
    // RAND_bytes returns 1 for success alone; on anything else the buffer must not be used as
    // random, so this throws.
    if (count > 0 && RAND_bytes(bytes.data(), static_cast<int>(count)) != 1) {
        throw std::runtime_error("the system gives no random bytes");
    }
    return bytes;
}

std::string NewGuid() {
    std::vector<uint8_t> bytes = SecureRandom(16);
    bytes[6] = (bytes[6] & 0x0F) | 0x40;  // version 4: random
    bytes[8] = (bytes[8] & 0x3F) | 0x80;
    std::string text;
    for (size_t i = 0; i < bytes.size(); ++i) {
        // Dashes after 4, 6, 8 and 10 bytes give groups of 8-4-4-4-12 digits: 32 digits and 4
        // dashes, the 36 characters that IsDeviceId wants.
        if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
        base::AppendHex(text, bytes[i]);
    }
    return text;
}

}  // namespace platform
