#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>

#include "net/NetPacket.h"
#include "net/NetSocket.h"

namespace VelmorGames::Network {

class NetSystem;
enum class NetEvent : int;

enum CONNECT_STATE : int {
    CONNECT_STATE_PENDING = 0,
    CONNECT_STATE_CONNECT = 1,
    CONNECT_STATE_CONNECTING = 2,
    CONNECT_STATE_ESTABLISHED = 3,
    CONNECT_STATE_CLOSED = 4,
    CONNECT_STATE_DISCARDED = 5,
};

enum CONNECTOR_TYPE : int {
    CONNECTOR_TYPE_UNKNWON = 0,
    CONNECTOR_TYPE_CONNECT = 1,
    CONNECTOR_TYPE_ACCEPT = 2,
};

// One non-blocking TCP connection: connects, sends the frames queued for it, cuts what arrives into frames.
// What happens to it is told only by connection events in the receive cache, one for each loss.
//
// Made by NetSystem::CreateConnector or by a NetClient. Unless a line says otherwise, its operations run on
// the driver thread or on a thread that holds the connector lock of its NetSystem.
class NetConnector : public std::enable_shared_from_this<NetConnector> {
public:
    static constexpr int POLL_CONNECT_TIMEOUT = 100000;  // microseconds, like the next two
    static constexpr int POLL_RECV_TIMEOUT = 10000;
    static constexpr int POLL_SEND_TIMEOUT = 10000;
    static constexpr int CLIENT_CONNECTING_RETRY = 256;
    static constexpr int MAX_SEND_QUEUE = 64;
    static constexpr int MAX_RECV_LEN = 262144;
    static constexpr int MAX_RECV_BUFFER = 4194304;
    static constexpr int GET_HOST_TIMEOUT_MS = 3000;

    explicit NetConnector(NetSystem& netSystem);
    virtual ~NetConnector() = default;
    NetConnector(const NetConnector&) = delete;
    NetConnector& operator=(const NetConnector&) = delete;

    // Back to the state it was made in; socket, queue and buffer stay.
    void Reset();
    void SetAddress(const std::string& ip, int port);

    // Resolves the address on the calling thread, and makes the socket. Needs no lock while the connector is in
    // no map yet.
    bool Create(CONNECTOR_TYPE type, const std::string& address, int port);
    bool Create(CONNECTOR_TYPE type);
    // Takes over an accepted socket, which counts as connected.
    bool Attach(int descriptor);
    void Start();
    // One step: connect, send at most one frame, read at most once.
    void OnUpdate(int time, int delta);

    // False when the frame is refused. A full queue ends the connection.
    template <Codec::IsRecord T>
    bool Push(const T& message) {
        return Push(T::RECORD_TYPE, static_cast<const typename T::SchemaRecord*>(&message));
    }
    bool Push(const Codec::RecordType& type, const void* message);
    bool Push(const uint8_t* bytes, int offset, int size, bool encode = true);
    bool PushRaw(const uint8_t* bytes, int offset, int size) { return Push(bytes, offset, size, false); }
    // Takes the packet only when it is accepted.
    bool Push(NetPacketPtr& packet);

    // Both close and report Closed when it was open; Shutdown also empties the queue.
    void Destroy();
    void Shutdown();
    // Closes without a word, reports the loss.
    void Lose(int error, const std::string& detail = "");
    void OnRecycle();
    void Reconnect();

    bool IsStarted() const { return !m_frozen && m_state != CONNECT_STATE_PENDING; }
    bool IsConnected() const { return m_state == CONNECT_STATE_ESTABLISHED; }  // any thread
    bool IsDiscarded() const { return m_state == CONNECT_STATE_DISCARDED; }
    int GetSendQueueSize() const { return int(m_sendQueue.size()); }
    int GetConnectorId() const { return m_connectorId; }
    void SetConnectorId(int id) { m_connectorId = id; }
    int GetListenerId() const { return m_listenerId; }
    void SetListenerId(int id) { m_listenerId = id; }
    CONNECTOR_TYPE GetConnectorType() const { return m_type; }
    void SetConnectorType(CONNECTOR_TYPE type) { m_type = type; }

    // Totals of all connectors since the last ResetStat.
    struct Stat {
        std::atomic<int> CreateCount, ActiveCount, SendBytes, SendPackets, RecvPackets, DefragBytes;
    };
    static const Stat& GetStat();
    static void ResetStat();

protected:
    virtual void OnConnected();

    NetSystem& m_netSystem;
    std::string m_serverAddress;
    int m_serverPort = 0;

private:
    bool MakeSocket(int family);
    void DoConnect();
    void DoConnecting();
    void DoSend();
    void DoReceive();
    void DoDefrag();
    // Whether a frame of this length may go on; the connection is lost when not.
    bool TakeFrame(int length);
    void Establish();
    // After a writable connect poll: connected, or refused after all.
    void FinishConnect();
    void Block();
    void PushEvent(NetEvent event, int error = 0, const std::string& text = "");
    void ReportLost(int error, const std::string& detail);
    bool DoDestroy();
    void LogSocketError(const char* pattern);
    std::string SocketErrorDetail() const;
    void EmptyQueue();

    NetSocket m_netSocket;
    CONNECTOR_TYPE m_type = CONNECTOR_TYPE_UNKNWON;
    int m_connectorId = 0;
    int m_listenerId = 0;
    std::string m_serverIp;  // the numeric address connected to
    std::atomic<int> m_state = CONNECT_STATE_PENDING;
    bool m_frozen = true;
    int m_attemptCount = 0;
    std::deque<NetPacketPtr> m_sendQueue;  // the first one may be partly sent
    bool m_takesMore = false;              // the socket took the last frame whole: no need to ask it first

    // Received bytes not handed over yet: m_leftBytes of them from m_dataHeader on.
    std::unique_ptr<uint8_t[]> m_recvBuffer;
    int m_leftBytes = 0;
    int m_dataHeader = 0;
};

// A connector for one address, connected by one call. Make it with std::make_shared; it is never reused.
class NetClient : public NetConnector {
public:
    NetClient(NetSystem& netSystem, const std::string& ip, int port);

    // Any thread. Resolves the address, enters the connector into the system and starts it.
    bool Connect();
    void Disconnect() {}
};

}  // namespace VelmorGames::Network
