#include "tour/Tour.h"

namespace VelmorGames {
namespace {

// What moves in a village at rest, moment by moment.
TEST_F(Tour, VillageLife) {
    EnterVillage();
    for (int i = 0; i < 12; ++i) {
        m_platform.Run(2.5f);
        Shot("village-life-" + std::to_string(i));
    }
}

}  // namespace
}  // namespace VelmorGames
