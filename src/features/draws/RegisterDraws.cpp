/*
 * Makes this feature's screens, popups and components known to the UI framework by their types. A
 * screen goes in as a pair of controller and view and is the only kind that is handed the
 * container; popups and components are named by one type alone.
 */
#include "features/draws/RegisterDraws.h"

#include "features/draws/CardPackageViews.h"
#include "features/draws/DrawPopups.h"
#include "features/draws/MindLinkPopups.h"
#include "features/draws/SummonView.h"
#include "features/draws/UICardDrawShow.h"
#include "features/draws/UICardMindLink.h"
#include "features/draws/UICardShow.h"
#include "features/draws/UIDrawCard.h"
#include "features/draws/UIGetBonus.h"
#include "features/draws/UIGetNewHero.h"
#include "features/draws/UIPopupSelectCard.h"
#include "features/draws/UIShareComponent.h"
#include "features/draws/UISpiritualLink.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterDraws(GameContainer& container) {
    RegisterScreen<UICardShowController, UICardShowView>(container);
    RegisterScreen<UIGetBonusController, UIGetBonusView>(container);
    RegisterScreen<UIGetNewHeroController, UIGetNewHeroView>(container);
    RegisterComponent<UIShareComponent>();
    RegisterPopup<UIPopupSelectCardView>();

    RegisterScreen<UIDrawCardController, UIDrawCardView>(container);
    RegisterComponent<DrawChestItem>();
    RegisterComponent<UICardPackageAdvertisementView>();
    RegisterComponent<UICardpackageView>();
    RegisterComponent<UICardpackageDragView>();
    RegisterComponent<SummonView>();
    RegisterScreen<UICardDrawShowController, UICardDrawShowView>(container);
    // The draw show clones its tiles from a template and then asks each clone for this component.
    RegisterComponent<UICardDrawShowItemView>();
    RegisterPopup<UIPopupFreeProfessionDrawView>();
    RegisterPopup<UIPopupHeroWishListView>();
    RegisterPopup<UIPopupSwitchProfessionCardPackageView>();

    RegisterScreen<UISpiritualLinkController, UISpiritualLinkView>(container);
    RegisterComponent<UISpiritualLinkPackItemView>();
    RegisterComponent<UISpiritualLinkPackList>();
    RegisterScreen<UICardMindLinkController, UICardMindLinkView>(container);
    RegisterComponent<UICardMindLinkSlotView>();
    RegisterPopup<UIPopupMindLinkUnlockView>();
    // The unlock view above is written for the base model. This entry adds the derived model,
    // whose type name differs only in one letter's case, as content in its own right.
    RegisterPopupContent<UIPopupMindlinkUnlockViewModel>();
    RegisterPopup<UIPopupMindLinkRefreshCoolDownView>();
    RegisterPopup<UIPopupMindLinkOutHeroView>();
    // A plain component, not a popup: it derives from Component and has no model to bind.
    RegisterComponent<UIMindLinkSelectListView>();
}

}  // namespace VelmorGames
