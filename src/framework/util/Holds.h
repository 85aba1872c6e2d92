#pragma once

#include <functional>
#include <memory>

namespace VelmorGames {

// Keeps something from going on for as long as it lives.
class [[nodiscard]] Hold {
public:
    Hold() = default;
    Hold(Hold&&) = default;
    Hold& operator=(Hold&&) = default;

    // Before its time; a second time does nothing.
    void Release() { m_hold.reset(); }
    bool IsHeld() const { return m_hold != nullptr; }

private:
    friend class Holds;
    std::shared_ptr<void> m_hold;
};

// Counts those that are held. They may outlive it.
class Holds {
public:
    // `changed` is called with the new count.
    explicit Holds(std::function<void(int count)> changed = nullptr) : m_state(std::make_shared<State>()) {
        m_state->m_changed = std::move(changed);
    }
    ~Holds() { m_state->m_changed = nullptr; }
    Holds(const Holds&) = delete;
    Holds& operator=(const Holds&) = delete;

    Hold Take() {
        Hold hold;
        ++m_state->m_count;
        hold.m_hold = std::shared_ptr<void>(m_state.get(), [state = m_state](void*) {
            --state->m_count;
            Tell(*state);
        });
        Tell(*m_state);
        return hold;
    }
    int Count() const { return m_state->m_count; }

private:
    struct State {
        int m_count = 0;
        std::function<void(int)> m_changed;
    };
    static void Tell(const State& state) {
        if (state.m_changed) state.m_changed(state.m_count);
    }
    std::shared_ptr<State> m_state;
};

}  // namespace VelmorGames
