#include "platform/store/Store.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "platform/app/Application.h"
#include "platform/data/JsonValue.h"
#include "platform/log/Log.h"
#include "platform/store/PrivateFile.h"

namespace platform {
namespace {

constexpr size_t KEY_BYTES = 32;
KeyValueStore* s_store = nullptr;

std::string StorePath(const std::string& folder) {
    return folder + "/store.json";
}

}  // namespace

KeyValueStore::KeyValueStore(std::string folder) : m_folder(std::move(folder)) {
    const std::string path = StorePath(m_folder);
    const std::optional<std::string> text = ReadPrivateFile(path);
    if (!text) return;
    try {
        Read(*text);
    } catch (const FormatError&) {
        m_values.clear();
        SetFileAside(path, "The stored settings are damaged");
    }
}

// The file is one JSON object; a value's JSON type is its type here.
void KeyValueStore::Read(std::string_view text) {
    const JsonValue root = JsonValue::Parse(text);
    if (!root.IsObject()) throw FormatError("no JSON object");
    for (const auto& [key, value] : root.Members()) {
        const int64_t number = value.AsInt();
        if (value.IsText()) {
            m_values[key] = value.AsText();
        } else if (value.GetKind() == JsonValue::Kind::Float) {
            m_values[key] = static_cast<float>(value.AsFloat());
        } else if (value.GetKind() == JsonValue::Kind::Int && number == static_cast<int>(number)) {
            m_values[key] = static_cast<int>(number);
        } else {
            Log::Warning("A stored setting is neither text nor number and was left out: " + key);
        }
    }
}

void KeyValueStore::Set(std::string_view key, Value value) {
    const auto it = m_values.find(key);
    if (it == m_values.end()) {
        m_values.emplace(key, std::move(value));
    } else if (it->second == value) {
        return;
    } else {
        it->second = std::move(value);
    }
    m_isChanged = true;
}

void KeyValueStore::Delete(std::string_view key) {
    const auto it = m_values.find(key);
    if (it == m_values.end()) return;
    m_values.erase(it);
    m_isChanged = true;
}

bool KeyValueStore::Save() {
    ++m_saveCount;
    if (!m_isChanged || m_folder.empty()) return true;
    JsonValue::Object members;
    for (const auto& [key, value] : m_values) {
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
    if (!MakePrivateFolder(m_folder) || !WritePrivateFile(StorePath(m_folder), text)) {
        Log::Error("The settings could not be saved.");
        return false;
    }
    m_isChanged = false;
    return true;
}

const std::vector<uint8_t>& KeyValueStore::SecretKey(std::string_view name) {
    const auto known = m_secretKeys.find(name);
    if (known != m_secretKeys.end()) return known->second;
    const bool isPlainName = !name.empty() && std::all_of(name.begin(), name.end(), [](unsigned char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
               c == '_';
    });
    if (!isPlainName)
        throw std::invalid_argument("a secret key's name has letters, digits, '-' and '_' only");

    std::vector<uint8_t> key = SecureRandom(KEY_BYTES);
    if (!m_folder.empty()) {
        const std::string folder = m_folder + "/keys";
        const std::string path = folder + "/" + std::string(name);
        const auto read = [&] {
            const std::optional<std::string> stored = ReadPrivateFile(path);
            if (!stored) return false;
            if (stored->size() != KEY_BYTES) {
                SetFileAside(path, "A stored key is damaged");
                return false;
            }
            key.assign(stored->begin(), stored->end());
            return true;
        };
        // Another run of the game may make the same key at this moment: the first one to do so wins.
        const auto create = [&] {
            return MakePrivateFolder(folder) &&
                   CreatePrivateFile(path, {reinterpret_cast<const char*>(key.data()), key.size()});
        };
        if (!read() && !create() && !read())
            Log::Error("A new key could not be stored, it holds for this run only.");
    }
    return m_secretKeys.emplace(name, std::move(key)).first->second;
}

void Store::Use(KeyValueStore* store) {
    s_store = store;
}

KeyValueStore& Store::Current() {
    static KeyValueStore inMemory;
    return s_store ? *s_store : inMemory;
}

}  // namespace platform
