/*
 * Turns the flat list of servers into tabs by continent and into the sorted rows of one tab.
 * Continents yields the tab names and RowsOf picks the servers for one; both go through
 * ContinentOf, so a server without a continent lands in the same group for each.
 */
#include "app/start/ServerListRules.h"

#include <algorithm>
#include <tuple>

#include "config/ServerInfo.h"

namespace VelmorGames {
namespace {

std::string Lower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return text;
}

}  // namespace

const std::string& NameOf(const ServerInfo& server) {
    return server.realmAlias.empty() ? server.realmName : server.realmAlias;
}

std::string ContinentOf(const ServerInfo& server) {
    return server.continent.empty() ? "Worldwide" : server.continent;
}

std::vector<std::string> Continents(const std::vector<const ServerInfo*>& servers) {
    std::vector<std::string> continents;
    for (const ServerInfo* const server : servers) {
        const std::string continent = ContinentOf(*server);
        if (std::ranges::find(continents, continent) == continents.end()) continents.push_back(continent);
    }
    return continents;
}

std::vector<ServerRow> RowsOf(std::string tab, const std::vector<const ServerInfo*>& servers,
                              const std::vector<ServerRecord>& records) {
    constexpr std::string_view MARK = "Toggle";
    // "ToggleEurope" and "EuropeToggle" both become "europe" after the next step.
    if (const size_t mark = tab.find(MARK); mark != std::string::npos) tab.erase(mark, MARK.size());
    tab = Lower(tab);
    std::vector<ServerRow> rows;
    for (const ServerInfo* const server : servers) {
        if (Lower(ContinentOf(*server)) != tab) continue;
        const auto record = std::ranges::find(records, server->realmId, &ServerRecord::ReamlId);
        // The row points into the caller's servers and records, so both must outlive the rows and
        // stay unchanged.
        rows.push_back({server, record == records.end() ? nullptr : &*record});
    }
    // Descending by login time, then by id. A missing record counts as an empty time, which is
    // less than any date: a role from "2021-03-01 09:00:00" comes first, then servers without a
    // role with ids 9 and 4.
    std::ranges::sort(rows, std::greater(), [](const ServerRow& row) {
        return std::tuple(row.Record ? row.Record->LastLoginTime : "", row.Server->id);
    });
    return rows;
}

}  // namespace VelmorGames
