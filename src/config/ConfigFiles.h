#pragma once

#include <charconv>
#include <istream>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "config/GeneratorUtility.h"
#include "tables/TableAssets.h"

// Tables as files of elements, <Skills><Skill Id="1"/></Skills>, for tools that look at them before they are
// built into assets. Whoever wants that installs a reader; the game has none.
namespace VelmorGames::ConfigGenerator {

// One element of such a file, whatever its notation.
class ConfigElement {
public:
    virtual ~ConfigElement() = default;
    virtual std::string GetAttribute(std::string_view name) const = 0;  // empty when absent
    virtual std::string GetText() const = 0;
    virtual std::vector<const ConfigElement*> GetElements(std::string_view name) const = 0;
    virtual const ConfigElement* GetElement(std::string_view name) const = 0;  // null when absent
};

class IConfigReader {
public:
    virtual ~IConfigReader() = default;
    // Null when there is no such file.
    virtual std::unique_ptr<std::istream> Read(const std::string& fileName) = 0;
    virtual std::unique_ptr<ConfigElement> Convert(std::istream& file) = 0;
};

class ConfigFiles {
public:
    static inline std::shared_ptr<IConfigReader> Reader;

    // The rows of a table, or nothing without a file. Their delayed initialisers point to them: move the
    // vector only.
    template <class T>
    static std::optional<std::vector<T>> Load(const std::string& fileName, std::string_view itemName) {
        const std::unique_ptr<ConfigElement> root = Open(fileName);
        if (!root) return std::nullopt;
        std::vector<T> records(root->GetElements(itemName).size());
        for (T& record : records)
            Begin(record);
        return records;
    }
    // A table's own file: the elements "Heros" of "HerosConfig" for a HeroTemplate.
    template <class T>
    static std::optional<std::vector<T>> Load() {
        for (const Codec::TableAsset& table : Template::AllTableAssets()) {
            if (table.m_record == &T::RECORD_TYPE) return Load<T>(std::string(table.m_file), table.m_rows);
        }
        return std::nullopt;
    }
    // A file that is one record.
    template <class T>
    static std::unique_ptr<T> Load(const std::string& fileName) {
        const std::unique_ptr<ConfigElement> root = Open(fileName);
        return ToRecord<T>(root.get());
    }

    // A number or text of an attribute, a record of the element with that name. What isn't there is 0, empty
    // or null.
    template <class T>
    static auto Get(const ConfigElement& element, std::string_view name) {
        if constexpr (IS_VALUE<T>) {
            return Parse<T>(element.GetAttribute(name));
        } else {
            return ToRecord<T>(element.GetElement(name));
        }
    }
    // The elements "Skill" inside of the one called "Skills"; nothing when there are none.
    template <class T>
    static auto GetArray(const ConfigElement& element, std::string_view itemName) {
        using Value = std::conditional_t<IS_VALUE<T>, T, std::unique_ptr<T>>;
        std::optional<std::vector<Value>> values;
        const ConfigElement* const list = element.GetElement(itemName);
        if (!list) return values;
        for (const ConfigElement* item : list->GetElements(itemName.substr(0, itemName.size() - 1))) {
            if (!values) values.emplace();
            if constexpr (IS_VALUE<T>) {
                values->push_back(Parse<T>(item->GetText()));
            } else {
                values->push_back(ToRecord<T>(item));
            }
        }
        return values;
    }

    // A record with its defaults: columns are read with Get and GetArray.
    template <class T>
    static std::unique_ptr<T> ToRecord(const ConfigElement* element) {
        if (!element) return nullptr;
        auto record = std::make_unique<T>();
        Begin(*record);
        return record;
    }

private:
    template <class T>
    static constexpr bool IS_VALUE = std::is_arithmetic_v<T> || std::is_same_v<T, std::string>;

    static std::unique_ptr<ConfigElement> Open(const std::string& fileName) {
        const std::unique_ptr<std::istream> file = Reader ? Reader->Read(fileName) : nullptr;
        return file ? Reader->Convert(*file) : nullptr;
    }
    template <class T>
    static T Parse(const std::string& text) {
        if constexpr (std::is_same_v<T, std::string>) {
            return text;
        } else {
            T number{};
            std::from_chars(text.data(), text.data() + text.size(), number);
            return number;
        }
    }
    template <class T>
    static void Begin(T& record) {
        record.Init();
        if constexpr (std::is_base_of_v<IDelayInit, T>) {
            GeneratorConfig::DelayInitAction.value().push_back([&record] { record.DelayInit(); });
        }
    }
};

}  // namespace VelmorGames::ConfigGenerator
