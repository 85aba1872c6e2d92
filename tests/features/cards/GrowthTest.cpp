/*
 * Checks two decisions about a hero: whether the next level can be taken, and which spare
 * equipment would improve what is worn. Each test first loads a small table of templates, which
 * the checked function consults, and then runs a list of named cases. Cards and equipment live in
 * the singleton Me, so every case destroys and recreates it before filling it. The cards must be
 * in Me before the check, because the team condition is judged from all of them.
 */
#include <gmock/gmock.h>

#include "features/cards/BetterGear.h"
#include "features/cards/LevelStep.h"
#include "session_model/ModelTest.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

class GrowthTest : public ModelTest {
protected:
    // Registers the card with Me as well as returning it, so each call also changes the team that
    // CheckLevelStep looks at.
    static std::shared_ptr<Card> Add(int32_t localId, int32_t level) {
        const std::shared_ptr<Card> card = Card::CreateFromHeroPropertyInfoProto(Hero(localId));
        card->SetLevel(level);
        Me::Instance()->AddCard(card);
        return card;
    }
};

TEST_F(GrowthTest, AStepTellsWhatStandsInItsWay) {
    using Refusal = LevelStep::Refusal;
    // A row holds the conditions for reaching its Level, and a field that is left out is zero.
    // Level 3 therefore costs gold but no experience, and level 4 costs nothing but asks for a
    // skill.
    Load<Template::HeroLevelTemplate>("HeroLevelsConfig",
                                      {{.Level = 2, .GoldCost = 100, .ExpCost = 50},
                                       {.Level = 3, .GoldCost = 100, .TeamLevelCondition = 2},
                                       {.Level = 4, .PurpleSkillUpgrade = 2},
                                       {.Level = 41, .GoldCost = 100}});
    struct Case {
        const char* what;
        int32_t level;  // that the step leads to
        int64_t gold;
        int32_t linkLevel, teamLevel;
        Refusal expected;
    };
    // Where two refusals apply at once, the cases fix which one is told: the team comes before the
    // link, the link before materials, and materials before quality. At level 41 with 99 gold, for
    // example, the answer is TooFewMaterials, and one more coin turns it into QualityTooLow.
    const Case cases[] = {
        {"exactly enough", 2, 100, 0, 1, Refusal::None},
        {"one coin short", 2, 99, 0, 1, Refusal::TooFewMaterials},
        {"lifted by the mind link, and poor", 2, 0, 5, 1, Refusal::Linked},
        {"never linked", 2, 100, -1, 1, Refusal::None},
        {"the team is behind, and he is linked", 3, 100, 5, 1, Refusal::TeamTooLow},
        {"the team is there", 3, 100, 0, 2, Refusal::None},
        {"higher than his quality, and poor", 41, 99, 0, 1, Refusal::TooFewMaterials},
        {"higher than his quality", 41, 100, 0, 1, Refusal::QualityTooLow},
        {"there is no such level", 42, 100, 0, 1, Refusal::NoSuchLevel},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        Me::Destroy();
        Me::Create();
        const std::shared_ptr<Card> card = Add(1, c.level - 1);
        card->SetMindLinkLevel(c.linkLevel);
        // The best six count.
        for (int32_t i = 2; i <= 6; ++i)
            Add(i, c.teamLevel);
        // A seventh card at level 1 must not count. In "the team is there" the other six are all
        // at level 2, which meets the condition of 2 in spite of this one.
        Add(7, 1);
        // HeroExp is exactly the 50 that level 2 costs, so gold alone decides between enough and
        // too few.
        const LevelStep step =
            CheckLevelStep(*card, c.level, {.Gold = c.gold, .HeroExp = 50}, *Me::Instance());
        EXPECT_EQ(step.Reason, c.expected);
        EXPECT_EQ(step.Skill, nullptr);
    }

    Me::Destroy();
    Me::Create();
    const std::shared_ptr<Card> alone = Add(1, 2);
    EXPECT_TRUE(CheckLevelStep(*alone, 3, {.Gold = 100}, *Me::Instance()).IsPossible())
        << "he is the whole team";
    // Level 4 asks for an upgrade of 2, which this skill lacks. The step hands back the very
    // object from slot 2, while the cases above expect null there.
    alone->EquipSkill(2, std::make_shared<Skill>(1, 0, false));
    EXPECT_EQ(alone->GetSkill(2), CheckLevelStep(*alone, 4, {}, *Me::Instance()).Skill);
}

TEST_F(GrowthTest, BetterGearHasTheHighestLevelOfWhatWouldHelp) {
    // Packs the properties into the digits of an id, and row takes them apart again. Quality 5,
    // level 1, slot 1 and profession 1 give 310511, from which 310511 / 100 % 100 is 5 again.
    const auto gear = [](int32_t quality, int32_t level, int32_t slot = 1, int32_t profession = 1) {
        return 300000 + profession * 10000 + quality * 100 + level * 10 + slot;
    };
    const auto row = [](int32_t id) {
        return Template::EquipValueTemplate{.LevelId = id,
                                            .Class = id / 100 % 100,
                                            .Level = id / 10 % 10,
                                            .Professional = id / 10000 % 10,
                                            .Position = id % 10};
    };
    Load<Template::EquipValueTemplate>("EquipValuesConfig",
                                       {row(gear(5, 1)), row(gear(5, 2)), row(gear(6, 0)), row(gear(4, 3)),
                                        row(gear(1, 0, 3)), row(gear(1, 0, 1, 2))});
    struct Case {
        const char* what;
        int32_t worn;                // 0 for nothing
        std::vector<int32_t> spare;  // of local ids from 2 on
        std::vector<int32_t> expected;
    };
    // Spares get local ids from 2 on in the order listed, so {3} in the first case means gear(5,
    // 2). At most one piece per slot is expected, and the last but one case lists slot 1 before
    // slot 3 although the spares come the other way round.
    const Case cases[] = {
        {"level goes before quality", gear(5, 1), {gear(6, 0), gear(5, 2)}, {3}},
        {"of two alike the first", gear(5, 1), {gear(6, 0), gear(6, 0)}, {2}},
        {"only worse", gear(5, 2), {gear(5, 2), gear(4, 3)}, {}},
        {"nothing worn: in the order of slots", 0, {gear(1, 0, 3), gear(5, 1)}, {3, 2}},
        {"of another profession", 0, {gear(1, 0, 1, 2)}, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        Me::Destroy();
        Me::Create();
        Me& me = *Me::Instance();
        const std::shared_ptr<Card> card = Add(1, 1);
        if (c.worn) {
            me.AddEquip({.Id = c.worn, .Index = 1, .Number = 1});
            card->EquipEquipment(me.GetEquipByLocalId(1));
        }
        int32_t localId = 2;
        for (const int32_t id : c.spare)
            me.AddEquip({.Id = id, .Index = localId++, .Number = 1});
        std::vector<int32_t> found;
        for (const std::shared_ptr<Equip>& equip : FindBetterEquip(*card, me))
            found.push_back(equip->LocalId);
        EXPECT_EQ(c.expected, found);

        // What somebody else wears is his.
        const std::shared_ptr<Card> other = Add(2, 1);
        // The worn piece keeps the owner it has. With the spares given to the other hero, nothing
        // is left to suggest, even where the first search found something.
        for (const std::shared_ptr<Equip>& equip : me.EquipList())
            if (equip->Owner.expired()) equip->Owner = other;
        EXPECT_THAT(FindBetterEquip(*card, me), IsEmpty());
    }
}

}  // namespace
}  // namespace VelmorGames
