#include "features/social/RegisterSocial.h"

#include "features/social/UIChatItem.h"
#include "features/social/UIPopupChat.h"
#include "features/social/UIPopupPlayerSummary.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterSocial(GameContainer& /*container*/) {
    RegisterPopup<UIPopupPlayerSummaryView>();
    detail::RegisterPopup(UIPopupPlayerSummaryViewModel::LITE, TypeName<UIPopupPlayerSummaryView>(),
                          [] { return std::make_unique<UIPopupPlayerSummaryViewModel>(); });
    RegisterComponent<UIPlayerLineupItemView>();
    RegisterComponent<UIPlayerSummaryInfoComponent>();
    RegisterPopup<UIPopupPlayerSettingView>();
    RegisterPopup<UIPopupChatView>();
    RegisterComponent<UIChatItemView>();
    RegisterComponent<UIChatPlayerView>();
}

}  // namespace VelmorGames
