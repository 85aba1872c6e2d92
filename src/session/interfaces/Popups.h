#pragma once

#include <string>

#include "platform/rx/Observable.h"
#include "session/interfaces/Provided.h"

namespace VelmorGames {

// How the player left a dialog.
enum class DialogResult { None, Close, OK, Cancel, Yes, No, Retry, Abort, Ignore };

// The view manager implements it.
class Popups : public Provided<Popups> {
public:
    virtual ~Popups() = default;

    // Shown at once, whether or not anybody subscribes to the result. A prompt has no Cancel button.
    virtual platform::Observable<DialogResult> ShowConfirm(const std::string& /*title*/,
                                                           const std::string& /*content*/,
                                                           bool /*isPrompt*/) {
        return {};
    }
};

}  // namespace VelmorGames
