#include "app/Game.h"

#include <gmock/gmock.h>

#include "framework/kernel/GameKernel.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

TEST(Game, IsReadyWithinASecondOfItsStart) {
    struct EndAtLast {
        ~EndAtLast() { EndGame(); }
    } end;
    test::TestPlatform platform;
    bool isReady = false;
    GameKernel::EventAggregator().Receive<GameReadyEvent>().Subscribe([&](const auto&) { isReady = true; });
    StartGame();
    platform.RunUntil([&] { return isReady; }, 1);
    EXPECT_FALSE(GameKernel::Instance()->Services().empty());
    platform.Run(1);
    EXPECT_THAT(platform.Log.Lines(platform::LogKind::Error), testing::IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
