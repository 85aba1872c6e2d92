#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/app/Application.h"
#include "platform/time/Time.h"

namespace VelmorGames {

using platform::DateTime;
using platform::TimeSpan;

enum class Weekday { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

// The server's clock, and the calendar that features reckon with. Three kinds of time:
//   server time        Unix milliseconds (int64)
//   universal date     DateTime of it
//   server-local date  DateTime moved by the server's zone, so that it reads like a clock there
// Between synchronisations time runs on the device's tick counter, never on its clock.
class TimerUtil {
public:
    static constexpr double S2MS = 1000.0;
    static constexpr double MS2S = 0.001;
    static constexpr int H2M = 60;
    static constexpr int H2MS = 3'600'000;
    static constexpr double DAY2MS = 86'400'000.0;
    static constexpr int64_t DAY_MS = 86'400'000;  // the same for sums of server time

    static void SetServerTimeInfo(int64_t unixTimestamp, int timeZoneRawOffset);
    static bool IsStartTime();       // synchronised at least once
    static int64_t StartGameTime();  // server time at the last synchronisation
    static int TimeZoneRawOffset();  // milliseconds; server-local = universal + offset
    static void Reset();             // as before the first synchronisation

    static int64_t CurDateTimeUnix();
    // Throws std::logic_error before the first synchronisation, like everything built on it.
    static DateTime CurDateTime();

    static DateTime GetDateTime(int64_t milliseconds) { return DateTime::FromUnixMs(milliseconds); }
    static int64_t ToUnixTimestamp(const DateTime& universal) { return universal.ToUnixMs(); }
    static int64_t ToTimestamp(const DateTime& universal) { return universal.ToUnixMs() / 1000; }  // seconds
    static int64_t GetUnixTimeByDateTime(const DateTime& universal, bool useMS) {
        return useMS ? ToUnixTimestamp(universal) : ToTimestamp(universal);
    }
    static DateTime ToLocalServerDateTime(const DateTime& universal);
    static DateTime ToUtcTimeFromServerTime(const DateTime& serverLocal);

    // The server-local midnight that begins the day of `unixTime` (0: now), moved by `addDays`.
    static int64_t GetZeroTime(int addDays, int64_t unixTime = 0);
    static int64_t GetTomorrowZeroTime() { return GetZeroTime(1); }
    // The next Monday's midnight: by the universal weekday, and by the server-local one after `unixTime` (0: now).
    static int64_t GetWeekendZeroTime();
    static int64_t GetWeekendZeroTime2(int64_t unixTime = 0);
    // The last refresh at or before `time`, moved by `addDays`. The result is the server-local clock
    // read as if it were universal: compare it with other such times only.
    static int64_t GetDayRefreshDateTime(int64_t time, TimeSpan refreshPoint, int addDays);
    // The refresh on the server-local day of `time`, in the same form.
    static int64_t GetRefreshDateTime(int64_t time, TimeSpan refreshPoint);
    // The next time that it is this weekday and time of day there, as a universal date.
    static DateTime GetWeekendRefreshTime(Weekday week, TimeSpan refreshTime);
    // When the month after that of `unixTime` (0: now) begins there; and when the next half does.
    static DateTime GetNextMonth4LocalTime(int64_t unixTime = 0);
    static DateTime GetHalfMonth4LocalTime();

    static int64_t GetTimeOfDuration(int type, int num);  // ms; type 1: days, else hours
    static TimeSpan GetRemainTime(int64_t currentSecond, int64_t targetSecond);
    // "01:02:05"; negative parts read as 0.
    static std::string FormatHMS(int second);
    static std::string FormatHMS(int hour, int minute, int second);
    static std::string FormatHM(int hour, int minute);
    static std::string FormatMS(int minute, int second);

    // --- The device's own clock.
    static bool IsNight();  // before 6 or from 18 o'clock on
    static int NowTimestamp();
    static int GetMSTime();
    static int64_t GetUTCSecondsByUnix();
    static int64_t GetCurrentSecondsByUnix() { return GetUTCSecondsByUnix(); }
    static int64_t GetLocalSecondsByUnix();
    static DateTime GetTimeTickFromUnixTick(std::string_view timeStamp);  // local; 1970 for no number
    static TimeSpan GetRemainTimeFromNextDayToNow(int nextDays, int hour, int minute, int second);
    static std::string GetDateTime();  // "2024-1-2_3:4:5_678"
};

}  // namespace VelmorGames
