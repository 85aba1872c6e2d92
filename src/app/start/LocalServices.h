#pragma once

#include <string>

#include "framework/kernel/SystemService.h"
#include "platform/routine/Routine.h"

namespace VelmorGames {

// Messages that the device shows while the game doesn't run.
class LocalNotificationManager : public SystemServiceComponent<LocalNotificationManager> {
    VELMOR_CLASS(LocalNotificationManager);

    static constexpr const char* androidChannelId = "kestrovaleand";

    // Takes away what is still shown of earlier ones.
    void Setup() override;
    // After so many seconds, in place of all that were to come.
    void PushNotificationMessage(const std::string& title, const std::string& msg, int seconds);
    // Await it before the first message. Nobody has to be asked on the devices that the game runs on.
    Routine RequestAuthorization() { co_return; }
};

// The countdown to the player's next energy.
class LocalCountdownManager : public SystemServiceComponent<LocalCountdownManager> {
    VELMOR_CLASS(LocalCountdownManager);

    // The player enters the game. The countdown itself is made by whoever shows it.
    void Create() {}
    // The account logs out.
    void Reset();
};

}  // namespace VelmorGames
