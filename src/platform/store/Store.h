#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace platform {

// Where the store keeps its files, by plain names such as "store.json" and "keys/real-name".
class IStoreFile {
public:
    virtual ~IStoreFile() = default;
    virtual std::optional<std::string> Read(const std::string& name) = 0;
    // Replaces the whole file at once; false when that fails, and the old one stays.
    virtual bool Write(const std::string& name, std::string_view content) = 0;
    // Makes a new file; false when there is one already.
    virtual bool Create(const std::string& name, std::string_view content) = 0;
    // Takes a damaged file out of the way, for somebody to look at, and logs the reason.
    virtual void SetAside(const std::string& name, std::string_view reason) = 0;
};

// Files that only the user can read, in this folder, which is made when first needed.
std::shared_ptr<IStoreFile> MakeStoreFolder(std::string folder);

// For tests and for runs that shall leave nothing behind.
class MemoryStoreFile : public IStoreFile {
public:
    std::optional<std::string> Read(const std::string& name) override;
    bool Write(const std::string& name, std::string_view content) override;
    bool Create(const std::string& name, std::string_view content) override;
    void SetAside(const std::string& name, std::string_view reason) override;

    std::map<std::string, std::string> m_files;
};

// Small values by key, kept between runs.
class KeyValueStore {
public:
    using Value = std::variant<int, float, std::string>;

    // Reads what is there. A damaged file is set aside and logged.
    explicit KeyValueStore(std::shared_ptr<IStoreFile> files);

    template <class T>
    T Get(std::string_view key, T fallback) const {
        const auto it = m_values.find(key);
        const T* const value = it == m_values.end() ? nullptr : std::get_if<T>(&it->second);
        return value ? *value : fallback;
    }
    void Set(std::string_view key, Value value);
    bool Has(std::string_view key) const { return m_values.find(key) != m_values.end(); }
    void Delete(std::string_view key);
    // Takes what another run of the game has stored there since, unless it has been changed here as well.
    void Refresh(std::string_view key);

    // Writes what has changed here, and leaves the rest to other runs of the game in the same folder. False, with an
    // error in the log, when the file could not be replaced; the old one stays then.
    bool Save();

    const std::vector<uint8_t>& SecretKey(std::string_view name);

private:
    using Values = std::map<std::string, Value, std::less<>>;
    // What the file holds now; nothing when there is none or it is damaged.
    std::optional<Values> ReadFile();

    std::shared_ptr<IStoreFile> m_files;
    Values m_values;
    std::map<std::string, std::vector<uint8_t>, std::less<>> m_secretKeys;
    std::set<std::string, std::less<>> m_changed;  // keys, since the last save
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
    static void Refresh(std::string_view key) { Current().Refresh(key); }

    // Also done when the program pauses or quits.
    static bool Save();

    // 32 random bytes, made when first asked for and the same ever after. Readable by the user
    // alone; never write them to a log. The name consists of letters, digits, '-' and '_'.
    static const std::vector<uint8_t>& SecretKey(std::string_view name) { return Current().SecretKey(name); }

    static KeyValueStore& Current();
    // Begins afresh from these files; null keeps everything in memory.
    static void Open(std::shared_ptr<IStoreFile> files);
};

}  // namespace platform
