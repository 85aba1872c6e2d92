#pragma once

#include <string>
#include <string_view>

#include "platform/math/Curve.h"

// Curves as described fields, in the texts that Curve::Parse reads.
namespace platform {

inline bool ParseField(std::string_view text, Curve& value) {
    const std::optional<Curve> curve = Curve::Parse(text);
    if (curve) value = *curve;
    return curve.has_value();
}
std::string PrintField(const Curve& value);

}  // namespace platform
