/*
 * Checks the bounty tasks: their state over time, the choice of heroes for one task or a batch,
 * the dispatch popup, the pass's rewards and the best copy for a bond. Heroes are written as short
 * words, which MakeCards turns into cards and NamesOf turns back into text, so a case compares
 * plain strings, order included. MakeQuest does the same for a task's conditions. The tables a
 * test needs beyond the heroes must be loaded before the tasks that name them are made.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/bounty/MateGroupRules.h"
#include "features/bounty/UIBountyTaskItem.h"
#include "features/bounty/UIPopupBountyTask.h"
#include "features/bounty/UIPopupBountyTaskDispatch.h"
#include "features/shop/ClubPopups.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/Format.h"
#include "framework/util/Split.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

// Heroes "a" to "d" are of profession 1, "e" to "h" of 2, "i" to "l" of 3. "b3" is a b of quality 3, "B3"
// that of a friend. They stand in the player's order.
class BountyTest : public RegistryTest {
protected:
    using Quest = Template::BountyQuestTemplate;
    static constexpr int FIRST_HERO = 100000;

    BountyTest() {
        const auto hero = [](int i) {
            return Template::HeroTemplate{.Id = FIRST_HERO + i, .DefaultClass = 1, .Profession = 1 + i / 4};
        };
        Load<Template::HeroTemplate>("HerosConfig", {hero(0), hero(1), hero(2), hero(3), hero(4), hero(5),
                                                     hero(6), hero(7), hero(8), hero(9), hero(10), hero(11)});
        Me::Create();
    }
    ~BountyTest() override { Me::Destroy(); }

    // Own heroes get local ids from 1 on and join the player.
    static Cards MakeCards(const std::string& text) {
        Cards cards;
        for (const std::string& word : Split(text, ' ')) {
            if (word.empty()) continue;
            // In ASCII the capitals stand before the small letters.
            const bool isFriends = word[0] < 'a';
            // Levels fall from 50 by one per card, so the cards' levels follow the order of the
            // text.
            const int level = 50 - static_cast<int>(cards.size());
            // The index counts friends' heroes too: in "a3 A3 b2" the own b gets 3.
            const Protocol::HeroSummaryInfoProto hero{.HeroIndex = static_cast<int>(cards.size()) + 1,
                                                      .HeroId = FIRST_HERO + (word[0] | 32) - 'a',
                                                      .Level = level,
                                                      .Quality = std::stoi(word.substr(1))};
            // An empty player id marks the card as the player's own.
            cards.push_back(CreateAidCard({.PlayerId = isFriends ? "friend" : "", .Hero = hero}));
            if (!isFriends) Me::Instance()->AddCard(cards.back());
        }
        return cards;
    }
    static std::string NameOf(const Card& card) {
        const char letter = static_cast<char>((IsFriendsHero(card) ? 'A' : 'a') + card.Id - FIRST_HERO);
        return letter + std::to_string(card.Quality());
    }
    static std::string NamesOf(const Cards& cards) {
        std::string names;
        for (const auto& card : cards)
            names += (names.empty() ? "" : " ") + NameOf(*card);
        return names;
    }
    // "11 2": two heroes of profession 1 and one of 2, all of that quality.
    static Quest MakeQuest(const std::string& professions, int quality, int id = 1) {
        Quest quest{.Id = id, .Type = 1, .Star = 1, .HeroNum = 0};
        for (const std::string& word : Split(professions, ' ')) {
            if (word.empty()) continue;
            const int num = static_cast<int>(word.size());
            // The digit is the profession and the word's length the number of heroes: "11" asks
            // for two of profession 1.
            quest.HeroConditions.push_back({.Type = 2, .Param = word[0] - '0', .Num = num});
            quest.HeroNum += num;
        }
        // This has to follow the loop, as it asks the quality of all HeroNum heroes: "11 2" sums
        // up to 3.
        if (quality > 0) quest.HeroConditions.push_back({.Type = 1, .Param = quality, .Num = quest.HeroNum});
        return quest;
    }
    static std::shared_ptr<UIBountyTaskItemViewModel> MakeTask(int taskId, int place) {
        return UIBountyTaskItemViewModel::Create({.TaskId = taskId, .TaskIndex = place});
    }

    test::TestPlatform m_platform;
};

TEST_F(BountyTest, ATaskIsDoneOnceItsTimeIsOverAndMayPayInGold) {
    constexpr int64_t NOW = 20'000'000'000'000, HOUR = 3'600'000;
    Quest quest = MakeQuest("1", 1);
    quest.Time = 4;
    quest.Rewards = Quest::Rewards_{.Type = 4, .Id = 7, .Num = 3};
    Load<Quest>("BountyQuestsConfig", {quest});
    TimerUtil::SetServerTimeInfo(NOW, 0);
    using State = UIBountyTaskItemViewModel::StateEnum;
    const auto make = [](int64_t startTime, int gold) {
        return UIBountyTaskItemViewModel::Create({.TaskId = 1, .StartTime = startTime, .GoldNumber = gold});
    };
    EXPECT_EQ(State::Not2Dispatch, make(0, 0)->State());
    // Exactly four hours after the start the task still runs; one millisecond later it is over.
    EXPECT_EQ(State::HasDispatch, make(NOW - 4 * HOUR, 0)->State()) << "in the very moment";
    EXPECT_EQ(State::EndDispatch, make(NOW - 4 * HOUR - 1, 0)->State());
    EXPECT_EQ(7, make(0, 0)->Rewards->Id);
    // Any gold replaces the quest's own reward: 500 gold comes as goods 601001 with a count of
    // 500, instead of reward 7.
    EXPECT_EQ(601001, make(0, 500)->Rewards->Id);
    EXPECT_EQ(500, make(0, 500)->Rewards->Count);
    TimerUtil::Reset();
}

TEST_F(BountyTest, HeroesAreChosenByProfessionAndQuality) {
    struct Case {
        const char* m_what;
        const char* m_professions;
        int m_quality;
        bool m_isTeam;
        const char* m_cards;
        const char* m_expected;
    };
    const Case cases[] = {
        {"the weakest who are good enough", "11", 3, false, "d4 a2 c3 b3", "b3 c3"},
        {"else the best below", "11", 3, false, "a1 b2", "b2 a1"},
        {"but not in a team", "11", 3, true, "a1 b2 C1", ""},
        {"nobody twice", "11", 1, false, "a3 a4 b5", "a3 b5"},
        {"a friend's hero and the own one of that kind", "11", 1, true, "a3 b3 A3", "A3 a3"},
        {"one friend's hero at most", "11", 1, true, "a3 A3 B3", "A3 a3"},
        {"an own hero above the quality makes room", "1 2", 3, true, "a3 e4 F2", "a3 F2"},
        {"or the last one", "1 2", 3, true, "a3 e3 F2", "a3 F2"},
        {"no friend has such a hero", "1 2", 3, true, "a3 e3 I9", "a3"},
        {"a task that names no profession", "", 1, false, "a3 e3", ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        EXPECT_EQ(c.m_expected, NamesOf(LoadHeroesOn(MakeCards(c.m_cards),
                                                     MakeQuest(c.m_professions, c.m_quality), c.m_isTeam)));
    }
}

TEST_F(BountyTest, ABatchGivesNobodyTwice) {
    // Quest 1 takes one hero of profession 1, quest 2 the same with quality 3, and quest 3 one
    // each of professions 1 and 2.
    Load<Quest>("BountyQuestsConfig", {MakeQuest("1", 1, 1), MakeQuest("1", 3, 2), MakeQuest("1 2", 1, 3)});
    struct Case {
        const char* m_what;
        bool m_isTeam;
        std::vector<int> m_tasks;
        std::vector<int> m_away;
        const char* m_cards;
        std::string m_expected;
    };
    // A task that can't be filled gets no row and leaves its heroes to the next. LoadHeroesOn
    // would fall back on weaker heroes outside a team, but here a2 is not sent to quest 2. In the
    // last case E2 is spent on the first task, so the second stays empty.
    const Case cases[] = {
        {"one after another", false, {1, 1, 1}, {}, "a2 b2", "1:a2 2:b2 "},
        {"who is away stays away", false, {1, 1}, {1}, "a2 b2", "1:b2 "},
        {"who isn't good enough doesn't go", false, {2, 1}, {}, "a2", "2:a2 "},
        {"too few take nobody", false, {3, 1}, {}, "a2", "2:a2 "},
        {"each friend's hero once", true, {3, 3}, {}, "a2 b2 e2 E2", "1:a2 E2 "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        UIPopupBountyTaskDispatchViewModel popup;
        popup.IsTeamTask = c.m_isTeam;
        // These are local ids, so 1 is the first card of the text.
        popup.PerformingTaskHeroes = c.m_away;
        // Places count from 1 and are the numbers before the colons in the expected text.
        for (const int id : c.m_tasks)
            popup.Tasks.push_back(MakeTask(id, static_cast<int>(popup.Tasks.size()) + 1));
        popup.LoadTasks(MakeCards(c.m_cards));
        std::string filled;
        for (const auto& row : popup.BindList)
            filled += Format("{0}:{1} ", row->Task->TaskIndex, NamesOf(row->Heroes));
        EXPECT_EQ(c.m_expected, filled);
        // Stops here if nothing was filled, since the next line takes the first row.
        ASSERT_FALSE(popup.BindList.IsEmpty());
        popup.BindList[0]->IsSelected = false;
        // A row that is no longer selected drops out of what would be sent.
        EXPECT_EQ(static_cast<size_t>(popup.BindList.Count() - 1), popup.TaskItems().size());
    }
}

TEST_F(BountyTest, AChoiceLocksCopiesAndLightsConditions) {
    Quest team = MakeQuest("11 2", 2);
    team.Type = 2;
    Load<Quest>("BountyQuestsConfig", {team});
    // Only joining the player matters here; the popup takes its own heroes from him. Their local
    // ids are 1 to 5.
    MakeCards("a2 a3 b2 e2 f2");
    UIPopupBountyTaskViewModel popup;
    // Local id 5 is f2, who is already out on another task.
    popup.SetTask(*MakeTask(1, 7), {5});
    const auto aid = [](const char* player, int hero) {
        return Protocol::ForeignAidInfoProto{
            .PlayerId = player,
            .Hero = Protocol::HeroSummaryInfoProto{
                .HeroIndex = 1, .HeroId = FIRST_HERO + hero, .Level = 1, .Quality = 2}};
    };
    popup.SetForeignAid({aid("x", 4), aid("y", 4), aid("y", 0), aid("z", 99)});

    const auto tap = [&popup](const auto& tiles, int i) { return std::string(popup.OnItemClick(*tiles[i])); };
    // Three parts: the slots, the tiles of own and then friends' heroes, and the conditions. A
    // tile shows x for locked, o for selected and a dot for free; locked wins over selected.
    const auto look = [&popup] {
        std::string text;
        for (const auto& slot : popup.Slots)
            text += slot->Card() ? NameOf(*slot->Card()) + " " : "- ";
        text += "| ";
        for (const auto* const tiles : {&popup.CardList, &popup.CardForeignList}) {
            for (const auto& tile : *tiles)
                text += tile->IsLockProperty.Value() ? 'x' : tile->IsSelectedProperty.Value() ? 'o' : '.';
            text += ' ';
        }
        text += "| ";
        for (const auto& condition : popup.Conditions)
            text += condition->IsMatch() ? '+' : '-';
        return text;
    };
    // Four lights for three conditions: profession 1 has one for each of its two heroes,
    // profession 2 has one, and the quality has one that needs all three heroes.
    EXPECT_EQ("- - - | ....x ... | ----", look()) << "who is out comes last, an unknown hero not at all";
    EXPECT_EQ("UI_BOUNTY_MSG_HERO_PERFORMING_TASK", tap(popup.CardList, 4));
    tap(popup.CardList, 0);
    EXPECT_EQ("a2 - - | ox..x ... | +---", look()) << "the other copy is locked";
    tap(popup.CardList, 1);
    tap(popup.CardForeignList, 0);
    // The tap on a3 changed nothing, as its copy a2 is chosen. The friend's hero went to the third
    // slot and left the second free.
    EXPECT_EQ("a2 - E2 | ox..x ox. | +-+-", look()) << "and the same hero of another friend";
    tap(popup.CardForeignList, 2);
    tap(popup.CardList, 2);
    // The tap on the friend's A2 had no effect while E2 held the friends' place.
    EXPECT_EQ("a2 b2 E2 | oxo.x ox. | ++++", look());
    EXPECT_TRUE(popup.CanDispatch());
    EXPECT_EQ("UI_BOUNTY_MSG_LINEUP_FULL", tap(popup.CardList, 3));
    // Only own heroes are listed, by local id: a2 is 1 and b2 is 3.
    EXPECT_THAT(popup.HeroIndexs(), testing::ElementsAre(1, 3));

    // The filter stays when friends' heroes are shown, and a tap on their place leads there.
    popup.Filter(false, 2);
    // Own heroes of profession 2: e2 and f2.
    EXPECT_EQ(2, popup.BindList.Count());
    popup.Slots[2]->OnSlotClick();
    // Now it is the two friends' copies of e. Had the filter been lost, the count would be 3.
    EXPECT_EQ(2, popup.BindList.Count());
    EXPECT_EQ("a2 b2 - | oxo.x ... | ++--", look());
    EXPECT_FALSE(popup.CanDispatch());
    EXPECT_EQ(nullptr, popup.FriendsHero());

    // Filled from there, with copies that were locked before.
    popup.OnFillingClick();
    EXPECT_TRUE(popup.CanDispatch()) << look();
}

TEST_F(BountyTest, APassTellsWhatItBringsAndWhatAtOnce) {
    using Step = Template::BountyClubTemplate;
    const auto step = [](int id, int level, int condition, int gems, int feathers) {
        return Step{
            .Id = id,
            .ChapterId = 1011,
            .Level = level,
            .Condition = condition,
            .AdvancedRewards = {{.Type = 6, .Id = 1, .Num = gems}, {.Type = 4, .Id = 2, .Num = feathers}}};
    };
    // The third step belongs to level 2, and its nines would show in the sums if levels were
    // mixed.
    Load<Step>("BountyClubsConfig", {step(1, 1, 100, 5, 1), step(2, 1, 200, 7, 1), step(3, 2, 100, 9, 9)});
    const auto rewards = [](int level, std::optional<int> score) {
        std::string text;
        for (const Goods& goods : UIPopupAdvancedRewardsViewModel::AdvancedRewards(1011, level, score))
            text += Format("{0}x{1} ", goods.Count, goods.Id);
        return text;
    };
    // Without a score all steps of the level are added up: 5 + 7 gems and 1 + 1 feathers.
    EXPECT_EQ("12x1 2x2 ", rewards(1, {}));
    EXPECT_EQ("", rewards(1, 99));
    // A score opens the steps whose condition it reaches: 99 is short of the first, 100 reaches it
    // but not the 200 of the second.
    EXPECT_EQ("5x1 1x2 ", rewards(1, 100));
    EXPECT_EQ("", rewards(3, {}));
}

TEST_F(BountyTest, ABondsSeatGoesToTheBestCopy) {
    struct Case {
        const char* m_what;
        const char* m_cards;
        const char* m_best;  // and whose it is
        const char* m_candidates;
        const char* m_highOrder;
    };
    // An own copy counts as high from quality 8 on, while 7 doesn't. Among several high ones the
    // first in the list is taken, so a8 wins over a9, although the candidates are sorted by
    // quality.
    const Case cases[] = {
        {"own before friends'", "a3 A5 a4 A4", "A5", "a4 a3 A5 A4", ""},
        {"equal ones keep their order", "a3 A3", "a3", "a3 A3", ""},
        {"a high own one beats everybody", "a8 A10 a9", "a8", "a9 a8 A10", "a8"},
        {"a friend's high one doesn't", "A10 a7", "A10", "a7 A10", ""},
        {"nor stays before an own one", "A10 a8", "a8", "a8 A10", "a8"},
        {"nobody", "b3", "", "", ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const Cards cards = MakeCards(c.m_cards);
        const auto best = BestCopies(cards);
        // Points into best, which therefore has to be a variable that outlives it.
        const MateGroupHeroQuality* const copy = best.Find(FIRST_HERO);
        // The entry holds only a quality and an owner, so the name is put together here.
        EXPECT_EQ(c.m_best, copy ? (copy->IsMine ? "a" : "A") + std::to_string(copy->HeroQuality) : "");
        EXPECT_EQ(c.m_candidates, NamesOf(MateCandidates(cards, FIRST_HERO)));
        const auto highOrder = FindHighOrderMate(cards, FIRST_HERO);
        EXPECT_EQ(c.m_highOrder, highOrder ? NameOf(*highOrder) : "");
    }
}

}  // namespace
}  // namespace VelmorGames
