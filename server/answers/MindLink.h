#pragma once

#include <cstddef>
#include <cstdint>

namespace VelmorGames::LocalServer {

class Game;
struct Hero;

// The best heroes, as many as this, lift those in the mind link.
constexpr size_t LINK_SOURCES = 6;
// What heroes in the mind link are lifted to.
int32_t LinkLevel(const Game& game);
// The level at which that hero fights there; 0 for whoever has no seat.
int32_t LinkedLevel(const Game& game, const Hero& hero);
int32_t CountLinkSeats(const Game& game);

}  // namespace VelmorGames::LocalServer
