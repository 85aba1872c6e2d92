/*
 * Plays the start of a new player's game and checks that the guide reaches the steps it should.
 * Steps walks through it and takes a picture at each step through OnStep, while the other tests
 * bring about a certain state, by losing a battle or by writing to the local server, and wait for
 * one step or window.
 */
#include "app/Newcomer.h"
#include "tour/Shots.h"

// The first evening, step by step.
namespace VelmorGames {
namespace {

class Evening : public Newcomer {
protected:
    // As it looks once its text is written.
    void OnStep(int step) override {
        m_platform.Run(8);
        Shot("step-" + std::to_string(step));
    }
    void Shot(const std::string& name) const { m_shots.Take(m_platform, name); }
    Shots m_shots;
};

TEST_F(Evening, Steps) {
    Enter();
    // Trouble on the way ends the walk but not the test: it is printed, and the last picture still
    // shows where things stood.
    try {
        FightTheLedBattles();
        CallSomebody();
        FightAlone();
        m_platform.Tap("UIChapter/btnBack");
        TrainSomebody();
        m_platform.Run(1);
    } catch (const std::exception& trouble) {
        std::printf("TROUBLE %s\n", trouble.what());
    }
    Shot("end");
}

TEST_F(Evening, Defeat) {
    Enter();
    FightTheLedBattles();
    CallSomebody();
    // These steps lead into the battle. Quitting it, not winning it, has to bring up step
    // 510204101.
    Follow({510103101, 510104101, 510105101, 510106101});
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    Battle()->QuitBattle();
    WaitForStep(510204101);
}

TEST_F(Evening, Hints) {
    // Marks the stages up to lastStage as won and replaces the finished guides, then starts the
    // client again so that it meets the new state. Stages are added and not taken away, so the
    // calls below must go upwards: 510102, 510103, 510204.
    const auto goTo = [&](int lastStage, std::initializer_list<int> finished) {
        m_server->Do([&](LocalServer::Game& game) {
            game.m_player.m_name = "Robin";
            game.m_player.m_guides = finished;
            for (const auto& stage : game.m_tables.m_stages)
                if (stage.ID <= lastStage) game.m_player.m_stages[stage.ID] = {.m_stars = 3, .m_times = 1};
        });
        Restart();
        EnterVillage();
        m_platform.Run(2);  // an offer may come first
        if (UIViewManager::Instance()->HasPopup()) m_platform.Key(Key::Back);
        m_platform.Run(1);
    };
    goTo(510102, {1001, 1202});
    m_platform.Tap("Lobby/bar/heroes");
    WaitUntilShown("UIPack/list");
    OpenScreen("UICardDetails");
    WaitForStep(510201101);
    goTo(510103, {1001, 1202, 1300});
    OpenScreen("UICardAdvanced");
    WaitForStep(510202101);
    goTo(510204, {1001, 1202});
    OpenScreen("UICardDetails");
    WaitForStep(510203101);
}

TEST_F(Evening, Registration) {
    m_server->Do([](LocalServer::Game& game) {
        // A holder that exists but has nothing filled in is what should bring up the window.
        game.m_holder.emplace();
        game.m_player.m_name = "Robin";
    });
    WaitUntilShown("UIPopupRealNameAuth/btnAuth");
    Shot("registration");
}

}  // namespace
}  // namespace VelmorGames
