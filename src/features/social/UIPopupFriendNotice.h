/*
 * Declares a popup with three pages: friend requests to the player, people he could ask, and those
 * he has blocked. The view model holds the rows of all three and the page to open at. In the view
 * a toggle leads to ShowPage, and the row commands work from the friend view model they are
 * handed.
 */
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "features/social/UIFriendItem.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class TextInput;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class UIUpdateTimerUTC;

// Who asks for the player's friendship, whom he could ask, and whom he doesn't want to hear from.
class UIPopupFriendNoticeViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupFriendNoticeViewModel);
    using Row = std::shared_ptr<UIFriendItemViewModel>;

    enum Page { Requests, Add, Blocked };
    Property<int> TabProperty;  // where it opens

    Collection<Row> RequestionNoticeList;
    Collection<Row> RecommendedFriendList;  // one of the next two
    // Each of these can be absent, which is not the same as present with nobody in it; an empty
    // vector alone couldn't tell the two apart.
    std::optional<std::vector<Row>> RecommendedFriends, SearchFriends;
    bool IsSearched = false;
    Collection<Row> BlackList;

    void RefreshAddFriendList();
    // Somebody was asked, or is a friend now: he leaves the page, and with the last one that was found the
    // search ends.
    void RemoveAsked(const std::string& playerId);
};

class UIPopupFriendNoticeView : public UIPopupViewBase<UIPopupFriendNoticeViewModel> {
    VELMOR_CLASS(UIPopupFriendNoticeView);

    // A toggle reports going off as well as going on. The off report is dropped, so the tab that
    // is being left can't ask for its own page again.
    void OnTabRequestActive(bool isOn) { isOn ? ShowPage(UIPopupFriendNoticeViewModel::Requests) : void(); }
    void OnTabAddActive(bool isOn) { isOn ? ShowPage(UIPopupFriendNoticeViewModel::Add) : void(); }
    void OnBlacklistActive(bool isOn) { isOn ? ShowPage(UIPopupFriendNoticeViewModel::Blocked) : void(); }

    void OnAgreeAllClick();
    void OnIgnoreAllClick();
    void OnRefreshClick();
    void OnSearchClick();
    void OnRemoveInputText();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    using Row = UIPopupFriendNoticeViewModel::Row;

    void OnTabChange(int tab);
    void ShowPage(int page);

    void RefreshRequestionList();
    void OnAgreeCmd(const UIFriendItemViewModel& row);
    // Refusing and agreeing share Answer, which is static: it gets the id and the decision and no
    // popup.
    void OnRefuseCmd(const UIFriendItemViewModel& row) { Answer(row.FriendId(), false); }
    static void Answer(const std::string& playerId, bool isAgreed);

    void RecommendedFriendBind();
    void NetRecommendedFriends();
    void LoadRecommendedFriends();
    void LeaveSearch();
    Row MakeCandidate(const Protocol::PlayerSummaryInfoProto& who);
    void OnAddCmd(const UIFriendItemViewModel& row);

    void GetBlackPlayerList();
    void OnRemoveCmd(const UIFriendItemViewModel& row);

    Link<SceneObject> objRequestion, objAddFriend, objBlacklist;
    std::vector<Link<platform::Toggle>> toggles;
    Link<UIFriendItemList> requestionList, recommendedList, blacklist;
    Link<platform::Label> textFriendNumber, textRequestion, textFriendNumber2, textBlackNumber;
    Link<platform::Button> btnAgreeAll, btnIgnoreAll;
    Link<SceneObject> btnRefresh, btnRemoveInputText, objNotFind;
    Link<platform::TextInput> inputName;
    Link<UIUpdateTimerUTC> refreshTimer;
    std::string lastSearchName;
    // None of the Page values, which run from 0 to 2, so at first no page counts as the shown one.
    int m_page = -1;
};

}  // namespace VelmorGames
