/*
 * Decides which heroes may be reset, retired or sent back, and works out beforehand what the
 * player gets for them. The refunds build on each other: ResetRefund adds up training costs,
 * RetreatRefund puts heroes and gear behind it, and RetireRewards joins the refunds of several
 * heroes with a fixed reward for each. All of it is read from the cards and the config tables, and
 * nothing here changes a card.
 */
#include "features/cards/retreat/RetreatRules.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "config/Kinds.h"
#include "session/model/Card.h"

namespace VelmorGames {
namespace {

using ItemType = Protocol::ItemChangeProto::ItemType;

constexpr int BLUE = 3;     // nobody from this quality on retires
constexpr int BACK_TO = 6;  // the quality that a retreat leads to

Goods HeroOf(int heroId, int quality) {
    Goods hero;
    hero.Id = heroId;
    hero.Type = ItemType::Hero;
    hero.SetItemData();
    hero.Count = 1;
    hero.Quality = quality;
    return hero;
}

std::vector<Goods> WornBy(const Card& card) {
    std::vector<Goods> gear;
    for (const std::shared_ptr<Equip>& piece : card.Equipments())
        gear.emplace_back(piece);
    return gear;
}

// 0 when the tables have none.
int CommonHeroOf(int profession) {
    // The hero that stands for a helper of whom only the profession was asked.
    const auto& heroes = ConfigManager::Global()->HeroBackNormalHeros;
    const auto common = std::ranges::find(heroes, profession, [](const auto& row) { return row.ClasId; });
    return common == heroes.end() ? 0 : common->HeroId;
}

// Who helped the hero to this quality, and to those below it.
void AddHelpers(const Card& card, int quality, std::vector<Goods>& goods) {
    // A quality without a record ends the walk, including the steps below it.
    const auto* const record = ConfigManager::Instance().FindHeroClassTemplate(quality);
    if (!record) return;
    const auto add = [&](const auto& costs) {
        for (const auto& cost : costs) {
            // Kinds of cost other than these two give hero 0, as does a profession without a
            // common hero, and the loop below then adds nobody.
            const int hero = cost.Type == HelperKind::SameHero         ? card.Id
                             : cost.Type == HelperKind::SameProfession ? CommonHeroOf(card.Profession())
                                                                       : 0;
            for (int i = 0; hero && i < cost.Num; ++i) {
                // A helper up to BACK_TO is given back as he is. One above it is replaced by the
                // helpers of his own quality, and the test against the current quality keeps the
                // recursion going downwards, so it ends.
                if (cost.Id <= BACK_TO) {
                    goods.push_back(HeroOf(hero, cost.Id));
                } else if (cost.Id < quality) {
                    AddHelpers(card, cost.Id, goods);
                }
            }
        }
    };
    card.IsHighOrderHero() ? add(record->UpdateClassCosts) : add(record->BaseUpdateClassCosts);
    // Goes on with the step below: from quality 8 the records of 8 and 7 are read, and that of 6
    // no more.
    if (quality - 1 > BACK_TO) AddHelpers(card, quality - 1, goods);
}

}  // namespace

bool CanReset(const Card& card) {
    return card.Level() > 1;
}

bool CanRetire(const Card& card, const std::vector<int>& kept) {
    // All three must hold: a low quality, no link, and not among the kept ones.
    return card.Quality() < BLUE && card.MindLinkLevel() < 1 && !std::ranges::count(kept, card.LocalId);
}

Cards RetreatCandidates(const Cards& cards) {
    // The map sorts by hero id, so the order in which heroes first appear is kept separately.
    std::vector<int> order;  // heroes as they come
    std::map<int, Cards> copies;
    for (const std::shared_ptr<Card>& card : cards) {
        // These have nothing to go back to. They don't count as copies either.
        if (card->Quality() <= BACK_TO || card->Level() < 1) continue;
        if (copies[card->Id].empty()) order.push_back(card->Id);
        copies[card->Id].push_back(card);
    }
    Cards candidates;
    for (const int hero : order) {
        Cards& same = copies[hero];
        std::ranges::stable_sort(same, {},
                                 [](const auto& card) { return std::tuple(card->Level(), card->Quality()); });
        // Everyone below the best quality is offered: of copies at 7, 8 and 8 only the 7 is. A
        // single copy is its own best and is never offered, nor are several of equal quality.
        const int best = std::ranges::max(same, {}, &Card::Quality)->Quality();
        std::ranges::copy_if(same, std::back_inserter(candidates),
                             [best](const auto& card) { return card->Quality() != best; });
    }
    return candidates;
}

std::vector<Goods> ResetRefund(const Card& card, bool isEquipBack) {
    int64_t gold = 0, experience = 0, crystals = 0;
    for (const auto* const step : ConfigManager::Instance().GetHeroLevelTemplates(0, card.Level())) {
        gold += step->GoldCost;
        experience += step->ExpCost;
        crystals += step->LevelCrystalCost;
    }
    std::vector<Goods> goods;
    for (const auto& [item, count] : {std::pair{GameDefines::GOOD_ITEM_ID, gold},
                                      {GameDefines::HERO_EXP_ITEM_ID, experience},
                                      {GameDefines::MAGIC_CRYSTAL_ITEM_ID, crystals}}) {
        // A sum of zero leaves no entry, so an untrained hero gives back no training.
        if (count > 0)
            goods.emplace_back(Protocol::ThingProto{
                .Type = ItemType::Item, .Id = item, .Count = static_cast<int32_t>(count)});
    }
    if (!isEquipBack) return goods;
    const std::vector<Goods> gear = WornBy(card);
    goods.insert(goods.end(), gear.begin(), gear.end());
    return goods;
}

std::vector<Goods> RetreatRefund(const Card& card) {
    std::vector<Goods> goods = WornBy(card);
    goods.push_back(HeroOf(card.Id, BACK_TO));
    AddHelpers(card, card.Quality(), goods);
    // By type, then higher ids first, then lower quality first, which brings equal helpers next to
    // each other.
    std::ranges::stable_sort(
        goods, {}, [](const Goods& thing) { return std::tuple(thing.Type, -thing.Id, thing.Quality); });
    // False, because WornBy has already put the gear in; true would list it twice. Training goes
    // in front after the sort, so that it leads whatever the types of the rest.
    const std::vector<Goods> training = ResetRefund(card, false);
    goods.insert(goods.begin(), training.begin(), training.end());
    return goods;
}

std::vector<Goods> RetireRewards(const Cards& cards) {
    std::vector<Goods> rewards;
    // Adds up items of the same id: two heroes with 300 gold each make one entry of 600. Anything
    // of another type keeps an entry of its own, since two of them may differ in more than their
    // id.
    const auto add = [&rewards](const Goods& more) {
        const auto same = std::ranges::find_if(rewards, [&](const Goods& reward) {
            return more.Type == ItemType::Item && reward.Type == more.Type && reward.Id == more.Id;
        });
        if (same == rewards.end()) {
            rewards.push_back(more);
        } else {
            same->Count += more.Count;
        }
    };
    // Paid for each hero: a reward of 2 for three heroes gives 6.
    for (const auto& reward : ConfigManager::Global()->HeroDismissedRewards)
        add(Goods(Protocol::ThingProto{.Type = ItemType::Item,
                                       .Id = reward.ItemId,
                                       .Count = reward.Num * static_cast<int32_t>(cards.size())}));
    // Uses the default of ResetRefund, so the gear they wear is among the rewards.
    for (const std::shared_ptr<Card>& card : cards)
        std::ranges::for_each(ResetRefund(*card), add);
    return rewards;
}

}  // namespace VelmorGames
