#pragma once

#include <optional>
#include <string>

namespace VelmorGames {

// Calls to the publisher's platform SDK. Its answers arrive later, as calls of the receiver given to
// SdkBridge::SetReceiver. A refused call throws SdkError. Arguments are never logged.
struct InterfaceSDK {
    // --- Account
    static void login();
    static void logout();
    static void onLoginWithServer(const std::string& serverId, const std::string& serverName,
                                  const std::string& userId, const std::string& userName, int level,
                                  bool isAppstore, const std::string& secretKey, const std::string& roleInfo);
    static void pullUpSwitchLoginView();
    static void onSetServerId(const std::string& serverId);
    static void createRole(const std::string& nickName, const std::string& playerId);
    static void rolePush(const std::string& nickName, const std::string& playerId);
    static void levelup(int level);
    static void bindThirdAccount(const std::string& name);
    static void unbindThirdAccount(const std::string& name);
    static void switchThirdAccount(const std::string& name);
    static void createNewGameAccount();
    static void getThirdBindInfo(const std::string& name);
    static void RepairAccount() {}
    static void showRealNameAuth();
    static void authRealName(const std::string& realName, const std::string& idCard);

    // --- Shop, sharing, bulletins, logs
    static void paymentWithParameters(const std::string& productId, int index, const std::string& secreteData,
                                      const std::string& price, const std::string& productName,
                                      bool isReport);
    // What the game waits for since then, if anything: whoever shows or hides such a wait forgets it.
    struct Payment {
        std::string ProductId;
        float Waited = 0;  // seconds without an answer
    };
    static inline std::optional<Payment> AwaitedPayment;
    // False for news of an earlier one, while the player already pays for something else.
    static bool IsAwaited(const std::string& productId) {
        return !AwaitedPayment || productId.empty() || AwaitedPayment->ProductId == productId;
    }
    static void getGoodsLocalInfo(const std::string& goodIds);
    static void ShareTo(const std::string& raw, const std::string& platform);
    static void getBulletinList();
    static void uploadLog(const std::string& logJson);
    static void uploadCustomLog(const std::string& log);

    // --- Device and channel; "" when the SDK says nothing
    static std::string getSystemVersion();
    static std::string getDeviceId();
    static std::string getPlatformId();
    static std::string getLanguage();
    static std::string getCountry();
    static std::string getChannelId();
    static std::string getNetWork();
    static std::string getDeviceModelName();
    static std::string getInviteCode();
    static std::string getSDCardPath();  // the application's own data folder
};

}  // namespace VelmorGames
