/*
 * Splits option text into named values and reads single parts and numbers out of them. Add cuts at
 * '&' and ':' and stores through Set; Part counts and cuts a value at its commas only when asked.
 * Names are searched one after the other, which keeps the table's order.
 */
#include "battle/actors/OptionMap.h"

#include <algorithm>

#include "battle/ParseNumber.h"

namespace VelmorGames {

namespace {
// Drops one part per round: for "1.5,2" and index 1 it removes "1.5," and returns "2".
std::string_view PartOf(std::string_view text, size_t index) {
    for (; index > 0; --index) {
        const size_t comma = text.find(',');
        if (comma == std::string_view::npos) return {};
        text.remove_prefix(comma + 1);
    }
    return text.substr(0, text.find(','));
}

template <class T>
T Parsed(std::string_view text, T otherwise) {
    T value{};
    return ParseNumber(text, value) ? value : otherwise;
}
}  // namespace

// "0:1.5,2&1:300" gives "0" the value "1.5,2" and "1" the value "300". "a:" stores an empty value.
void OptionMap::Add(std::string_view options) {
    while (!options.empty()) {
        const size_t end = options.find('&');
        const std::string_view piece = options.substr(0, end);
        options.remove_prefix(end == std::string_view::npos ? options.size() : end + 1);
        const size_t colon = piece.find(':');
        if (colon == std::string_view::npos || piece.find(':', colon + 1) != std::string_view::npos) continue;
        Set(piece.substr(0, colon), std::string(piece.substr(colon + 1)));
    }
}

void OptionMap::Set(std::string_view name, std::string value) {
    const auto it =
        std::find_if(m_options.begin(), m_options.end(), [&](auto& o) { return o.first == name; });
    if (it != m_options.end()) {
        it->second = std::move(value);
    } else {
        m_options.emplace_back(name, std::move(value));
    }
}

const std::string* OptionMap::Find(std::string_view name) const {
    const auto it =
        std::find_if(m_options.begin(), m_options.end(), [&](auto& o) { return o.first == name; });
    return it == m_options.end() ? nullptr : &it->second;
}

size_t OptionMap::PartCount(std::string_view name) const {
    const std::string* const value = Find(name);
    if (!value || value->empty()) return 0;
    // One more than the commas, so "5," has two parts, the second empty.
    return 1 + static_cast<size_t>(std::count(value->begin(), value->end(), ','));
}

// The view points into the stored value, so it must not be kept across a change to the map. An
// empty part is returned as it is, not replaced by `otherwise`.
std::string_view OptionMap::Part(std::string_view name, size_t index, std::string_view otherwise) const {
    return index < PartCount(name) ? PartOf(*Find(name), index) : otherwise;
}

int OptionMap::ToInt(std::string_view text, int otherwise) {
    return Parsed(text, otherwise);
}
float OptionMap::ToFloat(std::string_view text, float otherwise) {
    return Parsed(text, otherwise);
}

}  // namespace VelmorGames
