/*
 * Plays the board and the tuning scene through simulated time and touches, and looks at chains,
 * counters and sounds afterwards. Open starts a scene and waits for its level; the tests then let
 * time run on the test platform, tap marbles and gather them anew with MarblesOf. ExpectOrder is
 * the common check on a chain's links after play. Because removed marbles are destroyed, tests
 * that outlast one hold it by Ref instead of by pointer.
 */
#include <gmock/gmock.h>

#include <random>

#include "app/Game.h"
#include "framework/kernel/GameKernel.h"
#include "minigame/Goal.h"
#include "minigame/MarblePlayer.h"
#include "minigame/MatchMarble.h"
#include "platform/ui/Slider.h"
#include "support/TestPlatform.h"

namespace VelmorGames::Marble {
namespace {

class Board : public testing::Test {
protected:
    // The game appears only after some frames, so the platform runs until both board and level
    // exist. A failed assertion here leaves Open alone, not the test that called it.
    void Open(const char* scene) {
        StartGame({}, scene);
        ASSERT_TRUE(
            m_platform.RunUntil([] { return MatchMarble::Instance() && MatchMarble::Instance()->Level(); }));
    }
    // This body runs before the members go, so the live objects end while the platform still
    // exists. Then the platform is destroyed, and m_end last of all.
    ~Board() override { ILiveContent::KillEverything(); }

    // The cast holds because the marbles on these boards are SimpleBalls. The pointers are good
    // only until time runs on.
    static std::vector<SimpleBall*> MarblesOf(const Chains& chains) {
        std::vector<SimpleBall*> marbles;
        chains.ForEach([&](ChainBall& ball) { marbles.push_back(static_cast<SimpleBall*>(&ball)); });
        return marbles;
    }
    // Every marble is in one chain or on its way out; neighbours keep their distance.
    void ExpectOrder(const Chains& chains) {
        std::vector<SimpleBall*> marbles = MarblesOf(chains);
        for (const SimpleBall* const marble : marbles) {
            ASSERT_TRUE(marble->Object()->IsActive());
            // The foremost marble of a chain has no Next and so no distance to check.
            if (!marble->Next) continue;
            ASSERT_NEAR(marble->Next->processIndex - marble->processIndex, 1, 0.01f);
        }
        // Sorting by address puts equal pointers side by side, so a marble that was reached twice,
        // through two chains or a ring, shows up as adjacent equals.
        std::ranges::sort(marbles);
        ASSERT_EQ(std::ranges::adjacent_find(marbles), marbles.end());
    }
    // A member declared before the platform is destroyed after it, which makes EndGame the last
    // step of the teardown.
    struct EndAtLast {
        ~EndAtLast() { EndGame(); }
    } m_end;
    test::TestPlatform m_platform;
};

TEST_F(Board, ATappedRunFliesToItsCounter) {
    Open("SC_Marble");
    m_platform.Run(30);
    const std::vector<SimpleBall*> marbles = MarblesOf(MatchMarble::Instance()->Marbles());
    ASSERT_GT(marbles.size(), 8u);
    // From the middle of the row, so that the marble is well away from both gate and end.
    SimpleBall* const marble = marbles[marbles.size() / 2];
    SimpleBall *first = nullptr, *last = nullptr;
    // A tap takes three marbles at most: a run of five adds 3 to the counter, a run of two adds 2.
    const int count = std::min(3, marble->TheSameColorQueue(first, last));
    const char* const counter = marble->color() == ItemColor::Blue  ? "blue"
                                : marble->color() == ItemColor::Red ? "red"
                                                                    : "green";
    EXPECT_EQ(m_platform.TextOf(std::string(counter) + "/counter"), "0");
    // The Ref turns empty when the marble is destroyed, where a plain pointer would dangle.
    const Ref<SimpleBall> gone = marble;
    m_platform.Tap(marble->Object());
    m_platform.Run(1.5f);
    EXPECT_FALSE(gone);
    std::vector<std::string> sounds;
    for (const auto& sound : m_platform.Audio.Played)
        sounds.push_back(sound.m_name);
    EXPECT_THAT(sounds, testing::IsSupersetOf({"marble/press", "marble/destroying"}));
    EXPECT_EQ(m_platform.TextOf(std::string(counter) + "/counter"), std::to_string(count));
    ExpectOrder(MatchMarble::Instance()->Marbles());
}

// What rolls into its place can be tapped at once.
TEST_F(Board, ABurstingMarbleIsInNobodysWay) {
    Open("SC_Marble");
    m_platform.Run(10);
    const Ref<SimpleBall> marble = MarblesOf(MatchMarble::Instance()->Marbles())[4];
    const Vec2 point = test::TestPlatform::CentreOf(marble->Object());
    EXPECT_EQ(platform::Input::TopmostAt(point), marble->Object());
    m_platform.Tap(point);
    m_platform.Run(0.1f);
    // The marble has to be still there after a tenth of a second, or the next line would prove
    // nothing about a bursting one.
    ASSERT_TRUE(marble);
    EXPECT_NE(platform::Input::TopmostAt(point), marble->Object());
}

TEST_F(Board, ACounterHopsAndComesDown) {
    Open("SC_Marble");
    auto* const counter = m_platform.Find("red")->Get<TargetCounter>();
    // The hits come 0.06 seconds apart, so that a new hop begins while the last one is still under
    // way. The scale must still return to exactly 1, without a remainder from the hops that were
    // cut short.
    for (int i = 0; i < 3; ++i) {
        counter->OnCollected();
        m_platform.Run(0.06f);
    }
    const SceneObject* const number = m_platform.Find("red/counter");
    EXPECT_GT(number->LocalScale().x, 1);
    m_platform.Run(1);
    EXPECT_EQ(number->LocalScale().x, 1);
}

TEST_F(Board, TenMinutesOfThreeFingersLeaveNothingBehind) {
    Open("SC_Marble");
    // The fixed seed makes the same touches on each run, so a failing second can be repeated.
    std::mt19937 chance(5);
    size_t most = 0;
    for (int second = 0; second < 600; ++second) {
        for (int finger = 1; finger <= 3; ++finger) {
            // Gathered again for each finger, since an earlier touch may have changed the chains.
            const std::vector<SimpleBall*> marbles = MarblesOf(MatchMarble::Instance()->Marbles());
            if (marbles.empty() || chance() % 3 == 0) continue;
            const Vec2 point = test::TestPlatform::CentreOf(marbles[chance() % marbles.size()]->Object());
            m_platform.Touch(finger).Down(point).Up();
        }
        m_platform.Run(0.8f);
        // An assertion that fails inside ExpectOrder only leaves that function; the wrapper ends
        // the test as well.
        ASSERT_NO_FATAL_FAILURE(ExpectOrder(MatchMarble::Instance()->Marbles())) << second;
        // The peak over the whole time is kept, as objects left behind would pile up well beyond
        // what a full board needs.
        most = std::max(most, MatchMarble::Instance()->BallRoot()->Children().size());
    }
    EXPECT_LT(most, 70u);
    EXPECT_LT(ILiveContent::Count<ILiveContent>(), 30);
}

TEST_F(Board, TheWellTakesWhoArrives) {
    Open("SC_Marble");
    int taken = 0;
    for (int i = 0; i < 200; ++i) {
        m_platform.Run(1);
        // The counters show totals, so the sum starts again from zero each second. Nobody taps
        // here: what is counted has arrived by itself.
        taken = 0;
        for (const char* const colour : {"blue", "red", "green"})
            taken += std::atoi(m_platform.TextOf(std::string(colour) + "/counter").c_str());
        if (taken > 4) break;
    }
    EXPECT_GT(taken, 4);
    ExpectOrder(MatchMarble::Instance()->Marbles());
}

TEST_F(Board, TheTuningTableObeysItsControls) {
    Open("SC_MarbleTuning");
    MarblePlayer& player = *MarblePlayer::Instance();
    m_platform.Run(0.1f);
    EXPECT_TRUE(player.Marbles().Segments().empty()) << "nothing moves at first";
    m_platform.Find("sliderSpeed")->Get<platform::Slider>()->SetValue(5);
    // With a single colour the whole row is one run, which both checks on its size below depend
    // on.
    m_platform.Find("sliderColorCount")->Get<platform::Slider>()->SetValue(1);
    m_platform.Run(8);
    const std::vector<SimpleBall*> marbles = MarblesOf(player.Marbles());
    ASSERT_GT(marbles.size(), 35u);
    EXPECT_TRUE(std::ranges::all_of(
        marbles, [](const SimpleBall* marble) { return marble->color() == ItemColor::Uncolored; }));
    m_platform.Tap(test::TestPlatform::CentreOf(marbles[marbles.size() / 2]->Object()));
    m_platform.Run(0.1f);
    EXPECT_LT(MarblesOf(player.Marbles()).size(), marbles.size()) << "a tap takes three";
    m_platform.Run(5);
    EXPECT_LT(MarblesOf(player.Marbles()).size(), 30u) << "all of one colour go when the first one arrives";
    EXPECT_THROW(player.OnGameStart(0, 0), std::logic_error);
}

}  // namespace
}  // namespace VelmorGames::Marble
