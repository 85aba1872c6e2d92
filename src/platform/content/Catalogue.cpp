/*
 * Builds the table of loadable files from two sources and answers lookups by key or label.
 * AddShippedFiles takes what came with the program and labels it from a text file; Parse reads a
 * JSON catalogue of downloads and refuses it as a whole when one asset is incomplete. Entries lie
 * in a map ordered by key, so listings come out sorted. Sha256Hex turns bytes into the text of
 * their digest.
 */
#include "platform/content/Catalogue.h"

#include <openssl/sha.h>

#include <algorithm>
#include <sstream>

#include "base/Hex.h"
#include "platform/content/ShippedFiles.h"
#include "platform/data/JsonValue.h"

namespace platform {
namespace {

constexpr const char* LABEL_FILE = "labels.txt";

// Lines of "label beginning-of-key"; '#' begins a remark.
std::vector<std::pair<std::string, std::string>> ReadLabels() {
    std::vector<std::pair<std::string, std::string>> labels;
    const detail::ShippedFile* const file = detail::FindShippedFile(LABEL_FILE);
    if (!file) return labels;
    std::istringstream lines(detail::ReadWholeFile(file->m_path));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string label, beginning;
        // Both words are needed, so blank lines and lone labels are passed over; what follows the
        // second word is ignored. "menu UI/Menu" puts the label "menu" on each shipped file whose
        // name begins with "UI/Menu".
        if (words >> label >> beginning && !label.starts_with('#')) labels.emplace_back(label, beginning);
    }
    return labels;
}

bool IsChecksum(std::string_view text) {
    // The 32 bytes of a SHA-256 digest make 64 hex digits. Capitals are refused, so a digest has
    // just one spelling.
    return text.size() == 64 && std::all_of(text.begin(), text.end(), [](char c) {
               return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f');
           });
}

}  // namespace

const Catalogue::Entry* Catalogue::Find(std::string_view key) const {
    const auto it = m_entries.find(key);
    return it == m_entries.end() ? nullptr : &it->second;
}

std::vector<std::string> Catalogue::KeysOf(std::string_view labelOrKey) const {
    std::vector<std::string> keys;
    for (const auto& [key, entry] : m_entries) {
        const bool hasLabel =
            std::find(entry.m_labels.begin(), entry.m_labels.end(), labelOrKey) != entry.m_labels.end();
        if (hasLabel || key == labelOrKey) keys.push_back(key);
    }
    return keys;
}

void Catalogue::AddShippedFiles() {
    const std::vector<std::pair<std::string, std::string>> labels = ReadLabels();
    for (const detail::ShippedFile& file : detail::ShippedFiles()) {
        Entry entry;
        entry.m_path = file.m_path;
        for (const auto& [label, beginning] : labels) {
            // A file can match several lines and gets a label from each.
            if (file.m_name.starts_with(beginning)) entry.m_labels.push_back(label);
        }
        Add(file.m_name, std::move(entry));
    }
}

Catalogue Catalogue::Parse(std::string_view json) {
    const JsonValue root = JsonValue::Parse(json);
    if (!root["assets"].IsArray()) throw FormatError("the catalogue lists no assets");
    Catalogue catalogue;
    for (const JsonValue& asset : root["assets"].Items()) {
        const std::string& key = asset["key"].AsText();
        Entry& entry = catalogue.m_entries[key];
        // A key listed twice ends up with its last entry alone; without this reset the labels of
        // both would pile up.
        entry = {};
        entry.m_file = asset["file"].AsText();
        entry.m_sha256 = asset["sha256"].AsText();
        entry.m_size = asset["size"].AsInt(-1);
        for (const JsonValue& label : asset["labels"].Items()) {
            entry.m_labels.push_back(label.AsText());
        }
        // The entry is in the map already, but the throw drops the whole local catalogue with it.
        // A size of 0 passes.
        if (key.empty() || entry.m_file.empty() || !IsChecksum(entry.m_sha256) || entry.m_size < 0) {
            throw FormatError("the catalogue has an incomplete asset \"" + key + "\"");
        }
    }
    return catalogue;
}

std::string Sha256Hex(std::string_view bytes) {
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest);
    std::string text;
    for (const unsigned char byte : digest)
        base::AppendHex(text, byte);
    return text;
}

}  // namespace platform
