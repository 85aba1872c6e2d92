#pragma once

#include <span>
#include <string>
#include <vector>

#include "framework/services/DebugLogger.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// Accounts elsewhere that the player can tie the game's account to.
enum class ThirdPartyAccount { None, Facebook, Google, GameCenter, Apple };
std::span<const platform::EnumName<ThirdPartyAccount>> EnumNames(ThirdPartyAccount);

// --- Which accounts are linked

class UIAccountLinkViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIAccountLinkViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupAccountLink";
};

// One account's row, with its name and the button that fits.
class AccountRow : public Component {
    VELMOR_CLASS(AccountRow);

    ThirdPartyAccount Kind() const { return kind; }
    bool IsLinked() const { return m_isLinked; }
    void SetStatus(const std::string& name);
    void Describe(Description& d) override;

private:
    ThirdPartyAccount kind = ThirdPartyAccount::None;
    Link<platform::Label> textBind;
    Link<platform::Button> btnBind, btnUnbind;
    bool m_isLinked = false;
};

class UIAccountLinkView : public UIPopupViewBase<UIAccountLinkViewModel> {
    VELMOR_CLASS(UIAccountLinkView);

    // The SDK's name of the account. The first links it, or unlinks it again.
    void OnThirdPartClicked(std::string platformName);
    void OnBindClicked(std::string platformName);
    void OnUnBindClicked(std::string platformName);
    void OnAccountBindCallback(const std::string& result);
    void OnAccountUnbindCallback(const std::string& result);

    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetThirdAccountStatus(ThirdPartyAccount kind, const std::string& name);

    DebugLogger m_logger{"UIAccountLinkView"};
    std::vector<Link<AccountRow>> rows;
    ThirdPartyAccount _eCurrentTPA = ThirdPartyAccount::None;  // the SDK's answer is about this one
};

// --- Another account

class UIAccountSwitchViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIAccountSwitchViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupAccountSwitch";
};

class UIAccountSwitchView : public UIPopupViewBase<UIAccountSwitchViewModel> {
    VELMOR_CLASS(UIAccountSwitchView);

    void OnSwitchAccountClicked() { SetResult(DialogResult::OK); }
    void OnThirdPartClicked(std::string platformName);
    // Asks once more for the account whose answer is awaited, if the present one can be found again by a link.
    void CheckSwitchAccount();
    void OnBindAccountClicked();
    void OnAccountSwitchCallback(const std::string& result);

    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    ThirdPartyAccount _eCurrentTPA = ThirdPartyAccount::None;  // the SDK's answer is about this one
};

// --- A warning before the present account is left

class UIAccountNewViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIAccountNewViewModel);
    static constexpr const char* POPUP_NAME = "UIPopupAccountNew";

    std::string Message;
    int CountTime = 0;  // seconds to think it over
};

class UIAccountNewView : public UIPopupViewBase<UIAccountNewViewModel> {
    VELMOR_CLASS(UIAccountNewView);

    void OnSwitchAccountClicked() { SetResult(DialogResult::OK); }
    void OnBindAccountClicked() { SetResult(DialogResult::Close); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowCountdown();

    Link<platform::Label> lblConfirmMessage;
    Link<platform::Button> btnConfirm;
    int _leftSeconds = 0;
};

}  // namespace VelmorGames
