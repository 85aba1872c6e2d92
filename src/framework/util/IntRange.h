#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/math/Vec.h"

namespace VelmorGames {

// Whole numbers from one end to the other, both included, the ends in either order.
class IntRange {
public:
    IntRange(int value) : IntRange(value, value) {}
    IntRange(int min, int max) : m_min(min), m_max(max) {}
    // The first "(3,7)" in the text. Throws FormatError without one.
    static IntRange Parse(std::string_view raw);
    std::string ToString() const;

    int Min() const { return std::min(m_min, m_max); }
    int Max() const { return std::max(m_min, m_max); }
    int Interval() const { return Max() - Min(); }
    int Count() const { return Interval() + 1; }
    bool IsInRange(int value) const { return value >= Min() && value <= Max(); }
    // From the first end at 0 to the second at 1, rounded, halves to the even number.
    int Lerp(float t) const {
        return platform::RoundEven(platform::Lerp(static_cast<float>(m_min), static_cast<float>(m_max), t));
    }

    // for (int value : range)
    class Walker {
    public:
        explicit Walker(int64_t value) : m_value(value) {}
        int operator*() const { return static_cast<int>(m_value); }
        Walker& operator++() { return ++m_value, *this; }
        bool operator==(const Walker&) const = default;

    private:
        int64_t m_value;
    };
    Walker begin() const { return Walker(Min()); }
    Walker end() const { return Walker(int64_t{Max()} + 1); }

private:
    int m_min, m_max;
};

struct FloatRange {
    float m_min = 0, m_max = 0;
};

}  // namespace VelmorGames
