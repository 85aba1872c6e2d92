/*
 * Builds small objects from template text and tests two parts of the board alone: the animator
 * that plays named clips, and the goal that passes collected marbles to its counters. Show parses
 * the text, keeps the template and returns a clone, from which a test takes its component. Time
 * passes only through Run, so the checks lie shortly before and after the moment when a clip or
 * flight should end.
 */
#include <gmock/gmock.h>

#include "minigame/Goal.h"
#include "minigame/ParticleEffect.h"
#include "minigame/RegisterMinigame.h"
#include "platform/template/Templates.h"
#include "platform/time/Time.h"
#include "support/TestPlatform.h"
#include "ui/effects/RegisterEffects.h"

namespace VelmorGames::Marble {
namespace {

class Pieces : public testing::Test {
protected:
    Pieces() {
        RegisterMinigame();
        RegisterEffects();
    }
    // Ends the live objects while the templates and the platform, destroyed after this body, still
    // exist.
    ~Pieces() override { ILiveContent::KillEverything(); }
    SceneObject* Show(const std::string& parts) {
        // The template is kept for the whole test, so it outlives the clone made from it.
        m_templates.push_back(
            platform::Templates::Parse("Test", "<Object name='test'>" + parts + "</Object>"));
        return platform::Clone(m_templates.back().get(), nullptr);
    }
    test::TestPlatform m_platform;
    std::vector<std::shared_ptr<SceneObject>> m_templates;
};

TEST_F(Pieces, ClipsEndAsTheyAreAsked) {
    // Turn names its clip, while Rest gives none and is found in the player under its own name.
    // Turn loops in rounds of 0.5 seconds; Rest ends by itself after 0.3.
    const auto show = [this](const std::string& attributes) {
        return Show("<ContentAnimator " + attributes +
                    R"(><clips name='Turn' clip='turn'/><clips name='Rest'/>
            </ContentAnimator><ClipPlayer><clips name='turn' length='0.5' loops='true'/>
            <clips name='Rest' length='0.3'/></ClipPlayer>)")
            ->Get<ContentAnimator>();
    };
    ContentAnimator& animator = *show("");
    animator.Play("nothing");
    EXPECT_FALSE(animator.IsPlaying());
    animator.Play("Turn");
    m_platform.Run(0.7f);
    // At 0.7 seconds Turn is in its second round, which ends at 1.0. So it still plays at 0.9 and
    // has stopped at 1.1.
    animator.Complete("Turn");
    m_platform.Run(0.2f);
    EXPECT_TRUE(animator.IsPlaying("Turn")) << "to the end of its round";
    m_platform.Run(0.2f);
    EXPECT_FALSE(animator.IsPlaying());

    animator.Play("Rest");
    // Turn has to wait for Rest: at 0.2 seconds Rest still plays, at 0.4 Turn has taken over.
    animator.CompleteAndPlay("Turn");
    m_platform.Run(0.2f);
    EXPECT_TRUE(animator.IsPlaying("Rest"));
    m_platform.Run(0.2f);
    EXPECT_TRUE(animator.IsPlaying("Turn"));
    animator.Stop("Turn");
    animator.Start(animator.PlayAndWait("Rest"));
    m_platform.Run(0.4f);
    EXPECT_FALSE(animator.IsPlaying());

    ContentAnimator& tireless = *show("ignoreTimeScale='true'");
    animator.Play("Rest");
    tireless.Play("Rest");
    platform::Time::SetScale(0);
    // Longer than the 0.3 seconds of Rest, so the animator that ignores the time scale finishes
    // while the other hasn't moved on.
    m_platform.Run(0.4f);
    EXPECT_TRUE(animator.IsPlaying()) << "stands still with the game";
    EXPECT_FALSE(tireless.IsPlaying());
}

TEST_F(Pieces, EachCounterOfTheColourCounts) {
    for (const bool flies : {false, true}) {
        SCOPED_TRACE(flies);
        // Without the effect a marble counts at once. With it, the count waits until the flight
        // arrives.
        const std::string flight =
            flies ? "<Object name='collectionEffect'><CollectionEffect speedMin='10' speedMax='10'/></Object>"
                  : "";
        auto& goal = *Show("<ColorCollectionGoal/>" + flight)->Get<ColorCollectionGoal>();
        std::vector<TargetCounter*> counters;
        // Two counters share a colour on purpose: one red marble must raise both and leave the
        // blue one alone.
        for (const std::string colour : {"red", "red", "blue"}) {
            SceneObject* const counter =
                Show("<Label/><TargetCounterColor counter='.' nodeTarget='.' itemColor='" + colour + "'/>" +
                     flight);
            counters.push_back(counter->Get<TargetCounter>());
            goal.AddTargetCounter(counters.back());
        }
        auto* const marble = Show("<SimpleBall transBall='.'/>")->Get<SimpleBall>();
        marble->SetColor(ItemColor::Red);
        const auto counts = [&] {
            return std::vector{counters[0]->Count(), counters[1]->Count(), counters[2]->Count()};
        };
        goal.OnSlotContentPrepareToDestroy(marble);
        EXPECT_EQ(counts(), flies ? (std::vector{0, 0, 0}) : (std::vector{1, 1, 0}));
        m_platform.Run(2);
        EXPECT_EQ(counts(), (std::vector{1, 1, 0}));
        counters[0]->Object()->Destroy();
        m_platform.Run(0.1f);
        // Control drops the counter whose object was destroyed, leaving two of three. From here on
        // counters[0] must not be touched, as it points to a destroyed component.
        goal.Control();
        EXPECT_EQ(goal.Counters().size(), 2u);
        goal.OnSlotContentPrepareToDestroy(marble);
        m_platform.Run(2);
        EXPECT_EQ(counters[1]->Count(), 2);
        // The flights have to clear themselves away, including after one of their counters has
        // gone.
        EXPECT_EQ(ILiveContent::Count<CollectionEffect>(), 0);
    }
}

}  // namespace
}  // namespace VelmorGames::Marble
