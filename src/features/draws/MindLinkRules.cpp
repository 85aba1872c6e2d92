/*
 * Answers questions about heroes and prices from the player's cards and the config tables, and
 * keeps no state of its own. Sources and Candidates cut the same list, so passing the number of
 * sources as skipped keeps a teacher from being offered a seat.
 */
#include "features/draws/MindLinkRules.h"

#include <algorithm>

#include "framework/kernel/GameDefines.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace VelmorGames::MindLinkRules {

std::vector<std::shared_ptr<Card>> Sources() {
    std::vector<std::shared_ptr<Card>> cards = Me::Instance()->GetDescendCardListByRealLevel();
    // Without the min, resize would pad a short list with null cards.
    cards.resize(std::min(cards.size(), static_cast<size_t>(GameDefines::MIND_LINK_ORIGIN_HEROES_COUNT)));
    return cards;
}

std::vector<std::shared_ptr<UICardItemViewModel>> Candidates(int skipped,
                                                             const std::function<bool(const Card&)>& isFree) {
    std::vector<std::shared_ptr<UICardItemViewModel>> candidates;
    for (const std::shared_ptr<Card>& card : Me::Instance()->GetDescendCardListByRealLevel()) {
        // The count goes down before isFree is asked, so the leading cards are passed over whether
        // free or not.
        if (skipped-- <= 0 && isFree(*card))
            candidates.push_back(std::make_shared<UICardItemViewModel>(card));
    }
    return candidates;
}

Offer FindOffer(const Purchases& purchases, int mindCrystals, int most) {
    Offer offer;
    // With prices of 10, 20 and 30 and 35 mind crystals, this stops at two seats for 30.
    while (offer.m_seats < most) {
        const auto* const row =
            ConfigManager::Instance().FindMindLinkTemplate(purchases.m_mindCrystal + offer.m_seats);
        if (!row || offer.m_price + row->MindCrystal > mindCrystals) break;
        offer.m_price += row->MindCrystal;
        ++offer.m_seats;
    }
    return offer;
}

int CoolDownPrice(int64_t end, int64_t now) {
    const auto& settings = ConfigManager::Global()->Mindlink;
    // An end already past gives 0 hours. With 2.5 hours left of 24 and a full cost of 100, two
    // hours count and the price is 8.
    const int64_t hours = std::max<int64_t>(0, end - now) / GameDefines::HOUR_OF_MILLISECONDS;
    return settings && settings->Cooldown > 0
               ? static_cast<int>(settings->CooldownCost * hours / settings->Cooldown)
               : 0;
}

}  // namespace VelmorGames::MindLinkRules
