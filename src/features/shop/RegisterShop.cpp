/*
 * Makes the shop's screens, pages, rows and popups known to the UI framework in a single call. It
 * keeps no state and makes no decisions: a shop view joins by a line here and its header above.
 */
#include "features/shop/RegisterShop.h"

#include "features/shop/ClubPages.h"
#include "features/shop/ClubPopups.h"
#include "features/shop/DealPages.h"
#include "features/shop/GemPages.h"
#include "features/shop/GrowthFundPage.h"
#include "features/shop/UIPopupSelectionCustomItems.h"
#include "features/shop/UIPopupShopItemShow.h"
#include "features/shop/UIPopupVip.h"
#include "features/shop/UIShopItemView.h"
#include "features/shop/UIShopView.h"
#include "features/shop/UIVarietyStore.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterShop(GameContainer& container) {
    // A screen names its controller along with its view, and the two RegisterScreen calls are the
    // only ones that use the container.
    RegisterScreen<UIShopController, UIShopView>(container);
    RegisterComponent<UIShopToggleItem>();
    RegisterComponent<UIShopItemView>();
    // A popup names just its view, because the view model is already fixed by the view's base,
    // here UIPopupViewBase<UIShopGoodsViewModel>.
    RegisterPopup<UIShopGoodsView>();
    RegisterComponent<UIShopDailyComponent>();
    RegisterComponent<UIShopWeeklyComponent>();
    RegisterComponent<UIShopMonthlyComponent>();
    RegisterComponent<UIShopNewPlayerComponent>();
    RegisterPopup<UIPopupSelectionCustomItemsView>();
    RegisterComponent<UIShopGemComponent>();
    RegisterComponent<UIShopMonthlyCardComponent>();
    RegisterComponent<UIShopMonthCardItemView>();
    RegisterComponent<UIShopGrowthComponent>();
    // Rows are registered apart from the page that holds them, here UIShopGrowthComponent.
    RegisterComponent<UIShopPackageItemView>();
    RegisterComponent<UIShopBountyClubHeroComponent>();
    RegisterComponent<UIShopBountyClubMysteryComponent>();
    RegisterComponent<UIShopBountyClubItemView>();
    RegisterPopup<UIPopupAccelerateRewardsView>();
    RegisterPopup<UIPopupAdvancedRewardsView>();
    RegisterComponent<UIVipInfoComponent>();
    RegisterPopup<UIPopupVipView>();
    RegisterPopup<UIPopupVipLevelupView>();
    RegisterScreen<UIVarietyStoreController, UIVarietyStoreView>(container);
    RegisterPopup<UIPopupVarietyStoreItemInfosView>();
    RegisterComponent<UIVarietyStoreItem>();
}

}  // namespace VelmorGames
