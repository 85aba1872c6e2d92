#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <optional>

#include "app/Game.h"
#include "app/lobby/map/UIMap.h"
#include "battle/IBattlePlayer.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameCardViews.h"
#include "battle/level/ZoneManager.h"
#include "config/ConfigManager.h"
#include "features/chapter/UIChapter.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/GameSettings.h"
#include "net/NetSystem.h"
#include "platform/graphics/Camera.h"
#include "server/Server.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "support/TestPlatform.h"
#include "ui/core/Screens.h"
#include "ui/core/UIViewManager.h"
#include "ui/lists/UISlidingButton.h"

namespace VelmorGames {

inline constexpr const char* HOME = "http://home/";

// A player at the real game, against the real server. Server and sockets have no threads here: they work
// between two frames, by the clock of the test. So an answer is there in the next frame, and nothing ever
// sleeps.
class Visit : public testing::Test {
protected:
    using Start = LocalServer::ServerOptions::Start;

    // What the player begins with.
    explicit Visit(Start start = Start::Advanced);
    ~Visit() override;

    void Open();
    // The program is closed and opened again.
    void Restart();
    // A new one, where the last one was.
    void OpenServer();
    // The same one anew: it knows its player, but no session.
    void RestartServer();
    // The server's clock jumps there, and the game's with it: past midnight, for example.
    void SetTime(int64_t unixMs);
    // Items, heroes, gear, artifacts and stars, a line for each: what the player owns, and what the game shows.
    std::string OwnedAtServer();
    static std::string OwnedInGame();

    // Frame after frame. Throws when nothing comes of it.
    void WaitFor(const char* what, const std::function<bool()>& condition);
    static bool IsServerAwaited();
    void WaitUntilShown(const char* path);
    void EnterVillage();
    void EnterHeroes();
    // The page of the best.
    void EnterHero();
    // Gains are announced one after another, then perhaps new heroes and a new level.
    void CloseRewards();
    // From the bar to the map of the player's chapter.
    void EnterChapter();
    UISlidingButton* ToggleOf(const char* name) const;
    int ShownLevel() const;  // of the hero

private:
    const Start m_start;
    struct Sockets : Network::NetSystem {
        Sockets() { SetPollTimes({0, 0, 0}); }
        bool CreateDriverThread() override { return true; }
    } m_sockets;
    struct EndAtLast {
        ~EndAtLast();
    } m_end;

protected:
    test::TestPlatform m_platform;
    std::optional<LocalServer::Server> m_server;
};

// --- The main road: map, stage, lineup, battle, result, and the map again.
class Road : public Visit {
protected:
    using Visit::Visit;

    static UIChapterView* Map();
    static IBattlePlayer* Battle() { return GameManager::GetActivePlayer<IBattlePlayer>(); }
    static BattleState State();
    // The first of the chapter that isn't won yet.
    static int NextStage();

    // Strong enough for every battle here.
    void TrainHeroes();
    void GoToBattle(int stage);
    // No further than its end.
    void WatchBattle(int seconds);
    void Drag(const UIGameActorHeadView& card, Int2 cell);
    // Whoever can be paid for goes onto the lane or beside it, from its end up; full energy is used at once.
    void Defend(int seconds = 600);
    // From the result to the screen that the battle was begun from.
    void LeaveResult(const char* screen);
};

}  // namespace VelmorGames
