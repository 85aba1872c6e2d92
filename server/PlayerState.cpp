/*
 * Describes to the codec how the player's state is stored: for each class a name, and for each
 * kept field a name and a pointer to the member. PlayerFile calls Codec::WriteStored and
 * Codec::ReadStored for a PlayerState, whose lists and maps hold the smaller classes described
 * before it. The strings are independent of the C++ names, so a field can be renamed in the code
 * without touching them, while changing a string changes the stored form. A new field is not
 * described until it gets a line here.
 */
#include "server/PlayerState.h"

namespace VelmorGames::LocalServer {
namespace {

// Goes with the class name in each description, so a change here affects all of them.
constexpr const char* LIBRARY = "Velmor.Server";

}  // namespace

// Whether a hero is the player's own has no entry, as IsOwn derives it from the index.
void DescribeStored(Codec::StoredClass<Hero>& c) {
    c.Name("Hero", LIBRARY);
    c.Member("Index", &Hero::m_index);
    c.Member("Id", &Hero::m_id);
    c.Member("Level", &Hero::m_level);
    c.Member("Quality", &Hero::m_quality);
    c.Member("IsLocked", &Hero::m_isLocked);
}

// Serves m_gear and m_artifacts alike, so a member added here is stored for both. A HeroIndex of 0
// means that nobody wears the piece.
void DescribeStored(Codec::StoredClass<Gear>& c) {
    c.Name("Gear", LIBRARY);
    c.Member("Index", &Gear::m_index);
    c.Member("Id", &Gear::m_id);
    c.Member("HeroIndex", &Gear::m_heroIndex);
    c.Member("Exp", &Gear::m_exp);
}

// The stage's number is not in here; it is the key in m_stages.
void DescribeStored(Codec::StoredClass<StageResult>& c) {
    c.Name("StageResult", LIBRARY);
    c.Member("Stars", &StageResult::m_stars);
    c.Member("Times", &StageResult::m_times);
}

// Six fields of the player share this form: day, week and ever, and the shop's day, week and
// month. Number tells which period the counts belong to, so it has to be stored with them.
void DescribeStored(Codec::StoredClass<Period>& c) {
    c.Name("Period", LIBRARY);
    c.Member("Number", &Period::m_number);
    c.Member("Counts", &Period::m_counts);
    c.Member("Fetched", &Period::m_fetched);
}

void DescribeStored(Codec::StoredClass<Order>& c) {
    c.Name("Order", LIBRARY);
    c.Member("ShopId", &Order::m_shopId);
    c.Member("Chosen", &Order::m_chosen);
    c.Member("Time", &Order::m_time);
    c.Member("Period", &Order::m_period);
    // Tells an order whose goods were handed over from one still waiting for them, also after the
    // state has been read again.
    c.Member("HasGoods", &Order::m_hasGoods);
}

// Rewards fetched with the pass and without it are in separate lists. The activity is the key in
// m_clubs.
void DescribeStored(Codec::StoredClass<Club>& c) {
    c.Name("Club", LIBRARY);
    c.Member("Level", &Club::m_level);
    c.Member("Score", &Club::m_score);
    c.Member("ResetTime", &Club::m_resetTime);
    c.Member("HasPass", &Club::m_hasPass);
    c.Member("Fetched", &Club::m_fetched);
    c.Member("FetchedAdvanced", &Club::m_fetchedAdvanced);
}

// Lists the fields of PlayerState by name; the protocol records among them are not described in
// this place.
void DescribeStored(Codec::StoredClass<PlayerState>& c) {
    c.Name("PlayerState", LIBRARY);
    c.Member("Account", &PlayerState::m_account);
    // A secret that goes into the file with the rest; WriteWhole creates that file for its owner
    // alone.
    c.Member("Device", &PlayerState::m_device);
    c.Member("Id", &PlayerState::m_id);
    c.Member("Name", &PlayerState::m_name);
    c.Member("Gender", &PlayerState::m_gender);
    c.Member("HeadIcon", &PlayerState::m_headIcon);
    c.Member("Signature", &PlayerState::m_signature);
    c.Member("CreateTime", &PlayerState::m_createTime);
    c.Member("SerialNumber", &PlayerState::m_serialNumber);
    c.Member("Level", &PlayerState::m_level);
    c.Member("FreeRenames", &PlayerState::m_freeRenames);
    c.Member("RetiresByItself", &PlayerState::m_retiresByItself);
    c.Member("Guides", &PlayerState::m_guides);
    // Belongs with the heroes, gear and artifacts below: indexes must stay unique in the player's
    // possession, so the count has to outlive a restart as they do.
    c.Member("LastIndex", &PlayerState::m_lastIndex);
    c.Member("Heroes", &PlayerState::m_heroes);
    c.Member("Gear", &PlayerState::m_gear);
    c.Member("Artifacts", &PlayerState::m_artifacts);
    c.Member("Items", &PlayerState::m_items);
    c.Member("Archive", &PlayerState::m_archive);
    c.Member("HeroBagPurchases", &PlayerState::m_heroBagPurchases);
    // These and the defenders are indexes of heroes, not ids, and mean something only beside the
    // stored Index of each hero.
    c.Member("ShownHeroes", &PlayerState::m_shownHeroes);
    c.Member("Defenders", &PlayerState::m_defenders);
    c.Member("Formations", &PlayerState::m_formations);
    c.Member("Links", &PlayerState::m_links);
    c.Member("LinksForCrystals", &PlayerState::m_linksForCrystals);
    c.Member("LinksForGems", &PlayerState::m_linksForGems);
    c.Member("MateGroups", &PlayerState::m_mateGroups);
    c.Member("AidHeroes", &PlayerState::m_aidHeroes);
    c.Member("Stages", &PlayerState::m_stages);
    c.Member("ChapterRewards", &PlayerState::m_chapterRewards);
    // The values are strings made by Pack, a record encoded and then put into Base64, and need
    // Unpack with the same record type.
    c.Member("SupplyReports", &PlayerState::m_supplyReports);
    c.Member("Survival", &PlayerState::m_survival);
    c.Member("Maze", &PlayerState::m_maze);
    c.Member("EnergyTime", &PlayerState::m_energyTime);
    c.Member("IdleSince", &PlayerState::m_idleSince);
    c.Member("BattleToken", &PlayerState::m_battleToken);
    c.Member("BattleStage", &PlayerState::m_battleStage);
    c.Member("BattleRival", &PlayerState::m_battleRival);
    // Holds the request's message number, a colon and the packed request, for example 1203: and
    // then Base64. IsBegunAgain compares the whole string and also wants a battle token, so both
    // must be stored for a repeated request to be recognised after a restart.
    c.Member("BegunBattle", &PlayerState::m_begunBattle);
    c.Member("EndedBattle", &PlayerState::m_endedBattle);
    c.Member("BattleAnswer", &PlayerState::m_battleAnswer);
    c.Member("ArenaScore", &PlayerState::m_arenaScore);
    c.Member("ArenaDay", &PlayerState::m_arenaDay);
    c.Member("ArenaSeason", &PlayerState::m_arenaSeason);
    c.Member("ArenaBattles", &PlayerState::m_arenaBattles);
    c.Member("Reports", &PlayerState::m_reports);
    c.Member("CallStage", &PlayerState::m_callStage);
    c.Member("CallNumber", &PlayerState::m_callNumber);
    c.Member("CallsWithoutPurple", &PlayerState::m_callsWithoutPurple);
    c.Member("CallProfession", &PlayerState::m_callProfession);
    c.Member("Wishes", &PlayerState::m_wishes);
    c.Member("Day", &PlayerState::m_day);
    c.Member("Week", &PlayerState::m_week);
    c.Member("Ever", &PlayerState::m_ever);
    c.Member("ShopDay", &PlayerState::m_shopDay);
    c.Member("ShopWeek", &PlayerState::m_shopWeek);
    c.Member("ShopMonth", &PlayerState::m_shopMonth);
    // Only the open orders are stored. m_delivered has no entry, so it starts empty whenever the
    // state is read.
    c.Member("Orders", &PlayerState::m_orders);
    c.Member("Offers", &PlayerState::m_offers);
    c.Member("Spent", &PlayerState::m_spent);
    // The part of Spent from before this month, so the two belong together.
    c.Member("SpentBefore", &PlayerState::m_spentBefore);
    c.Member("FirstPurchases", &PlayerState::m_firstPurchases);
    c.Member("VipRewards", &PlayerState::m_vipRewards);
    c.Member("MonthCards", &PlayerState::m_monthCards);
    c.Member("Stores", &PlayerState::m_stores);
    c.Member("Bounties", &PlayerState::m_bounties);
    c.Member("BountyLevel", &PlayerState::m_bountyLevel);
    c.Member("PersonalBounties", &PlayerState::m_personalBounties);
    c.Member("TeamBounties", &PlayerState::m_teamBounties);
    c.Member("Clubs", &PlayerState::m_clubs);
    c.Member("ActivityRewards", &PlayerState::m_activityRewards);
    c.Member("Mails", &PlayerState::m_mails);
    c.Member("Friends", &PlayerState::m_friends);
    c.Member("Blocked", &PlayerState::m_blocked);
    c.Member("GiftCodes", &PlayerState::m_giftCodes);
    c.Member("Chats", &PlayerState::m_chats);
    c.Member("Borrowed", &PlayerState::m_borrowed);
    c.Member("HeroAskedTime", &PlayerState::m_heroAskedTime);
    c.Member("Lent", &PlayerState::m_lent);
    c.Member("LendRequests", &PlayerState::m_lendRequests);
}

}  // namespace VelmorGames::LocalServer
