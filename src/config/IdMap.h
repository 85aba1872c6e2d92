#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

namespace VelmorGames {

// All of an IdMap that doesn't depend on the type of its records: the tables have over sixty of them.
class IdIndex {
public:
    bool Has(int32_t id) const { return !m_places.empty() && m_places[SlotOf(id)]; }
    size_t Size() const { return m_entries.size(); }
    bool IsEmpty() const { return m_entries.empty(); }

    // False, with nothing changed, if the number is taken.
    bool TryAdd(int32_t id, const void* record);
    void Reserve(size_t count);

protected:
    struct Entry {
        int32_t m_id;
        const void* m_record;
    };

    const void* Find(int32_t id) const {
        const uint32_t place = m_places.empty() ? 0 : m_places[SlotOf(id)];
        return place ? m_entries[place - 1].m_record : nullptr;
    }
    void Set(int32_t id, const void* record);

    std::vector<Entry> m_entries;

private:
    // The slot that holds the number, or the free one where it belongs.
    size_t SlotOf(int32_t id) const {
        const size_t mask = m_places.size() - 1;
        size_t slot = (static_cast<uint32_t>(id) * 0x9E3779B97F4A7C15u >> 32) & mask;
        while (m_places[slot] && m_entries[m_places[slot] - 1].m_id != id)
            slot = (slot + 1) & mask;
        return slot;
    }
    void Spread(size_t slots);

    std::vector<uint32_t> m_places;  // place in m_entries + 1, or 0 for a free slot; half of them stay free
};

// Pointers to records by number, walked in the order in which the numbers were first added: lookups that
// scan a table answer the first match in it. Entries are never removed. T is const.
//
//     for (const auto& [id, item] : items) ...
template <class T>
class IdMap : public IdIndex {
public:
    struct Entry {
        int32_t m_id;
        T* m_record;
    };
    class Iterator {
    public:
        using value_type = Entry;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;
        explicit Iterator(const IdIndex::Entry* entry) : m_entry(entry) {}
        Entry operator*() const { return {m_entry->m_id, static_cast<T*>(m_entry->m_record)}; }
        Iterator& operator++() {
            ++m_entry;
            return *this;
        }
        Iterator operator++(int) { return Iterator(m_entry++); }
        bool operator==(const Iterator&) const = default;

    private:
        const IdIndex::Entry* m_entry = nullptr;
    };

    // Null when there is none.
    T* Find(int32_t id) const { return static_cast<T*>(IdIndex::Find(id)); }
    // False, with nothing changed, if the number is taken.
    bool TryAdd(int32_t id, T* record) { return IdIndex::TryAdd(id, record); }
    // Takes the place of an earlier record of that number.
    void Set(int32_t id, T* record) { IdIndex::Set(id, record); }

    Iterator begin() const { return Iterator(m_entries.data()); }
    Iterator end() const { return Iterator(m_entries.data() + m_entries.size()); }
    Entry operator[](size_t place) const { return *Iterator(&m_entries[place]); }
};

}  // namespace VelmorGames
