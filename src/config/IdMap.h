#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace VelmorGames {

// Pointers to records by number, walked in the order in which the numbers were first added: lookups that
// scan a table answer the first match in it. Entries are never removed.
//
//     for (const auto& [id, item] : items) ...
template <class T>
class IdMap {
public:
    struct Entry {
        int32_t m_id;
        T* m_record;
    };

    // Null when there is none.
    T* Find(int32_t id) const {
        const uint32_t place = m_places.empty() ? 0 : m_places[SlotOf(id)];
        return place ? m_entries[place - 1].m_record : nullptr;
    }
    bool Has(int32_t id) const { return !m_places.empty() && m_places[SlotOf(id)]; }

    // False, with nothing changed, if the number is taken.
    bool TryAdd(int32_t id, T* record) {
        MakeRoom();
        uint32_t& place = m_places[SlotOf(id)];
        if (place) return false;
        m_entries.push_back({id, record});
        place = static_cast<uint32_t>(m_entries.size());
        return true;
    }

    // Takes the place of an earlier record of that number.
    void Set(int32_t id, T* record) {
        if (!TryAdd(id, record)) m_entries[m_places[SlotOf(id)] - 1].m_record = record;
    }

    size_t Size() const { return m_entries.size(); }
    bool IsEmpty() const { return m_entries.empty(); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }
    const Entry& operator[](size_t place) const { return m_entries[place]; }

    void Reserve(size_t count) {
        m_entries.reserve(count);
        if (count * 2 > m_places.size()) Spread(std::bit_ceil(count * 2));
    }

private:
    // The slot that holds the number, or the free one where it belongs.
    size_t SlotOf(int32_t id) const {
        const size_t mask = m_places.size() - 1;
        size_t slot = (static_cast<uint32_t>(id) * 0x9E3779B97F4A7C15u >> 32) & mask;
        while (m_places[slot] && m_entries[m_places[slot] - 1].m_id != id)
            slot = (slot + 1) & mask;
        return slot;
    }

    // Half of the slots stay free.
    void MakeRoom() {
        if ((m_entries.size() + 1) * 2 > m_places.size()) Spread(m_places.empty() ? 16 : m_places.size() * 2);
    }

    void Spread(size_t slots) {
        m_places.assign(slots, 0);
        for (size_t i = 0; i < m_entries.size(); ++i)
            m_places[SlotOf(m_entries[i].m_id)] = static_cast<uint32_t>(i + 1);
    }

    std::vector<Entry> m_entries;
    std::vector<uint32_t> m_places;  // place in m_entries + 1, or 0 for a free slot
};

}  // namespace VelmorGames
