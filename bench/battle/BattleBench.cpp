#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <limits>
#include <stdexcept>
#include <vector>

#include "battle/BattleLab.h"
#include "battle/report/BattleReport.h"
#include "bench/battle/FrameBench.h"
#include "bench/support/Allocations.h"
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
    BattleLab lab(stage,
                  {.m_heroLevel = std::max(1, BattleLab::RecommendedLevel(stage)), .m_isStoryOn = false});
    BattleReport& report = *lab.m_player.GetBattleReport();
    // One that was read back takes no entries.
    if (!isRecorded) report = std::move(*BattleReport::Decompress(*BattleReport().Compress()));
    for (const char* hero : LINEUP)
        lab.Recruit(hero);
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

// One battle after the other, each way: what disturbs the machine for a while slows both of a pair.
double ShareOfRecording(int stage) {
    constexpr size_t PAIRS = 200;
    std::vector<double> shares;
    while (shares.size() < PAIRS) {
        const bool isFirst = shares.size() % 2 == 0;
        const double first = Play(stage, isFirst).m_seconds, second = Play(stage, !isFirst).m_seconds;
        const double with = isFirst ? first : second, without = isFirst ? second : first;
        shares.push_back((with - without) / with);
    }
    std::ranges::nth_element(shares, shares.begin() + PAIRS / 2);
    return std::max(0.0, shares[PAIRS / 2]);
}

// Everybody who can be there: 12 heroes, and 60 monsters who hardly die, on a crystal that stands it all.
class FullField {
public:
    FullField() {
        constexpr int HEROES = 12;
        int placed = 0;
        for (const auto& [id, name] : BattleLab::Heroes()) {
            if (placed == HEROES) break;
            if (Hero* const hero = m_lab.Recruit(id)) placed += PutSomewhere(hero);
        }
        if (placed < HEROES) throw std::logic_error("the field is too small");
        for (int second = 0; second < 10; ++second)
            RunASecond();
    }
    void RunASecond() {
        constexpr int MONSTER = 201011, LEVEL = 200;
        constexpr size_t MONSTERS = 60;
        m_lab.m_player.OnCrystalHurt(-1000);
        while (m_lab.m_player.GetMonsterSpawner()->GetSpawnedList().size() < MONSTERS)
            m_lab.Send(MONSTER, LEVEL);
        m_lab.Run(1);
        m_lab.Forget();
    }

private:
    bool PutSomewhere(Hero* hero) {
        const ZoneManager& zones = *m_lab.m_player.GetZoneManager();
        for (int cell = 0; cell < zones.numberOfRows * zones.numberOfColumns; ++cell) {
            m_lab.m_player.AddCost(1000);
            if (m_lab.Place(hero, {cell % zones.numberOfRows, cell / zones.numberOfRows})) return true;
        }
        return false;
    }

    BattleLab m_lab{510103, {.m_heroLevel = 100, .m_isStoryOn = false}};
};

// Of one core, when three seconds of the battle go by in one.
double CostAtTripleSpeed() {
    constexpr int SPEED = 3, ROUNDS = 20;
    FullField field;
    double fastest = std::numeric_limits<double>::max();
    for (int round = 0; round < ROUNDS; ++round) {
        const auto begin = std::chrono::steady_clock::now();
        field.RunASecond();
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
        fastest = std::min(fastest, time.count());
    }
    return fastest * SPEED;
}

// How often a later stretch of the battle asks for memory, against an earlier one of the same length.
double AllocationsLaterOn() {
    constexpr int STRETCH = 30;
    FullField field;
    const auto count = [&] {
        const size_t before = AllocationCount();
        for (int second = 0; second < STRETCH; ++second)
            field.RunASecond();
        return static_cast<double>(AllocationCount() - before);
    };
    const double early = count();
    for (int stretch = 0; stretch < 5; ++stretch)
        count();
    return count() / early;
}

}  // namespace

int main(int argc, char** argv) {
    // Memory stays with the program, as in a game that has run for a while.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    platform::Log::SetConsole(false);
    LoadShippedTables();
    const Longest longest = FindLongest();
    // Five nanoseconds an entry are 0.03. Whoever asks for memory with each of them is far above the limit.
    bench::AddFigure("battle.recording", 0.1, [&] { return ShareOfRecording(longest.m_stage); });
    bench::AddFigure("battle.report_in_packets", 1,
                     [&] { return static_cast<double>(longest.m_size) / Network::NetPacket::MAX_BUILT_LEN; });
    bench::AddFigure("battle.cost_at_triple_speed", 0.05, CostAtTripleSpeed);
    bench::AddFigure("battle.allocations_later_on", 1.25, AllocationsLaterOn);
    AddFrameRatios();
    return bench::RunRatios(argc, argv);
}
