/*
 * Looks through the player's spare gear for pieces that outdo what a hero wears, and answers
 * yes-or-no questions for icons from that and from the artifact rules.
 */
#include "features/cards/BetterGear.h"

#include <tuple>

#include "features/cards/artifacts/UIArtifactEnhance.h"
#include "session/model/Me.h"

namespace VelmorGames {

std::vector<std::shared_ptr<Equip>> FindBetterEquip(const Card& card, const Me& me) {
    // Quality counts before level here, the reverse of rank below. With (3, 10) worn, spares of
    // (4, 1) and (3, 20) both pass, and rank then takes the level 20 one. An empty slot is worth
    // (0, 0).
    const auto worth = [](const std::shared_ptr<Equip>& equip) {
        return equip ? std::pair(equip->Quality(), equip->Level()) : std::pair(0, 0);
    };
    std::vector<std::shared_ptr<Equip>> better;
    for (int32_t slot = 1; slot <= Card::CARD_EQUIP_COUNT; ++slot) {
        const std::shared_ptr<Equip> worn = card.GetEquipBySlot(slot);
        std::shared_ptr<Equip> best;
        for (const std::shared_ptr<Equip>& equip : me.EquipList()) {
            if (!equip->Owner.expired() || equip->Profession() != card.Profession() || equip->Slot() != slot)
                continue;
            if (worth(equip) <= worth(worn)) continue;
            const auto rank = [](const Equip& of) { return std::pair(of.Level(), of.Quality()); };
            // On a full tie the piece found first stays.
            if (!best || rank(*equip) > rank(*best)) best = equip;
        }
        if (best) better.push_back(best);
    }
    return better;
}

bool CardAdvice::HasBetterEquip(const Card& card) const {
    return !FindBetterEquip(card, *Me::Instance()).empty();
}
bool CardAdvice::CheckEnhanceable(const Artifact& artifact) const {
    return UIArtifactEnhanceController::CheckEnhanceable(artifact);
}

}  // namespace VelmorGames
