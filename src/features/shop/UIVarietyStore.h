#pragma once

#include <functional>
#include <map>
#include <vector>

#include "session/model/PlayerSummaryInfo.h"
#include "session/requests/ShopRequests.h"
#include "tables/shops.h"
#include "ui/core/UIPopupView.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UICurrency.h"
#include "ui/widgets/UIListGoodsView.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

class TabRow;
using Network::ShopType;

// What a trader has until he brings something else.
struct StoreModel {
    std::vector<ExchangeStoreItemExt> Items;
    int64_t NextRefreshTime = 0;  // in Unix milliseconds; 0 before anything is known
    int DailyRefreshCount = 0;    // of those that are paid for
    int StoreId = 0;

    // What the server lists. A paid refresh leaves the time as it was.
    template <class Reply>
    void Set(const Reply& reply) {
        Items.clear();
        for (const auto& item : reply.Items)
            Items.push_back({static_cast<int>(Items.size()), item});
        DailyRefreshCount = reply.DailyRefreshCount;
        StoreId = reply.StoreId;
        if constexpr (requires { reply.NextRefreshTime; }) NextRefreshTime = reply.NextRefreshTime;
    }
    bool IsOver() const;
};

// The traders, who exchange coins, gems, sparks and badges for goods that change every day.
class UIVarietyStoreViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIVarietyStoreViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Property<ShopType> StoreTypeProperty{ShopType::Normal};
    std::map<ShopType, StoreModel> Stores;
    StoreModel& Store() { return Stores[StoreTypeProperty.Value()]; }

    Command<int> ShowGoodsDetailCmd;  // with the place on the shelf
    Command<> RefreshCmd;
};

class UIVarietyStoreController : public UIScreenControllerOf<UIVarietyStoreViewModel> {
    VELMOR_CLASS(UIVarietyStoreController);
    void Wire(UIVarietyStoreViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

private:
    void OnStoreChange();
    static void LoadStoreList(UIVarietyStoreViewModel& model);
    void OnRefreshClicked();
    void RefreshExchangeStore(ShopType type);
    void OnItemClicked(int index);
    void OnPurchaseItem(const ExchangeStoreItemExt& wanted);

    Subscription m_storeChange;
};

// One thing on the shelf.
class UIVarietyStoreItem : public Component, public IPointerClick {
    VELMOR_CLASS(UIVarietyStoreItem);
    std::function<void(int index)> OnItemClicked;  // unless it is sold
    void SetData(const ExchangeStoreItemExt& entry);
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    Link<UIListGoodsView> thumb;
    Link<UICurrency> currency;
    Link<SceneObject> objDiscount, objSoldout;
    Link<Label> textDiscount;
    int m_index = 0;
    bool m_isSoldOut = false;
};

class UIVarietyStoreView : public UIScreenView<UIVarietyStoreViewModel> {
    VELMOR_CLASS(UIVarietyStoreView);
    void OnRefreshClick() { Model()->RefreshCmd.Execute(); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void CheckOpenStores();
    void SetTips(int storeId);
    void SetTips();
    void SetShelfLayout(int count);

    Link<TabRow> tabs;
    Link<Label> textTips;
    Link<UIUpdateTimerUTC> timerRefresh;
    Link<SceneObject> itemRoot, shelfRoot;
    Link<UIVarietyStoreItem> itemPrefab;
    Link<UiRect> itemShelf;
    Link<SceneObject> ObjCurrencyGold, ObjCurrencyDiamond, ObjCurrencyCorePower,
        ObjCurrencyCommemorativeBadges;
    RowList<UIVarietyStoreItem> m_items;
    RowList<UiRect> m_shelves;
};

// --- One of the goods, close by. OK buys it.

class UIPopupVarietyStoreItemInfosViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupVarietyStoreItemInfosViewModel);
    ExchangeStoreItemExt StoreGoods;
    int64_t NextRefreshTime = 0;  // then the trader hasn't got it any more
};

class UIPopupVarietyStoreItemInfosView : public UIPopupViewBase<UIPopupVarietyStoreItemInfosViewModel> {
    VELMOR_CLASS(UIPopupVarietyStoreItemInfosView);
    void OnPurchaseClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    const Template::ExchangeStoreDrawTemplate* Price() const;

    Link<Label> textItemName, textItemDesc, textOwnNum, textCost;
    Link<UIListGoodsView> thumb;
    Link<platform::Image> imgCostRes;
};

}  // namespace VelmorGames
