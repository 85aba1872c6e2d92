#pragma once

#include "framework/kernel/GameComponent.h"
#include "session/net/NetStateChangedEvent.h"

namespace VelmorGames {

// Tells the player in the lobby when the connection is lost. The session mends it by itself; when that takes
// too long, it is the player's turn.
class ConnectionWatch : public GameComponent {
    VELMOR_CLASS(ConnectionWatch);

    void Begin();

private:
    void OnNetStateChanged(const NetStateChangedEvent& event);
    void BePatient();
    void OnReconnected();
    void GiveUp();

    Subscription m_patience;  // runs while the connection is away
    bool m_hasGivenUp = false;
};

}  // namespace VelmorGames
