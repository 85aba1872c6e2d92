/*
 * Works out the next level of a hero: what it costs, what it asks of the team, and the first
 * reason that stands against it. NextTraining only reads the card, the player and the tables, so
 * the result holds for the moment of the call.
 */
#include "app/lobby/HeroTraining.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

constexpr size_t TEAM_SIZE = 6;

bool IsTeamAtLevel(const Me& me, int32_t level) {
    // The list is in descending order, so cutting it keeps the strongest. Fewer than six heroes
    // are judged as they are, and an empty list passes.
    std::vector<std::shared_ptr<Card>> cards = me.GetDescendCardListByRealLevel();
    if (cards.size() > TEAM_SIZE) cards.resize(TEAM_SIZE);
    return std::ranges::all_of(cards,
                               [level](const std::shared_ptr<Card>& card) { return card->Level() >= level; });
}

}  // namespace

HeroTraining NextTraining(const Card& card, const Me& me) {
    using Refusal = HeroTraining::Refusal;
    HeroTraining training;
    training.Level = card.Level() + 1;
    const Template::HeroLevelTemplate* const row =
        ConfigManager::Instance().FindHeroLevelTemplate(training.Level);
    // Costs stand in the row of the level to be reached: a hero at 39 reads row 40. Without a row
    // the result has no prices.
    if (!row) {
        training.Reason = Refusal::HighestLevel;
        return training;
    }
    training.TeamLevel = row->TeamLevelCondition;
    for (const HeroTraining::Price& price :
         {HeroTraining::Price{GameDefines::GOOD_ITEM_ID, row->GoldCost},
          HeroTraining::Price{GameDefines::HERO_EXP_ITEM_ID, row->ExpCost},
          HeroTraining::Price{GameDefines::MAGIC_CRYSTAL_ITEM_ID, row->LevelCrystalCost}}) {
        if (price.Count > 0) training.Prices.push_back(price);
    }
    const auto canPay = [&me](const HeroTraining::Price& price) {
        return me.ItemIsEnough(price.ItemId, price.Count);
    };
    // The order decides which reason is given when several apply. Materials come last, so a player
    // is told of them only when nothing else is in the way. Prices and TeamLevel are filled in
    // even for a refusal.
    if (card.MindLinkLevel() > 0) {
        training.Reason = Refusal::Linked;
    } else if (training.Level > card.MaxLevel()) {
        training.Reason = Refusal::QualityTooLow;
    } else if (!IsTeamAtLevel(me, training.TeamLevel)) {
        training.Reason = Refusal::TeamTooLow;
    } else if (!std::ranges::all_of(training.Prices, canPay)) {
        training.Reason = Refusal::TooFewMaterials;
    }
    return training;
}

}  // namespace VelmorGames
