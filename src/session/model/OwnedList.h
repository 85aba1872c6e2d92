#pragma once

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

namespace VelmorGames {

// Cards, pieces or artifacts in order, one for each local id, which stays the same while it is listed.
template <class T>
class OwnedList {
public:
    using Pointer = std::shared_ptr<T>;

    int Count() const { return static_cast<int>(m_items.size()); }
    bool IsEmpty() const { return m_items.empty(); }
    const Pointer& operator[](int index) const { return m_items[static_cast<size_t>(index)]; }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }
    const std::vector<Pointer>& Items() const { return m_items; }

    // Null when there is none.
    Pointer Find(int32_t localId) const {
        const auto it = m_places.find(localId);
        return it == m_places.end() ? nullptr : m_items[it->second];
    }
    // One of the same local id gives up its place and comes back; else the new one is the last.
    Pointer Put(Pointer item) {
        const auto [it, isNew] = m_places.try_emplace(item->LocalId, m_items.size());
        if (!isNew) return std::exchange(m_items[it->second], std::move(item));
        m_items.push_back(std::move(item));
        return nullptr;
    }
    // Null when there was none.
    Pointer Remove(int32_t localId) {
        const auto it = m_places.find(localId);
        if (it == m_places.end()) return nullptr;
        const size_t place = it->second;
        m_places.erase(it);
        Pointer removed = std::move(m_items[place]);
        m_items.erase(m_items.begin() + static_cast<std::ptrdiff_t>(place));
        for (size_t i = place; i < m_items.size(); ++i)
            m_places[m_items[i]->LocalId] = i;
        return removed;
    }

private:
    std::vector<Pointer> m_items;
    std::unordered_map<int32_t, size_t> m_places;
};

}  // namespace VelmorGames
