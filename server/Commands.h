#pragma once

#include <string>

namespace VelmorGames::LocalServer {

class Game;

// What a player may order by a chat text without partner, to try things out:
//
//   @additem ITEM COUNT                          things for the bag
//   @addhero HERO LEVEL
//   @addmail TITLE TEXT KIND [TYPE ID COUNT]...  a letter, with what it brings
//   @kick                                        ends the session
//
// False, with nothing changed, for every other text.
bool RunCommand(Game& game, const std::string& text);

}  // namespace VelmorGames::LocalServer
