/*
 * Takes a name and an identity number from two fields and has the SDK check them. The answer
 * arrives separately through AuthRealNameResult, to which Bind subscribes. m_isAwaited links the
 * two: it blocks further clicks until an answer has come.
 */
#include "features/playtime/UIPopupRealNameAuth.h"

#include "features/playtime/AntiAddictionManager.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/ui/TextInput.h"
#include "ui/core/Links.h"

namespace VelmorGames {

void UIPopupRealNameAuthView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, inputRealName, inputIdCard);
    VELMOR_HANDLERS(d, OnAuthClicked);
}

void UIPopupRealNameAuthView::Bind() {
    UIPopupViewBase::Bind();
    PlayTimeRules::Current()
        .AuthRealNameResult.Subscribe([this](const std::string& result) { OnAuthResult(result); })
        .EndWith(Bindings());
}

void UIPopupRealNameAuthView::OnAuthClicked() {
    if (m_isAwaited) return;
    m_name = inputRealName->Text();
    m_id = inputIdCard->Text();
    const char* const missing = m_name.empty() ? "UI_REALNAME_AUTH_LABEL_INPUT_NAME"
                                : m_id.empty() ? "UI_REALNAME_AUTH_LABEL_INPUT_ID"
                                               : nullptr;
    if (missing) return AntiAddictionManager::ShowMsgBox(0, missing, false);
    InterfaceSDK::authRealName(m_name, m_id);
    m_isAwaited = true;
}

void UIPopupRealNameAuthView::OnAuthResult(const std::string& result) {
    // Clears the flag whatever the answer, so a refused player can try again. A result that this
    // popup didn't ask for is dropped.
    if (!std::exchange(m_isAwaited, false)) return;
    if (result != "0") return AntiAddictionManager::ShowMsgBox(0, "UI_REALNAME_AUTH_MSG_ID_ERROR", false);
    // Uses the values stored at the click, which are those that were checked, even if the fields
    // have changed since.
    AntiAddictionManager::Instance()->UpdateAuthData(m_id, m_name);
    SetResult(DialogResult::OK);
}

}  // namespace VelmorGames
