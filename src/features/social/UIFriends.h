#pragma once

#include <memory>
#include <vector>

#include "features/social/HeroLending.h"
#include "features/social/UIFriendItem.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class UIFilterControl;
class UIUpdateTimerUTC;

// Friends, who give points to one another, and the heroes that they lend.
class UIFriendsViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIFriendsViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Tile = std::shared_ptr<UICardItemViewModel>;
    using Offer = std::shared_ptr<Protocol::BorrowHeroItemProto>;

    enum Tab { Buddies, Mercenaries };
    Property<int> TabProperty;

    // --- Friends, whoever was there last first
    Collection<std::shared_ptr<UIFriendItemViewModel>> FriendsCollection;
    Command<> QuickSendCmd;
    // New rows, which `wire` prepares, for who has come, none for who has left; the others keep theirs.
    void ShowFriends(const std::function<void(UIFriendItemViewModel&)>& wire);
    bool AllowsQuickSend() const;

    // --- Their heroes
    Collection<std::shared_ptr<UICardBorrowItemViewModel>> BorrowHeroCollection;  // a place each
    std::vector<Offer> AllFriendHeros;  // every copy that is offered
    std::vector<Tile> GroupHeros;       // one for each hero, the best quality first
    bool HasOffers = false;
    int MindLevel = 0;  // at which they are lent
    Collection<Tile> FriendHeroFilterCollection;
    Command<Tile> OpenBorrowCardCmd;

    void ShowBorrowed();
    bool IsLendingShown() const;  // nobody has agreed or refused since, and nobody went home
    void ShowOffers(const Protocol::S2CGetBorrowHeroListAck& reply);
    void Filter(bool isFaction, int id);
    int CountApplied() const;
    // All copies of that hero, those at home first.
    std::vector<std::shared_ptr<UICardBorrowItemViewModel>> CopiesOf(int heroId) const;

private:
    CardFilter m_filter;
    size_t m_applications = 0;  // when the offers came
};

class UIFriendsController : public UIScreenControllerOf<UIFriendsViewModel> {
    VELMOR_CLASS(UIFriendsController);

    void OnSendCmd(const UIFriendItemViewModel& row);
    void OnReceiveCmd(const UIFriendItemViewModel& row);
    void OnQuickSendCmd();
    void OnOpenBorrowCardCmd(const UICardItemViewModel& tile);
    void OnBorrowApplyCmd(const std::shared_ptr<UICardBorrowItemViewModel>& item) { AskForHero(item, true); }
    void OnBorrowCancelCmd(const std::shared_ptr<UICardBorrowItemViewModel>& item) {
        AskForHero(item, false);
    }

    void Wire(UIFriendsViewModel& model) override;

private:
    void ShowFriends();
    void ShowFriends(UIFriendsViewModel& model);
    void RefreshRows();
    void OnTabChange(UIFriendsViewModel& model, int tab);
    void ShowCopies(const UIFriendsViewModel& model, UIPopupSelectCardBorrowViewModel& popup);
    void AskForHero(const std::shared_ptr<UICardBorrowItemViewModel>& item, bool isWanted);

    std::weak_ptr<UIPopupSelectCardBorrowViewModel> popupSelectCardBorrowViewModel;
};

class UIFriendsView : public UIScreenView<UIFriendsViewModel> {
    VELMOR_CLASS(UIFriendsView);

    void OnTabBuddyActice(bool isOn);
    void OnTabMercenaryActive(bool isOn);
    void OnQuickSendClick() { Model()->QuickSendCmd.Execute(); }
    void OnAddFriendClick();
    void OnChatClick();
    void OnBorrowNoticesClick();
    void OnGetToForeground() override;
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;

private:
    void OnFilterCallback(bool isFaction, int id);
    void OnBorrowItemClick(const UICardIconComponent& icon);
    void ToForeground();
    void SendPoint(const UIFriendItemView& row, bool isGiven);
    void ShowReturn();

    Link<platform::Label> textFriendNumber;
    Link<UIFriendItemList> friendList;
    Link<platform::Button> btnQuickSend;
    Link<SceneObject> objBuddy, objMercenary;
    Link<platform::Toggle> objTabBuddy, objTabMerc;
    Link<SceneObject> objPoint, points;  // a point that flies, and where the player's are counted
    std::vector<Link<UICardBorrowItemView>> cardItems;
    Link<UICardBorrowNoticeItemList> borrowNoticeList;
    Link<UIFilterControl> fillterControl;
    Link<UIUpdateTimerUTC> mercenaryTimer;
    bool m_isCountingDown = false;
};

}  // namespace VelmorGames
