#pragma once

#include <optional>
#include <vector>

#include "features/shop/UIShopItemViewModel.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {

// The two clubs, as events.
enum class BountyClub : int32_t { Hero = 1011, Mystery = 1012 };

// --- The way that is missing to the end of a club's ladder, for gems

class UIPopupAccelerateRewardsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupAccelerateRewardsViewModel);
    int ActivityChapterId = 0;
    Network::ClubType Type = Network::ClubType::Hero;
    int NeedMileage = 0;  // what is missing
    int64_t SeasonEnd = 0;
    Property<int> AccelerateScoreProperty;  // the club's new score, once it is paid for
};

class UIPopupAccelerateRewardsView : public UIPopupViewBase<UIPopupAccelerateRewardsViewModel> {
    VELMOR_CLASS(UIPopupAccelerateRewardsView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void OnAccelerateClick(double price);
    void Accelerate();

    Link<SceneObject> objHeroBadge, objMysteryBadge;
    Link<platform::Label> textMileage, textCost;
    Link<platform::Button> btnAccelerate;
};

// --- What a club's pass brings: at once, and along the way

class UIPopupAdvancedRewardsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupAdvancedRewardsViewModel);

    // Of the club's level; each thing once. With a score only what that has reached.
    static std::vector<Goods> AdvancedRewards(int clubId, int level, std::optional<int> score = {});

    VelmorGames::ShopItem ShopItem;
    Command<const VelmorGames::ShopItem&> PurchaseCmd;
};

class UIPopupAdvancedRewardsView : public UIPopupViewBase<UIPopupAdvancedRewardsViewModel> {
    VELMOR_CLASS(UIPopupAdvancedRewardsView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> objHeroBadge, objMysteryBadge, objRewardsAtOnceRoot, objRewardsRoot,
        objRewardsCurrentRoot;
    Link<platform::Button> btnPurchase;
    Link<platform::Label> txtPrice;
    Link<UIListGoodsView> objRewardItem, objRewardCurrentItem;
    RowList<UIListGoodsView> m_atOnce, m_all, m_current;
};

}  // namespace VelmorGames
