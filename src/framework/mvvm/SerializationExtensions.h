#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/data/JsonValue.h"
#include "platform/math/Vec.h"

// Any object as a JSON tree and back. A class names its properties once, for both ways:
//
//     struct Note {
//         int Page = 0;
//         std::vector<std::string> Lines;
//         template <class Each>
//         void Properties(Each&& each) { each("Page", Page); each("Lines", Lines); }
//     };
//     const Note copy = SerializationExtensions::DeserializeObject<Note>(SerializeObject(note));
namespace VelmorGames::SerializationExtensions {

namespace detail {
template <class T>
inline constexpr bool IS_LIST = false;
template <class T>
inline constexpr bool IS_LIST<std::vector<T>> = true;
template <class T>
inline constexpr bool IS_POINTER = false;
template <class T>
inline constexpr bool IS_POINTER<std::shared_ptr<T>> = true;
template <class T>
inline constexpr bool IS_VECTOR = std::same_as<T, platform::Vec2> || std::same_as<T, platform::Vec3>;
}  // namespace detail

// Lists become arrays, vectors objects of their coordinates, enums numbers, null pointers null.
template <class T>
platform::JsonValue SerializeObject(const T& value) {
    using platform::JsonValue;
    if constexpr (detail::IS_LIST<T>) {
        JsonValue list = JsonValue::FromArray({});
        for (const auto& item : value)
            list.Append(SerializeObject(item));
        return list;
    } else if constexpr (detail::IS_POINTER<T>) {
        return value ? SerializeObject(*value) : JsonValue();
    } else if constexpr (std::is_enum_v<T>) {
        return JsonValue(static_cast<int64_t>(value));
    } else if constexpr (std::is_floating_point_v<T>) {
        return JsonValue(static_cast<double>(value));
    } else if constexpr (std::integral<T> && !std::same_as<T, bool>) {
        return JsonValue(static_cast<std::conditional_t<std::is_signed_v<T>, int64_t, uint64_t>>(value));
    } else if constexpr (std::is_constructible_v<JsonValue, const T&>) {
        return JsonValue(value);
    } else if constexpr (detail::IS_VECTOR<T>) {
        JsonValue vector;
        vector.Set("x", static_cast<double>(value.x));
        vector.Set("y", static_cast<double>(value.y));
        if constexpr (std::same_as<T, platform::Vec3>) vector.Set("z", static_cast<double>(value.z));
        return vector;
    } else {
        JsonValue object = JsonValue::FromObject({});
        // Properties serves reading too, so it isn't const; nothing is changed here.
        const_cast<T&>(value).Properties([&object](std::string_view name, const auto& property) {
            object.Set(name, SerializeObject(property));
        });
        return object;
    }
}

// A new T with the properties that the tree has; the others stay as a T begins.
template <class T>
T DeserializeObject(const platform::JsonValue& json) {
    T value{};
    if constexpr (detail::IS_LIST<T>) {
        for (const platform::JsonValue& item : json.Items())
            value.push_back(DeserializeObject<typename T::value_type>(item));
    } else if constexpr (detail::IS_POINTER<T>) {
        if (!json.IsNull()) {
            value =
                std::make_shared<typename T::element_type>(DeserializeObject<typename T::element_type>(json));
        }
    } else if constexpr (std::same_as<T, bool>) {
        value = json.AsBool();
    } else if constexpr (std::same_as<T, std::string>) {
        value = json.AsText();
    } else if constexpr (std::is_floating_point_v<T>) {
        value = static_cast<T>(json.AsFloat());
    } else if constexpr (std::is_enum_v<T>) {
        value = static_cast<T>(DeserializeObject<std::underlying_type_t<T>>(json));
    } else if constexpr (std::same_as<T, uint64_t>) {
        value = json.AsUInt();
    } else if constexpr (std::integral<T>) {
        const int64_t number = json.AsInt();
        if (std::in_range<T>(number)) value = static_cast<T>(number);
    } else if constexpr (detail::IS_VECTOR<T>) {
        value.x = static_cast<float>(json["x"].AsFloat());
        value.y = static_cast<float>(json["y"].AsFloat());
        if constexpr (std::same_as<T, platform::Vec3>) value.z = static_cast<float>(json["z"].AsFloat());
    } else {
        value.Properties([&json]<class P>(std::string_view name, P& property) {
            if (const platform::JsonValue* const member = json.Find(name))
                property = DeserializeObject<P>(*member);
        });
    }
    return value;
}
// Throws FormatError for text that is no JSON.
template <class T, std::convertible_to<std::string_view> Text>
T DeserializeObject(const Text& json) {
    return DeserializeObject<T>(platform::JsonValue::Parse(json));
}

}  // namespace VelmorGames::SerializationExtensions
