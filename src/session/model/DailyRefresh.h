#pragma once

#include <cstdint>
#include <functional>

#include "platform/rx/Subscription.h"

// What is counted by the day begins anew with the daily refresh, some hours after midnight.
namespace VelmorGames {

class ViewModel;

// In Unix milliseconds, by the server's clock.
int64_t NextDailyRefresh();

// With each daily refresh, a moment after the server's own, as long as the view model lives: no message says so.
void WhenDayBegins(ViewModel& model, std::function<void()> work);

// The same for a time that the server has named: once for each that `end` tells, 0 for none.
void WhenOver(ViewModel& model, std::function<int64_t()> end, std::function<void()> work);
// For whatever stays when its screen closes: until the subscription ends.
platform::Subscription WhenOver(std::function<int64_t()> end, std::function<void()> work);

}  // namespace VelmorGames
