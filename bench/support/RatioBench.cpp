/*
 * Measures the registered entries and tells which go beyond their limits. AddRatio and AddFigure
 * only put entries in a list; RunRatios goes through it in that order, calls a figure once or runs
 * the two measurements of a ratio in turns, and prints a line for each. FastestRun collects the
 * times in place of the library's own output.
 */
#include "bench/support/RatioBench.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <vector>

namespace bench {
namespace {

struct Pair {
    std::string m_name;
    double m_limit;
    Measurement m_ours;
    Measurement m_reference;
    // Set for a figure only; RunRatios takes an entry without it for a ratio.
    std::function<double()> m_figure;
};

std::vector<Pair>& Pairs() {
    static std::vector<Pair> pairs;
    return pairs;
}

// Keeps each measurement's fastest repetition: what disturbs a run only ever slows it.
class FastestRun : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            const double time = run.GetAdjustedRealTime();
            if (run.run_type != Run::RT_Iteration || time <= 0) continue;  // one that fails takes none
            // The bare name as registered, without the settings that the library adds to the full
            // one.
            const std::string name = run.run_name.function_name;
            const auto [it, isNew] = m_times.emplace(name, time);
            if (!isNew) it->second = std::min(it->second, time);
        }
    }

    double Time(const std::string& name) const {
        const auto it = m_times.find(name);
        // Zero stands for no time at all, which RunRatios takes for a failure.
        return it == m_times.end() ? 0 : it->second;
    }

private:
    std::map<std::string, double> m_times;
};

}  // namespace

void AddRatio(std::string name, double limit, Measurement ours, Measurement reference) {
    Pairs().push_back({std::move(name), limit, std::move(ours), std::move(reference), nullptr});
}

void AddFigure(std::string name, double limit, std::function<double()> figure) {
    Pairs().push_back({std::move(name), limit, nullptr, nullptr, std::move(figure)});
}

int RunRatios(int argc, char** argv) {
    // Without a graphics card the processor draws: with one core, since the others may be idle or busy.
    setenv("LP_NUM_THREADS", "1", 0);
    benchmark::Initialize(&argc, argv);
    bool isOver = false;
    for (const Pair& pair : Pairs()) {
        double ratio = 0;
        bool failed = false;
        if (pair.m_figure) {
            ratio = pair.m_figure();
        } else {
            // Each pair uses the same two names, so those of the one before must go first.
            benchmark::ClearRegisteredBenchmarks();
            // The two take turns, so that a busy machine slows both alike.
            constexpr int ROUNDS = 5;
            FastestRun runs;
            // Wall time, so that waiting for the graphics counts too.
            benchmark::RegisterBenchmark("ours", pair.m_ours)->MinTime(0.1)->UseRealTime();
            benchmark::RegisterBenchmark("reference", pair.m_reference)->MinTime(0.1)->UseRealTime();
            for (int round = 0; round < ROUNDS; ++round) {
                benchmark::RunSpecifiedBenchmarks(&runs);
            }
            failed = runs.Time("ours") <= 0 || runs.Time("reference") <= 0;
            if (!failed) ratio = runs.Time("ours") / runs.Time("reference");
        }
        if (failed) {
            std::printf("%s failed %.2f\n", pair.m_name.c_str(), pair.m_limit);
        } else {
            std::printf("%s %.2f %.2f\n", pair.m_name.c_str(), ratio, pair.m_limit);
        }
        // Shows each line as soon as it is known, even when the output is a pipe.
        std::fflush(stdout);
        // A result equal to its limit passes; with a limit of 0, a single allocation is too many.
        // The rest still run after one that is over.
        isOver = isOver || failed || ratio > pair.m_limit;
    }
    return isOver ? 1 : 0;
}

}  // namespace bench
