/*
 * Opens the two screens reached from the manor. The advancement screen opens at once by its name,
 * while for the mind link the view asks its controller, which opens the screen when the reply is
 * there to fill it.
 */
#include "app/lobby/UIManor.h"

#include "features/draws/UICardMindLink.h"
#include "framework/kernel/GameKernel.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"

namespace VelmorGames {

void UIManorController::GetMindLinkInfo() {
    Ask(Network::PlayerMindLinkInfo(), [](const auto& reply) {
        OpenScreen<UICardMindLinkViewModel>([&](UICardMindLinkViewModel& screen) { screen.Fill(reply); });
    });
}

void UIManorView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_HANDLERS(d, GoAdvancedView, GoMindLinkView);
}

void UIManorView::GoAdvancedView() {
    OpenScreen("UICardAdvanced");
}
void UIManorView::GoMindLinkView() {
    GameKernel::Container().Resolve<UIManorController>()->GetMindLinkInfo();
}

}  // namespace VelmorGames
