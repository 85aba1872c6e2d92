/*
 * Reads the SDK's login answer from JSON, with the names in Describe as keys. LoginRoleInfo is
 * also written with them.
 */
#include "app/start/LoginInfo.h"

#include <algorithm>

#include "platform/data/Records.h"

namespace VelmorGames {

void LoginRoleInfo::Describe(platform::Description& d) {
    d.Field("role_name", role_name).Field("role_level", role_level).Field("icon_heroid", icon_heroid);
}

void LoginData::Describe(platform::Description& d) {
    d.Field("serverid", serverid).Field("level", level).Field("last_logintime", last_logintime);
    d.Field("role_info", role_info);
}

void LoginInfo::Describe(platform::Description& d) {
    d.Field("data", data).Field("gss_uid", gss_uid).Field("signature", signature).Field("status", status);
}

LoginInfo LoginInfo::Parse(std::string_view json) {
    LoginInfo info;
    platform::FromJson(json, info);
    // Latest login first, as WantedRealm takes the front record: times 5, 9, 7 become 9, 7, 5.
    // Equal times keep their order.
    std::ranges::stable_sort(info.data, std::greater(), &LoginData::last_logintime);
    return info;
}

}  // namespace VelmorGames
