/*
 * Judges one hero's next level and works out what the player has left after paying for it.
 * CheckLevelStep looks up the level's row, takes its price from the purse it is given, and tests
 * the conditions in a fixed order; the first that fails becomes the Reason, from which Hint makes
 * the player's text. The purse is passed by value semantics, so several steps can be reckoned in a
 * row by feeding each Rest into the next call, and nothing here changes the player's own stock.
 */
#include "features/cards/LevelStep.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/LanguageManager.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_GOLD = 100000001, TEXT_HERO_EXP = 100000002, TEXT_MAGIC_CRYSTAL = 100000003;

// Needs the list in descending order, since cutting it keeps the front. With fewer heroes than the
// count, those there are must all have the level; with none the answer is true.
bool IsTeamAtLevel(const Me& me, int32_t level) {
    std::vector<std::shared_ptr<Card>> cards = me.GetDescendCardListByRealLevel();
    if (cards.size() > GameDefines::MIND_LINK_ORIGIN_HEROES_COUNT)
        cards.resize(GameDefines::MIND_LINK_ORIGIN_HEROES_COUNT);
    return std::ranges::all_of(cards,
                               [level](const std::shared_ptr<Card>& card) { return card->Level() >= level; });
}

std::shared_ptr<Skill> SkillOf(const Card& card, const Template::HeroLevelTemplate& level) {
    int32_t slot = 0;
    switch (card.Template() ? static_cast<CardQuality>(card.Template()->DefaultClass) : CardQuality::White) {
        case CardQuality::Green:
            slot = level.GreenSkillUpgrade;
            break;
        case CardQuality::Blue:
            slot = level.BlueSkillUpgrade;
            break;
        case CardQuality::Purple:
            slot = level.PurpleSkillUpgrade;
            break;
        default:
            break;
    }
    // A slot outside 1 to 3, such as the 0 left by the default branch, means that this level
    // touches no skill.
    return slot >= 1 && slot <= 3 ? card.GetSkill(slot) : nullptr;
}

}  // namespace

LevelPurse LevelPurse::Of(const Me& me) {
    return {me.PlayerInfo->Gold(), me.PlayerInfo->HeroExp(), me.PlayerInfo->MagicCrystal()};
}
LevelPurse LevelPurse::Without(const Template::HeroLevelTemplate& level) const {
    return {Gold - level.GoldCost, HeroExp - level.ExpCost, MagicCrystal - level.LevelCrystalCost};
}
std::string LevelPurse::DebtText() const {
    std::string text;
    const auto add = [&text](int textId, int64_t rest) {
        // The rest is negated, so a Gold of -50 is told as 50. The line break comes only before a
        // second or third currency.
        if (rest < 0) text += (text.empty() ? "" : "\n") + LanguageManager::GetText(textId, -rest);
    };
    add(TEXT_GOLD, Gold);
    add(TEXT_HERO_EXP, HeroExp);
    add(TEXT_MAGIC_CRYSTAL, MagicCrystal);
    return text;
}

std::string LevelStep::Hint() const {
    switch (Reason) {
        case Refusal::None:
        case Refusal::TooFewMaterials:
            return "";
        case Refusal::TeamTooLow:
            return LanguageManager::GetText("UI_SPIRITUALLINK_MSG_TEAM_LEVEL_LIMITED", TeamLevel);
        case Refusal::Linked:
            return LanguageManager::GetText("UI_SPIRITUALLINK_MSG_UNUPGRADE");
        case Refusal::NoSuchLevel:
        case Refusal::QualityTooLow:
            return LanguageManager::GetText("UI_CARD_MSG_UPGRADE_LEVEL_LIMIT");
    }
    return "";
}

LevelStep CheckLevelStep(const Card& card, int32_t level, const LevelPurse& purse, const Me& me) {
    using Refusal = LevelStep::Refusal;
    LevelStep step{.Level = level, .Rest = purse};
    const Template::HeroLevelTemplate* const row = ConfigManager::Instance().FindHeroLevelTemplate(level);
    if (!row) {
        step.Reason = Refusal::NoSuchLevel;
        return step;
    }
    step.TeamLevel = row->TeamLevelCondition;
    // Filled before the tests, so a refused step also carries the debt that DebtText can list.
    step.Rest = purse.Without(*row);
    // The order decides what the player hears: a hero at his MaxLevel whose materials are also
    // short gets TooFewMaterials, not QualityTooLow.
    if (step.TeamLevel > 0 && !IsTeamAtLevel(me, step.TeamLevel)) {
        step.Reason = Refusal::TeamTooLow;
    } else if (card.MindLinkLevel() > 0) {
        step.Reason = Refusal::Linked;
    } else if (step.Rest.IsInDebt()) {
        step.Reason = Refusal::TooFewMaterials;
    } else if (level > card.MaxLevel()) {
        step.Reason = Refusal::QualityTooLow;
    } else {
        step.Skill = SkillOf(card, *row);
    }
    return step;
}

}  // namespace VelmorGames
