/*
 * Feeds hand-made server replies to one maze view model and checks what the player then sees: the
 * round, the level, the selected room, a waiting chest and the buffs carried along. A test builds
 * its reply with Maze(), changes single rooms where it needs to, hands it to SetMazeInfo and then
 * clicks rooms or buffs. Bag() and Selected() turn the state into plain numbers. The player and
 * the server clock are global, so the fixture sets them up and takes them down around each test.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/modes/maze/UIMazeViewModel.h"
#include "framework/services/TimerUtil.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Rooms 11, 12 and 13, and in the second round 21 and 22. The buffs of room 11 are worth 110, 111 and 112.
class MazeTest : public RegistryTest {
protected:
    static constexpr int STAGE = 560101, MAIN_STAGE = 510101;
    static constexpr int64_t NOW = 1'700'000'000'000;

    // Both members are built before this body runs, so the view model exists before the tables,
    // the player and the clock do. Whatever it needs of them it has to read later, in SetMazeInfo
    // or on a click, and not in its constructor.
    MazeTest() {
        using namespace Template;
        Load<MazeTemplate>("MazesConfig", {{.Id = 11, .Round = 1, .Order = 1},
                                           {.Id = 12, .Round = 1, .Order = 2, .MonsterLevelFix = 3},
                                           {.Id = 13, .Round = 1, .Order = 3},
                                           {.Id = 21, .Round = 2, .Order = 1},
                                           {.Id = 22, .Round = 2, .Order = 2}});
        Load<ChapterTemplate>("ChaptersConfig", {{.ID = 5601, .Type = 6}});
        Load<DuplicateTemplate>("DuplicatesConfig",
                                {{.ID = STAGE, .Chapter = 5601, .Type = 9},
                                 {.ID = MAIN_STAGE,
                                  .Chapter = 5601,
                                  .DesignerPower = DuplicateTemplate::DesignerPower_{.Level = 20}}});
        Me::Create();
        TimerUtil::SetServerTimeInfo(NOW, 0);
    }
    ~MazeTest() override {
        TimerUtil::Reset();
        Me::Destroy();
    }

    // With so many rooms passed, from the first one on.
    static Protocol::S2CMazeInfoAck Maze(int passed, bool isFirstPicked = false,
                                         bool isSecondPicked = false) {
        Protocol::S2CMazeInfoAck info{.IsOpen = true, .MainDuplicateId = MAIN_STAGE, .HeroLevel = 15};
        for (const int id : {11, 12, 13, 21, 22}) {
            auto& room = info.Duplicates.emplace_back();
            room.Id = id;
            room.DuplicateId = STAGE;
            // Counts down while it walks the rooms: Maze(3) gives true for 11, 12 and 13, then
            // false for 21 and 22.
            room.IsPassed = passed-- > 0;
            // No buff chosen. A passed room that keeps this value adds nothing to the bag.
            room.SelectBuffIndex = -1;
            for (int i = 0; i < 3; ++i)
                room.Buffs.push_back({.PropertyType = 2, .AdditionalType = 2, .PropertyValue = id * 10 + i});
        }
        info.RoundRewardItems = {{.RoundId = 1, .IsPicked = isFirstPicked},
                                 {.RoundId = 2, .IsPicked = isSecondPicked}};
        return info;
    }
    std::vector<int> Bag() const {
        std::vector<int> values;
        for (const MazeBuff& buff : m_maze.MazeBuffs())
            values.push_back(buff.PropertyValue);
        return values;
    }
    // 0 stands for no selection, which is what a reply without rooms leads to.
    int Selected() const { return m_maze.SelectedLevel ? m_maze.SelectedLevel->Id : 0; }
    // The index counts within the room selected at that moment: Pick(1) means 111 in room 11 but
    // 121 in room 12.
    void Pick(int index) { m_maze.OnMazeBuffClick(m_maze.BuffCollection[index]); }

    test::TestPlatform m_platform;
    UIMazeViewModel m_maze;
};

TEST_F(MazeTest, KnowsHowFarThePlayerHasGot) {
    // A round lasts until its chest is picked, not until its last room is passed: Maze(3) stays at
    // round 1, level 3, and only Maze(3, true) moves on to room 21.
    struct Case {
        const char* what;
        Protocol::S2CMazeInfoAck info;
        int round, level, selected;
        bool hasReward;
    };
    // Room 99 is in no table and neither is stage 99, so both entries drop out. That leaves room
    // 11 alone in the first round, and as it is passed the chest waits.
    Protocol::S2CMazeInfoAck strange = Maze(1);
    strange.Duplicates[1].Id = 99;
    strange.Duplicates[2].DuplicateId = 99;
    // All in one screen, which also sees a new cycle begin.
    const Case cases[] = {
        {"nothing passed", Maze(0), 1, 1, 11, false},
        {"the second room", Maze(1), 1, 2, 12, false},
        {"the first chest waits", Maze(3), 1, 3, 13, true},
        {"the second round", Maze(3, true), 2, 1, 21, false},
        {"the second chest waits", Maze(5, true), 2, 2, 22, true},
        {"all done", Maze(5, true, true), 2, 2, 22, false},
        {"a new cycle", Maze(0), 1, 1, 11, false},
        {"unknown room, unknown stage", strange, 1, 1, 11, true},
        {"no rooms", {.IsOpen = true}, 1, 1, 0, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        m_maze.SetMazeInfo(c.info);
        EXPECT_EQ(c.round, m_maze.RoundProperty.Value());
        EXPECT_EQ(c.level, m_maze.CurrentLevel);
        EXPECT_EQ(c.selected, Selected());
        EXPECT_EQ(c.hasReward, m_maze.RoundRewardProperty.Value());
        // No row has a buff chosen for its current room, so a fight is never offered here.
        EXPECT_FALSE(m_maze.FightProperty.Value());
    }
    m_maze.SetMazeInfo(Maze(1));
    // Level 20 of the main stage plus the fix of 3 for room 12. The hero level of 15 has no part
    // in it.
    EXPECT_EQ(23, m_maze.MonsterLevel(*m_maze.SelectedLevel));
}

TEST_F(MazeTest, CarriesOneBuffOfEachRoom) {
    Protocol::S2CMazeInfoAck info = Maze(1);
    info.Duplicates[0].SelectBuffIndex = 2;
    m_maze.SetMazeInfo(info);
    EXPECT_THAT(Bag(), ElementsAre(112));

    Pick(0);
    EXPECT_TRUE(m_maze.FightProperty.Value());
    EXPECT_THAT(Bag(), ElementsAre(112, 120));
    // A second pick in the same room takes the place of the first, so 120 gives way to 121.
    Pick(1);
    EXPECT_THAT(Bag(), ElementsAre(112, 121));
    m_maze.OnMazeLevelClick(m_maze.LevelCollection[2]);  // lies ahead
    EXPECT_EQ(12, Selected());
    // Going back to room 11 drops the unconfirmed 121, while 112 stays because it came with the
    // reply.
    m_maze.OnMazeLevelClick(m_maze.LevelCollection[0]);
    EXPECT_THAT(Bag(), ElementsAre(112)) << "the pick was never confirmed";
    EXPECT_FALSE(m_maze.FightProperty.Value());
    Pick(0);
    EXPECT_THAT(Bag(), ElementsAre(112)) << "that room is passed";

    m_maze.OnMazeLevelClick(m_maze.LevelCollection[1]);
    Pick(1);
    // Confirming turns the tentative pick into the room's own one and empties TempBuff. Picking 2
    // and then 1 again ends at the confirmed buff, so nothing is left to send.
    m_maze.ConfirmBuff(12, 1);
    EXPECT_EQ(nullptr, m_maze.TempBuff);
    Pick(2);
    Pick(1);
    EXPECT_EQ(nullptr, m_maze.TempBuff) << "the server has that one already";
    EXPECT_THAT(Bag(), ElementsAre(112, 121));
}

TEST_F(MazeTest, KeepsThePickWhenTheSameMazeIsToldAgain) {
    Protocol::S2CMazeInfoAck info = Maze(0);
    m_maze.SetMazeInfo(info);
    Pick(1);
    m_maze.SetMazeInfo(info);
    EXPECT_THAT(Bag(), ElementsAre(111));
    EXPECT_TRUE(m_maze.FightProperty.Value());
    // The server's choice of index 2 beats the local pick of index 1, so the bag goes from 111 to
    // 112.
    info.Duplicates[0].SelectBuffIndex = 2;
    m_maze.SetMazeInfo(info);
    EXPECT_THAT(Bag(), ElementsAre(112)) << "the server has another one";
    Pick(1);
    m_maze.SetMazeInfo(Maze(1));
    EXPECT_EQ(nullptr, m_maze.TempBuff) << "it was for the room before";
}

TEST_F(MazeTest, AnOpenPopupHearsOfItsRoomsNewRule) {
    Protocol::S2CMazeInfoAck info = Maze(0);
    m_maze.SetMazeInfo(info);
    // Taken before the second reply, so the checks hold only if SetMazeInfo updates this very room
    // object instead of putting a new one in its place.
    const auto shown = m_maze.SelectedLevel;
    info.Duplicates[0].Debuff = 7;
    info.Duplicates[0].DeBuffRefreshCount = 1;
    m_maze.SetMazeInfo(info);
    EXPECT_EQ(7, shown->DebuffProperty.Value());
    EXPECT_EQ(1, shown->DeBuffRefreshCount);
}

TEST_F(MazeTest, SomeRoomsGiveAllTheirBuffs) {
    // Index 9 lies outside the three buffs and means that the room gives them all: one entry to
    // look at, nothing to pick, and the fight may start at once. Rooms 13 and 21 get it too, to
    // show that only rooms already reached count.
    Protocol::S2CMazeInfoAck info = Maze(1);
    for (const size_t room : {1, 2, 3})
        info.Duplicates[room].SelectBuffIndex = 9;
    m_maze.SetMazeInfo(info);
    EXPECT_TRUE(m_maze.FightProperty.Value());
    ASSERT_EQ(1, m_maze.BuffCollection.Count());
    Pick(0);
    EXPECT_EQ(nullptr, m_maze.TempBuff);
    EXPECT_THAT(Bag(), ElementsAre(120, 121, 122)) << "nothing of the rooms ahead";
}

TEST_F(MazeTest, NothingIsChosenOnceItHasClosed) {
    m_maze.SetMazeInfo(Maze(0));
    // An end equal to the present moment already counts as over.
    for (const int64_t end : {NOW, int64_t{0}}) {
        // The second time only the player model knows the end.
        Me::Instance()->RefreshInfo.CreateFromProto(RefreshInfo::RefreshTypeEnum::Maze, NOW - 1);
        m_maze.EndTimeProperty.Set(end);
        EXPECT_TRUE(m_maze.IsEnd());
        Pick(0);
        EXPECT_THAT(Bag(), IsEmpty());
    }
    // The player model still holds an end in the past, but a set EndTimeProperty goes before it,
    // so picking works again.
    m_maze.EndTimeProperty.Set(NOW + 60'000);
    Pick(0);
    EXPECT_THAT(Bag(), ElementsAre(110));
}

}  // namespace
}  // namespace VelmorGames
