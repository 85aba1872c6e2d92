#pragma once

namespace VelmorGames {

// Base of the interfaces through which the session and the player model reach what stands above them.
// The one implementation is registered where it comes to life; without one, as in most tests, the
// interface itself answers and does nothing:
//     class UIActionManager : public SystemServiceComponent<UIActionManager>, public RewardQueue
//     RewardQueue::Provide(this);                 // in its OnCreated; forgotten when it is destroyed
//     RewardQueue::Current().PopAction();         // in the model
// Main thread only.
template <class Interface>
class Provided {
public:
    static Interface& Current() {
        static Interface nobody;
        return s_current ? static_cast<Interface&>(*s_current) : nobody;
    }
    // A later one takes the earlier one's place. Null for none. Not owned.
    static void Provide(Interface* implementation) { s_current = implementation; }

protected:
    Provided() = default;
    Provided(const Provided&) = delete;
    Provided& operator=(const Provided&) = delete;
    ~Provided() {
        if (s_current == this) s_current = nullptr;
    }

private:
    static inline Provided* s_current = nullptr;
};

}  // namespace VelmorGames
