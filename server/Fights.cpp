/*
 * Recorded fights are read from a folder: the file's name gives both numbers and the outcome, its
 * content the reports. TokenFor builds names of the same form, so that a fight can be found by who
 * fought and who won.
 */
#include "server/Fights.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "codec/Codec.h"

namespace VelmorGames::LocalServer {

std::string TokenFor(int32_t attacker, int32_t defender, bool isWon) {
    return "duel-" + std::to_string(attacker) + "-" + std::to_string(defender) + (isWon ? "-won" : "-lost");
}

std::vector<Fight> LoadFights(const std::string& folder) {
    std::vector<Fight> fights;
    std::error_code isMissing;
    // With the error code, a missing folder gives an empty list instead of an exception.
    for (const auto& entry : std::filesystem::directory_iterator(folder, isMissing)) {
        Fight fight{.m_token = entry.path().stem().string()};
        if (std::sscanf(fight.m_token.c_str(), "duel-%d-%d", &fight.m_attacker, &fight.m_defender) != 2)
            continue;
        fight.m_isWon = fight.m_token.ends_with("-won");
        std::ifstream file(entry.path(), std::ios::binary);
        const Codec::Bytes bytes{std::istreambuf_iterator<char>(file), {}};
        try {
            fight.m_reports = Codec::Decode<Protocol::S2CBattleReportAck>(bytes);
        } catch (const Codec::CodecError& error) {
            std::fprintf(stderr, "%s: %s\n", entry.path().c_str(), error.what());
            continue;
        }
        fights.push_back(std::move(fight));
    }
    // Folders have no fixed order. Tokens sort as text, so duel-10-2-won comes before
    // duel-2-5-won.
    std::ranges::sort(fights, {}, &Fight::m_token);
    return fights;
}

}  // namespace VelmorGames::LocalServer
