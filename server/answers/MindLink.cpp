/*
 * Keeps the seats of the mind link, in which heroes are lifted to the level of the sixth hero in
 * rank. A seat's state is its entry in m_player.m_links, which holds a hero or the end of a rest.
 * PutIn fills a seat, TakeOut empties it and starts the rest, and EndCooldown ends that rest for
 * gems. No hero is changed by sitting down: LinkedLevel works out the lifted level anew at each
 * call. The number of seats is computed too, from a default and the two purchase counters that
 * BuySeats raises.
 */
#include "server/answers/MindLink.h"

#include <algorithm>

#include "protocol/formation.h"
#include "server/Answers.h"
#include "server/Records.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// Null for a seat that was never used, because PutIn adds the entry when it is first needed. The
// pointer leads into m_links and may dangle once another entry is added.
MindlinkInfoProto* FindLink(Game& game, int32_t slot) {
    const auto place = std::ranges::find(game.m_player.m_links, slot, &MindlinkInfoProto::Slot);
    return place == game.m_player.m_links.end() ? nullptr : &*place;
}

// Those who sit change places among themselves: the best quality, or the first profession, in the first taken seat.
void Sort(Game& game, C2SPlayerMindlinkInfoReq::SortType order) {
    using SortType = C2SPlayerMindlinkInfoReq::SortType;
    if (order == SortType::None) return;
    // Seats without a hero are left out and keep their end of rest. With quality 3 in seat 2 and
    // quality 7 in seat 5, the seats sort to 2, 5 and the heroes to 7, 3, so the better hero moves
    // to seat 2.
    std::vector<MindlinkInfoProto*> taken;
    std::vector<const Hero*> heroes;
    for (auto& link : game.m_player.m_links) {
        if (const Hero* const hero = game.FindHero(link.HeroIndex)) {
            taken.push_back(&link);
            heroes.push_back(hero);
        }
    }
    std::ranges::sort(taken, {}, &MindlinkInfoProto::Slot);
    std::ranges::stable_sort(heroes, {}, [&](const Hero* hero) {
        return order == SortType::Quality ? -hero->m_quality : game.RecordOf(*hero).Profession;
    });
    for (size_t i = 0; i < taken.size(); ++i)
        taken[i]->HeroIndex = heroes[i]->m_index;
}

// The end of a seat's rest that begins now.
int64_t RestEnd(const Game& game) {
    // Without settings the end is the present moment, which means no rest at all.
    const auto& settings = game.m_tables.m_global.Mindlink;
    return game.Now() + (settings ? settings->Cooldown : 0) * HOUR_MS;
}

S2CPlayerMindlinkInfoAck TellLinks(Game& game, const C2SPlayerMindlinkInfoReq& request) {
    Sort(game, request.Sort);
    for (auto& link : game.m_player.m_links) {
        // A rest can't last longer than one that begins now. If a rest takes 24 hours, an end that
        // lies 60 hours ahead is cut to 24.
        link.CooldownTime = std::min(link.CooldownTime, RestEnd(game));  // by a clock that was ahead
        if (link.CooldownTime <= game.Now()) link.CooldownTime = 0;
    }
    return {.Count = CountLinkSeats(game),
            .Infos = game.m_player.m_links,
            .MindCrystalBuyCount = game.m_player.m_linksForCrystals,
            .DiamondBuyCount = game.m_player.m_linksForGems};
}

// With mind crystals while they last, then with gems.
S2CPlayerMindlinkUnlockAck BuySeats(Game& game, const C2SPlayerMindlinkUnlockReq& request) {
    using Code = S2CPlayerMindlinkUnlockAck::ResultCode;
    PlayerState& player = game.m_player;
    S2CPlayerMindlinkUnlockAck reply{.Code = Code::Success, .MindLinkCount = CountLinkSeats(game)};
    for (int32_t i = 0; i < std::clamp(request.Count, 1, 100); ++i) {
        // Each currency has its own row of prices, and the next seat costs what stands at the
        // number already bought with that currency plus one. After 3 seats for crystals and 1 for
        // gems, rows 4 and 2 apply.
        const auto* const forCrystals = game.m_tables.m_links.Find(player.m_linksForCrystals + 1);
        const auto* const forGems = game.m_tables.m_links.Find(player.m_linksForGems + 1);
        if (!forCrystals || !forGems || reply.MindLinkCount >= game.m_tables.m_global.MindlinkLimit) {
            // Seats bought earlier in this loop stay bought, so the answer is a refusal only if
            // the very first one fails. Who asks for 5 and can pay for 3 gets Success and a count
            // that is 3 higher.
            reply.Code = i ? Code::Success : Code::IsMax;
            break;
        }
        if (game.Pay(MIND_CRYSTALS, forCrystals->MindCrystal, reply.Items)) {
            ++player.m_linksForCrystals;
        } else if (game.Pay(GEMS, forGems->Diamond, reply.Items)) {
            ++player.m_linksForGems;
        } else {
            reply.Code = i ? Code::Success : Code::NotEnough;
            break;
        }
        reply.MindLinkCount = CountLinkSeats(game);
    }
    return reply;
}

S2CPlayerMindlinkPutHeroAck PutIn(Game& game, const C2SPlayerMindlinkPutHeroReq& request) {
    using Code = S2CPlayerMindlinkPutHeroAck::ResultCode;
    const Hero* const hero = game.FindHero(request.HeroIndex);
    // Seats are numbered from 1.
    if (!hero || request.MindLinkSlot < 1 || request.MindLinkSlot > CountLinkSeats(game))
        return {.Code = Code::Error};
    const std::vector<const Hero*> ranked = game.Ranked();
    // The first six in rank set the level for the others and may not take a seat themselves. This
    // is asked only on entry: a hero who is seated already may rise among them later and stays.
    const bool isSource = std::ranges::find(ranked, hero) - ranked.begin() < ptrdiff_t(LINK_SOURCES);
    if (isSource || std::ranges::count(game.m_player.m_links, hero->m_index, &MindlinkInfoProto::HeroIndex)) {
        return {.Code = isSource ? Code::Error : Code::Already, .HeroInfo = HeroRecord(game, *hero)};
    }
    MindlinkInfoProto* link = FindLink(game, request.MindLinkSlot);
    if (!link) link = &game.m_player.m_links.emplace_back(MindlinkInfoProto{.Slot = request.MindLinkSlot});
    // An index that no longer leads to a hero counts as an empty seat.
    if (game.FindHero(link->HeroIndex)) return {.Code = Code::ExsitOtherHero};
    if (link->CooldownTime > game.Now()) return {.Code = Code::HasCooldown};
    link->HeroIndex = hero->m_index;
    link->CooldownTime = 0;
    return {.Code = Code::Success, .HeroInfo = HeroRecord(game, *hero)};
}

S2CPlayerMindlinkOutHeroAck TakeOut(Game& game, const C2SPlayerMindlinkOutHeroReq& request) {
    using Code = S2CPlayerMindlinkOutHeroAck::ResultCode;
    MindlinkInfoProto* const link = FindLink(game, request.MindLinkSlot);
    const Hero* const hero = link ? game.FindHero(link->HeroIndex) : nullptr;
    // Asked again because the first answer was lost: the seat rests already.
    if (!hero && link && link->CooldownTime > game.Now())
        return {.Code = Code::Success, .CooldownTime = link->CooldownTime};
    if (!hero) return {.Code = Code::NoHero};
    // The seat is cleared before the record is made, so LinkedLevel already gives 0 for this hero
    // by then.
    link->HeroIndex = 0;
    link->CooldownTime = RestEnd(game);
    return {.Code = Code::Success, .CooldownTime = link->CooldownTime, .HeroInfo = HeroRecord(game, *hero)};
}

// Whole hours are paid for, the last one is free.
S2CPlayerMindlinkCooldownAck EndCooldown(Game& game, const C2SPlayerMindlinkCooldownReq& request) {
    using Code = S2CPlayerMindlinkCooldownAck::ResultCode;
    MindlinkInfoProto* const link = FindLink(game, request.MindLinkSlot);
    if (!link) return {.Code = Code::Locked};
    S2CPlayerMindlinkCooldownAck reply{.Code = Code::Success};
    const auto& settings = game.m_tables.m_global.Mindlink;
    // The division drops the part of an hour. With 11.5 hours left, 11 are charged; at a
    // CooldownCost of 100 for a Cooldown of 24 that is 100 * 11 / 24, or 45 gems. Multiplying
    // first keeps the fraction from being lost early.
    const int64_t hours = std::max<int64_t>(0, link->CooldownTime - game.Now()) / HOUR_MS;
    if (settings && settings->Cooldown > 0 &&
        !game.Pay(GEMS, settings->CooldownCost * hours / settings->Cooldown, reply.Items)) {
        return {.Code = Code::NotEnough};
    }
    link->CooldownTime = 0;
    return reply;
}

S2CPlayerSoulMindLinkAck LinkSouls(Game&, const C2SPlayerSoulMindLinkReq&) {
    return {.Code = S2CPlayerSoulMindLinkAck::ResultCode::Error};
}

}  // namespace

int32_t LinkLevel(const Game& game) {
    // With fewer than six heroes nobody is lifted. With ranked levels of 90, 80, 75, 70, 66 and 60
    // the result is 60.
    const std::vector<const Hero*> heroes = game.Ranked();
    return heroes.size() < LINK_SOURCES ? 0 : heroes[LINK_SOURCES - 1]->m_level;
}

int32_t LinkedLevel(const Game& game, const Hero& hero) {
    // 0 stands in empty seats, and for the heroes of others.
    const bool isSeated = hero.IsOwn() && std::ranges::count(game.m_player.m_links, hero.m_index,
                                                             &MindlinkInfoProto::HeroIndex) > 0;
    // Nobody sinks in a seat: he may be one of those who lift the others by now.
    return isSeated ? std::max(LinkLevel(game), hero.m_level) : 0;
}

int32_t CountLinkSeats(const Game& game) {
    // The limit on seats is not applied here; BuySeats checks it before each purchase.
    const auto& settings = game.m_tables.m_global.Mindlink;
    return (settings ? settings->DefCount : 0) + game.m_player.m_linksForCrystals +
           game.m_player.m_linksForGems;
}

std::vector<Answer> MindLinkAnswers() {
    return {TellLinks, BuySeats, PutIn, TakeOut, EndCooldown, LinkSouls};
}

}  // namespace VelmorGames::LocalServer
