/*
 * Finds entries by hashing with open addressing: entries keep the order of adding, while a
 * separate slot table holds their places and is rebuilt as it grows.
 */
#include "config/IdMap.h"

#include <bit>

namespace VelmorGames {

bool IdIndex::TryAdd(int32_t id, const void* record) {
    // The ninth entry makes 18 > 16, so 16 slots become 32 before SlotOf picks one.
    if ((m_entries.size() + 1) * 2 > m_places.size()) Spread(m_places.empty() ? 16 : m_places.size() * 2);
    uint32_t& place = m_places[SlotOf(id)];
    if (place) return false;
    m_entries.push_back({id, record});
    place = static_cast<uint32_t>(m_entries.size());
    return true;
}

void IdIndex::Set(int32_t id, const void* record) {
    if (!TryAdd(id, record)) m_entries[m_places[SlotOf(id)] - 1].m_record = record;
}

void IdIndex::Reserve(size_t count) {
    m_entries.reserve(count);
    if (count * 2 > m_places.size()) Spread(std::bit_ceil(count * 2));
}

void IdIndex::Spread(size_t slots) {
    m_places.assign(slots, 0);
    for (size_t i = 0; i < m_entries.size(); ++i)
        m_places[SlotOf(m_entries[i].m_id)] = static_cast<uint32_t>(i + 1);
}

}  // namespace VelmorGames
