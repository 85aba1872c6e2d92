/*
 * Chooses among copies of a hero, own and friends' alike, for the seats of a bond, and words what
 * a bond gives. The functions keep no state and leave the given cards as they are.
 */
#include "features/bounty/MateGroupRules.h"

#include <algorithm>
#include <tuple>

#include "framework/services/LanguageManager.h"
#include "framework/util/Format.h"

namespace VelmorGames {

MateGroupInfo::HeroQualities BestCopies(const Cards& cards) {
    MateGroupInfo::HeroQualities best;
    for (const std::shared_ptr<Card>& card : cards) {
        const MateGroupHeroQuality copy{card->Id, !IsFriendsHero(*card), card->Quality()};
        const MateGroupHeroQuality* const known = best.Find(card->Id);
        const auto isSettled = [](const MateGroupHeroQuality& hero) {
            return hero.IsMine && hero.IsHighQualityHero();
        };
        // A settled copy, own and of high quality, is never replaced. If an own 7 counts as high,
        // it replaces a friend's 9 and then stays when another 9 follows. Between unsettled copies
        // the higher quality wins, and a tie keeps the earlier.
        if (known && (isSettled(*known) || (!isSettled(copy) && copy.HeroQuality <= known->HeroQuality)))
            continue;
        best.Set(card->Id, copy);
    }
    return best;
}

Cards MateCandidates(const Cards& cards, int32_t heroId) {
    Cards candidates = cards;
    std::erase_if(candidates, [heroId](const auto& card) { return card->Id != heroId; });
    std::ranges::stable_sort(candidates, {}, [](const std::shared_ptr<Card>& card) {
        // False sorts before true, which puts own copies first; the minus signs put high values
        // first.
        return std::tuple(IsFriendsHero(*card), -card->Quality(), -card->Level());
    });
    return candidates;
}

std::shared_ptr<Card> FindHighOrderMate(const Cards& cards, int32_t heroId) {
    const auto hero = std::ranges::find_if(cards, [heroId](const std::shared_ptr<Card>& card) {
        return card->Id == heroId && !IsFriendsHero(*card) && card->IsHighQualityHero();
    });
    return hero == cards.end() ? nullptr : *hero;
}

std::string MateBuffText(const MateGroupBuff& buff) {
    constexpr int FIRST_NAME = 101000063;  // life, attack, defence
    constexpr int SHARE = 2;
    // The names have consecutive ids, so buff 2 reads FIRST_NAME + 1.
    const std::string name =
        buff.Id >= 1 && buff.Id <= 3 ? LanguageManager::GetText(FIRST_NAME + buff.Id - 1) : "";
    // Shares are kept in hundredths of a percent: 600 becomes 6%.
    return buff.Type == SHARE ? Format("{0} +{1}%", name, buff.Num / 100.0)
                              : Format("{0} +{1}", name, buff.Num);
}

}  // namespace VelmorGames
