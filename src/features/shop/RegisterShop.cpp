#include "features/shop/RegisterShop.h"

#include "features/shop/UIPopupShopItemShow.h"
#include "features/shop/UIShopItemView.h"
#include "features/shop/UIShopView.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterShop(GameContainer& container) {
    RegisterScreen<UIShopController, UIShopView>(container);
    RegisterComponent<UIShopToggleItem>();
    RegisterComponent<UIShopItemView>();
    RegisterPopup<UIShopGoodsView>();
}

}  // namespace VelmorGames
