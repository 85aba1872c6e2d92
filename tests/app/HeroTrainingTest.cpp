/*
 * Checks which reason NextTraining gives when a hero can't rise, with a small level table and a
 * fresh player for each case.
 */
#include "app/lobby/HeroTraining.h"

#include "session_model/ModelTest.h"

namespace VelmorGames {
namespace {

using HeroTrainingTest = ModelTest;

TEST_F(HeroTrainingTest, TellsWhyAHeroCannotRise) {
    using Refusal = HeroTraining::Refusal;
    // A row holds the price of reaching its level: a hero of level 1 pays row 2, 100 gold and 50
    // experience. No row follows 41, which makes it the highest level.
    Load<Template::HeroLevelTemplate>("HeroLevelsConfig",
                                      {{.Level = 2, .GoldCost = 100, .ExpCost = 50},
                                       {.Level = 3, .GoldCost = 100, .TeamLevelCondition = 2},
                                       {.Level = 41, .GoldCost = 100}});
    struct Case {
        const char* what;
        int32_t level;
        int64_t gold;
        int32_t linkLevel, teamLevel;
        Refusal expected;
    };
    const Case cases[] = {
        {"exactly enough", 1, 100, 0, 1, Refusal::None},
        {"one coin short", 1, 99, 0, 1, Refusal::TooFewMaterials},
        {"lifted by the mind link", 1, 100, 5, 1, Refusal::Linked},
        {"the team is behind", 2, 100, 0, 1, Refusal::TeamTooLow},
        {"the team is there", 2, 100, 0, 2, Refusal::None},
        {"as far as green heroes go", 40, 100, 0, 1, Refusal::QualityTooLow},
        {"there is no such level", 41, 100, 0, 1, Refusal::HighestLevel},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        // A new player for each case, or the last one's cards would count for the team.
        Me::Destroy();
        Me::Create();
        Me& me = *Me::Instance();
        me.PlayerInfo->SetGold(c.gold);
        me.PlayerInfo->SetHeroExp(50);
        const auto add = [&me](int32_t localId, int32_t level) {
            const auto card = Card::CreateFromHeroPropertyInfoProto(Hero(localId));
            card->SetLevel(level);
            me.AddCard(card);
            return card;
        };
        const std::shared_ptr<Card> card = add(1, c.level);
        card->SetMindLinkLevel(c.linkLevel);
        // The best six count.
        for (int32_t i = 2; i <= 6; ++i)
            add(i, c.teamLevel);
        // The seventh must not pull the team down: six heroes at 2 meet the condition of 2, while
        // an average over all seven would be 13 / 7, which is less.
        add(7, 1);
        EXPECT_EQ(NextTraining(*card, me).Reason, c.expected);
    }
}

}  // namespace
}  // namespace VelmorGames
