#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "codec/Base64.h"
#include "codec/Codec.h"
#include "codec/StoredObject.h"
#include "protocol/arena.h"
#include "protocol/bounty.h"
#include "protocol/chat_mail.h"
#include "protocol/formation.h"
#include "protocol/friends.h"
#include "protocol/mate_groups.h"
#include "protocol/modes.h"
#include "protocol/shop.h"

namespace VelmorGames::LocalServer {

// A thing's index is its number in this player's possession; no two things share one.
struct Hero {
    int32_t m_index = 0;
    int32_t m_id = 0;
    int32_t m_level = 1;
    int32_t m_quality = 0;
    bool m_isLocked = false;

    bool IsOwn() const { return m_index > 0; }  // else a neighbour's, lent or looked at
};

// A piece of gear, or an artifact. Hero 0: nobody wears it.
struct Gear {
    int32_t m_index = 0;
    int32_t m_id = 0;
    int32_t m_heroIndex = 0;
    int32_t m_exp = 0;  // towards the next level
};

struct StageResult {
    int32_t m_stars = 0;  // none until it is won
    int32_t m_times = 0;
};

// What is counted and fetched within a day, a week or a month, and forgotten with it.
struct Period {
    int64_t m_number = 0;                 // which day, week or month
    std::map<int32_t, int32_t> m_counts;  // by Deed, or by the shop's rows
    std::vector<int32_t> m_fetched;       // rewards, by the table's numbers
};

// A sale that the player is paying for.
struct Order {
    int32_t m_shopId = 0;
    std::vector<int32_t> m_chosen;  // contents
    int64_t m_time = 0;
    int64_t m_period = 0;     // which day, week or month it counts for
    bool m_hasGoods = false;  // only the payment is still to be confirmed
};

struct Club {
    int32_t m_level = 1;
    int32_t m_score = 0;
    int64_t m_resetTime = 0;
    bool m_hasPass = false;
    std::vector<int32_t> m_fetched = {}, m_fetchedAdvanced = {};
};

// Records that are too large to be kept field by field.
template <Codec::IsRecord T>
std::string Pack(const T& record) {
    return Codec::ToBase64(Codec::Encode(record));
}
template <Codec::IsRecord T>
T Unpack(const std::string& packed) {
    return Codec::Decode<T>(Codec::FromBase64(packed));
}

// All that is known about the player, as it is kept in the file. Times are milliseconds since 1970. What the
// rules only hand out again is kept in the protocol's own records.
struct PlayerState {
    int64_t m_account = 0;  // the platform's number; 0 until somebody logs in
    // The account's, and a secret: its number alone can be guessed. Empty until somebody logs in.
    std::string m_device;
    std::string m_id;
    std::string m_name;  // empty until the player has chosen one
    int32_t m_gender = 0;
    int32_t m_headIcon = 0;  // a hero's id
    std::string m_signature;
    int64_t m_createTime = 0;
    int32_t m_serialNumber = 0;
    int32_t m_level = 1;
    int32_t m_freeRenames = 1;
    bool m_retiresByItself = false;  // common heroes that a call brings
    std::vector<int32_t> m_guides;   // finished ones

    int32_t m_lastIndex = 0;
    std::vector<Hero> m_heroes;
    std::vector<Gear> m_gear;
    std::vector<Gear> m_artifacts;
    std::map<int32_t, int64_t> m_items;  // by id; currencies and experience too
    std::map<int32_t, bool> m_archive;   // every hero ever owned, and whether its reward was fetched
    int32_t m_heroBagPurchases = 0;

    std::vector<int32_t> m_shownHeroes, m_defenders;  // indexes
    std::vector<Protocol::FormationInfoProto> m_formations;
    std::vector<Protocol::MindlinkInfoProto> m_links;
    int32_t m_linksForCrystals = 0, m_linksForGems = 0;  // bought ones
    std::vector<Protocol::MateGroupItemProto> m_mateGroups;
    std::vector<Protocol::AidHeroInfoProto> m_aidHeroes;

    std::map<int32_t, StageResult> m_stages;
    std::map<int32_t, std::vector<int32_t>> m_chapterRewards;  // fetched ones, by chapter
    std::map<int32_t, std::string> m_supplyReports;            // by chapter, packed
    std::vector<Protocol::SurvivalDulicateItemProto> m_survival;
    Protocol::S2CMazeInfoAck m_maze;
    int64_t m_energyTime = 0;
    int64_t m_idleSince = 0;

    std::string m_battleToken;                  // of the battle under way
    int32_t m_battleStage = 0;                  // 0 in the arena
    std::string m_battleRival;                  // there; nobody when it's for a place
    std::string m_begunBattle;                  // with which words; see IsBegunAgain
    std::string m_endedBattle, m_battleAnswer;  // the last battle's token and the packed answer to its result
    int32_t m_arenaScore = 0;
    int64_t m_arenaDay = 0, m_arenaSeason = 0;  // the last one to be rewarded; the present one's end
    std::vector<Protocol::S2CPvpBattleListAck::BattleItem> m_arenaBattles;
    std::map<std::string, std::string> m_reports;  // by token, packed

    int32_t m_callStage = 0, m_callNumber = 0;  // boxes reached, and calls towards the next one
    int32_t m_callsWithoutPurple = 0;
    int32_t m_callProfession = 1;
    std::vector<int32_t> m_wishes;  // heroes' ids

    Period m_day, m_week, m_ever;               // by the game's own time of the daily refresh
    Period m_shopDay, m_shopWeek, m_shopMonth;  // by the calendar
    std::vector<Order> m_orders, m_delivered;   // these are kept for a moment: see IsAskedAgain
    std::vector<Protocol::S2CTimeLimitPackageNtf::TimeLimitPackagItem> m_offers;  // the last one of each kind
    double m_spent = 0, m_spentBefore = 0;                                        // money; before this month
    std::vector<int32_t> m_firstPurchases;                                        // shop rows
    std::vector<int32_t> m_vipRewards;                                            // fetched ones, by level
    std::vector<Protocol::MonthCardProto> m_monthCards;
    std::map<int32_t, Protocol::S2CExchangeStoreListAck> m_stores;  // by kind
    std::vector<Protocol::BountyTaskInfoProto> m_bounties;
    int32_t m_bountyLevel = 1;
    int32_t m_personalBounties = 0, m_teamBounties = 0;  // finished ones towards the next level
    std::map<int32_t, Club> m_clubs;                     // by activity
    std::map<int32_t, int32_t> m_activityRewards;        // how often fetched

    std::vector<Protocol::MailItemProto> m_mails;
    Protocol::FriendInfoProto m_friends;
    std::vector<std::string> m_blocked;    // players' ids
    std::vector<std::string> m_giftCodes;  // used ones, and what else has brought a gift
    std::vector<Protocol::ChatMessageItemProto> m_chats;
    std::vector<Protocol::BorrowHeroItemProto> m_borrowed;
    int64_t m_heroAskedTime = 0;  // when the player asked for the last one of them
    std::vector<Protocol::LendHeroItemProto> m_lent;
    std::vector<Protocol::BorrowHeroNoticeProto> m_lendRequests;
};

template <Codec::IsRecord Request>
std::string PackBeginning(const Request& request) {
    return std::to_string(Request::MESSAGE_ID) + ":" + Pack(request);
}
// Who didn't hear the answer begins the same battle again, and pays nothing a second time.
template <Codec::IsRecord Request>
bool IsBegunAgain(const PlayerState& player, const Request& request) {
    return !player.m_battleToken.empty() && player.m_begunBattle == PackBeginning(request);
}

void DescribeStored(Codec::StoredClass<Hero>& c);
void DescribeStored(Codec::StoredClass<Gear>& c);
void DescribeStored(Codec::StoredClass<StageResult>& c);
void DescribeStored(Codec::StoredClass<Period>& c);
void DescribeStored(Codec::StoredClass<Order>& c);
void DescribeStored(Codec::StoredClass<Club>& c);
void DescribeStored(Codec::StoredClass<PlayerState>& c);

}  // namespace VelmorGames::LocalServer
