#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Which files the game can load, by address. What is in force consists of the shipped files, with those of
// the stored catalogue in their place or beside them.
//
// catalogue.json: {"version": "1.0.3", "assets": [{"key": "UI/UIStage.xml", "file": "ui/stage-3.xml",
//                  "size": 812, "sha256": "9f86…", "labels": ["…"]}]}
// `file` is looked for beside the catalogue on the update server. Here a download is kept under its checksum
// alone, so that no name from outside becomes a path.
class Catalogue {
public:
    struct Entry {
        std::string m_path;  // where the file lies; empty for one of a catalogue that isn't in force
        std::vector<std::string> m_labels;
        // Of downloads
        std::string m_file, m_sha256;
        int64_t m_size = 0;
    };
    using EntryMap = std::map<std::string, Entry, std::less<>>;

    const EntryMap& Entries() const { return m_entries; }
    const Entry* Find(std::string_view key) const;
    // All with this label, or the one with this key, in order.
    std::vector<std::string> KeysOf(std::string_view labelOrKey) const;

    void AddShippedFiles();
    void Add(std::string key, Entry entry) { m_entries.insert_or_assign(std::move(key), std::move(entry)); }

    // Throws FormatError.
    static Catalogue Parse(std::string_view json);

private:
    EntryMap m_entries;
};

std::string Sha256Hex(std::string_view bytes);

}  // namespace platform
