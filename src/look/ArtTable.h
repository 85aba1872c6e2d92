#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace look {

// The tables in content/art: an address, in which every * stands for anything, and words that say what it
// shows.
struct ArtLine {
    std::string address;
    std::vector<std::string> words;

    // "" for a word that isn't there.
    const std::string& Word(size_t i) const;
};

// Read once for each file; a missing one is logged and empty.
const std::vector<ArtLine>& ArtTable(std::string_view file);

// The first line that fits, or null. `star` becomes what the last * stood for.
const ArtLine* FindArtLine(std::string_view file, std::string_view address, std::string_view* star = nullptr);

}  // namespace look
