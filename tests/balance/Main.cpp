// Fights a battle for each line that comes in, and answers each with one that begins with "= ":
//
//     STAGE SEED HERO...        won, lives lost, stars, seconds, monsters beaten
//     duels LEVEL HERO...       how many of the twelve neighbours of a player of this level are beaten in the arena
//
// A hero is ID:LEVEL:QUALITY:GEAR; gear 23 is four pieces of quality 2 and level 3, 0 none.
#include <algorithm>
#include <cstdio>
#include <iostream>
#include <sstream>

#include "balance/Sensible.h"
#include "battle/ArenaLab.h"
#include "server/Game.h"
#include "server/Neighbours.h"
#include "server/Records.h"
#include "session/model/Card.h"

using namespace VelmorGames;

namespace {

constexpr int64_t NOW = 1'600'000'000'000;
constexpr int LONGEST_BATTLE = 700, NEIGHBOURS = 12;

// The heroes as the server hands them over to a battle.
std::vector<Protocol::PlayerHeroInfoExtProto> ReadTeam(std::istream& words, LocalServer::Game& game) {
    game.m_player.m_gear.clear();
    std::vector<Protocol::PlayerHeroInfoExtProto> team;
    for (std::string word; words >> word;) {
        LocalServer::Hero hero{.m_index = static_cast<int>(team.size()) + 1};
        int gear = 0;
        std::sscanf(word.c_str(), "%d:%d:%d:%d", &hero.m_id, &hero.m_level, &hero.m_quality, &gear);
        for (int slot = 1; gear > 0 && slot <= LocalServer::GEAR_SLOTS; ++slot) {
            const int profession = game.RecordOf(hero).Profession;
            game.m_player.m_gear.push_back(
                {.m_id = LocalServer::GearId(profession, gear / 10, gear % 10, slot),
                 .m_heroIndex = hero.m_index});
        }
        team.push_back(FighterRecord(game, hero));
        team.back().IsHire = true;  // nobody has him in his bag
    }
    return team;
}

void FightStage(int stage, int seed, const std::vector<Protocol::PlayerHeroInfoExtProto>& team) {
    BattleLab lab(stage, {.m_seed = seed, .m_isStoryOn = false});
    for (const auto& hero : team)
        lab.m_player.GetHeroSpawner()->SpawnHero(hero, ActorRace::Red);
    lab.Begin();
    Sensible player(lab, static_cast<unsigned>(seed) * 7919u + static_cast<unsigned>(stage));
    const auto isDecided = [&] { return lab.m_player.BattleResult() != BattleResult::Unknown; };
    const int lives = lab.m_player.GetCrystalHealth();
    for (int second = 0; second < LONGEST_BATTLE && !lab.RunUntil(isDecided, 1); ++second)
        player.Think();
    const bool isWon = lab.m_player.BattleResult() == BattleResult::Win;
    const int lost = lives - lab.m_player.GetCrystalHealth();
    std::printf("= %d %d %d %d %d\n", isWon, lost, isWon ? std::clamp(3 - lost, 1, 3) : 0,
                lab.m_player.GameTime() / 1000, lab.m_player.KilledMonsterCount());
}

void FightNeighbours(const LocalServer::Game& game,
                     const std::vector<Protocol::PlayerHeroInfoExtProto>& team) {
    int won = 0;
    for (int number = 1; number <= NEIGHBOURS; ++number) {
        const std::string id = "neighbour-" + std::to_string(number);
        ArenaLab arena(
            {.m_token = "duel-" + std::to_string(number), .m_changeSettings = [&](PVPSettings& settings) {
                 settings.Player1HeroInfos = team;
                 settings.Player2HeroInfos = Lineup(game, LocalServer::GetNeighbour(game, id));
             }});
        arena.Red().SetAuto(true);
        arena.RunToResult();
        won += arena.m_player.BattleResult() == BattleResult::Win;
    }
    std::printf("= %d\n", won);
}

}  // namespace

int main() {
    const LocalServer::Tables tables(VELMOR_SHIPPED "/Tables");
    LocalServer::Game game(tables, [] { return NOW; }, 1);
    for (std::string line; std::getline(std::cin, line); std::fflush(stdout)) {
        std::istringstream words(line);
        std::string first;
        int number = 0;  // a seed, or a level
        words >> first >> number;
        const auto team = ReadTeam(words, game);
        if (first == "duels") {
            game.m_player.m_level = number;
            FightNeighbours(game, team);
        } else {
            FightStage(std::stoi(first), number, team);
        }
    }
}
