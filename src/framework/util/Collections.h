#pragma once

#include <algorithm>
#include <iterator>
#include <optional>
#include <stdexcept>
#include <string_view>

#include "framework/services/DebugLogger.h"
#include "platform/template/Description.h"

// Collections and described records.
namespace VelmorGames::Utility {

// -1 when it isn't there. Throws for an empty list.
template <class List, class T>
int IndexOf(const List& list, const T& value) {
    if (std::empty(list)) throw std::invalid_argument("Array is null or empty");
    const auto it = std::find(std::begin(list), std::end(list), value);
    return it == std::end(list) ? -1 : static_cast<int>(it - std::begin(list));
}

// A new map of the pairs for which the condition is false.
template <class Map, class Condition>
Map RemoveAll(const Map& dictionary, Condition condition) {
    Map kept;
    for (const auto& pair : dictionary) {
        if (!condition(pair)) kept.insert(pair);
    }
    return kept;
}

// Nothing, with an error in the log, when the record describes no T of that name.
template <class T, class Record>
std::optional<T> GetPropertyValue(const Record& record, std::string_view propertyName) {
    const platform::Description description = platform::Description::OfRecord(const_cast<Record&>(record));
    for (const platform::Description::Entry& entry : description.Entries()) {
        if (entry.m_name == propertyName && entry.m_type == &platform::FieldTypeOf<T>()) {
            return *static_cast<const T*>(entry.m_field);
        }
    }
    DebugLogger("Utility").ErrorFormat("No such property: {0}", propertyName);
    return std::nullopt;
}

}  // namespace VelmorGames::Utility
