/*
 * Maps the publisher's document onto ApplicationInfo and its servers, and answers two questions
 * about versions: where the update lies and whether the installed application is too old.
 */
#include "app/start/ApplicationInfo.h"

#include "framework/util/Utils.h"

namespace VelmorGames {

// The quoted names are the document's keys, so a renamed member must keep its string.
void ApplicationInfo::Server::Describe(platform::Description& d) {
    d.Field("isCommand", isCommand).Field("isNew", isNew).Field("message", message);
    d.Field("continent", continent).Field("timeZone", timeZone).Field("addressList", addressList);
    d.Field("id", id).Field("realmId", realmId).Field("realmName", realmName).Field("realmAlias", realmAlias);
    d.Field("ip", ip).Field("webURL", webURL).Field("port", port).Field("status", status);
}

void ApplicationInfo::Describe(platform::Description& d) {
    d.Field("log", log).Field("commentURL", commentURL).Field("updateURL", updateURL).Field("cdn", cdn);
    d.Field("status", status).Field("message", message).Field("inReview", inReview);
    d.Field("enableUpdate", enableUpdate).Field("enableUpdateTips", enableUpdateTips);
    d.Field("lastVersion", lastVersion).Field("appURL", appURL);
    d.Field("OrderRate", OrderRate).Field("OrderAmount", OrderAmount).Field("servers", servers);
}

std::string ApplicationInfo::UpdateAddress() const {
    constexpr std::string_view PLACE = "$version";
    std::string address = updateURL;
    for (size_t at = 0; (at = address.find(PLACE, at)) != std::string::npos; at += lastVersion.size())
        address.replace(at, PLACE.size(), lastVersion);
    return address;
}

bool NeedsNewApplication(std::string_view installed, std::string_view newest) {
    constexpr uint32_t FIRST_THREE = ~0xFFu;
    return (Utils::Ver2Int(installed) & FIRST_THREE) < (Utils::Ver2Int(newest) & FIRST_THREE);
}

}  // namespace VelmorGames
