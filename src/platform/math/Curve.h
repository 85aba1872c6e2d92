#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace platform {

// How a value runs over time, from 0 to 1 as a rule.
class Curve {
public:
    struct Key {
        float time = 0, value = 0;
        float in = 0, out = 0;  // slopes before and behind it
    };

    // Straight from 0 to 1.
    Curve() : Curve({{0, 0, 1, 1}, {1, 1, 1, 1}}) {}
    explicit Curve(std::vector<Key> keys);

    // Before the first and behind the last key it stays as it is there.
    float At(float time) const;
    const std::vector<Key>& Keys() const { return m_keys; }

    // "linear", "ease-in", "ease-out", "ease-in-out", "ease-out-back", "ease-in-back", "bounce", or points
    // joined smoothly: "0:0 0.3:1.2 1:1". Nothing for any other text.
    static std::optional<Curve> Parse(std::string_view text);

private:
    std::vector<Key> m_keys;
};

}  // namespace platform
