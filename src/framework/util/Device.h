#pragma once

#include <string>

// Device and publisher, as the login sends them.
namespace VelmorGames::Utility {

std::string GetChannelId();  // "0001" when the SDK refuses
std::string GetDeviceId();
std::string GetDeviceModel();
std::string GetDeviceName();
std::string GetSdkPlatformId();
std::string GetSdkDeviceId();
std::string GetSdkLanguage();
std::string GetSdkCountry();
std::string GetNetwork();
std::string GetDeviceModelName();
std::string GetSystemVersion();
std::string GetInviteCode();  // "" when the SDK refuses

}  // namespace VelmorGames::Utility
