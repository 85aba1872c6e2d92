#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

#include "platform/object/Ref.h"

namespace platform {

class SceneObject;

// What a widget event or a message hands to a handler: nothing, a truth value, a
// number, a text or an object. A handler may take it as any of them.
class EventValue {
public:
    EventValue() = default;
    EventValue(bool value) : m_value(value) {}
    EventValue(int value) : m_value(static_cast<int64_t>(value)) {}
    EventValue(int64_t value) : m_value(value) {}
    EventValue(float value) : m_value(static_cast<double>(value)) {}
    EventValue(double value) : m_value(value) {}
    EventValue(std::string value) : m_value(std::move(value)) {}
    EventValue(std::string_view value) : m_value(std::string(value)) {}
    EventValue(const char* value) : m_value(std::string(value)) {}
    EventValue(SceneObject* object) : m_value(object) {}

    bool IsEmpty() const { return std::holds_alternative<std::monostate>(m_value); }
    // Texts are read as numbers and the other way round; what makes no sense is 0, false, "" or null.
    bool AsBool() const;
    int64_t AsInteger() const;
    double AsNumber() const;
    std::string AsText() const;
    SceneObject* AsObject() const;

    template <class T>
    T As() const {
        if constexpr (std::is_same_v<T, EventValue>) {
            return *this;
        } else if constexpr (std::is_same_v<T, bool>) {
            return AsBool();
        } else if constexpr (std::is_enum_v<T> || std::is_integral_v<T>) {
            return static_cast<T>(AsInteger());
        } else if constexpr (std::is_floating_point_v<T>) {
            return static_cast<T>(AsNumber());
        } else if constexpr (std::is_same_v<T, SceneObject*>) {
            return AsObject();
        } else {
            static_assert(std::is_same_v<T, std::string>, "a handler takes a value, a text or an object");
            return AsText();
        }
    }

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, SceneObject*> m_value;
};

}  // namespace platform
