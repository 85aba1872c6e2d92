#pragma once

#include "session/interfaces/Provided.h"

namespace VelmorGames {

// Blocks input while a reply is awaited, and says so when it takes long. The view manager implements it.
class WaitingOverlay : public Provided<WaitingOverlay> {
public:
    virtual ~WaitingOverlay() = default;

    // One more wait, one less. Input is blocked at once, the overlay comes after a moment.
    virtual void ShowWaiting(bool /*isHideLoadingText*/) {}
    // Not `instant`: an overlay that is shown stays until the next wait ends.
    virtual void HideWaiting(bool /*instant*/) {}

    // A purchase whose goods don't come: seconds left, none while nothing is awaited. They run while the
    // overlay is shown and a payment has succeeded; one that the platform leaves unanswered has a minute.
    // NetManager::ShowNetWaiting sets them: to be called before the payment, else nothing ends the wait for
    // its goods.
    float WaitPurchaseOverTime = -1;
    bool OpenPurchaseOverTimer = false;
};

}  // namespace VelmorGames
