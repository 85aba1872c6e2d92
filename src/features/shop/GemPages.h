#pragma once

#include <string>
#include <vector>

#include "features/shop/UIShopComponentBase.h"
#include "features/shop/UIShopItemView.h"

namespace platform {
class ProgressBar;
}

namespace VelmorGames {

class PackItem;

// Gems, and how far it is to the next VIP level.
class UIShopGemComponent : public UIShopComponentBase {
    VELMOR_CLASS(UIShopGemComponent);

    UIShopGemComponent() { Type = UIShopSubTypeEnum::GemDeals; }
    void ShowView() override { ShowList(false); }
    void ShowList(bool isItemByItem);
    void OnVipClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetVip();

    Link<UIShopItemView> itemProduct;
    Link<SceneObject> shopRoot;
    Link<platform::Label> txtVipLevel, txtVipDesc, txtProgress;
    Link<platform::ProgressBar> vipSlider;
    RowList<UIShopItemView> m_heaps;
};

// A month card: what it brings at once, and a chest that can be opened every day while it lasts.
class UIShopMonthCardItemView : public UIShopItemView {
    VELMOR_CLASS(UIShopMonthCardItemView);

    std::function<void(const ShopItem&)> OnItemRewardClicked;
    void OnGetRewardClick();
    void Describe(Description& d) override;

    // From the first daily refresh after the last time on.
    static bool CanPickMonthCardDailyReward(int64_t lastPickTime);

protected:
    void Bind() override;
    void DifferentialTreatment() override;
    void BindRewards(int present) override;

private:
    std::vector<std::string> sptTreasureBox;  // closed and open, of the normal and of the deluxe card
    Link<SceneObject> objRewardsDailyRoot, imgDeluxeBg, animNotice;
    Link<UIListGoodsView> objRewardDailyItem;
    Link<platform::Label> textMonthCardDays;
    RowList<UIListGoodsView> m_daily;
};

class UIShopMonthlyCardComponent : public UIShopComponentBase {
    VELMOR_CLASS(UIShopMonthlyCardComponent);

    UIShopMonthlyCardComponent() { Type = UIShopSubTypeEnum::MonthlyCard; }
    void ShowView() override { ShowList(false); }
    void ShowList(bool isItemByItem);
    void Describe(Description& d) override;

private:
    static void OnItemRewardClicked(const ShopItem& item);

    Link<UIShopMonthCardItemView> itemCard;
    Link<SceneObject> cardRoot;
    RowList<UIShopMonthCardItemView> m_cards;
};

}  // namespace VelmorGames
