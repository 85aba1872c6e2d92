/*
 * Takes a name from the input field and asks the server to create the user with it. The button and
 * the field's Entered signal both lead to Apply, which turns back an unusable name before any
 * request. When the request succeeds, the view hides itself; after a refusal it stays open for
 * another try.
 */
#include "ui/core/UICreateRoleView.h"

#include "base/Utf8.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/log/Log.h"
#include "platform/template/Description.h"
#include "platform/ui/Button.h"
#include "platform/ui/TextInput.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"

namespace VelmorGames {
namespace {

using Result = Protocol::S2CRegNewUserAck_ResultTypeCode;

// Pairs the server's result codes with the text ids of the notices that tell the player why a name
// was refused.
constexpr ReplyTip REFUSALS[] = {
    {static_cast<int>(Result::NameAlreadyUsed), 101000130},
    {static_cast<int>(Result::HasSensitiveWord), 101000131},
    {static_cast<int>(Result::NameIsTooLong), 101000132},
};

}  // namespace

void UICreateRoleView::Describe(Description& d) {
    VELMOR_LINKS(d, inputAccount, btnOK);
}

void UICreateRoleView::OnStarted() {
    // Both subscriptions end with this component, which their callbacks capture.
    btnOK->Clicked.Subscribe([this] { Apply(); }).EndWith(Disposer());
    inputAccount->Entered.Subscribe([this] { Apply(); }).EndWith(Disposer());
    inputAccount->Focus();
}

void UICreateRoleView::Apply() {
    const std::string& name = inputAccount->Text();
    if (!base::CanBeSeen(name)) {
        Log::Plain("UICreateRoleView::Apply>inputAccount is empty.", Object());
        inputAccount->Focus();
        return ShowPrompt("ENTER_NAME_MISSING");
    }

    Ask(Network::NetCreateNewUser(name), InNotices(REFUSALS),
        [self = Ref<UICreateRoleView>(this)](const Protocol::S2CRegNewUserAck&) {
            // The view may have been destroyed before the reply came, so the callback holds a Ref
            // and checks it.
            if (!self) return;
            self->Object()->SetActive(false);
            self->inputAccount->SetText("");  // the next one to ask may be another account's
            InterfaceSDK::uploadCustomLog("Create Role");
        });
}

}  // namespace VelmorGames
