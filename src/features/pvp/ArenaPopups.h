/*
 * Declares the arena's popups for past battles and for rank rewards, each as a view model with the
 * data and a view that draws it. The record popup fills its own model from a server reply and
 * clones one row per battle. The rewards popup expects its opener to set Rank and SeasonEnd
 * beforehand, since Bind reads both and works out the rewards from them.
 */
#pragma once

#include <memory>
#include <vector>

#include "platform/rx/Collection.h"
#include "protocol/arena.h"
#include "session/model/Goods.h"
#include "session/requests/BattleRequests.h"
#include "tables/modes.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/PlayerRow.h"
#include "ui/widgets/RewardRow.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

// --- The last battles in the arena, some of which can be watched

class UIArenaRecordItemViewModel : public PlayerRowViewModel {
    VELMOR_CLASS(UIArenaRecordItemViewModel);
    explicit UIArenaRecordItemViewModel(const Protocol::S2CPvpBattleListAck::BattleItem& battle);
    std::string Score() const;  // in its colour

    // Signed: below zero when the battle cost points.
    int AddScore = 0;
    // True when the player was the challenger; it chooses which of the two marks, objChallenge or
    // objDefend, the row shows.
    bool IsAttack = false;
    bool IsWin = false;
    std::string ReportToken;  // empty when nothing was recorded
};

class UIPopupArenaRecordViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupArenaRecordViewModel);
    Collection<std::shared_ptr<UIArenaRecordItemViewModel>> PlayerCollection;
    // Sent with the request for the battles, so it has to be set before the popup is arranged.
    Network::PvpType ArenaType = Network::PvpType::Normal;
    // Replaces the rows of an earlier reply and skips battles that name no player.
    void Show(const Protocol::S2CPvpBattleListAck& reply);
};

class UIArenaRecordItemView : public PlayerRow<UIArenaRecordItemViewModel> {
    VELMOR_CLASS(UIArenaRecordItemView);
    // Set by the popup for each row it fills; a click does nothing while it is empty.
    std::function<void(const std::string& token)> OnReplay;
    void OnReplayClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<Label> textScore;
    Link<SceneObject> btnReplay, objChallenge, objDefend;
};

class UIPopupArenaRecordView : public UIPopupViewBase<UIPopupArenaRecordViewModel> {
    VELMOR_CLASS(UIPopupArenaRecordView);
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void ShowList();
    void GetBattleReport(const std::string& battleToken);

    Link<SceneObject> objEmpty, objRoot;
    // The template from which items makes its rows under objRoot.
    Link<UIArenaRecordItemView> objItem;
    RowList<UIArenaRecordItemView> items;
};

// --- What the player's rank brings

class UIPopupArenaRewardsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupArenaRewardsViewModel);
    // Together with Rank it picks the record in the reward table.
    Network::PvpType ArenaType = Network::PvpType::Normal;
    int Rank = 0;  // none below 1
    int64_t SeasonEnd = 0;

    const Template::PvpRankRewardTemplate* Template() const;  // null for a rank that brings nothing
    // Empty when the table has no record for the rank, as well as when the record lists nothing.
    std::vector<Goods> DailyRewards() const;
    std::vector<Goods> SeasonRewards() const;
    // When the next day's rewards come, in server time.
    static int64_t SettlementTime();
};

class UIPopupArenaRewardsView : public UIPopupViewBase<UIPopupArenaRewardsViewModel> {
    VELMOR_CLASS(UIPopupArenaRewardsView);
    void OnConfirmClick() { SetResult(DialogResult::Close); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    // Run by Bind and again after each end of the timer; it works out the target time anew on
    // every call.
    void SetCountDown();

    Link<UIUpdateTimerUTC> timerSettement;
    Link<Label> textRank;
    Link<SceneObject> textEmptyDaily, textEmptySeason;
    Link<RewardRow> objDailyRewardRoot, objSeasonRewardRoot;
};

}  // namespace VelmorGames
