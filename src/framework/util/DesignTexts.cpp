/*
 * Reads number pairs and colours out of text with regular expressions that are compiled once. Both
 * search within the text, so "at (3, -4)!" still gives 3 and -4.
 */
#include "framework/util/DesignTexts.h"

#include <charconv>
#include <regex>

#include "platform/data/FormatError.h"

namespace VelmorGames::Utility {

using platform::Colour;
using platform::FormatError;
using platform::Int2;

namespace {

float ToFloat(const std::string& digits) {
    // Stays 0 when no number can be read, as for "."; for "1.2.3" reading stops after 1.2.
    float value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return value;
}

}  // namespace

Int2 Parse(std::string_view raw) {
    static const std::regex PAIR(R"(\((-?\d+),\s*(-?\d+)\))");
    std::match_results<std::string_view::const_iterator> match;
    Int2 pair;
    // The pattern admits only digits, so this fails just for numbers beyond int, such as
    // 3000000000, which then end in the same FormatError.
    const auto read = [&](int group, int& value) {
        const char* const begin = &*match[group].first;
        return std::from_chars(begin, begin + match[group].length(), value).ec == std::errc();
    };
    if (!std::regex_search(raw.begin(), raw.end(), match, PAIR) || !read(1, pair.x) || !read(2, pair.y)) {
        throw FormatError("Can't to parse \"" + std::string(raw) +
                          "\" to Vector2Int format. It must have next format: (int,int)");
    }
    return pair;
}

Colour ParseToColor(std::string_view raw) {
    // Case counts, and a space may stand after a comma but not before it.
    static const std::regex RGBA(R"(RGBA\((-?[0-9.]+),\s*(-?[0-9.]+),\s*(-?[0-9.]+),\s*(-?[0-9.]+)\))");
    std::match_results<std::string_view::const_iterator> match;
    if (!std::regex_search(raw.begin(), raw.end(), match, RGBA)) return {};
    return {ToFloat(match.str(1)), ToFloat(match.str(2)), ToFloat(match.str(3)), ToFloat(match.str(4))};
}

}  // namespace VelmorGames::Utility
