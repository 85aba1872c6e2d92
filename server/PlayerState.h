#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "codec/StoredObject.h"

namespace VelmorGames::LocalServer {

// A thing's index is its number in this player's possession; no two things share one.
struct Hero {
    int32_t m_index = 0;
    int32_t m_id = 0;
    int32_t m_level = 1;
    int32_t m_quality = 0;
};

// A piece of gear, or an artifact. 0: nobody wears it.
struct Gear {
    int32_t m_index = 0;
    int32_t m_id = 0;
    int32_t m_heroIndex = 0;
};

struct StageResult {
    int32_t m_stars = 0;
    int32_t m_times = 0;
};

// All that is known about the player, as it is kept in the file. Times are milliseconds since 1970.
struct PlayerState {
    std::string m_id;
    std::string m_name;  // empty until the player has chosen one
    int32_t m_gender = 0;
    int32_t m_headIcon = 0;  // a hero's id
    std::string m_signature;
    int64_t m_createTime = 0;
    int32_t m_serialNumber = 0;
    int32_t m_level = 1;
    int32_t m_vipLevel = 0;
    int32_t m_freeRenames = 1;

    int32_t m_lastIndex = 0;
    std::vector<Hero> m_heroes;
    std::vector<Gear> m_gear;
    std::vector<Gear> m_artifacts;
    std::map<int32_t, int64_t> m_items;  // by id; currencies and experience too
    std::map<int32_t, bool> m_archive;   // every hero ever owned, and whether its reward was fetched
    int32_t m_heroBagPurchases = 0;

    std::map<int32_t, StageResult> m_stages;
    std::map<int32_t, std::vector<int32_t>> m_chapterRewards;  // fetched ones, by chapter
    std::vector<int32_t> m_shownHeroes;                        // indexes
    int64_t m_idleSince = 0;
};

void DescribeStored(Codec::StoredClass<Hero>& c);
void DescribeStored(Codec::StoredClass<Gear>& c);
void DescribeStored(Codec::StoredClass<StageResult>& c);
void DescribeStored(Codec::StoredClass<PlayerState>& c);

}  // namespace VelmorGames::LocalServer
