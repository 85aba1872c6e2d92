/*
 * Checks that a lineup stays consistent through taps, automatic filling, borrowing, saving and
 * reconnecting, and that the right battle settings come out of it. Seats keeps places and gaps,
 * LineupCards keeps the chosen heroes without gaps, and the tiles show who is chosen, limited or
 * locked; a change must reach all three. The limits come from the stage, the debuff of the maze
 * and the records of borrowed heroes. The last test carries a lineup on into the settings for
 * story, maze and arena.
 */
#include <gmock/gmock.h>

#include "battle/arena/PVPSettings.h"
#include "features/LineupFixture.h"
#include "features/lineup/UILineupController.h"
#include "framework/util/PlayerPrefsUtility.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Status = CardLimitStatus;

TEST_F(LineupTest, SeatsCardsAndTilesAgreeWhateverIsTapped) {
    Open(STAGE);
    for (const int id : {3, 5, 7})
        m_lineup.OnItemClicked(CardOf(id));
    // Empties the middle seat. Hero 1 then takes this first gap, while in the order of choice he
    // comes last.
    m_lineup.SelectedOnClick(1);
    m_lineup.OnItemClicked(CardOf(1));
    EXPECT_THAT(IdsOf(m_lineup.Seats), ElementsAre(3, 1, 7, 0, 0, 0));
    EXPECT_THAT(IdsOf(m_lineup.LineupCards), ElementsAre(3, 7, 1));

    // One of profession 1 is allowed, hero 8 not at all, and nobody comes twice.
    EXPECT_TRUE(Tile(1).IsSelectedProperty.Value());
    EXPECT_FALSE(Tile(1).IsLimitProperty.Value()) << "he couldn't be taken away again";
    EXPECT_TRUE(Tile(2).IsLimitProperty.Value());
    EXPECT_TRUE(Tile(8).IsLimitProperty.Value());
    EXPECT_TRUE(Tile(9).IsLockProperty.Value());
    // Hero 9 is the same hero as 1, so his tile is locked and the tap adds nobody.
    m_lineup.OnItemClicked(CardOf(9));
    EXPECT_EQ(3u, m_lineup.LineupCards.size());
    // A tap on a hero already chosen takes him out and lifts what he had blocked: the limit on 2
    // and the lock on 9.
    m_lineup.OnItemClicked(CardOf(1));
    EXPECT_FALSE(Tile(2).IsLimitProperty.Value());
    EXPECT_FALSE(Tile(9).IsLockProperty.Value());

    m_lineup.OnAutoFill();
    // Filling goes by level. 2 is left out because 1 already fills the one place of profession 1,
    // 8 is barred from the stage, and 9 would be hero 1 again.
    EXPECT_THAT(IdsOf(m_lineup.LineupCards), ElementsAre(1, 3, 4, 5, 6, 7));
    m_lineup.SelectedOnClick(0);
    m_lineup.SelectedOnClick(0);  // nobody sits there any more
    EXPECT_THAT(IdsOf(m_lineup.Seats), ElementsAre(0, 3, 4, 5, 6, 7));
    // Only the first seat is free, and hero 1 returns to it while the others stay where they are.
    m_lineup.AutoFill();
    EXPECT_THAT(IdsOf(m_lineup.Seats), ElementsAre(1, 3, 4, 5, 6, 7));
}

TEST_F(LineupTest, BorrowedHeroesComeOneByOneAndOnlyWhereTheyMay) {
    BorrowHerosInfo& borrowed = Me::Instance()->BorrowHerosInfo;
    borrowed.BorrowHeroList = {Borrowed(5, -10), Borrowed(6, -11)};
    Open(STAGE);
    m_lineup.OnItemClicked(borrowed.BorrowHeroList[0]);
    // With one borrowed hero chosen, the other is locked, and so is the player's own hero 5, who
    // is the same hero.
    EXPECT_TRUE(Tile(-11).IsLockProperty.Value());
    EXPECT_TRUE(Tile(5).IsLockProperty.Value());

    const Card& card = *borrowed.BorrowHeroList[0];
    const auto* const maze = Config().FindDuplicateTemplate(MAZE_STAGE);
    EXPECT_EQ(Status::Normal, UILineupViewModel::CheckLimit(maze, {}, card, {}));
    // Each kind of stage has its own record: a count for the main chapters, a list of local ids
    // for the maze. The same card is therefore refused for different reasons, and without a stage
    // for neither of the two.
    borrowed.MainUsedCount = 1;
    borrowed.MazeBorrowHeroesIndex = {-10};
    EXPECT_EQ(Status::BorrowMainLimit, m_lineup.CheckLimit(card));
    EXPECT_EQ(Status::BorrowMazeLimit, UILineupViewModel::CheckLimit(maze, {}, card, {}));
    EXPECT_EQ(Status::Other, UILineupViewModel::CheckLimit(nullptr, {}, card, {}));
}

TEST_F(LineupTest, ASavedLineupComesBackWithoutWhoIsGone) {
    Open(STAGE);
    m_lineup.SetLineup("SelectedCardList");
    EXPECT_THAT(IdsOf(m_lineup.LineupCards), ElementsAre(3, 5)) << "the usual ones";

    // The first six are 7, 99, 7, -10, 8 and 4. Nobody has 99 or -10, the second 7 is a repetition
    // and 8 is barred, which leaves 7 and 4. Heroes 3 and 5 come after the sixth and don't move
    // up.
    PlayerPrefsUtility::SaveList<int32_t>("meSelectedCardList", {7, 99, 7, -10, 8, 4, 3, 5});
    m_lineup.SetLineup("SelectedCardList");
    EXPECT_THAT(IdsOf(m_lineup.LineupCards), ElementsAre(7, 4))
        << "the first six, without strangers and hero 8";
    m_lineup.SaveLineup();
    EXPECT_THAT(PlayerPrefsUtility::LoadList<int32_t>("meSelectedCardList"), ElementsAre(7, 4));
}

TEST_F(LineupTest, NewCardsAfterAReconnectionTakeTheSeatsOfTheOldOnes) {
    Open(STAGE);
    for (const int id : {3, 5, 7})
        m_lineup.OnItemClicked(CardOf(id));
    // A new object under the same local id. Its level of 40, where the old one had 17, proves
    // later that the seat holds the new card.
    Me::Instance()->AddCard(MakeCard(3, 3));
    CardOf(3)->SetLevel(40);
    Me::Instance()->RemCard(5);
    m_lineup.RenewCards();
    // The seat of hero 5 stays empty, and 7 doesn't move up.
    EXPECT_THAT(IdsOf(m_lineup.Seats), ElementsAre(3, 0, 7, 0, 0, 0));
    EXPECT_THAT(IdsOf(m_lineup.LineupCards), ElementsAre(3, 7));
    EXPECT_EQ(40, m_lineup.Seats[0]->Level());
    EXPECT_TRUE(Tile(3).IsSelectedProperty.Value());
}

// Those who stay get other numbers.
TEST_F(LineupTest, ABorrowedHeroKeepsHisSeatUntilHeGoesHome) {
    // A reference to the player's own list, so the assignments below change what RenewBorrowed
    // finds.
    auto& borrowed = Me::Instance()->BorrowHerosInfo.BorrowHeroList;
    borrowed = {Borrowed(1, -10), Borrowed(2, -11)};
    Open(STAGE);
    m_lineup.OnItemClicked(borrowed[1]);
    m_lineup.OnItemClicked(CardOf(3));
    // Hero 2 now has the local id -10 that belonged to hero 1. He is recognised by hero, not by
    // local id, and keeps his place under the new id.
    borrowed = {Borrowed(2, -10)};
    EXPECT_TRUE(m_lineup.RenewBorrowed());
    EXPECT_THAT(IdsOf(m_lineup.LineupCards), ElementsAre(-10, 3));
    // The local id is the same but the hero is another, so the seat is given up and the result is
    // false.
    borrowed = {Borrowed(4, -10)};
    EXPECT_FALSE(m_lineup.RenewBorrowed());
    EXPECT_THAT(IdsOf(m_lineup.LineupCards), ElementsAre(3));
}

TEST_F(LineupTest, EachModeOpensItsBattle) {
    const auto& design = *Config().FindDuplicateDesignTemplate(STAGE);
    Open(STAGE);
    const auto story = UILineupController::MakeSettings(m_lineup, design);
    EXPECT_EQ("SC_A", story->Name);
    EXPECT_EQ("Levels/1", story->LevelDesignPath);
    ASSERT_EQ(1u, story->Restricts.size());
    EXPECT_EQ(RestrictType::HeroCostIncrease, story->Restricts[0].Type);
    // The stage raises the cost for profession 3, which is that of hero 5 and not of hero 1.
    EXPECT_TRUE(m_lineup.CheckCostUp(*CardOf(5)));
    EXPECT_FALSE(m_lineup.CheckCostUp(*CardOf(1)));

    // Debuff and buffs are set before Open, so they are in place when the room is prepared.
    m_lineup.MazeDebuffId = 7;
    m_lineup.MazeBuffs = {
        {.PropertyType = 2, .AdditionalType = 2, .PropertyValue = 100},
        {.Professions = {1, 3}, .PropertyType = 0, .AdditionalType = 1, .PropertyValue = 5}};
    Open(MAZE_STAGE, BattleMode::PVEMaze);
    // The debuff bars Elemental 5, on top of what the stage itself demands.
    EXPECT_EQ(Status::DuplicateLimit, m_lineup.CheckLimit(*CardOf(5)));
    const auto maze = UILineupController::MakeSettings(m_lineup, design);
    ASSERT_EQ(2u, maze->Restricts.size());
    EXPECT_EQ(RestrictType::CostGrowSpeedDown, maze->Restricts[0].Type)
        << "the debuff's in place of the stage's";
    EXPECT_TRUE(m_lineup.CheckCostUp(*CardOf(1))) << "the list marks whoever costs more in this room";
    // The first buff names no profession and stays one; the second names two and becomes one for
    // each, which makes three.
    EXPECT_EQ(3u, maze->Buffs.size());

    // Two of profession 1 strengthen their side.
    m_lineup.PvpEnemyDefendHeroes = {100001, 100003};
    Open(0, BattleMode::PVPNormal);
    m_lineup.SetAutoFightLineup({1, 2, 3, 4, 5, 6, 7, 8, 9});
    EXPECT_EQ(8u, m_lineup.LineupCards.size()) << "more than seats";
    const auto arena = UILineupController::MakeArenaSettings(m_lineup, design);
    // The enemy has one hero of profession 1, and the buff needs two.
    EXPECT_THAT(arena->Player2Buffs, IsEmpty());
    // The index is the class the buff works on.
    ASSERT_EQ(2u, arena->Player1Buffs[1].size());
    EXPECT_EQ(500, arena->Player1Buffs[1][0].Value);
    // The table says 550: this kind of value is divided by 100 and cut to a whole number, while
    // the 500 before it stays as it is.
    EXPECT_EQ(5, arena->Player1Buffs[1][1].Value) << "magic defence is added";
    // Replaces the whole lineup by a single hero of profession 2, so the condition for the buff no
    // longer holds.
    m_lineup.OnSetFormation({CardOf(3)});
    EXPECT_THAT(m_lineup.ActivatedBlueBuffs, IsEmpty()) << "of the lineup before";
}

}  // namespace
}  // namespace VelmorGames
