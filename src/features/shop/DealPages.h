#pragma once

#include "features/shop/UIShopComponentBase.h"
#include "features/shop/UIShopItemView.h"

namespace VelmorGames {

// Deals that change with the week; those of the day and the month derive from it. First come wide rows with
// places that the player fills, then cards.
class UIShopWeeklyComponent : public UIShopComponentBase {
    VELMOR_CLASS(UIShopWeeklyComponent);

    UIShopWeeklyComponent() : UIShopWeeklyComponent(UIShopSubTypeEnum::WeeklyDeals, ShopLimitType::Weekly) {}
    void ShowView() override;
    void ShowList(bool isItemByItem);
    void OnRefreshClick() { OnRefresh(false); }
    void Describe(Description& d) override;

protected:
    UIShopWeeklyComponent(UIShopSubTypeEnum type, ShopLimitType limit) : RefreshShopLimitType(limit) {
        Type = type;
    }
    virtual bool IsOffered(const UIShopItemViewModel& item) const { return item.ShowType() == Type; }
    void OnItemClicked(const ShopItem& item) override;

private:
    void SetTime();
    void OnRefresh(bool isCountDownRefresh);

    const ShopLimitType RefreshShopLimitType;
    Link<UIUpdateTimerUTC> timerRefresh;
    Link<UIShopItemView> itemCard, itemTask;
    Link<SceneObject> cardRoot, taskRoot;
    Link<platform::Button> btnRefresh;
    RowList<UIShopItemView> m_cards, m_choices;
};

class UIShopDailyComponent : public UIShopWeeklyComponent {
    VELMOR_CLASS(UIShopDailyComponent);
    UIShopDailyComponent() : UIShopWeeklyComponent(UIShopSubTypeEnum::DailyDeals, ShopLimitType::Daily) {}

protected:
    // Of the deals for one profession, today's.
    bool IsOffered(const UIShopItemViewModel& item) const override;
};

class UIShopMonthlyComponent : public UIShopWeeklyComponent {
    VELMOR_CLASS(UIShopMonthlyComponent);
    UIShopMonthlyComponent()
        : UIShopWeeklyComponent(UIShopSubTypeEnum::MonthlyDeals, ShopLimitType::Monthly) {}
};

// Packs of the player's first days.
class UIShopNewPlayerComponent : public UIShopComponentBase {
    VELMOR_CLASS(UIShopNewPlayerComponent);

    UIShopNewPlayerComponent() { Type = UIShopSubTypeEnum::NewPlayerDeals; }
    void ShowView() override;
    void Describe(Description& d) override;

private:
    Link<UIUpdateTimerUTC> timerEnd;
    Link<SceneObject> maskDisable, shopRoot;
    Link<UIShopItemView> itemProduct;
    RowList<UIShopItemView> m_packs;
};

}  // namespace VelmorGames
