/*
 * Turns the value an event carries into the type a handler takes. AsBool and AsInteger treat some
 * kinds themselves and leave the rest to AsNumber, which gives 0 for an empty value or an object.
 */
#include "platform/template/EventValue.h"

#include <charconv>
#include <cmath>

namespace platform {
namespace {

double ParseNumber(const std::string& text) {
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be the number: "12px" and " 12" both give 0.
    return error == std::errc() && end == text.data() + text.size() ? value : 0;
}

int64_t ToInteger(double value) {
    // An int64_t ends near 9.22e18, and casting anything beyond is undefined. NaN fails the
    // comparison too and gives 0; 2.7 becomes 2.
    return std::abs(value) < 9.2e18 ? static_cast<int64_t>(value) : 0;
}

}  // namespace

bool EventValue::AsBool() const {
    if (const bool* value = std::get_if<bool>(&m_value)) return *value;
    // "true" and "1" are true; "True" is no number and so false.
    if (const std::string* text = std::get_if<std::string>(&m_value))
        return *text == "true" || ParseNumber(*text) != 0;
    return AsNumber() != 0;
}

int64_t EventValue::AsInteger() const {
    if (const int64_t* value = std::get_if<int64_t>(&m_value)) return *value;
    if (const std::string* text = std::get_if<std::string>(&m_value)) {
        // Tried as an integer first, because a double would turn 9007199254740993 into
        // 9007199254740992. "1.5" stops at the point and goes by way of AsNumber to 1.
        int64_t value = 0;
        const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), value);
        if (error == std::errc() && end == text->data() + text->size()) return value;
    }
    return ToInteger(AsNumber());
}

double EventValue::AsNumber() const {
    if (const double* value = std::get_if<double>(&m_value)) return *value;
    if (const int64_t* value = std::get_if<int64_t>(&m_value)) return static_cast<double>(*value);
    if (const bool* value = std::get_if<bool>(&m_value)) return *value ? 1 : 0;
    if (const std::string* text = std::get_if<std::string>(&m_value)) return ParseNumber(*text);
    return 0;
}

std::string EventValue::AsText() const {
    if (const std::string* text = std::get_if<std::string>(&m_value)) return *text;
    if (const bool* value = std::get_if<bool>(&m_value)) return *value ? "true" : "false";
    if (const int64_t* value = std::get_if<int64_t>(&m_value)) return std::to_string(*value);
    if (const double* value = std::get_if<double>(&m_value)) {
        char buffer[32];
        // Gives the shortest text that reads back the same, so 3.0 becomes "3".
        const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, *value);
        return error == std::errc() ? std::string(buffer, end) : std::string();
    }
    return {};
}

SceneObject* EventValue::AsObject() const {
    SceneObject* const* const object = std::get_if<SceneObject*>(&m_value);
    return object ? *object : nullptr;
}

}  // namespace platform
