/*
 * Passes questions about the device on to the application and those about the publisher to the
 * SDK, each time anew, without keeping answers. Only the channel and the invite code have a
 * substitute for a failing SDK; exceptions from the other SDK calls reach the caller.
 */
#include "framework/util/Device.h"

#include "framework/services/DebugLogger.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/app/Application.h"

namespace VelmorGames::Utility {

std::string GetChannelId() {
    try {
        return InterfaceSDK::getChannelId();
    } catch (const std::exception&) {
        // Unlike a failed invite code, this leaves no trace in the log.
        return "0001";
    }
}

std::string GetInviteCode() {
    try {
        return InterfaceSDK::getInviteCode();
    } catch (const std::exception& error) {
        // Logged here because the empty result alone looks the same as having no code.
        DebugLogger("Utility").ErrorFormat("Get invite code error, {0}.", error.what());
        return {};
    }
}

// clang-format off
std::string GetDeviceId() { return Application::DeviceId(); }
std::string GetDeviceModel() { return Application::DeviceModel(); }
std::string GetDeviceName() { return Application::DeviceName(); }
std::string GetSdkPlatformId() { return InterfaceSDK::getPlatformId(); }
std::string GetSdkDeviceId() { return InterfaceSDK::getDeviceId(); }
std::string GetSdkLanguage() { return InterfaceSDK::getLanguage(); }
std::string GetSdkCountry() { return InterfaceSDK::getCountry(); }
std::string GetNetwork() { return InterfaceSDK::getNetWork(); }
std::string GetDeviceModelName() { return InterfaceSDK::getDeviceModelName(); }
std::string GetSystemVersion() { return InterfaceSDK::getSystemVersion(); }
// clang-format on

}  // namespace VelmorGames::Utility
