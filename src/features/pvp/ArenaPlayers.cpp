/*
 * Turns a player's summary into an arena row's data: marks it as PVP and settles the displayed
 * name before publishing it.
 */
#include "features/pvp/ArenaPlayers.h"

#include "battle/hud/UIGameFinished.h"

namespace VelmorGames {

ArenaPlayerViewModel::ArenaPlayerViewModel(PlayerSummaryInfo info) {
    info.IsPVP = true;
    info.Name = GameFinishedRules::NameOf(std::string(info.Info.Name), info.IsRobot);
    ReactivePropertyPlayerSummaryInfo.Set(std::make_shared<PlayerSummaryInfo>(std::move(info)));
}

}  // namespace VelmorGames
