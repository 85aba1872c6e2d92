/*
 * Works out which heroes can be given up for an advance, and suggests whole advances. HelpersFor
 * reads the cost lines for the next quality, and CardMaterial::Fits tells whether a hero meets
 * such a line. FindAdvances goes from one target quality to the next, and the list of suggestions
 * it fills is also the record of who is already taken.
 */
#include "features/cards/advance/AdvanceRules.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "session/model/Card.h"

namespace VelmorGames {
namespace {

constexpr int32_t RARE = 4;  // heroes who begin above this quality

template <class Costs>
std::vector<CardMaterial> Read(const Costs& costs) {
    std::vector<CardMaterial> lines;
    for (const auto& cost : costs)
        lines.push_back({cost.Id, cost.Type, cost.Num});
    return lines;
}

// Heroes are compared by pointer, so the suggestions and the card asked about must share the same
// Card objects.
bool IsUsed(const CardAutoItems& advances, const std::shared_ptr<Card>& card) {
    return std::ranges::any_of(advances, [&](const auto& advance) {
        return advance->Card == card ||
               std::ranges::find(advance->Materials, card) != advance->Materials.end();
    });
}

// Those who are still free, the least trained first.
Cards FreeHelpers(const CardMaterial& line, const Card& hero, const Cards& heroes,
                  const CardAutoItems& advances) {
    Cards free;
    std::ranges::copy_if(heroes, std::back_inserter(free), [&](const std::shared_ptr<Card>& card) {
        return line.Fits(hero, *card) && !IsUsed(advances, card);
    });
    // Equal levels keep the order of `heroes`, so the same input gives the same suggestion.
    std::ranges::stable_sort(free, {}, &Card::Level);
    return free;
}

// False, with nobody taken, when a line can't be met.
bool TakeHelpers(CardAutoItemModel& advance, const Cards& heroes, const CardAutoItems& advances) {
    // `advance` must already be in `advances`. Its Materials grow line by line, and that is how
    // IsUsed keeps a helper of the first line from being taken again for the second.
    const std::vector<CardMaterial> lines = HelpersFor(*advance.Card);
    for (const CardMaterial& line : lines) {
        const Cards free = FreeHelpers(line, *advance.Card, heroes, advances);
        // Helpers of earlier lines may already be in Materials here; the caller frees them by
        // dropping the whole advance.
        if (static_cast<int32_t>(free.size()) < line.Num) return false;
        advance.Materials.insert(advance.Materials.end(), free.begin(), free.begin() + line.Num);
    }
    return !lines.empty();
}

void FindAdvancesTo(int32_t quality, const Cards& heroes, CardAutoItems& advances) {
    Cards candidates;
    std::ranges::copy_if(heroes, std::back_inserter(candidates),
                         [=](const std::shared_ptr<Card>& card) { return card->Quality() == quality - 1; });
    if (candidates.size() < 2) return;
    // The most trained come first, so they are the ones to advance, while FreeHelpers gives up the
    // least trained.
    std::ranges::stable_sort(candidates, std::greater(), &Card::Level);
    for (size_t i = 0; i < candidates.size();) {
        const auto advance = std::make_shared<CardAutoItemModel>();
        advance->Card = candidates[i];
        if (IsUsed(advances, advance->Card)) {
            ++i;
            continue;
        }
        advances.push_back(advance);  // from here on its heroes count as used
        if (!TakeHelpers(*advance, heroes, advances)) {
            advances.pop_back();
            ++i;
            continue;
        }
        advance->NewCard = Card::CreatePreview(*advance->Card, quality);
        // The hero and those of his helpers who were candidates leave the list, so `i` is not
        // raised. From A, B, C with `i` at 0, A taking B leaves C at place 0.
        std::erase_if(candidates, [&](const std::shared_ptr<Card>& card) { return IsUsed({advance}, card); });
    }
}

}  // namespace

// The quality must be equal, not just high enough: a line with Id 4 refuses a hero of quality 5,
// even a copy. Both templates are needed because two of the kinds compare them.
bool CardMaterial::Fits(const Card& hero, const Card& helper) const {
    if (helper.LocalId == hero.LocalId || helper.Quality() != Id || !hero.Template() || !helper.Template())
        return false;
    switch (Type) {
        case HelperKind::SameHero:
            return helper.Template()->Id == hero.Template()->Id;
        case HelperKind::SameElement:
            return helper.Template()->Elemental == hero.Template()->Elemental;
        case HelperKind::Anybody:
            return true;
        case HelperKind::SameProfession:
            return helper.Profession() == hero.Profession();
        default:
            return false;
    }
}

std::vector<CardMaterial> HelpersFor(const Card& hero) {
    if (hero.QualityIsMax()) return {};
    const auto* const next = ConfigManager::Instance().FindHeroClassTemplate(hero.Quality() + 1);
    if (!next) return {};
    return hero.IsHighOrderHero() ? Read(next->UpdateClassCosts) : Read(next->BaseUpdateClassCosts);
}

std::vector<CardMaterial> HelperPlaces(const Card& hero) {
    std::vector<CardMaterial> places;
    // A line with Num 3 becomes three entries whose Num is the default 1. A negative Num is raised
    // to 0 first, as the cast to size_t would turn it into a huge count.
    for (const CardMaterial& line : HelpersFor(hero))
        places.insert(places.end(), static_cast<size_t>(std::max(line.Num, 0)), {line.Id, line.Type});
    return places;
}

bool CouldAdvance(const Card& hero, const Cards& heroes) {
    const std::vector<CardMaterial> lines = HelpersFor(hero);
    // all_of is true for an empty list, so without the first test a hero who can't advance would
    // pass.
    return !lines.empty() && std::ranges::all_of(lines, [&](const CardMaterial& line) {
        return std::ranges::count_if(heroes, [&](const auto& card) { return line.Fits(hero, *card); }) >=
               line.Num;
    });
}

const char* AdvanceQuestion(const Card& hero, const Cards& helpers) {
    const std::vector<CardMaterial> lines = HelpersFor(hero);
    const bool asksForCopies =
        std::ranges::find(lines, HelperKind::SameHero, &CardMaterial::Type) != lines.end();
    const auto isRare = [](const auto& card) {
        return card->Template() && card->Template()->DefaultClass > RARE;
    };
    // One question at most is asked, and rarity comes before training. A helper whose DefaultClass
    // is 5 counts as rare, one with 4 does not; where copies of the hero are asked for, only the
    // level matters.
    if (!asksForCopies && std::ranges::any_of(helpers, isRare)) return "UI_CARD_ADVANCE_QUALITY_TIPS";
    const auto isTrained = [](const auto& card) { return card->Level() > 1; };
    return std::ranges::any_of(helpers, isTrained) ? "UI_CARD_ADVANCE_LEVEL_TIPS" : nullptr;
}

CardAutoItems FindAdvances(const Cards& heroes, bool& isSmart) {
    constexpr int32_t PURPLE_PLUS = 6, PURPLE = 5, BLUE_PLUS = 4;
    CardAutoItems advances;
    FindAdvancesTo(PURPLE_PLUS, heroes, advances);
    FindAdvancesTo(BLUE_PLUS, heroes, advances);
    // Set for the moment when the first two searches found nothing, and kept only if the third
    // finds something. With no suggestion at all it ends up false.
    isSmart = advances.empty();
    if (isSmart) FindAdvancesTo(PURPLE, heroes, advances);
    isSmart = isSmart && !advances.empty();
    return advances;
}

}  // namespace VelmorGames
