/*
 * Carries the server's time forward with the device's tick count and derives the game's refresh
 * points from it. SetServerTimeInfo fills the one shared clock and has to come first: until then
 * some functions throw and others count from zero. Two kinds of milliseconds are in use, Unix time
 * and server-local time, which is Unix time plus the zone offset, so check which one a function
 * takes and returns. The last group reads the device's own clock and doesn't touch the shared one.
 */
#include "framework/services/TimerUtil.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "framework/util/Format.h"
#include "platform/log/Log.h"

namespace VelmorGames {
namespace {

using platform::Application;

constexpr int64_t SECOND_MS = 1000;
constexpr int64_t HOUR_MS = 3'600'000;
constexpr int64_t DAY_MS = 86'400'000;
constexpr int64_t WEEK_DAYS = 7;
constexpr int64_t LAST_TIME = 253'402'300'799'999;  // of the year 9999

struct ServerClock {
    bool m_isRunning = false;
    // The tick count at the moment when m_startTime was taken; the two belong together and are
    // only set as a pair.
    int64_t m_startTicks = 0;
    int64_t m_startTime = 0;
    // Milliseconds to add to Unix time for the server's local time.
    int m_zoneOffset = 0;
};
ServerClock s_clock;

int64_t Elapsed() {
    return Application::TickCount() - s_clock.m_startTicks;
}

int64_t NowOrThrow() {
    if (!s_clock.m_isRunning) {
        constexpr const char* TEXT = "need SetServerTimeInfo before used";
        platform::Log::Error(TEXT);
        throw std::logic_error(TEXT);
    }
    return s_clock.m_startTime + Elapsed();
}

// The midnight that begins a date, as the same kind of time.
int64_t DateOf(int64_t ms) {
    // The second remainder serves times before 1970, where % is negative: -1 gives -86'400'000,
    // the midnight before, and not 0.
    return ms - ((ms % DAY_MS) + DAY_MS) % DAY_MS;
}

int64_t LocalNow() {
    return NowOrThrow() + s_clock.m_zoneOffset;
}
// 0 for now.
DateTime LocalDate(int64_t unixTime) {
    return DateTime::FromUnixMs(unixTime > 0 ? unixTime + s_clock.m_zoneOffset : LocalNow());
}

// The way back from LocalNow and DateOf sums, which are shifted by the zone and no Unix times.
DateTime UniversalOf(int64_t serverLocalMs) {
    return DateTime::FromUnixMs(serverLocalMs - s_clock.m_zoneOffset);
}

int64_t DaysToNextMonday(int weekday) {
    // Counts from Sunday as 0: Sunday gives 1, Saturday 2, and Monday 7, so the result is never
    // the same day.
    return (WEEK_DAYS - weekday) % WEEK_DAYS + 1;
}

}  // namespace

// Each call starts the clock afresh, so the server's time can jump, backwards too.
void TimerUtil::SetServerTimeInfo(int64_t unixTimestamp, int timeZoneRawOffset) {
    // Whatever the server says, it stays a date that can be counted on from.
    s_clock = {true, Application::TickCount(), std::clamp<int64_t>(unixTimestamp, 0, LAST_TIME),
               timeZoneRawOffset};
}

bool TimerUtil::IsStartTime() {
    return s_clock.m_isRunning;
}
int64_t TimerUtil::StartGameTime() {
    return s_clock.m_startTime;
}
int TimerUtil::TimeZoneRawOffset() {
    return s_clock.m_zoneOffset;
}
void TimerUtil::Reset() {
    s_clock = {};
}

int64_t TimerUtil::CurDateTimeUnix() {
    // Doesn't throw before the server's time is known; it then gives the bare tick count.
    return s_clock.m_startTime + Elapsed();
}

DateTime TimerUtil::CurDateTime() {
    return DateTime::FromUnixMs(NowOrThrow());
}

DateTime TimerUtil::ToLocalServerDateTime(const DateTime& universal) {
    return DateTime::FromUnixMs(universal.ToUnixMs() + s_clock.m_zoneOffset);
}

DateTime TimerUtil::ToUtcTimeFromServerTime(const DateTime& serverLocal) {
    return UniversalOf(serverLocal.ToUnixMs());
}

// --- Refresh points

int64_t TimerUtil::GetZeroTime(int addDays, int64_t unixTime) {
    const int64_t time = unixTime > 0 ? unixTime : CurDateTimeUnix();
    // The remainder is taken of the local time but subtracted from the Unix time, which gives the
    // Unix time of the server's midnight. With an offset of 28'800'000, the time 100'000'000 has
    // the remainder 42'400'000 and gives 57'600'000, which is 86'400'000 in local time.
    return time + addDays * DAY_MS - (time + s_clock.m_zoneOffset) % DAY_MS;
}

int64_t TimerUtil::GetWeekendZeroTime() {
    return GetZeroTime(static_cast<int>(DaysToNextMonday(CurDateTime().m_weekday)));
}

int64_t TimerUtil::GetWeekendZeroTime2(int64_t unixTime) {
    return GetZeroTime(static_cast<int>(DaysToNextMonday(LocalDate(unixTime).m_weekday)), unixTime);
}

int64_t TimerUtil::GetDayRefreshDateTime(int64_t time, TimeSpan refreshPoint, int addDays) {
    int64_t refresh = GetRefreshDateTime(time, refreshPoint);
    // Steps back to the last point that has been reached: for a refresh at 5:00, a local time of
    // 3:00 gives yesterday's 5:00 and 6:00 gives today's. The result is server-local, as is what
    // it is compared with.
    if (refresh > time + s_clock.m_zoneOffset) refresh -= DAY_MS;
    return refresh + addDays * DAY_MS;
}

int64_t TimerUtil::GetRefreshDateTime(int64_t time, TimeSpan refreshPoint) {
    return DateOf(time + s_clock.m_zoneOffset) + refreshPoint.MsDown();
}

DateTime TimerUtil::GetWeekendRefreshTime(Weekday week, TimeSpan refreshTime) {
    const int64_t now = LocalNow();
    const int64_t today = DateTime::FromUnixMs(now).m_weekday;
    // Adding a week keeps the remainder from going negative: from Friday, 5, to Monday, 1, it is
    // (1 - 5 + 7) % 7 = 3.
    int64_t days = (static_cast<int64_t>(week) - today + WEEK_DAYS) % WEEK_DAYS;
    // On the day itself the point counts as passed from its very first millisecond, and next
    // week's is given.
    if (days == 0 && now - DateOf(now) >= refreshTime.MsDown()) days = WEEK_DAYS;
    return UniversalOf(DateOf(now) + days * DAY_MS + refreshTime.MsDown());
}

DateTime TimerUtil::GetNextMonth4LocalTime(int64_t unixTime) {
    const DateTime now = LocalDate(unixTime);
    DateTime next;
    next.m_year = now.m_month == 12 ? now.m_year + 1 : now.m_year;
    // December wraps to 1 while the line above moves the year on. Day and time of day keep the
    // defaults of DateTime.
    next.m_month = now.m_month % 12 + 1;
    return UniversalOf(next.ToUnixMs());
}

DateTime TimerUtil::GetHalfMonth4LocalTime() {
    const DateTime now = DateTime::FromUnixMs(LocalNow());
    // The 15th still gives the 16th of this month; from the 16th on it is the next month's start.
    if (now.m_day > 15) return GetNextMonth4LocalTime();
    DateTime middle;
    middle.m_year = now.m_year;
    middle.m_month = now.m_month;
    middle.m_day = 16;
    return UniversalOf(middle.ToUnixMs());
}

// --- Durations and texts

int64_t TimerUtil::GetTimeOfDuration(int type, int num) {
    // Type 1 counts days and every other value hours, so type 1 with 2 gives 172'800'000.
    return num * (type == 1 ? DAY_MS : HOUR_MS);
}

TimeSpan TimerUtil::GetRemainTime(int64_t currentSecond, int64_t targetSecond) {
    // Takes seconds, unlike the functions above, and is negative once the target has passed.
    return TimeSpan::FromMs((targetSecond - currentSecond) * SECOND_MS);
}

std::string TimerUtil::FormatHMS(int second) {
    // 3725 gives "01:02:05". Hours are not wrapped into days, so 90000 reads "25:00:00".
    return FormatHMS(second / 3600, second / 60 % 60, second % 60);
}

std::string TimerUtil::FormatHMS(int hour, int minute, int second) {
    // Each part is held at 0 on its own, so a countdown that has run over shows zeros and no minus
    // signs.
    return Format("{0:D2}:{1:D2}:{2:D2}", std::max(hour, 0), std::max(minute, 0), std::max(second, 0));
}

std::string TimerUtil::FormatHM(int hour, int minute) {
    return Format("{0:D2}:{1:D2}", std::max(hour, 0), std::max(minute, 0));
}

std::string TimerUtil::FormatMS(int minute, int second) {
    return FormatHM(minute, second);
}

// --- The device's own clock

bool TimerUtil::IsNight() {
    const int hour = Application::LocalTime().m_hour;
    // Night is 18:00 to 5:59.
    return hour < 6 || hour > 17;
}

int TimerUtil::NowTimestamp() {
    return static_cast<int>(Application::TickCount());
}

int TimerUtil::GetMSTime() {
    return static_cast<int>(platform::Time::Real().MsDown());
}

int64_t TimerUtil::GetUTCSecondsByUnix() {
    return Application::UtcTimeMs() / SECOND_MS;
}

int64_t TimerUtil::GetLocalSecondsByUnix() {
    return Application::LocalTimeMs() / SECOND_MS;
}

DateTime TimerUtil::GetTimeTickFromUnixTick(std::string_view timeStamp) {
    int64_t seconds = 0;
    const char* const end = timeStamp.data() + timeStamp.size();
    const auto read = std::from_chars(timeStamp.data(), end, seconds);
    // What doesn't fit the calendar is no time either.
    constexpr int64_t LAST_SECOND = 253'402'300'799;
    // The whole text has to be a number, so "" and "12a" count as 0, the start of Unix time. The
    // range is tested before the multiplication by 1000, which could overflow otherwise.
    const bool isTime =
        read.ec == std::errc() && read.ptr == end && seconds >= -LAST_SECOND && seconds <= LAST_SECOND;
    return DateTime::FromUnixMs((isTime ? seconds * SECOND_MS : 0) + Application::UtcOffsetMs());
}

TimeSpan TimerUtil::GetRemainTimeFromNextDayToNow(int nextDays, int hour, int minute, int second) {
    const int64_t now = Application::LocalTimeMs();
    const int64_t timeOfDay = ((hour * int64_t{60} + minute) * 60 + second) * SECOND_MS;
    // At 23:00, one day ahead and 5:00 give 6 hours. With 0 days and an hour already past, the
    // result is negative.
    return TimeSpan::FromMs(DateOf(now) + nextDays * DAY_MS + timeOfDay - now);
}

std::string TimerUtil::GetDateTime() {
    const DateTime now = Application::LocalTime();
    // The numbers are not padded, 7:03 reads "7:3", so such texts don't sort by time.
    return Format("{0}-{1}-{2}_{3}:{4}:{5}_{6}", now.m_year, now.m_month, now.m_day, now.m_hour, now.m_minute,
                  now.m_second, now.m_millisecond);
}

}  // namespace VelmorGames
