#pragma once

#include <cstdint>
#include <string_view>

#include "framework/util/IntRange.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

// The game's own random numbers, the same on every machine: battles are replayed from them.
// Drawn without a key they form a sequence. Drawn with one, the number depends on key and seed alone
// and the sequence stays where it is.
class URandom {
    VELMOR_CLASS(URandom);

    explicit URandom(int seed) : m_seed(seed), m_last(seed) {}
    URandom();  // any seed
    virtual ~URandom() = default;

    float Value(std::string_view key = {});  // from 0 up to, without, 1
    bool Chance(float probability, std::string_view key = {}) { return Value(key) < probability; }
    // Also tells what was drawn.
    bool Chance(float probability, float& randNum, std::string_view key = {}) {
        randNum = Value(key);
        return randNum < probability;
    }
    // The ends may come in either order; whole numbers include both.
    float Range(float min, float max, std::string_view key = {});
    int Range(int min, int max, std::string_view key = {});
    float Range(const FloatRange& range, std::string_view key = {}) {
        return Range(range.m_min, range.m_max, key);
    }
    int Range(const IntRange& range, std::string_view key = {}) {
        return Range(range.Min(), range.Max(), key);
    }

    // A seed for another generator; this one's stays as it is.
    int Seed(std::string_view key = {});
    URandom NewRandom(std::string_view key = {}) { return URandom(Seed(key)); }

    static int GetCode(std::string_view key);

private:
    void Advance();

    int m_seed;
    int m_last;
};

}  // namespace VelmorGames
