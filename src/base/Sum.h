#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace base {

// Of numbers that somebody else has chosen: one that is too large stays the largest that there is.
constexpr int32_t Sum(int64_t a, int64_t b) {
    using Limits = std::numeric_limits<int32_t>;
    return static_cast<int32_t>(std::clamp<int64_t>(a + b, Limits::min(), Limits::max()));
}

}  // namespace base
