/*
 * Puts heroes down and orders their skills in a BattleLab, guided by a seeded generator. Each
 * Think first sees to skills, then may place one hero: FindWanted chooses whom by counting the
 * roles in combat, and PutOn scores the cells that fit and rolls among the best. The scores rest
 * on the lane cells copied in the constructor, so the lanes must be laid before a Sensible is
 * made. These steps share one generator, so an added or dropped roll changes what follows for the
 * same seed.
 */
#include "balance/Sensible.h"

#include <algorithm>
#include <cstdlib>

#include "battle/abilities/Ability.h"
#include "battle/behaviours/ActorTools.h"

namespace VelmorGames {

Sensible::Sensible(BattleLab& lab, unsigned seed) : m_lab(lab), m_dice(seed) {
    ZoneManager& zones = *m_lab.m_player.GetZoneManager();
    for (const auto& lane : zones.Lanes()) {
        const int id = lane.first;
        for (const Int2 cell : zones.GetTrackPoints(id))
            m_lane.push_back(cell);
    }
}

void Sensible::Think() {
    for (Hero* const hero : m_lab.m_player.GetHeroList()) {
        // Heroes out of combat cost no roll. One roll in three passes a hero over until the next
        // call.
        if (!hero->IsInCombat() || HasLuck(3)) continue;
        if (const ActorCommandPtr command = OrderActiveAbility(*hero)) m_lab.m_player.OnRecvCmd(command);
    }
    if (HasLuck(2) || !m_lab.m_player.IsPutable()) return;
    Hero* const next = FindWanted();
    if (next && m_lab.m_player.TotalCost() >= static_cast<float>(next->GetActorProperty()->ActiveCost))
        PutOn(*next);
}

Sensible::Role Sensible::RoleOf(const Hero& hero) {
    const int profession = hero.GetActorProfession();
    return profession == 5 ? Role::Heals : profession == 3 || profession == 4 ? Role::Shoots : Role::Blocks;
}

Hero* Sensible::FindWanted() {
    int blocking = 0, shooting = 0, healing = 0;
    std::vector<Hero*> waiting;
    for (Hero* const hero : m_lab.m_player.GetHeroList()) {
        const Role role = RoleOf(*hero);
        if (hero->IsInCombat()) {
            ++(role == Role::Blocks ? blocking : role == Role::Shoots ? shooting : healing);
        } else if (!hero->IsActorDied()) {
            waiting.push_back(hero);
        }
    }
    // With nobody out this gives Blocks; one blocker then asks for shooters until there are two.
    // At 1 blocking, 2 shooting and no healer the sum is 3, so a healer is next; with him there, 1
    // * 2 <= 2 asks for a second blocker.
    Role wanted = blocking * 2 <= shooting ? Role::Blocks : Role::Shoots;
    if (blocking > 0 && shooting < 2) {
        wanted = Role::Shoots;
    } else if (blocking > 0 && healing == 0 && blocking + shooting >= 3) {
        wanted = Role::Heals;
    }
    // The wanted role comes first, the others only stand in when nobody who waits has it.
    for (const Role role : {wanted, Role::Shoots, Role::Blocks, Role::Heals}) {
        const auto hero = std::ranges::find(waiting, role, [](const Hero* one) { return RoleOf(*one); });
        if (hero != waiting.end()) return *hero;
    }
    return nullptr;
}

void Sensible::PutOn(Hero& hero) {
    ZoneManager& zones = *m_lab.m_player.GetZoneManager();
    const bool isBlocking = RoleOf(hero) == Role::Blocks;
    std::vector<std::pair<int, Int2>> choice;  // by worth
    for (int x = 0; x < zones.numberOfRows; ++x) {
        for (int y = 0; y < zones.numberOfColumns; ++y) {
            const AreaType area = isBlocking ? AreaType::Terrian : AreaType::Placement;
            if (zones.Fits({x, y}, {1, 1}, area) != FitStatus::Fits) continue;
            const int worth = isBlocking ? WorthToBlock({x, y}) : WorthToReach({x, y}, hero);
            if (worth > 0) choice.emplace_back(worth, Int2{x, y});
        }
    }
    if (choice.empty()) return;
    // Stable, so cells of equal worth stay in scan order and a seed leads to the same cell again.
    std::ranges::stable_sort(choice, std::greater(), &std::pair<int, Int2>::first);
    const size_t best = HasLuck(8) ? choice.size() : std::min<size_t>(choice.size(), 3);
    m_lab.Place(&hero, choice[m_dice() % best].second);
}

// On a lane where shooters reach, on several lanes still better, and not where somebody blocks already.
int Sensible::WorthToBlock(Int2 cell) {
    const auto lanes = static_cast<int>(std::ranges::count(m_lane, cell));
    if (lanes == 0) return 0;
    ZoneManager& zones = *m_lab.m_player.GetZoneManager();
    const auto stepsTo = [cell](Int2 other) {
        return std::abs(other.x - cell.x) + std::abs(other.y - cell.y);
    };
    // One lane and two platforms in range give 4 + 2 * 2 = 8; a blocker on the next cell takes 6
    // off, leaving 2.
    int worth = 4 * lanes;
    // The square reaches four steps at its corners, which the limit of three cuts off.
    for (int x = cell.x - 2; x <= cell.x + 2; ++x) {
        for (int y = cell.y - 2; y <= cell.y + 2; ++y) {
            const bool isPlatform =
                zones.IsValidZone({x, y}) && zones.UnitAt({x, y}).areaType == AreaType::Placement;
            if (isPlatform && stepsTo({x, y}) <= 3) worth += 2;
        }
    }
    for (Hero* const hero : m_lab.m_player.GetHeroList()) {
        if (!hero->IsInCombat()) continue;
        const int steps = stepsTo(zones.WorldToZone(hero->GetPosition()));
        if (RoleOf(*hero) == Role::Blocks && steps <= 1) worth -= 6;
        if (RoleOf(*hero) == Role::Shoots && steps <= 3) worth += 4;
    }
    // At least 1, because PutOn drops cells worth 0 and a crowded lane cell should remain a
    // choice.
    return std::max(worth, 1);
}

// Cells of lanes in reach, and friends who block there.
int Sensible::WorthToReach(Int2 cell, const Hero& hero) {
    ZoneManager& zones = *m_lab.m_player.GetZoneManager();
    const Ability* const attack = hero.GetAbilityByIndex(AbilityIndex::Attack);
    if (!attack) return 1;
    const AbilityUseRange& range = attack->GetUseRange();
    auto worth =
        static_cast<int>(std::ranges::count_if(m_lane, [&](Int2 lane) { return range.InRange(cell, lane); }));
    for (Hero* const other : m_lab.m_player.GetHeroList()) {
        if (!other->IsInCombat() || !range.InRange(cell, zones.WorldToZone(other->GetPosition()))) continue;
        // A healer gains 5 for each hero in reach, a shooter 3 for each blocker.
        worth += RoleOf(hero) == Role::Heals ? 5 : RoleOf(*other) == Role::Blocks ? 3 : 0;
    }
    return worth;
}

}  // namespace VelmorGames
