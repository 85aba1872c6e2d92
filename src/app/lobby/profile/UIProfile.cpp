/*
 * Shows the player's own profile on a details tab and a settings tab, and opens the popups that
 * change it. Names, level, head and power are read from Me at each Refresh, while the gender comes
 * from the model's GenderProperty, which has to be brought up to date first. Sliders and quality
 * toggles write straight into GameSettings. A popup answers with a DialogResult, after which the
 * view refills the lineup, marks itself stale or leaves for the entry scene. The controller serves
 * the two commands that send a gender or a head without a popup.
 */
#include "app/lobby/profile/UIProfile.h"

#include <algorithm>

#include "app/lobby/account/AccountPopups.h"
#include "app/start/SDKManager.h"
#include "app/start/UIServerListView.h"
#include "config/ConfigManager.h"
#include "features/social/ProfileLineup.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/content/Content.h"
#include "platform/ui/Label.h"
#include "platform/ui/Slider.h"
#include "platform/ui/Toggle.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupHelp.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int NO_SIGNATURE = 101000174;
constexpr int SECONDS_TO_THINK = 5;

// How far the player has come towards the next level; a full bar at the last one.
float ExperienceShare() {
    int32_t level = 0;
    // The experience left over within the present level. The level that goes into the call isn't
    // used afterwards; the next one is looked up from Me.
    const int64_t rest =
        ConfigManager::Instance().GetCurRemainPlayerExp(Me::Instance()->PlayerInfo->ExpTotal(), level);
    const auto* const next = ConfigManager::Instance().FindPlayerLevelTemplate(Me::Instance()->Level() + 1);
    const auto required = next ? static_cast<int64_t>(next->EXP) : 0;
    // 300 of 1200 gives 0.25, and 1500 of 1200 is cut to 1. Without a template for the next level
    // the requirement is 0, which gives a full bar and avoids a division by zero.
    return required < 1 ? 1.0f : std::min(static_cast<float>(rest) / static_cast<float>(required), 1.0f);
}

// Who drew icons and fonts, from the page that comes with the game: without its title and signs of emphasis.
std::string CreditsText() {
    const std::string page = platform::Content::BuiltIn("CREDITS.md").value_or("");
    // Starts behind the first blank line: in "Title\n\nText" it is found at 5, so the text begins
    // at 7. For an empty page the search gives npos, which wraps to 1 with the 2 added; the
    // minimum brings it back to 0, as substr throws beyond the end.
    std::string text = page.substr(std::min(page.find("\n\n") + 2, page.size()));
    std::erase(text, '*');
    // Joins lines that were wrapped within a paragraph and keeps the blank lines between
    // paragraphs: "a\nb\n\nc" becomes "a b\n\nc". The bounds leave out the first and last
    // character, so both neighbours exist, and i + 1 on the left keeps an empty text from
    // underflowing.
    for (size_t i = 1; i + 1 < text.size(); ++i) {
        if (text[i] == '\n' && text[i - 1] != '\n' && text[i + 1] != '\n') text[i] = ' ';
    }
    return text;
}

// The last one that can be played in the present chapter.
std::string CurrentStage() {
    const Me& me = *Me::Instance();
    // The recorded progress goes first. Without it the chapter's last open level is taken, and
    // without a chapter or such a level the text is empty.
    if (const auto* const stage = me.Progress.GetMaxUnlockDuplicateProgress(me.GetCurrentChapterId()))
        return std::string(stage->Tip);
    PVEChapter* const chapter = Me::Instance()->PVE.GetPVEChapter(me.GetCurrentChapterId());
    const PVELevel* const last = chapter ? chapter->GetLastOpenLevel() : nullptr;
    return last ? last->Tip() : "";
}

// One of the two names is enough. The answer decides how strongly the player is warned before he
// leaves this account.
bool HasLinkedAccount() {
    const PlayerInfo& numbers = *Me::Instance()->PlayerInfo;
    return !numbers.FacebookName.empty() || !numbers.GoogleName.empty();
}

}  // namespace

// --- Controller

void UIProfileController::Wire(UIProfileViewModel& model) {
    model.GenderProperty.SetAndNotify(Me::Instance()->Gender);
    // The handlers hold the model by reference, so their subscriptions are tied to the model's own
    // bindings.
    model.ChangeGenderCmd.Subscribe([this, &model] { OnChangeGender(model); }).EndWith(model.Bindings());
    model.ChangeHeadCmd.Subscribe([this, &model] { OnChangeHead(model); }).EndWith(model.Bindings());
}

void UIProfileController::OnChangeGender(const UIProfileViewModel& model) {
    // The gender is copied into the callback, because the model may hold another one, or be gone,
    // when the answer comes. The model is therefore asked for again, and a closed screen is left
    // alone.
    Ask(Network::PlayerGenderSet(model.Gender), [this, gender = model.Gender](const auto&) {
        if (const auto open = Model()) open->GenderProperty.SetAndNotify(gender);
    });
}
void UIProfileController::OnChangeHead(const UIProfileViewModel& model) {
    Ask(Network::HeadIconSet(model.HeadHeroId), [this](const auto&) {
        // There is no property for the head as there is for the gender, so the whole model is
        // marked dirty.
        if (const auto open = Model()) open->SetDirty();
    });
}

// --- View

void UIProfileView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, imgGender, avatarComponent, txtName, txtCombatForces, txtSignature, txtAccount,
                 txtTeamLevel, txtCurrentDuplicate, txtVIPLevel, sliderExp, tabToggleDetails,
                 tabToggleSetting, objViewDetails, objViewSetting, objCardRoot, btnCode, tglImageQualityLow,
                 tglImageQualityMiddle, tglImageQualityHigh);
    d.Link("txtServerName", txtServerName, platform::Optional)
        .Template("objCardItem", objCardItem)
        .Field("genders", genders)
        .Field("sliders", sliders);
    VELMOR_HANDLERS(d, OnTabDetailsActive, OnTabSettingActive, OnToggleImageQualityLow,
                    OnToggleImageQualityMiddle, OnToggleImageQualityHigh, OnToggleRewardsNotice,
                    OnToggleChatNotice, OnToggleArenaNotice, OnTermsClick, OnEditFormationClick,
                    OnBaseInfoEdit, OnMottoEdit, OnClickEditHead, OnLanguageClick, OnClarityClick,
                    OnCouponCodeClick, OnServersClick, OnAccountClick, OnAccountNewClick,
                    OnAccountSwitchClick, OnCreditsClick);
}

void UIProfileView::Bind() {
    UIScreenView::Bind();
    const bool isSetting = Model()->PageType == UIProfileViewModel::TypeEnum::setting;
    (isSetting ? tabToggleSetting : tabToggleDetails)->SetOn(true);
    // Called outright, so that the right page is shown whether or not SetOn reaches the tab's
    // handler. A second call changes nothing.
    ShowTab(Model()->PageType);
    BindSettings();
    InitLineup();
    PlayerInfo& numbers = *Me::Instance()->PlayerInfo;
    // These three can change while the screen is open; power and experience feed the figures and
    // the bar in Refresh.
    RefreshOn(Model()->GenderProperty, numbers.OnPowerChanged, numbers.OnExpTotalChanged);
    // Refresh doesn't touch the lineup, so after a reconnection it has to be filled separately.
    WhenReconnected(*Model(), [this] {
        InitLineup();
        MarkStale();
    });
}

void UIProfileView::Refresh() {
    UIScreenView::Refresh();
    // The gender below is read from the model, so without one there is nothing to fill in.
    if (!Model()) return;
    const Me& me = *Me::Instance();
    LabelTextX::SetPlayerText(txtName, me.RoleName);
    // An empty signature is replaced by a text in the player's language; his own words are set as
    // player text instead.
    if (me.Signature.empty()) {
        LabelTextX::SetLanguageText(txtSignature, NO_SIGNATURE);
    } else {
        LabelTextX::SetPlayerText(txtSignature, me.Signature);
    }
    LabelTextX::SetShortNumber(txtCombatForces, me.GetPlayerPower());  // as the village says
    LabelTextX::SetNumber(txtAccount, me.PlayerInfo->SerialNumber);
    LabelTextX::SetTextKey(txtTeamLevel, "UI_LEVEL", me.Level());
    LabelTextX::SetNumber(txtVIPLevel, me.PlayerInfo->VIPLevel);
    LabelTextX::SetTextValue(txtCurrentDuplicate, CurrentStage());
    avatarComponent->SetHead(me.HeadIconId);
    ShowGender(imgGender, genders, Model()->GenderProperty.Value());
    sliderExp->SetValue(ExperienceShare());
}

void UIProfileView::InitLineup() {
    std::vector<std::shared_ptr<Card>> shown;
    for (const int localId : Me::Instance()->Formation) {
        // Formation entries for which no card is found are skipped, so there may be fewer tiles
        // than entries.
        if (const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(localId))
            shown.push_back(card);
    }
    m_lineup.Fill(objCardItem.Get(), objCardRoot.Get(), shown, [this](auto& item, const auto& card) {
        item.SetViewModelObject(std::make_shared<UIPlayerLineupItemViewModel>(card));
        // Whichever card is tapped, the editor for the whole lineup opens.
        item.OnItemClicked = [this](const UIPlayerLineupItemViewModel&) { OnEditFormationClick(); };
    });
}

// --- Tabs and settings

void UIProfileView::OnTabDetailsActive(bool isOn) {
    // Switching tabs also turns the other toggle off. That report is ignored, or it could bring
    // back the page being left.
    if (isOn) ShowTab(UIProfileViewModel::TypeEnum::details);
}
void UIProfileView::OnTabSettingActive(bool isOn) {
    if (isOn) ShowTab(UIProfileViewModel::TypeEnum::setting);
}
void UIProfileView::ShowTab(UIProfileViewModel::TypeEnum tab) {
    objViewDetails->SetActive(tab == UIProfileViewModel::TypeEnum::details);
    objViewSetting->SetActive(tab == UIProfileViewModel::TypeEnum::setting);
}

void UIProfileView::BindSettings() {
    GameSettings& settings = *GameSettings::Instance();
    for (const auto& slider : sliders) {
        // The object's name tells the sliders apart: "SliderSound" is for effects, and a slider
        // with another name sets the music. Renaming that object in the layout would make it a
        // second music slider.
        const bool isSound = slider->Object()->Name() == "SliderSound";
        // The stored volume is put in silently and before the subscription, so that showing it
        // doesn't write it back.
        slider->SetSilently(isSound ? settings.SoundEffect() : settings.SoundMuisc());
        slider->Changed
            .Subscribe([isSound](float volume) {
                GameSettings& kept = *GameSettings::Instance();
                isSound ? kept.SetSoundEffect(volume) : kept.SetSoundMuisc(volume);
            })
            .EndWith(Bindings());
    }
    if (settings.GameInReview) btnCode->SetActive(false);
    // Set silently too: lighting High for a player without a choice doesn't store High as his
    // choice.
    const Quality quality = settings.Quality();
    tglImageQualityLow->SetSilently(quality == Quality::Low);
    tglImageQualityMiddle->SetSilently(quality == Quality::Middle);
    // Also of whoever hasn't chosen yet.
    tglImageQualityHigh->SetSilently(quality != Quality::Low && quality != Quality::Middle);
}
// As with the tabs, the three quality handlers act on switching on alone, so the toggle that goes
// off can't overwrite the new choice.
void UIProfileView::OnToggleImageQualityLow(bool isOn) {
    if (isOn) GameSettings::Instance()->SetQuality(Quality::Low);
}
void UIProfileView::OnToggleImageQualityMiddle(bool isOn) {
    if (isOn) GameSettings::Instance()->SetQuality(Quality::Middle);
}
void UIProfileView::OnToggleImageQualityHigh(bool isOn) {
    if (isOn) GameSettings::Instance()->SetQuality(Quality::High);
}

// --- What others see

void UIProfileView::OnEditFormationClick() {
    AskPopup<UIPopupProfileFormationEditConfirmViewModel>(
        [](UIPopupProfileFormationEditConfirmViewModel& editor) {
            for (const std::shared_ptr<Card>& card : Me::Instance()->GetDescendCardListByLevel()) {
                // Cards with a mind link level of 1 or more aren't offered for the lineup.
                if (card->MindLinkLevel() >= 1) continue;
                const auto& tile = editor.CardList.emplace_back(std::make_shared<UICardItemViewModel>(card));
                tile->CardLocalId = card->LocalId;
            }
        },
        [this](DialogResult result) {
            // The lineup is read from Me again and not from the editor, so the new formation must
            // be in Me by the time OK is reported.
            if (result == DialogResult::OK) InitLineup();
        })
        .EndWith(Bindings());
}

void UIProfileView::OnClickEditHead() {
    // The result is ignored: the head is read from Me again however the popup was closed.
    AskPopup<UIPopupProfileHeadEditViewModel>(nullptr, [this](DialogResult) {
        MarkStale();
    }).EndWith(Bindings());
}

void UIProfileView::OnBaseInfoEdit() {
    OpenTextEditConfirmView(UIPopupProfileInfoEditViewModel::EditType::Name);
}
void UIProfileView::OnMottoEdit() {
    OpenTextEditConfirmView(UIPopupProfileInfoEditViewModel::EditType::Signature);
}
void UIProfileView::OpenTextEditConfirmView(UIPopupProfileInfoEditViewModel::EditType type) {
    AskPopup<UIPopupProfileInfoEditViewModel>(
        [type](UIPopupProfileInfoEditViewModel& editor) { editor.Type = type; },
        [this](DialogResult result) {
            if (result != DialogResult::OK) return;
            // Refresh takes the gender from the property and not from Me, so it is copied over
            // here before the view is marked stale.
            Model()->GenderProperty.SetAndNotify(Me::Instance()->Gender);
            MarkStale();
        })
        .EndWith(Bindings());
}

// --- Language, codes, servers, accounts

void UIProfileView::OnLanguageClick() {
    // No setup is passed, so the popup keeps its default Type; the two methods below choose
    // theirs.
    AskPopup<UIPopupProfileSettingViewModel>(nullptr, [](DialogResult result,
                                                         UIPopupProfileSettingViewModel& choice) {
        const std::string& language = choice.CurrentLanguageName;
        // Choosing the language already in use changes nothing and spares the player the way back
        // through the entry scene.
        if (result != DialogResult::OK || language.empty() || language == LanguageManager::GetLanguage())
            return;
        // The language is set before the entry scene opens, so that what is built from there on
        // finds the new one.
        LanguageManager::Instance()->SetLanguage(language);
        SceneFlow::Current().OpenEntry();
    }).EndWith(Bindings());
}
void UIProfileView::OnClarityClick() {
    OpenSetting(UIPopupProfileSettingViewModel::EditType::Clarity);
}
void UIProfileView::OnCouponCodeClick() {
    OpenSetting(UIPopupProfileSettingViewModel::EditType::Exchange);
}
void UIProfileView::OpenSetting(UIPopupProfileSettingViewModel::EditType type) {
    AskPopup<UIPopupProfileSettingViewModel>(
        [type](UIPopupProfileSettingViewModel& popup) { popup.Type = type; });
}

void UIProfileView::OnCreditsClick() {
    AskPopup<UIPopupHelpViewModel>([](UIPopupHelpViewModel& help) {
        help.TitleKey = "UI_PROFILE_CREDITS";
        help.Ext = CreditsText();
    });
}
void UIProfileView::OnServersClick() {
    AskPopup<UIServerListViewModel>();
}
void UIProfileView::OnAccountClick() {
    AskPopup<UIAccountLinkViewModel>();
}

void UIProfileView::OnAccountNewClick() {
    AskPopup<UIAccountNewViewModel>(
        [](UIAccountNewViewModel& warning) {
            // A player with a linked account may confirm at once; one without gets a count of 5
            // and another message.
            warning.CountTime = HasLinkedAccount() ? 0 : SECONDS_TO_THINK;
            warning.Message =
                LanguageManager::GetText(HasLinkedAccount() ? "UI_PROFILE_SETTING_ACCOUNT_NEW_CONTENT_BINDED"
                                                            : "UI_PROFILE_SETTING_ACCOUNT_NEW_CONTENT");
        },
        [](DialogResult result) {
            // This uses nothing of the view, so unlike the callbacks that hold it, it isn't tied
            // to the view's bindings.
            if (result == DialogResult::OK) SceneFlow::Current().OpenEntryAsNewGuest();
        });
}

void UIProfileView::OnAccountSwitchClick() {
    // Logged before the question, so a switch that is then cancelled is logged as well.
    InterfaceSDK::uploadLog("51_change_account");
    // A linked account skips the warning and goes straight to the switch popup.
    if (HasLinkedAccount()) return PopupAccountSiwtch();
    AskPopup<UIAccountNewViewModel>(
        [](UIAccountNewViewModel& warning) {
            warning.CountTime = SECONDS_TO_THINK;
            warning.Message = LanguageManager::GetText("TEXT_ACCOUNT_SWITCH_WARNNING");
        },
        [this](DialogResult result) {
            if (result == DialogResult::OK) PopupAccountSiwtch();
        })
        .EndWith(Bindings());
}
void UIProfileView::PopupAccountSiwtch() {
    AskPopup<UIAccountSwitchViewModel>(nullptr, [](DialogResult result) {
        if (result == DialogResult::OK) SDKManager::Call([] { InterfaceSDK::pullUpSwitchLoginView(); });
    });
}

}  // namespace VelmorGames
