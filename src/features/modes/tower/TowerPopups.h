/*
 * Declares the tower's popups and the player rows they list. Each popup is a pair: a view model
 * that carries the data or the id to ask with, and a view that binds it. Row view models build on
 * PlayerRowViewModel and add what one list needs, such as the floor or the combat value. A popup's
 * view model has to be filled before the view binds it; the details popup hands back OK as the
 * wish to fight.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "protocol/battle.h"
#include "protocol/modes.h"
#include "protocol/records.h"
#include "session/model/PlayerSummaryInfo.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/PlayerRow.h"

namespace platform {
class Label;
class LocalImage;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

class RewardRow;

// === Rows about players

// A friend, and the floor where they stand.
class UITowerFriendItemViewModel : public PlayerRowViewModel {
    VELMOR_CLASS(UITowerFriendItemViewModel);
    explicit UITowerFriendItemViewModel(const Protocol::PlayerSummaryInfoProto& player)
        : PlayerRowViewModel({.Info = player}) {}
    // A template id, to be compared with a floor's ID, not its number in the climb.
    int TowerDuplicateId() const { return Player().TowerDuplicateId; }
};

// Who has won on a floor, as they were then.
class UITowerRecordItemViewModel : public PlayerRowViewModel {
    VELMOR_CLASS(UITowerRecordItemViewModel);
    explicit UITowerRecordItemViewModel(const Protocol::CapturePlayerSuccessProto& record);

    // Kept beside the player's summary, which has a level of its own: these two come from the
    // record of the win.
    int Level = 0;
    int CombatValue = 0;
};

// A place among the climbers.
class UITowerListRankItemViewModel : public PlayerRowViewModel {
    VELMOR_CLASS(UITowerListRankItemViewModel);
    // The members have their default values before this body runs, which UpdateInfo relies on: it
    // reads IsMe before writing it.
    UITowerListRankItemViewModel(const Protocol::RankingItemProto& record, int myRank) {
        UpdateInfo(record, myRank);
    }
    void UpdateInfo(const Protocol::RankingItemProto& record, int myRank);

    int Rank = 0;  // 0 for who has none
    // The Order of the floor's template, or 0 if the record's id matches none.
    int Floor = 0;
    std::string CompletedOn;  // "" when nobody knows
    // Set by a matching rank and not taken back by later updates.
    bool IsMe = false;
};

class UITowerFriendItemView : public PlayerRow<UITowerFriendItemViewModel> {
    VELMOR_CLASS(UITowerFriendItemView);
};

class UITowerRecordItemView : public PlayerRow<UITowerRecordItemViewModel> {
    VELMOR_CLASS(UITowerRecordItemView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textScore;
};

class UITowerListRankItemView : public RankRow<UITowerListRankItemViewModel> {
    VELMOR_CLASS(UITowerListRankItemView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> labelFloor, textFloor, textComplete;
};

// === What a floor brings, and the way into its fight

class UIPopupTowerLevelDetailsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupTowerLevelDetailsViewModel);
    // Not owned; it has to point to a template before the view binds, for Bind reads through it
    // unchecked.
    const Template::DuplicateTemplateX* DuplicateTemplate = nullptr;
};

class UIPopupTowerLevelDetailsView : public UIPopupViewBase<UIPopupTowerLevelDetailsViewModel> {
    VELMOR_CLASS(UIPopupTowerLevelDetailsView);
    // Starts no fight by itself: the floor's row waits for OK and then passes the floor's id on.
    void OnFightClick() { SetResult(DialogResult::OK); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textName, textRecLevel;
    Link<platform::LocalImage> qualityLocalImage;
    Link<RewardRow> rewards;
};

// === Rankings

class UIPopupTowerRankListViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupTowerRankListViewModel);

    // Builds the own row and appends the others; call it once, before the popup is bound.
    void Fill(const Protocol::S2CTowerDulicateRankingsAck& reply);

    // In the order of the reply.
    std::vector<std::shared_ptr<UITowerListRankItemViewModel>> ListCollection;
    std::shared_ptr<UITowerListRankItemViewModel>
        PlayerInfo;  // the player's own row, which may be in the list too
};

class UIPopupTowerRankListView : public UIPopupViewBase<UIPopupTowerRankListViewModel> {
    VELMOR_CLASS(UIPopupTowerRankListView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> objEmpty, objMyInfo, objRoot;
    Link<UITowerListRankItemView> objPlayerItem;
    // The lists share one row template but have parents of their own: objRoot for the ranking,
    // objMyInfo for the player.
    RowList<UITowerListRankItemView> m_rows, m_own;
};

// === Who has won on a floor

class UIPopupTowerRecordViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupTowerRecordViewModel);
    // The floor's template id, sent with the request for its winners.
    int DuplicateId = 0;
};

class UIPopupTowerRecordView : public UIPopupViewBase<UIPopupTowerRecordViewModel> {
    VELMOR_CLASS(UIPopupTowerRecordView);
    void Describe(Description& d) override;

protected:
    void Bind() override;
    // The request goes out from here, not from Bind.
    void DoArrange() override;

private:
    void ShowList(const Protocol::S2CDuplicateCaptureSuccessAck& reply);

    Link<SceneObject> objEmpty, objRoot, objFirst, objMyRoot;  // who was first stands apart
    Link<UITowerRecordItemView> objPlayerItem;
    RowList<UITowerRecordItemView> m_rows, m_first;
};

// === Friends on a floor

class UIPopupTowerFriendsProgressViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupTowerFriendsProgressViewModel);
    // Shares its rows with the floor's view model, which holds the same pointers.
    std::vector<std::shared_ptr<UITowerFriendItemViewModel>> FriendCollection;
};

class UIPopupTowerFriendsProgressView : public UIPopupViewBase<UIPopupTowerFriendsProgressViewModel> {
    VELMOR_CLASS(UIPopupTowerFriendsProgressView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> objEmpty, objRoot;
    Link<UITowerFriendItemView> objPlayerItem;
    RowList<UITowerFriendItemView> m_rows;
};

}  // namespace VelmorGames
