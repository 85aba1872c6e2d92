#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "platform/data/JsonValue.h"
#include "platform/template/Description.h"

// Plain records as JSON. A record lists its fields in Describe(Description&), as components do.
namespace platform {

namespace detail {
void ReadRecord(const JsonValue& json, const Description& record);
JsonValue WriteRecord(const Description& record);
}  // namespace detail

// Names are matched exactly, unknown ones passed over, missing ones and null leave their field as
// it is. Throws FormatError for text that is no JSON object and for a value of the wrong type;
// the record is then unchanged.
template <std::same_as<JsonValue> J, class T>
void FromJson(const J& json, T& record) {
    T read = record;
    detail::ReadRecord(json, Description::OfRecord(read));
    record = std::move(read);
}
template <class T>
void FromJson(std::string_view text, T& record) {
    FromJson(JsonValue::Parse(text), record);
}

// All fields, in the order of their description.
template <class T>
std::string ToJson(const T& record) {
    return detail::WriteRecord(Description::OfRecord(const_cast<T&>(record))).Write();
}

}  // namespace platform
