#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace VelmorGames {

// One value for a pattern. Holds texts by reference: lives as long as the call.
class FormatArgument {
public:
    FormatArgument(bool value) : m_value(value) {}
    FormatArgument(char value) : m_value(value) {}
    FormatArgument(float value) : m_value(value) {}
    FormatArgument(double value) : m_value(value) {}
    template <std::signed_integral T>
    FormatArgument(T value) : m_value(static_cast<int64_t>(value)) {}
    template <std::unsigned_integral T>
    FormatArgument(T value) : m_value(static_cast<uint64_t>(value)) {}
    template <class T>
        requires std::is_enum_v<T>
    FormatArgument(T value) : m_value(static_cast<int64_t>(value)) {}
    FormatArgument(std::string_view value) : m_value(value) {}
    FormatArgument(const std::string& value) : m_value(std::string_view(value)) {}
    FormatArgument(const char* value) : m_value(std::string_view(value ? value : "")) {}

    // "D2", "F1", "N0", "X4", "P0", "G", "0.##", "#,##0"; an empty one is the plain form.
    std::string Print(std::string_view form) const;

private:
    std::variant<bool, char, int64_t, uint64_t, float, double, std::string_view> m_value;
};

// Fills "{0}", "{1:D2}" and "{2,8:F1}"; "{{" and "}}" stand for one brace. Never fails, since
// patterns come out of tables: a placeholder without value, or one that makes no sense, stays as it is.
std::string FormatList(std::string_view pattern, std::span<const FormatArgument> arguments);

template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    if constexpr (sizeof...(Args) == 0) {
        return FormatList(pattern, {});
    } else {
        const FormatArgument list[] = {FormatArgument(args)...};
        return FormatList(pattern, list);
    }
}

}  // namespace VelmorGames
