#pragma once

#include <memory>
#include <vector>

#include "features/pvp/ArenaPlayers.h"
#include "platform/rx/Collection.h"
#include "protocol/arena.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Button;
}

namespace VelmorGames {

class Player;

// What a challenge in the arena costs.
namespace ArenaTickets {
int Price();  // in tickets
int64_t Owned();
// Challenges of today that cost nothing, once `made` were made.
int FreeLeft(int vipLevel, int made);
inline bool IsEnough() { return Owned() >= Price(); }
}  // namespace ArenaTickets

// A rival whom the server offers.
class UIArenaChallengeItemViewModel : public ArenaPlayerViewModel {
    VELMOR_CLASS(UIArenaChallengeItemViewModel);
    explicit UIArenaChallengeItemViewModel(const Protocol::S2CPvpGetRivalsAck::RivalInfoProto& rival);

    std::shared_ptr<VelmorGames::Player> Rival;
    bool IsFreeChallenge = false;
    // How far this player has got on the main road; may be empty.
    std::string Duplicate() const;
    bool CanChallenge() const { return IsFreeChallenge || ArenaTickets::IsEnough(); }
};

class UIArenaChallengeListViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIArenaChallengeListViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Collection<std::shared_ptr<UIArenaChallengeItemViewModel>> PlayerCollection;
    Command<> ReloadCmd;   // there are new rivals
    Command<> RefreshCmd;  // the player asks for others
    Network::PvpType ArenaType = Network::PvpType::Normal;
    int NormalChallengeCount = 0;  // made today
    int RefreshCost = 0;           // of the next refresh, in crystals

    void Show(const Protocol::S2CPvpGetRivalsAck& reply);
};

class UIArenaChallengeListController : public UIScreenControllerOf<UIArenaChallengeListViewModel> {
    VELMOR_CLASS(UIArenaChallengeListController);
    UIArenaChallengeListController() { m_isFullScreen = false; }
    void Wire(UIArenaChallengeListViewModel& model) override;
    void SetData(ViewModel* viewModel) override;
    void BuyChallengeTicket(int num);

private:
    void GetChallengeList(bool isRefresh);
};

class UIArenaChallengeItemView : public ArenaPlayerView<UIArenaChallengeItemViewModel> {
    VELMOR_CLASS(UIArenaChallengeItemView);
    void SetCost();
    void OnChallengeClick();
    void OpenMissionView();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<Label> textDuplicate, textForce, textScore, textCost;
    Link<SceneObject> objFree, objCost;
};

class UIArenaChallengeListView : public UIScreenView<UIArenaChallengeListViewModel> {
    VELMOR_CLASS(UIArenaChallengeListView);
    void OnRefreshClick() { Model()->RefreshCmd.Execute(); }
    void OnBuyTicketClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowList();

    Link<SceneObject> objEmpty, objRoot;
    Link<UIArenaChallengeItemView> objItem;
    Link<Label> textRefreshCost, textTickets;
    RowList<UIArenaChallengeItemView> items;
};

}  // namespace VelmorGames
