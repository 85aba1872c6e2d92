#pragma once

#include <string>
#include <vector>

#include "config/ServerInfo.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// What the publisher says about this release: switches, update addresses, servers. The fields are those of
// the document; missing ones keep their value.
struct ApplicationInfo {
    struct Server : ServerInfo {
        void Describe(platform::Description& d);
    };

    bool log = false;
    std::string commentURL;
    std::string updateURL;  // "$version" in it stands for lastVersion
    std::string cdn;
    int status = 0;  // -1: the game is down, and `message` says why
    std::string message;
    bool inReview = false, enableUpdate = false, enableUpdateTips = false;
    std::string lastVersion;
    std::string appURL;
    float OrderRate = 0, OrderAmount = 0;
    std::vector<Server> servers;

    std::string UpdateAddress() const;
    void Describe(platform::Description& d);
};

// A newer application is needed: the first three of the four numbers are behind. A text that is no version
// asks for nothing.
bool NeedsNewApplication(std::string_view installed, std::string_view newest);

}  // namespace VelmorGames
