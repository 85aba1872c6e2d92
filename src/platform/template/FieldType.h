/*
 * Builds one FieldType for each type used as a described field: a kind and a table of plain
 * functions that work on void pointers. MakeFieldType picks at compile time which ones to fill,
 * and FieldTypeOf keeps the result for the whole run. Code that holds a field's address and its
 * FieldType can then parse, print, copy or walk it. The functions cast without a check, so the
 * address must belong to the very type that the FieldType was made for.
 */
#pragma once

#include <charconv>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/object/Ref.h"

// What the layer can do with a described field without knowing its class: templates
// parse it from text, copies copy it, JSON reads and writes it.
namespace platform {

// Only declared, because Description.h includes this header and can't be included back.
class Component;
class Description;
class SceneObject;
namespace detail {
struct ComponentType;
}

// Tells which pointers of FieldType are set. Bool to Value have m_parse and m_print, Link has
// m_link, Record has m_describe, and List has m_element, m_count, m_resize and m_at. m_copy is set
// for all; test the kind before calling any other.
enum class FieldKind { Bool, Integer, Number, Text, Enum, Value, Link, Record, List };

// Works on a Link<T> through its address, with T known only to the two functions that LinkTypeOf
// makes.
struct LinkType {
    Trackable* (*m_get)(const void* link);
    bool (*m_set)(void* link, Trackable* target);  // false, and empty, when it is no such thing
    const detail::ComponentType* m_class;          // null for objects and for interfaces

    bool Bind(void* link, SceneObject* object) const;     // to what the object has of the linked class
    bool StandIn(void* link, SceneObject* object) const;  // adds one first; false when none can be made
};

struct FieldType {
    FieldKind m_kind;
    // False, with the field unchanged, when the text is no such value.
    bool (*m_parse)(void* field, std::string_view text) = nullptr;
    std::string (*m_print)(const void* field) = nullptr;
    void (*m_copy)(void* to, const void* from) = nullptr;
    const LinkType* m_link = nullptr;
    // Records
    void (*m_describe)(void* record, Description& d) = nullptr;
    // Lists
    const FieldType* m_element = nullptr;
    size_t (*m_count)(const void* list) = nullptr;
    void (*m_resize)(void* list, size_t count) = nullptr;
    // The index must be below m_count. The pointer holds only until the list is resized, which may
    // move its elements.
    void* (*m_at)(void* list, size_t index) = nullptr;
};

// Declared ahead because it and MakeFieldType call each other: a list needs the type of its
// elements.
template <class T>
const FieldType& FieldTypeOf();

// Names of an enum's members. Declare beside the enum, in its namespace:
//     inline std::span<const EnumName<Align>> EnumNames(Align) { return ALIGN_NAMES; }
template <class E>
struct EnumName {
    E m_value;
    std::string_view m_name;
};

// Any other class becomes a field with two functions beside it:
//     bool ParseField(std::string_view text, Curve& curve);
//     std::string PrintField(const Curve& curve);
bool ParseField(std::string_view text, Colour& value);  // #RRGGBB[AA]
std::string PrintField(const Colour& value);
bool ParseField(std::string_view text, Vec2& value);  // "1,2"; "1" for both
std::string PrintField(const Vec2& value);
// "1,2,3", or "1" for all three; two numbers are refused.
bool ParseField(std::string_view text, Vec3& value);
std::string PrintField(const Vec3& value);
bool ParseField(std::string_view text, Int2& value);
std::string PrintField(const Int2& value);

namespace detail {

// These two pairs are false for everything but Link and std::vector, where they also give the type
// inside.
template <class T>
struct IsLink : std::false_type {};
template <class T>
struct IsLink<Link<T>> : std::true_type {
    using Target = T;
};
template <class T>
struct IsVector : std::false_type {};
template <class T>
struct IsVector<std::vector<T>> : std::true_type {
    using Element = T;
};

template <class T>
concept HasDescribe = requires(T& t, Description& d) { t.Describe(d); };

std::string_view TrimText(std::string_view text);
std::string PrintNumber(double value);

template <class T>
bool ParseNumber(std::string_view text, T& value) {
    // std::from_chars skips no leading spaces, and trailing ones would fail the test that the
    // whole text was used.
    text = TrimText(text);
    // Parsed apart from the field, so a failure leaves it unchanged. "300" for a uint8_t is out of
    // range and refused, as is "12px".
    T parsed{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return false;
    value = parsed;
    return true;
}

// Defined in Description.h, where objects are known.
template <class T>
const LinkType& LinkTypeOf();

template <class T>
FieldType MakeFieldType() {
    FieldType type{};
    // Plain assignment, so a list or record is copied with all that its own assignment copies.
    type.m_copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    // Must come before the integral branch, since bool counts as an integral type as well.
    if constexpr (std::is_same_v<T, bool>) {
        type.m_kind = FieldKind::Bool;
        type.m_parse = [](void* field, std::string_view text) {
            text = TrimText(text);
            // Only these two spellings pass; "1" and "TRUE" are refused.
            if (text != "true" && text != "false") return false;
            *static_cast<bool*>(field) = text == "true";
            return true;
        };
        type.m_print = [](const void* field) {
            return std::string(*static_cast<const bool*>(field) ? "true" : "false");
        };
    } else if constexpr (std::is_integral_v<T>) {
        type.m_kind = FieldKind::Integer;
        type.m_parse = [](void* field, std::string_view text) {
            return ParseNumber(text, *static_cast<T*>(field));
        };
        type.m_print = [](const void* field) { return std::to_string(*static_cast<const T*>(field)); };
    } else if constexpr (std::is_floating_point_v<T>) {
        type.m_kind = FieldKind::Number;
        type.m_parse = [](void* field, std::string_view text) {
            return ParseNumber(text, *static_cast<T*>(field));
        };
        type.m_print = [](const void* field) {
            return PrintNumber(static_cast<double>(*static_cast<const T*>(field)));
        };
    } else if constexpr (std::is_same_v<T, std::string>) {
        type.m_kind = FieldKind::Text;
        // Taken as it stands, with spaces at either end, so this never fails.
        type.m_parse = [](void* field, std::string_view text) {
            *static_cast<std::string*>(field) = text;
            return true;
        };
        type.m_print = [](const void* field) { return *static_cast<const std::string*>(field); };
    } else if constexpr (std::is_enum_v<T>) {
        type.m_kind = FieldKind::Enum;
        type.m_parse = [](void* field, std::string_view text) {
            // The value T{} only selects the right EnumNames, which is found through the enum's
            // own namespace.
            for (const EnumName<T>& name : EnumNames(T{})) {
                if (name.m_name != TrimText(text)) continue;
                *static_cast<T*>(field) = name.m_value;
                return true;
            }
            return false;
        };
        type.m_print = [](const void* field) {
            for (const EnumName<T>& name : EnumNames(T{})) {
                if (name.m_value == *static_cast<const T*>(field)) return std::string(name.m_name);
            }
            // A value without a name prints as its number.
            return std::to_string(static_cast<int64_t>(*static_cast<const T*>(field)));
        };
    } else if constexpr (IsLink<T>::value) {
        type.m_kind = FieldKind::Link;
        type.m_link = &LinkTypeOf<typename IsLink<T>::Target>();
    } else if constexpr (IsVector<T>::value) {
        type.m_kind = FieldKind::List;
        // Lists may nest: a vector of vectors of int is a List whose element is a List whose
        // element is an Integer.
        type.m_element = &FieldTypeOf<typename IsVector<T>::Element>();
        type.m_count = [](const void* list) { return static_cast<const T*>(list)->size(); };
        // Growing adds default elements at the end, and shrinking drops the last ones.
        type.m_resize = [](void* list, size_t count) { static_cast<T*>(list)->resize(count); };
        // Needs elements with an address of their own, which std::vector<bool> does not have.
        type.m_at = [](void* list, size_t index) -> void* { return &(*static_cast<T*>(list))[index]; };
    } else if constexpr (HasDescribe<T>) {
        type.m_kind = FieldKind::Record;
        // Describe runs when a record is at hand, not while the type is made, so a record may hold
        // a list of its own kind without endless recursion.
        type.m_describe = [](void* record, Description& d) { static_cast<T*>(record)->Describe(d); };
    } else {
        // What is left must have ParseField and PrintField beside it, or it doesn't compile.
        type.m_kind = FieldKind::Value;
        type.m_parse = [](void* field, std::string_view text) {
            return ParseField(text, *static_cast<T*>(field));
        };
        type.m_print = [](const void* field) { return PrintField(*static_cast<const T*>(field)); };
    }
    return type;
}

}  // namespace detail

template <class T>
const FieldType& FieldTypeOf() {
    // Made on the first call and kept to the end of the program, so pointers to it, as in
    // m_element, stay good.
    static const FieldType type = detail::MakeFieldType<T>();
    return type;
}
// The commonest are compiled once, in Description.cpp.
extern template const FieldType& FieldTypeOf<bool>();
extern template const FieldType& FieldTypeOf<int>();
extern template const FieldType& FieldTypeOf<float>();
extern template const FieldType& FieldTypeOf<std::string>();
extern template const FieldType& FieldTypeOf<std::vector<std::string>>();

}  // namespace platform
