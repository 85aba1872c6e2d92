#include "server/PlayerState.h"

namespace VelmorGames::LocalServer {
namespace {

constexpr const char* LIBRARY = "Velmor.Server";

}  // namespace

void DescribeStored(Codec::StoredClass<Hero>& c) {
    c.Name("Hero", LIBRARY);
    c.Member("Index", &Hero::m_index);
    c.Member("Id", &Hero::m_id);
    c.Member("Level", &Hero::m_level);
    c.Member("Quality", &Hero::m_quality);
}

void DescribeStored(Codec::StoredClass<Gear>& c) {
    c.Name("Gear", LIBRARY);
    c.Member("Index", &Gear::m_index);
    c.Member("Id", &Gear::m_id);
    c.Member("HeroIndex", &Gear::m_heroIndex);
}

void DescribeStored(Codec::StoredClass<StageResult>& c) {
    c.Name("StageResult", LIBRARY);
    c.Member("Stars", &StageResult::m_stars);
    c.Member("Times", &StageResult::m_times);
}

void DescribeStored(Codec::StoredClass<PlayerState>& c) {
    c.Name("PlayerState", LIBRARY);
    c.Member("Id", &PlayerState::m_id);
    c.Member("Name", &PlayerState::m_name);
    c.Member("Gender", &PlayerState::m_gender);
    c.Member("HeadIcon", &PlayerState::m_headIcon);
    c.Member("Signature", &PlayerState::m_signature);
    c.Member("CreateTime", &PlayerState::m_createTime);
    c.Member("SerialNumber", &PlayerState::m_serialNumber);
    c.Member("Level", &PlayerState::m_level);
    c.Member("VipLevel", &PlayerState::m_vipLevel);
    c.Member("FreeRenames", &PlayerState::m_freeRenames);
    c.Member("LastIndex", &PlayerState::m_lastIndex);
    c.Member("Heroes", &PlayerState::m_heroes);
    c.Member("Gear", &PlayerState::m_gear);
    c.Member("Artifacts", &PlayerState::m_artifacts);
    c.Member("Items", &PlayerState::m_items);
    c.Member("Archive", &PlayerState::m_archive);
    c.Member("HeroBagPurchases", &PlayerState::m_heroBagPurchases);
    c.Member("Stages", &PlayerState::m_stages);
    c.Member("ChapterRewards", &PlayerState::m_chapterRewards);
    c.Member("ShownHeroes", &PlayerState::m_shownHeroes);
    c.Member("IdleSince", &PlayerState::m_idleSince);
}

}  // namespace VelmorGames::LocalServer
