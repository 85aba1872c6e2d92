#pragma once

#include <string>
#include <vector>

#include "app/start/PlayerPrefsX.h"

namespace VelmorGames {

struct ServerInfo;

// What players call a server.
const std::string& NameOf(const ServerInfo& server);
// "Worldwide" for a server that names no group.
std::string ContinentOf(const ServerInfo& server);
// Each group once, in the order of the servers.
std::vector<std::string> Continents(const std::vector<const ServerInfo*>& servers);

// The servers of one tab: those of the player's roles first, the last visited one before the others; then the
// newest. `tab` may be written in any case, and end or begin with "Toggle".
struct ServerRow {
    const ServerInfo* Server;
    const ServerRecord* Record;  // null without a role
};
std::vector<ServerRow> RowsOf(std::string tab, const std::vector<const ServerInfo*>& servers,
                              const std::vector<ServerRecord>& records);

}  // namespace VelmorGames
