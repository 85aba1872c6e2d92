#pragma once

#include <benchmark/benchmark.h>

#include <functional>
#include <string>

// Speed is judged as the ratio of two measurements taken in one run, so that it
// means the same on every machine. A bench program's main names its pairs with
// AddRatio and ends with `return RunRatios(argc, argv);`.
namespace bench {

using Measurement = std::function<void(benchmark::State&)>;

// `name` is "folder.what"; `ours` may take at most `limit` times as long as `reference`.
void AddRatio(std::string name, double limit, Measurement ours, Measurement reference);

// For a figure that is no time (bytes, allocations): checked and printed the same way.
void AddFigure(std::string name, double limit, std::function<double()> figure);

// Prints "name ratio limit" for each pair; returns 1 if one is over its limit.
int RunRatios(int argc, char** argv);

}  // namespace bench
