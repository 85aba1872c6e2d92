/*
 * Takes bosses through their scripts: one comes back in a second form, one stands still for a
 * while at a given cell, and one hides and changes lanes. The tests send the boss into a small
 * field, wait for a condition or a fixed time, and check place, health and status at each stage.
 * Strike sets off the stages that depend on lost health. Many waits end just before or just after
 * a stage does, so they have to follow when its duration changes.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/Boss.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::Not;

// The tests count on exactly this much health being lost, such as all of it or 60 percent.
void Strike(Actor& actor, float value) {
    actor.Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = value}, {});
}

TEST(TransformingBossTest, ComesBackOnceWithFullHealthAndThenOnlyWalks) {
    BattleLab lab("> . . . . . . . . x\n . . . . . . . . . .");
    auto* const boss = dynamic_cast<BossKuangShuQiShi*>(lab.Send("Hollow King"));
    ASSERT_TRUE(boss);
    Teach(*boss);
    lab.Run(1);
    // Read before the first form falls; the same amount has to be enough for the second one at the
    // end.
    const float health = static_cast<float>(boss->GetActorProperty()->GetFinalMaxHp());
    Strike(*boss, health);
    EXPECT_FALSE(boss->IsActorDied());
    EXPECT_FALSE(boss->GetActorProperty()->IsAssailable());
    // What still burns it changes nothing.
    lab.Run(1);
    Strike(*boss, 100);
    // Together with the second above, 2.1 s since the blow: the change is over by then.
    lab.Run(1.1f);
    EXPECT_EQ(boss->GetMorphStatus(), 2);
    EXPECT_EQ(boss->GetActorProperty()->GetPercentHP(), 100);
    EXPECT_TRUE(boss->GetActorProperty()->IsAssailable());

    // He stands in the row beside the lane and doesn't bar the way.
    lab.Place("Leandro", {3, 0});
    lab.RunUntil([&] { return boss->GetZonePosition().x >= 5; }, 20);
    EXPECT_GE(boss->GetZonePosition().x, 5);
    EXPECT_THAT(lab.Story(), Not(HasSubstr("Hollow King ?")));
    Strike(*boss, health);
    EXPECT_TRUE(boss->IsActorDied());
}

TEST(TransformingBossTest, APushMeanwhileChangesNothing) {
    BattleLab lab("> . . . . . . . . x\n . . . . . . . . . .");
    auto* const boss = dynamic_cast<BossKuangShuQiShi*>(lab.Send("Hollow King"));
    lab.Run(1);
    const Vec3 beside = boss->GetPosition() + Vec3{1, 0, 0};
    Strike(*boss, static_cast<float>(boss->GetActorProperty()->GetFinalMaxHp()));
    lab.Run(0.5f);
    EXPECT_FALSE(boss->GetActorBehavior()->StartBeKnockback(beside, 5, 1, 200, true));
    EXPECT_FALSE(boss->GetActorBehavior()->StartBeKnockback(beside));
    // Again 2.1 s after the blow, so the refused pushes haven't delayed the end of the change
    // either.
    lab.Run(1.6f);
    EXPECT_EQ(boss->GetMorphStatus(), 2);
    EXPECT_EQ(boss->GetActorProperty()->GetPercentHP(), 100);
    EXPECT_TRUE(boss->GetActorProperty()->IsAssailable());
}

TEST(TransformingBossTest, StrengthensFriendsThatItMeetsOnce) {
    constexpr int GIFT = 412001;
    BattleLab lab("> . . . . . . . . x\n . . . . . . . . . .");
    Creep* const gourd = lab.Send("Gourd");
    lab.Send("Hollow King");
    lab.Place("Leandro", {1, 0});
    lab.Run(3);
    EXPECT_TRUE(gourd->HasStatus(GIFT));
    const std::string& story = lab.Story();
    // First and last place agree when it is told just once; that the status came at all is checked
    // by HasStatus.
    EXPECT_EQ(story.find("gets 412001"), story.rfind("gets 412001")) << story;
}

TEST(StandingBossTest, StopsOnceAtItsCell) {
    // Its lane has to pass the cell that its skill names.
    BattleLab lab(
        ". . . . . . . . .\n > . . . . . . . x\n . . . . . . . . .\n . . . . . . . . .\n . . . . . . . . .\n"
        " . . . . . . . . .\n . . . . . . . . .\n . . . . . . . . .");
    Creep* const boss = lab.Send("Hollow King");
    const auto isStanding = [&] {
        return boss->HasStatus(StatusManager::COMMON_STATUS_ID_CHANGE_ATTACK_MODE);
    };
    ASSERT_TRUE(lab.RunUntil(isStanding, 20));
    // Rows count from the bottom: the lane is the second of eight from above, so y = 6.
    EXPECT_EQ(boss->GetZonePosition(), (Int2{3, 6}));
    const float place = boss->GetPosition().x;
    // The stand ends between 5.8 and 6.8 s: she is at the same x here and walks again a second
    // later.
    lab.Run(5.8f);
    EXPECT_EQ(boss->GetPosition().x, place);
    lab.Run(1);
    EXPECT_FALSE(isStanding());
    EXPECT_GT(boss->GetPosition().x, place);
    EXPECT_FALSE(lab.RunUntil(isStanding, 10));
}

class SpiderQueenTest : public testing::Test {
protected:
    // The upper lane, y = 2, is the queen's; the lower one, y = 0, is lane 2, where the wave
    // comes.
    BattleLab m_lab{". . . . . . . . . .\n > . . . . . . . . x\n . . . . . . . . . .\n > . . . . . . . . x"};
    Creep* m_queen = nullptr;

    void SetUp() override {
        const auto wave = std::make_shared<WaveSetting>();
        wave->LaneId = 2;
        wave->MonsterId = BattleLab::IdOf("Snicker");
        wave->MonsterLevel = 1;
        wave->MonsterCount = 3;
        wave->SpawnInterval = 2000;
        m_lab.m_player.AddManualWaveSetting(wave);
        m_queen = m_lab.Send("Queen Silkfang");
        // Her own skill has set these; the field is smaller than hers.
        auto& mind = static_cast<BossZhiZhuNvWang_Behavior&>(*m_queen->GetActorBehavior());
        // In percent: a blow of 60 leaves her 40, which is below it.
        mind.HpThreshold = 50;
        mind.FirstStandPos = {3, 2};
        mind.FirstStandTime = 4000;
        mind.HidingTime = 1000;
        mind.MoveSpeedFactor = 1;
    }
    float X() const { return m_queen->GetPosition().x; }
    // The field is ten cells wide; while she hides she is far outside it.
    bool IsHidden() const { return X() > 50; }
    bool Until(const std::function<bool()>& condition, float seconds) {
        return m_lab.RunUntil(condition, seconds);
    }
    bool IsStanding() const { return m_queen->HasStatus(StatusManager::COMMON_STATUS_ID_CHANGE_ATTACK_MODE); }
};

TEST_F(SpiderQueenTest, GoesThroughHerWholeScript) {
    ASSERT_TRUE(Until([&] { return IsStanding(); }, 20));
    const float stand = X();
    // Just short of the 4 s set above, so she mustn't have moved yet.
    m_lab.Run(3.8f);
    EXPECT_EQ(X(), stand);
    EXPECT_TRUE(Until([&] { return X() < 0.6f; }, 10)) << "she goes back";
    EXPECT_TRUE(Until([&] { return IsHidden(); }, 3));
    EXPECT_TRUE(Until([&] { return !IsHidden(); }, 3.5f));
    EXPECT_EQ(m_queen->GetZonePosition(), (Int2{0, 1})) << "beside the other lane";
    // The Snickers come 2 s apart, so 4 s lie between the first and the third.
    m_lab.Run(5.9f);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("crystal")));
    EXPECT_TRUE(m_lab.Find("Snicker 3"));
    EXPECT_FALSE(m_lab.Find("Snicker 4"));
    EXPECT_TRUE(Until([&] { return IsHidden(); }, 3));
    const float speed = m_queen->GetActorProperty()->GetMoveSpeed();
    EXPECT_TRUE(Until([&] { return !IsHidden(); }, 3.5f));
    EXPECT_EQ(m_queen->GetZonePosition(), (Int2{0, 2})) << "her lane from its beginning";
    EXPECT_GT(speed, 0.8f);
    EXPECT_TRUE(Until([&] { return m_lab.Story().find("Queen Silkfang takes") != std::string::npos; }, 30));
}

TEST_F(SpiderQueenTest, StrikesWhoHasStoodLongest) {
    Hero* const first = m_lab.Place("Odile", {4, 0});
    m_lab.Run(2);
    m_lab.Place("Vesper", {2, 0});
    m_lab.Run(2);
    // Asks the ability itself instead of waiting for a blow. Odile came 2 s before Vesper.
    EXPECT_EQ(m_queen->GetAbilityByIndex(AbilityIndex::Attack)->FindBestTarget(), first);
}

TEST_F(SpiderQueenTest, AHeavyBlowEndsHerStand) {
    ASSERT_TRUE(Until([&] { return IsStanding(); }, 20));
    const float stand = X();
    m_lab.Run(0.5f);
    Strike(*m_queen, 0.6f * static_cast<float>(m_queen->GetActorProperty()->GetFinalMaxHp()));
    // Only 1.5 s into a stand of 4 s, so it was the blow and not the time that ended it.
    m_lab.Run(1);
    EXPECT_FALSE(IsStanding());
    EXPECT_LT(X(), stand);
}

}  // namespace
}  // namespace VelmorGames
