#pragma once

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "minigame/MarblePlayer.h"
#include "minigame/MatchMarble.h"

namespace VelmorGames::Marble {

// Drives the board, frame by frame. At the tuning table the board only lends its path, and taps go to the
// player that moves the marbles.
class MarbleScene : public Component {
    VELMOR_CLASS(MarbleScene);

    void OnStarted() override;
    void OnUpdate() override;
    void Describe(Description& d) override;

private:
    Link<MatchMarble> board;
    Link<MarblePlayer> player;  // optional
};

}  // namespace VelmorGames::Marble
