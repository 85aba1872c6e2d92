/*
 * Keeps settings as one JSON object and secret keys as files of raw bytes, both behind an
 * IStoreFile that is either a folder on disk or a map in memory. A KeyValueStore reads the
 * settings into m_values; Set and Delete change that copy and note the key in m_changed. Save
 * reads the file again, lays the noted keys over it and writes the whole, so what another run has
 * stored under other keys by then stays. Secret keys bypass this and are written when they are
 * made. The static Store functions share s_store, which Current opens in memory if nobody has
 * opened it.
 */
#include "platform/store/Store.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <stdexcept>

#include "platform/app/Application.h"
#include "platform/data/JsonValue.h"
#include "platform/log/Log.h"
#include "platform/store/PrivateFile.h"

namespace platform {
namespace {

// Both the length of a new key and the only length accepted from a file, so a change here would
// set stored keys aside.
constexpr size_t KEY_BYTES = 32;
constexpr const char* FILE_NAME = "store.json";

std::unique_ptr<KeyValueStore> s_store;

class StoreFolder : public IStoreFile {
public:
    explicit StoreFolder(std::string folder) : m_folder(std::move(folder)) {}

    std::optional<std::string> Read(const std::string& name) override {
        std::error_code error;
        // Asks about the name itself without following a link, so a link to nowhere counts as
        // there and is set aside when reading fails.
        const bool isThere = std::filesystem::exists(std::filesystem::symlink_status(PathOf(name), error));
        std::optional<std::string> content = ReadPrivateFile(PathOf(name));
        // The next save would take its place.
        if (isThere && !content) SetFileAside(PathOf(name), "A stored file can't be read");
        return content;
    }
    bool Write(const std::string& name, std::string_view content) override {
        return MakeFolderFor(name) && WritePrivateFile(PathOf(name), content);
    }
    bool Create(const std::string& name, std::string_view content) override {
        return MakeFolderFor(name) && CreatePrivateFile(PathOf(name), content);
    }
    void SetAside(const std::string& name, std::string_view reason) override {
        SetFileAside(PathOf(name), reason);
    }

private:
    std::string PathOf(const std::string& name) const { return m_folder + "/" + name; }
    // Cuts the path at its last slash, so "keys/a" in folder "f" makes "f/keys". PathOf puts in a
    // slash, so there is one to find.
    bool MakeFolderFor(const std::string& name) const {
        const std::string path = PathOf(name);
        return MakePrivateFolder(path.substr(0, path.rfind('/')));
    }

    std::string m_folder;
};

}  // namespace

std::shared_ptr<IStoreFile> MakeStoreFolder(std::string folder) {
    return std::make_shared<StoreFolder>(std::move(folder));
}

std::optional<std::string> MemoryStoreFile::Read(const std::string& name) {
    const auto it = m_files.find(name);
    return it == m_files.end() ? std::nullopt : std::optional(it->second);
}

bool MemoryStoreFile::Write(const std::string& name, std::string_view content) {
    m_files.insert_or_assign(name, std::string(content));
    return true;
}

bool MemoryStoreFile::Create(const std::string& name, std::string_view content) {
    // An entry that exists is left alone, and the result is false then.
    return m_files.emplace(name, content).second;
}

void MemoryStoreFile::SetAside(const std::string& name, std::string_view reason) {
    Log::Error(std::string(reason) + ", set aside: " + name);
    // With the entry gone, Read finds nothing and Create can succeed under the same name.
    m_files.erase(name);
}

// The file is one JSON object; a value's JSON type is its type here.
static std::map<std::string, KeyValueStore::Value, std::less<>> ParseValues(std::string_view text) {
    const JsonValue root = JsonValue::Parse(text);
    // ReadFile catches this type, so a text such as "[1,2]" counts as damaged.
    if (!root.IsObject()) throw FormatError("no JSON object");
    std::map<std::string, KeyValueStore::Value, std::less<>> values;
    for (const auto& [key, value] : root.Members()) {
        // Read for every kind but used for Int alone. There it must survive the cast to int: with
        // 32 bits, 3000000000 does not and is left out.
        const int64_t number = value.AsInt();
        if (value.IsText()) {
            values[key] = value.AsText();
        } else if (value.GetKind() == JsonValue::Kind::Float) {
            values[key] = static_cast<float>(value.AsFloat());
        } else if (value.GetKind() == JsonValue::Kind::Int && number == static_cast<int>(number)) {
            values[key] = static_cast<int>(number);
        } else {
            Log::Warning("A stored setting is neither text nor number and was left out: " + key);
        }
    }
    return values;
}

KeyValueStore::KeyValueStore(std::shared_ptr<IStoreFile> files) : m_files(std::move(files)) {
    // Nothing is marked as changed by loading, so a store that is only read never writes its
    // settings.
    m_values = ReadFile().value_or(Values());
}

std::optional<KeyValueStore::Values> KeyValueStore::ReadFile() {
    const std::optional<std::string> text = m_files->Read(FILE_NAME);
    if (!text) return std::nullopt;
    try {
        return ParseValues(*text);
    } catch (const FormatError&) {
        m_files->SetAside(FILE_NAME, "The stored settings are damaged");
        return std::nullopt;
    }
}

void KeyValueStore::Set(std::string_view key, Value value) {
    const auto it = m_values.find(key);
    // Variants compare their type first, so int 1 over float 1 is a change. An equal value is not
    // noted and causes no write.
    if (it != m_values.end() && it->second == value) return;
    m_values.insert_or_assign(std::string(key), std::move(value));
    m_changed.emplace(key);
}

void KeyValueStore::Delete(std::string_view key) {
    const auto it = m_values.find(key);
    if (it == m_values.end()) return;
    m_values.erase(it);
    // Noted although the value is gone: Save takes a noted key without a value as one to remove
    // from the file.
    m_changed.emplace(key);
}

void KeyValueStore::Refresh(std::string_view key) {
    // A change not yet saved here wins over the file.
    if (m_changed.contains(key)) return;
    const std::optional<Values> all = ReadFile();
    if (!all) return;
    const auto it = all->find(key);
    // A key that is missing from a readable file was removed there, so it is forgotten here too.
    it == all->end() ? void(m_values.erase(std::string(key)))
                     : void(m_values.insert_or_assign(std::string(key), it->second));
}

bool KeyValueStore::Save() {
    if (m_changed.empty()) return true;
    // A file that has gone or been damaged meanwhile takes nothing along: everything is still known here.
    Values all = ReadFile().value_or(m_values);
    // If a was set to 5 here while another run stored b as 9 over 2, the file gets a=5 and b=9.
    // m_values keeps b=2 until Refresh is called for it.
    for (const std::string& key : m_changed) {
        const auto it = m_values.find(key);
        it == m_values.end() ? void(all.erase(key)) : void(all.insert_or_assign(key, it->second));
    }
    JsonValue::Object members;
    for (const auto& [key, value] : all) {
        JsonValue stored;
        if (const int* const number = std::get_if<int>(&value)) stored = *number;
        if (const float* const number = std::get_if<float>(&value)) {
            if (!std::isfinite(*number)) continue;  // the file has no way to write it
            stored = double{*number};
        }
        if (const std::string* const words = std::get_if<std::string>(&value)) stored = *words;
        members.push_back({key, std::move(stored)});
    }
    const std::string text = JsonValue::FromObject(std::move(members)).Write(true);
    // On failure m_changed stays as it is, so the next Save tries the same keys again.
    if (!m_files->Write(FILE_NAME, text)) {
        Log::Error("The settings could not be saved.");
        return false;
    }
    m_changed.clear();
    return true;
}

// The reference stays good for as long as this store lives: entries are never removed, and a map
// does not move them.
const std::vector<uint8_t>& KeyValueStore::SecretKey(std::string_view name) {
    const auto known = m_secretKeys.find(name);
    if (known != m_secretKeys.end()) return known->second;
    // The name becomes part of a path, where a slash or dots could lead to another folder. An
    // empty name is refused as well.
    const bool isPlainName = !name.empty() && std::all_of(name.begin(), name.end(), [](unsigned char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
               c == '_';
    });
    if (!isPlainName)
        throw std::invalid_argument("a secret key's name has letters, digits, '-' and '_' only");

    const std::string file = "keys/" + std::string(name);
    // Made before the file is looked at, because create stores these bytes; read replaces them
    // when a stored key is found.
    std::vector<uint8_t> key = SecureRandom(KEY_BYTES);
    const auto read = [&] {
        const std::optional<std::string> stored = m_files->Read(file);
        if (!stored) return false;
        if (stored->size() != KEY_BYTES) {
            // Out of the way, it no longer stops Create, which refuses a name that is taken.
            m_files->SetAside(file, "A stored key is damaged");
            return false;
        }
        key.assign(stored->begin(), stored->end());
        return true;
    };
    // Another run of the game may make the same key at this moment: the first one to do so wins.
    const auto create = [&] {
        return m_files->Create(file, {reinterpret_cast<const char*>(key.data()), key.size()});
    };
    // A stored key is used if there is one, else the new one is stored. If create fails because
    // another run was first, the second read picks up that run's key.
    if (!read() && !create() && !read())
        Log::Error("A new key could not be stored, it holds for this run only.");
    return m_secretKeys.emplace(name, std::move(key)).first->second;
}

void Store::Open(std::shared_ptr<IStoreFile> files) {
    if (!files) files = std::make_shared<MemoryStoreFile>();
    // Unsaved changes of the store before are dropped, and references into it end here.
    s_store = std::make_unique<KeyValueStore>(std::move(files));
}

bool Store::Save() {
    // Comes first, so that anything it puts into the store is part of this save.
    Application::KeepDeviceId();
    return Current().Save();
}

KeyValueStore& Store::Current() {
    if (!s_store) Open(nullptr);
    return *s_store;
}

}  // namespace platform
