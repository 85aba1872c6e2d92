#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <limits>

#include "battle/BattleLab.h"
#include "battle/report/BattleReport.h"
#include "bench/battle/FrameBench.h"
#include "bench/support/RatioBench.h"
#include "config/ConfigManager.h"
#include "net/NetPacket.h"

using namespace VelmorGames;

namespace {

constexpr int SUPPLIES = 5;  // as a stage's type
constexpr const char* LINEUP[] = {"Bruna", "Brock", "Leandro", "Odile", "Isolde", "Vesper"};

struct Played {
    BattleReport m_report;
    double m_seconds = 0;  // that it took to play it
};
Played Play(int stage, bool isRecorded) {
    BattleLab lab(stage, {.m_heroLevel = std::max(1, BattleLab::RecommendedLevel(stage)), .m_isStoryOn = false});
    BattleReport& report = *lab.m_player.GetBattleReport();
    // One that was read back takes no entries.
    if (!isRecorded) report = std::move(*BattleReport::Decompress(*BattleReport().Compress()));
    for (const char* hero : LINEUP) lab.Recruit(hero);
    const auto begin = std::chrono::steady_clock::now();
    lab.PlayToTheEnd();
    lab.Run(0.1f);
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
    return {std::move(report), time.count()};
}

// The supply stage that takes the longest, and its size when it is stored.
struct Longest {
    int m_stage = 0, m_time = 0;
    size_t m_size = 0;
};
Longest FindLongest() {
    Longest longest;
    for (const auto* stage : ConfigManager::Instance().GetDuplicateTemplates()) {
        if (stage->Type != SUPPLIES) continue;
        BattleReport report = Play(stage->ID, true).m_report;
        const int time = static_cast<int>(report.Frames().back().FrameSeq);
        if (time > longest.m_time) longest = {stage->ID, time, report.Compress().value().size()};
    }
    return longest;
}

// The fastest run of each kind: what disturbs one only slows it.
double ShareOfRecording(int stage) {
    constexpr int ROUNDS = 200;
    double with = std::numeric_limits<double>::max(), without = with;
    for (int round = 0; round < ROUNDS; ++round) {
        without = std::min(without, Play(stage, false).m_seconds);
        with = std::min(with, Play(stage, true).m_seconds);
    }
    return std::max(0.0, (with - without) / with);
}

}  // namespace

int main(int argc, char** argv) {
    // Memory stays with the program, as in a game that has run for a while.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    platform::Log::SetConsole(false);
    LoadShippedTables();
    const Longest longest = FindLongest();
    bench::AddFigure("battle.recording", 0.02, [&] { return ShareOfRecording(longest.m_stage); });
    bench::AddFigure("battle.report_in_packets", 1, [&] {
        return static_cast<double>(longest.m_size) / Network::NetPacket::MAX_BUILT_LEN;
    });
    AddFrameRatios();
    return bench::RunRatios(argc, argv);
}
