#pragma once

#include <functional>
#include <string>
#include <vector>

namespace platform {

// The desktop SDK's own view, over everything else: which of this machine's guests plays?
struct GuestChoice {
    int m_number;
    std::string m_title;
};
// `choose` gets the number, or -1 when the player only closes the view. One view at a time.
void ShowGuestChooser(const std::vector<GuestChoice>& guests, std::function<void(int)> choose);

}  // namespace platform
