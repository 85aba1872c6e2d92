/*
 * Checks how a hero card rises by one quality with other cards as helpers. HelperPlaces turns the
 * class table's costs into places and CouldAdvance judges whether they can be filled; FindAdvances
 * plans a whole batch, and UICardAdvancedViewModel lets a player choose by taps. They work on the
 * cards owned by the shared Me, which the fixture creates and destroys and which Add fills.
 * Expected results are written as local ids, so the order of the Add calls matters in these tests.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/cards/advance/UICardAdvanced.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Heroes 1 and 2 are tanks, 3 a healer of the element of 1, 4 is common, and 5 of the high order.
class AdvanceTest : public RegistryTest {
protected:
    AdvanceTest() {
        using namespace Template;
        Load<HeroTemplate>("HerosConfig", {{.Id = 1, .Elemental = 1, .DefaultClass = 5, .Profession = 1},
                                           {.Id = 2, .Elemental = 2, .DefaultClass = 3, .Profession = 1},
                                           {.Id = 3, .Elemental = 1, .DefaultClass = 3, .Profession = 5},
                                           {.Id = 4, .Elemental = 1, .DefaultClass = 1, .Profession = 1},
                                           {.Id = 5, .Elemental = 4, .DefaultClass = 5, .Profession = 2}});
        // A row's Id is the quality to be reached: a hero at 4 pays the costs of row 5. In a cost,
        // Id is the exact quality of the helper, Num how many are needed, and Type who fits: 1 a
        // copy, 2 the same element, 3 anybody, 4 the same profession. Type 9 is unknown; hero 5
        // meets it because he pays UpdateClassCosts, while hero 1 pays the base costs of the same
        // row.
        Load<HeroClassTemplate>(
            "HeroClasssConfig",
            {{.Id = 3, .LevelLimit = 40},
             {.Id = 4, .LevelLimit = 50, .BaseUpdateClassCosts = {{.Id = 3, .Type = 1, .Num = 1}}},
             {.Id = 5,
              .LevelLimit = 60,
              .BaseUpdateClassCosts = {{.Id = 3, .Type = 1, .Num = 1}, {.Id = 3, .Type = 3, .Num = 1}}},
             {.Id = 6,
              .LevelLimit = 70,
              .BaseUpdateClassCosts = {{.Id = 3, .Type = 2, .Num = 2}},
              .UpdateClassCosts = {{.Id = 3, .Type = 9, .Num = 1}}},
             {.Id = 7, .LevelLimit = 80, .BaseUpdateClassCosts = {{.Id = 5, .Type = 4, .Num = 2}}},
             {.Id = 8, .LevelLimit = 90}});
        Load<HeroGrowthTemplate>("HeroGrowthsConfig",
                                 {{.LevelRange = {{.MinLevel = 1, .MaxLevel = 100}}, .LevelRate = 1}});
        Me::Create();
    }
    ~AdvanceTest() override { Me::Destroy(); }

    // Of the next local id.
    static std::shared_ptr<Card> Add(int32_t hero, int32_t quality, int32_t level = 1) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(hero);
        // Counting gives unique ids as long as no card has been removed, so add the cards before
        // any RemCard.
        card->LocalId = Me::Instance()->CardList().Count() + 1;
        card->SetQuality(quality);
        card->SetLevel(level);
        Me::Instance()->AddCard(card);
        return card;
    }
    static Cards Owned() { return {Me::Instance()->CardList().begin(), Me::Instance()->CardList().end()}; }

    test::TestPlatform m_platform;
};

TEST_F(AdvanceTest, TheClassRowSaysWhoHelps) {
    struct Case {
        const char* what;
        int32_t hero, quality;
        std::vector<std::pair<int32_t, int32_t>> others;  // hero and quality, of local ids from 2 on
        std::vector<std::vector<int32_t>> fitting;        // for each place
        bool canAdvance;
    };
    // Each cost line is judged for itself. Card 2 alone fits both places of hero 2, and
    // CouldAdvance says yes although one card can't fill two. Within a line the number counts, so
    // a single card of his element isn't enough for Num 2. Without costs there is no place and no
    // advance.
    const Case cases[] = {
        {"a copy, then anybody", 2, 4, {{2, 3}, {3, 3}, {3, 4}}, {{2}, {2, 3}}, true},
        {"each line for itself, though one is missing", 2, 4, {{2, 3}}, {{2}, {2}}, true},
        {"two of his element", 1, 5, {{3, 3}, {2, 3}, {4, 3}}, {{2, 4}, {2, 4}}, true},
        {"one of his element", 1, 5, {{3, 3}, {2, 3}}, {{2}, {2}}, false},
        {"two of his profession", 1, 6, {{2, 5}, {3, 5}, {4, 5}}, {{2, 4}, {2, 4}}, true},
        {"an unknown kind fits nobody", 5, 5, {{5, 3}}, {{}}, false},
        {"a row without costs", 1, 7, {{1, 7}}, {}, false},
        {"the last row", 1, 8, {{1, 8}}, {}, false},
        {"common heroes never advance", 4, 5, {{4, 3}, {4, 3}}, {}, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        // A new Me makes the local ids start at 1 again, so the hero is 1 and his helpers follow
        // from 2.
        Me::Destroy();
        Me::Create();
        const std::shared_ptr<Card> hero = Add(c.hero, c.quality);
        for (const auto& [other, quality] : c.others)
            Add(other, quality);
        std::vector<std::vector<int32_t>> fitting;
        for (const CardMaterial& place : HelperPlaces(*hero)) {
            std::vector<int32_t>& ids = fitting.emplace_back();
            for (const std::shared_ptr<Card>& card : Owned())
                if (place.Fits(*hero, *card)) ids.push_back(card->LocalId);
        }
        EXPECT_EQ(c.fitting, fitting);
        EXPECT_EQ(c.canAdvance, CouldAdvance(*hero, Owned()));
    }
}

TEST_F(AdvanceTest, RareOrTrainedHelpersAreAskedFor) {
    const std::shared_ptr<Card> copies = Add(2, 4), element = Add(1, 5);
    const std::shared_ptr<Card> rare = Add(1, 3), trained = Add(3, 3, 9), plain = Add(3, 3);
    // For this advance the rare helper is asked about first, although a trained one is there too.
    // For hero 2 at quality 4 the same rare card raises no question, and the helper at level 9
    // does.
    EXPECT_STREQ("UI_CARD_ADVANCE_QUALITY_TIPS", AdvanceQuestion(*element, {plain, rare, trained}));
    EXPECT_STREQ("UI_CARD_ADVANCE_LEVEL_TIPS", AdvanceQuestion(*copies, {rare, trained}));
    EXPECT_EQ(nullptr, AdvanceQuestion(*copies, {rare, plain}));
}

TEST_F(AdvanceTest, TheBatchUsesNobodyTwice) {
    // "who+helpers" by local ids
    const auto found = [](bool& isSmart) {
        std::vector<std::string> advances;
        for (const auto& advance : FindAdvances(Owned(), isSmart)) {
            std::string& text = advances.emplace_back(std::to_string(advance->Card->LocalId));
            for (const auto& helper : advance->Materials)
                text += "+" + std::to_string(helper->LocalId);
            EXPECT_EQ(advance->Card->Quality() + 1, advance->NewCard->Quality());
        }
        return advances;
    };
    bool isSmart = false;
    // The comma operator runs these calls from left to right, so the local ids follow the order as
    // written.
    Add(1, 5, 40), Add(1, 5, 60), Add(4, 5, 90);  // the last came back from a retreat and never advances
    Add(3, 3, 5), Add(3, 3, 1), Add(3, 3, 1), Add(3, 3, 7), Add(2, 3, 1), Add(2, 3, 9);
    // Card 2 has level 60 and chooses before card 1 with 40. It takes 5 and 6, both at level 1,
    // which leaves 4 and 7. Of the two copies of hero 2, the one at level 9 advances and the other
    // helps.
    EXPECT_THAT(found(isSmart), ElementsAre("2+5+6", "1+4+7", "9+8"))
        << "the best first, and the least trained help";
    EXPECT_FALSE(isSmart);

    Me::Destroy();
    Me::Create();
    // Cards 1 and 2 each need a copy and one more of quality 3. Card 1 takes both 3 and 4, so card
    // 2 is left without its copy.
    Add(3, 4), Add(2, 4), Add(3, 3), Add(2, 3);
    EXPECT_THAT(found(isSmart), ElementsAre("1+3+4")) << "blue heroes are needed, but no two of a kind";
    EXPECT_TRUE(isSmart);
}

TEST_F(AdvanceTest, TapsFillThePlacesFromLeftToRight) {
    for (const int32_t hero : {2, 2, 3, 2, 3})
        Add(hero, hero == 3 ? 3 : 4);
    Add(2, 3), Add(4, 2);
    // The broker is declared first and so outlives the model that is given it.
    MessageBroker broker;
    UICardAdvancedViewModel model(broker);
    model.Reload();
    EXPECT_EQ(6, model.CardItemCollection.Count()) << "nobody green";
    // Open heroes are those a tap could still add; sorting makes the checks independent of the
    // order on screen.
    const auto open = [&] {
        std::vector<int> ids;
        for (const auto& hero : model.AllCardItmes)
            if (!hero->IsLockProperty.Value() && !hero->IsSelectedProperty.Value())
                ids.push_back(hero->CardLocalId);
        std::ranges::sort(ids);
        return ids;
    };
    ASSERT_TRUE(model.ChooseHero(model.Find(1)));
    EXPECT_THAT(open(), ElementsAre(6)) << "a copy first";
    model.AddHelper(model.Find(6));
    EXPECT_THAT(open(), ElementsAre(3, 5)) << "then anybody blue";
    model.AddHelper(model.Find(3));
    EXPECT_TRUE(model.HasAllHelpers());
    EXPECT_THAT(open(), IsEmpty());
    EXPECT_THAT(model.HelperIds(), ElementsAre(6, 3));
    // The first place is empty again while 3 keeps the second, so the copy is open and 5 stays
    // locked.
    model.Release(model.Find(6));
    EXPECT_THAT(open(), ElementsAre(6));
    EXPECT_FALSE(model.Find(3)->IsLockProperty.Value()) << "whoever is chosen can be released";

    // A batch has taken one of them.
    Me::Instance()->RemCard(3);
    model.Reload();
    EXPECT_EQ(nullptr, model.AdvancedCardProperty.Value());
    EXPECT_THAT(open(), ElementsAre(1, 2, 4, 5, 6));
    // What it did elsewhere changes nothing here.
    ASSERT_TRUE(model.ChooseHero(model.Find(1)));
    Me::Instance()->RemCard(5);
    model.Reload();
    EXPECT_EQ(model.Find(1), model.AdvancedCardProperty.Value());
}

}  // namespace
}  // namespace VelmorGames
