/*
 * Ties named toggles to type numbers and reports the player's choice. Bind clears the row, adds
 * the tabs and then stores the callback; a toggle switched on later reaches it through the
 * listener made in Add. m_type holds the current choice for both the listener and ChooseTab.
 */
#include "ui/widgets/TabRow.h"

#include <algorithm>
#include <string>

#include "platform/log/Log.h"
#include "platform/ui/Toggle.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIFunction.h"

namespace VelmorGames {

using platform::Toggle;

// --- Tab

void Tab::SetFunction(Template::UnlockFunctionType function) {
    m_function = function;
    CheckLock();
}

void Tab::CheckLock() {
    m_isLocked =
        m_function != Template::UnlockFunctionType::None && !UIFunction::UnlockText(m_function).empty();
    VelmorGames::SetShown(objLock, m_isLocked);
    if (Toggle* const toggle = Object()->Get<Toggle>()) toggle->SetInteractable(!m_isLocked);
}

void Tab::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0 || !m_isLocked) return;
    CheckLock();  // it may have been opened meanwhile
    if (m_isLocked) return UIFunction::ShowTips(m_function);
    // Now that the lock is gone, the same tap also chooses the tab.
    if (Toggle* const toggle = Object()->Get<Toggle>()) toggle->SetOn(true);
}

// --- TabRow

void TabRow::Clear() {
    m_listening.Rearm();
    m_tabs.clear();
    m_type = -1;
}

void TabRow::Add(int type, std::string_view object, Template::UnlockFunctionType function) {
    SceneObject* const found = Object()->FindDeep(object);
    Toggle* const toggle = found ? found->Get<Toggle>() : nullptr;
    // A missing tab is logged and skipped; the others still work, and Find gives null for its
    // type.
    if (!toggle)
        return platform::Log::Warning("TabRow: there is no tab '" + std::string(object) + "'", Object());
    if (Tab* const tab = found->Get<Tab>()) tab->SetFunction(function);
    m_tabs.push_back({type, toggle});
    toggle->Changed
        .Subscribe([this, type](bool isOn) {
            // When tab 1 replaces tab 0, the switching off of 0 is ignored here, and so is a
            // repeat of the current type.
            if (!isOn || type == m_type) return;
            m_type = type;
            if (m_chosen) m_chosen(type);
        })
        .EndWith(m_listening);
}

void TabRow::ChooseTab(int type) {
    // Set before the toggle, and kept even if no tab has this type.
    m_type = type;
    if (Toggle* const toggle = Find(type)) toggle->SetSilently(true);
}

void TabRow::ShowTab(int type, bool isShown) {
    if (Toggle* const toggle = Find(type)) toggle->Object()->SetActive(isShown);
}

Toggle* TabRow::Find(int type) const {
    const auto found = std::ranges::find(m_tabs, type, &Choice::m_type);
    return found == m_tabs.end() ? nullptr : found->m_toggle.Get();
}

}  // namespace VelmorGames
