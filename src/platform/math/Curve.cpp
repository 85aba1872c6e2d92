/*
 * Evaluates a smooth curve through keys with a value and slopes, and builds such curves from a
 * name or a list of points. The constructor sorts the keys by time; At searches them and Parse
 * works out slopes from neighbours, so both rely on that order.
 */
#include "platform/math/Curve.h"

#include <algorithm>
#include <charconv>

namespace platform {

namespace {

struct NamedCurve {
    std::string_view m_name;
    std::vector<Curve::Key> m_keys;
};

// Keys are time, value, slope before and slope behind. Where the slopes differ the curve has a
// corner: "bounce" reaches 1 at 0.5 rising by 4 and leaves it falling by 2.4.
const std::vector<NamedCurve>& NamedCurves() {
    static const std::vector<NamedCurve> curves = {
        {"linear", {{0, 0, 1, 1}, {1, 1, 1, 1}}},
        {"ease-in", {{0, 0, 0, 0}, {1, 1, 2, 2}}},
        {"ease-out", {{0, 0, 2, 2}, {1, 1, 0, 0}}},
        {"ease-in-out", {{0, 0, 0, 0}, {1, 1, 0, 0}}},
        {"ease-out-back", {{0, 0, 4, 4}, {0.6f, 1.09f, 0, 0}, {1, 1, 0, 0}}},
        {"ease-in-back", {{0, 0, 0, 0}, {0.4f, -0.09f, 0, 0}, {1, 1, 4, 4}}},
        {"bounce", {{0, 0, 0, 0}, {0.5f, 1, 4, -2.4f}, {0.8f, 1, 2.4f, -1}, {1, 1, 1, 0}}},
    };
    return curves;
}

}  // namespace

Curve::Curve(std::vector<Key> keys) : m_keys(std::move(keys)) {
    // Stable, so keys of equal time keep their given order and make a jump; from that time on the
    // last of them counts.
    std::stable_sort(m_keys.begin(), m_keys.end(),
                     [](const Key& a, const Key& b) { return a.time < b.time; });
}

float Curve::At(float time) const {
    if (m_keys.empty()) return 0;
    // The first key later than `time`. The one before it is not later, so the span below is
    // greater than 0 even with duplicate times.
    const auto next = std::upper_bound(m_keys.begin(), m_keys.end(), time,
                                       [](float t, const Key& key) { return t < key.time; });
    if (next == m_keys.begin()) return next->value;
    const Key& a = *(next - 1);
    if (next == m_keys.end()) return a.value;
    const Key& b = *next;
    // A cubic through both values with both slopes. Slopes are per unit of time, hence the factor
    // span. "ease-in" at 0.5 gives 0.5 from the value and -0.25 from the slope, so 0.25.
    const float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return a.value * (2 * t3 - 3 * t2 + 1) + a.out * span * (t3 - 2 * t2 + t) + b.value * (3 * t2 - 2 * t3) +
           b.in * span * (t3 - t2);
}

std::optional<Curve> Curve::Parse(std::string_view text) {
    for (const NamedCurve& curve : NamedCurves()) {
        if (curve.m_name == text) return Curve(curve.m_keys);
    }
    std::vector<Key> keys;
    const char* at = text.data();
    const char* const end = at + text.size();
    while (at != end) {
        if (*at == ' ' || *at == ',') {
            ++at;
            continue;
        }
        Key key;
        const auto time = std::from_chars(at, end, key.time);
        // The end is checked before the colon is read, as the text needn't have a terminator.
        if (time.ec != std::errc() || time.ptr == end || *time.ptr != ':') return std::nullopt;
        const auto value = std::from_chars(time.ptr + 1, end, key.value);
        if (value.ec != std::errc()) return std::nullopt;
        at = value.ptr;
        keys.push_back(key);
    }
    if (keys.empty()) return std::nullopt;
    Curve curve(std::move(keys));
    std::vector<Key>& k = curve.m_keys;
    // The slope at a key is that of the line between its neighbours; the ends use themselves and
    // one neighbour. "0:0 0.3:1.2 1:1" gets 4, 1 and about -0.29.
    for (size_t i = 0; i < k.size(); ++i) {
        const Key& before = k[i ? i - 1 : 0];
        const Key& behind = k[std::min(i + 1, k.size() - 1)];
        // A single key, or neighbours at the same time, would divide by 0; their slopes stay 0.
        if (behind.time > before.time)
            k[i].in = k[i].out = (behind.value - before.value) / (behind.time - before.time);
    }
    return curve;
}

}  // namespace platform
