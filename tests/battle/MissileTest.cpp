/*
 * Fires missiles down a three-lane field and checks whom each one strikes, in what order and after
 * how many milliseconds. The fixture starts a battle, pins creeps at known x positions and keeps
 * one shared parameter object that a test alters before firing. When the missile makes an impact
 * it calls back with a target or with none, and the callback writes the name down. A weak
 * reference to the missile then tells when the flight is over, so both the clock and the list are
 * read after that.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/Missile.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// A scoped enum has no | of its own, and a missile may end in more than one way, so the flags are
// joined through int.
constexpr auto operator|(MissileImpactMode a, MissileImpactMode b) {
    return static_cast<MissileImpactMode>(static_cast<int>(a) | static_cast<int>(b));
}

class MissileTest : public testing::Test {
protected:
    // Cells are one unit wide, so the middle lane has its centre at z = 1.5, where both the
    // missile and the creeps are put.
    BattleLab m_lab{". . . . . . . . .\n > . . . . . . . x\n . . . . . . . . ."};
    std::shared_ptr<MissileParam> m_param = std::make_shared<MissileParam>();
    std::vector<std::string> m_struck;  // whom, or "nobody"
    bool m_answer = true;
    Ref<Missile> m_missile;

    void SetUp() override {
        m_lab.Begin();
        m_param->FlyVector = {1, 0, 0};
        m_param->FlySpeed = 10;
        m_param->ImpactTargetRace = ActorRace::Blue;
    }
    // Pinned, or the creep would walk on towards the crystal and the flight times worked out from
    // x would no longer hold.
    Creep& Stand(const char* name, float x) {
        Creep& creep = *m_lab.Send(name);
        creep.GetActorProperty()->SetMovable(false);
        creep.SetPosition(x, 0, 1.5f);
        return creep;
    }
    // How long it flew, in ms.
    int Shoot() {
        Missile& missile = *m_lab.m_player.GetActorManager()->SpawnMissile();
        // The reference turns empty once the missile is gone, which is the sign that RunUntil
        // waits for.
        m_missile = &missile;
        missile.SetPosition(0.5f, 0.5f, 1.5f);
        missile.SetParam(
            [this](Actor* target, Missile&, MissileParam&) {
                m_struck.push_back(m_lab.NameOf(target));
                return m_answer;
            },
            m_param);
        missile.Play();
        // Taken after Play, so that the result holds nothing but the flight.
        const int begin = m_lab.m_time;
        m_lab.RunUntil([this] { return !m_missile; }, 60);
        return m_lab.m_time - begin;
    }
};

TEST_F(MissileTest, EndsInOneOfSeveralWays) {
    Stand("Snicker", 4.5f);
    const uint64_t tracked = Stand("Gourd", 6.5f).GetActorId();
    struct Case {
        const char* m_what;
        std::function<void(MissileParam&)> m_set;
        std::vector<std::string> m_struck;
        int m_time;  // ms, to a tenth of a second
    };
    // At speed 10 a unit takes 100 ms. From x = 0.5 it is 4 units to Snicker (400 ms) and 6 to
    // Gourd (600 ms). An empty list means that the callback was not called, while "nobody" means
    // that it was called without a target.
    const Case cases[] = {
        {"the first in its way", [](auto& p) { p.ImpactMode = MissileImpactMode::Target; }, {"Snicker"}, 400},
        {"whom it follows",
         [&](auto& p) {
             p.FlyMode = MissileMotionMode::Track;
             p.TrackActorId = tracked;
             // With Track alone it passes Snicker at 4.5 without striking him.
             p.ImpactMode = MissileImpactMode::Track;
         },
         {"Gourd"},
         600},
        {"after its distance",
         [](auto& p) {
             p.ImpactMode = MissileImpactMode::Distance;
             p.ImpactDistance = 2;
         },
         {"nobody"},
         200},
        {"after its time",
         [](auto& p) {
             p.ImpactMode = MissileImpactMode::Time;
             p.ImpactTime = 1000;
         },
         {"nobody"},
         1000},
        {"lost when its distance is used up",
         [](auto& p) {
             p.PersistMode = MissilePersistMode::Distance;
             p.PersistDistance = 3;
             p.ImpactMode = MissileImpactMode::Lost;
         },
         {"nobody"},
         300},
        {"without a word after 128 units", [](auto&) {}, {}, 12800},
        {"not at all without a target to follow",
         [](auto& p) { p.FlyMode = MissileMotionMode::Track; },
         {},
         0},
    };
    // The missile is handed the same shared object in every round, so its contents are put back
    // rather than the pointer replaced.
    const MissileParam usual = *m_param;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        *m_param = usual;
        c.m_set(*m_param);
        m_struck.clear();
        EXPECT_NEAR(Shoot(), c.m_time, 100);
        EXPECT_EQ(m_struck, c.m_struck);
    }
}

TEST_F(MissileTest, PiercingItStrikesEachInItsWayOnce) {
    Stand("Snicker", 3.5f);
    Stand("Gourd", 3.6f);
    Stand("Block", 6.5f);
    m_param->ImpactMode = MissileImpactMode::Target | MissileImpactMode::Distance;
    // From 0.5 this ends at 7.5, a unit beyond Block, so "nobody" has to come last.
    m_param->ImpactDistance = 7;
    m_param->Penetrating = true;
    Shoot();
    EXPECT_THAT(m_struck, ElementsAre("Snicker", "Gourd", "Block", "nobody"));
}

TEST_F(MissileTest, AStrikeCanSendItOffAgain) {
    const uint64_t next = Stand("Gourd", 1.5f).GetActorId();
    m_param->FlyMode = MissileMotionMode::Track;
    m_param->TrackActorId = Stand("Snicker", 4.5f).GetActorId();
    m_param->ImpactMode = MissileImpactMode::Track;
    Missile& missile = *m_lab.m_player.GetActorManager()->SpawnMissile();
    m_missile = &missile;
    missile.SetPosition(3, 0.5f, 1.5f);
    missile.SetParam(
        [&](Actor* target, Missile& self, MissileParam&) {
            m_struck.push_back(m_lab.NameOf(target));
            if (m_struck.size() > 1) return true;
            // The second target lies behind the missile, which started at x = 3 between the two.
            // False is returned after the new flight is set up, so the missile lives on; the
            // second strike returns true and ends it.
            self.ResetFly(MissileMotionMode::Track, self.GetPosition(), {-1, 0, 0}, 10, next);
            return false;
        },
        m_param);
    missile.Play();
    m_lab.RunUntil([this] { return !m_missile; }, 5);
    EXPECT_THAT(m_struck, ElementsAre("Snicker", "Gourd"));
    EXPECT_FALSE(m_missile);
}

}  // namespace
}  // namespace VelmorGames
