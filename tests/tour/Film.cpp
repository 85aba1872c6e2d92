#include "app/Newcomer.h"
#include "platform/time/Time.h"
#include "tour/Shots.h"

namespace VelmorGames {
namespace {

// The first minutes of somebody new, a picture a second, for people to ask whether they would stop and watch:
//
//     LOOK_DIR=film build/game/tests/tour/tour --gtest_filter=Film.*
//     montage film/*.png -tile 10x -geometry 216x384+3+3 film.png
class Film : public Newcomer {
protected:
    Film() {
        m_platform.BeforeFrame = [this, outside = m_platform.BeforeFrame] {
            outside();
            const float now = platform::Time::Real().Seconds();
            if (now < m_next) return;
            m_next = now + 1;
            char name[32];
            std::snprintf(name, sizeof name, "film-%03d", ++m_pictures);
            m_shots.Take(m_platform, name);
        };
    }
    // As long as it takes to read.
    void OnStep(int /*step*/) override { m_platform.Run(2.5f); }

private:
    Shots m_shots;
    float m_next = 0;
    int m_pictures = 0;
};

TEST_F(Film, FirstMinutes) {
    Enter();
    FightTheLedBattles();
    CallSomebody();
    FightAlone();
}

}  // namespace
}  // namespace VelmorGames
