#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "platform/data/FormatError.h"

namespace platform {

// A JSON tree. Keys keep their order, whole numbers of 64 bits stay exact. The As… operations
// convert nothing but numbers among each other: any other kind reads as the fallback.
class JsonValue {
public:
    enum class Kind { Null, Bool, Int, UInt, Float, Text, Array, Object };  // UInt: above the largest Int
    struct Member;
    using Array = std::vector<JsonValue>;
    using Object = std::vector<Member>;

    JsonValue();
    JsonValue(bool value);
    JsonValue(int value);
    JsonValue(int64_t value);
    JsonValue(uint64_t value);
    JsonValue(double value);
    JsonValue(std::string value);
    JsonValue(std::string_view value);
    JsonValue(const char* value);
    static JsonValue FromArray(Array items);
    static JsonValue FromObject(Object members);

    // Throws FormatError. A key that comes twice keeps its last value.
    static JsonValue Parse(std::string_view text);
    // Text that is no UTF-8 gets replacement characters, numbers that JSON lacks become null.
    std::string Write(bool isIndented = false) const;

    Kind GetKind() const { return static_cast<Kind>(m_value.index()); }
    bool IsNull() const { return GetKind() == Kind::Null; }
    bool IsText() const { return GetKind() == Kind::Text; }
    bool IsArray() const { return GetKind() == Kind::Array; }
    bool IsObject() const { return GetKind() == Kind::Object; }
    bool IsNumber() const;

    bool AsBool(bool fallback = false) const;
    // A fraction is cut off; a number out of range reads as the fallback.
    int64_t AsInt(int64_t fallback = 0) const;
    uint64_t AsUInt(uint64_t fallback = 0) const;
    double AsFloat(double fallback = 0) const;
    const std::string& AsText() const;  // empty for other kinds
    std::string AsText(std::string_view fallback) const;

    // Empty for other kinds.
    const Array& Items() const;
    const Object& Members() const;
    size_t Count() const;

    // The member, or null when this is no object or lacks it; operator[] gives a null value then.
    const JsonValue* Find(std::string_view key) const;
    const JsonValue& operator[](std::string_view key) const;

    // Replaces the member in its place or adds it last. Makes an object of any other kind.
    JsonValue& Set(std::string_view key, JsonValue value);
    // Makes an array of any other kind.
    JsonValue& Append(JsonValue value);

    bool operator==(const JsonValue& other) const;

private:
    std::variant<std::monostate, bool, int64_t, uint64_t, double, std::string, Array, Object> m_value;
};

struct JsonValue::Member {
    std::string m_key;
    JsonValue m_value;
    bool operator==(const Member&) const = default;
};

// Here, where a member's size is known.
inline JsonValue::JsonValue() = default;
inline JsonValue::JsonValue(bool value) : m_value(value) {}
inline JsonValue::JsonValue(int value) : m_value(int64_t{value}) {}
inline JsonValue::JsonValue(int64_t value) : m_value(value) {}
inline JsonValue::JsonValue(double value) : m_value(value) {}
inline JsonValue::JsonValue(std::string value) : m_value(std::move(value)) {}
inline JsonValue::JsonValue(std::string_view value) : m_value(std::string(value)) {}
inline JsonValue::JsonValue(const char* value) : m_value(std::string(value)) {}

}  // namespace platform
