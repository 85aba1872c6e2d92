#pragma once

#include <functional>
#include <map>
#include <string>

#include "framework/kernel/GameComponent.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

// Hears the platform SDK's answers and hands them on, from the first scene to the last. Each described handler
// is an answer's name. What they tell of account and identity is never logged.
class SDKManager : public GameComponent {
    VELMOR_CLASS(SDKManager);

    enum class LoginState {
        Success = 0,
        NoPermission = 1,
        SiganatureInvalid = 2,
        TimeOut = 3,
        GSS_AppidNotExist = 4,
        PlatformIdNotExist = 5,
        NoSupportPayment = 6,
        ServiceError = 9,
        ParamNotComplete = 10112,
        SessionCheckFailed = 20126,
    };

    static SDKManager* Instance() { return s_instance; }

    Signal<const std::string&> actOnLoginSuccess;  // the account, which is a secret
    Signal<LoginState> actOnLoginFailed;
    Signal<> actOnLogout;
    Signal<const std::string&> actOnAccountSwitchCallback;  // "0": nothing came of it
    std::function<void()> actOnGetBulletin;
    Signal<int, const std::string&> OnBindCallback;
    Signal<const std::string&> actOnAccountBindCallback, actOnAccountUnbindCallback;

    // Names of the outside accounts ("facebook") that this login is linked to.
    const std::map<std::string, std::string>& LinkedAccounts() const { return m_linkedAccounts; }
    void ShowLinkedAccounts() const;  // to the player model

    // Statistics of the start-up, which nothing depends on.
    static void ReportStep(const std::string& step);
    static void ReportLine(const std::string& line);
    // False, with a warning in the log, when the SDK refuses.
    static bool Call(const std::function<void()>& call);

    void OnCreated() override;
    void OnDestroyed() override;
    void Describe(Description& d) override;

private:
    void didLoginCallback(std::string account);
    void didLogoutCallback();
    void didLoginFailed();
    void didPaymentSuccess(std::string payId);
    void didPaymentFail(std::string payId);
    void onGetBulletinSuccessWithResult(std::string bulletins);
    void onGetBulletinFailed();
    void onEventBind(std::string codeAndText);
    void OnAccountBindCallback(std::string result) { actOnAccountBindCallback.Raise(result); }
    void OnAccountUnbindCallback(std::string result) { actOnAccountUnbindCallback.Raise(result); }
    void OnAccountSwitchCallback(std::string result) { actOnAccountSwitchCallback.Raise(result); }
    void ThirdBindResult(std::string channelAndName);
    void OnGetGoodsLocalInfoCallback(std::string prices);
    void OnAuthRealNameCallback(std::string result);
    void OnRealNameAuthCallback(std::string identity);
    // What nobody waits for.
    void onWxShareByUrlResult(std::string) { m_logger.Log("onWxShareByUrlResult"); }
    void OnCustomLogUploaded(std::string) {}
    void showBlock() { m_logger.Log("showBlock"); }
    void hideBlock() { m_logger.Log("hideBlock"); }
    void onAndroidBack() { m_logger.Log("onAndroidBack"); }

    static inline SDKManager* s_instance = nullptr;
    DebugLogger m_logger{"SDKManager"};
    std::map<std::string, std::string> m_linkedAccounts;
    int64_t m_account = 0;  // who logged in last
};

}  // namespace VelmorGames
