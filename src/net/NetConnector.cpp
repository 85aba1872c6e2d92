/*
 * Carries one TCP connection through its states, one step for each update: connect, connecting,
 * established, closed, discarded. Create or Attach supplies the socket, and Start lifts the freeze
 * that keeps OnUpdate idle. Outgoing packets wait in a queue; incoming bytes gather in one buffer,
 * are cut into frames by their length prefix and go to the NetSystem. Changes of the connection
 * reach it as system messages. Packets are borrowed from its pool and must go back there, whether
 * they were sent, refused or dropped.
 */
#include "net/NetConnector.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <cstring>

#include "net/HostResolver.h"
#include "net/NetLog.h"
#include "net/NetSystem.h"

namespace VelmorGames::Network {

namespace {
constexpr NetLogger s_logger("NetConnector");
// Compaction is a trade: it starts early once the data ends above the first limit, but isn't done
// for a remainder larger than the second, which would be costly to move.
constexpr int COMPACT_ABOVE = 3 * 1024 * 1024;
constexpr int COMPACT_AT_MOST = 1024 * 1024;
// One set of counters for all connectors, not one for each.
NetConnector::Stat s_stat;
}  // namespace

const NetConnector::Stat& NetConnector::GetStat() {
    return s_stat;
}

void NetConnector::ResetStat() {
    s_stat.CreateCount = s_stat.ActiveCount = s_stat.SendBytes = 0;
    s_stat.SendPackets = s_stat.RecvPackets = s_stat.DefragBytes = 0;
}

// The buffer is left as it comes: its pages cost memory only once they are received into.
NetConnector::NetConnector(NetSystem& netSystem)
    : m_netSystem(netSystem), m_recvBuffer(new uint8_t[MAX_RECV_BUFFER]) {
    s_stat.CreateCount++;
}

void NetConnector::Reset() {
    m_type = CONNECTOR_TYPE_UNKNWON;
    m_connectorId = m_listenerId = m_serverPort = 0;
    m_serverAddress.clear();
    m_state = CONNECT_STATE_PENDING;
    m_frozen = true;
    m_attemptCount = m_leftBytes = m_dataHeader = 0;
}

void NetConnector::SetAddress(const std::string& ip, int port) {
    // Once the connection is under way, its address stays as it is.
    if (m_state != CONNECT_STATE_PENDING) return;
    if (ip.empty()) s_logger.Error("SetAddress : strIP is null.");
    m_serverAddress = ip;
    m_serverPort = port;
}

bool NetConnector::Create(CONNECTOR_TYPE type, const std::string& address, int port) {
    if (address.empty()) {
        s_logger.Error("Create : strIP is null.");
        return false;
    }
    m_type = type;
    // For a host name the two part below: m_serverAddress keeps the name, while m_serverIp takes
    // the numeric address that connecting and the log use.
    m_serverAddress = m_serverIp = address;
    m_serverPort = port;

    if (!IsNumericAddress(address)) {
        s_logger.Log("Connector [{0:d}] start get dns.", m_connectorId);
        HostAddress host = m_netSystem.ResolveHost(address);
        if (host.m_outcome == HostAddress::Outcome::TimedOut) {
            // There is no socket yet, so the loss is only reported; Lose would also run the
            // teardown.
            ReportLost(NET_ERR_GET_HOST_TIMEOUT, "");
            return false;
        }
        if (host.m_outcome == HostAddress::Outcome::Failed) {
            s_logger.Error("Get dns faild, {0}", host.m_text);
            ReportLost(NET_ERR_GET_HOST_EXCEPTION, host.m_text);
            return false;
        }
        m_serverIp = std::move(host.m_text);
        s_logger.Log("Connector [{0:d}] end get dns.", m_connectorId);
    }
    return MakeSocket(m_serverIp.find(':') == std::string::npos ? AF_INET : AF_INET6);
}

bool NetConnector::Create(CONNECTOR_TYPE type) {
    m_type = type;
    return MakeSocket(AF_INET);
}

bool NetConnector::MakeSocket(int family) {
    if (!m_netSocket.Create(family, SOCK_STREAM, IPPROTO_TCP)) {
        LogSocketError("Connector[{0:d}] create socket failed, error[{1:d}:{2:s}].");
        return false;
    }
    // Small frames go out at once instead of being held back to be joined with later ones.
    if (!m_netSocket.SetSockOpt(IPPROTO_TCP, TCP_NODELAY, 1)) {
        LogSocketError("Connector[{0:d}] set socket option failed, error[{1:d}:{2:s}].");
        return false;
    }
    m_frozen = true;
    m_state = CONNECT_STATE_PENDING;
    s_logger.Log("Connector[{0:d}] created.", m_connectorId);
    return true;
}

bool NetConnector::Attach(int descriptor) {
    if (!m_netSocket.Attach(descriptor)) {
        LogSocketError("Connector[{0:d}] attack socket failed, error[{1:d}:{2:s}].");
        return false;
    }
    m_attemptCount = m_leftBytes = m_dataHeader = 0;
    m_takesMore = false;
    // An accepted socket is connected already, so the connecting states are skipped.
    m_state = CONNECT_STATE_ESTABLISHED;
    s_stat.ActiveCount++;
    s_logger.Log("Connector[{0:d}] is accepted.", m_connectorId);
    return true;
}

void NetConnector::Start() {
    m_frozen = false;
    // An attached connector is established by now and must stay so; only a pending one goes on to
    // connect.
    if (m_state == CONNECT_STATE_PENDING) m_state = CONNECT_STATE_CONNECT;
}

void NetConnector::OnUpdate(int /*time*/, int /*delta*/) {
    if (m_frozen) return;
    switch (m_state) {
        case CONNECT_STATE_CONNECT:
            DoConnect();
            break;
        case CONNECT_STATE_CONNECTING:
            DoConnecting();
            break;
        case CONNECT_STATE_ESTABLISHED:
            DoSend();
            // DoSend may have closed the connection, by an error or after a farewell packet, so
            // the state is asked again before reading.
            if (IsConnected()) DoReceive();
            break;
        case CONNECT_STATE_CLOSED:
            // Closed lasts until the next update that isn't frozen, and then the connector counts
            // as discarded.
            m_state = CONNECT_STATE_DISCARDED;
            break;
        default:
            break;
    }
}

void NetConnector::DoConnect() {
    if (m_netSocket.Connect(m_serverIp, m_serverPort)) {
        Establish();
        return;
    }
    const int error = m_netSocket.GetErrorCode();
    // These two codes mean that the connection is being made in the background. Any other one is
    // final.
    if (error != NET_ERR_WOULD_BLOCK && error != NET_ERR_IN_PROGRESS) {
        LogSocketError("Connector[{0:d}] is blocked, error[{1:d}:{2:s}].");
        Lose(NET_ERR_CONNECT_EXCEPTION, SocketErrorDetail());
        return;
    }
    // The poll gives 0 for not yet, 1 for an outcome to look at, and anything else for a failed
    // poll.
    switch (m_netSocket.PollWrite(m_netSystem.GetPollTimes().Connect)) {
        case 0:
            s_logger.Log("Connector[{0:d}] is connecting.", m_connectorId);
            m_state = CONNECT_STATE_CONNECTING;
            break;
        case 1:
            FinishConnect();
            break;
        default:
            Block();
    }
}

void NetConnector::DoConnecting() {
    switch (m_netSocket.PollWrite(m_netSystem.GetPollTimes().Connect)) {
        case 0:
            // Every fruitless poll counts as one attempt, so the patience is measured in updates
            // and poll time together, not by a clock.
            if (++m_attemptCount > CLIENT_CONNECTING_RETRY) {
                s_logger.Error("Connector[{0:d}] is blocked, error[retry timeout].", m_connectorId);
                Lose(NET_ERR_CONNECT_POLL_TIMEOUT, SocketErrorDetail());
            } else {
                s_logger.Log("Connecting");
            }
            break;
        case 1:
            FinishConnect();
            break;
        default:
            Block();
    }
}

void NetConnector::FinishConnect() {
    // A socket becomes writable after a failed connect as well, so being writable doesn't yet mean
    // success.
    if (m_netSocket.FinishConnect()) {
        Establish();
        return;
    }
    LogSocketError("Connector[{0:d}] is blocked, error[{1:d}:{2:s}].");
    Lose(NET_ERR_CONNECT_EXCEPTION, SocketErrorDetail());
}

void NetConnector::Establish() {
    // Bytes of an earlier connection would be read as the start of a frame. The send queue stays,
    // so packets pushed before the connection stood go out now.
    m_leftBytes = m_dataHeader = 0;
    m_takesMore = false;
    m_state = CONNECT_STATE_ESTABLISHED;
    OnConnected();
    s_stat.ActiveCount++;
}

void NetConnector::DoSend() {
    if (m_sendQueue.empty()) return;

    // When the last send took its whole packet, the next is tried without a poll. A full socket
    // then shows itself as "would block" below, which is harmless.
    const int ready = m_takesMore ? 1 : m_netSocket.PollWrite(m_netSystem.GetPollTimes().Send);
    if (ready == 0) return;
    if (ready < 0) {
        LogSocketError("Connector[{0:d}] poll send failed, error[{1:d}:{2:s}].");
        Lose(m_netSocket.GetErrorCode());
        return;
    }

    NetPacket& packet = *m_sendQueue.front();
    const int sent = m_netSocket.Send(packet.GetDataBuffer(), packet.GetSendOffset(), packet.GetSendSize());
    // Set before the error check, so that a failed or partial send makes the next update poll
    // first.
    m_takesMore = sent == packet.GetSendSize();
    if (sent < 0) {
        LogSocketError("Connector[{0:d}] send date failed, error[{1:d}:{2:s}].");
        const int error = m_netSocket.GetErrorCode();
        // A full buffer is no loss: the packet stays at the front and is tried again.
        if (error != NET_ERR_WOULD_BLOCK && error != NET_ERR_NO_BUFFER_SPACE) Lose(error);
        return;
    }
    s_stat.SendBytes += sent;
    packet.SetSendSize(packet.GetSendSize() - sent);
    // Of 1000 bytes with 600 sent, 400 remain; the packet keeps its place, as nothing may come
    // between the parts of a frame.
    if (packet.GetSendSize() > 0) return;

    s_stat.SendPackets++;
    // Read now, because the packet goes back to the pool on the next line.
    const bool isLast = packet.IsSendThenBreak();
    m_netSystem.RecyclePacket(std::move(m_sendQueue.front()));
    m_sendQueue.pop_front();
    if (isLast) Lose(NET_ERR_GENERAL_LOSS);
}

void NetConnector::DoReceive() {
    // Frames that still wait to be sent must not wait for the server as well.
    const int ready = m_netSocket.PollRead(m_sendQueue.empty() ? m_netSystem.GetPollTimes().Recv : 0);
    if (ready == 0) return;
    if (ready < 0) {
        LogSocketError("Connector[{0:d}] roll read failed, error[{1:d}:{2:s}].");
        Lose(m_netSocket.GetErrorCode());
        return;
    }
    // A remainder away from the buffer's start, or too little room for a full read, calls for
    // compaction first. The bytes on the socket wait for a later update.
    if (m_dataHeader != 0 || MAX_RECV_BUFFER - m_leftBytes < MAX_RECV_LEN) {
        DoDefrag();
        return;
    }

    // Past the check above m_dataHeader is 0, so m_leftBytes is also the place where the stored
    // data ends.
    const int received = m_netSocket.Receive(m_recvBuffer.get(), m_leftBytes, MAX_RECV_LEN);
    // Zero bytes mean that the other side has closed its end.
    if (received == 0) {
        Lose(NET_ERR_GENERAL_LOSS);
        return;
    }
    if (received < 0) {
        if (m_netSocket.GetErrorCode() != NET_ERR_WOULD_BLOCK) Lose(m_netSocket.GetErrorCode());
        return;
    }
    m_leftBytes += received;

    int32_t length = 0;
    // The length counts the whole frame, its own four bytes included. From 30 bytes with frames of
    // 12 and 10, 8 bytes are left at offset 22; if the next length says 20, the loop stops and
    // keeps them until the rest arrives.
    while (m_leftBytes >= int(sizeof length)) {
        std::memcpy(&length, m_recvBuffer.get() + m_dataHeader, sizeof length);
        // Only a valid length may wait for more bytes. An invalid one goes on to TakeFrame, which
        // refuses it, and the connection is lost, as the start of the next frame can't be known.
        if (length >= 1 && length <= NetPacket::MAX_PACKET_LEN && length > m_leftBytes) break;
        if (!TakeFrame(length)) {
            Lose(NET_ERR_GENERAL_LOSS);
            return;
        }
        s_stat.RecvPackets++;
        m_leftBytes -= length;
        m_dataHeader += length;
    }
    // With nothing left over, the next read can follow at once instead of after a compaction.
    if (m_leftBytes == 0) m_dataHeader = 0;
    if (m_dataHeader + m_leftBytes > COMPACT_ABOVE) DoDefrag();
}

bool NetConnector::TakeFrame(int length) {
    if (length < 1 || length > NetPacket::MAX_PACKET_LEN) {
        s_logger.Error("Packet size {0}", length);
        return false;
    }
    return m_netSystem.PushRecvCache(m_connectorId, m_recvBuffer.get(), m_dataHeader, length);
}

void NetConnector::DoDefrag() {
    if (m_dataHeader == 0 || m_leftBytes > COMPACT_AT_MOST) return;
    // The old and new places may overlap, which memcpy doesn't allow.
    std::memmove(m_recvBuffer.get(), m_recvBuffer.get() + m_dataHeader, size_t(m_leftBytes));
    m_dataHeader = 0;
    s_stat.DefragBytes += m_leftBytes;
}

bool NetConnector::Push(const uint8_t* bytes, int offset, int size, bool encode) {
    NetPacketPtr packet = m_netSystem.AssignPacket();
    packet->Reset();
    packet->SetEncode(encode);
    // The inner Push moves the packet away only when it succeeds. After a refusal it is still held
    // here and can be recycled.
    if (packet->FillDataBuffer(bytes, offset, size) && Push(packet)) return true;
    m_netSystem.RecyclePacket(std::move(packet));
    return false;
}

bool NetConnector::Push(const Codec::RecordType& type, const void* message) {
    NetPacketPtr packet = m_netSystem.AssignPacket();
    packet->Reset();
    if (packet->Build(type, message) && Push(packet)) return true;
    m_netSystem.RecyclePacket(std::move(packet));
    return false;
}

bool NetConnector::Push(NetPacketPtr& packet) {
    if (m_state == CONNECT_STATE_CLOSED || IsDiscarded()) return false;
    // A queue this long means that sending can't keep up, and the connection is given up rather
    // than the one packet.
    if (GetSendQueueSize() > MAX_SEND_QUEUE) {
        s_logger.Error("Connector[{0:d}] send quene is exceeded.", m_connectorId);
        Lose(NET_ERR_GENERAL_LOSS);
        return false;
    }
    m_sendQueue.push_back(std::move(packet));
    return true;
}

bool NetConnector::DoDestroy() {
    // Taken before the state changes. It lets Destroy announce the closing once: a second call
    // finds the state closed and stays silent.
    const bool wasOpen =
        m_state != CONNECT_STATE_PENDING && m_state != CONNECT_STATE_CLOSED && !IsDiscarded();
    if (IsConnected()) {
        m_netSocket.Shutdown(SHUT_RDWR);
        s_logger.Log("Connector[{0:d}] is destroy.", m_connectorId);
    }
    m_netSocket.Close();
    m_state = CONNECT_STATE_CLOSED;
    return wasOpen;
}

void NetConnector::Destroy() {
    if (!DoDestroy()) return;
    PushEvent(NetEvent::Closed);
    s_logger.Warning("Connector[{0:d}] is closed.", m_connectorId);
}

void NetConnector::Shutdown() {
    Destroy();
    // Comes last, so packets still waiting are recycled unsent.
    EmptyQueue();
}

void NetConnector::Lose(int error, const std::string& detail) {
    // Unlike Destroy, this reports whatever the state was, and as Lost with an error code instead
    // of Closed.
    DoDestroy();
    ReportLost(error, detail);
}

void NetConnector::PushEvent(NetEvent event, int error, const std::string& text) {
    m_netSystem.PushSystemMsg(m_connectorId,
                              {NetSystemMessage::SYSTEM_MESSAGE_ID, event, m_connectorId, error, text});
}

void NetConnector::ReportLost(int error, const std::string& detail) {
    PushEvent(NetEvent::Lost, error, detail.empty() ? "" : detail + " ");
    s_logger.Warning("Connector[{0:d}] is lost by {1:d}, Address: {2}, Post: {3}.", m_connectorId, error,
                     m_serverIp, m_serverPort);
}

void NetConnector::Block() {
    LogSocketError("Connector[{0:d}] is blocked, error[{1:d}:{2:s}].");
    // The same teardown as in Lose, but listeners get Blocked, which tells a failed poll while
    // connecting from a lost connection.
    DoDestroy();
    PushEvent(NetEvent::Blocked, NET_ERR_GENERAL_LOSS);
    s_logger.Warning("Connector[{0:d}] is blocked, Address: {1}, Post: {2}.", m_connectorId, m_serverIp,
                     m_serverPort);
}

void NetConnector::OnConnected() {
    PushEvent(NetEvent::Connected);
    s_logger.Log("Connector[{0:d}] is connected.", m_connectorId);
}

void NetConnector::OnRecycle() {
    m_state = CONNECT_STATE_PENDING;
    // Frozen and pending, the connector does nothing until it is set up and started again.
    m_frozen = true;
    m_connectorId = m_listenerId = m_leftBytes = m_dataHeader = 0;
    EmptyQueue();
}

void NetConnector::Reconnect() {
    // The address found earlier is used again, so there is no second look-up of the name.
    const int family = m_serverIp.find(':') == std::string::npos ? AF_INET : AF_INET6;
    m_state = CONNECT_STATE_PENDING;
    m_netSocket.Close();
    if (MakeSocket(family)) Start();
}

void NetConnector::EmptyQueue() {
    for (NetPacketPtr& packet : m_sendQueue)
        m_netSystem.RecyclePacket(std::move(packet));
    // The loop leaves empty pointers behind, which must not stay in the queue.
    m_sendQueue.clear();
}

void NetConnector::LogSocketError(const char* pattern) {
    // Each pattern is filled in this order: connector, error code, description.
    s_logger.Error(pattern, m_connectorId, m_netSocket.GetErrorCode(), m_netSocket.GetErrorDesc());
}

std::string NetConnector::SocketErrorDetail() const {
    return std::to_string(m_netSocket.GetErrorCode()) + "|" + m_netSocket.GetErrorDesc();
}

NetClient::NetClient(NetSystem& netSystem, const std::string& ip, int port) : NetConnector(netSystem) {
    SetAddress(ip, port);
}

bool NetClient::Connect() {
    // Done before the lock is taken, since looking up a name can block for a while and would hold
    // up the others.
    if (!Create(CONNECTOR_TYPE_ACCEPT, m_serverAddress, m_serverPort)) return false;

    // One hold of the lock: the driver must not meet the client half entered.
    const std::lock_guard lock(m_netSystem.GetConnectorLock());
    // The client must already be owned by a shared_ptr, or shared_from_this throws.
    m_netSystem.AcceptConnector(shared_from_this());
    Start();
    return true;
}

}  // namespace VelmorGames::Network
