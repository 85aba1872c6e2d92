/*
 * Reads lines of a name, a tab and an outline into one library, which is built at the first call
 * that needs it. Names and outlines stay views into text that the library holds, and IconPath
 * turns an outline into a path when it is first asked for. An id is a place in the list, and
 * entries are never taken out, so ids stay good while AddIcon adds more. ClosestIcon tries
 * FindIcon first and then scores the icons by the words that Words cuts from the name.
 */
#include "look/Icons.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <memory>
#include <string>
#include <unordered_map>

#include "platform/log/Log.h"

namespace look {

namespace {

struct Icon {
    std::string_view name, data;
    std::unique_ptr<VectorPath> path;  // read when first drawn
};

class IconLibrary {
public:
    IconLibrary() {
        std::ifstream file(ArtFile("icons.txt"), std::ios::binary);
        m_text.assign(std::istreambuf_iterator<char>(file), {});
        if (m_text.empty()) Log::Error("icons: none found in " + ArtFile("icons.txt").string());
        m_icons.reserve(4300);
        std::string_view rest = m_text;
        while (!rest.empty()) {
            const std::string_view line = rest.substr(0, rest.find('\n'));
            rest.remove_prefix(std::min(line.size() + 1, rest.size()));
            const size_t tab = line.find('\t');
            if (tab != std::string_view::npos) Add(line.substr(0, tab), line.substr(tab + 1));
        }
    }

    void Add(std::string_view name, std::string_view data) {
        // The id is the place that push_back fills next, so this must come first. A name given
        // twice leads to the later icon, while the earlier one keeps its id.
        m_byName.insert_or_assign(name, static_cast<IconId>(m_icons.size()));
        m_icons.push_back({name, data, nullptr});
    }
    void AddCopy(std::string_view name, std::string_view data) {
        // Each string sits behind its own pointer, since a short one keeps its letters inside
        // itself and the views would break when m_own grows.
        m_own.push_back(std::make_unique<std::string>(name));
        m_own.push_back(std::make_unique<std::string>(data));
        Add(*m_own[m_own.size() - 2], *m_own.back());
    }

    std::string m_text;
    std::vector<std::unique_ptr<std::string>> m_own;
    std::vector<Icon> m_icons;
    std::unordered_map<std::string_view, IconId> m_byName;
};

IconLibrary& Library() {
    static IconLibrary library;
    return library;
}

// "icon_goldCoin_02" is made of "gold" and "coin".
std::vector<std::string> Words(std::string_view name) {
    std::vector<std::string> words(1);
    char before = 0;
    for (const char c : name) {
        const bool isUpper = c >= 'A' && c <= 'Z';
        const bool isLetter = isUpper || (c >= 'a' && c <= 'z');
        // A run of capitals stays one word: "HUDIcon" gives "hudicon".
        if (!isLetter || (isUpper && before >= 'a' && before <= 'z')) words.emplace_back();
        if (isLetter) words.back() += static_cast<char>(isUpper ? c + 32 : c);
        before = c;
    }
    constexpr std::string_view technical[] = {"icon", "img", "image", "btn", "pic", "tab", "new", "bar"};
    std::erase_if(words, [&](const std::string& word) {
        return word.size() < 3 ||
               std::find(std::begin(technical), std::end(technical), word) != std::end(technical);
    });
    return words;
}

}  // namespace

std::optional<IconId> FindIcon(std::string_view name) {
    const auto& icons = Library().m_byName;
    const auto found = icons.find(name);
    return found == icons.end() ? std::nullopt : std::optional(found->second);
}

std::optional<IconId> ClosestIcon(std::string_view name) {
    if (const auto exact = FindIcon(name)) return exact;
    std::vector<std::string> wanted = Words(name);
    // The count is fixed first, so that joined words aren't joined again.
    for (size_t i = 1, count = wanted.size(); i < count; ++i)
        wanted.push_back(wanted[i - 1] + wanted[i]);  // "mailbox"
    std::optional<IconId> best;
    float bestScore = 0;
    for (IconId id = 0; id < Library().m_icons.size(); ++id) {
        const std::string_view icon = Library().m_icons[id].name;
        size_t shared = 0;
        for (const std::string& word : wanted) {
            // Whole words only, one or many: "coin" is found in "two-coins", but not "art" in "heart".
            const size_t at = icon.find(word), end = at + word.size();
            if (at == std::string_view::npos || (at > 0 && icon[at - 1] != '-')) continue;
            // Without a further dash, npos - end is still longer than what is left, and substr
            // cuts it short.
            const std::string_view rest = icon.substr(end, icon.find('-', end) - end);
            if (rest.empty() || rest == "s") shared += word.size();
        }
        // For "icon_gold_coin_02", "two-coins" shares four letters: 4 * 10 - 9 = 31. Of two equal
        // matches the shorter name wins.
        const float score = static_cast<float>(shared) * 10 - static_cast<float>(icon.size());
        if (shared > 0 && score > bestScore) {
            bestScore = score;
            best = id;
        }
    }
    return best;
}

std::string ReadableName(std::string_view name) {
    std::string text;
    for (const std::string& word : Words(name))
        text += (text.empty() ? "" : " ") + word;
    if (!text.empty()) text[0] = static_cast<char>(text[0] - 32);
    return text;
}

std::string_view IconName(IconId icon) {
    return Library().m_icons[icon].name;
}

const VectorPath& IconPath(IconId id) {
    Icon& icon = Library().m_icons[id];
    // The path lives behind a pointer, so the reference stays good when AddIcon makes the list
    // grow.
    if (!icon.path) icon.path = std::make_unique<VectorPath>(icon.data);
    return *icon.path;
}

void AddIcon(std::string_view name, std::string_view path) {
    Library().AddCopy(name, path);
}

std::filesystem::path ArtFile(std::string_view name) {
    // The variable goes before the folder set at build time. The library reads its file once, so a
    // later change doesn't reach the icons.
    const char* const folder = std::getenv("VELMOR_ART");
    return std::filesystem::path(folder ? folder : VELMOR_ART_FOLDER) / name;
}

}  // namespace look
