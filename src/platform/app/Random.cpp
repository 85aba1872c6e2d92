/*
 * Draws the game's random numbers from one 64-bit state: Next steps and mixes it, and both Range
 * methods scale its high bits. The same seed followed by the same calls gives the same numbers.
 */
#include "platform/app/Random.h"

#include <algorithm>
#include <cstring>

#include "platform/app/Application.h"

namespace platform {
namespace {

// SplitMix64: tiny, and the same numbers from the same seed on every machine.
uint64_t s_state = 0x9E3779B97F4A7C15;

uint64_t Next() {
    uint64_t z = s_state += 0x9E3779B97F4A7C15;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return z ^ (z >> 31);
}

class SystemRandomSource : public IRandomSource {
public:
    uint64_t Seed() override {
        uint64_t seed = 0;
        std::memcpy(&seed, SecureRandom(sizeof seed).data(), sizeof seed);
        return seed;
    }
};

}  // namespace

std::shared_ptr<IRandomSource> MakeSystemRandomSource() {
    return std::make_shared<SystemRandomSource>();
}

void Random::SetSeed(uint64_t seed) {
    s_state = seed;
}

int Random::Range(int a, int b) {
    if (b <= a) return a;
    const uint64_t count = static_cast<uint64_t>(int64_t{b} - a);
    // Multiplies 32 random bits by the count and keeps the high half. For Range(0, 6) the largest
    // draw, 0xFFFFFFFF, gives 5, so `b` is never reached.
    return static_cast<int>(a + static_cast<int64_t>(((Next() >> 32) * count) >> 32));
}

float Random::Range(float a, float b) {
    constexpr float STEPS = 1 << 24;  // a float's precision
    // The largest draw is 2^24 - 1, so the share runs from 0 to exactly 1.
    const float share = static_cast<float>(Next() >> 40) / (STEPS - 1);
    return std::clamp(a + (b - a) * share, std::min(a, b), std::max(a, b));
}

}  // namespace platform
