/*
 * Makes the social screen, popups, list cells and other components known to the UI framework in a
 * single pass of registration calls. It keeps no state of its own, and the calls don't use one
 * another's results. Only the friends screen is registered with the container, as a pair of
 * controller and view; the calls after it take nothing but a type.
 */
#include "features/social/RegisterSocial.h"

#include "features/social/HeroLending.h"
#include "features/social/ProfileLineup.h"
#include "features/social/ProfilePopups.h"
#include "features/social/UIChatItem.h"
#include "features/social/UIFriends.h"
#include "features/social/UIPopupChat.h"
#include "features/social/UIPopupFriendNotice.h"
#include "features/social/UIPopupPlayerSummary.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterSocial(GameContainer& container) {
    RegisterScreen<UIFriendsController, UIFriendsView>(container);
    RegisterComponent<UIFriendItemView>();
    RegisterComponent<UIFriendItemList>();
    RegisterPopup<UIPopupFriendNoticeView>();
    RegisterComponent<UICardBorrowItemView>();
    RegisterComponent<UICardBorrowNoticeItemView>();
    RegisterComponent<UICardBorrowNoticeItemList>();
    RegisterComponent<UICardBorrowSelectList>();
    RegisterPopup<UIPopupSelectCardBorrowView>();
    RegisterPopup<UIPopupCardBorrowNoticeView>();
    RegisterPopup<UIPopupPlayerSummaryView>();
    // Takes a view model, where the other popup registrations here take a view.
    RegisterPopupContent<UIPopupPlayerSummaryLiteViewModel>();
    RegisterComponent<UIPlayerLineupItemView>();
    RegisterComponent<UIPlayerSummaryInfoComponent>();
    RegisterPopup<UIPopupPlayerSettingView>();
    RegisterPopup<UIPopupProfileFormationEditConfirmView>();
    RegisterPopup<UIPopupProfileHeadEditView>();
    RegisterComponent<UIProfileAvatarItemView>();
    RegisterPopup<UIPopupProfileInfoEditView>();
    RegisterPopup<UIPopupProfileSettingView>();
    RegisterPopup<UIPopupChatView>();
    RegisterComponent<UIChatItemView>();
    RegisterComponent<UIChatPlayerView>();
}

}  // namespace VelmorGames
