#pragma once

#include <optional>

#include "features/playtime/RealAuthInfo.h"
#include "framework/kernel/SystemService.h"
#include "framework/mvvm/ViewModel.h"
#include "framework/services/DebugLogger.h"
#include "session/interfaces/PlayTimeRules.h"

namespace VelmorGames {

// The rules for minors: nobody plays without having said who they are, the young neither at night nor for
// long, and they spend little. In force while the server has such an event open. It counts time and money and
// knows the age; this decides, and tells the player.
class AntiAddictionManager : public SystemServiceComponent<AntiAddictionManager>, public PlayTimeRules {
    VELMOR_CLASS(AntiAddictionManager);

    // Who asks for names, and who counts the time. The game runs in the first one.
    enum class AuthTypeEnum { InGame = 0, InGameWithoutRealName = 1, SDK = 2, AntiAddictionOnly = 3 };
    // What the player may be told.
    enum class AuthEnum {
        UnAuth = 0,
        UnderAge = 1,
        OverRechargePer = 2,
        OverRechargeMonth = 3,
        OverRechargePer1 = 4,
        OverRechargeMonth1 = 5,
        UnAuthDemo = 6,
        Night = 7,
        OverTime = 8,
    };

    static constexpr int NIGHT_BEGIN = 22, DAY_BEGIN = 8;
    static constexpr double JUNIOR_SINGLE_PRICE = 50, JUNIOR_MONTH_PRICE = 200;
    static constexpr double NONAGE_SINGLE_PRICE = 100, NONAGE_MONTH_PRICE = 400;
    static constexpr const char* PREFS_AUTH_INFO = "RealNameAuth_";

    AuthTypeEnum AuthType = AuthTypeEnum::InGame;
    std::optional<RealAuthInfo> AuthInfo;  // none until somebody has said who they are
    int64_t EnterGameTime = 0;             // Unix ms, from which the local count begins

    // --- PlayTimeRules
    void UpdateAuthData(const Protocol::S2CPlayerRealNameAuthNtf& data) override;
    void UpdateAuthData(const std::string& id, const std::string& name, bool isGuest) override;
    void OnbindRealName() override;
    bool EnterCheck() override { return EnterCheck(nullptr, false); }
    bool CheckGameTime() override { return CheckGameTime(nullptr); }
    bool DetectGameCharge(const std::string& goodsPrice) override;
    void Reset() override;

    // The rules are in force.
    bool CheckAuthOpen() const;
    // Typed in by the player, and found right.
    void UpdateAuthData(const std::string& id, const std::string& name);
    // False keeps the player out. A view model ends the subscriptions that this begins.
    bool EnterCheck(ViewModel* viewModel, bool isLocalTimer);
    // False once play has to end.
    bool CheckGameTime(ViewModel* viewModel);
    // A minute of the local count.
    void CheckGameTime(bool isAnotherDay);
    void OnbindRealName(ViewModel* viewModel, const std::string& id, const std::string& name,
                        bool subResp) const;
    bool IsAuthAccount();
    // 0: kept; 1: not in this mode; -98: no name; -99: no identity number.
    int SetAuthInfo(const std::string& name, const std::string& idNum);
    bool IsHoliday(bool isLocal) const;
    static AuthAgeRangeEnum SetAgeRange(int age) { return IdentityRules::AgeRangeOf(age); }
    static AuthAgeRangeEnum SetAgeRange(const std::string& id) {
        return IdentityRules::AgeRangeOf(id, CurrentDateTime());
    }

    // --- Messages. Those of the rules come only while they are in force.
    // With `beAction` the game ends with it.
    static void ShowMsgBox(int contentTextId, const std::string& contentTextKey, bool beAction);
    void ShowConfirm(const std::string& msg, bool canCancel);
    void ShowAuthRealName(ViewModel* viewModel);
    void ShowUnAuthBox(ViewModel* viewModel, AuthEnum type, bool useSystemConfirm);
    void ShowAuthMessage(AuthEnum type);

    void ClearTimer() { m_timer.End(); }

    void OnCreated() override;
    void Setup() override;
    void OnDestroyed() override;

private:
    // Of the server's clock, as the player's own shows it.
    static platform::DateTime CurrentDateTime();
    static int64_t CurrentDateTimeUnix();
    static std::string UniqueKey();
    bool CheckId(const std::string& id) const {
        return AuthType == AuthTypeEnum::InGame && IdentityRules::CheckId(id);
    }

    bool DetectGameTimeBucket();
    bool DetectGameDurationTimeLogic(float dailyTime);
    void DetectGameDurationTime(int gameTime);
    void UpdateLastLoginGameTime();
    void SaveAuthInfo() const;
    void GetAuthInfo(const std::string& stored);
    bool Refuse(AuthEnum type);

    DebugLogger m_logger{"AntiAddictionManager"};
    platform::Subscription m_timer;
    bool m_isEnableAntiAddiction = false;  // somebody has said who they are: the server's numbers are theirs
    bool m_isCacheGuest = false;
    bool m_isGuest = false;
    bool m_tipsShown = false;
    int m_loadGameTime = 0;  // minutes that were played today before
};

}  // namespace VelmorGames
