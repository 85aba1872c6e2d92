#pragma once

#include <functional>

namespace VelmorGames {

class ViewModel;

// With each daily refresh, a moment after the server's own, as long as the view model lives: what is counted by
// the day begins anew, and no message says so.
void WhenDayBegins(ViewModel& model, std::function<void()> work);

}  // namespace VelmorGames
