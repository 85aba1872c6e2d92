/*
 * Runs three popups about the player's accounts elsewhere: one links and unlinks them, one
 * switches to another, and one warns with a confirm button that waits for a countdown. A tap notes
 * the account in _eCurrentTPA and calls the SDK, whose answer arrives through an SDKManager
 * callback as bare text, so the noted account tells what it is about. From that answer the link
 * popup updates its rows and the player model. The ACCOUNTS table joins each account's enum value,
 * SDK name and field in the player model.
 */
#include "app/lobby/account/AccountPopups.h"

#include <algorithm>

#include "app/start/SDKManager.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "platform/rx/Timers.h"
#include "platform/template/FieldType.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Me.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr int LONGEST_NAME = 10, SHORT_NAME = 8;

// What the SDK calls them, and where the player model keeps their names.
constexpr struct {
    ThirdPartyAccount m_kind;
    const char* m_sdkName;
    std::string PlayerInfo::* m_name;
} ACCOUNTS[] = {
    {ThirdPartyAccount::Facebook, "facebook", &PlayerInfo::FacebookName},
    {ThirdPartyAccount::Google, "google", &PlayerInfo::GoogleName},
    {ThirdPartyAccount::GameCenter, "gamecenter", &PlayerInfo::GameCenterName},
    {ThirdPartyAccount::Apple, "apple", &PlayerInfo::AppleAccountName},
};

ThirdPartyAccount KindOf(std::string_view sdkName) {
    for (const auto& account : ACCOUNTS) {
        // Compares the text, not the pointers, because sdkName is a string_view. Case counts:
        // "facebook" is found, "Facebook" ends in None.
        if (account.m_sdkName == sdkName) return account.m_kind;
    }
    return ThirdPartyAccount::None;
}

std::string SdkName(ThirdPartyAccount kind) {
    // None has no row in the table, so the search reaches the end and gives an empty string.
    // CheckSwitchAccount relies on that to see that no answer is awaited.
    const auto* const account = std::ranges::find(ACCOUNTS, kind, [](const auto& row) { return row.m_kind; });
    return account == std::end(ACCOUNTS) ? "" : account->m_sdkName;
}

// At the entry there is no player model yet, only what the SDK has told.
std::string LinkedName(ThirdPartyAccount kind) {
    for (const auto& account : ACCOUNTS) {
        if (account.m_kind != kind) continue;
        // The dot binds tighter than .*, so account.m_name is read first and then picks the field
        // out of the player's info.
        if (Me::Exists()) return (*Me::Instance()->PlayerInfo).*account.m_name;
        const auto& linked = SDKManager::Instance()->LinkedAccounts();
        const auto name = linked.find(account.m_sdkName);
        return name == linked.end() ? "" : name->second;
    }
    return "";
}
void SetLinkedName(ThirdPartyAccount kind, const std::string& name) {
    // At the entry there is no model to hold the name, so a link made there changes just the row
    // on the popup.
    if (!Me::Exists()) return;
    for (const auto& account : ACCOUNTS) {
        if (account.m_kind == kind) (*Me::Instance()->PlayerInfo).*account.m_name = name;
    }
}

}  // namespace

std::span<const platform::EnumName<ThirdPartyAccount>> EnumNames(ThirdPartyAccount) {
    using A = ThirdPartyAccount;
    // Static, because the span that is returned merely points at the table and would dangle if the
    // array ended with the call.
    static constexpr platform::EnumName<A> NAMES[] = {{A::None, "None"},
                                                      {A::Facebook, "Facebook"},
                                                      {A::Google, "Google"},
                                                      {A::GameCenter, "GameCenter"},
                                                      {A::Apple, "Apple"}};
    return NAMES;
}

// --- UIAccountLinkView

void AccountRow::Describe(Description& d) {
    VELMOR_LINKS(d, textBind, btnBind, btnUnbind);
    d.Field("kind", kind);
}

void AccountRow::SetStatus(const std::string& name) {
    // An empty name is what marks an account as not linked. It decides the text, which of the two
    // buttons shows, and what OnThirdPartClicked does next.
    m_isLinked = !name.empty();
    // A cut at 10 with nothing appended tells whether the name fits: if it comes back unchanged,
    // the name is shown whole, otherwise it is cut again at 8 and gets the dots. Only the player's
    // own name is escaped, not the text from the language tables.
    const bool isLong = LabelTextX::GetTextTruncateResult(name, LONGEST_NAME, "") != name;
    textBind->SetText(name.empty()
                          ? LanguageManager::GetText("TEXT_ACCOUNT_BIND_UNLINK")
                          : platform::Label::Escape(
                                isLong ? LabelTextX::GetTextTruncateResult(name, SHORT_NAME, "...") : name));
    btnBind->Object()->SetActive(!m_isLinked);
    btnUnbind->Object()->SetActive(m_isLinked);
}

void UIAccountLinkView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_HANDLERS(d, OnThirdPartClicked, OnBindClicked, OnUnBindClicked);
    d.Field("rows", rows);
}

void UIAccountLinkView::Bind() {
    UIPopupViewBase::Bind();
    // Rows start from the names known now; later changes reach them through the two callbacks
    // below. Both capture this, so they end with the view's bindings.
    for (const auto& row : rows)
        row->SetStatus(LinkedName(row->Kind()));
    SDKManager& sdk = *SDKManager::Instance();
    sdk.actOnAccountBindCallback
        .Subscribe([this](const std::string& result) { OnAccountBindCallback(result); })
        .EndWith(Bindings());
    sdk.actOnAccountUnbindCallback
        .Subscribe([this](const std::string& result) { OnAccountUnbindCallback(result); })
        .EndWith(Bindings());
}

void UIAccountLinkView::SetThirdAccountStatus(ThirdPartyAccount kind, const std::string& name) {
    for (const auto& row : rows) {
        if (row->Kind() == kind) row->SetStatus(name);
    }
}

void UIAccountLinkView::OnThirdPartClicked(std::string platformName) {
    const ThirdPartyAccount kind = KindOf(platformName);
    // The row's present state decides: a linked account is unlinked, one that isn't linked, or has
    // no row, goes to binding.
    const bool isLinked =
        std::ranges::any_of(rows, [kind](const auto& row) { return row->Kind() == kind && row->IsLinked(); });
    isLinked ? OnUnBindClicked(platformName) : OnBindClicked(platformName);
}
void UIAccountLinkView::OnBindClicked(std::string platformName) {
    m_logger.Log("OnBindClicked: " + platformName);
    // Noted before the SDK is called, so that even an answer given during the call finds its
    // account.
    _eCurrentTPA = KindOf(platformName);
    SDKManager::Call([&] { InterfaceSDK::bindThirdAccount(platformName); });
}
void UIAccountLinkView::OnUnBindClicked(std::string platformName) {
    m_logger.Log("OnUnBindClicked: " + platformName);
    _eCurrentTPA = KindOf(platformName);
    SDKManager::Call([&] { InterfaceSDK::unbindThirdAccount(platformName); });
}

void UIAccountLinkView::OnAccountBindCallback(const std::string& result) {
    // Taken and cleared in one step, ahead of the early return, so a failed attempt leaves no
    // account behind for a later answer.
    const ThirdPartyAccount kind = std::exchange(_eCurrentTPA, ThirdPartyAccount::None);
    if (result == "0") return;
    std::string name(platform::detail::TrimText(result));
    if (result == "1") {
        // Linked, but its own name comes later.
        name = LanguageManager::GetText("TEXT_ACCOUNT_BIND_LINKED");
        if (kind != ThirdPartyAccount::None)
            SDKManager::Call([&] { InterfaceSDK::getThirdBindInfo(SdkName(kind)); });
    }
    SetThirdAccountStatus(kind, name);
    // Must be looked up before SetLinkedName below stores the new name; after it, a first Facebook
    // or Google link would no longer count as the first.
    const bool isFirst =
        LinkedName(ThirdPartyAccount::Facebook).empty() && LinkedName(ThirdPartyAccount::Google).empty();
    if (isFirst && Me::Exists()) Network::NetBindThirdAccountReward().Send();
    SetLinkedName(kind, name);
}

void UIAccountLinkView::OnAccountUnbindCallback(const std::string& result) {
    const ThirdPartyAccount kind = std::exchange(_eCurrentTPA, ThirdPartyAccount::None);
    // Stricter than binding: here "1" alone means success, and other answers leave row and model
    // as they were.
    if (result != "1") return;
    SetThirdAccountStatus(kind, "");
    SetLinkedName(kind, "");
}

// --- UIAccountSwitchView

void UIAccountSwitchView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_HANDLERS(d, OnSwitchAccountClicked, OnThirdPartClicked, CheckSwitchAccount, OnBindAccountClicked);
}

void UIAccountSwitchView::Bind() {
    UIPopupViewBase::Bind();
    SDKManager::Instance()
        ->actOnAccountSwitchCallback
        .Subscribe([this](const std::string& result) { OnAccountSwitchCallback(result); })
        .EndWith(Bindings());
}

void UIAccountSwitchView::OnThirdPartClicked(std::string platformName) {
    _eCurrentTPA = KindOf(platformName);
    SDKManager::Call([&] { InterfaceSDK::switchThirdAccount(platformName); });
}

void UIAccountSwitchView::CheckSwitchAccount() {
    using A = ThirdPartyAccount;
    const bool isLinked = std::ranges::any_of(std::initializer_list<A>{A::Facebook, A::Google, A::GameCenter},
                                              [](A kind) { return !LinkedName(kind).empty(); });
    // Empty while no answer is awaited, because _eCurrentTPA is then None; nothing is sent in that
    // case.
    const std::string name = SdkName(_eCurrentTPA);
    if (isLinked && !name.empty()) SDKManager::Call([&] { InterfaceSDK::switchThirdAccount(name); });
}

void UIAccountSwitchView::OnBindAccountClicked() {
    AskPopup<UIAccountLinkViewModel>();
    SetResult(DialogResult::Close);
}

void UIAccountSwitchView::OnAccountSwitchCallback(const std::string& result) {
    _eCurrentTPA = ThirdPartyAccount::None;
    // On "0" the popup stays open for another try. Other answers close it and lead back to the
    // entry.
    if (result == "0") return;
    SetResult(DialogResult::Close);
    SceneFlow::Current().OpenEntry();
}

// --- UIAccountNewView

void UIAccountNewView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, lblConfirmMessage, btnConfirm);
    VELMOR_HANDLERS(d, OnSwitchAccountClicked, OnBindAccountClicked);
}

void UIAccountNewView::Bind() {
    UIPopupViewBase::Bind();
    lblConfirmMessage->SetText(Model()->Message);
    // A negative time counts as none, so the button can be used at once and no timer is started.
    _leftSeconds = std::max(Model()->CountTime, 0);
    ShowCountdown();
    if (_leftSeconds == 0) return;
    Every(this, 1, [this] {
        // The timer goes on ticking after the end. Without this check the count would fall to -1,
        // and ShowCountdown would lock the button again, as it is enabled at exactly 0. With a
        // CountTime of 3 the button shows (3), (2), (1) and then its normal text.
        if (_leftSeconds == 0) return;
        --_leftSeconds;
        ShowCountdown();
    }).EndWith(Bindings());
}

void UIAccountNewView::ShowCountdown() {
    btnConfirm->SetText(_leftSeconds > 0 ? Format("({0})", _leftSeconds)
                                         : LanguageManager::GetText("BUTTON_CONFIRM"));
    btnConfirm->SetInteractable(_leftSeconds == 0);
}

}  // namespace VelmorGames
