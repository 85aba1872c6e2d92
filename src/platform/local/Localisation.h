#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/rx/Signal.h"

namespace platform {

// The texts that players see, by key, one set for each language.
class Localisation {
public:
    // In the order in which they were registered.
    static std::vector<std::string> Languages();
    // Parse and Add register a language too, if it is new.
    static void Register(std::string_view language);

    // The first registered language until another is chosen.
    static const std::string& Current();
    // Localised widgets follow at once.
    static void SetCurrent(std::string_view language);

    // Replaces the language's parsed texts. A line is "key,text"; a field in quotes may hold commas,
    // line breaks and doubled quotes. A bad line is logged and skipped.
    static void Parse(std::string_view language, std::string_view csv);

    // One text that stays when the language is parsed anew; a parsed one of the same key goes first.
    static void Add(std::string_view language, std::string_view key, std::string text);

    // In the current language; null when it has none. Holds until the texts change.
    static const std::string* Find(std::string_view key);

    // Raised whenever a text may read differently.
    static const Signal<>& Changed();

    static void Clear();
};

}  // namespace platform
