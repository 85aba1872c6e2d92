/*
 * Runs the whole game on the test platform, from its start to its end, and checks that it gets
 * ready and that scenes are loaded and unloaded by command. The tests listen to published events
 * and let the platform run between a command and the look at its effect.
 */
#include "app/Game.h"

#include <gmock/gmock.h>

#include "framework/kernel/GameKernel.h"
#include "framework/kernel/SceneManager.h"
#include "platform/object/Scenes.h"
#include "session/interfaces/SceneFlow.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::Contains;
using testing::IsEmpty;

// The real game in its real first scene.
class Game : public testing::Test {
protected:
    Game() {
        // Subscribed before StartGame, so that a ready event raised during the start itself is
        // noticed too.
        GameKernel::EventAggregator().Receive<GameReadyEvent>().Subscribe(
            [this](const auto&) { m_isReady = true; });
        StartGame();
    }
    // Members are destroyed in reverse order. This one is declared first, so EndGame runs after
    // m_platform is gone.
    struct EndAtLast {
        ~EndAtLast() { EndGame(); }
    } m_end;
    test::TestPlatform m_platform;
    bool m_isReady = false;
};

TEST_F(Game, IsReadyWithinASecondOfItsStart) {
    m_platform.RunUntil([&] { return m_isReady; }, 1);
    EXPECT_FALSE(GameKernel::Instance()->Services().empty());
    m_platform.Run(1);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Game, OpensScenesFromTheirFiles) {
    m_platform.Content.Add("Scenes/SC_Meadow.xml",
                           R"(<Object name="SC_Meadow"><Object name="Root"><Scene/></Object></Object>)");
    std::vector<std::string> loaded;
    GameKernel::EventAggregator().Receive<SceneLoaderEvent>().Subscribe([&](const SceneLoaderEvent& event) {
        if (event.State == SceneState::Loaded) loaded.push_back(event.Name);
    });
    // The command is sent only once the entry scene is active.
    m_platform.RunUntil([] { return SceneFlow::Current().IsEntryActive(); });
    GameKernel::Publish(LoadSceneCommand{.SceneName = "SC_Meadow"});
    m_platform.Run(0.5f);
    EXPECT_THAT(loaded, Contains("SC_Meadow"));
    EXPECT_EQ(Scenes::Current()->Name(), "SC_Meadow");

    GameKernel::Publish(UnloadSceneCommand{"SC_Meadow"});
    m_platform.Run(0.5f);
    EXPECT_EQ(Scenes::Find("SC_Meadow"), nullptr);
    EXPECT_NE(GameKernel::Instance(), nullptr) << "the kernel stays";
}

}  // namespace
}  // namespace VelmorGames
