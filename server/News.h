#pragma once

#include <cstdint>
#include <map>

namespace VelmorGames::LocalServer {

class Game;

// The numbers of the red dots, by kind. An event's kind is its number and this.
constexpr int32_t FIRST_EVENT_NEWS = 90000;
std::map<int32_t, int32_t> CountNews(const Game& game);

}  // namespace VelmorGames::LocalServer
