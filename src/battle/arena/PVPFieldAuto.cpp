/*
 * Plays a side without a person, by rules that pair a cell with the professions wanted there.
 * DoDecision counts fixed steps down to the next decision, which puts down at most one hero or,
 * failing that, orders abilities from those whose energy is full. The rules are built once and
 * remember whom they placed; OnWithdrawn in PVPField clears that again when the hero leaves.
 */
#include <algorithm>

#include "battle/IBattleScene.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/arena/PVPField.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleData.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameKernel.h"

namespace VelmorGames {

namespace {
constexpr int ARENA_RULES = 1;           // their group in the table
constexpr int FIRST_SUBPROFESSION = 31;  // lower numbers are professions

// Code 30 is compared with the hero's profession, 31 with the subprofession of its template.
bool IsOf(const Hero& hero, int code) {
    return code ==
           (code < FIRST_SUBPROFESSION ? hero.GetActorProfession() : hero.GetActorTemplate()->SubProfession);
}
}  // namespace

// The table counts five cells to a row, from the front row of the lower side:
//
//     n   5 1 2 3 4       y 4
//        10 6 7 8 9       y 3
Int2 PVPField::GetZonePos(int n) const {
    constexpr int ACROSS = 5, FRONT = 4, FARTHEST = 10;
    // Cell 6 gives x 1 and y 4 - 5 / 5 = 3; on the flipped side y becomes 10 - 3 = 7, while x
    // stays the same.
    const int y = FRONT - (n - 1) / ACROSS;
    return {n % ACROSS, m_flipped ? FARTHEST - y : y};
}

void PVPField::BuildRules() {
    // The cells are worked out once, so SetFlipped must be called before the first build. Rows
    // keep the table's order, which is also their priority.
    if (!m_aiRules.empty()) return;
    for (const auto* row : ConfigManager::Instance().GetPvpAIsTemplate(ARENA_RULES)) {
        m_aiRules.push_back({GetZonePos(row->Pos), {row->Orders.begin(), row->Orders.end()}, nullptr});
    }
}

bool PVPField::SetAutoMode(bool isAuto) {
    SetAuto(isAuto);
    return true;
}
void PVPField::SetAuto(bool isAuto) {
    m_auto = isAuto;
    // Before Playing the flag is enough, as TryPutOnHero builds the rules itself when it first
    // needs them.
    if (GetBattleState() != BattleState::Playing) return;
    BuildRules();
    for (AiRule& rule : m_aiRules) {
        for (Hero* hero : GetHeroList()) {
            if (hero->GetZonePosition() == rule.Pos) rule.Hero = hero;
        }
    }
}

void PVPField::DoDecision(int delta) {
    if (!m_auto) return;
    m_decisionLeft -= delta;
    if (m_decisionLeft > 0) return;
    // Starts afresh rather than carrying the overshoot over. With steps of 50 ms the first
    // decision falls on the 100th Playing step and the next ones 60 steps apart.
    m_decisionLeft = DECISION_TIME;
    if (!TryPutOnHero()) TryUseAbilities();
}

// The first rule whose wish can be met decides: it waits for the cost rather than take somebody else.
bool PVPField::TryPutOnHero() {
    BuildRules();
    if (!IsPutable()) return false;
    const std::vector<Hero*> heroes = GetHeroList();
    for (AiRule& rule : m_aiRules) {
        // The user may have put somebody there meanwhile.
        const ZoneManager& zones = m_battle->Zones;
        if (rule.Hero || !zones.IsValidZone(rule.Pos) || zones.UnitAt(rule.Pos).IsOccupied) continue;
        for (const int code : rule.Orders) {
            bool isTooDear = false;
            for (Hero* hero : heroes) {
                if (m_battle->Cells.contains(hero->GetActorId()) || hero->IsInCombat() || hero->IsActorDied())
                    continue;
                if (!IsOf(*hero, code)) continue;
                // A cheaper hero of the same code may still follow, so the search goes on. If none
                // does, the whole attempt ends below, and neither later codes nor later rules are
                // tried.
                if (static_cast<float>(hero->GetActorProperty()->ActiveCost) > TotalCost()) {
                    isTooDear = true;
                    continue;
                }
                if (!TryAutoPutOn(*hero, rule.Pos)) return false;
                rule.Hero = hero;
                return true;
            }
            if (isTooDear) return false;
        }
    }
    return false;
}
bool PVPField::TryAutoPutOn(Actor& hero, Int2 cell) {
    if (!PutOn(&hero, cell, AreaType::Placement)) return false;
    MoveActor(hero, m_battle->Zones.ZoneToWorld(cell));
    if (ActorAbility* const abilities = hero.GetActorAbility()) abilities->HideAttackRange();
    m_battle->Zones.HideGrid();
    return true;
}

bool PVPField::IsUserDragging() {
    const IBattleScene* const scene = GetBindScene();
    return scene && scene->IsDragging();
}
void PVPField::TryUseAbilities() {
    // A cast skipped here waits for another decision, not for the next step.
    if (GameKernel::IsPaused() || IsUserDragging()) return;
    for (Hero* hero : GetHeroList()) {
        if (!hero->IsInCombat() || !hero->GetActorProperty()->IsEPFull()) continue;
        if (const ActorCommandPtr command = OrderActiveAbility(*hero)) OnRecvCmd(command);
    }
}

}  // namespace VelmorGames
