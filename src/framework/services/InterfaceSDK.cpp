/*
 * Passes the game's requests to the platform SDK as a method name with a list of values. Two
 * helpers do the work: one makes the call and turns a missing result into an empty text, the other
 * logs a fixed note first. The getters return that text and the other methods drop it. Only a
 * payment leaves state behind, the record of the product that the game waits for.
 */
#include "framework/services/InterfaceSDK.h"

#include "platform/app/Application.h"
#include "platform/log/Log.h"
#include "platform/sdk/SdkBridge.h"

namespace VelmorGames {
namespace {

using platform::SdkArguments;

// The method name is plain text that the compiler can't check against the SDK, so a misspelled one
// shows only at run time. An empty result may mean an empty answer or none.
std::string Call(const char* method, const SdkArguments& arguments = {}) {
    return platform::SdkBridge::Call(method, arguments).value_or("");
}

// The note is written before the call, so it stands in the log even when the call throws. Keep it
// a fixed text: the arguments beside it can hold a secret key or a player's data.
std::string CallWithNote(const char* note, const char* method, const SdkArguments& arguments = {}) {
    platform::Log::Plain(note);
    return Call(method, arguments);
}

}  // namespace

// clang-format off
void InterfaceSDK::login() { CallWithNote("login android, InterfaceSDK", "login"); }
void InterfaceSDK::logout() { CallWithNote("logout android, InterfaceSDK", "logout"); }
void InterfaceSDK::pullUpSwitchLoginView() { Call("pullUpSwitchLoginView"); }
void InterfaceSDK::onSetServerId(const std::string& serverId) { Call("onSetServerId", {serverId}); }
void InterfaceSDK::levelup(int level) { CallWithNote("level up ....", "levelup", {level}); }
void InterfaceSDK::bindThirdAccount(const std::string& name) { Call("bindThirdAccount", {name}); }
void InterfaceSDK::unbindThirdAccount(const std::string& name) { Call("unbindThirdAccount", {name}); }
void InterfaceSDK::switchThirdAccount(const std::string& name) { Call("switchThirdAccount", {name}); }
void InterfaceSDK::createNewGameAccount() { Call("createNewGameAccount"); }
void InterfaceSDK::getThirdBindInfo(const std::string& name) { Call("getThirdBindInfo", {name}); }
// The SDK's name differs from the method's here, as it does in createRole. The text in quotes is
// what counts, so renaming the method must leave it alone.
void InterfaceSDK::showRealNameAuth() { Call("bindRealName"); }
// The ids travel as one text and are not split here.
void InterfaceSDK::getGoodsLocalInfo(const std::string& goodIds) { Call("getGoodsLocalInfo", {goodIds}); }
void InterfaceSDK::getBulletinList() { Call("getBulletinList"); }
void InterfaceSDK::uploadLog(const std::string& logJson) { Call("uploadLog", {logJson}); }
void InterfaceSDK::uploadCustomLog(const std::string& log) { Call("uploadCustomLog", {log}); }

std::string InterfaceSDK::getSystemVersion() { return CallWithNote("GetSystemVersion android, InterfaceSDK", "getSystemVersion"); }
std::string InterfaceSDK::getDeviceId() { return CallWithNote("getDeviceId android, InterfaceSDK", "getDeviceId"); }
std::string InterfaceSDK::getPlatformId() { return CallWithNote("getPlatformId android, InterfaceSDK", "getPlatformId"); }
std::string InterfaceSDK::getLanguage() { return CallWithNote("getLanguage android, InterfaceSDK", "getLanguage"); }
std::string InterfaceSDK::getCountry() { return CallWithNote("getCountry android, InterfaceSDK", "getCountry"); }
std::string InterfaceSDK::getChannelId() { return CallWithNote("getChannelId android, InterfaceSDK", "getChannelId"); }
std::string InterfaceSDK::getNetWork() { return CallWithNote("getNetWork android, InterfaceSDK", "getNetWork"); }
std::string InterfaceSDK::getDeviceModelName() { return CallWithNote("getDeviceModelName android,InterfaceSDK", "getDeviceModelName"); }
std::string InterfaceSDK::getInviteCode() { return Call("getInviteCode"); }
// The one getter that doesn't ask the SDK, so it leaves no note in the log.
std::string InterfaceSDK::getSDCardPath() { return platform::Application::DataFolder(); }
// clang-format on

void InterfaceSDK::onLoginWithServer(const std::string& serverId, const std::string& serverName,
                                     const std::string& userId, const std::string& userName, int level,
                                     bool isAppstore, const std::string& secretKey,
                                     const std::string& roleInfo) {
    // The list carries values without names, so their order is the whole contract. Most of them
    // are texts, and two swapped ones would still compile.
    CallWithNote("onLoginWithServer, InterfaceSDK", "onLoginWithServer",
                 {serverId, serverName, userId, userName, level, isAppstore, secretKey, roleInfo});
}

void InterfaceSDK::createRole(const std::string& nickName, const std::string& playerId) {
    // Carries the same two values as rolePush; only the SDK's method name tells a new role from
    // the other push.
    CallWithNote("create role ....", "createRolePush", {nickName, playerId});
}

void InterfaceSDK::rolePush(const std::string& nickName, const std::string& playerId) {
    CallWithNote("push role ....", "rolePush", {nickName, playerId});
}

void InterfaceSDK::authRealName(const std::string& realName, const std::string& idCard) {
    // Goes through Call, so not even a note of this request is logged.
    Call("authRealName", {realName, idCard});
}

void InterfaceSDK::paymentWithParameters(const std::string& productId, int index,
                                         const std::string& secreteData, const std::string& price,
                                         const std::string& productName, bool isReport) {
    // Set before the call, so that an answer finds it however early it comes. A second payment
    // replaces the first: after "a" and then "b", IsAwaited is false for "a" but true for "b" and
    // for an empty id. The waiting time starts again at 0, and the record stays when the call
    // throws.
    AwaitedPayment = Payment{productId};
    CallWithNote("paymentWithParameters, InterfaceSDK", "paymentWithParameters",
                 {productId, index, secreteData, price, productName, isReport});
}

void InterfaceSDK::ShareTo(const std::string& raw, const std::string& platform) {
    Call("shareTo", {raw, platform});
}

}  // namespace VelmorGames
