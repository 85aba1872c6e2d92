#pragma once

#include <cstdint>

namespace platform::detail {

// Counted up with every change of the UI's objects, so that canvases and layouts know at a glance that there
// is nothing to do.
struct UiChanges {
    uint64_t m_moves = 0;      // places and sizes
    uint64_t m_sizes = 0;      // sizes alone
    uint64_t m_wishes = 0;     // what contents would like to measure
    uint64_t m_structure = 0;  // who is there, active, and in which order
};
inline UiChanges g_uiChanges;

}  // namespace platform::detail
