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
    return today > TimerUtil::CurDateTimeUnix() ? today : TimerUtil::GetTomorrowZeroTime() + refresh;
}

void WhenDayBegins(ViewModel& model, std::function<void()> work) {
    constexpr int64_t MOMENT = 2000;  // ms
    // Looked at each second, since the server may set the clock.
    Every(model.weak_from_this(), 1, [work = std::move(work), end = NextDailyRefresh()]() mutable {
        if (TimerUtil::CurDateTimeUnix() < end + MOMENT) return;
        end = NextDailyRefresh();
        work();
    }).EndWith(model.Bindings());
}

}  // namespace VelmorGames
