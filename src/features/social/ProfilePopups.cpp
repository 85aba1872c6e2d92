/*
 * Runs the profile's popups: choosing a head, editing name, signature or gender, and picking a
 * language or entering a gift code. Bind sets a popup up from its model's Type and from Me; taps
 * and toggles then change the model or the input fields. Confirming sends a request through Ask,
 * and the edits of the player's data close their popup with OK in the answer's callback. The name
 * popup also remembers that it has asked, so that it can close after a reconnect when the new text
 * is already in Me.
 */
#include "features/social/ProfilePopups.h"

#include <algorithm>
#include <cctype>

#include "base/Utf8.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalLabel.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextInput.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// The same number has another meaning in each of these tables: 2 is a name already used here, but
// an invalid signature in the next. A table therefore belongs with its own request.
constexpr ReplyTip BAD_NAME[] = {{2, "UI_PROFILE_MSG_INVALID_NAME_ALREADY_USED"},
                                 {3, "UI_PROFILE_MSG_INVALID_NAME"},
                                 {4, "UI_PROFILE_MSG_INVALID_NAME"},
                                 {6, "TEXT_CRYSTAL_LESS"}};
constexpr ReplyTip BAD_SIGNATURE[] = {{2, "UI_PROFILE_MSG_INVALID_SIGNATURE"}};
constexpr ReplyTip BAD_CODE[] = {{2, "UI_PROFILE_MSG_COUPON_CODE_NOT_EXIST"},
                                 {3, "UI_PROFILE_MSG_COUPON_CODE_CAN_NOT_APPLY"},
                                 {4, "UI_PROFILE_MSG_COUPON_CODE_GSS_ERROR"}};

const Template::GlobalConfigTemplate::RoleInfoLength_& Lengths() {
    // Static because the function hands out a reference: the fallback has to outlive the call when
    // there is no global config or no lengths in it.
    static const Template::GlobalConfigTemplate::RoleInfoLength_ NONE;
    const auto* const global = ConfigManager::Global();
    return global && global->RoleInfoLength ? *global->RoleInfoLength : NONE;
}

// Without a global config the price counts as 0. Refresh and ConfirmName both ask here, so the
// price shown and the price checked agree.
int RenameCost() {
    const auto* const global = ConfigManager::Global();
    return global ? global->ChangeNameCost : 0;
}

// Runs on the field's Changed event, so the limit holds while typing and the requests need no
// length check of their own.
void Limit(platform::TextInput& input, int bytes) {
    input.SetText(CutToBytes(input.Text(), bytes));
}

}  // namespace

// === Head

std::vector<std::shared_ptr<UIProfileAvatarItemViewModel>> GetHeadIcons() {
    std::vector<std::shared_ptr<UIProfileAvatarItemViewModel>> heads;
    for (const auto* const hero : ConfigManager::Instance().GetExposeHeroTemplates()) {
        // This reference points into the vector and dies with the next emplace_back that has to
        // grow it; don't keep it past this round.
        const auto& head = heads.emplace_back(std::make_shared<UIProfileAvatarItemViewModel>(*hero));
        head->IsAlreadyObtained = !Me::Instance()->IsNewCard(hero->Id);
        head->IsSelectedProperty.Set(hero->Id == Me::Instance()->HeadIconId);
    }
    // True sorts before false under greater, and stable sorting keeps the configured order within
    // both groups: A (not had), B (had), C (had) becomes B, C, A.
    std::ranges::stable_sort(heads, std::greater(), [](const auto& head) { return head->IsAlreadyObtained; });
    return heads;
}

void UIProfileAvatarItemView::Describe(Description& d) {
    VELMOR_LINKS(d, imgAvatar, imgQuality, objLock, objSelected, objHotPoint);
    VELMOR_HANDLERS(d, OnClick);
}
void UIProfileAvatarItemView::Bind() {
    SampleView::Bind();
    const Template::HeroTemplateX& hero = *Model()->HeroTemplateX;
    objLock->SetActive(!Model()->IsAlreadyObtained);
    objHotPoint->SetActive(false);
    ShowSprite(imgQuality, ATLAS_NAME_CARD, LookOf(hero.DefaultClass).m_background);
    ShowTexture(imgAvatar, std::string(hero.Icon));
    // Selection changes while the row is on screen, so it is followed by subscription; the lock is
    // read just once, above. EndWith ties the subscription to the view's bindings, as the handler
    // holds this.
    Model()
        ->IsSelectedProperty.Subscribe([this](bool isSelected) { objSelected->SetActive(isSelected); })
        .EndWith(Bindings());
}
void UIProfileAvatarItemView::OnClick() {
    // Calling an empty std::function would throw, so a row without a listener ignores the tap.
    if (OnItemClicked) OnItemClicked(Model()->Id());
}

void UIPopupProfileHeadEditView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, objViewAvatar, objViewAvatarFrame, objFrameRoot, objHeadRoot, imgDefaultAvatar, imgAvatar,
                 imgQuality, textAvatarName, srHeadContent);
    d.Template("objHeadItem", objHeadItem);
    VELMOR_HANDLERS(d, OnConfirmClick, OnCancelClick, OnToggleAvatar, OnToggleAvatarFrame);
}

void UIPopupProfileHeadEditView::Bind() {
    UIPopupViewBase::Bind();
    // Hidden first, because SetCurrentHeadIcon shows the name again only if it finds the hero.
    SetShown(textAvatarName.Get(), false);
    SetCurrentHeadIcon(Me::Instance()->HeadIconId);
    // Kept in the view because a later tap searches this list and moves the selection within it.
    // The rows get the same shared models, so a change here reaches them.
    avatarItems = GetHeadIcons();
    m_heads.Fill(objHeadItem.Get(), objHeadRoot.Get(), avatarItems, [this](auto& view, const auto& head) {
        view.SetViewModelObject(head);
        view.OnItemClicked = [this](int heroId) { OnAvatarItemClicked(heroId); };
    });
}

// Previews a head without sending anything; used for the player's present head on opening and for
// a tapped one later. An id without a template shows the default picture.
void UIPopupProfileHeadEditView::SetCurrentHeadIcon(int id) {
    const auto* const hero = ConfigManager::Instance().FindHeroTemplate(id);
    SetShown(imgDefaultAvatar, !hero);
    // Switches the parent, so whatever else hangs beneath it disappears along with the avatar.
    imgAvatar->Object()->Parent()->SetActive(hero != nullptr);
    if (!hero) return;
    SetShown(textAvatarName.Get(), true);
    LabelTextX::SetTextKey(textAvatarName, "UI_PROFILE_LABEL_AVATAR_NAME",
                           LanguageManager::GetText(hero->NameText));
    ShowSprite(imgQuality, ATLAS_NAME_CARD, LookOf(hero->DefaultClass).m_background);
    ShowTexture(imgAvatar, std::string(hero->Icon));
}

void UIPopupProfileHeadEditView::OnAvatarItemClicked(int heroId) {
    const auto chosen = std::ranges::find(avatarItems, heroId, [](const auto& head) { return head->Id(); });
    // Locked heads can be tapped too, since OnClick doesn't look at the lock. They are turned away
    // here, before the model or the preview changes.
    if (chosen == avatarItems.end() || !(*chosen)->IsAlreadyObtained) return;
    Model()->HeadHeroId = heroId;
    SetCurrentHeadIcon(heroId);
    // Goes through the whole list so that the earlier choice is cleared as the new one is set.
    for (const auto& head : avatarItems)
        head->IsSelectedProperty.Set(head == *chosen);
}

void UIPopupProfileHeadEditView::OnToggleAvatar(bool isOn) {
    // The toggle that goes off does nothing; the one that goes on switches both views.
    if (!isOn || !Model()) return;
    Model()->Type = UIPopupProfileHeadEditViewModel::EditType::Avatar;
    objViewAvatar->SetActive(true);
    objViewAvatarFrame->SetActive(false);
}
void UIPopupProfileHeadEditView::OnToggleAvatarFrame(bool isOn) {
    if (!isOn || !Model()) return;
    Model()->Type = UIPopupProfileHeadEditViewModel::EditType::AvatarFrame;
    objViewAvatar->SetActive(false);
    objViewAvatarFrame->SetActive(true);
}

void UIPopupProfileHeadEditView::OnConfirmClick() {
    if (Model()->Type == UIPopupProfileHeadEditViewModel::EditType::AvatarFrame)
        return;  // there are none yet
    // HeadHeroId stays 0 until a head is accepted, so confirming straight after opening sends
    // nothing. Tapping the present head does count as a choice and is sent.
    if (Model()->HeadHeroId < 1) return VelmorGames::ShowPrompt("TEXT_MSG_EDIT_NO_CHANGE");
    Ask(Network::HeadIconSet(Model()->HeadHeroId), {}, [this](const auto&) { SetResult(DialogResult::OK); });
}

// === Name, motto, gender

std::string CutToBytes(std::string text, int bytes) {
    // Clamped before the cast, since a negative limit would become a huge size_t and cut nothing.
    // For "aé", three bytes in UTF-8, a limit of 2 falls inside the second character, so the loop
    // steps back to 1 and "a" remains.
    size_t end = std::min(text.size(), static_cast<size_t>(std::max(bytes, 0)));
    while (end > 0 && base::IsInsideCharacter(text, end))
        --end;
    text.resize(end);
    return text;
}

void UIPopupProfileInfoEditView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, objViewGender, objViewName, objViewSignature, inputName, inputSignature, textNeed2Spend,
                 localTextConfirm, tglName, tglSignature, tglGender, tglMale, tglFemale, tglInvisible);
    VELMOR_HANDLERS(d, OnToggleGender, OnToggleName, OnToggleSignature, OnToggleGenderSet, OnConfirmClick,
                    OnCancelClick);
}

void UIPopupProfileInfoEditView::Bind() {
    UIPopupViewBase::Bind();
    inputName->Changed.Subscribe([this](const auto&) { Limit(*inputName, Lengths().Name); })
        .EndWith(Bindings());
    inputSignature->Changed.Subscribe([this](const auto&) { Limit(*inputSignature, Lengths().Signature); })
        .EndWith(Bindings());
    // Entering the text does the same as the confirm button, including the checks and the question
    // about the price.
    inputName->Entered.Subscribe([this] { ConfirmName(); }).EndWith(Bindings());
    inputSignature->Entered.Subscribe([this] { SetSignature(); }).EndWith(Bindings());
    const EditType type = Model()->Type;
    platform::Toggle* const tab = type == EditType::Name        ? tglName.Get()
                                  : type == EditType::Signature ? tglSignature.Get()
                                                                : tglGender.Get();
    // Switching the toggle on can call ShowTab through its handler, and the next line calls it
    // again. ShowTab must therefore stay harmless when run twice in a row.
    tab->SetOn(true);
    ShowTab(type);  // also when it was on before
    WhenReconnected(*Model(), [this] { OnReconnected(); });
}

// The text has arrived, though the answer got lost.
void UIPopupProfileInfoEditView::OnReconnected() {
    const Me& me = *Me::Instance();
    const bool isName = Model()->Type == EditType::Name;
    // ShowTab fills the field with the present text, so equality alone would close an untouched
    // popup on reconnecting. The flag makes sure that a request went out first.
    if (m_isAsked && (isName ? inputName : inputSignature)->Text() == (isName ? me.RoleName : me.Signature))
        SetResult(DialogResult::OK);
}

void UIPopupProfileInfoEditView::ShowTab(EditType type) {
    if (!Model()) return;
    const Me& me = *Me::Instance();
    Model()->Type = type;
    // The field is about to be filled afresh, so an earlier request no longer speaks for it. Text
    // typed but not sent is lost when the tab changes.
    m_isAsked = false;
    objViewGender->SetActive(type == EditType::Gender);
    objViewName->SetActive(type == EditType::Name);
    objViewSignature->SetActive(type == EditType::Signature);
    if (type == EditType::Name) {
        inputName->SetText(me.RoleName);
        inputName->Focus();
    } else if (type == EditType::Signature) {
        inputSignature->SetText(me.Signature);
        inputSignature->Focus();
    }
    if (type == EditType::Gender) {
        // Indexed by the gender's number, so the order has to follow the enum. A number outside
        // the array switches no toggle on.
        platform::Toggle* const genders[] = {tglMale.Get(), tglFemale.Get(), tglInvisible.Get()};
        if (const auto place = static_cast<size_t>(me.Gender); place < std::size(genders))
            genders[place]->SetOn(true);
        // Set after the toggle, so the model ends up with the player's own gender even if no
        // toggle matched. Confirming without a choice sends that same value.
        Model()->Gender = me.Gender;
    }
    // The button's text and the price depend on the tab, and Refresh works them out.
    MarkStale();
}

void UIPopupProfileInfoEditView::Refresh() {
    if (!Model()) return;
    const PlayerInfo& numbers = *Me::Instance()->PlayerInfo;
    // A free change counts for the name tab alone; the others keep the ordinary confirm text even
    // while one is left.
    const bool isFree = Model()->Type == EditType::Name && numbers.FreeChangeNameCount > 0;
    localTextConfirm->SetKey(isFree ? "BUTTON_FREE" : "BUTTON_CONFIRM");
    // Red means too few crystals, by the same comparison that makes ConfirmName refuse: with a
    // price of 100, 99 is red and 100 is not.
    const std::string cost =
        Format(numbers.Crystal() < RenameCost() ? "<color=#FE5F60>{0}</color>" : "{0}", RenameCost());
    LabelTextX::SetTextValue(
        textNeed2Spend, isFree ? "" : LanguageManager::GetText("TEXT_NEED_TO_SPEND", "<sprite=8> " + cost));
}

void UIPopupProfileInfoEditView::OnToggleGenderSet(int gender) {
    if (Model()) Model()->Gender = static_cast<Protocol::GenderEnum>(gender);
}

void UIPopupProfileInfoEditView::OnConfirmClick() {
    switch (Model()->Type) {
        case EditType::Name:
            return ConfirmName();
        case EditType::Signature:
            return SetSignature();
        case EditType::Gender:
            return OnChangeGender();
    }
}

// The order matters: a name with nothing visible is refused first, a free change then skips both
// the balance check and the question, and a paid one goes on only after the player agrees.
void UIPopupProfileInfoEditView::ConfirmName() {
    const PlayerInfo& numbers = *Me::Instance()->PlayerInfo;
    const bool isFree = numbers.FreeChangeNameCount > 0;
    if (!base::CanBeSeen(inputName->Text())) return VelmorGames::ShowPrompt("UI_PROFILE_MSG_EMPTY_NAME");
    if (isFree) return ChangeRoleName();
    if (numbers.Crystal() < RenameCost()) return VelmorGames::ShowPrompt(HintSign::Gems, "TEXT_CRYSTAL_LESS");
    inputName->Leave();  // or it would be typed on behind the question
    // The name is escaped because it goes into a label that reads markup, where a typed tag would
    // otherwise take effect. ChangeRoleName reads the field again once the player agrees.
    AskToPay(
        RenameCost(), "UI_TEXT_CHANGE_NAME_COST", [this] { ChangeRoleName(); },
        platform::Label::Escape(inputName->Text()))
        .EndWith(Bindings());
}

void UIPopupProfileInfoEditView::ChangeRoleName() {
    // Raised before the request leaves, so that OnReconnected can recognise the result if the
    // answer is lost.
    m_isAsked = true;
    // Keeps the name as it was sent, because the field can be edited before the answer comes. The
    // model is told before the popup closes.
    Ask(Network::RoleNameSet(inputName->Text()), BAD_NAME, [this, name = inputName->Text()](const auto&) {
        Model()->NewRoleNameProperty.SetAndNotify(name);
        SetResult(DialogResult::OK);
    });
}
// Unlike a name, a signature with nothing visible is not refused, and there is neither a price nor
// a question.
void UIPopupProfileInfoEditView::SetSignature() {
    m_isAsked = true;
    const std::string signature = base::CanBeSeen(inputSignature->Text()) ? inputSignature->Text() : "";
    Ask(Network::RoleSignatureSet(signature), BAD_SIGNATURE, [this, signature](const auto&) {
        Model()->SignatureProperty.SetAndNotify(signature);
        SetResult(DialogResult::OK);
    });
}
void UIPopupProfileInfoEditView::OnChangeGender() {
    // Sends what the last gender toggle, or else ShowTab, left in the model.
    Ask(Network::PlayerGenderSet(Model()->Gender), {}, [this](const auto&) { SetResult(DialogResult::OK); });
}

// === Language, picture, gift codes

void UIPopupProfileSettingView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textTitle, objViewLanguage, objViewClarity, objViewCode, objLanguageRoot, objClarityRoot,
                 inputCouponCode);
    d.Template("objItemToggle", objItemToggle);
    VELMOR_HANDLERS(d, OnToggleClarityNormal, OnToggleClarityHighDefinition, OnConfirmClick, OnCancelClick);
}

void UIPopupProfileSettingView::Bind() {
    using Type = UIPopupProfileSettingViewModel::EditType;
    UIPopupViewBase::Bind();
    const Type type = Model()->Type;
    // Type is read once, so this popup serves a single purpose for as long as it is bound; there
    // are no tabs to change it.
    objViewLanguage->SetActive(type == Type::Language);
    objViewClarity->SetActive(type == Type::Clarity);
    objViewCode->SetActive(type == Type::Exchange);
    LabelTextX::SetTextKey(textTitle, type == Type::Language  ? "UI_PROFILE_TITLE_LANGUAGE"
                                      : type == Type::Clarity ? "UI_PROFILE_TITLE_CLARITY"
                                                              : "UI_PROFILE_TITLE_EXCHANGE");
    inputCouponCode->SetPlaceholder(LanguageManager::GetText("UI_PROFILE_CODE_HINT"));
    inputCouponCode->Entered.Subscribe([this] { CouponExchange(); }).EndWith(Bindings());
    if (type == Type::Language) SwitchLanguageMode();
    if (type == Type::Exchange) inputCouponCode->Focus();
}

void UIPopupProfileSettingView::SwitchLanguageMode() {
    m_languages.Fill(objItemToggle.Get(), objLanguageRoot.Get(), LanguageManager::GetLanguages(),
                     [this](platform::Toggle& toggle, const std::string& name) {
                         toggle.Object()->SetName(name);
                         std::string key = "TEXT_LANGUAGE_" + name;
                         // Turns the whole key to capitals, so a language named "French" looks up
                         // TEXT_LANGUAGE_FRENCH. The letter is taken as unsigned char because
                         // toupper is undefined for negative values other than EOF.
                         std::ranges::transform(key, key.begin(), [](unsigned char letter) {
                             return static_cast<char>(std::toupper(letter));
                         });
                         toggle.SetText(LanguageManager::GetText(key));
                         // Subscribed before the SetOn below, so that switching on the current
                         // language can already reach the handler.
                         toggle.Changed
                             .Subscribe([this, name](bool isOn) {
                                 // Reacts to switching on alone; otherwise the old toggle going
                                 // off could overwrite the new choice.
                                 if (isOn) Model()->CurrentLanguageName = name;
                             })
                             .EndWith(Bindings());
                         if (name == LanguageManager::GetLanguage()) toggle.SetOn(true);
                     });
}

void UIPopupProfileSettingView::OnConfirmClick() {
    using Type = UIPopupProfileSettingViewModel::EditType;
    if (Model()->Type == Type::Exchange) return CouponExchange();
    // The language isn't switched here: the popup closes with OK and the choice stays in the
    // model.
    if (Model()->Type == Type::Language) SetResult(DialogResult::OK);
}

void UIPopupProfileSettingView::CouponExchange() {
    const std::string code = inputCouponCode->Text();
    if (code.empty()) return VelmorGames::ShowPrompt("UI_PROFILE_MSG_COUPON_CODE_EMPTY");
    // The callback doesn't close the popup, so another code can be entered after a success.
    Ask(Network::ApplyCoupon(code), BAD_CODE, [](const auto&) {});  // its gift comes by mail
}

}  // namespace VelmorGames
