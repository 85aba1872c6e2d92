#pragma once

#include <memory>
#include <string>

namespace VelmorGames {

class UIScreenController;
class UIMessageBoxContentViewModel;

// Where a screen stands in its life. The numbers count: the tutorial's tables name them.
enum class ScreenState {
    None = 0,
    Init = 1,       // about to open
    Perform = 2,    // being shown
    Performed = 3,  // fully shown
    Revoke = 4,     // being hidden
    Revoking = 5,   // not used
    Destroyed = 6,  // hidden, and its view given back
    OnForeground = 7,
    OnBackground = 8,
};

// Published at each change of a screen's state. Read it at once; the next change reuses it.
struct ScreenSwitchEvent {
    UIScreenController* Screen = nullptr;
    ScreenState State = ScreenState::None;
};

// A popup has been shown, or one has closed. Then `Model` is that of the newest one left, or null.
struct PopupSwitchEvent {
    std::shared_ptr<UIMessageBoxContentViewModel> Model;
    bool Enter = false;
    std::string PopupName;  // only of panels that announce themselves as popups
};

}  // namespace VelmorGames
