#pragma once

#include <optional>
#include <vector>

#include "features/shop/UIShopComponentBase.h"
#include "features/shop/UIShopItemView.h"
#include "protocol/bounty.h"

namespace platform {
class ScrollView;
}

namespace VelmorGames {

namespace Template {
struct BountyClubTemplate;
}

// A step of a club's way: a gift for everybody, and more for who holds the pass.
class UIShopBountyClubItemViewModel : public ViewModel {
    VELMOR_CLASS(UIShopBountyClubItemViewModel);
    explicit UIShopBountyClubItemViewModel(const Template::BountyClubTemplate& row) : Template(&row) {}

    Property<bool> IsReceiveProperty,
        IsReceiveAdvancedProperty;      // the player has the gift, and what the pass adds
    Property<bool> IsUnlockedProperty;  // the pass is the player's

    const Template::BountyClubTemplate* Template;
    int Score = 0;
    int PrevCondition = 0, NextCondition = 0;  // its own at the ends
    bool IsFirst = false, IsLast = false;

    enum class State { Unreached, Claimable, WaitsForPass, AdvancedClaimable, Done };
    State GetState() const;
    bool IsReach() const;
    // How much of the way is behind the player: from the middle between this step and the one before to the
    // middle between it and the next. The first step has only the lower half, the last one only the upper.
    float Fill() const;
    std::vector<Goods> Rewards() const;
    std::vector<Goods> AdvancedRewards() const;
};

class UIShopBountyClubItemView : public SampleView<UIShopBountyClubItemViewModel> {
    VELMOR_CLASS(UIShopBountyClubItemView);

    std::function<void(const std::shared_ptr<UIShopBountyClubItemViewModel>&)> OnItemClicked;
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void SetBar() const;

    Link<platform::Label> textScore;
    Link<SceneObject> objReach, objRewardsRoot, objRewardsAdvancedRoot, objDisableMask;
    Link<SceneObject> objProgThough, objProgFisrtHalf, objProgBottomHalf;
    Link<platform::Image> imgThoughBar, imgUpwardsBar, imgdownwardBar;
    Link<UIListGoodsView> objRewardItem, objRewardAdvancedItem;
    Link<platform::Button> btnReceive;
    RowList<UIListGoodsView> m_rewards, m_advanced;
};

// The hero club: score leads from gift to gift, until the season ends.
class UIShopBountyClubHeroComponent : public UIShopComponentBase {
    VELMOR_CLASS(UIShopBountyClubHeroComponent);

    UIShopBountyClubHeroComponent() : UIShopBountyClubHeroComponent(UIShopSubTypeEnum::HeroicTour, 1011) {}
    void ShowView() override;
    void ShowHelp() override;
    void OnAccelerateClicked();
    void OnQuestClicked();
    void Describe(Description& d) override;

protected:
    UIShopBountyClubHeroComponent(UIShopSubTypeEnum type, int chapterId) : activityChapterId(chapterId) {
        Type = type;
    }
    void OnItemClicked(const ShopItem& item) override;

private:
    using Info = Protocol::S2CBountyClubInfoAck;
    using Node = std::shared_ptr<UIShopBountyClubItemViewModel>;

    Protocol::C2SBountyClubInfoReq::ClubType Club() const;
    void GetPackageData();
    void TakeData(const Info& info);
    void SetCountDown();
    void ShowPass();
    void OnTaskItemClicked(const Node& node);
    void GetReward(const Node& node);

    const int activityChapterId;
    Link<UIUpdateTimerUTC> timerReset;
    Link<SceneObject> taskRoot, objLocked, objUnlock;
    Link<UIShopItemView> viewPurchase;
    Link<UIShopBountyClubItemView> itemTask;
    Link<platform::ScrollView> srContent;
    Link<platform::Label> textPoint, textLevel;
    Link<platform::Button> btnAccelerate;
    RowList<UIShopBountyClubItemView> m_rows;
    std::vector<Node> m_nodes;
    bool isPurchased = false;
    int level = 0, score = 0, maxScore = 0;
    int64_t resetTime = 0, m_reloadedFor = 0;  // ends of seasons
};

// The secret club, whose score comes from sparks.
class UIShopBountyClubMysteryComponent : public UIShopBountyClubHeroComponent {
    VELMOR_CLASS(UIShopBountyClubMysteryComponent);
    UIShopBountyClubMysteryComponent()
        : UIShopBountyClubHeroComponent(UIShopSubTypeEnum::MysteryTour, 1012) {}
};

}  // namespace VelmorGames
