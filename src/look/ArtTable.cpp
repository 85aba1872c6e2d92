/*
 * Reads tables of pictures from text files and finds the first line whose pattern fits an address.
 * FindArtLine gets the lines from ArtTable, which calls Read at the first request for a name and
 * keeps the result. Lines are tried in the order of the file, so narrow patterns belong above wide
 * ones. Kept tables are not altered again, so pointers to their lines stay valid.
 */
#include "look/ArtTable.h"

#include <fstream>
#include <map>
#include <sstream>

#include "look/Icons.h"
#include "platform/log/Log.h"

namespace look {

namespace {

// Tries the shortest stretch for a * first and recurses on the rest; a * at the end takes all that
// is left. With "a*-*" and "ab-c-d", star becomes "c-d", a view into the address, which must
// outlive it. Without a * it stays as it was.
bool Fits(std::string_view pattern, std::string_view text, std::string_view& star) {
    const size_t at = pattern.find('*');
    if (at == std::string_view::npos) return pattern == text;
    if (text.substr(0, at) != pattern.substr(0, at)) return false;
    const std::string_view rest = pattern.substr(at + 1);
    text.remove_prefix(at);
    for (size_t length = rest.empty() ? text.size() : 0; length <= text.size(); ++length) {
        if (!Fits(rest, text.substr(length), star)) continue;
        if (rest.find('*') == std::string_view::npos) star = text.substr(0, length);
        return true;
    }
    return false;
}

std::vector<ArtLine> Read(std::string_view name) {
    std::vector<ArtLine> lines;
    std::ifstream file(ArtFile(name));
    if (!file) Log::Error("art: no table at " + ArtFile(name).string());
    for (std::string text; std::getline(file, text);) {
        std::istringstream words(text);
        ArtLine line;
        // Skips blank lines and those whose first word starts with #.
        if (!(words >> line.address) || line.address[0] == '#') continue;
        for (std::string word; words >> word;)
            line.words.push_back(word);
        lines.push_back(std::move(line));
    }
    return lines;
}

}  // namespace

const std::string& ArtLine::Word(size_t i) const {
    static const std::string none;
    return i < words.size() ? words[i] : none;
}

const std::vector<ArtLine>& ArtTable(std::string_view file) {
    static std::map<std::string, std::vector<ArtLine>, std::less<>> tables;
    const auto known = tables.find(file);
    return known != tables.end() ? known->second : tables.emplace(file, Read(file)).first->second;
}

const ArtLine* FindArtLine(std::string_view file, std::string_view address, std::string_view* star) {
    std::string_view own;
    for (const ArtLine& line : ArtTable(file)) {
        if (Fits(line.address, address, star ? *star : own)) return &line;
    }
    return nullptr;
}

}  // namespace look
