#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "features/draws/CardPackage.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Label;
class ProgressBar;
}  // namespace platform

namespace VelmorGames {

class Item;
class PackItem;
class UICardDrawShowViewModel;
class UICardPackageAdvertisementView;
class UICardpackageView;
class UIPopupHeroWishListViewModel;
class UIRewardTips;

// A chest on the way of all calls: reached with so many of them since the one before.
struct ChestProgress {
    int m_total = 0;  // calls from the first one on
    float m_share = 0;
    bool m_isReached = false;
};
// Of all chests, and what has been called of what can be.
struct CallProgress {
    std::vector<ChestProgress> m_chests;
    int m_called = 0, m_needed = 0;

    // `reached` and `calls` as the server counts them: chests, and calls since the last one.
    static CallProgress Of(const std::vector<int>& counts, int reached, int calls);
};

// Heroes can be called here, one or ten at a time. Counters and chests are the server's.
class UIDrawCardViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIDrawCardViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Package = std::shared_ptr<UICardpackageViewModel>;

    Collection<Package> CardpackageCollection;
    Property<Package> SelectedCardpackageVM;
    std::vector<int> CardWishList;   // heroes' ids
    Property<bool> RefreshProperty;  // the counters have changed
    Command<Package> ShowHelpCmd;
    Command<UIDrawCardViewModel*> WishListCmd, UseDrawItemCmd;

    int DrawCardRewardState = 0;  // chests reached
    int DrawCardNumber = 0;       // calls towards the next one
    int DailyDrawCardCount = 0;
    int CurProfessionCardPackageId = 0;  // the pair of professions on offer, from 1

    // --- Not shown yet
    std::vector<std::shared_ptr<Item>> StageRewards;
    std::vector<std::shared_ptr<PackItem>> CardDecomposeThings;  // for heroes who went at once

    Package Find(const UICardpackageViewModel* package) const;
    void Collect(const Protocol::S2CHeroLotteryAck& reply);
};

class UIDrawCardController : public UIScreenControllerOf<UIDrawCardViewModel> {
    VELMOR_CLASS(UIDrawCardController);
    using LotteryType = UICardpackageViewModel::LotteryType;
    using Package = UIDrawCardViewModel::Package;

    void Wire(UIDrawCardViewModel& model) override;
    void OnGetToForeground(UIScreenViewModel* viewModel) override;

private:
    void GetInfo(UIDrawCardViewModel& model);
    void Offer(UIDrawCardViewModel& model);
    Package MakePackage(UIDrawCardViewModel& model);

    void OnPackageDraw(const Package& package, bool isTen);
    void DrawCard(LotteryType lotteryType, const Package& package);
    void OnDrawn(const Protocol::S2CHeroLotteryAck& reply, const std::vector<std::shared_ptr<Card>>& newCards,
                 UICardDrawShowViewModel* reveal);
    void ReDrawTenCmd(const Package& package);
    void ShowGains();

    void OnWishListCmd(const UIDrawCardViewModel& model);
    void OnWishListChange(const std::vector<int>& ids,
                          const std::weak_ptr<UIPopupHeroWishListViewModel>& popup);
    void OnPackageRefreshCmd(const Package& package);
    void OnChangeProfessionCmd(const Package& package, int professionId);
    static void OnUseDrawItemCmd();

    DebugLogger m_logger{"UIDrawCardController"};
    bool m_isCallingAgain = false;  // gains wait until it's clear whether heroes come
};

// A chest of the row, with the way to it.
class DrawChestItem : public Component {
    VELMOR_CLASS(DrawChestItem);

    int Stage = 0;  // from 1
    int DrawCount = 0;

    void Init(std::function<void(SceneObject*, int stage)> onClick);
    void Show(const ChestProgress& progress);
    void SetPicked(bool isPicked);
    void Describe(Description& d) override;

private:
    Link<platform::Label> txtNumber;
    Link<platform::ProgressBar> ProgressItem;
    Link<SceneObject> objPicked;
    Link<platform::Button> btnClick;
};

class UIDrawCardView : public UIScreenView<UIDrawCardViewModel> {
    VELMOR_CLASS(UIDrawCardView);

    void OnTabOrdinaryAcitve(bool isOn);
    void OnTabProfesAcitve(bool isOn);
    void OnTabBuddyAcitve(bool isOn);
    void OnTabTavernActive(bool) {}
    void OnTabHoroscopeActive(bool) {}
    void OnWishListClick();
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;
    void Unbind() override;
    void DoOnscreen() override;

private:
    void SetCurDrawPackage(int type);
    void MyLoading();
    void ShowHelp(const UIDrawCardViewModel::Package& package);
    void OnTreasureboxClick(SceneObject* chest, int stage);

    Link<platform::Label> textDailyDrawCount, textCurDrawPhaseCount;
    std::vector<Link<DrawChestItem>> drawChestItems;
    Link<UICardPackageAdvertisementView> advertisementView;
    Link<UICardpackageView> normalHelpView, professionHelpView;
    Link<UIRewardTips> rewardTips;  // optional
};

}  // namespace VelmorGames
