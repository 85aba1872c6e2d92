#pragma once

#include <cstdint>
#include <functional>
#include <iterator>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "codec/Codec.h"
#include "framework/PlatformNames.h"
#include "platform/app/Random.h"

namespace VelmorGames {

struct Utils {
    // --- Collections. What isn't there reads as an empty value.
    template <class Collection, class Action>
    static void ForEach(const Collection& collection, Action action) {
        for (const auto& element : collection)
            action(element);
    }
    template <class Collection, class Predicate>
    static bool Contains(const Collection& source, Predicate predicate) {
        for (const auto& element : source) {
            if (predicate(element)) return true;
        }
        return false;
    }
    template <class Collection>
    static auto ToList(const Collection& sequence) {
        return std::vector(std::begin(sequence), std::end(sequence));
    }
    template <class Map, class Key, class Value>
    static void Set(Map& dictionary, const Key& key, Value value) {
        dictionary[key] = std::move(value);
    }
    template <class Map, class Key>
        requires requires(const Map& map, const Key& key) { map.find(key)->second; }
    static auto Get(const Map& dictionary, const Key& key) {
        const auto it = dictionary.find(key);
        return it == dictionary.end() ? typename Map::mapped_type{} : it->second;
    }
    template <class T>
    static T Get(const std::vector<T>& collection, int index) {
        return index >= 0 && index < std::ssize(collection) ? collection[static_cast<size_t>(index)] : T{};
    }
    // Any element, by the general generator and not by a battle's.
    template <class Collection>
    static typename Collection::value_type GetRandom(const Collection& collection) {
        if (collection.empty()) return {};
        return *std::next(collection.begin(), Random::Range(0, static_cast<int>(collection.size())));
    }
    template <class T>
    static T Pop(std::vector<T>& list) {
        if (list.empty()) return {};
        T last = std::move(list.back());
        list.pop_back();
        return last;
    }
    static bool IsNullOrEmpty(std::string_view text) { return text.empty(); }
    // Throws CodecError for bytes that are no such record.
    template <Codec::IsRecord T>
    static T ToProto(std::span<const uint8_t> buff) {
        return Codec::Decode<T>(buff);
    }

    // --- Objects below another, inactive ones too. With `all` each is followed by all below it.
    static std::vector<SceneObject*> AllChild(const SceneObject* transform, bool all);
    static std::vector<SceneObject*> AndAllChild(SceneObject* transform, bool all);
    // Parts end at "/" and "\"; empty ones don't count. Null when a step finds nothing, and for an empty
    // path.
    static SceneObject* GetChildByPath(SceneObject* transform, std::string_view path);
    static void Reset(SceneObject* transform) { transform->ResetLocal(); }

    // --- Texts
    // "ChainColorGoal" without the suffix "Goal", and with spaces, is "Chain Color".
    static std::string NameFormat(std::string_view name, std::string_view prefix, std::string_view suffix,
                                  bool addSpaces);
    static std::string NameFormat(std::string_view name);
    // "1.2.3.4" as 0x01020304; 0 for anything else.
    static uint32_t Ver2Int(std::string_view version);
    static std::string Int2Ver(uint32_t version);
    // "1024B", "1.00KB", "1.00MB"
    static std::string Int2kString(int64_t length);
};

}  // namespace VelmorGames
