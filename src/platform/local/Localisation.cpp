/*
 * Keeps the texts of each language by key and looks them up in the current one. Parse fills a
 * language from CSV lines of a key and a text, Add puts in single texts, and Find asks the parsed
 * ones first, so an added text shows where the CSV has none. Parse, Add, Clear and a switch to a
 * different language raise Changed, so that listeners can look their texts up again.
 */
#include "platform/local/Localisation.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <unordered_map>
#include <utility>

#include "platform/log/Log.h"

namespace platform {
namespace {

// Together with std::equal_to<> this lets find take a string_view without building a std::string.
struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
using TextMap = std::unordered_map<std::string, std::string, TextHash, std::equal_to<>>;

struct Language {
    std::string m_name;
    TextMap m_parsed;
    // Kept apart because Parse replaces m_parsed as a whole and must leave these alone.
    TextMap m_added;
};

std::vector<Language> s_languages;
std::string s_current;

Language* FindLanguage(std::string_view name) {
    for (Language& language : s_languages) {
        if (language.m_name == name) return &language;
    }
    return nullptr;
}

Language& GetLanguage(std::string_view name) {
    if (Language* const language = FindLanguage(name)) return *language;
    // The first language becomes current, unless SetCurrent has named one before; that one needn't
    // exist yet.
    if (s_languages.empty() && s_current.empty()) s_current = name;
    return s_languages.emplace_back(Language{std::string(name), {}, {}});
}

void NotifyChanged() {
    Localisation::Changed().Raise();
}

// Reads one field from `at` on and leaves `at` at the comma or line end after it. Nothing when a
// quote isn't closed or is followed by more text.
std::optional<std::string> ReadField(std::string_view csv, size_t& at) {
    std::string field;
    // Unquoted fields keep quotes in their middle as they are. At the end of the input this gives
    // an empty field, not a failure.
    if (at >= csv.size() || csv[at] != '"') {
        const size_t end = std::min(csv.find_first_of(",\r\n", at), csv.size());
        field = csv.substr(at, end - at);
        at = end;
        return field;
    }
    for (++at; at < csv.size(); ++at) {
        if (csv[at] != '"') {
            field += csv[at];
        } else if (at + 1 < csv.size() && csv[at + 1] == '"') {
            // Two quotes inside a quoted field stand for one: "a ""b""" reads as a "b".
            field += csv[++at];
        } else {
            ++at;
            const bool isAtEnd = at == csv.size() || csv[at] == ',' || csv[at] == '\r' || csv[at] == '\n';
            return isAtEnd ? std::optional(std::move(field)) : std::nullopt;
        }
    }
    return std::nullopt;
}

bool IsLineEnd(std::string_view csv, size_t at) {
    return at >= csv.size() || csv[at] == '\r' || csv[at] == '\n';
}

}  // namespace

std::vector<std::string> Localisation::Languages() {
    std::vector<std::string> names;
    for (const Language& language : s_languages) {
        names.push_back(language.m_name);
    }
    return names;
}

void Localisation::Register(std::string_view language) {
    GetLanguage(language);
}

const std::string& Localisation::Current() {
    return s_current;
}

void Localisation::SetCurrent(std::string_view language) {
    if (s_current == language) return;
    s_current = language;
    NotifyChanged();
}

void Localisation::Parse(std::string_view language, std::string_view csv) {
    // The UTF-8 byte order mark would otherwise become part of the first key.
    if (csv.starts_with("\xEF\xBB\xBF")) csv.remove_prefix(3);
    TextMap texts;
    int line = 1;
    for (size_t at = 0; at < csv.size();) {
        const size_t start = at;
        std::optional<std::string> key = ReadField(csv, at), text;
        if (key && at < csv.size() && csv[at] == ',') text = ReadField(csv, ++at);
        const bool isEmpty = at == start;
        // A third field fails here, as a comma follows the text. A line "key," passes with an
        // empty text.
        const bool isWhole = key && !key->empty() && text && IsLineEnd(csv, at);
        if (isWhole) {
            // Of duplicate keys the last one counts.
            texts.insert_or_assign(std::move(*key), std::move(*text));
        } else {
            if (!isEmpty)
                Log::Warning("Texts of " + std::string(language) + ", line " + std::to_string(line) +
                             " skipped");
            // Goes back to the start of the entry, so an unclosed quote that ran to the end of the
            // input costs one line and not all the rest.
            at = std::min(csv.find('\n', start), csv.size());
        }
        // On to the next line; a quoted field may have taken several.
        at = std::min(csv.find('\n', at), csv.size());
        if (at < csv.size()) ++at;
        // Counts the line breaks passed: a quoted text with one break inside adds 2, which keeps
        // later warnings at the right line.
        line += static_cast<int>(std::count(csv.begin() + static_cast<ptrdiff_t>(start),
                                            csv.begin() + static_cast<ptrdiff_t>(at), '\n'));
    }
    GetLanguage(language).m_parsed = std::move(texts);
    NotifyChanged();
}

void Localisation::Add(std::string_view language, std::string_view key, std::string text) {
    GetLanguage(language).m_added.insert_or_assign(std::string(key), std::move(text));
    NotifyChanged();
}

const std::string* Localisation::Find(std::string_view key) {
    const Language* const language = FindLanguage(s_current);
    if (!language) return nullptr;
    for (const TextMap* const texts : {&language->m_parsed, &language->m_added}) {
        const auto it = texts->find(key);
        if (it != texts->end()) return &it->second;
    }
    // No other language is tried when the current one lacks the key.
    return nullptr;
}

const Signal<>& Localisation::Changed() {
    static const Signal<> changed;
    return changed;
}

void Localisation::Clear() {
    // With both empty, the next language registered becomes current again.
    s_languages.clear();
    s_current.clear();
    NotifyChanged();
}

}  // namespace platform
