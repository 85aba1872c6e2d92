/*
 * Declares the profile screen: a model with the opening tab, the shown gender and two commands, a
 * controller that turns those commands into requests, and a view that displays the player and
 * handles the taps. Whoever opens the screen sets PageType beforehand, as the view reads it while
 * binding. Apart from the gender, the player's data isn't kept here but read from Me.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "features/social/ProfilePopups.h"
#include "features/social/UIPlayerLineupItem.h"
#include "framework/services/DebugLogger.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace platform {
class ProgressBar;
class Slider;
}  // namespace platform

namespace VelmorGames {

// The player's own card, as others see it, and what he hears and sees.
class UIProfileViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIProfileViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    enum class TypeEnum { details, setting };
    TypeEnum PageType = TypeEnum::details;  // where it opens

    // The gender on display. Wire fills it from Me, and setting it with notice makes the bound
    // view refresh.
    Property<Protocol::GenderEnum> GenderProperty;
    // For whoever has these two chosen without a popup.
    int HeadHeroId = 0;
    // The gender to ask for, not the one shown: GenderProperty follows once the server has
    // answered.
    Protocol::GenderEnum Gender{};
    // They carry no argument. The controller reads HeadHeroId or Gender when the command runs, so
    // the field must be set first.
    Command<> ChangeHeadCmd, ChangeGenderCmd;
};

class UIProfileController : public UIScreenControllerOf<UIProfileViewModel> {
    VELMOR_CLASS(UIProfileController);
    UIProfileController() { m_isFullScreen = false; }
    // Both requests leave the screen as it is until the answer arrives, and do nothing to it if it
    // has closed by then.
    void OnChangeGender(const UIProfileViewModel& model);
    void OnChangeHead(const UIProfileViewModel& model);
    void Wire(UIProfileViewModel& model) override;
};

class UIProfileView : public UIScreenView<UIProfileViewModel> {
    VELMOR_CLASS(UIProfileView);

    // --- Tabs and settings
    void OnTabDetailsActive(bool isOn);
    // Toggles report going off too; the tab and quality handlers ignore that.
    void OnTabSettingActive(bool isOn);
    void OnToggleImageQualityLow(bool isOn);
    void OnToggleImageQualityMiddle(bool isOn);
    void OnToggleImageQualityHigh(bool isOn);
    // Nobody sends such notices yet, and there are no terms to be read.
    void OnToggleRewardsNotice(bool /*isOn*/) {}
    void OnToggleChatNotice(bool /*isOn*/) {}
    void OnToggleArenaNotice(bool /*isOn*/) {}
    void OnTermsClick() {}
    void OnCreditsClick();

    // --- Popups
    void OnEditFormationClick();
    void OnBaseInfoEdit();
    void OnMottoEdit();
    void OnClickEditHead();
    void OnLanguageClick();
    void OnClarityClick();
    void OnCouponCodeClick();
    void OnServersClick();
    void OnAccountClick();
    void OnAccountNewClick();
    void OnAccountSwitchClick();

    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    // Switches the two pages but not the toggles above them, which Bind sets itself.
    void ShowTab(UIProfileViewModel::TypeEnum tab);
    // Must be called whenever the formation changes, as Refresh leaves the lineup alone.
    void InitLineup();
    // Subscribes to the sliders until the view's bindings end, so a second call within one binding
    // would store each change twice.
    void BindSettings();
    void OpenTextEditConfirmView(UIPopupProfileInfoEditViewModel::EditType type);
    void OpenSetting(UIPopupProfileSettingViewModel::EditType type);
    // The last question before the login view opens; players without a linked account see a
    // warning first.
    void PopupAccountSiwtch();

    DebugLogger m_logger{"UIProfileView"};
    std::vector<std::string> genders;  // icons
    Link<platform::Image> imgGender;
    Link<UIPlayerAvatarComponent> avatarComponent;
    Link<platform::Label> txtName, txtCombatForces, txtSignature, txtAccount, txtTeamLevel,
        txtCurrentDuplicate, txtVIPLevel, txtServerName;
    Link<platform::ProgressBar> sliderExp;
    Link<platform::Toggle> tabToggleDetails, tabToggleSetting;
    Link<SceneObject> objViewDetails, objViewSetting, objCardRoot, btnCode;
    Link<UIPlayerLineupItemView> objCardItem;
    RowList<UIPlayerLineupItemView> m_lineup;
    // Their order is free, since BindSettings goes by the names of their objects.
    std::vector<Link<platform::Slider>> sliders;
    Link<platform::Toggle> tglImageQualityLow, tglImageQualityMiddle, tglImageQualityHigh;
};

}  // namespace VelmorGames
