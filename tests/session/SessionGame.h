/*
 * Gives session tests a booted kernel whose network, popups and scenes are under their control.
 * SessionGame plugs the scripted transport in, adds the services and offers the login as single
 * steps, so that a test can stop or fail at any of them; Login runs them all. Incoming messages
 * are followed by a frame, because the session handles them only in a step. Surroundings counts
 * what the session asks of the interface above it, and m_events keeps the connection's changes as
 * readable text.
 */
#pragma once

#include <string>
#include <vector>

#include "framework/KernelFixture.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "protocol/account.h"
#include "protocol/login.h"
#include "session/ScriptedTransport.h"
#include "session/interfaces/Popups.h"
#include "session/interfaces/SceneFlow.h"
#include "session/interfaces/WaitingOverlay.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/net/NetNotifyManager.h"
#include "session/net/NewNoticeManager.h"

namespace VelmorGames {

// What stands above the session, as far as tests look at it.
struct Surroundings : WaitingOverlay, Popups, SceneFlow {
    Surroundings() {
        WaitingOverlay::Provide(this);
        Popups::Provide(this);
        SceneFlow::Provide(this);
    }
    void ShowWaiting(bool) override { ++m_waits; }
    // Goes below zero when something is hidden that was never shown, so a test for zero finds
    // errors in both directions.
    void HideWaiting(bool) override { --m_waits; }
    Observable<DialogResult> ShowConfirm(const std::string&, const std::string&, bool) override {
        ++m_popups;
        // All popups share one subject: a value that the test sends there answers each one still
        // listening.
        return m_popupResult.Values();
    }
    bool IsEntryActive() const override { return m_scene == "entry"; }
    void OpenLobby(const std::string& /*screen*/) override { m_scene = "lobby"; }
    void OpenEntry() override { m_scene = "entry"; }
    void OnGameServerLoginTimeout() override { ++m_loginTimeouts; }

    int m_waits = 0;
    int m_popups = 0;
    int m_loginTimeouts = 0;
    std::string m_scene;
    Subject<DialogResult> m_popupResult;
};

// A kernel with the session's services on a scripted network.
//
//     SessionGame game;
//     game.Login();
//     game.m_net.Event(NetEvent::Lost);
//     game.Run(3000);
class SessionGame {
public:
    SessionGame() {
        // Comes before the services are added, so that NetManager finds the scripted network from
        // the start.
        NetManager::UseTransport(&m_net);
        m_game.Add<GameSettings>();
        m_session = m_game.Add<NetManager>();
        m_game.Add<NetNotifyManager>();
        m_game.Add<NewNoticeManager>();
        m_game.Boot();
        Frame();
        GameSettings::Instance()->LoginAddress = "login";
        GameSettings::Instance()->LoginPort = 7001;
        GameSettings::Instance()->GameID = 10001;
        GameSettings::Instance()->UpdateVer = "1.2.3.4";
        GameKernel::EventAggregator().Receive<NetStateChangedEvent>().Subscribe([this](const auto& event) {
            // Indexed by the value of ServerState, so the order must match that enum. State 2 with
            // error 7 on the game server becomes "Game Lost 7".
            constexpr const char* STATES[] = {"Blocked", "Timeout", "Lost", "Error"};
            std::string text = event.ServerType == ServerType::Login ? "Login " : "Game ";
            text += STATES[static_cast<int>(event.ServerState)];
            if (event.ErrCode != 0) text += " " + std::to_string(event.ErrCode);
            m_events.push_back(text);
        });
    }
    ~SessionGame() {
        // Runs while the kernel and the transport still exist, as members are destroyed only after
        // this body. What is reset here is static and would otherwise reach into the next test.
        Me::Destroy();
        TimerUtil::Reset();
        NetManager::UseTransport(nullptr);
    }

    // Frames of 100 ms, the longest that the session counts.
    void Run(int ms) {
        // Run(250) makes steps of 100, 100 and 50 ms; zero or less makes none.
        for (; ms > 0; ms -= 100)
            m_game.Step(std::min(ms, 100));
    }
    void Frame() { m_game.Step(20); }

    // --- Steps of a login
    static constexpr const char* TOKEN = "game1|7002||player|2026-12-23-2-0||||game2,game3";

    void StartLogin() {
        m_session->StartLogin({.AuthToken = "sdk", .DeviceId = "device", .ChannelId = "0001"});
    }
    void Connect() {
        // Serves both servers, since it always concerns the newest connector: first the login
        // server's, then the game server's.
        m_net.Event(Network::NetEvent::Connected);
        Frame();
    }
    template <Codec::IsRecord T>
    void Receive(const T& message) {
        m_net.Receive(message);
        Frame();
    }
    void ReceiveFullState(const std::string& name = "Ada") {
        Protocol::S2CEnterGameAllInfoNtf state{.UnixTimestamp = 1'800'000'000'000, .PayGssToken = "pay"};
        // Make creates the nested record, so it has to come before the access through the arrow.
        state.PlayerAllInfo.Make().PlayerId = "player";
        state.PlayerAllInfo->Name = name;
        state.PlayerAllInfo->PropertyBaseInfo.Make().Gold = 100;
        Receive(state);
    }
    // From the login server's connection to the game server's.
    void ReachGameServer() {
        StartLogin();
        Connect();
        Receive(Protocol::LoginByAuthTokenAck{.SessionToken = TOKEN});
    }
    // A result other than 0 lets a test play a game server that turns the login down.
    void Establish(int result = 0) {
        Connect();
        Receive(Protocol::LoginBySessionTokenAck{.Result = result, .SessionToken = TOKEN});
    }
    void Login() {
        ReachGameServer();
        Establish();
        ReceiveFullState();
    }

    ScriptedTransport m_net;  // outlives the game that uses it
    // Declared before the kernel, so it is there when the services boot and still there when they
    // are destroyed.
    Surroundings m_around;
    KernelFixture m_game;
    // Belongs to the kernel; not to be deleted here.
    NetManager* m_session;
    std::vector<std::string> m_events;
};

}  // namespace VelmorGames
