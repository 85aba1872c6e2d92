#pragma once

namespace VelmorGames::LocalServer {

class Game;

// What the player did may bring an offer that lasts a day; each comes once.
void MakeOffers(Game& game);
// Sales whose payment has come in.
void DeliverOrders(Game& game);
// The month cards lose the days that have passed.
void CountMonthCards(Game& game, int days);

}  // namespace VelmorGames::LocalServer
