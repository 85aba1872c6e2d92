#pragma once

#include "features/shop/UIShopItemViewModel.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// An offer close by, before the player pays for it. Whoever opens it buys when PurchaseCmd says so.
class UIShopGoodsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIShopGoodsViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupShopItemShow";
    Command<const VelmorGames::ShopItem&> PurchaseCmd;
    VelmorGames::ShopItem ShopItem;
};

class UIShopGoodsView : public UIPopupViewBase<UIShopGoodsViewModel> {
    VELMOR_CLASS(UIShopGoodsView);

    void OnCloseClick() { SetResult(DialogResult::Close); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void Buy();
    void ShowSubTitle(const std::string& text, const std::string& number, bool isInGems);
    void DifferentialTreatment(const UIShopItemViewModel& item);
    void ShowRewards(const UIShopItemViewModel& item);

    Link<platform::Label> txtTitle, txtMessage, lblSubTitle, txtSubNum, lblDiscount;
    Link<SceneObject> objSubTitles, objSubIcon, objDiscountInfo, objRewardsRoot, objGemBg;
    Link<UIListGoodsView> objRewardItem;
    Link<platform::Button> btnPurchase;
    Link<platform::Image> icon;
    Link<platform::Label> txtDescription;  // optional: the whole offer in one sentence
    RowList<UIListGoodsView> m_rewards;
};

}  // namespace VelmorGames
