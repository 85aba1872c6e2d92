#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/ui/Image.h"
#include "session/model/FriendsInfo.h"
#include "ui/lists/UIWrapList.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// Each friend may get a point a day, once he has taken the last one.
bool AllowsPoint(const FriendItemInfo& who);
// "Just now", "12 min ago", "3 h ago", "2 d ago".
std::string TimeAgo(int64_t milliseconds);

// A player in one of the friends' lists. Who subscribes to its commands depends on the list.
class UIFriendItemViewModel : public ViewModel {
    VELMOR_CLASS(UIFriendItemViewModel);
    explicit UIFriendItemViewModel(std::shared_ptr<VelmorGames::FriendItemInfo> who)
        : FriendItemInfo(std::move(who)) {}
    explicit UIFriendItemViewModel(Protocol::PlayerSummaryInfoProto who) : m_summary(std::move(who)) {}

    Command<UIFriendItemViewModel*> SendCmd, ReceiveCmd;  // points, from and to friends
    Command<UIFriendItemViewModel*> AgreeCmd, RefuseCmd;  // who has asked
    Command<UIFriendItemViewModel*> AddCmd, RemoveCmd;    // who can be asked; who is blocked
    Command<> DataRefreshCmd;                             // something has changed

    std::shared_ptr<VelmorGames::FriendItemInfo> FriendItemInfo;  // null for who is no friend
    const Protocol::PlayerSummaryInfoProto& PlayerSummaryInfo() const {
        return FriendItemInfo ? FriendItemInfo->SummaryInfo : m_summary;
    }
    std::string FriendId() const { return PlayerSummaryInfo().PlayerId; }
    int64_t LastLoginTime() const { return PlayerSummaryInfo().LastLoginTime; }
    bool AllowSendFriendShip() const { return FriendItemInfo && AllowsPoint(*FriendItemInfo); }
    bool HasPoints() const { return FriendItemInfo && FriendItemInfo->FriendShip > 0; }

private:
    Protocol::PlayerSummaryInfoProto m_summary;
};

class UIFriendItemView : public SampleView<UIFriendItemViewModel> {
    VELMOR_CLASS(UIFriendItemView);

    // A point has been given, or else taken, since the row was drawn last.
    std::function<void(const UIFriendItemView& row, bool isGiven)> OnPoint;
    const platform::Image* Head() const { return headIcon; }
    SceneObject* Present() const { return btnGet ? btnGet->Object() : nullptr; }

    void OnSendClick();
    void OnGetClick();
    void OnAgreeClick() { Model()->AgreeCmd.Execute(Model()); }
    void OnRefuseClick() { Model()->RefuseCmd.Execute(Model()); }
    void OnAddClick() { Model()->AddCmd.Execute(Model()); }
    void OnRemoveClick() { Model()->RemoveCmd.Execute(Model()); }
    void OnHeadClick();

    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Image> headIcon, genderIcon, btnGet;
    Link<SceneObject> defHeadIcon, btnSend;
    Link<platform::Label> txtLevel, txtPlayerName, txtServerName, txtPower, txtDuplicateName,
        txtLastLoginTime;
    std::vector<std::string> genders;   // icons
    std::vector<std::string> getIcons;  // without points, and with some
    bool m_couldGive = false, m_hadPoints = false;
};

class UIFriendItemList : public UIWrapList<UIFriendItemViewModel, UIFriendItemView> {
    VELMOR_CLASS(UIFriendItemList);
    std::function<void(const UIFriendItemView& row, bool isGiven)> OnPoint;

protected:
    void Show(UIFriendItemView& cell, const std::shared_ptr<UIFriendItemViewModel>& item) override;
};

}  // namespace VelmorGames
