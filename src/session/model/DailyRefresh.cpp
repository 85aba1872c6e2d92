/*
 * Runs work at moments of the server's clock by polling: a timer compares the clock with an end
 * time plus a short delay and calls the work once that has passed. The daily variant computes its
 * next end itself, while the general one asks its caller at each look.
 */
#include "session/model/DailyRefresh.h"

#include <utility>

#include "framework/mvvm/ViewModel.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "platform/rx/Timers.h"

namespace VelmorGames {

int64_t NextDailyRefresh() {
    const int64_t refresh = GameSettings::GetDaliyRefreshTimeSpan().MsDown();
    const int64_t today = TimerUtil::GetZeroTime(0) + refresh;
    // With a refresh at 5:00, 04:59 gives today's 5:00, while 5:00 sharp already gives tomorrow's.
    return today > TimerUtil::CurDateTimeUnix() ? today : TimerUtil::GetTomorrowZeroTime() + refresh;
}

namespace {

constexpr int64_t MOMENT = 2000;  // ms

bool IsOver(int64_t end) {
    return TimerUtil::CurDateTimeUnix() >= end + MOMENT;
}

}  // namespace

// Both look each second, since the server may set the clock.

void WhenDayBegins(ViewModel& model, std::function<void()> work) {
    Every(model.weak_from_this(), 1, [work = std::move(work), end = NextDailyRefresh()]() mutable {
        if (!IsOver(end)) return;
        // Only after the old end has passed does this give the following day's refresh; without it
        // the work would run again each second.
        end = NextDailyRefresh();
        work();
    }).EndWith(model.Bindings());
}

void WhenOver(ViewModel& model, std::function<int64_t()> end, std::function<void()> work) {
    WhenOver(std::move(end), std::move(work)).EndWith(model.Bindings());
}

platform::Subscription WhenOver(std::function<int64_t()> end, std::function<void()> work) {
    auto look = [end = std::move(end), work = std::move(work), last = int64_t{0}]() mutable {
        const int64_t next = end();
        if (next <= 0 || next == last || !IsOver(next)) return;
        // Remembered so that an `end` which still tells the same time doesn't start the work again
        // at the next look.
        last = next;
        work();
    };
    return Every(platform::Owner::Program(), 1, std::move(look));
}

}  // namespace VelmorGames
