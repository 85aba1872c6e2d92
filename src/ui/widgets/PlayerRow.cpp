/*
 * Fills in an empty name through PlayerName, then publishes the player as a new shared object.
 */
#include "ui/widgets/PlayerRow.h"

namespace VelmorGames {

void PlayerRowViewModel::SetPlayer(PlayerSummaryInfo info) {
    if (info.Name.empty()) info.Name = PlayerName(info.Info.Name, info.IsRobot);
    ReactivePropertyPlayerSummaryInfo.SetAndNotify(std::make_shared<PlayerSummaryInfo>(std::move(info)));
}

}  // namespace VelmorGames
