/*
 * Takes the player from the login server to the game server and keeps that connection alive. The
 * login server's reply yields a session token and game addresses; the game server accepts the
 * token and then sends the player's full state, which fills the model and opens the game. OnUpdate
 * drives the countdowns, heartbeats and retries, while OnRecvPacket takes in replies and
 * connection events. Both act on one current state with one countdown, so a change of state also
 * replaces the running time limit. Setup has to come before OnUpdate, and a lost game connection
 * is retried with the stored token, without the login server.
 */
#include "session/net/NetManager.h"

#include <algorithm>
#include <stdexcept>

#include "codec/ProtoHelper.h"
#include "codec/SessionToken.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "net/NetLog.h"
#include "platform/app/Random.h"
#include "platform/http/Http.h"
#include "platform/sdk/SdkBridge.h"
#include "protocol/account.h"
#include "protocol/connection.h"
#include "protocol/login.h"
#include "protocol/profile.h"
#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/Popups.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/SceneFlow.h"
#include "session/interfaces/Tutorial.h"
#include "session/interfaces/WaitingOverlay.h"
#include "session/model/Me.h"
#include "session/net/NewNoticeManager.h"
#include "session/net/PendingRequest.h"
#include "session/requests/SocialRequests.h"

namespace VelmorGames {

using Network::NetEvent;
using Network::NetPacket;
using Network::NetSystem;
using Network::NetSystemMessage;
using Protocol::MessageIds;

namespace {

constexpr int MAX_FRAME_DELTA = 100;
constexpr int MAX_UNANSWERED_BEATS = 11;
constexpr size_t MAX_GAME_ADDRESSES = 8;
constexpr float MAX_LOOK_UP_TIME = 10;  // seconds, for all of them
constexpr float PURCHASE_WAIT = 10;     // seconds
constexpr size_t MAX_LOG_QUEUE = 101;
constexpr float LOG_INTERVAL = 1;  // seconds
constexpr float LOG_TIMEOUT = 10;  // seconds
constexpr int SOCKET_NOT_CONNECTED = 10057;

constexpr int TEXT_LOGIN_CONFLICT = 101000053;
constexpr int TEXT_KICKED = 101000054;

// Setup and Shutdown both walk this list, so a message handled in OnRecvPacket or OnMessage also
// needs its id here to arrive at all.
constexpr int OWN_MESSAGES[] = {
    NetSystemMessage::SYSTEM_MESSAGE_ID,
    MessageIds::MsgId_LoginByAuthTokenAck,
    MessageIds::MsgId_LoginBySessionTokenAck,
    MessageIds::MsgId_S2CPlayerGuildSummaryInfoNtf,
    MessageIds::MsgId_S2CKickNtf,
    MessageIds::MsgId_S2CRegNewUserNtf,
    MessageIds::MsgId_S2CEnterGameAllInfoNtf,
    MessageIds::MsgId_S2CEnterGameLoginCompletedNtf,  // whatever it closes has been read by then
    MessageIds::MsgId_S2CTimeSynchronizationAck,
    MessageIds::MsgId_S2CHeartbeatAck,
};

// Decodes the message as a trial, so that broken data and a missing player part both come out as
// false. OnFullState dereferences that part without a check of its own.
bool IsFullState(const NetPacket& packet) {
    try {
        const auto state = packet.GetLogicContext<Protocol::S2CEnterGameAllInfoNtf>();
        return bool(state.PlayerAllInfo);
    } catch (const std::exception&) {
        return false;
    }
}

}  // namespace

// The transport's lines among those of the game.
class NetManager::TransportLog : public Network::INetLog {
public:
    // The logger is given a bare pointer to this object, so the destructor has to unplug it before
    // the memory goes.
    TransportLog() { Network::NetLogger::Plug(this); }
    ~TransportLog() override { Network::NetLogger::Plug(nullptr); }

    void Write(Network::NetLogLevel level, const char* logger, const std::string& message) override {
        const DebugLogger log(logger);
        switch (level) {
            case Network::NetLogLevel::Log:
                return log.Log(message);
            case Network::NetLogLevel::Warning:
                return log.Warning(message);
            case Network::NetLogLevel::Error:
                return log.Error(message);
        }
    }
};

// --- Beginning and end

NetManager::NetManager() = default;
// Defaulted here rather than in the class, because destroying the owned TransportLog needs its
// complete type, which is defined just above.
NetManager::~NetManager() = default;

// A transport set in s_transport takes the place of the shared one. The log is plugged in before
// Init so that lines written during start-up are caught too.
void NetManager::Setup() {
    m_netSystem = s_transport ? s_transport : &NetSystem::GetSingleton();
    m_transportLog = std::make_unique<TransportLog>();
    m_netSystem->Init();
    m_netSystem->CreateDriverThread();
    m_netSystem->StartDriverThread();
    for (const int id : OWN_MESSAGES)
        RegisterHandler(id, this);
}

// Undoes Setup. Sessions and handlers go while the transport still exists, the log outlasts the
// transport's own shutdown, and m_netSystem is cleared last because the steps before it use it. A
// second call finds it null and does nothing.
void NetManager::Shutdown() {
    if (!m_netSystem) return;
    m_requests.Drop();
    for (const int id : OWN_MESSAGES)
        UnregisterHandler(id, this);
    DestroyLoginSession();
    DestroyGameSession();
    m_netSystem->StopDriverThread();
    m_netSystem->DestroyDriverThread();
    m_netSystem->Shutdown();
    m_transportLog = nullptr;
    m_netSystem = nullptr;
}

void NetManager::OnUpdate(int time, int delta) {
    // After a long pause a frame counts as at most 100: a delta of 3000 becomes 100, so a stall
    // doesn't use up the waits in one go. A negative delta counts as 0.
    delta = std::clamp(delta, 0, MAX_FRAME_DELTA);
    m_netSystem->OnUpdate(time, delta);
    // Set by OpenGameSession after a failed address. Trying one address per frame lets the game
    // run on between look-ups that may block.
    if (m_isNextAddressDue) OpenGameSession();
    if (m_isBeatStart) Beat(delta);
    CountPhase(delta);
    if (const auto overdue = m_requests.CountWait(delta)) OnReplyTimeout(overdue->AckId());
    UploadLog();
}

// Starts a phase and cancels what the last one had pending, both its countdown and a due address.
// A length of 0 or less means no time limit, as CountPhase then returns at once.
void NetManager::SetState(NetState state, int phaseLength) {
    m_netState = state;
    m_isNextAddressDue = false;
    m_waitingClearTime = phaseLength;
}

void NetManager::CountPhase(int delta) {
    // Fires once, when less than 1 is left: 100 left and a delta of 60 leave 40 and go on, and the
    // next 60 leaves -20 and ends the phase.
    if (m_waitingClearTime <= 0 || (m_waitingClearTime -= delta) >= 1) return;
    const NetState state = m_netState;
    // The old state is kept in a local first, since this overwrites it. Going to Pending before
    // the handlers run lets them choose the state that follows.
    SetState(NetState::Pending);
    switch (state) {
        case NetState::LoginServerVerifying:
            return OnLoginServerTimeout();
        case NetState::GameServerConnecting:
        case NetState::GameServerClasping:
        case NetState::GameServerEstablished:  // and the player's state doesn't come
            return OnGameServerLoginTimeout();
        case NetState::GameServerWaitCleaning:
            return Reconnect();
        default:
            return;
    }
}

void NetManager::PublishState(ServerType server, ServerState state, int error) {
    Publish(NetStateChangedEvent{server, state, error});
}

// --- Login server

bool NetManager::StartLogin(Network::LoginAccount account) {
    m_account = std::move(account);
    // Whatever realm the caller filled in is replaced by the one from the settings.
    m_account.RealmId = std::to_string(GameSettings::Instance()->GameID);
    m_errorTimes = 0;
    m_isSessionRenewed = false;
    // With a single entry there is no backup line for the login server, so a failed connection is
    // reported straight away.
    m_dispaterIpList = {GameSettings::Instance()->LoginAddress};
    return InternalLogin();
}

// Logs in with the stored account, dropping both connections first. Besides StartLogin,
// OnSessionReply uses it to get a new token when the game server refuses the old one. True says
// that a connection was begun, not that it succeeded.
bool NetManager::InternalLogin() {
    SetState(NetState::Pending);
    m_beatCount = 0;
    DestroyLoginSession();
    DestroyGameSession();
    const bool hasBegun = CreateLoginSession();
    if (!hasBegun) m_logger.Error("Create login server session failed.");
    // The game may go on with the new session, but these replies never come.
    m_requests.FailAll();
    return hasBegun;
}

bool NetManager::CreateLoginSession() {
    if (m_dispaterIpList.empty()) return false;  // nobody has logged in yet
    // m_errorTimes is shared with the game addresses, so a renewed login may find it beyond this
    // list. An index of 2 with one login address falls back to 0.
    const size_t line = static_cast<size_t>(m_errorTimes) < m_dispaterIpList.size() ? m_errorTimes : 0;
    m_authClient = std::make_unique<Network::NetClientAuthenticate>(*m_netSystem, m_dispaterIpList[line],
                                                                    GameSettings::Instance()->LoginPort);
    if (!m_authClient->Connect()) {
        m_authClient = nullptr;
        return false;
    }
    SetState(NetState::LoginServerConnecting);
    return true;
}

void NetManager::DestroyLoginSession() {
    if (!m_authClient) return;
    m_logger.LogFormat("Destroy login server session[{0}].", m_authClient->GetConnectorId());
    m_authClient = nullptr;
}

void NetManager::OnLoginServerConnected() {
    m_logger.LogFormat("Login server session[{0}] is connected.", m_authClient->GetConnectorId());
    // The state is set before sending, so its countdown also covers a request that couldn't be
    // queued: OnLoginServerTimeout then ends the attempt.
    SetState(NetState::LoginServerVerifying, NET_WAIT_LOGIN_TIMEOUT);
    m_authClient->LoginByAccount(m_account);
}

void NetManager::OnLoginServerBlocked() {
    // Needs a live m_authClient, which the callers check. The id is logged before
    // DestroyLoginSession clears it.
    m_logger.WarningFormat("Login server session[{0}] is blocked.", m_authClient->GetConnectorId());
    SetState(NetState::Pending);
    DestroyLoginSession();
    PublishState(ServerType::Login, ServerState::Blocked);
}

void NetManager::OnLoginServerLost(int error) {
    m_logger.WarningFormat("Login server session[{0}] is lost by {1}.", m_authClient->GetConnectorId(),
                           error);
    SetState(NetState::Pending);
    DestroyLoginSession();
    // If another address can be tried, nobody is told; the event goes out when none is left or the
    // new connection can't be begun.
    if (TakeBackupLine(error, m_dispaterIpList.size(), m_errorTimes) && CreateLoginSession()) return;
    PublishState(ServerType::Login, ServerState::Lost);
}

void NetManager::OnLoginServerTimeout() {
    m_logger.Warning("Login server auth timeout.");
    DestroyLoginSession();
    PublishState(ServerType::Login, ServerState::Timeout);
    if (SceneFlow::Current().IsEntryActive()) SceneFlow::Current().OnGameServerLoginTimeout();
}

// Turns the login server's answer into a game session. A refusal and a token that can't be read
// end alike, as a blocked login; otherwise the addresses in the token are stored and the first is
// opened at once.
void NetManager::OnAuthReply(const Protocol::LoginByAuthTokenAck& reply) {
    if (!m_authClient) return;  // it came too late
    if (reply.Result != 0) {
        m_logger.WarningFormat("Code {0}, Login by auth token error.", reply.Result);
        return OnLoginServerBlocked();
    }
    std::optional<SessionToken> token;
    try {
        token = SessionToken::GetSessionObject(reply.SessionToken);
    } catch (const std::invalid_argument&) {
    }
    if (!token) {
        m_logger.Error("The login server's session token can't be read.");
        return OnLoginServerBlocked();
    }
    DestroyLoginSession();
    m_gameAddressList = {token->ServerAddress};
    m_gameAddressList.insert(m_gameAddressList.end(), token->BackupAddresses.begin(),
                             token->BackupAddresses.end());
    // The main address comes first, so the cut takes the last backups: one main and ten backups
    // keep the main one and the first seven.
    if (m_gameAddressList.size() > MAX_GAME_ADDRESSES) m_gameAddressList.resize(MAX_GAME_ADDRESSES);
    m_gamePort = token->ServerPort;
    m_errorTimes = 0;
    // The token is kept as received, since the game server gets it in this form, again on each
    // reconnect.
    m_gameSession = reply.SessionToken;
    // One deadline for the whole list, checked in OpenGameSession, so that several slow names
    // don't add up without limit.
    m_lookUpsEnd = Time::Real().Seconds() + MAX_LOOK_UP_TIME;
    OpenGameSession();
}

// The next address after errors that another one may not have.
bool NetManager::TakeBackupLine(int error, size_t lineCount, int& line) {
    switch (error) {
        case Network::NET_ERR_GET_HOST_TIMEOUT:
        case Network::NET_ERR_GET_HOST_EXCEPTION:
        case Network::NET_ERR_CONNECT_EXCEPTION:
        case Network::NET_ERR_CONNECT_POLL_TIMEOUT:
        case Network::NET_ERR_BAD_SOCKET:
        case SOCKET_NOT_CONNECTED:
            break;
        default:
            return false;
    }
    // With three addresses, index 0 moves to 1 and then to 2, both returning true; the next
    // failure resets it to 0 and returns false, which ends the round. Errors outside the cases
    // above leave the index alone.
    if (static_cast<size_t>(++line) < lineCount) return true;
    line = 0;
    return false;
}

// --- Game server

void NetManager::OpenGameSession() {
    if (!CreateGameSession()) {
        m_logger.Error("Create game server session failed.");
        // As a rule its name can't be resolved, which may take seconds: at login the next one is tried in
        // the next frame, later at the next attempt.
        const bool hasOther =
            TakeBackupLine(Network::NET_ERR_GET_HOST_EXCEPTION, m_gameAddressList.size(), m_errorTimes);
        // The index has already moved on by now, so even when this branch isn't taken, a later
        // attempt starts from the new address.
        if (hasOther && !m_isReconnect && Time::Real().Seconds() < m_lookUpsEnd) {
            SetState(NetState::GameServerConnecting);
            // Has to follow SetState, which clears this flag.
            m_isNextAddressDue = true;
            return;
        }
        OnGameServerBlocked(NET_ERR_GAME_SERVER_CREATE);
    } else if (!StartGameSession()) {
        m_logger.Error("Start game server session failed.");
        OnGameServerBlocked(NET_ERR_GAME_SERVER_START);
    }
}

// Opens a connector to the current address after giving up any earlier one. An id of 0 stands for
// no session. The address list must not be empty here; OnAuthReply puts at least the main address
// into it.
bool NetManager::CreateGameSession() {
    if (m_gameSessionId != 0) {
        m_logger.LogFormat("Destroy prev game session[{0:d}]", m_gameSessionId);
        DestroyGameSession();
    }
    m_logger.Log("Create game server connect.");
    if (static_cast<size_t>(m_errorTimes) >= m_gameAddressList.size()) m_errorTimes = 0;
    const std::string& address = m_gameAddressList[m_errorTimes];
    m_gameSessionId = m_netSystem->CreateConnector(address, m_gamePort);
    if (m_gameSessionId == 0) return false;
    m_logger.LogFormat("Create game server Session[{0}] for [{1}:{2}].", m_gameSessionId, address,
                       m_gamePort);
    return true;
}

bool NetManager::StartGameSession() {
    // On failure the connector still exists, and OpenGameSession has OnGameServerBlocked destroy
    // it.
    if (!m_netSystem->StartConnector(m_gameSessionId)) return false;
    m_logger.LogFormat("Start game server session[{0}].", m_gameSessionId);
    SetState(NetState::GameServerConnecting, NET_WAIT_CLEAR_LENGTH);
    return true;
}

// May be called with no session open. Once the id is 0, SendPackage refuses to send and
// OnRecvPacket drops what the old session still delivers.
void NetManager::DestroyGameSession() {
    StopBeat();
    if (m_gameSessionId == 0) return;
    m_netSystem->DestroyConnector(m_gameSessionId);
    m_logger.LogFormat("Destroy game server session[{0}].", m_gameSessionId);
    m_gameSessionId = 0;
}

void NetManager::OnGameServerConnected() {
    const Protocol::LoginBySessionTokenReq request{.SessionToken = m_gameSession,
                                                   .ClientVersion = GameSettings::Instance()->UpdateVer};
    // Goes directly to the transport, because SendPackage refuses messages until the state is
    // GameServerEstablished, which this request is meant to bring about.
    if (!m_netSystem->PushSendQueue(m_gameSessionId, request)) {
        m_logger.Error("Send game server clasp req failed.");
        return SetState(NetState::Pending);
    }
    m_logger.LogFormat("Clasp game server session[{0}].", m_gameSessionId);
    SetState(NetState::GameServerClasping, NET_WAIT_CLEAR_LENGTH);
}

void NetManager::OnSessionReply(const Protocol::LoginBySessionTokenAck& reply) {
    using Result = Protocol::LoginBySessionTokenResult;
    if (m_gameSessionId == 0) return;
    // Set before the result is looked at; the refusals below replace it. The countdown now waits
    // for the player's state and is stopped in OnRecvPacket when that or the new-user message
    // arrives.
    SetState(NetState::GameServerEstablished, NET_WAIT_STATE_TIMEOUT);
    m_requests.StopWaitTime();
    m_isBeatStart = true;
    m_beatTime = NET_HEARTBEAT_INTERVAL;
    const auto result = static_cast<Result>(reply.Result);
    m_logger.LogFormat("Game server session[{0}] is established.", m_gameSessionId);
    m_logger.LogFormat("Login by session token: {0}", Codec::EnumName(result));

    switch (result) {
        case Result::GAMESERVER_SESSIONLOGIN_RESULT_UNKNOWN:
        case Result::GAMESERVER_SESSIONLOGIN_RESULT_VERIFYFAIL:
        case Result::GAMESERVER_SESSIONLOGIN_RESULT_SESSIONTIMEOUT:
            // The first refusal leads to a fresh login for a new token; a second one in a row
            // gives up. InternalLogin leaves this flag set, which is what keeps a token that is
            // refused each time from causing an endless loop.
            if (std::exchange(m_isSessionRenewed, true)) {
                SetState(NetState::Pending);
                DestroyGameSession();
                return PublishState(ServerType::Login, ServerState::Blocked);
            }
            PublishState(ServerType::Login, ServerState::Error);
            // Whoever hears of it may have logged out.
            if (m_netState == NetState::GameServerEstablished) InternalLogin();
            return;
        case Result::GAMESERVER_SESSIONLOGIN_RESULT_PLAYERBLOCK:
            m_requests.HideWaiting();
            break;
        default:
            break;
    }
    // Results other than the refusals above end the run, so a token that expires later may be
    // renewed once more.
    m_isSessionRenewed = false;
}

// On a first login the failure is published and the matter rests. While reconnecting, it goes into
// a wait instead, after which CountPhase calls Reconnect, so attempts go on without an event for
// each.
void NetManager::OnGameServerBlocked(int error) {
    m_logger.WarningFormat("Game server session[{0}] is blocked by {1}.", m_gameSessionId, error);
    SetState(NetState::Pending);
    DestroyGameSession();
    if (!m_isReconnect) return PublishState(ServerType::Game, ServerState::Blocked, error);
    // A reset ends the retries: the state stays Pending, which has no countdown.
    if (error == NET_ERR_SERVER_RESET) return m_requests.HideWaiting();
    m_logger.Log("Game server is clearing.");
    SetState(NetState::GameServerWaitCleaning, NET_WAIT_CLEAR_LENGTH);
}

void NetManager::OnGameServerLost(int error) {
    m_logger.WarningFormat("Game server session[{0}] is lost by {1}.", m_gameSessionId, error);
    // The wait leads to Reconnect through CountPhase. It is set before the event, so that a
    // listener who logs out has the last word.
    SetState(NetState::GameServerWaitCleaning, NET_WAIT_CLEAR_LENGTH);
    DestroyGameSession();
    // With another address left, the reconnect uses it and Lost isn't published. Once the round is
    // over, listeners are told, yet the wait still runs and the first address is next.
    if (TakeBackupLine(error, m_gameAddressList.size(), m_errorTimes)) return;
    PublishState(ServerType::Game, ServerState::Lost);
}

void NetManager::OnGameServerLoginTimeout() {
    m_logger.Warning("Game server login timeout.");
    DestroyGameSession();
    // Before the event: whoever hears it may log out, and that is the last word.
    SceneFlow& flow = SceneFlow::Current();
    const bool isEntry = flow.IsEntryActive();
    // At the entry screen the state stays Pending as the callers left it, so there is no automatic
    // retry and the screen decides. Elsewhere the game goes on trying.
    if (!isEntry) SetState(NetState::GameServerWaitCleaning, NET_WAIT_CLEAR_LENGTH);
    PublishState(ServerType::Game, ServerState::Timeout);
    if (isEntry) flow.OnGameServerLoginTimeout();
}

void NetManager::OnReplyTimeout(int id) {
    m_logger.WarningFormat("Game server session[{0}] is timeout, {1}.", m_gameSessionId, id);
    // The heartbeat runs only on an established session, so this drops a connection that no longer
    // answers and leaves alone one that is already being rebuilt.
    if (m_isBeatStart) OnGameServerLost(NET_ERR_GAME_SERVER_TIMEOUT);
    PublishState(ServerType::Game, ServerState::Timeout);
}

void NetManager::Reconnect() {
    m_logger.Log("Reconnect");
    // Stays set until Logout. It makes later failures retry quietly and lets OnFullState refresh
    // the player rather than start anew.
    m_isReconnect = true;
    // After a loss for want of answers the count is still above the limit; without this, Beat
    // would drop the new session on its first frame.
    m_beatCount = 0;
    OpenGameSession();
}

// --- Heartbeat

void NetManager::StopBeat() {
    m_isBeatStart = false;
    m_beatTime = 0;
}

void NetManager::Beat(int delta) {
    // The limit is passed at the twelfth unanswered beat, and the session counts as lost on the
    // next call. Only beats that were queued are counted.
    if (m_beatCount > MAX_UNANSWERED_BEATS) return OnGameServerLost(NET_ERR_GENERAL);
    // The order matters: without a session or a player the countdown isn't touched, so beats wait
    // until both exist.
    if (m_gameSessionId == 0 || !Me::Exists() || (m_beatTime -= delta) > 0) return;
    m_beatTime = NET_HEARTBEAT_INTERVAL;
    m_logger.Log("Beat");
    // The same frame each time, so it is encoded once.
    if (m_beatStream.empty()) {
        m_beatStream =
            Network::ProtoHelper::EncodeMessage(Protocol::C2SHeartbeatReq{}, NetSystem::GetProvider());
    }
    if (m_netSystem->PushSendCacheRaw(m_gameSessionId, m_beatStream.data(), int(m_beatStream.size()))) {
        ++m_beatCount;
    } else {
        m_logger.Log("beng");
    }
}

// --- What the server tells

void NetManager::OnRecvPacket(const NetPacket& packet) {
    const int sender = packet.GetConnectorId();
    const bool isFromLogin = m_authClient && sender == m_authClient->GetConnectorId();
    // Connection events are let through whatever their sender, since they name their connector in
    // Param1 and OnConnectionEvent compares that itself.
    if (packet.GetLogicMsgId() != NetSystemMessage::SYSTEM_MESSAGE_ID && sender != m_gameSessionId &&
        !isFromLogin) {
        // It was under way when its session ended: another account may be logging in by now.
        return m_logger.LogFormat("Message[{0}] of session[{1}] comes too late.", packet.GetLogicMsgId(),
                                  sender);
    }
    switch (packet.GetLogicMsgId()) {
        case NetSystemMessage::SYSTEM_MESSAGE_ID:
            if (const auto event = NetSystemMessage::Read(packet)) OnConnectionEvent(*event);
            break;
        case MessageIds::MsgId_S2CRegNewUserNtf:
            // The server has moved on, so the wait for the player's state must not end in a
            // timeout.
            m_waitingClearTime = 0;
            // A listener takes over completely: with one present, no player is created here.
            if (OnRecvNewUserMessage.HasListeners()) return OnRecvNewUserMessage.Raise(packet);
            CreateNewUser();
            break;
        case MessageIds::MsgId_S2CEnterGameAllInfoNtf:
            m_waitingClearTime = 0;
            // Checked ahead of both paths below, so listeners and OnFullState alike get a state
            // with its player part present.
            if (!IsFullState(packet)) {
                m_logger.Error("The player's state can't be read.");
                // A state that can't be read is handled like one that never came. CountPhase goes
                // to Pending before that handler, so this path has to as well.
                SetState(NetState::Pending);
                return OnGameServerLoginTimeout();
            }
            if (OnRecvAllInfoMessage.HasListeners()) return OnRecvAllInfoMessage.Raise(packet);
            OnFullState(packet.GetLogicContext<Protocol::S2CEnterGameAllInfoNtf>());
            break;
        default:
            OnMessage(packet);
    }
}

void NetManager::OnMessage(const NetPacket& packet) {
    m_logger.LogFormat("On Message start. {0}", packet.GetLogicMsgId());
    const Network::NetMessage message = packet.GetLogicContext();
    // The decoded type picks the handler. A message that fits none of these types is merely
    // logged.
    if (const auto* const auth = message.As<Protocol::LoginByAuthTokenAck>()) {
        OnAuthReply(*auth);
    } else if (const auto* const session = message.As<Protocol::LoginBySessionTokenAck>()) {
        OnSessionReply(*session);
    } else if (const auto* const kick = message.As<Protocol::S2CKickNtf>()) {
        OnKick(*kick);
    } else if (const auto* const clock = message.As<Protocol::S2CTimeSynchronizationAck>()) {
        TimerUtil::SetServerTimeInfo(clock->UnixTimestamp, clock->TimeZoneRawOffset);
    } else if (message.As<Protocol::S2CHeartbeatAck>()) {
        // One answer clears the whole count: five open beats become none.
        m_beatCount = 0;
    }
}

void NetManager::OnConnectionEvent(const NetSystemMessage& event) {
    if (!event.Param3.empty()) m_logger.Log("param3=" + event.Param3);
    const int error = event.Param2;
    // Both are worked out before any handler runs, because a handler may destroy the session or
    // open another with a new id. Events of a former connector match neither.
    const bool isLogin = m_authClient && event.Param1 == m_authClient->GetConnectorId();
    const bool isGame = m_gameSessionId != 0 && event.Param1 == m_gameSessionId;

    switch (event.EventType) {
        case NetEvent::Connected:
            if (isLogin) OnLoginServerConnected();
            if (isGame) OnGameServerConnected();
            break;
        case NetEvent::Blocked:
            if (isLogin) OnLoginServerBlocked();
            if (isGame)
                OnGameServerBlocked(error == NET_ERR_SERVER_CLEAR ? NET_ERR_GAME_SERVER_CLEAR : error);
            break;
        case NetEvent::Lost:
            if (isLogin) OnLoginServerLost(error);
            if (isGame) OnGameServerLost(error);
            if (error == Network::NET_ERR_GET_HOST_EXCEPTION) UpdateLog("Get dns faild, " + event.Param3);
            if (error == Network::NET_ERR_CONNECT_EXCEPTION ||
                error == Network::NET_ERR_CONNECT_POLL_TIMEOUT) {
                // The detail has the form code|text, so 7|refused gives code 7 and text refused.
                // Without a bar the whole of it becomes the code and the text stays empty.
                const size_t bar = event.Param3.find('|');
                const std::string code = event.Param3.substr(0, bar);
                const std::string text = bar == std::string::npos ? "" : event.Param3.substr(bar + 1);
                UpdateLog("Connect error, Code: " + code + ", Msg: " + text);
            }
            break;
        case NetEvent::Closed:
            if (isLogin) m_logger.LogFormat("Login server session[{0}] is closed.", event.Param1);
            if (isGame) {
                m_logger.LogFormat("Game server session[{0}] is closed.", event.Param1);
                StopBeat();
            }
            break;
    }
}

// The number is padded to six digits, so a draw of 42 gives Player000042.
void NetManager::CreateNewUser() {
    // Nobody is there to ask for a name, so the player gets one that tells nothing.
    const std::string name = Format("Player{0:D6}", Random::Range(0, 1'000'000));
    // The logger is captured by copy, so the callback doesn't depend on this object when the reply
    // comes.
    Network::NetCreateNewUser(name)
        .SendAsObservable()
        .Subscribe([log = m_logger](const Protocol::S2CRegNewUserAck&) { log.Log("OK"); })
        .ForGood();
}

void NetManager::OnFullState(const Protocol::S2CEnterGameAllInfoNtf& message) {
    const Protocol::PlayerAllInfoProto& player = *message.PlayerAllInfo;
    // An early push may have made a player model that nothing has filled.
    const bool isNew = !m_isReconnect || !Me::Exists() || Me::Instance()->ID.empty();
    // Fetched after `isNew` is settled, since that asks whether a player model exists yet.
    Me& me = *Me::Instance();
    if (isNew) {
        me.Initialize();
    } else {
        m_requests.RepeatAwaited();
        me.Reset();
    }
    me.FromProto(message);
    // On a reconnect the play-time rules keep what they were given at login.
    if (isNew && message.AntiAddictionInfo) {
        PlayTimeRules::Current().UpdateAuthData(*message.AntiAddictionInfo);
    }
    // Whoever is in the middle of the game is led on at once.
    Guides::Current().RefreshGuideList(player.GuideInfo ? player.GuideInfo->GuideIds : std::vector<int32_t>(),
                                       !isNew);
    // A new player may be led into the story, and the lobby opens when that isn't so. After a
    // reconnect the scene stays, and listeners hear of it once the model holds the new state.
    if (isNew) {
        if (!Story::Current().CheckNewPlayer(true)) SceneFlow::Current().OpenLobby();
    } else {
        OnRecvReconnectMessage.Raise();
        m_logger.Log("Reconnected..");
    }
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) notices->Init();
}

void NetManager::OnKick(const Protocol::S2CKickNtf& message) {
    using Type = Protocol::S2CKickNtf::TypeEnum;
    // The auth token is kept, as this isn't a logout from the SDK.
    Logout(false);
    // These two kinds end the session without a popup and without opening the entry screen from
    // here.
    if (message.Type == Type::Init || message.Type == Type::DataError) return;

    const int text = message.Type == Type::LoginConflict ? TEXT_LOGIN_CONFLICT : TEXT_KICKED;
    // Passed to Subscribe twice below, so it may run more than once. The flag is shared by its
    // copies, and the entry screen opens just the first time.
    const auto leave = [isDone = std::make_shared<bool>(false)] {
        if (!std::exchange(*isDone, true)) SceneFlow::Current().OpenEntry();
    };
    Popups::Current()
        .ShowConfirm(LanguageManager::GetText(LanguageManager::TITLE_REMINDER),
                     LanguageManager::GetText(text), true)
        .Subscribe([leave](DialogResult) { leave(); }, nullptr, leave)
        .ForGood();
}

void NetManager::Logout(bool sdkLogout) {
    // Comes first because it also cancels the countdown and a due address, either of which could
    // open a new connection after the logout.
    SetState(NetState::Pending);
    // The next full state then counts as that of a new login, even if the old player model is
    // still there.
    m_isReconnect = false;
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) notices->Shutdown();
    Story::Current().Shutdown();
    Guides::Current().Shutdown();
    RewardQueue::Current().Shutdown();
    if (sdkLogout) m_account.AuthToken.clear();
    m_requests.Drop();
    ShowNetWaiting(false);  // what it was shown for won't come either
    DestroyLoginSession();
    DestroyGameSession();
}

// --- Messages

bool NetManager::RegisterHandler(int id, Network::INetHandler* handler) {
    // Gives false before Setup and after Shutdown, when there is no transport.
    return m_netSystem && m_netSystem->RegisterHandler(id, handler);
}

void NetManager::UnregisterHandler(int id, const Network::INetHandler* handler) {
    // Removes the handler only if it is still the registered one, so a late call can't unplug a
    // successor.
    if (m_netSystem && m_netSystem->GetHandler(id) == handler) m_netSystem->UnregisterHandler(id);
}

// Sends for an established session and refuses at other times, including during a reconnect. True
// means that the transport took the message, not that the server has it.
bool NetManager::SendPackage(const Codec::RecordType& type, const void* message) {
    if (m_gameSessionId == 0 || m_netState != NetState::GameServerEstablished) {
        m_logger.Log("Net session is invalid.");
        return false;
    }
    if (!m_netSystem->PushSendCache(m_gameSessionId, type, message)) {
        m_logger.ErrorFormat("Send net message[{0}] to [{1}] failed.", type.m_messageId, m_gameSessionId);
        return false;
    }
    m_logger.LogFormat("Send net message[{0}] to [{1}].", type.m_messageId, m_gameSessionId);
    return true;
}

// The purchase timer doubles as the sign of whether the overlay is up: above 0 it is shown. A
// repeated show restarts the 10 seconds without opening a second overlay, and either call forgets
// the awaited payment.
void NetManager::ShowNetWaiting(bool show, bool hideText) {
    WaitingOverlay& overlay = WaitingOverlay::Current();
    const bool isShown = overlay.WaitPurchaseOverTime > 0;
    InterfaceSDK::AwaitedPayment.reset();
    overlay.OpenPurchaseOverTimer = false;
    overlay.WaitPurchaseOverTime = show ? PURCHASE_WAIT : -1;
    if (show == isShown) return;  // a purchase that took too long has hidden it already
    if (show) {
        overlay.ShowWaiting(hideText);
    } else {
        overlay.HideWaiting(true);
    }
}

// --- Reports of failed connections

void NetManager::UpdateLog(std::string line) {
    // A full queue turns new lines away, so the earliest failures are the ones kept.
    if (m_logQueue.size() < MAX_LOG_QUEUE) m_logQueue.push_back(std::move(line));
}

void NetManager::UploadLog() {
    m_logInterval -= Time::Delta().Seconds();
    if (m_logInterval > 0) return;
    // Lines leave one at a time, at least a second apart, so a full queue of 101 takes well over a
    // minute and a half.
    m_logInterval = LOG_INTERVAL;
    if (m_logQueue.empty()) return;

    const std::string line = std::move(m_logQueue.front());
    // Taken off before it is sent, so a line that fails to go out isn't tried again.
    m_logQueue.pop_front();
    // An error from the SDK is caught here so that the line still goes out by HTTP below.
    try {
        InterfaceSDK::uploadLog(line);
    } catch (const platform::SdkError& error) {
        m_logger.Warning(error.what());
    }
    const std::string address = "http://" + GameSettings::Instance()->LoginAddress + ":18080/test.txt";
    // The outcome is ignored on purpose on both paths: a failed report adds no new line to the
    // queue it came from.
    Http::PostForm(address, {{"log", line}}, LOG_TIMEOUT)
        .Subscribe([](const HttpReply&) {}, [](const std::exception_ptr&) {})
        .ForGood();
}

}  // namespace VelmorGames
