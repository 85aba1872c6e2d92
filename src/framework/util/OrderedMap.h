/*
 * Keeps key-value pairs in an unordered_map for lookup and threads a doubly linked list through
 * the same entries for their order. Adding puts an entry into the table and then hangs it on the
 * tail through Append, Remove unlinks an entry before erasing it, and a Walker follows the next
 * links from m_first until it meets null. The links are raw pointers into the table, which hold
 * because unordered_map does not move its entries when it rehashes. Table and list must change
 * together, or a walk would miss entries or run into freed ones.
 */
#pragma once

#include <cstddef>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace VelmorGames {

namespace detail {
// The is_transparent mark, together with std::equal_to<> in the table, lets find take a
// string_view without building a std::string first.
struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class K>
using KeyHash = std::conditional_t<std::is_same_v<K, std::string>, TextHash, std::hash<K>>;
}  // namespace detail

// A hash map that is walked in the order in which its keys were first added. Values stay where they
// are in memory until they are removed. Texts are looked up by string_view.
template <class K, class V, class Hash = detail::KeyHash<K>>
class OrderedMap {
    struct Node;
    using Table = std::unordered_map<K, Node, Hash, std::equal_to<>>;
    using Entry = typename Table::value_type;
    struct Node {
        template <class... Args>
        explicit Node(Args&&... args) : m_value(std::forward<Args>(args)...) {}
        V m_value;
        Entry* m_previous = nullptr;
        Entry* m_next = nullptr;
    };

    template <class Value>
    class Walker {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = std::pair<const K&, Value&>;
        using difference_type = std::ptrdiff_t;
        using reference = value_type;
        using pointer = void;

        Walker() = default;
        explicit Walker(Entry* entry) : m_entry(entry) {}
        // The pair holds references, so a loop over const auto& [key, value] can still change the
        // values of a map that is not const.
        value_type operator*() const { return {m_entry->first, m_entry->second.m_value}; }
        Walker& operator++() {
            m_entry = m_entry->second.m_next;
            return *this;
        }
        Walker operator++(int) {
            Walker old = *this;
            ++*this;
            return old;
        }
        bool operator==(const Walker&) const = default;

    private:
        Entry* m_entry = nullptr;
    };

public:
    OrderedMap() = default;
    OrderedMap(std::initializer_list<std::pair<K, V>> entries) {
        for (const auto& [key, value] : entries)
            Set(key, value);
    }
    // Copies entry by entry, because copied links would still point into the other map's table.
    OrderedMap(const OrderedMap& other) {
        for (const auto& [key, value] : other)
            Set(key, value);
    }
    OrderedMap(OrderedMap&& other) noexcept { Swap(other); }
    // The argument is already a copy or a moved map, so a failing copy leaves this map untouched,
    // and the old entries go with the argument.
    OrderedMap& operator=(OrderedMap other) noexcept {
        Swap(other);
        return *this;
    }

    size_t Count() const { return m_table.size(); }
    bool IsEmpty() const { return m_table.empty(); }

    // Null when the key is absent.
    template <class Key>
    V* Find(const Key& key) {
        const auto it = m_table.find(key);
        return it == m_table.end() ? nullptr : &it->second.m_value;
    }
    template <class Key>
    const V* Find(const Key& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class Key>
    bool Contains(const Key& key) const {
        return Find(key) != nullptr;
    }
    template <class Key>
    V Get(const Key& key, V fallback = {}) const {
        const V* const value = Find(key);
        return value ? *value : std::move(fallback);
    }

    // False, with nothing changed, when the key is there already.
    template <class... Args>
    bool Add(K key, Args&&... value) {
        const auto [it, isNew] = m_table.try_emplace(std::move(key), std::forward<Args>(value)...);
        if (isNew) Append(&*it);
        return isNew;
    }
    // A key that is there keeps its place.
    V& Set(K key, V value) {
        if (V* const place = Find(key)) return *place = std::move(value);
        const auto [it, isNew] = m_table.try_emplace(std::move(key), std::move(value));
        Append(&*it);
        return it->second.m_value;
    }
    V& operator[](K key) {
        const auto [it, isNew] = m_table.try_emplace(std::move(key));
        if (isNew) Append(&*it);
        return it->second.m_value;
    }

    // False when the key is absent.
    template <class Key>
    bool Remove(const Key& key) {
        const auto it = m_table.find(key);
        if (it == m_table.end()) return false;
        // With a, b, c, removing b makes a's next c and c's previous a. At an end there is no
        // neighbour, so m_first or m_last moves instead; removing the only entry sets both to
        // null.
        const Node& node = it->second;
        (node.m_previous ? node.m_previous->second.m_next : m_first) = node.m_next;
        (node.m_next ? node.m_next->second.m_previous : m_last) = node.m_previous;
        // Must come last: node refers into the entry that is destroyed here.
        m_table.erase(it);
        return true;
    }
    void Clear() {
        m_table.clear();
        m_first = m_last = nullptr;
    }

    // Entries are pairs of key and value. Removing the one being looked at ends the walk's validity.
    auto begin() { return Walker<V>(m_first); }
    auto end() { return Walker<V>(); }
    auto begin() const { return Walker<const V>(m_first); }
    auto end() const { return Walker<const V>(); }

private:
    // For entries just made: m_next has to be null still, as it marks the end of a walk.
    void Append(Entry* entry) {
        entry->second.m_previous = m_last;
        (m_last ? m_last->second.m_next : m_first) = entry;
        m_last = entry;
    }
    void Swap(OrderedMap& other) {
        // Swapped tables keep their entries at the same addresses, so the end pointers are right
        // once they are swapped too.
        m_table.swap(other.m_table);
        std::swap(m_first, other.m_first);
        std::swap(m_last, other.m_last);
    }

    Table m_table;
    Entry* m_first = nullptr;
    Entry* m_last = nullptr;
};

}  // namespace VelmorGames
