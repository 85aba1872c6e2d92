#pragma once

#include <string>
#include <vector>

#include "protocol/arena.h"

namespace VelmorGames::LocalServer {

// A fight between two neighbours that can be watched.
struct Fight {
    std::string m_token;
    int32_t m_attacker = 0, m_defender = 0;  // as the neighbours are numbered
    bool m_isWon = false;                    // by the attacker
    Protocol::S2CBattleReportAck m_reports = {};
};

// The content's recorded fights by name, which is their token: "duel-2-5-won". Other files are left out, with a line
// on the console for damaged ones.
std::vector<Fight> LoadFights(const std::string& folder);
std::string TokenFor(int32_t attacker, int32_t defender, bool isWon);

}  // namespace VelmorGames::LocalServer
