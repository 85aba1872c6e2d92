#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "net/NetSystem.h"
#include "session/net/NetClientAuthenticate.h"
#include "session/net/NetStateChangedEvent.h"
#include "session/net/RequestQueue.h"

namespace VelmorGames {

namespace Protocol {
struct LoginByAuthTokenAck;
struct LoginBySessionTokenAck;
struct S2CEnterGameAllInfoNtf;
struct S2CKickNtf;
}  // namespace Protocol

// The player's session. It logs in through the login server to the game server, keeps that connection alive,
// waits for the replies of requests, and after a loss connects again, fills the player model anew and repeats
// the request that was waiting. NetStateChangedEvents tell of trouble.
//
//   StartLogin -> login server -> session token -> game server -> full state
//                                                 ^                 |
//                                                 +--- 3 s <- loss -+
class NetManager : public SystemServiceComponent<NetManager>, public Network::INetHandler {
    VELMOR_CLASS(NetManager);

    static constexpr int NET_HEARTBEAT_INTERVAL = 10000;  // ms, like all times here
    static constexpr int NET_WAIT_ACK_TIMEOUT = 10000;
    static constexpr int NET_WAIT_CLEAR_LENGTH = 3000;
    static constexpr int NET_WAIT_LOGIN_TIMEOUT = 10000;
    static constexpr int NET_WAIT_STATE_TIMEOUT = 10000;

    // Errors of the session itself, beside those of the transport.
    static constexpr int NET_ERR_GENERAL = -1;  // heartbeats aren't answered
    static constexpr int NET_ERR_UNREACHABLE = -2;
    static constexpr int NET_ERR_NO_GAME_SERVER = -3;
    static constexpr int NET_ERR_VERSION_REFUSE = -4;
    static constexpr int NET_ERR_SERVER_RESET = -5;
    static constexpr int NET_ERR_SERVER_CLEAR = -6;
    static constexpr int NET_ERR_LOGIN_SERVER_UNREACHABLE = 1;
    static constexpr int NET_ERR_LOGIN_SERVER_RESET = 2;
    static constexpr int NET_ERR_LOGIN_SERVER_CLEAR = 3;
    static constexpr int NET_ERR_LOGIN_SERVER_TIMEOUT = 4;
    static constexpr int NET_ERR_GAME_SERVER_UNREACHABLE = 11;
    static constexpr int NET_ERR_GAME_SERVER_RESET = 12;
    static constexpr int NET_ERR_GAME_SERVER_CLEAR = 13;
    static constexpr int NET_ERR_GAME_SERVER_TIMEOUT = 14;
    static constexpr int NET_ERR_GAME_SERVER_CREATE = 15;
    static constexpr int NET_ERR_GAME_SERVER_START = 16;

    NetManager();
    ~NetManager() override;

    // Those that say nothing are names of steps which no session stops at.
    enum class NetState {
        Pending = 0,
        LoginServerConnecting = 1,
        LoginServerClasping = 2,
        LoginServerVerifying = 3,  // the login server has the account's token
        LoginServerOccupying = 4,
        GameServerConnecting = 5,
        GameServerClasping = 6,  // the game server has the session token
        GameServerEntering = 7,
        GameServerInitStarting = 8,
        GameServerInitEnding = 9,
        GameServerWaitCleaning = 10,  // connects again in a moment
        GameServerEstablished = 11,
    };
    NetState State() const { return m_netState; }
    // Somebody may answer.
    static bool IsConnected() {
        return Instance() && Instance()->m_netState == NetState::GameServerEstablished;
    }

    // --- Login. False when not even a connection could be begun.
    bool StartLogin(Network::LoginAccount account);
    // Again with the same account.
    bool InternalLogin();
    // Without `sdkLogout` the account's token is kept.
    void Logout(bool sdkLogout);
    // Of the platform SDK; a secret.
    const std::string& AuthToken() const { return m_account.AuthToken; }

    // While anybody listens, these frames are theirs: the account has no player yet (1122), and the full
    // state (1175). The packet is lent for the call.
    Signal<const Network::NetPacket&> OnRecvNewUserMessage;
    Signal<const Network::NetPacket&> OnRecvAllInfoMessage;
    // After a reconnection, with the player model up to date.
    Signal<> OnRecvReconnectMessage;

    // --- Messages. Everybody but requests registers their own handler, one for each id.
    bool RegisterHandler(int id, Network::INetHandler* handler);
    // Does nothing when the id has another handler.
    void UnregisterHandler(int id, const Network::INetHandler* handler);
    bool HasHandler(int id) const { return m_netSystem && m_netSystem->GetHandler(id); }

    // False when there is no established session.
    template <Codec::IsRecord T>
    bool SendPackage(const T& message) {
        return SendPackage(T::RECORD_TYPE, &message);
    }
    bool SendPackage(const Codec::RecordType& type, const void* message);

    // What is asked of the server and not answered yet.
    Network::RequestQueue& Requests() { return m_requests; }
    // Of the connection to the game server; 0 for none.
    int ConnectorId() const { return m_gameSessionId; }

    // For a wait that others know of: a payment, the end of a battle. There is one at most. Who begins it also
    // hides it; that does nothing once a purchase has taken too long or the player has logged out.
    void ShowNetWaiting(bool show, bool hideText = false);

    // The transport; the game's one unless a test has put another in its place, before Setup.
    static void UseTransport(Network::NetSystem* transport) { s_transport = transport; }

    void Setup() override;
    void OnUpdate(int time, int delta) override;
    void Shutdown() override;
    void OnRecvPacket(const Network::NetPacket& packet) override;

private:
    class TransportLog;

    // Login server
    bool CreateLoginSession();
    void DestroyLoginSession();
    void OnLoginServerConnected();
    void OnLoginServerBlocked();
    void OnLoginServerLost(int error);
    void OnLoginServerTimeout();
    void OnAuthReply(const Protocol::LoginByAuthTokenAck& reply);

    // Game server
    void OpenGameSession();
    bool CreateGameSession();
    bool StartGameSession();
    void DestroyGameSession();
    void OnGameServerConnected();
    void OnGameServerBlocked(int error);
    void OnGameServerLost(int error);
    void OnGameServerLoginTimeout();
    void OnSessionReply(const Protocol::LoginBySessionTokenAck& reply);
    void Reconnect();
    void OnReplyTimeout(int id);
    static bool TakeBackupLine(int error, size_t lineCount, int& line);

    // What the server tells
    void OnConnectionEvent(const Network::NetSystemMessage& event);
    void OnMessage(const Network::NetPacket& packet);
    void CreateNewUser();
    void OnFullState(const Protocol::S2CEnterGameAllInfoNtf& message);
    void OnKick(const Protocol::S2CKickNtf& message);

    void Beat(int delta);
    void StopBeat();
    void CountPhase(int delta);
    void SetState(NetState state, int phaseLength = 0);
    void PublishState(ServerType server, ServerState state, int error = 0);
    void UploadLog();
    void UpdateLog(std::string line);

    static inline Network::NetSystem* s_transport = nullptr;

    DebugLogger m_logger{"NetManager"};
    std::unique_ptr<TransportLog> m_transportLog;
    Network::NetSystem* m_netSystem = nullptr;
    NetState m_netState = NetState::Pending;
    int m_waitingClearTime = 0;  // until the present phase has taken too long, or the next connect

    Network::LoginAccount m_account;
    std::vector<std::string> m_dispaterIpList;  // login servers
    std::unique_ptr<Network::NetClientAuthenticate> m_authClient;
    std::vector<std::string> m_gameAddressList;
    int m_gamePort = 0;
    int m_errorTimes = 0;  // which address of the list is in use
    bool m_isNextAddressDue = false;
    float m_lookUpsEnd = 0;     // in real time; later no further name is looked up at login
    std::string m_gameSession;  // the session token; a secret
    int m_gameSessionId = 0;    // connector; 0 for none
    bool m_isReconnect = false;
    // The last session was refused and this one is to replace it. Refused again, it is the player's turn:
    // else the game would log in for ever.
    bool m_isSessionRenewed = false;

    bool m_isBeatStart = false;
    int m_beatTime = 0;
    int m_beatCount = 0;  // unanswered ones
    Codec::Bytes m_beatStream;

    Network::RequestQueue m_requests{*this};

    std::deque<std::string> m_logQueue;  // about failed connections, for the operator
    float m_logInterval = 0;
};

}  // namespace VelmorGames
