/*
 * Keeps one player's state in m_player and changes it by rules read from the tables. Adopt takes a
 * stored state in and drops what the tables don't know; after that, Tick moves time on, closing
 * tasks, beginning new days, weeks and months, and running work that has fallen due. Methods that
 * give or take things write what they did into a caller's Changes list, while level gifts and
 * energy are pushed to the client at once. Heroes, gear and artifacts refer to each other by
 * index, so removing a hero also clears its index elsewhere.
 */
#include "server/Game.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <stdexcept>
#include <tuple>
#include <utility>

#include "base/Utf8.h"
#include "protocol/heroes.h"
#include "protocol/modes.h"
#include "server/Friends.h"
#include "server/Records.h"
#include "server/answers/Activities.h"
#include "server/answers/Arena.h"
#include "server/answers/Bounties.h"
#include "server/answers/Mail.h"
#include "server/answers/Maze.h"
#include "server/answers/Shop.h"
#include "server/answers/Tasks.h"

namespace VelmorGames::LocalServer {
namespace {

constexpr int64_t ENERGY_INTERVAL_MS = 300000;  // the item's description tells it
constexpr int32_t PAIRS = 3;                    // of professions

// The pointer leads into the vector itself, so adding to or erasing from that list makes it
// invalid. Null when no entry has the index.
template <class T>
T* FindByIndex(std::vector<T>& list, int32_t index) {
    const auto place = std::ranges::find(list, index, &T::m_index);
    return place == list.end() ? nullptr : &*place;
}

// Turns a failed table lookup into std::out_of_range, so that callers can go on with a reference
// instead of testing for null.
template <class T>
const T& Known(const T* record, const char* what, int32_t id) {
    if (!record) throw std::out_of_range("There is no " + std::string(what) + " " + std::to_string(id) + ".");
    return *record;
}

// "05:00:00"
int64_t ParseTimeOfDay(const std::string& text) {
    // The seconds are ignored, and what can't be read stays 0. "05:00:00" gives 5 * 60 minutes,
    // which is 18000000 ms.
    int hours = 0, minutes = 0;
    std::sscanf(text.c_str(), "%d:%d", &hours, &minutes);
    return (hours * 60 + minutes) * int64_t(60000);
}

// The first of January 1970 was a Thursday.
int64_t WeekOf(int64_t day) {
    // The 3 moves the change of week to Monday: day 3, a Sunday, gives 6 / 7 = 0, and day 4 gives
    // 7 / 7 = 1.
    return (day + 3) / 7;
}

// Months counted from January 1900, so that December and the next January differ by one. The zone
// is already added to localMs, hence gmtime_r and not localtime_r, which would add it twice.
int64_t MonthOf(int64_t localMs) {
    const std::time_t seconds = localMs / 1000;
    std::tm date{};
    gmtime_r(&seconds, &date);
    return date.tm_year * int64_t(12) + date.tm_mon;
}

// With each day it is the next pair's turn.
void ChangeCalledProfessions(Game& game, int64_t days) {
    int32_t& pair = game.m_player.m_callProfession;
    // Pairs count from 1 but the remainder from 0, hence the step down and up again. From pair 3,
    // one day later: (2 + 1) % 3 + 1 = 1. A clock set back counts as no days and leaves the pair
    // as it is.
    pair = int32_t((pair - 1 + std::max<int64_t>(days, 0)) % PAIRS) + 1;
}

// Whether it is a new one.
bool Begin(Period& period, int64_t number) {
    // Any other number begins a new period, an earlier one too. Its counts are cleared, so whoever
    // still needs the old ones must read them before this call.
    if (period.m_number == number) return false;
    period = {};
    period.m_number = number;
    return true;
}

// Some steps of last light didn't always bring one. Whoever collected them then gets it now.
void GiveMissedArtifacts(Game& game) {
    Changes changes;  // the full state tells them
    for (const auto& record : game.m_player.m_survival) {
        for (const int32_t id : record.RewardPickedIds) {
            const auto* const step = game.m_tables.m_survivalTasks.Find(id);
            // A step that has since left the tables is passed over.
            if (!step) continue;
            for (const auto& reward : step->Rewardss) {
                constexpr int32_t STARS = 100;  // of one kind; see the table
                // Whole division drops the last two digits, so 1203 and 1205 are both of kind 12.
                // An artifact of the same kind with other stars therefore counts as owned, and a
                // second call gives nothing more for that kind.
                const auto isAlike = [&](const Gear& own) { return own.m_id / STARS == reward.Id / STARS; };
                if (reward.Type == int32_t(ItemType::Artifact) &&
                    std::ranges::none_of(game.m_player.m_artifacts, isAlike))
                    game.AddArtifact(reward.Id, changes);
            }
        }
    }
}

// Looks the deed up without creating an entry for it; one that was never counted is 0.
int32_t CountOf(const Period& period, Deed deed) {
    const auto place = period.m_counts.find(int32_t(deed));
    return place == period.m_counts.end() ? 0 : place->second;
}

}  // namespace

// Until another handler takes its place, m_push does nothing with what it gets. The same seed
// gives the same sequence of random numbers.
Game::Game(const Tables& tables, Clock clock, uint32_t seed)
    : m_tables(tables),
      m_push([](const Codec::RecordType&, const void*) {}),
      m_clock(std::move(clock)),
      m_random(seed) {
    m_playedSince = m_holderTold = Now();
}

// A number from 0 to count - 1. A count of 1 or less gives 0 without touching the generator, as
// the distribution must not get an upper bound below its lower one.
int32_t Game::Random(int32_t count) {
    return count <= 1 ? 0 : std::uniform_int_distribution<int32_t>(0, count - 1)(m_random);
}

void Game::Adopt(PlayerState player) {
    m_player = std::move(player);
    // RecordOf and ValueOf throw for an id without a table record, so such entries have to go
    // before anything asks for theirs.
    std::erase_if(m_player.m_heroes, [this](const Hero& hero) { return !m_tables.m_heroes.Find(hero.m_id); });
    std::erase_if(m_player.m_gear, [this](const Gear& gear) { return !m_tables.m_gear.Find(gear.m_id); });
    std::erase_if(m_player.m_artifacts,
                  [this](const Gear& one) { return !m_tables.m_artifacts.Find(one.m_id); });
    std::erase_if(m_player.m_bounties,
                  [this](const auto& task) { return !m_tables.m_bounties.Find(task.TaskId); });
    // A damaged file may hold others, which lead out of the tables.
    m_player.m_level = std::max(m_player.m_level, 1);
    m_player.m_callStage = std::max(m_player.m_callStage, 0);
    // ChangeCalledProfessions relies on a pair from 1 to PAIRS; a 0 would make its remainder
    // negative.
    m_player.m_callProfession = std::clamp(m_player.m_callProfession, 1, PAIRS);
    GiveMissedArtifacts(*this);
}

// --- Time

int32_t ZoneOffset(int64_t now) {
    // Asked for a given moment and not once for good, since summer time changes the offset.
    const std::time_t seconds = now / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    return int32_t(local.tm_gmtoff * 1000);
}

// The coming refresh in UTC milliseconds. The offset shifts time so that a game day begins at a
// multiple of DAY_MS. With a zone of +1 h and a refresh at 05:00 it is -4 h: at 03:00 UTC the
// shifted time is 23:00 of the day before, whose end, shifted back, is 04:00 UTC, or 05:00 local.
int64_t Game::NextRefresh() const {
    const int64_t offset = ZoneOffset(Now()) - ParseTimeOfDay(m_tables.m_global.DailyRefreshTime);
    return ((Now() + offset) / DAY_MS + 1) * DAY_MS - offset;
}

// Days since 1970 in local time, where each one starts at the time of day in begin and not at
// midnight. With "05:00", 04:59 still belongs to the day before.
int64_t Game::DayNumber(const std::string& begin) const {
    return (Now() + ZoneOffset(Now()) - ParseTimeOfDay(begin)) / DAY_MS;
}

// What has begun by a clock that was ahead begins now: else nothing would come in, come home or be answered until it is
// that late again. A damaged file may hold times before 1970.
void Game::PutBeginningsRight() {
    // Brings a time into the range from 0 to now. The clock is read once, so that all of them are
    // held against the same moment.
    const auto putRight = [now = Now()](int64_t& time) { time = std::min(std::max<int64_t>(time, 0), now); };
    for (int64_t* const time : {&m_player.m_createTime, &m_player.m_energyTime, &m_player.m_idleSince,
                                &m_player.m_heroAskedTime, &m_enteredAt, &m_playedSince, &m_holderTold})
        putRight(*time);
    for (Order& order : m_player.m_orders)
        putRight(order.m_time);
    for (auto& task : m_player.m_bounties)
        putRight(task.StartTime);
    for (auto& request : m_player.m_friends.MyAddNotices)
        putRight(request.Time);
    for (auto& one : m_player.m_friends.Friends)
        putRight(one.LastSendTime);
}

void Game::Tick(bool isHeard) {
    // Comes first because the steps below, such as RefillEnergy, measure from these times.
    PutBeginningsRight();
    const int64_t local = Now() + ZoneOffset(Now());
    const int64_t day = DayNumber(m_tables.m_global.DailyRefreshTime), lastDay = m_player.m_day.m_number;
    // Has to run before Begin, which clears the counts of the day and the week that are ending.
    EndTasks(*this, lastDay != day, m_player.m_week.m_number != WeekOf(day));
    if (Begin(m_player.m_day, day)) {
        // A last day of 0 means that no day has begun for this player yet, so there is no turn to
        // pass on.
        if (lastDay) ChangeCalledProfessions(*this, day - lastDay);
        CountMonthCards(*this, int(day - lastDay));
        BeginFriendsDay(*this);
        AttackDefenders(*this);
        BeginBountyDay(*this);
        RemoveOldMails(*this);
    }
    if (Begin(m_player.m_week, WeekOf(day))) BeginFriendsWeek(*this);
    // The shop's periods turn at local midnight, while the day and week above turn at the daily
    // refresh time.
    Begin(m_player.m_shopDay, local / DAY_MS);
    Begin(m_player.m_shopWeek, WeekOf(local / DAY_MS));
    // Remembers the total at the start of the month, so that m_spent less m_spentBefore is what
    // this month has added.
    if (Begin(m_player.m_shopMonth, MonthOf(local))) m_player.m_spentBefore = m_player.m_spent;
    RefillEnergy();
    RewardArenaRank(*this);
    LetNeighboursAct(*this);
    MakeOffers(*this);
    CloseMaze(*this);
    BeginClubSeasons(*this);
    EndEvents(*this);
    EndFirstWeek(*this);
    if (isHeard) DeliverOrders(*this);
    // While somebody is listening, the holder's record goes out at most once a minute.
    if (constexpr int64_t MINUTE_MS = 60000; isHeard && m_holder && Now() - m_holderTold >= MINUTE_MS) {
        m_holderTold = Now();
        Push(HolderRecord(*this));
    }

    // Due work is moved out of m_later before any of it runs, because a piece of work may itself
    // put something off and so change the list during the walk. It runs in the order in which it
    // stood there.
    std::vector<Later> due;
    for (size_t i = 0; i < m_later.size();) {
        if (m_later[i].m_time > Now()) {
            // The position moves on only here: after an erase the next entry has already slid into
            // place i.
            ++i;
        } else {
            due.push_back(std::move(m_later[i]));
            m_later.erase(m_later.begin() + ptrdiff_t(i));
        }
    }
    for (const Later& later : due)
        later.m_work();
}

// --- Items and currencies

int64_t Game::Count(int32_t item) const {
    const auto place = m_player.m_items.find(item);
    return place == m_player.m_items.end() ? 0 : place->second;
}

// False leaves everything as it was: for a negative count, or when there is too little. Paying 0
// succeeds, but neither reports a change nor scores for the clubs.
bool Game::Pay(int32_t item, int64_t count, Changes& changes) {
    if (count < 0 || Count(item) < count) return false;
    if (count == 0) return true;
    int64_t& have = m_player.m_items[item];
    have -= count;
    // Count reads a missing entry as 0, so an item that is used up needs none.
    if (have == 0) m_player.m_items.erase(item);
    // Their cost shows in the properties, which follow by themselves.
    if (!IsProperty(item)) changes.push_back(ItemChange(item, -count));
    ScoreForClubs(*this, ClubRule::Spent, item, count);
    return true;
}

bool Game::PayAll(const std::vector<Price>& prices, Changes& changes) {
    const auto canPay = [this](const Price& price) {
        return price.m_count >= 0 && Count(price.m_item) >= price.m_count;
    };
    // The prices are looked at before the first is paid, so a single one that is too high leaves
    // the items untouched.
    if (!std::ranges::all_of(prices, canPay)) return false;
    for (const Price& price : prices)
        Pay(price.m_item, price.m_count, changes);
    return true;
}

// Counts of 0 or less are ignored, so callers may pass a sum without testing it. Player experience
// can raise the level at once, and those gifts are pushed apart from this list.
void Game::GiveItem(int32_t item, int64_t count, Changes& changes) {
    if (count <= 0) return;
    m_player.m_items[item] += count;
    changes.push_back(ItemChange(item, count));
    ScoreForClubs(*this, ClubRule::Gained, item, count);
    if (item == PLAYER_EXP) RaiseLevel();
}

// Sends the client the opposite of these changes and leaves m_player alone. The list is a copy, so
// the caller's own keeps its counts.
void Game::TakeBack(Changes changes) {
    using ItemType = Protocol::ItemChangeProto::ItemType;
    // Only plain amounts can be undone by a negative count; heroes, gear and the like are left
    // out.
    std::erase_if(changes, [](const auto& change) {
        return change.Type != ItemType::Item && change.Type != ItemType::Resource;
    });
    for (Protocol::ItemChangeProto& change : changes)
        change.Count = -change.Count;
    if (!changes.empty()) Push(Protocol::S2CItemsChangeNtf{.Changes = changes});
}

// A new level announces its own gifts: they are none of what has brought the experience.
void Game::RaiseLevel() {
    // The experience counts from the first level on, and exactly enough stays in the lower one.
    double rest = static_cast<double>(Count(PLAYER_EXP));
    int32_t level = 1;
    // Each level takes its cost from the rest, and only more than the cost goes on. If level 2
    // costs 100 and level 3 costs 200, a total of 300 leaves 200 at level 2 and stays there, while
    // 301 reaches level 3.
    for (const Template::PlayerLevelTemplate* next;
         (next = m_tables.m_playerLevels.Find(level + 1)) && rest > next->EXP; ++level)
        rest -= next->EXP;
    // The level never falls here, even if the experience would now give a lower one.
    if (m_player.m_level >= level) return;
    Protocol::S2CItemsChangeNtf gifts;
    // One level at a time, so that a jump over several brings the gifts of each. The loop above
    // has found the records up to this level, so Find isn't null.
    while (m_player.m_level < level)
        GiveAll(m_tables.m_playerLevels.Find(++m_player.m_level)->Rewards, gifts.Changes);
    if (!gifts.Changes.empty()) Push(gifts);
    TellHowFriendsAre(*this);
}

// Hands out a reward by its type. For heroes, gear and artifacts the count is a number of separate
// pieces, each with its own index.
void Game::Give(int32_t type, int32_t id, int32_t count, Changes& changes) {
    switch (type) {
        case int32_t(ItemType::Hero):
            for (int32_t i = 0; i < count; ++i)
                AddHero(id, changes);
            break;
        case int32_t(ItemType::Equip):
            for (int32_t i = 0; i < count; ++i)
                AddGear(id, changes);
            break;
        case int32_t(ItemType::Artifact):
            for (int32_t i = 0; i < count; ++i)
                AddArtifact(id, changes);
            break;
        case int32_t(ItemType::DropGroup): {
            const auto& group = Known(m_tables.m_drawGroups.Find(id), "draw group", id);
            // Two of a group with a DropNum of 3 make six draws. A drawn row may itself be a
            // group, which is then opened by the same call.
            for (int32_t i = 0; i < count * group.DropNum; ++i) {
                const auto* const reward = Draw(group.Rewards, [](const auto& row) { return row.Weight; });
                if (reward) Give(reward->Type, reward->Id, reward->Num, changes);
            }
            break;
        }
        // For the other types the id alone says which item it is.
        default:
            GiveItem(id, count, changes);
    }
}

// --- Heroes, gear, artifacts

Hero* Game::FindHero(int32_t index) {
    return FindByIndex(m_player.m_heroes, index);
}
Gear* Game::FindGear(int32_t index) {
    return FindByIndex(m_player.m_gear, index);
}
Gear* Game::FindArtifact(int32_t index) {
    return FindByIndex(m_player.m_artifacts, index);
}

const Template::HeroTemplate& Game::RecordOf(const Hero& hero) const {
    return Known(m_tables.m_heroes.Find(hero.m_id), "hero", hero.m_id);
}

const Template::EquipValueTemplate& Game::ValueOf(const Gear& gear) const {
    return Known(m_tables.m_gear.Find(gear.m_id), "gear", gear.m_id);
}

Gear* Game::FindWorn(int32_t heroIndex, int32_t slot) {
    for (Gear& gear : m_player.m_gear) {
        // Index 0 means that nobody wears the piece. Without this test a search for hero 0 would
        // find spare gear.
        if (gear.m_heroIndex != heroIndex || heroIndex == 0) continue;
        if (ValueOf(gear).Position == slot) return &gear;
    }
    return nullptr;
}

// Throws std::out_of_range for an unknown id before anything changes. The reference holds only
// until m_heroes next grows or shrinks.
Hero& Game::AddHero(int32_t id, Changes& changes) {
    const auto& record = Known(m_tables.m_heroes.Find(id), "hero", id);
    // Heroes, gear and artifacts draw their indexes from the same counter, so no two of them share
    // one.
    Hero& hero = m_player.m_heroes.emplace_back(
        Hero{.m_index = ++m_player.m_lastIndex, .m_id = id, .m_quality = record.DefaultClass});
    // Leaves the entry as it is when a hero of this kind was there before.
    m_player.m_archive.try_emplace(id, false);
    Tell(hero, changes);
    // Tell sets no count; the 1 marks a hero that is new and not merely changed.
    changes.back().Count = 1;
    return hero;
}

Gear& Game::AddGear(int32_t id, Changes& changes) {
    // Called only for its exception, before an index is used up.
    Known(m_tables.m_gear.Find(id), "gear", id);
    Gear& gear = m_player.m_gear.emplace_back(Gear{.m_index = ++m_player.m_lastIndex, .m_id = id});
    changes.push_back(GearChange(gear, 1));
    return gear;
}

Gear& Game::AddArtifact(int32_t id, Changes& changes) {
    Known(m_tables.m_artifacts.Find(id), "artifact", id);
    Gear& artifact = m_player.m_artifacts.emplace_back(Gear{.m_index = ++m_player.m_lastIndex, .m_id = id});
    changes.push_back({.Type = ItemType::Artifact, .Id = id, .Index = artifact.m_index, .Count = 1});
    return artifact;
}

void Game::TakeGearOff(const Hero& hero, Changes& changes) {
    // Kept apart from changes so that the hero's record can be put in ahead of the pieces.
    Changes returned;
    for (Gear& gear : m_player.m_gear) {
        if (gear.m_heroIndex != hero.m_index) continue;
        gear.m_heroIndex = 0;
        returned.push_back(GearChange(gear, 1));
        returned.back().Source = Protocol::ItemChangeProto::SourceType::EquipBack;
    }
    // Artifacts get no change of their own here; the flag makes sure that the hero is told even
    // when it wore no gear.
    bool hadArtifact = false;
    for (Gear& artifact : m_player.m_artifacts) {
        if (artifact.m_heroIndex != hero.m_index) continue;
        artifact.m_heroIndex = 0;
        hadArtifact = true;
    }
    // The hero first: a client takes pieces off only a hero that it still has.
    if (!returned.empty() || hadArtifact) Tell(hero, changes);
    changes.insert(changes.end(), returned.begin(), returned.end());
}

// Gives back what the levels cost, frees what the hero wore, then clears its index wherever it is
// used. An unknown index does nothing.
void Game::RemoveHero(int32_t index, Changes& changes) {
    Hero* const hero = FindHero(index);
    if (!hero) return;
    // This and the next step need the hero still in the list: the refund also records how many
    // heroes were owned, this one included. After the erase below the pointer no longer leads to
    // it, so only the index is used.
    RefundLevels(*hero, changes);
    TakeGearOff(*hero, changes);
    changes.push_back({.Type = ItemType::Hero, .Id = hero->m_id, .Index = index, .Count = -1});
    m_player.m_heroes.erase(m_player.m_heroes.begin() + (hero - m_player.m_heroes.data()));
    // The others keep their seats.
    std::ranges::replace(m_player.m_shownHeroes, index, -1);
    // Defenders have no fixed seats, so this list simply gets shorter. In formations and links a 0
    // takes the hero's place.
    std::erase(m_player.m_defenders, index);
    for (auto& formation : m_player.m_formations)
        std::ranges::replace(formation.HeroIndexs, index, 0);
    for (auto& link : m_player.m_links) {
        if (link.HeroIndex == index) link.HeroIndex = 0;
    }
    std::erase_if(m_player.m_aidHeroes, [index](const auto& aid) { return aid.Hero->HeroIndex == index; });
    RemoveLendRequests(*this, index);
}

// Does nothing for an unknown index.
void Game::RemoveGear(int32_t index, Changes& changes) {
    const Gear* const gear = FindGear(index);
    if (!gear) return;
    // Built before the erase, which would leave the pointer on another piece or past the end.
    Protocol::ItemChangeProto& change = changes.emplace_back(GearChange(*gear, -1));
    change.EquipInfo->Number = 0;
    m_player.m_gear.erase(m_player.m_gear.begin() + (gear - m_player.m_gear.data()));
}

// Reports the hero as it is at this moment, so it has to follow the changes that it should show.
void Game::Tell(const Hero& hero, Changes& changes) const {
    changes.push_back({.Type = ItemType::Hero,
                       .Id = hero.m_id,
                       .Index = hero.m_index,
                       .HeroInfo = HeroRecord(*this, hero)});
}

// Puts the hero back to level 1 and returns what its levels cost. The hero stays in the list, and
// its new state isn't told here.
void Game::RefundLevels(Hero& hero, Changes& changes) {
    // A task that is done stays done, whoever leaves or begins anew.
    for (const Deed deed : {Deed::HeroesOwned, Deed::HeroLevel})
        m_player.m_ever.m_counts[int32_t(deed)] = DeedsEver(deed);
    int64_t gold = 0, experience = 0, crystals = 0;
    for (const auto& row : m_tables.m_heroLevels) {
        // Adds up the rows as far as the hero's own level: at level 3 these are rows 1, 2 and 3.
        // Sums of 0 are later passed over by GiveItem.
        if (row.Level > hero.m_level) continue;
        gold += row.GoldCost;
        experience += row.ExpCost;
        crystals += row.LevelCrystalCost;
    }
    hero.m_level = 1;
    GiveItem(GOLD, gold, changes);
    GiveItem(HERO_EXP, experience, changes);
    GiveItem(LEVEL_CRYSTALS, crystals, changes);
}

// The pointers lead into m_heroes and hold only until a hero is added or removed.
std::vector<const Hero*> Game::Ranked() const {
    std::vector<const Hero*> heroes;
    for (const Hero& hero : m_player.m_heroes)
        heroes.push_back(&hero);
    std::ranges::stable_sort(heroes, {}, [this](const Hero* hero) {
        // The minus signs put the highest level first, then the highest quality; professions go
        // upwards. Level 20 stands before level 10 whatever the quality, and full ties keep their
        // order in m_heroes.
        return std::tuple(-hero->m_level, -hero->m_quality, RecordOf(*hero).Profession);
    });
    return heroes;
}

// Numbers below 1 pass unchecked and may repeat: empty seats, and also borrowed heroes, who are
// numbered from -10 down. With heroes 5 and 7 owned, {5, 0, 0, 7} is a lineup and {5, 5} isn't.
bool Game::IsLineup(const std::vector<int32_t>& indexes) {
    constexpr size_t MOST_PLACES = 20;
    return indexes.size() <= MOST_PLACES && std::ranges::all_of(indexes, [&](int32_t index) {
               return index < 1 || (FindHero(index) && std::ranges::count(indexes, index) == 1);
           });
}

bool Game::IsNameShortEnough(const std::string& name) const {
    const auto& limits = m_tables.m_global.RoleInfoLength;
    // Without a limit in the tables any name will do. cmp_less_equal compares by value, whatever
    // the signs of the two types.
    return !limits || std::cmp_less_equal(base::CountCharacters(name), limits->Name);
}

// With 100 places, two purchases of 5 each and 10 from the VIP level, it is 120.
int32_t Game::HeroBagSize() const {
    const auto& global = m_tables.m_global;
    return (global.PackagePositionLimit ? global.PackagePositionLimit->CardBag : 100) +
           m_player.m_heroBagPurchases * global.BugHeroPackageNum + Vip().HeroLimitIncrease;
}

// --- Progress

const Template::VIPLevelTemplate& Game::Vip() const {
    const Template::VIPLevelTemplate* reached = nullptr;
    for (const auto& level : m_tables.m_vipLevels) {
        if (level.VIPPoint <= Count(VIP_POINTS) && (!reached || level.Level > reached->Level))
            reached = &level;
    }
    return Known(reached, "VIP level", 0);
}

// One deed counts in three periods at once. Tick clears the day and the week when new ones begin;
// the third goes on.
void Game::CountDeed(Deed deed, int32_t times) {
    for (Period* const period : {&m_player.m_day, &m_player.m_week, &m_player.m_ever})
        period->m_counts[int32_t(deed)] += times;
}

int32_t Game::DeedsToday(Deed deed) const {
    return CountOf(m_player.m_day, deed);
}

int32_t Game::DeedsThisWeek(Deed deed) const {
    return CountOf(m_player.m_week, deed);
}

// Whichever is higher, the stored count or the present state: 5 stored and 7 heroes owned give 7.
// RefundLevels stores this value, so it doesn't drop when a hero leaves or goes back to level 1.
int32_t Game::DeedsEver(Deed deed) const {
    return std::max(CountOf(m_player.m_ever, deed), DeedsNow(deed));
}

// Only the number of heroes and the highest hero level can be read from the present state; other
// deeds give 0.
int32_t Game::DeedsNow(Deed deed) const {
    if (deed == Deed::HeroesOwned) return int32_t(m_player.m_heroes.size());
    int32_t highest = 0;
    if (deed == Deed::HeroLevel)
        for (const Hero& hero : m_player.m_heroes)
            highest = std::max(highest, hero.m_level);
    return highest;
}

// A stage may have an entry without stars, which isn't a win.
bool Game::HasWon(int32_t stage) const {
    const auto place = m_player.m_stages.find(stage);
    return place != m_player.m_stages.end() && place->second.m_stars > 0;
}

bool Game::IsOpen(int32_t function) const {
    const auto* const rule = m_tables.m_functions.Find(function);
    if (!rule || HasWon(rule->UnlockStage)) return true;
    // With an UnlockLevel of 0 only the stage opens it, however high the player's or the VIP level
    // is.
    return rule->UnlockLevel > 0 &&
           (m_player.m_level >= rule->UnlockLevel || Vip().Level >= rule->UnlockVipLevel);
}

// Counts campaign stages only, and no Pounce ones. The last match in the order of m_stages stands;
// 0 when there is none.
int32_t Game::LastWonStage() const {
    int32_t last = 0;
    for (const auto& [id, result] : m_player.m_stages) {
        const auto* const stage = m_tables.m_stages.Find(id);
        const auto* const chapter = stage ? m_tables.m_chapters.Find(stage->Chapter) : nullptr;
        if (result.m_stars > 0 && chapter && chapter->Type == ChapterType::Campaign &&
            stage->Type != MissionTypeEnum::Pounce)
            last = id;
    }
    return last;
}

// 100 when the tables have no limit for the player's level.
int32_t Game::EnergyLimit() const {
    const auto* const level = m_tables.m_playerLevels.Find(m_player.m_level);
    return level && !level->EnergyLimits.empty() ? level->EnergyLimits[0] : 100;
}

void Game::RefillEnergy() {
    const int64_t gained = (Now() - m_player.m_energyTime) / ENERGY_INTERVAL_MS;
    if (gained <= 0) return;
    // Moves on by whole intervals, so a begun one isn't lost: after 660000 ms two points are due,
    // the time moves by 600000, and 60000 count towards the next. It moves even when the energy is
    // full, so no points pile up meanwhile.
    m_player.m_energyTime += gained * ENERGY_INTERVAL_MS;
    const int64_t room = EnergyLimit() - Count(ENERGY);
    if (room <= 0) return;
    Protocol::S2CItemsChangeNtf notice;
    // Stops at the limit: with 99 of 100 and three points due, only one is given.
    GiveItem(ENERGY, std::min(room, gained), notice.Changes);
    Push(notice);
    Push(Protocol::S2CResDuplicateChangeNtf{.Energy = int32_t(Count(ENERGY)),
                                            .LastUpdateTime = m_player.m_energyTime});
}

// Pushes its own notices, so the caller has nothing to report. When it is false, nothing was taken
// or sent. The refill time stays as it was, so a begun interval goes on.
bool Game::SpendEnergy(int32_t count) {
    Protocol::S2CItemsChangeNtf notice;
    if (!Pay(ENERGY, count, notice.Changes)) return false;
    Push(notice);
    Push(Protocol::S2CResDuplicateChangeNtf{.Energy = int32_t(Count(ENERGY)),
                                            .LastUpdateTime = m_player.m_energyTime});
    return true;
}

}  // namespace VelmorGames::LocalServer
