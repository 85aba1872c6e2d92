/*
 * Counts live blocks in a state they share, so a block may outlive its blocker, whose destructor
 * drops the callback.
 */
#include "ui/core/InputBlocker.h"

namespace VelmorGames {

InputBlocker::InputBlocker(std::function<void(int count)> changed) : m_state(std::make_shared<State>()) {
    m_state->m_changed = std::move(changed);
}

InputBlocker::~InputBlocker() {
    m_state->m_changed = nullptr;
}

InputBlock InputBlocker::Block() {
    const auto tell = [](const State& state) {
        if (state.m_changed) state.m_changed(state.m_count);
    };
    InputBlock block;
    ++m_state->m_count;
    // The deleter deletes nothing itself; it lowers the count when the last copy goes.
    block.m_hold = std::shared_ptr<void>(m_state.get(), [state = m_state, tell](void*) {
        --state->m_count;
        tell(*state);
    });
    tell(*m_state);
    return block;
}

}  // namespace VelmorGames
