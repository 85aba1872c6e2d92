/*
 * Plays a fixed list of duels between the local server's neighbours and writes each one as an
 * encoded battle report reply. Record sets up an arena with both lineups, runs it to a result,
 * thins out the reports of both sides with Pack, and stores them under a name made from the two
 * fighters and the outcome. All duels share one game with a fixed clock and player level.
 */
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "battle/ArenaLab.h"
#include "battle/report/BattleReport.h"
#include "server/Fights.h"
#include "server/Game.h"
#include "server/Neighbours.h"
#include "server/Records.h"

using namespace VelmorGames;

namespace {

constexpr int PLAYER_LEVEL = 20;  // the neighbours are about as strong
// The attacker comes first, then the defender, both as neighbour numbers.
constexpr std::pair<int, int> DUELS[] = {{1, 9}, {2, 8}, {5, 2}, {6, 4}};

LocalServer::Neighbour Find(const LocalServer::Game& game, int number) {
    return LocalServer::GetNeighbour(game, "neighbour-" + std::to_string(number));
}

// Who watches reads nothing but turns, arrivals and orders.
Codec::Bytes Pack(PVPField& side) {
    // Works on a copy, so the erasing below leaves the side's own report whole.
    BattleReport report = *side.GetBattleReport();
    for (FrameData& frame : report.Frames()) {
        std::erase_if(frame.Snapshoots, [](const Entity& one) {
            return !std::holds_alternative<RotationData>(one) && !std::holds_alternative<GameOver>(one) &&
                   !std::holds_alternative<std::shared_ptr<SpawnData>>(one) &&
                   !std::holds_alternative<ActorCommandPtr>(one);
        });
    }
    // Has to follow the loop above, which is what leaves frames without any snapshot. A report
    // that can't be compressed becomes an empty byte string.
    std::erase_if(report.m_data, [](const FrameData& frame) { return frame.Snapshoots.empty(); });
    return report.Compress().value_or(Codec::Bytes());
}

void Record(const LocalServer::Game& game, int attacker, int defender, const std::filesystem::path& folder) {
    ArenaLab arena({.m_token = "duel-" + std::to_string(attacker) + "-" + std::to_string(defender),
                    .m_changeSettings = [&](PVPSettings& settings) {
                        // The loop runs over a member of a temporary, which keeps the whole
                        // Neighbour alive until the loop ends.
                        for (const auto& hero : Find(game, attacker).m_heroes) {
                            settings.Player1HeroInfos.push_back(
                                FighterRecord(game, LocalServer::HeroOf(hero)));
                            settings.Player1HeroInfos.back().IsHire = true;  // nobody has him in his bag
                        }
                        settings.Player2HeroInfos = Lineup(game, Find(game, defender));
                    }});
    arena.Red().SetAuto(true);
    // A fight without a result is still written. It is printed as "open", and its name counts it
    // as not won, since isWon asks for a Win.
    const bool isOver = arena.RunToResult();
    const bool isWon = arena.m_player.BattleResult() == BattleResult::Win;
    const Protocol::S2CBattleReportAck reply{.Code = Protocol::S2CBattleReportAck::ResultCode::Success,
                                             .BattleReport = Pack(arena.Red()),
                                             .DefendBattleReport = Pack(arena.Blue())};
    const std::string name = LocalServer::TokenFor(attacker, defender, isWon);
    const Codec::Bytes bytes = Codec::Encode(reply);
    // Binary mode keeps bytes that look like line ends from being translated on some platforms.
    std::ofstream file(folder / (name + ".fight"), std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    std::printf("%s: %s after %d s, crystals %d and %d, %zu bytes\n", name.c_str(), isOver ? "over" : "open",
                arena.m_player.GameTime() / 1000, arena.Red().GetCrystalHealth(),
                arena.Blue().GetCrystalHealth(), bytes.size());
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) return std::puts("usage: record_fights FOLDER"), 2;
    const LocalServer::Tables tables(VELMOR_SHIPPED "/Tables");
    // A constant clock gives every run the same time.
    LocalServer::Game game(tables, [] { return int64_t{1'600'000'000'000}; }, 1);
    game.m_player.m_level = PLAYER_LEVEL;
    // An ofstream doesn't create missing folders, so this has to come before the first Record.
    std::filesystem::create_directories(argv[1]);
    for (const auto& [attacker, defender] : DUELS)
        Record(game, attacker, defender, argv[1]);
}
