/*
 * Checks how the player's progress through the stages follows from the configured tables, the
 * results sent at login and the battles won afterwards. The fixture loads small tables, LogIn
 * plays the server's list of results, and UpdateLevel plays a single battle. The tests then read
 * the states as short words, which makes a whole path comparable in one line. Campaign, tower and
 * arena differ in what they open and when they ask for the unlock effect, so each has tests of its
 * own.
 */
#include <gmock/gmock.h>

#include "ModelTest.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using Results = std::vector<Protocol::DuplicateProto>;
using Template::ChapterTemplate;
using Template::ChapterTemplateX;
using Template::DuplicateTemplate;
using Template::DuplicateTemplateX;

// Three chapters of the campaign, the first with a lesson, a raid beside its second stage, and a last stage
// that needs lesson and second stage; a tower; and three chapters of the arena.
class Campaign : public ModelTest {
protected:
    Campaign() {
        // 5102 and 5103 both wait for 5101, which lets a test see which of two successors opens.
        Load<ChapterTemplate>("ChaptersConfig", {{.ID = 5101, .Type = 1},
                                                 {.ID = 5102, .PreCharpts = {5101}, .Type = 1},
                                                 {.ID = 5103, .PreCharpts = {5101}, .Type = 1},
                                                 {.ID = 5701, .Type = 7},
                                                 {.ID = 5401, .Type = 4},
                                                 {.ID = 5402, .PreCharpts = {5401}, .Type = 4},
                                                 {.ID = 5403, .PreCharpts = {5402}, .Type = 4}});
        // 999 and 777 are not in the table. 510103 must open once its two known predecessors are
        // passed, so an unknown one can't hold it back.
        Load<DuplicateTemplate>(
            "DuplicatesConfig",
            {{.ID = 510100, .Chapter = 5101, .Type = 3},
             {.ID = 510101, .Chapter = 5101, .Order = 1, .Type = 1},
             {.ID = 510102, .Chapter = 5101, .Order = 2, .PreDuplicates = {510101}, .Type = 1},
             {.ID = 510103, .Chapter = 5101, .Order = 3, .PreDuplicates = {510102, 510100, 999}, .Type = 2},
             {.ID = 510109, .Chapter = 5101, .Order = 2, .PreDuplicates = {510102}, .Type = 4},
             {.ID = 510201, .Chapter = 5102, .Order = 1, .PreDuplicates = {510103}, .Type = 1},
             {.ID = 510202, .Chapter = 5102, .Order = 2, .PreDuplicates = {510201}, .Type = 1},
             {.ID = 510301, .Chapter = 5103, .Order = 1, .PreDuplicates = {777}, .Type = 1},
             {.ID = 570101, .Chapter = 5701, .Order = 1, .Type = 10},
             {.ID = 570102, .Chapter = 5701, .Order = 2, .PreDuplicates = {570101}, .Type = 10},
             {.ID = 570103, .Chapter = 5701, .Order = 3, .PreDuplicates = {570102}, .Type = 10},
             {.ID = 540101, .Chapter = 5401, .Order = 1, .Type = 7},
             {.ID = 540201, .Chapter = 5402, .Order = 1, .PreDuplicates = {540101}, .Type = 7},
             {.ID = 540301, .Chapter = 5403, .Order = 1, .PreDuplicates = {540201}, .Type = 7},
             {.ID = 540302, .Chapter = 5403, .Order = 2, .PreDuplicates = {540301}, .Type = 7}});
        // Follows the tables, so that the player starts out with them loaded.
        Me::Instance()->Initialize();
    }

    static PVE& Progress() { return Me::Instance()->PVE; }
    static void LogIn(const Results& results) {
        // Can be called again within a test to play a reconnection; it then meets the progress
        // already there.
        Progress().ReloadFromProto({.Normal = {{.Duplicates = results}}});
    }
    // Dereferences without a check, so the id must be in the loaded table. A further Load makes
    // references from here outdated.
    static const DuplicateTemplateX& Stage(int32_t id) { return *Config().FindDuplicateTemplateXById(id); }

    // "open" for a passed stage, "free" for one that can be played; "!" when it asks for the unlock effect.
    static std::string StateOf(int32_t id) {
        using State = DuplicateTemplateX::State;
        // The words don't match the enumerators at first sight: kOpen is a stage already passed,
        // kUnLock one that may be played.
        const StageProgress& stage = ProgressOf(Stage(id));
        const std::string name = stage.state == State::kOpen     ? "open"
                                 : stage.state == State::kUnLock ? "free"
                                                                 : "lock";
        return name + (stage.isNeedUnlockEffect ? "!" : "");
    }
    static std::vector<std::string> StatesOf(std::initializer_list<int32_t> ids) {
        std::vector<std::string> states;
        for (const int32_t id : ids)
            states.push_back(StateOf(id));
        return states;
    }
    static bool IsUnlocked(int32_t chapterId) {
        return ProgressOf(*Config().FindChapterTemplateX(chapterId)).state ==
               ChapterTemplateX::State::kUnLock;
    }
};

TEST_F(Campaign, OpensStageByStage) {
    // 404 is in no table; its result must be skipped without disturbing the others.
    LogIn({{.DuplicateId = 510101, .Times = 2, .Star = 3}, {.DuplicateId = 404, .Star = 3}});
    EXPECT_THAT(StatesOf({510101, 510102, 510103, 510109, 510201}),
                ElementsAre("open", "free", "lock", "lock", "lock"));
    // IsOpened is true for a stage that can be played though it isn't passed yet, unlike "open" in
    // StateOf.
    EXPECT_TRUE(Progress().GetPVELevel(510102)->IsOpened());
    EXPECT_EQ(Progress().GetPVELevel(510101)->Times, 2);
    EXPECT_EQ(Progress().CurrentChapterId, 5101);

    Progress().UpdateLevel(510102, 2);
    // The second stage frees the raid, but the last stage still lacks the lesson. The mark appears
    // because a battle opened the raid; the login above opened 510102 without it.
    EXPECT_THAT(StatesOf({510102, 510103, 510109}), ElementsAre("open", "lock", "free!"));
    Progress().UpdateLevel(510100, 2);
    EXPECT_THAT(StatesOf({510103, 510201}), ElementsAre("free!", "lock"));
    EXPECT_FALSE(IsUnlocked(5102));
    // Still the second stage although the lesson was passed after it: the lesson is not on the
    // main path.
    EXPECT_EQ(Progress().CurrentMainChapterPassDuplicateId, 510102);

    // The last one of the main path; the raid needn't be passed. Of two next chapters the first opens.
    Progress().UpdateLevel(510103, 1);
    EXPECT_THAT(StatesOf({510201, 510202, 510301}), ElementsAre("free!", "lock", "lock"));
    EXPECT_TRUE(IsUnlocked(5101));
    EXPECT_TRUE(IsUnlocked(5102));
    EXPECT_FALSE(IsUnlocked(5103));
    EXPECT_EQ(Progress().CurrentChapterId, 5102);
    EXPECT_EQ(Progress().CurrentChapterLastDuplicateId, 510102)
        << "the next chapter's first stage was open already";
}

TEST_F(Campaign, TakesResultsInAnyOrder) {
    // Listed from the last stage to the first, so each result comes before those it depends on.
    // The states must be the same as if they had come in order.
    LogIn({{.DuplicateId = 510201, .Star = 3},
           {.DuplicateId = 510103, .Star = 3},
           {.DuplicateId = 510102, .Star = 3},
           {.DuplicateId = 510101, .Star = 3},
           {.DuplicateId = 510100, .Star = 3}});
    EXPECT_THAT(StatesOf({510103, 510201, 510202}), ElementsAre("open", "open", "free"));
}

TEST_F(Campaign, CountsStars) {
    LogIn({{.DuplicateId = 510101, .Star = 3}, {.DuplicateId = 510109, .Star = 1}});
    const PVEChapter& chapter = *Progress().GetPVEChapter(5101);
    // 3 + 1 stars are won. The maximum of 13 is less than the 15 that five stages with three stars
    // each would make, so not every stage counts three.
    EXPECT_EQ(std::pair(chapter.Stars(), chapter.MaxStars()), std::pair(4, 13));
    Progress().UpdateLevel(510101, 2);
    // Now 2 + 1: the chapter's sum follows the latest result even when it is worse, while the
    // stage's own record stays at 3.
    EXPECT_EQ(chapter.Stars(), 3) << "the last battle counts";
    EXPECT_EQ(ProgressOf(Stage(510101)).star, 3) << "the record keeps the best";
    Progress().UpdateLevel(999, 3);  // unknown
    EXPECT_EQ(chapter.GetLastLevel()->DuplicateId, 510103) << "raids aside";
    EXPECT_EQ(chapter.GetLastOpenLevel()->DuplicateId, 510102);
    EXPECT_FALSE(chapter.IsPast());

    LogIn({{.DuplicateId = 510101, .Star = 3}});
    // The new list lacks the raid, yet its star remains: 3 + 1. The reference taken before the
    // reload must stay valid, too.
    EXPECT_EQ(chapter.Stars(), 4) << "a reconnection counts nothing twice";
}

TEST_F(Campaign, ClimbsTheTower) {
    LogIn({{.DuplicateId = 570101, .Star = 3}});
    // Unlike in the campaign, a login alone already asks for the effect on the next floor.
    EXPECT_THAT(StatesOf({570101, 570102, 570103}), ElementsAre("open", "free!", "lock"));
    EXPECT_EQ(Progress().currentFloor, 570102);
    Progress().UpdateLevel(570102, 3);
    // The mark of 570102 outlasts its being passed, and the login below keeps it as well.
    EXPECT_THAT(StatesOf({570102, 570103}), ElementsAre("open!", "free!"));
    LogIn({{.DuplicateId = 570101, .Star = 3}, {.DuplicateId = 570102, .Star = 3}});
    EXPECT_THAT(StatesOf({570101, 570102, 570103}), ElementsAre("open", "open!", "free!"));
    EXPECT_EQ(Progress().currentFloor, 570103);
}

TEST_F(Campaign, RemembersOpenedChests) {
    Progress().ReloadFromProto({.ChapterRewards = {{.ChapterId = 5101, .PickedIndexs = {0, 1}}}});
    Progress().UpdateChapterRewardInfo(5101, 2);
    // This chapter had no entry in the reloaded data, so the update has to create one.
    Progress().UpdateChapterRewardInfo(5102, 0);
    EXPECT_THAT(Progress().ChapterRewardInfo.Get(5101), ElementsAre(0, 1, 2));
    EXPECT_THAT(Progress().ChapterRewardInfo.Get(5102), ElementsAre(0));
}

TEST_F(Campaign, KeepsFinishedArenaChaptersOpen) {
    // After a login the chapters are locked again; the stages passed are known.
    LogIn({{.DuplicateId = 540101, .Star = 3}, {.DuplicateId = 540201, .Star = 3}});
    Player& player = *Me::Instance();
    // Opening goes on past finished chapters: 5402 follows 5401, and since its only stage 540201
    // is passed, 5403 opens in the same call.
    player.OpenPvpNormalNextChapter(5401);
    EXPECT_TRUE(IsUnlocked(5402));
    EXPECT_TRUE(IsUnlocked(5403)) << "the second one is finished, too";
    // 540302 is free although 540301, which it requires, isn't passed: an arena chapter frees its
    // stages together.
    EXPECT_THAT(StatesOf({540201, 540301, 540302}), ElementsAre("open", "free", "free"));

    player.UnlockPVPNormalDuplicate(540301, "report", 77);
    // The call names no stars, so the 3 comes from the arena's own rule for a win.
    EXPECT_EQ(
        std::tuple(StateOf(540301), ProgressOf(Stage(540301)).star, ProgressOf(Stage(540301)).BattleToken),
        std::tuple("open", 3, "report"));
    // 540302 is still to be won. An unknown chapter counts as unfinished instead of failing.
    EXPECT_FALSE(player.isFinishChapter(5403));
    EXPECT_FALSE(player.isFinishChapter(404));
}

TEST_F(Campaign, KnowsTheFurthestStages) {
    LogIn({{.DuplicateId = 510101, .Star = 3}});
    const CampaignProgress& progress = Me::Instance()->Progress;
    const auto lastOpened = [&](int32_t chapterId) {
        const DuplicateTemplateX* const stage =
            progress.GetLastOpenedDuplicate(*Config().FindChapterTemplateX(chapterId));
        // Both lambdas turn "no stage" into 0, an id that no stage in the tables has.
        return stage ? stage->ID : 0;
    };
    const auto reached = [&](int32_t chapterId) {
        const DuplicateTemplateX* const stage = progress.GetMaxUnlockDuplicateProgress(chapterId);
        return stage ? stage->ID : 0;
    };
    EXPECT_EQ(std::tuple(lastOpened(5101), lastOpened(5102)), std::tuple(510102, 0));
    EXPECT_EQ(reached(5101), 510102) << "it leads to the first locked one";
    EXPECT_EQ(reached(5701), 0) << "in another mode";
    // In an order that respects the prerequisites: lesson and second stage before the last stage
    // and the raid. 510101 was passed at login.
    for (const int32_t id : {510100, 510102, 510103, 510109})
        Progress().UpdateLevel(id, 3);
    EXPECT_EQ(reached(5101), 0) << "nothing is locked any more";
}

TEST_F(Campaign, OutlivesASecondLoadOfTheTables) {
    LogIn({{.DuplicateId = 510101, .Star = 2}});
    // Only its address is compared after the reload; it must not be read then, as the old row may
    // be gone.
    const DuplicateTemplateX* const before = &Stage(510101);
    Load<DuplicateTemplate>("DuplicatesConfig",
                            {{.ID = 510101, .Chapter = 5101, .Order = 1, .Type = 1, .StartCost = 9}});
    ASSERT_NE(&Stage(510101), before);
    // The progress is found again through the new row, so it can't hang on the old row's address.
    EXPECT_EQ(ProgressOf(Stage(510101)).star, 2);
}

TEST_F(Campaign, BeginsAnewForAnotherPlayer) {
    LogIn({{.DuplicateId = 570101, .Star = 3}, {.DuplicateId = 570102, .Star = 3}});
    // The tables stay loaded while the player goes, so the zero below shows that no progress
    // clings to them.
    Me::Destroy();
    Me::Instance()->Initialize();
    EXPECT_EQ(ProgressOf(Stage(570101)).star, 0);
    // A player without results starts on the first floor, which is free and asks for the effect.
    LogIn({});
    EXPECT_EQ(Progress().currentFloor, 570101);
    EXPECT_THAT(StatesOf({570101, 570102}), ElementsAre("free!", "lock"));
}

}  // namespace
}  // namespace VelmorGames
