#pragma once

#include <memory>

#include "platform/rx/Timers.h"

namespace VelmorGames {

// The one object of a class, made when first asked for: class Me : public Singleton<Me>. Main thread only.
template <class T>
class Singleton {
public:
    static T* Instance() {
        Create();
        return s_instance.get();
    }
    static void Create() {
        // The constructor may be hidden from everybody but this class.
        if (!s_instance) s_instance.reset(new T);
    }
    static bool Exists() { return s_instance != nullptr; }
    // Null while there is none.
    static const std::shared_ptr<T>& Present() { return s_instance; }
    // The next access makes a new one. Whoever is at work with the old one may finish this frame.
    static void Destroy() {
        if (s_instance) platform::Post(platform::Owner::Program(), [old = std::move(s_instance)] {});
        s_instance = nullptr;
    }

private:
    static inline std::shared_ptr<T> s_instance;
};

}  // namespace VelmorGames
