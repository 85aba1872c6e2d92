#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/template/Description.h"

namespace VelmorGames {

struct LoginRoleInfo {
    std::string role_name;
    int role_level = 0;
    int icon_heroid = 0;  // whose head is the icon
    void Describe(platform::Description& d);
};

// One of the account's roles.
struct LoginData {
    int serverid = 0;  // realm
    int level = 0;
    std::string last_logintime;  // "2021-03-01 09:00:00"
    LoginRoleInfo role_info;
    void Describe(platform::Description& d);
};

// What of the platform SDK's answer to a login counts for the game. The whole text is the account's token, so
// it is never logged.
struct LoginInfo {
    std::vector<LoginData> data;  // newest first
    int64_t gss_uid = 0;
    std::string signature;
    int status = 0;  // 0: logged in

    // Throws FormatError.
    static LoginInfo Parse(std::string_view json);
    void Describe(platform::Description& d);
};

}  // namespace VelmorGames
