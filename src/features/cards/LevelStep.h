#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace VelmorGames {

class Card;
class Me;
class Skill;

namespace Template {
struct HeroLevelTemplate;
}

// What a hero's levels are paid with. While the player holds the button it is a copy from which each step
// takes its price.
struct LevelPurse {
    int64_t Gold = 0;
    int64_t HeroExp = 0;
    int64_t MagicCrystal = 0;

    static LevelPurse Of(const Me& me);
    // Below 0 for what is missing.
    LevelPurse Without(const Template::HeroLevelTemplate& level) const;
    bool IsInDebt() const { return Gold < 0 || HeroExp < 0 || MagicCrystal < 0; }
    // What is missing, one line for each currency.
    std::string DebtText() const;
};

// The step to a hero's next level: whether it can be taken now, and what it is about.
struct LevelStep {
    enum class Refusal {
        None,
        NoSuchLevel,
        TeamTooLow,  // the six best heroes don't all have TeamLevel
        Linked,      // the mind link gives the hero his level
        TooFewMaterials,
        QualityTooLow,
    };
    Refusal Reason = Refusal::None;
    int32_t Level = 0;      // it leads to
    int32_t TeamLevel = 0;  // 0 when nothing is asked of the team
    LevelPurse Rest;        // once it is paid
    std::shared_ptr<VelmorGames::Skill>
        Skill{};  // that it unlocks or improves, or null; the player is asked first

    bool IsPossible() const { return Reason == Refusal::None; }
    // What the player is told; "" for what can be done and for missing materials, which have a notice of
    // their own.
    std::string Hint() const;
};

LevelStep CheckLevelStep(const Card& card, int32_t level, const LevelPurse& purse, const Me& me);

}  // namespace VelmorGames
