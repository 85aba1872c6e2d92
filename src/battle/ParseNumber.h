#pragma once

#include <charconv>
#include <cmath>
#include <string_view>
#include <type_traits>

namespace VelmorGames {

inline std::string_view Trimmed(std::string_view text) {
    const size_t begin = text.find_first_not_of(" \t\r\n");
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(" \t\r\n") - begin + 1);
}

// As level documents and tables write numbers: with an optional sign, and white space around it. False for anything
// else, and for what doesn't fit.
template <class T>
bool ParseNumber(std::string_view text, T& value) {
    text = Trimmed(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    if constexpr (std::is_floating_point_v<T>) return std::isfinite(value);
    return true;
}

}  // namespace VelmorGames
