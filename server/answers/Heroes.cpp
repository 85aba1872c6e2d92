/*
 * Answers requests that raise heroes, set them back, dismiss or lock them, enlarge their bag and
 * reward the archive, and reckons the power of one hero or of the whole player. The steps that
 * cost something check the request first and only then take the price, gathering in the reply what
 * changed. Advancing takes other heroes as its price; Rollback undoes it by way of ReturnPrice,
 * which reads the same table rows. PowerOf and UsualGear only read.
 */
#include "server/answers/Heroes.h"

#include <algorithm>

#include "protocol/heroes.h"
#include "server/Answers.h"
#include "server/Records.h"
#include "server/answers/MindLink.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr int32_t COMMON = 2;            // the highest quality of heroes that may be dismissed
constexpr int32_t ROLLBACK_QUALITY = 6;  // what a rollback leads to, from above it
constexpr int32_t HIGH_ELEMENT = 3;      // heroes of elements above this one advance by their own costs

// One level, or as many as it takes to reach LevelTo.
S2CHeroLevelUpAck LevelUp(Game& game, const C2SHeroLevelUpReq& request) {
    using Code = S2CHeroLevelUpAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero) return {.Code = Code::Error};
    if (LinkedLevel(game, *hero) > 0) return {.Code = Code::Mindlinked};
    const int32_t target = request.LevelTo > 0 ? request.LevelTo : hero->m_level + 1;
    const auto* const quality = game.m_tables.m_heroClasses.Find(hero->m_quality);
    if (target <= hero->m_level) return {.Code = Code::Error};
    if (!quality || target > quality->LevelLimit) return {.Code = Code::LevelIsMax};

    int64_t gold = 0, experience = 0, crystals = 0;
    // Going from level 10 to 12 adds up rows 11 and 12. The whole sum is paid at once, so the hero
    // rises to the target or not at all.
    for (int32_t level = hero->m_level + 1; level <= target; ++level) {
        const auto* const row = game.m_tables.m_heroLevels.Find(level);
        if (!row) return {.Code = Code::LevelIsMax};
        gold += row->GoldCost;
        experience += row->ExpCost;
        crystals += row->LevelCrystalCost;
    }
    S2CHeroLevelUpAck reply;
    if (!game.PayAll({{GOLD, gold}, {HERO_EXP, experience}, {LEVEL_CRYSTALS, crystals}}, reply.Changes)) {
        return {.Code = Code::NotEnough};
    }
    // Counted before m_level is set, as the difference would be 0 afterwards.
    game.CountDeed(Deed::Training, target - hero->m_level);
    hero->m_level = target;
    game.Tell(*hero, reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

// --- Advancing: other heroes are the price, line by line, in the order in which the request names them.

template <class Costs>
bool AreThePrice(Game& game, const Hero& hero, const Costs& costs, const std::vector<int32_t>& given) {
    const auto& own = game.RecordOf(hero);
    // The position runs on through all cost lines. Two of the same hero at quality 4 and then
    // anybody at quality 3 need exactly three indexes, in that order; the same heroes in another
    // order may fail.
    size_t at = 0;
    for (const auto& cost : costs) {
        for (int32_t i = 0; i < cost.Num; ++i, ++at) {
            const Hero* const other = at < given.size() ? game.FindHero(given[at]) : nullptr;
            // cost.Id is the quality that the given hero must have exactly; a higher one does not
            // fit.
            if (!other || other == &hero || other->m_isLocked || other->m_quality != cost.Id) return false;
            const auto& record = game.RecordOf(*other);
            const bool fits =
                cost.Type == HelperKind::Anybody ||
                (cost.Type == HelperKind::SameHero && record.Id == own.Id) ||
                (cost.Type == HelperKind::SameElement && record.Elemental == own.Elemental) ||
                (cost.Type == HelperKind::SameProfession && record.Profession == own.Profession);
            if (!fits) return false;
        }
    }
    // Heroes left over are refused, since Advance removes all that the request names. An empty
    // price counts as not paid, so a row without costs blocks the advance.
    return at == given.size() && at > 0;
}

bool IsBest(const Game& game, const Hero& hero) {
    const int32_t first = game.RecordOf(hero).DefaultClass;
    // The limit depends on DefaultClass: up to 2 never advances, 3 or 4 stops at quality 8, and
    // anything higher goes on until the table has no further row.
    if (first <= 2) return true;
    if (first <= 4) return hero.m_quality >= 8;
    return !game.m_tables.m_heroClasses.Find(hero.m_quality + 1);
}

S2CHeroBreakthroughAck Advance(Game& game, const C2SHeroBreakthroughReq& request) {
    using Code = S2CHeroBreakthroughAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero) return {.Code = Code::Error};
    const auto* const next = game.m_tables.m_heroClasses.Find(hero->m_quality + 1);
    if (!next || IsBest(game, *hero)) return {.Code = Code::IsMax};
    // Sorted in a copy only to find an index named twice. The request's own order must stay,
    // because AreThePrice matches it line by line.
    std::vector<int32_t> given = request.SacrificeIndexs;
    std::ranges::sort(given);
    const bool isTwice = std::ranges::adjacent_find(given) != given.end();
    const bool isPaid = game.RecordOf(*hero).Elemental > HIGH_ELEMENT
                            ? AreThePrice(game, *hero, next->UpdateClassCosts, request.SacrificeIndexs)
                            : AreThePrice(game, *hero, next->BaseUpdateClassCosts, request.SacrificeIndexs);
    if (isTwice || !isPaid) return {.Code = Code::NotEnough};

    S2CHeroBreakthroughAck reply;
    ++hero->m_quality;
    game.Tell(*hero, reply.Changes);
    for (const int32_t index : request.SacrificeIndexs)
        game.RemoveHero(index, reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

S2CHeroesBreakthroughAck AdvanceSeveral(Game& game, const C2SHeroesBreakthroughReq& request) {
    S2CHeroesBreakthroughAck reply;
    for (const C2SHeroBreakthroughReq& one : request.HeroesReq) {
        const S2CHeroBreakthroughAck done = Advance(game, one);
        // What went well before stays done.
        if (done.Code != S2CHeroBreakthroughAck::ResultCode::Sucess && reply.Changes.empty()) {
            // Cast by number, so both enums must number their codes alike.
            return {.Code = S2CHeroesBreakthroughAck::ResultCode(done.Code)};
        }
        reply.Changes.insert(reply.Changes.end(), done.Changes.begin(), done.Changes.end());
    }
    // A failure after an earlier success is passed over and the rest are still tried, so the code
    // is number 1 if anything changed and 0 if not, as for an empty request.
    reply.Code = S2CHeroesBreakthroughAck::ResultCode(!reply.Changes.empty());
    return reply;
}

// --- Going back

S2CHeroResetAck Reset(Game& game, const C2SHeroResetReq& request) {
    using Code = S2CHeroResetAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero || hero->m_level <= 1) return {.Code = Code::Error};
    const auto& cost = game.m_tables.m_global.HeroBackCost;
    S2CHeroResetAck reply;
    if (!game.Pay(GEMS, cost ? cost->Reset : 0, reply.Changes)) return {.Code = Code::NotEnough};
    game.RefundLevels(*hero, reply.Changes);
    if (request.EquipBack) game.TakeGearOff(*hero, reply.Changes);
    game.Tell(*hero, reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

// The heroes that an advance to this quality took, as far as they can be given back.
void ReturnPrice(Game& game, const Template::HeroTemplate& own, int32_t quality, Changes& changes) {
    const auto* const row = game.m_tables.m_heroClasses.Find(quality);
    if (!row) return;
    const auto giveBack = [&](const auto& costs) {
        for (const auto& cost : costs) {
            // An id of 0 means that the line returns nothing: a price of anybody or of the same
            // element does not tell which hero was given.
            int32_t id = cost.Type == HelperKind::SameHero ? own.Id : 0;
            if (cost.Type == HelperKind::SameProfession) {
                for (const auto& common : game.m_tables.m_global.HeroBackNormalHeros)
                    if (common.ClasId == own.Profession && !id) id = common.HeroId;
            }
            for (int32_t i = 0; id && i < cost.Num; ++i) {
                // For a line that took a quality above the rollback quality, the price of that
                // quality is returned in turn.
                if (cost.Id > ROLLBACK_QUALITY) {
                    ReturnPrice(game, own, cost.Id, changes);
                    continue;
                }
                Hero& hero = game.AddHero(id, changes);
                hero.m_quality = cost.Id;
                // AddHero reported the hero before its quality was set, so that entry, which must
                // be the last, is replaced by a fresh one. The fresh one must be last too, as its
                // count and source are set through back().
                changes.pop_back();
                game.Tell(hero, changes);
                changes.back().Count = 1;
                changes.back().Source = ItemChangeProto::SourceType::HeroBack;
            }
        }
    };
    if (own.Elemental > HIGH_ELEMENT) {
        giveBack(row->UpdateClassCosts);
    } else {
        giveBack(row->BaseUpdateClassCosts);
    }
    // Walks down one quality at a time: from 9 it returns the prices of 9, 8 and 7 and stops, as 6
    // is where the hero stays.
    if (quality - 1 > ROLLBACK_QUALITY) ReturnPrice(game, own, quality - 1, changes);
}

// Only where the player keeps a better copy of the hero.
S2CHeroRollbackAck Rollback(Game& game, const C2SHeroRollbackReq& request) {
    using Code = S2CHeroRollbackAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero) return {.Code = Code::Error};
    if (hero->m_quality <= ROLLBACK_QUALITY) return {.Code = Code::QualityLess};
    const auto isBetter = [hero](const Hero& other) {
        return other.m_id == hero->m_id && other.m_quality > hero->m_quality;
    };
    if (std::ranges::none_of(game.m_player.m_heroes, isBetter)) return {.Code = Code::QualityMax};
    const auto& cost = game.m_tables.m_global.HeroBackCost;
    S2CHeroRollbackAck reply;
    if (!game.Pay(GEMS, cost ? cost->Rollback : 0, reply.Changes)) return {.Code = Code::NotEnough};

    const Template::HeroTemplate& record = game.RecordOf(*hero);
    // Kept because m_quality is overwritten before ReturnPrice needs to know where to start
    // walking down.
    const int32_t quality = hero->m_quality;
    game.RefundLevels(*hero, reply.Changes);
    game.TakeGearOff(*hero, reply.Changes);
    hero->m_quality = ROLLBACK_QUALITY;
    game.Tell(*hero, reply.Changes);
    // Comes last, as it adds heroes to the player; the pointer hero is not used after it begins.
    ReturnPrice(game, record, quality, reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

S2CHeroDecomposeAck Dismiss(Game& game, const C2SHeroDecomposeReq& request) {
    using Code = S2CHeroDecomposeAck::ResultCode;
    const auto mayGo = [&game](int32_t index) {
        const Hero* const hero = game.FindHero(index);
        return hero && hero->m_quality <= COMMON && !hero->m_isLocked;
    };
    // all_of is true for an empty list, hence the separate test. All are checked before the first
    // is removed, so one that may not go keeps them all.
    if (request.HeroIndexs.empty() || !std::ranges::all_of(request.HeroIndexs, mayGo))
        return {.Code = Code::Error};
    S2CHeroDecomposeAck reply;
    for (const int32_t index : request.HeroIndexs) {
        if (!game.FindHero(index)) continue;  // named twice
        game.RemoveHero(index, reply.Changes);
        for (const auto& reward : game.m_tables.m_global.HeroDismissedRewards)
            game.GiveItem(reward.ItemId, reward.Num, reply.Changes);
    }
    reply.Code = Code::Success;
    return reply;
}

S2CHeroDecomposeAutoAck DismissByItself(Game& game, const C2SHeroDecomposeAutoReq& request) {
    game.m_player.m_retiresByItself = request.Open;
    return {.Code = S2CHeroDecomposeAutoAck::ResultCode::Success};
}

// --- The bag and the archive

S2CHeroLockAck Lock(Game& game, const C2SHeroLockReq& request) {
    using Code = S2CHeroLockAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero) return {.Code = Code::HeroIsNotExists};
    if (hero->m_isLocked == request.IsLocked) {
        return {.Code = request.IsLocked ? Code::IsLockedAlready : Code::IsUnlockAlready};
    }
    hero->m_isLocked = request.IsLocked;
    return {.Code = Code::Sucess};
}

S2CHeroBagBuyAck EnlargeBag(Game& game, const C2SHeroBagBuyReq&) {
    using Code = S2CHeroBagBuyAck::ResultCode;
    S2CHeroBagBuyAck reply;
    const auto* const price = game.m_tables.m_countPrices.Find(game.m_player.m_heroBagPurchases + 1);
    // The last row is not for sale: with rows 1 to 5, a fifth purchase finds no row 6 and gets
    // Limit, so four are possible.
    if (!price || !game.m_tables.m_countPrices.Find(price->Count + 1)) {
        reply.Code = Code::Limit;
    } else if (!game.Pay(GEMS, price->BuyHeroPackageSpace, reply.Changes)) {
        reply.Code = Code::NotEnough;
    } else {
        ++game.m_player.m_heroBagPurchases;
        reply.Code = Code::Success;
    }
    reply.MaxCount = game.HeroBagSize();
    reply.TotalBuyCount = game.m_player.m_heroBagPurchases;
    return reply;
}

S2CPlayerHeroArchiveRewardAck FetchArchiveReward(Game& game, const C2SPlayerHeroArchiveRewardReq& request) {
    using Code = S2CPlayerHeroArchiveRewardAck::ResultCode;
    const auto entry = game.m_player.m_archive.find(request.HeroId);
    if (entry == game.m_player.m_archive.end()) return {.Code = Code::NotEnough};
    if (entry->second) return {.Code = Code::Already};
    entry->second = true;
    S2CPlayerHeroArchiveRewardAck reply{.Code = Code::Success};
    for (const auto& reward : game.m_tables.m_global.HeroArchiveRewards)
        game.GiveItem(reward.Id, reward.Num, reply.Items);
    return reply;
}

}  // namespace

std::vector<int32_t> UsualGear(const Game& game, const Hero& hero) {
    const auto* const level = game.m_tables.m_heroLevels.Find(hero.m_level);
    const auto* const record = game.m_tables.m_heroes.Find(hero.m_id);
    std::vector<int32_t> gear;
    // record, level and Equipment are tested in the loop's condition, so if one is missing the
    // list stays empty.
    for (int32_t slot = 1; record && level && level->Equipment && slot <= GEAR_SLOTS; ++slot) {
        const int32_t id =
            GearId(record->Profession, level->Equipment->ClassId, level->Equipment->Star, slot);
        if (game.m_tables.m_gear.Find(id)) gear.push_back(id);
    }
    return gear;
}

int32_t PowerOf(const Game& game, const Hero& hero) {
    const Template::HeroTemplate* const record = game.m_tables.m_heroes.Find(hero.m_id);
    const Template::HeroClassTemplate* const quality = game.m_tables.m_heroClasses.Find(hero.m_quality);
    // Takes the first row whose MaxLevel is not below the hero's level, so the rows must stand in
    // rising order. With limits of 20 and 40, level 20 takes the first and 21 the second; level 41
    // finds none, and the power is 0.
    const auto growth = std::ranges::find_if(game.m_tables.m_heroGrowths, [&hero](const auto& row) {
        return row.LevelRange && hero.m_level <= row.LevelRange->MaxLevel;
    });
    if (!record || !quality || growth == game.m_tables.m_heroGrowths.end()) return 0;
    // As the game shows it, where usual gear bears three tenths.
    const double share = hero.IsOwn() ? 0.7 : 1;
    // A class rate of 1.5, growth of 100 at a level rate of 10 and a default of 200 give 1.5 *
    // 1200 = 1800, or about 1260 with the share of 0.7.
    return int32_t(quality->BaseHeroClassRate *
                   (record->GrowthPower * growth->LevelRate + record->DefaultPower) * share);
}

int32_t PowerOf(const Game& game) {
    std::vector<int32_t> powers;
    for (const Hero& hero : game.m_player.m_heroes)
        powers.push_back(PowerOf(game, hero));
    // Only the six strongest count; with fewer heroes, all of them do.
    std::ranges::sort(powers, std::greater());
    int32_t sum = 0;
    for (size_t i = 0; i < std::min<size_t>(powers.size(), 6); ++i)
        sum += powers[i];
    return sum;
}

// The handlers are local to this file, so they can be reached from outside only through this list;
// a new one must be added here.
std::vector<Answer> HeroAnswers() {
    return {LevelUp, Advance,         AdvanceSeveral, Reset,      Rollback,
            Dismiss, DismissByItself, Lock,           EnlargeBag, FetchArchiveReward};
}

}  // namespace VelmorGames::LocalServer
