/*
 * Declares the shop page for a fund that is paid for once and then hands out rewards step by step.
 * The page holds one view model per step in m_steps and draws them as rows cloned into m_rows,
 * beside the offer that sells the fund in viewPurchase. A row reports a tap by handing its view
 * model to OnItemClicked, the same argument that the page's OnTaskItemClicked takes.
 */
#pragma once

#include <vector>

#include "features/shop/UIShopComponentBase.h"
#include "features/shop/UIShopItemView.h"
#include "protocol/draws_tasks.h"

namespace platform {
class ScrollView;
}

namespace VelmorGames {

namespace Template {
struct ActivityTemplate;
}

// A step of the growth fund: a stage, and what it pays out to who has bought the fund.
class UIShopPackageItemViewModel : public ViewModel {
    VELMOR_CLASS(UIShopPackageItemViewModel);
    explicit UIShopPackageItemViewModel(const Template::ActivityTemplate& row);

    Property<bool> CanReceiveProperty;  // the fund is the player's
    Property<int> PickedCountProperty;

    // A bare pointer that owns nothing, so the template row has to outlive this view model.
    const Template::ActivityTemplate* Template;
    int64_t CurrentValue = 0;  // places among all stages
    double FinishValue = 0;

    std::string Name() const;
    std::string ProcessText() const;
    std::vector<Goods> Rewards() const;
    // Meeting the mark exactly is enough: with FinishValue 40, a CurrentValue of 40 is reached and
    // 39 is not. Both start at 0, so a step counts as reached until they are filled in.
    bool IsReached() const { return FinishValue <= static_cast<double>(CurrentValue); }
    bool IsPicked() const;
    bool IsCompleteOrLocked() const { return IsPicked() && CanReceiveProperty.Value(); }
};

class UIShopPackageItemView : public SampleView<UIShopPackageItemViewModel> {
    VELMOR_CLASS(UIShopPackageItemView);

    // Empty until someone sets it, and calling an empty std::function throws.
    std::function<void(const std::shared_ptr<UIShopPackageItemViewModel>&)> OnItemClicked;
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    Link<platform::Label> txtDesc, txtProgressPercent;
    Link<SceneObject> objRewardsRoot, objDisableMask;
    Link<UIListGoodsView> objRewardItem;
    Link<platform::Button> btnGet;
    RowList<UIListGoodsView> m_rewards;
};

// The growth fund: bought once, it pays out at each stage that is won.
class UIShopGrowthComponent : public UIShopComponentBase {
    VELMOR_CLASS(UIShopGrowthComponent);

    UIShopGrowthComponent() { Type = UIShopSubTypeEnum::GrowthDeals; }
    void ShowView() override;
    void Describe(Description& d) override;

protected:
    void OnItemClicked(const ShopItem& item) override;

private:
    void SetCountDown(int days);
    void GetPackageData();
    void TakeData(const Protocol::S2CActivityInfoAck& info);
    void ShowPurchased(bool isPurchased);
    void OnTaskItemClicked(const std::shared_ptr<UIShopPackageItemViewModel>& row);

    Link<UIUpdateTimerUTC> timerEnd;
    Link<SceneObject> maskDisable, taskRoot;
    Link<UIShopItemView> viewPurchase;
    Link<UIShopPackageItemView> itemTask;
    Link<platform::ScrollView> srContent;
    RowList<UIShopPackageItemView> m_rows;
    // Shared ownership lets a step that was handed to a callback live on after this list is
    // rebuilt.
    std::vector<std::shared_ptr<UIShopPackageItemViewModel>> m_steps;
    bool isPurchased = false, isTimeOver = false;
};

}  // namespace VelmorGames
