/*
 * Checks how NewNoticeManager keeps its red dots, both those the server sends and those worked out
 * from the player's cards, items and friends. The fixture writes down each OnChanged call as
 * "type: count", so the tests see the new number and whether anyone was told at all. Server
 * notices are fed in without Init; the counts that come from the player are tested after it, once
 * the config tables are loaded.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "session/SessionGame.h"

namespace VelmorGames {
namespace {

using namespace Protocol;
using testing::ElementsAre;

class RedDotsTest : public RegistryTest {
protected:
    RedDotsTest() {
        m_dots = NewNoticeManager::Instance();
        m_dots->OnChanged.Subscribe([this](NewNoticeType type, int count) {
            m_told.push_back(std::to_string(static_cast<int>(type)) + ": " + std::to_string(count));
        });
    }
    // Empties the list as well, so each check sees only what came since the last one.
    std::vector<std::string> Told() { return std::exchange(m_told, {}); }
    static void AddCard(int localId, int heroId, int quality) {
        PlayerHeroInfoProto hero;
        hero.PropertyBaseInfo = {{.Id = heroId, .Index = localId, .Level = 1, .Quality = quality}};
        Me::Instance()->AddCard(Card::CreateFromHeroPropertyInfoProto(hero));
    }

    SessionGame m_game;
    NewNoticeManager* m_dots;
    std::vector<std::string> m_told;
};

TEST_F(RedDotsTest, FollowTheServerAndTellOfChanges) {
    using Type = NewNoticeProto::TypeEnum;
    struct Case {
        const char* m_what;
        NewNoticeProto m_notice;
        std::vector<std::string> m_told;
    };
    // The rows share one manager, so each builds on the count before it: Mail is set to 2, then a
    // change of 1 makes 3. Setting a count that is already there stays quiet, while a change by 0
    // is told again. An activity goes by its chapter, 1012 giving 91012.
    const Case cases[] = {
        {"new", {.Type = Type::Mail, .Count = 2}, {"2: 2"}},
        {"the same again", {.Type = Type::Mail, .Count = 2}, {}},
        {"one more", {.Type = Type::Mail, .Count = 1, .IsChange = true}, {"2: 3"}},
        {"a change by nothing", {.Type = Type::Mail, .Count = 0, .IsChange = true}, {"2: 3"}},
        {"a kind without a name", {.Type = Type::Maze, .Count = 1}, {"20: 1"}},
        {"an activity", {.Type = Type::Activity, .Count = 1, .ActivityChapterId = 1012}, {"91012: 1"}},
        {"one without a dot", {.Type = Type::Activity, .Count = 1, .ActivityChapterId = 1013}, {}},
        {"none at all", {.Type = Type::Activity, .Count = 1}, {}},
    };
    for (const Case& c : cases) {
        m_dots->UpdateNewNotice({c.m_notice});
        EXPECT_EQ(c.m_told, Told()) << c.m_what;
    }
    // With nothing counted yet, -1 stops at 0, but is told all the same.
    m_dots->AddNewNotice(NewNoticeType::NewChat, -1);
    EXPECT_THAT(Told(), ElementsAre("1021: 0"));
    m_dots->SetNewNotice(NewNoticeType::NewChat, 0);
    EXPECT_THAT(Told(), testing::IsEmpty());
}

TEST_F(RedDotsTest, CountHeroesThatCanAdvanceAtTheSameTime) {
    using namespace Template;
    Load<HeroTemplate>("HerosConfig", {{.Id = 1, .Elemental = 1, .Profession = 1},
                                       {.Id = 2, .Elemental = 1, .Profession = 2},
                                       {.Id = 9, .Elemental = 4, .Profession = 1}});
    // A card is measured against the row of its next quality: a card of quality 2 needs what row 3
    // asks for.
    Load<HeroClassTemplate>("HeroClasssConfig",
                            {{.Id = 3, .BaseUpdateClassCosts = {{.Id = 1, .Type = 1, .Num = 1}}},
                             {.Id = 4, .BaseUpdateClassCosts = {{.Id = 1, .Type = 3, .Num = 1}}},
                             {.Id = 5, .UpdateClassCosts = {{.Id = 4, .Type = 4, .Num = 1}}}});
    m_dots->Init();
    struct Case {
        const char* m_what;
        int m_heroId, m_quality, m_count;
    };
    const Case cases[] = {
        {"needs a copy", 1, 2, 0},
        {"the copy", 1, 1, 1},
        {"a second one that needs the same copy", 1, 2, 1},
        {"another hero is no copy", 2, 1, 1},
        {"any hero will do, and isn't reserved", 2, 3, 2},
        {"so the next one can have it too", 2, 3, 3},
        {"high order without another", 9, 4, 3},
        {"high order with one", 9, 4, 4},
    };
    int localId = 0;
    // The cards pile up from row to row. Two cards of quality 2 that need the same copy count
    // once, and two of quality 4 that could use up each other add 1, not 2.
    for (const Case& c : cases) {
        AddCard(++localId, c.m_heroId, c.m_quality);
        EXPECT_EQ(c.m_count, m_dots->GetNewNoticeCount(NewNoticeType::CardBreakthrough)) << c.m_what;
    }
}

TEST_F(RedDotsTest, FollowThePlayersItemsOnceHoweverOftenTheStateArrives) {
    using namespace Template;
    Load<ItemTemplate>("ItemsConfig", {{.Id = 601005}, {.Id = 602004}});
    Load<MindlinkTemplate>("MindlinksConfig", {{.Count = 1, .MindCrystal = 10}});
    m_dots->Init();
    // A second Init must not listen twice, or each item change below would be told twice.
    m_dots->Init();
    Told();
    // With a price of 10, 25 are enough for 2; of the other item each one counts.
    Me::Instance()->ModifyItemCount(601005, 25, 0, true);
    Me::Instance()->ModifyItemCount(602004, 3, 0, true);
    EXPECT_THAT(Told(), ElementsAre("1016: 2", "1011: 3"));
    Me::Instance()->FriendsInfo.UpdateNotice({{.Summary = {{.PlayerId = "ann"}}}});
    m_dots->Init();
    EXPECT_EQ(3, m_dots->GetNewNoticeCount(NewNoticeType::CardDarwNormal));
    EXPECT_EQ(1, m_dots->GetNewNoticeCount(NewNoticeType::FriendAdd));
    // A screen that is open shows what the server hasn't told again.
    m_dots->SetNewNotice(NewNoticeType::Mail, 2);
    Told();
    // Init starts over: Mail can't be worked out from the player, so it falls from 2 to 0.
    m_dots->Init();
    EXPECT_THAT(Told(), testing::Contains("2: 0"));
    // Shutdown drops the 3 counted so far and stops listening, so the items added next change
    // nothing.
    m_dots->Shutdown();
    Me::Instance()->ModifyItemCount(602004, 3, 0, false);
    EXPECT_EQ(0, m_dots->GetNewNoticeCount(NewNoticeType::CardDarwNormal));
}

}  // namespace
}  // namespace VelmorGames
