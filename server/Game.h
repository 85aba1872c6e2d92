#pragma once

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <optional>
#include <random>
#include <vector>

#include "codec/Codec.h"
#include "config/Kinds.h"
#include "protocol/account.h"
#include "protocol/records.h"
#include "server/PlayerState.h"
#include "server/Tables.h"

namespace VelmorGames::LocalServer {

// Item ids that the rules name.
enum ItemId : int32_t {
    GOLD = GameDefines::GOOD_ITEM_ID,
    GEMS = GameDefines::CRYSTAL_ITEM_ID,
    PLAYER_EXP = GameDefines::PLAYER_EXP_ITEM_ID,
    GEAR_EXP = GameDefines::EQUIP_EXP_ITEM_ID,
    MIND_CRYSTALS = GameDefines::MIND_CRYSTAL_ITEM_ID,
    FRIENDSHIP = GameDefines::FRIEND_SHIP_ITEM_ID,
    VIP_POINTS = GameDefines::VIP_POINT_ITEM_ID,
    FAREWELL_BADGES = GameDefines::COMEMORATIVE_BADGES_ITEM_ID,
    CORE_POWER = GameDefines::CORE_POWER_ITEM_ID,
    RESET_CRYSTALS = GameDefines::RESET_CRYSTAL_ITEM_ID,
    ENERGY = GameDefines::ENERGY_ITEM_ID,
    HERO_EXP = GameDefines::HERO_EXP_ITEM_ID,
    LEVEL_CRYSTALS = GameDefines::MAGIC_CRYSTAL_ITEM_ID,
    SMALL_GEAR_STONE = GameDefines::IRON_DUST_ITEM_ID,
    CALL_CRYSTALS = GameDefines::SUMMON_CRYSTAL_ITEM_ID,
    PROFESSION_CRYSTALS = GameDefines::SUMMON_PROFESSION_ITEM_ID,
    BIG_GEAR_STONE = GameDefines::STAR_IRON_ITEM_ID,
};

constexpr int32_t WHOLE = 10000;  // of rates, chances and increases

constexpr int64_t HOUR_MS = 3600000, DAY_MS = 24 * HOUR_MS;
// Milliseconds that this machine's clock is ahead of UTC.
int32_t ZoneOffset(int64_t now);

constexpr int32_t PROFESSIONS = 6, GEAR_SLOTS = 4;
// The number of a piece as the table builds it.
constexpr int32_t GearId(int32_t profession, int32_t quality, int32_t level, int32_t slot) {
    return 300000 + profession * 10000 + quality * 100 + level * 10 + slot;
}

// These travel as the player's properties and never lie in the bag.
constexpr bool IsProperty(int32_t item) {
    return item == GOLD || item == GEMS || item == PLAYER_EXP || item == HERO_EXP;
}

// What the server counts: the conditions of tasks, and deeds that only have a limit.
enum class Deed : int32_t {
    BattleWon = TaskCondition::BattleWon,
    IdleRewards = TaskCondition::IdleRewards,
    Call = TaskCondition::Call,
    Training = TaskCondition::Training,
    FriendshipGiven = TaskCondition::FriendshipGiven,
    Bounty = TaskCondition::Bounty,
    DailyBox = TaskCondition::DailyBox,
    StageWon = TaskCondition::StageWon,
    HeroesOwned = TaskCondition::HeroesOwned,
    HeroLevel = TaskCondition::HeroLevel,
    QuickIdleRewards = 101,
    ShopRefresh,
    BountyRefresh,
    ArenaChallenge,
    ArenaRefresh,
    EnergyPurchase,
    Share,
    PointsForLending,
    // Within a week, as borrowed heroes are.
    BorrowedForStage,
    BorrowedForSupplies,
    BorrowedReturned,
};

using ItemType = Protocol::ItemChangeProto::ItemType;
// Whoever holds the account, for trying the rules for minors.
struct Holder {
    int32_t m_age = 0;
    int32_t m_minutes = 0, m_spent = 0;  // played today and spent this month, before this server began
};

// What a reply tells the player about gains and costs.
using Changes = std::vector<Protocol::ItemChangeProto>;

// The player and the rules that several answers share. Lives on the server's thread.
class Game {
public:
    using Clock = std::function<int64_t()>;  // milliseconds since 1970

    Game(const Tables& tables, Clock clock, uint32_t seed);

    const Tables& m_tables;
    PlayerState m_player;
    // Back after a lost connection: the next word may be one that has arrived before.
    bool m_hasReturned = false;

    // Goes on with a player from an earlier time, without what the tables no longer know, and with the artifacts that
    // they have come to give.
    void Adopt(PlayerState player);

    int64_t Now() const { return m_clock(); }
    // The day's number, when days begin at that time of the local clock: "21:00:00".
    int64_t DayNumber(const std::string& begin) const;
    // The next time that the clock shows the daily refresh.
    int64_t NextRefresh() const;
    // Forgets what belonged to an earlier day, week or month, and does what is due. Comes before each request
    // and several times a second while the player is here. What was paid for waits until somebody hears of it.
    void Tick(bool isHeard = true);
    void After(int32_t ms, std::function<void()> work) { m_later.push_back({Now() + ms, std::move(work)}); }

    // From 0 to below `count`.
    int32_t Random(int32_t count);
    // One of them by its weight; null when all weigh nothing.
    template <class Rows, class Weight>
    auto Draw(const Rows& rows, Weight weight) -> decltype(&*std::begin(rows)) {
        int32_t total = 0;
        for (const auto& row : rows)
            total += weight(row);
        int32_t at = Random(total);
        for (const auto& row : rows) {
            at -= weight(row);
            if (at < 0) return &row;
        }
        return nullptr;
    }

    // Sends a message that nobody asked for. It arrives before the answer under way.
    template <Codec::IsRecord T>
    void Push(const T& message) {
        m_push(T::RECORD_TYPE, &message);
    }
    std::function<void(const Codec::RecordType&, const void*)> m_push;
    int64_t m_enteredAt = 0;  // when the player was last told everything
    std::string m_language;   // of the player's game, as the login names it
    Protocol::S2CTimeSynchronizationAck m_lastBeat;
    std::optional<Holder> m_holder;  // the rules for minors are in force
    int64_t m_playedSince = 0;

    // --- Items and currencies.
    int64_t Count(int32_t item) const;
    // False, with nothing changed, when there are too few.
    bool Pay(int32_t item, int64_t count, Changes& changes);
    struct Price {
        int32_t m_item;
        int64_t m_count;
    };
    // All or nothing. Each item stands there once.
    bool PayAll(const std::vector<Price>& prices, Changes& changes);
    void GiveItem(int32_t item, int64_t count, Changes& changes);
    // Before an answer is told again: the player's full state has its items already.
    void TakeBack(Changes changes);
    // Rewards as the tables write them. Type 8 draws from a group.
    void Give(int32_t type, int32_t id, int32_t count, Changes& changes);
    template <class Rewards>
    void GiveAll(const Rewards& rewards, Changes& changes) {
        for (const auto& reward : rewards)
            Give(reward.Type, reward.Id, reward.Num, changes);
    }
    void GiveAll(const std::vector<Protocol::ThingProto>& rewards, Changes& changes) {
        for (const auto& reward : rewards)
            Give(int32_t(reward.Type), reward.Id, reward.Count, changes);
    }

    // --- Heroes, gear, artifacts. Null for an index that the player doesn't have.
    Hero* FindHero(int32_t index);
    Gear* FindGear(int32_t index);
    Gear* FindArtifact(int32_t index);
    const Template::HeroTemplate& RecordOf(const Hero& hero) const;
    const Template::EquipValueTemplate& ValueOf(const Gear& gear) const;
    // The piece that the hero wears there, or null.
    Gear* FindWorn(int32_t heroIndex, int32_t slot);
    // The references last until the next one is added or removed. Unknown ids throw std::out_of_range.
    Hero& AddHero(int32_t id, Changes& changes);
    Gear& AddGear(int32_t id, Changes& changes);
    Gear& AddArtifact(int32_t id, Changes& changes);
    // What the hero wore and what his levels have cost goes back to the player.
    void RemoveHero(int32_t index, Changes& changes);
    void TakeGearOff(const Hero& hero, Changes& changes);
    void RemoveGear(int32_t index, Changes& changes);
    // Tells how they are now.
    void Tell(const Hero& hero, Changes& changes) const;
    // Gives back what the hero's levels have cost, and makes it a beginner.
    void RefundLevels(Hero& hero, Changes& changes);
    // The player's heroes by level, quality and profession, the best first.
    std::vector<const Hero*> Ranked() const;

    // Heroes that the player has, each once, and empty places, which are below 1.
    bool IsLineup(const std::vector<int32_t>& indexes);

    bool IsNameShortEnough(const std::string& name) const;
    int32_t HeroBagSize() const;
    bool IsHeroBagFull() const { return int32_t(m_player.m_heroes.size()) >= HeroBagSize(); }

    // --- Progress.
    const Template::VIPLevelTemplate& Vip() const;
    void CountDeed(Deed deed, int32_t times = 1);
    int32_t DeedsToday(Deed deed) const;
    int32_t DeedsThisWeek(Deed deed) const;
    int32_t DeedsEver(Deed deed) const;
    // Of what can shrink again: how many heroes there are, and their highest level.
    int32_t DeedsNow(Deed deed) const;
    bool HasWon(int32_t stage) const;
    // A part of the game opens by level, VIP level or a stage, and without a row it is open from the start.
    bool IsOpen(int32_t function) const;
    // The last stage of the campaign that was won; 0 before the first.
    int32_t LastWonStage() const;
    // Refills by itself. False, with nothing changed, when there is too little.
    bool SpendEnergy(int32_t count);
    int32_t EnergyLimit() const;

private:
    void PutBeginningsRight();
    void RaiseLevel();
    void RefillEnergy();

    struct Later {
        int64_t m_time;
        std::function<void()> m_work;
    };

    Clock m_clock;
    std::mt19937 m_random;
    int64_t m_holderTold = 0;
    std::vector<Later> m_later;
};

}  // namespace VelmorGames::LocalServer
