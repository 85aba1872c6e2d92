#pragma once

#include <functional>
#include <memory>

namespace VelmorGames {

// Keeps the player's touches from the game for as long as it lives.
class [[nodiscard]] InputBlock {
public:
    InputBlock() = default;
    InputBlock(InputBlock&&) = default;
    InputBlock& operator=(InputBlock&&) = default;

    // Before its time; a second time does nothing.
    void Release() { m_hold.reset(); }
    bool IsHeld() const { return m_hold != nullptr; }

private:
    friend class InputBlocker;
    std::shared_ptr<void> m_hold;
};

// Counts the blocks that are held. They may outlive it.
class InputBlocker {
public:
    // `changed` is called with the new count.
    explicit InputBlocker(std::function<void(int count)> changed);
    ~InputBlocker();
    InputBlocker(const InputBlocker&) = delete;
    InputBlocker& operator=(const InputBlocker&) = delete;

    InputBlock Block();
    int Count() const { return m_state->m_count; }

private:
    struct State {
        int m_count = 0;
        std::function<void(int)> m_changed;
    };
    std::shared_ptr<State> m_state;
};

}  // namespace VelmorGames
