#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/rx/Signal.h"

namespace platform {

// A list that tells what happens to it, each time after the change.
template <class T>
class Collection {
public:
    Signal<int, const T&> Added;               // index, value
    Signal<int, const T&> Removed;             // index it had, value
    Signal<int, const T&, const T&> Replaced;  // index, old, new
    Signal<> Reset;                            // emptied

    int Count() const { return static_cast<int>(m_items.size()); }
    bool IsEmpty() const { return m_items.empty(); }
    const T& operator[](int index) const { return m_items[static_cast<size_t>(index)]; }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }
    const std::vector<T>& Items() const { return m_items; }
    // -1 when it isn't there.
    int IndexOf(const T& value) const {
        const auto it = std::find(m_items.begin(), m_items.end(), value);
        return it == m_items.end() ? -1 : static_cast<int>(it - m_items.begin());
    }

    void Add(T value) { Insert(Count(), std::move(value)); }
    void Insert(int index, T value) {
        m_items.insert(m_items.begin() + index, value);
        Added.Raise(index, value);
    }
    void AddRange(const std::vector<T>& values) {
        for (const T& value : values)
            Add(value);
    }
    void RemoveAt(int index) {
        const T old = std::move(m_items[static_cast<size_t>(index)]);
        m_items.erase(m_items.begin() + index);
        Removed.Raise(index, old);
    }
    // False when it isn't there.
    bool Remove(const T& value) {
        const int index = IndexOf(value);
        if (index < 0) return false;
        RemoveAt(index);
        return true;
    }
    void Set(int index, T value) {
        const T old = std::exchange(m_items[static_cast<size_t>(index)], value);
        Replaced.Raise(index, old, value);
    }
    // Raises Reset even when it was empty.
    void Clear() {
        m_items.clear();
        Reset.Raise();
    }
    // Raises Added for every element and changes nothing.
    void Republish() const {
        const std::vector<T> items = m_items;
        for (size_t i = 0; i < items.size(); ++i)
            Added.Raise(static_cast<int>(i), items[i]);
    }

private:
    std::vector<T> m_items;
};

}  // namespace platform
