#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "codec/Base64.h"
#include "codec/StoredObject.h"
#include "platform/store/Store.h"

namespace VelmorGames {

// Lists and maps in the player's store: the Base64 text of their stored form. Whoever wants them on
// disk at once calls Store::Save.
struct PlayerPrefsUtility {
    template <class T>
    static void SaveList(std::string_view key, const std::vector<T>& list) {
        platform::Store::SetText(key, Serialize(list));
    }
    template <class K, class V>
    static void SaveDict(std::string_view key, const std::map<K, V>& map) {
        platform::Store::SetText(key, Serialize(map));
    }
    // Empty when there is none, and when what is there is something else.
    template <class T>
    static std::vector<T> LoadList(std::string_view key) {
        return Load<std::vector<T>>(key);
    }
    template <class K, class V>
    static std::map<K, V> LoadDict(std::string_view key) {
        return Load<std::map<K, V>>(key);
    }

    template <class T>
    static std::string Serialize(const T& object) {
        return Codec::ToBase64(Codec::WriteStored(object));
    }
    // Throws CodecError for a text that is no T.
    template <class T>
    static T Deserialize(std::string_view text) {
        std::optional<T> object = Codec::ReadStored<T>(Codec::FromBase64(text));
        return object ? std::move(*object) : T{};
    }

private:
    template <class T>
    static T Load(std::string_view key) {
        if (!platform::Store::Has(key)) return {};
        try {
            return Deserialize<T>(platform::Store::GetText(key));
        } catch (const Codec::CodecError&) {
            return {};
        }
    }
};

}  // namespace VelmorGames
