#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace VelmorGames {

// One game server, as the application-info document lists it. The fields are the document's.
struct ServerInfo {
    bool isCommand = false;
    bool isNew = false;
    std::string message{};    // shown while it is offline
    std::string continent{};  // group in the server list
    int32_t timeZone = 0;     // whole hours from UTC
    std::vector<std::string> addressList{};
    int32_t id = 0;
    int32_t realmId = 0;
    std::string realmName{};
    std::string realmAlias{};  // the name that players see
    std::string ip{};
    std::string webURL{};
    int32_t port = 0;
    int32_t status = 0;  // -1 offline, 0 to 3 open, 4 and above full

    bool IsOffline() const { return status < 0; }
    bool IsFull() const { return status > 3; }
};

}  // namespace VelmorGames
