#pragma once

#include <cstdint>
#include <memory>

namespace platform {

// Where the generator begins; nothing fixed is given to players.
class IRandomSource {
public:
    virtual ~IRandomSource() = default;
    virtual uint64_t Seed() = 0;
};
std::shared_ptr<IRandomSource> MakeSystemRandomSource();

// The game's one generator: not for anything that must not be guessed (see SecureRandom).
class Random {
public:
    static void SetSeed(uint64_t seed);
    // From `a` up to, without, `b`; `a` itself when the range is empty.
    static int Range(int a, int b);
    // From `a` up to and with `b`.
    static float Range(float a, float b);
    static float Value() { return Range(0.0f, 1.0f); }
};

}  // namespace platform
