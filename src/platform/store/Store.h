#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace platform {

// Small values by key, kept between runs. One lives in the user's data folder; tests keep theirs
// in memory.
class KeyValueStore {
public:
    using Value = std::variant<int, float, std::string>;

    // In memory only.
    KeyValueStore() = default;
    // Reads "store.json" in this folder, if it is there. A damaged one is set aside and logged.
    explicit KeyValueStore(std::string folder);

    template <class T>
    T Get(std::string_view key, T fallback) const {
        const auto it = m_values.find(key);
        const T* const value = it == m_values.end() ? nullptr : std::get_if<T>(&it->second);
        return value ? *value : fallback;
    }
    void Set(std::string_view key, Value value);
    bool Has(std::string_view key) const { return m_values.find(key) != m_values.end(); }
    void Delete(std::string_view key);

    // False, with an error in the log, when the file could not be replaced; the old one stays then.
    bool Save();
    int SaveCount() const { return m_saveCount; }

    const std::vector<uint8_t>& SecretKey(std::string_view name);

private:
    void Read(std::string_view text);

    std::string m_folder;
    std::map<std::string, Value, std::less<>> m_values;
    std::map<std::string, std::vector<uint8_t>, std::less<>> m_secretKeys;
    bool m_isChanged = false;
    int m_saveCount = 0;
};

// The game's store. A value of another type than asked for reads as the default.
class Store {
public:
    static int GetInt(std::string_view key, int fallback = 0) { return Current().Get(key, fallback); }
    static float GetFloat(std::string_view key, float fallback = 0) { return Current().Get(key, fallback); }
    static std::string GetText(std::string_view key, std::string fallback = {}) {
        return Current().Get(key, std::move(fallback));
    }
    static void SetInt(std::string_view key, int value) { Current().Set(key, value); }
    static void SetFloat(std::string_view key, float value) { Current().Set(key, value); }
    static void SetText(std::string_view key, std::string value) { Current().Set(key, std::move(value)); }
    static bool Has(std::string_view key) { return Current().Has(key); }
    static void Delete(std::string_view key) { Current().Delete(key); }

    // Also done when the program pauses or quits.
    static bool Save() { return Current().Save(); }

    // 32 random bytes, made when first asked for and the same ever after. Readable by the user
    // alone; never write them to a log. The name consists of letters, digits, '-' and '_'.
    static const std::vector<uint8_t>& SecretKey(std::string_view name) { return Current().SecretKey(name); }

    // In memory until one is set. Not owned; null goes back to memory.
    static void Use(KeyValueStore* store);
    static KeyValueStore& Current();
};

}  // namespace platform
