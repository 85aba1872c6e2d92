/*
 * Declares the arena hub: a ranking list, the player's own row and the time the season ends.
 * UIPVPViewModel holds this state, with one Show overload for the info reply and one for the world
 * ranking reply. UIPVPController attaches to the model through Wire and SetData, and its request
 * helpers are handed the model they work for. UIPVPView draws from that model and uses one row
 * class for the player and for the others.
 */
#pragma once

#include <memory>
#include <string>

#include "platform/rx/Collection.h"
#include "protocol/arena.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/UIPoolComponent.h"
#include "ui/widgets/PlayerRow.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace platform {
class Button;
class Image;
}  // namespace platform

namespace VelmorGames {

class UIPVPPlayerInfoItemViewModel : public PlayerRowViewModel {
    VELMOR_CLASS(UIPVPPlayerInfoItemViewModel);
    enum class PlayerRankingEnum {
        List,
        ListActive,
        Fixed
    };  // others, oneself among them, and oneself above all

    explicit UIPVPPlayerInfoItemViewModel(const Protocol::PvpPlayerInfoProto& player);
    // One's own record.
    UIPVPPlayerInfoItemViewModel(Protocol::PlayerSummaryInfoProto me,
                                 const Protocol::PvpPlayerRankProto& rank);

    PlayerRankingEnum Type = PlayerRankingEnum::List;
    int Rank = 0;  // none below 1
    int Score = 0;
};

// The hub of the arena: the player's rank and everybody else's, until the season ends.
class UIPVPViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIPVPViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Row = std::shared_ptr<UIPVPPlayerInfoItemViewModel>;

    Collection<Row> PlayerCollection;
    // Test it before use: the view can be bound while no reply has come.
    Property<Row> PlayerInfoProperty;  // null before the first reply
    Property<int64_t> SeasonEndTimeProperty;
    Command<> RefreshCmd;
    // A plain int beside the observable properties, so writing it notifies no subscriber by
    // itself.
    int NormalChallengeCount = 0;  // fought today

    void Show(const Protocol::S2CPvpInfoAck& reply);
    void Show(const Protocol::S2CPvpWroldRankingAck& reply);
};

class UIPVPController : public UIScreenControllerOf<UIPVPViewModel> {
    VELMOR_CLASS(UIPVPController);
    // m_help belongs to a base class, so it is assigned in the body; an initializer list can't
    // name it.
    UIPVPController() { m_help = {101000211, 101000212}; }
    void Wire(UIPVPViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

private:
    // Static, so these have no controller instance to lean on and need the model passed in.
    static void GetInfo(UIPVPViewModel& model);
    static void GetWorldRanking(UIPVPViewModel& model);
    static void GetDefendFormation(UIPVPViewModel& model);
};

class UIPVPPlayerInfoItemView : public RankRow<UIPVPPlayerInfoItemViewModel> {
    VELMOR_CLASS(UIPVPPlayerInfoItemView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<Label> textScore;
};

class UIPVPView : public UIScreenView<UIPVPViewModel> {
    VELMOR_CLASS(UIPVPView);

    void OnLineupClick();
    void OnChallengeClick();
    void OnRecordClick();
    void OnRewardsClick();
    void OnPositionBattleClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void PreloadCharacters();
    void SetCountDown(int64_t endTime);
    void ChangeButtonState(bool isActive);

    Link<SceneObject> objMyInfo, objRoot;
    Link<UIPVPPlayerInfoItemView> objPlayerItem;
    Link<UIUpdateTimerUTC> timerSeasonCountdown;
    Link<SceneObject> objCountdown, textSeasonEnd;
    Link<platform::Button> btnFight;
    Link<UIPoolComponent> preloadPoolComponent;
    // Both lists build the same row view, so a change to UIPVPPlayerInfoItemView reaches the
    // player's own row too.
    RowList<UIPVPPlayerInfoItemView> m_myself, m_players;
};

}  // namespace VelmorGames
