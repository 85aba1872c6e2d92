#include <gmock/gmock.h>

#include "battle/BattleLab.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;

TEST(BattleLabTest, WhoeverArrivesHurtsTheCrystal) {
    BattleLab lab("> . . . . . x\n . . . o . . .");
    lab.Place("Leandro", {3, 0});
    lab.Send("Snicker");
    lab.Run(10);
    EXPECT_THAT(lab.Story(), HasSubstr("Leandro comes"));
}

}  // namespace
}  // namespace VelmorGames
