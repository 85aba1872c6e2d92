#pragma once

namespace VelmorGames::LocalServer {

class Game;

// Sales whose payment has come in.
void DeliverOrders(Game& game);
// The month cards lose the days that have passed.
void CountMonthCards(Game& game, int days);

}  // namespace VelmorGames::LocalServer
