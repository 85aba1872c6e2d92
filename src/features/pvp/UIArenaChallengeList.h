#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/rx/Collection.h"
#include "protocol/arena.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/UIPopupView.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/PlayerRow.h"

namespace VelmorGames {

class Player;

// What a challenge in the arena costs.
namespace ArenaTickets {
int Price();  // in tickets
int64_t Owned();
// Challenges of today that cost nothing, once `made` were made.
int FreeLeft(int vipLevel, int made);
inline bool IsEnough() {
    return Owned() >= Price();
}
}  // namespace ArenaTickets

// A rival whom the server offers.
class UIArenaChallengeItemViewModel : public PlayerRowViewModel {
    VELMOR_CLASS(UIArenaChallengeItemViewModel);
    explicit UIArenaChallengeItemViewModel(const Protocol::S2CPvpGetRivalsAck::RivalInfoProto& rival);

    std::shared_ptr<VelmorGames::Player> Rival;
    bool IsFreeChallenge = false;
    // How far this player has got on the main road; may be empty.
    std::string Duplicate() const;
    bool CanChallenge() const { return IsFreeChallenge || ArenaTickets::IsEnough(); }
};

// The rivals on offer, for whatever shows them.
class ArenaRivalsViewModel : public ViewModel {
    VELMOR_CLASS(ArenaRivalsViewModel);

    Collection<std::shared_ptr<UIArenaChallengeItemViewModel>> PlayerCollection;
    Command<> ReloadCmd;  // there are new rivals, or tickets
    Network::PvpType ArenaType = Network::PvpType::Normal;
    int NormalChallengeCount = 0;  // made today
    int RefreshCost = 0;           // of the next refresh, in crystals

    // Asks for them, and again each day, when challenges are free once more.
    void Open();
    // A refresh may cost something: it is asked for by the button alone.
    void GetChallengeList(bool isRefresh);
    void BuyChallengeTicket(int num);
    void Show(const Protocol::S2CPvpGetRivalsAck& reply);

private:
    bool m_isOpen = false;
    std::weak_ptr<ArenaRivalsViewModel> Weak() {
        return std::static_pointer_cast<ArenaRivalsViewModel>(shared_from_this());
    }
};

class UIArenaChallengeItemView : public PlayerRow<UIArenaChallengeItemViewModel> {
    VELMOR_CLASS(UIArenaChallengeItemView);
    std::function<void()> OnItemClicked;  // the lineup is open
    void SetCost();
    void OnChallengeClick();
    void OpenMissionView();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<Label> textDuplicate, textScore, textCost;
    Link<SceneObject> objFree, objCost;
};

class ArenaRivalsView : public SampleView<ArenaRivalsViewModel> {
    VELMOR_CLASS(ArenaRivalsView);
    std::function<void()> OnChallengeItemClick;  // a challenge has opened the lineup

    void OnRefreshClick() { Model()->GetChallengeList(true); }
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

// --- As a screen

class UIArenaChallengeListViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIArenaChallengeListViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    const std::shared_ptr<ArenaRivalsViewModel> Rivals = std::make_shared<ArenaRivalsViewModel>();
};

class UIArenaChallengeListController : public UIScreenControllerOf<UIArenaChallengeListViewModel> {
    VELMOR_CLASS(UIArenaChallengeListController);
    UIArenaChallengeListController() { m_isFullScreen = false; }
};

class UIArenaChallengeListView : public UIScreenView<UIArenaChallengeListViewModel> {
    VELMOR_CLASS(UIArenaChallengeListView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<ArenaRivalsView> rivals;
};

// --- As a popup, which makes room for the lineup

class UIPopupArenaChallengeViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupArenaChallengeViewModel);
    const std::shared_ptr<ArenaRivalsViewModel> Rivals = std::make_shared<ArenaRivalsViewModel>();
};

class UIPopupArenaChallengeView : public UIPopupViewBase<UIPopupArenaChallengeViewModel> {
    VELMOR_CLASS(UIPopupArenaChallengeView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<ArenaRivalsView> rivals;
};

}  // namespace VelmorGames
