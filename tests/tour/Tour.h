/*
 * Adds to Road what the tours share: shots, steps that survive an exception, a strong player on
 * the server and ways back to a known place. Try photographs trouble through Shot, and GoHome
 * clears the screen between steps.
 */
#pragma once

#include <algorithm>
#include <cstdio>
#include <string>

#include "app/Game.h"
#include "app/Visit.h"
#include "minigame/MatchMarble.h"
#include "server/Game.h"
#include "tour/Shots.h"

namespace VelmorGames {

// A walk through the running game that photographs each screen, for people to look at:
//
//     ninja -C build/game tour && LOOK_DIR=shots build/game/tests/tour/tour --gtest_filter=Tour.Map
//
// Shots.h tells of windows and languages. Every new screen has its line here.
class Tour : public Road {
protected:
    explicit Tour(Start start = Start::Advanced) : Road(start) {}
    void Shot(const std::string& name) const { m_shots.Take(m_platform, name); }
    template <class F>
    void Try(const char* what, F f) {
        try {
            f();
        } catch (const std::exception& e) {
            std::printf("TROUBLE %s: %s\n", what, e.what());
            Shot(std::string("trouble-") + what);
        }
    }
    void Strong() {
        m_server->Do([](LocalServer::Game& game) {
            game.m_player.m_level = 20;
            for (LocalServer::Hero& hero : game.m_player.m_heroes)
                hero.m_level = 60;
            // Chapter and stage add up to the key: 510101 to 510112 and 510201 to 510212.
            for (const int chapter : {510100, 510200})
                for (int stage = 1; stage <= 12; ++stage)
                    game.m_player.m_stages[chapter + stage] = {3, 1};
        });
    }
    void Back(float seconds = 0.6f) {
        m_platform.Key(Key::Back);
        m_platform.Run(seconds);
    }
    void GoHome() {
        // A copy of the list, since closing a popup may change the controller's own while the loop
        // runs.
        const auto popups = GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
        for (const auto& popup : popups)
            popup->DialogResultProperty.Set(DialogResult::Close);
        m_platform.Run(0.5f);
        RevokeToBottom();
        WaitFor("the village", [] {
            return UIViewManager::Instance()->GetScreensCount() == 0 && !UIViewManager::Instance()->IsBlock();
        });
        m_platform.Run(0.7f);
    }
    void OpenMarbles() {
        m_platform.Restart([] {
            EndGame();
            Me::Destroy();
        });
        StartGame({}, "SC_Marble");
        // The instance is asked first, as there is no level to ask for without one.
        WaitFor("the marbles",
                [] { return Marble::MatchMarble::Instance() && Marble::MatchMarble::Instance()->Level(); });
    }
    Shots m_shots;
};

}  // namespace VelmorGames
