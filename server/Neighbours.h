#pragma once

#include <string>
#include <vector>

#include "protocol/friends.h"
#include "protocol/records.h"
#include "server/PlayerState.h"

namespace VelmorGames::LocalServer {

class Game;

// The other players of this one-player server: the same few people wherever the game asks for somebody.
// They keep pace with the player, and nothing about them needs to be kept.
struct Neighbour {
    std::string m_id, m_name, m_signature;
    int32_t m_gender = 0;
    int32_t m_level = 1;
    int32_t m_stage = 0, m_floor = 0;  // the last ones won
    int32_t m_arenaScore = 0;
    std::vector<Protocol::HeroSummaryInfoProto> m_heroes;  // the best first
};

std::vector<Neighbour> Neighbours(const Game& game);
// Throws std::out_of_range for an unknown id.
Neighbour GetNeighbour(const Game& game, const std::string& id);
bool IsNeighbour(const Game& game, const std::string& id);
bool HasNeighbour(const Game& game, const std::string& name);

int32_t PowerOf(const Game& game, const Neighbour& neighbour);
Protocol::PlayerSummaryInfoProto Summary(const Game& game, const Neighbour& neighbour);
// What was kept of a neighbour, as he is now.
void Renew(const Game& game, Codec::Optional<Protocol::PlayerSummaryInfoProto>& kept);
Protocol::PlayerSummaryInfoProto Summary(const Game& game);  // the player's own
std::vector<Protocol::SimpleHeroInfoProto> Lineup(const Game& game, const Neighbour& neighbour);
// Of the player's own heroes, by their indexes.
std::vector<Protocol::SimpleHeroInfoProto> Lineup(const Game& game, const std::vector<int32_t>& indexes);
Protocol::HeroSummaryInfoProto Summary(const Game& game, const Hero& hero);
// Somebody else's hero.
Hero HeroOf(const Protocol::HeroSummaryInfoProto& summary);

}  // namespace VelmorGames::LocalServer
