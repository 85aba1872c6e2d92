#pragma once

#include <memory>
#include <string>

#include "features/tasks/UIPopupActivityBoard.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {

class UIShopController;

// An offer that runs out.
class UIActivityValuePackageComponent : public ActivityPage {
    VELMOR_CLASS(UIActivityValuePackageComponent);

    void OnPurchaseClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void BindData();
    void SetCountDown(int64_t overTime);
    void OnChargeNtf(const std::string& payId);
    // With the goods on offer; not when there are none.
    void WithShop(
        const std::function<void(UIShopController&, const std::shared_ptr<UIShopItemViewModel>&)>& work);

    Link<Label> textSpeak, textButtonAction;
    Link<UIUpdateTimerUTC> timerEnd;
    Link<platform::Image> imgBanner;
    Link<UIListGoodsView> itemReward;
    Link<SceneObject> rewardColumn;
    RowList<UIListGoodsView> m_rewards;
    std::string payGssToken;
    bool isPurchased = false;
};

// Takes what was bought out of the offers, whoever has shown it.
void RemoveBoughtOffer(const std::string& payId);

}  // namespace VelmorGames
