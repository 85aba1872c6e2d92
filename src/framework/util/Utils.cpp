/*
 * Walks scene objects and turns names, versions and sizes into text or back. Both child lists
 * share one recursive walk that appends to the caller's vector, while the path search goes down
 * one part at a time. Nothing is kept between calls.
 */
#include "framework/util/Utils.h"

#include <charconv>

#include "framework/services/DebugLogger.h"
#include "framework/util/Format.h"

namespace VelmorGames {
namespace {

// Depth first: a child is added before its own descendants, and those before its next sibling.
void AddChildren(const SceneObject* object, bool all, std::vector<SceneObject*>& found) {
    for (SceneObject* child : object->Children()) {
        found.push_back(child);
        if (all) AddChildren(child, true, found);
    }
}

}  // namespace

std::vector<SceneObject*> Utils::AllChild(const SceneObject* transform, bool all) {
    std::vector<SceneObject*> found;
    AddChildren(transform, all, found);
    return found;
}

std::vector<SceneObject*> Utils::AndAllChild(SceneObject* transform, bool all) {
    std::vector<SceneObject*> found{transform};
    AddChildren(transform, all, found);
    return found;
}

SceneObject* Utils::GetChildByPath(SceneObject* transform, std::string_view path) {
    SceneObject* object = transform;
    while (object && !path.empty()) {
        // Without a further separator the part runs to the end. "a//b" gives "a", an empty part
        // that is skipped, and "b".
        const size_t end = std::min(path.find_first_of("/\\"), path.size());
        if (end > 0) object = object->FindPath(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    // Still being at the start means that the path had no real part, as with "" or "/".
    return object == transform ? nullptr : object;
}

std::string Utils::NameFormat(std::string_view name, std::string_view prefix, std::string_view suffix,
                              bool addSpaces) {
    if (name.starts_with(prefix)) name.remove_prefix(prefix.size());
    if (name.ends_with(suffix)) name.remove_suffix(suffix.size());
    return addSpaces ? NameFormat(name) : std::string(name);
}

std::string Utils::NameFormat(std::string_view name) {
    std::string spaced;
    for (const char c : name) {
        // Capitals in a row are split too: "UIMail" becomes "U I Mail".
        if (c >= 'A' && c <= 'Z' && !spaced.empty()) spaced += ' ';
        spaced += c;
    }
    return spaced;
}

uint32_t Utils::Ver2Int(std::string_view version) {
    // Too few dots give 0 silently; the other misfits below are logged.
    if (std::count(version.begin(), version.end(), '.') < 3) return 0;
    uint32_t packed = 0;
    const char* at = version.data();
    const char* const end = at + version.size();
    for (int part = 0; part < 4; ++part) {
        uint8_t value = 0;
        const auto read = std::from_chars(at, end, value);
        // A part above 255 doesn't fit `value` and fails here. The fourth must end the text, so
        // "1.2.3.4.5" is refused.
        const bool isPart =
            read.ec == std::errc() && (part < 3 ? read.ptr != end && *read.ptr == '.' : read.ptr == end);
        if (!isPart) {
            DebugLogger("Utils").ErrorFormat("{0} is no version", version);
            return 0;
        }
        packed = packed << 8 | value;
        at = read.ptr + 1;
    }
    return packed;
}

std::string Utils::Int2Ver(uint32_t version) {
    return Format("{0}.{1}.{2}.{3}", version >> 24, version >> 16 & 255, version >> 8 & 255, version & 255);
}

std::string Utils::Int2kString(int64_t length) {
    constexpr int64_t KB = 1024, MB = KB * KB;
    // A limit still belongs to the smaller unit: 1048576 is "1024.00KB".
    if (length <= KB) return Format("{0}B", length);
    if (length <= MB) return Format("{0:F2}KB", static_cast<float>(length) / static_cast<float>(KB));
    return Format("{0:F2}MB", static_cast<float>(length) / static_cast<float>(MB));
}

}  // namespace VelmorGames
