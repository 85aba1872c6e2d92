#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/core/UIMessageBoxController.h"
#include "ui/core/UIScreenViewModel.h"

// What the reward queue and the card widgets open without knowing the features that build it: those add
// controllers and views.
namespace platform {
class Sprite;
}

namespace VelmorGames {

namespace Protocol {
struct PlayerSummaryInfoProto;
}
class Card;

class UIPlayerLevelUpViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIPlayerLevelUpViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    int oldLevel = 0, newLevel = 0;
    std::function<void()> CloseAction;  // once the screen has closed
};

class UIGetNewHeroViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIGetNewHeroViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    std::vector<std::shared_ptr<Card>> CardList;  // still to be presented
    int curNewCardIndex = 0;
    std::function<void()> CloseAction;  // once the screen has closed
};

class UICardShowViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UICardShowViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    std::shared_ptr<VelmorGames::Card> Card;
    std::shared_ptr<Protocol::PlayerSummaryInfoProto> Ower;  // null for the player's own card
};

// The player's team has reached a new level.
class UIPopupLevelupViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupLevelupViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupLevelupView";
    int OldLevel = 0, NewLevel = 0;
};

class UIPopupVipLevelupViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupVipLevelupViewModel);
    int OldLevel = 0, NewLevel = 0;
};

// The activity pages of the board popup. The numbers are those of the activity tables.
enum class UIActivityTypeEnum {
    FirstCharge = 1002,
    LoginCheckIn = 1003,
    ValuePackage = 1004,
    CumulativeRecharge = 1020,
    ShareHero = 1030,
    RecruitTraining = 2000,
    ShareHeroCapture = 2001,
};

// What the content of the popup "UIPopupActivityBoard" is told; its view model has this as a second base.
struct ActivityBoardRequest {
    virtual ~ActivityBoardRequest() = default;

    Property<UIActivityTypeEnum> ActionTypeProperty;  // which page
    int64_t EndTime = 0;                              // of the event or package, Unix milliseconds
    // --- What is shared
    std::string SharePlatform;
    int ShareHeroId = 0;
    std::shared_ptr<platform::Sprite> ShareHeroImage;  // null when it hasn't been loaded yet
};
// Whether that popup is there yet.
bool HasActivityBoard();
// Opens it at the page that `fill` names. False, with `answer` never called, when it isn't there.
bool OpenActivityBoard(const std::function<void(ActivityBoardRequest&)>& fill,
                       std::function<void(DialogResult)> answer = nullptr);

}  // namespace VelmorGames
