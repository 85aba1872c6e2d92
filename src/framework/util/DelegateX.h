#pragma once

#include <string>
#include <utility>

#include "platform/log/Log.h"

namespace VelmorGames {

namespace detail {
std::string CurrentExceptionMessage();
}

// How callbacks of others are called: a missing one is skipped, a failing one is reported
// and the caller goes on.
struct DelegateX {
    template <class Callback, class... Args>
    static void InvokeSafely(const Callback& callback, Args&&... args) {
        if (!callback) return;
        try {
            callback(std::forward<Args>(args)...);
        } catch (...) {
            platform::Log::Plain("InvokeSafely Exception--->" + detail::CurrentExceptionMessage());
        }
    }
};

// Appends a whole sequence, in its order, to a list, a set or a collection that tells of each.
struct LinqX {
    template <class List, class Items>
    static void AddRange(List& list, const Items& items) {
        if constexpr (requires { list.Add(*std::begin(items)); }) {
            for (const auto& item : items)
                list.Add(item);
        } else if constexpr (requires { list.push_back(*std::begin(items)); }) {
            list.insert(list.end(), std::begin(items), std::end(items));
        } else {
            list.insert(std::begin(items), std::end(items));
        }
    }
};

}  // namespace VelmorGames
