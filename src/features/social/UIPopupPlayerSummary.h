#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "features/social/UIPlayerLineupItem.h"
#include "platform/input/Pointer.h"
#include "session/model/PlayerSummaryInfo.h"
#include "ui/core/UIPopupView.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace platform {
class Button;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class UICardIconComponent;

// --- Another player's card: who that is, a lineup, and what can be done together

class UIPopupPlayerSummaryViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupPlayerSummaryViewModel);

    Codec::Optional<Protocol::PlayerSummaryInfoProto> Player;
    bool IsRobot = false;
    bool IsMe = false;
    bool IsPVP = false;  // with the lineup that defends in the arena
    // What the opener knows of that lineup; the first one that isn't empty counts.
    std::vector<std::shared_ptr<Card>> PvpEnemyDefendCards;
    std::vector<Protocol::SimpleHeroInfoProto> DefendFormation;

    std::string Name() const;
    std::string Duplicate() const;  // the last stage
    std::string PlayerId() const { return Player ? std::string(Player->PlayerId) : ""; }
    // Nothing can be done together with a robot, or with oneself.
    bool CanMeet() const;
    // Whose heroes these are, for a screen that shows one of them; null when they are one's own.
    std::shared_ptr<Protocol::PlayerSummaryInfoProto> Owner() const;
};
// The same without anything to be done: an opponent, before the fight.
class UIPopupPlayerSummaryLiteViewModel : public UIPopupPlayerSummaryViewModel {
    VELMOR_CLASS(UIPopupPlayerSummaryLiteViewModel);
};

class UIPopupPlayerSummaryView : public UIPopupViewBase<UIPopupPlayerSummaryViewModel> {
    VELMOR_CLASS(UIPopupPlayerSummaryView);

    void OnAddFriendClick();
    void OnDeleteClick();
    void OnChatClick();
    void OnSettingClick();
    void OnItemClick(const UIPlayerLineupItemViewModel& item);
    void OnIconClick(const UICardIconComponent& icon);

    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowPlayer();
    void ShowLineup();
    void QueryPlayerSummaryInfo();
    void SetFormation(const std::vector<Protocol::SimpleHeroInfoProto>& heroes);
    void CreateLineupItem(const std::shared_ptr<Card>& card);

    Link<platform::Label> textTitle, textName, textLevel, textForce, textDuplicate, textAccount, textServer,
        textSignature;
    Link<UIPlayerAvatarComponent> avatarComponent;
    Link<platform::Image> gender;
    std::vector<std::string> genders;  // icons
    Link<platform::Button> btnAddFriend;
    Link<platform::Label> btnAddFriendText;
    Link<SceneObject> btnDeleteFriend, btnChat, btnSetting;
    // The shown lineup, and the one that defends.
    Link<SceneObject> objSv3, objLineupRoot, objLineupItem;
    Link<SceneObject> objSv4, objLineup4Root, objLineupItemLite;
};

// On a row about a player, whose view model is an IPlayerSummaryInfoViewModel: a tap tells more, unless it is
// one's own.
class UIPlayerSummaryInfoComponent : public ViewComponent, public IPointerClick {
    VELMOR_CLASS(UIPlayerSummaryInfoComponent);
    void OnPointerClick(const PointerEvent& event) override;
};

// --- What can be done about a player whom one doesn't want to hear from

class UIPopupPlayerSettingViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupPlayerSettingViewModel);
    Codec::Optional<Protocol::PlayerSummaryInfoProto> Player;
};

class UIPopupPlayerSettingView : public UIPopupViewBase<UIPopupPlayerSettingViewModel> {
    VELMOR_CLASS(UIPopupPlayerSettingView);

    void OnBlackListClick();
    void OnReportClick() {}  // nobody takes reports yet
    void OnOKClick() { SetResult(DialogResult::OK); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Button> btnBlackList;
    bool isSuccessed = false;  // blocked from here
};

}  // namespace VelmorGames
