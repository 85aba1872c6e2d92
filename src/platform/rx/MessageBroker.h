#pragma once

#include <memory>
#include <unordered_map>

#include "platform/rx/Observable.h"

namespace platform {

// Carries messages by exactly the type named at the call, inside the call. A message
// that nobody listens for is dropped.
class MessageBroker {
public:
    template <class T>
    void Publish(const T& message) const {
        const auto it = m_channels.find(KeyOf<T>());
        if (it == m_channels.end()) return;
        const std::shared_ptr<void> channel = it->second;  // Dispose may drop it meanwhile
        static_cast<const Subject<T>*>(channel.get())->Next(message);
    }

    template <class T>
    Observable<T> Receive() {
        if (m_isDisposed) return {};
        std::shared_ptr<void>& channel = m_channels[KeyOf<T>()];
        if (!channel) channel = std::make_shared<Subject<T>>();
        return static_cast<const Subject<T>*>(channel.get())->Values();
    }

    // Ends all subscriptions without a word; later ones complete at once.
    void Dispose() {
        m_isDisposed = true;
        m_channels.clear();
    }

private:
    template <class T>
    static const void* KeyOf() {
        static const char key = 0;
        return &key;
    }

    std::unordered_map<const void*, std::shared_ptr<void>> m_channels;
    bool m_isDisposed = false;
};

}  // namespace platform
