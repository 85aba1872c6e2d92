/*
 * Draws repeatable random numbers and seeds, and reads and writes integer ranges. A draw without a
 * key first moves m_last on with Advance; a draw with one turns the key into a number with GetCode
 * and adds m_seed, leaving m_last alone. Value then applies Step once more and folds the result
 * into 0 to 1, which the Range methods scale. Wrapping and rounding are part of the outcome, so
 * changing a type or the order of steps changes the numbers that a seed yields.
 */
#include "framework/util/URandom.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>

#include "base/Utf8.h"
#include "framework/util/Format.h"
#include "platform/app/Random.h"
#include "platform/data/FormatError.h"

// last = (a * last + c) rem m, in 32 bits that wrap; the remainder has the sign of what is divided.
namespace VelmorGames {
namespace {

constexpr uint32_t MULTIPLIER = 123'856;
constexpr uint32_t INCREMENT = 270'312;
constexpr int MODULUS = 325'648;

// Reckons in unsigned numbers, where overflow wraps by rule, and may come back negative. Step(1)
// is 123856 + 270312 = 394168.
int Step(int x) {
    return static_cast<int>(MULTIPLIER * static_cast<uint32_t>(x) + INCREMENT);
}

int Plus(int a, int b) {
    return static_cast<int>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}

// Two sums over every other unit of the text's UTF-16 form, which ends at a zero.
int HashOf(std::string_view key) {
    uint32_t sums[2] = {5381, 5381};
    int which = 0;
    bool hasEnded = false;
    const auto add = [&](uint32_t unit) {
        hasEnded = hasEnded || unit == 0;
        if (!hasEnded) sums[which] = (sums[which] * 33) ^ unit;
        which ^= 1;
    };
    for (size_t at = 0; at < key.size();) {
        const uint32_t letter = base::NextCharacter(key, at);
        if (letter < 0x10000) {
            add(letter);
        } else {
            // Beyond 0xFFFF a character takes two units: 0x1F600 gives 0xD83D and 0xDE00.
            add(0xD800 + ((letter - 0x10000) >> 10));
            add(0xDC00 + ((letter - 0x10000) & 0x3FF));
        }
    }
    return static_cast<int>(sums[0] + sums[1] * 1'566'083'941u);
}

}  // namespace

URandom::URandom()
    : URandom(platform::Random::Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max())) {}

void URandom::Advance() {
    m_last = Step(m_last) % MODULUS;
}

int URandom::GetCode(std::string_view key) {
    // A double, since the cube can come near 9e20, more than a 64-bit integer holds. The remainder
    // may be negative, and so may the code.
    const double base = HashOf(key) % 9'651'348;
    // The third power as a float gives it.
    const float cube = static_cast<float>(base * base * base);
    return static_cast<int>(std::fmod(static_cast<double>(cube), 7'645'289.0));
}

float URandom::Value(std::string_view key) {
    int x;
    if (key.empty()) {
        Advance();
        x = m_last;
    } else {
        x = Plus(GetCode(key), m_seed);
    }
    constexpr float M = MODULUS;
    // On the first draw with seed 1, m_last becomes 68520 and Step gives -103051160; the remainder
    // is -146392, and without its sign over 325648 that is about 0.4495.
    return std::fabs(std::fmod(static_cast<float>(Step(x)), M) / M);
}

float URandom::Range(float min, float max, std::string_view key) {
    const float low = std::min(min, max);
    return low + (std::max(min, max) - low) * Value(key);
}

int URandom::Range(int min, int max, std::string_view key) {
    const int low = std::min(min, max), high = std::max(min, max);
    const float start = static_cast<float>(low);
    // Counted in 64 bits, as the full range of int has more numbers than an int can hold. From 1
    // to 6 with a value of 0.4495 the sum is 1 + 6 * 0.4495 = 3.697, so 3 is drawn.
    const float count = static_cast<float>(int64_t{high} + 1 - low);
    // Far from zero a float may round up beyond the end.
    const double value = std::floor(start + count * Value(key));
    return static_cast<int>(std::clamp<double>(value, low, high));
}

int URandom::Seed(std::string_view key) {
    if (!key.empty()) return Step(Plus(GetCode(key), m_seed)) % MODULUS;
    Advance();
    return Step(m_last) % MODULUS;
}

// --- IntRange

IntRange IntRange::Parse(std::string_view raw) {
    // "(" digits "," digits ")"
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    // Each opening bracket is tried in turn, so "(a)(3,7)" still yields 3 and 7.
    for (size_t open = raw.find('('); open != std::string_view::npos; open = raw.find('(', open + 1)) {
        size_t at = open + 1;
        int ends[2];
        bool isRange = true;
        for (int i = 0; i < 2 && isRange; ++i) {
            const size_t start = at;
            int64_t value = 0;
            // Stops once the value passes the int limit, before 64 bits could overflow; the check
            // after the loop then rejects the number.
            for (; at < raw.size() && isDigit(raw[at]) && value <= std::numeric_limits<int>::max(); ++at)
                value = value * 10 + (raw[at] - '0');
            isRange = at > start && value <= std::numeric_limits<int>::max() && at < raw.size() &&
                      raw[at] == (i == 0 ? ',' : ')');
            ends[i] = static_cast<int>(value);
            ++at;
        }
        if (isRange) return {ends[0], ends[1]};
    }
    throw platform::FormatError("Can't to parse \"" + std::string(raw) +
                                "\" to IntRange format. It must have next format: (int,int)");
}

std::string IntRange::ToString() const {
    return Format("({0},{1})", m_min, m_max);
}

}  // namespace VelmorGames
