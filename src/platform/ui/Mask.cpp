/*
 * Counts a change of UI structure when a mask switches on or off.
 */
#include "platform/ui/Mask.h"

#include "platform/object/UiChanges.h"

namespace platform {

void Mask::OnEnabled() {
    ++detail::g_uiChanges.m_structure;
}

void Mask::OnDisabled() {
    ++detail::g_uiChanges.m_structure;
}

}  // namespace platform
