/*
 * Declares the profile's popups as pairs of a view model and a view. The model carries what was
 * asked for (Type) and what was chosen; the view owns the links to the scene and the rows, and
 * sends the requests. Type has to be set before the view is bound, because Bind uses it to decide
 * what to show first. Results travel back through the model and through SetResult, with OK or
 * Cancel.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "platform/ui/Toggle.h"
#include "protocol/records.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace platform {
// Declarations are enough here, since these classes are just named in links; the code that calls
// them includes their headers.
class Image;
class Label;
class LocalLabel;
class ScrollView;
class TextInput;
}  // namespace platform

namespace VelmorGames {

// --- Whose head stands for the player

class UIPopupProfileHeadEditViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupProfileHeadEditViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupProfileHeadEditConfirm";
    enum class EditType { Avatar, AvatarFrame };
    // Anything below 1 means that no head has been chosen, and confirming then only shows a
    // prompt.
    int HeadHeroId = 0;  // chosen here
    EditType Type = EditType::Avatar;
};

class UIProfileAvatarItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIProfileAvatarItemViewModel);
    // Takes a reference, so the pointer starts out non-null and Id can follow it without a check.
    explicit UIProfileAvatarItemViewModel(const Template::HeroTemplateX& hero) : HeroTemplateX(&hero) {}
    int Id() const { return HeroTemplateX->Id; }

    // Not owned: the template has to outlive this model. GetHeadIcons points it at templates held
    // by the configuration.
    const Template::HeroTemplateX* HeroTemplateX;
    // Filled in by GetHeadIcons before the rows exist. It decides the sorting, the lock and
    // whether a tap is accepted.
    bool IsAlreadyObtained = false;
    Property<bool> IsSelectedProperty;
};
// All heroes whose heads there are, those that the player has had first.
std::vector<std::shared_ptr<UIProfileAvatarItemViewModel>> GetHeadIcons();

class UIProfileAvatarItemView : public SampleView<UIProfileAvatarItemViewModel> {
    VELMOR_CLASS(UIProfileAvatarItemView);
    // Set by the popup that owns the row; it passes the hero's id, not the model.
    std::function<void(int heroId)> OnItemClicked;
    void OnClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Image> imgAvatar, imgQuality;
    Link<SceneObject> objLock, objSelected, objHotPoint;
};

class UIPopupProfileHeadEditView : public UIPopupViewBase<UIPopupProfileHeadEditViewModel> {
    VELMOR_CLASS(UIPopupProfileHeadEditView);
    void OnConfirmClick();
    void OnCancelClick() { SetResult(DialogResult::Cancel); }
    void OnToggleAvatar(bool isOn);
    void OnToggleAvatarFrame(bool isOn);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetCurrentHeadIcon(int id);
    void OnAvatarItemClicked(int heroId);

    Link<SceneObject> objViewAvatar, objViewAvatarFrame, objFrameRoot, objHeadRoot, imgDefaultAvatar;
    Link<platform::Image> imgAvatar, imgQuality;
    Link<platform::Label> textAvatarName;
    Link<UIProfileAvatarItemView> objHeadItem;
    Link<platform::ScrollView> srHeadContent;
    // Shared with the rows in m_heads, so marking a head here updates its row without filling the
    // list again.
    std::vector<std::shared_ptr<UIProfileAvatarItemViewModel>> avatarItems;
    RowList<UIProfileAvatarItemView> m_heads;
};

// --- Name, motto, gender

class UIPopupProfileInfoEditViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupProfileInfoEditViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupProfileInfoEditConfirm";
    enum class EditType { Gender, Name, Signature };
    // Picks the first tab, then follows the player: ShowTab rewrites it, and the confirm button
    // acts on its latest value.
    EditType Type = EditType::Gender;
    // A placeholder until the gender tab opens and copies the player's own value in.
    Protocol::GenderEnum Gender{};
    // What the server has accepted.
    Property<std::string> NewRoleNameProperty, SignatureProperty;
};

// As much of it as fits into so many bytes, in whole characters.
std::string CutToBytes(std::string text, int bytes);

class UIPopupProfileInfoEditView : public UIPopupViewBase<UIPopupProfileInfoEditViewModel> {
    VELMOR_CLASS(UIPopupProfileInfoEditView);
    using EditType = UIPopupProfileInfoEditViewModel::EditType;

    // Of two toggles that change together, just the one going on acts, so it doesn't matter which
    // of them reports first.
    void OnToggleGender(bool isOn) { isOn ? ShowTab(EditType::Gender) : void(); }
    void OnToggleName(bool isOn) { isOn ? ShowTab(EditType::Name) : void(); }
    void OnToggleSignature(bool isOn) { isOn ? ShowTab(EditType::Signature) : void(); }
    void OnToggleGenderSet(int gender);
    void OnConfirmClick();
    void OnCancelClick() { SetResult(DialogResult::Cancel); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowTab(EditType type);
    // Checks and, where needed, asks about the price; ChangeRoleName does the sending and relies
    // on these checks having been made.
    void ConfirmName();
    void ChangeRoleName();
    void SetSignature();
    void OnChangeGender();
    void OnReconnected();

    Link<SceneObject> objViewGender, objViewName, objViewSignature;
    Link<platform::TextInput> inputName, inputSignature;
    Link<platform::Label> textNeed2Spend;
    Link<platform::LocalLabel> localTextConfirm;
    Link<platform::Toggle> tglName, tglSignature, tglGender;
    Link<platform::Toggle> tglMale, tglFemale, tglInvisible;
    // Raised by a name or signature request and lowered whenever ShowTab fills the fields again.
    bool m_isAsked = false;  // for this text
};

// --- Language, picture, gift codes

class UIPopupProfileSettingViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupProfileSettingViewModel);
    enum class EditType { Language, Clarity, Exchange };
    EditType Type = EditType::Language;
    // Written as language toggles go on, whether or not the player confirms, so it counts only
    // together with an OK result.
    std::string CurrentLanguageName;  // chosen here
};

class UIPopupProfileSettingView : public UIPopupViewBase<UIPopupProfileSettingViewModel> {
    VELMOR_CLASS(UIPopupProfileSettingView);
    void OnToggleClarityNormal(bool /*isOn*/) {}  // the picture's quality stands on the profile
    void OnToggleClarityHighDefinition(bool /*isOn*/) {}
    void OnConfirmClick();
    void OnCancelClick() { SetResult(DialogResult::Cancel); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SwitchLanguageMode();
    // Reached from the confirm button as well as from the Entered event of the code field.
    void CouponExchange();

    Link<platform::Label> textTitle;
    Link<SceneObject> objViewLanguage, objViewClarity, objViewCode, objLanguageRoot, objClarityRoot;
    Link<platform::Toggle> objItemToggle;
    Link<platform::TextInput> inputCouponCode;
    RowList<platform::Toggle> m_languages;
};

}  // namespace VelmorGames
