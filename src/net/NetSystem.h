#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "codec/ProtoProvider.h"
#include "net/HostResolver.h"
#include "net/NetConnector.h"
#include "net/NetDispatcher.h"
#include "net/NetLock.h"
#include "net/NetPacket.h"
#include "net/NetThread.h"
#include "net/NetTimer.h"

namespace VelmorGames::Network {

// Errors of the transport itself, beside those of sockets.
enum NetSystemError : int {
    NET_ERR_GENERAL_LOSS = -1,
    NET_ERR_GAME_SERVER_DELIVERY = 17,
    NET_ERR_GET_HOST_TIMEOUT = 18,
    NET_ERR_GET_HOST_EXCEPTION = 19,
    NET_ERR_CONNECT_EXCEPTION = 20,
    NET_ERR_CONNECT_POLL_TIMEOUT = 21,
};

enum class NetEvent : int { Blocked = 0, Connected = 1, Lost = 2, Closed = 3 };

// A connection event. It travels in the receive cache as a frame of its own, in order with the data:
// [24 + n][90000][event][connector id][error][n], and when n > 0 one length byte and n - 1 bytes of text.
struct NetSystemMessage {
    static constexpr int SYSTEM_MESSAGE_ID = 90000;

    int32_t MessageId = SYSTEM_MESSAGE_ID;
    NetEvent EventType = NetEvent::Blocked;
    int32_t Param1 = 0;  // connector id
    int32_t Param2 = 0;  // error number
    std::string Param3;  // what happened in detail; only losses have one

    // Nothing unless the packet is a whole event frame.
    static std::optional<NetSystemMessage> Read(const NetPacket& packet);
    void Write(NetPacket& packet) const;
};

// A connection has been made. Nothing publishes it: the frame above tells so in order with the data.
struct NetConnectedEvent {
    int32_t ConnectorId = 0;
};

// The transport: connectors, the driver thread that does all socket work, and the two caches through which
// the main thread hands frames over and takes frames in.
//
// Order of use: Init, CreateDriverThread, StartDriverThread; handlers and connectors; OnUpdate once a frame;
// at the end StopDriverThread, DestroyDriverThread, Shutdown.
//
// What opens links and sends on them is virtual, so that tests can put a scripted network in its place.
class NetSystem {
public:
    static constexpr int INVALID_CONNECTOR_ID = 0;
    static constexpr int MAX_CONNECTOR_NUM = 512;
    static constexpr int MAX_ACCEPT_NUM = 64;
    static constexpr int MAX_SEND_CACHE = 8192;
    static constexpr int MAX_RECV_CACHE = 8192;
    static constexpr size_t MAX_RECV_BYTES = 32 << 20;

    // The game's one transport, made on first use. Tests make their own.
    static NetSystem& GetSingleton();
    explicit NetSystem(const INetClock* clock = SteadyNetClock::Get());
    virtual ~NetSystem();

    bool Init();
    void Shutdown();
    // For what the whole process needs once; sockets need nothing here.
    static bool GlobalInit() { return true; }
    static void GlobalShutdown() {}

    virtual bool CreateDriverThread();
    bool StartDriverThread();
    // The thread idles until it is started again; nothing is sent or received meanwhile.
    bool StopDriverThread();
    void DestroyDriverThread();

    // Resolves the name on the calling thread, for at most three seconds. 0 when no connector was made.
    virtual int CreateConnector(const std::string& address, int port);
    virtual bool StartConnector(int id);
    virtual void DestroyConnector(int id);
    // Null for an unknown id. What the connector does under the lock stays under the lock.
    std::shared_ptr<NetConnector> GetConnector(int id);
    bool IsValidConnector(int id);

    // Enters a connector made elsewhere; it is never reused for another link.
    void AcceptConnector(const std::shared_ptr<NetConnector>& connector);
    // Adopts one accepted socket, or everything that waits at a listening one.
    bool AcceptConnector(int listenerId, int descriptor);
    bool AcceptConnector(int listenerId, NetSocket& listener);
    void OnAccepted(int /*listenerId*/, int /*connectorId*/) {}
    int AssignConnectorId() { return ++m_connectorAdd; }

    // Any thread. Encodes the message at once; the driver thread sends it. False when the cache is full or
    // the message can't be encoded. With `sendThenBreak` the connection ends once the message is out.
    template <Codec::IsRecord T>
    bool PushSendCache(int connectorId, const T& message, bool encode = true, bool sendThenBreak = false) {
        return PushSendCache(connectorId, T::RECORD_TYPE,
                             static_cast<const typename T::SchemaRecord*>(&message), encode, sendThenBreak);
    }
    virtual bool PushSendCache(int connectorId, const Codec::RecordType& type, const void* message,
                               bool encode = true, bool sendThenBreak = false);
    // The same for a ready-made frame.
    virtual bool PushSendCacheRaw(int connectorId, const uint8_t* bytes, int size);

    // Any thread. Straight into the connector's own queue, ahead of what waits in the send cache.
    // False when there is no such connector or it refuses.
    template <Codec::IsRecord T>
    bool PushSendQueue(int connectorId, const T& message) {
        return PushSendQueue(connectorId, T::RECORD_TYPE,
                             static_cast<const typename T::SchemaRecord*>(&message));
    }
    template <Codec::IsRecord T>
    bool PushSendQueueRaw(int connectorId, const T& message) {
        return PushSendQueue(connectorId, T::RECORD_TYPE,
                             static_cast<const typename T::SchemaRecord*>(&message));
    }
    virtual bool PushSendQueue(int connectorId, const Codec::RecordType& type, const void* message);

    // For connectors: one received frame on its way to the main thread. False when it can't be taken, since it
    // is none or the main thread is too far behind.
    bool PushRecvCache(int connectorId, const uint8_t* bytes, int offset, int size) {
        return Receive(connectorId, bytes, offset, size, m_driverTime);
    }
    // For whoever is no connector: without a time stamp.
    bool PushRecvCache(int connectorId, const uint8_t* bytes, int size) {
        return Receive(connectorId, bytes, 0, size, 0);
    }
    void PushRecvCache(int connectorId, NetPacketPtr packet);
    void PushSystemMsg(int connectorId, const NetSystemMessage& message);
    // Exchanges the filled cache for an empty list.
    void SwapRecvCache(NetPacketList& emptyList);

    NetPacketPtr AssignPacket();
    void RecyclePacket(NetPacketPtr packet);
    void RecyclePacketList(NetPacketList& list);

    bool RegisterHandler(int id, INetHandler* handler) {
        return m_netDispatcher.RegisterHandler(id, handler);
    }
    bool UnregisterHandler(int id, INetHandler* handler = nullptr) {
        return m_netDispatcher.UnregisterHandler(id, handler);
    }
    INetHandler* GetHandler(int id) const { return m_netDispatcher.GetHandler(id); }

    // Main thread, once a frame: delivers everything received since the last call.
    void OnUpdate(int time, int delta);

    // One drive of all connectors. The driver thread calls it every 10 ms; without that thread, so may
    // others.
    void DrivingConnector(int time, int delta);

    // How names are looked up, and for how long at most; set it before the first connector.
    void SetHostLookup(HostLookup lookUp, int timeoutMs = NetConnector::GET_HOST_TIMEOUT_MS) {
        m_hostLookup = std::move(lookUp);
        m_hostTimeoutMs = timeoutMs;
    }
    // Waits for the answer on the calling thread.
    HostAddress ResolveHost(const std::string& host) const {
        return Network::ResolveHost(host, m_hostTimeoutMs, m_hostLookup);
    }
    NetLock& GetConnectorLock() { return m_connectorLock; }

    // How long one poll of a socket may hold the driver thread, in microseconds.
    struct PollTimes {
        int Connect = NetConnector::POLL_CONNECT_TIMEOUT;
        int Recv = NetConnector::POLL_RECV_TIMEOUT;
        int Send = NetConnector::POLL_SEND_TIMEOUT;
    };
    void SetPollTimes(const PollTimes& times) { m_pollTimes = times; }
    const PollTimes& GetPollTimes() const { return m_pollTimes; }
    void DoReport();

    // The message ids by which frames are encoded and decoded; the whole catalogue unless another is set.
    static const IProtoProvider& GetProvider();
    static void SetProvider(const IProtoProvider* provider);

private:
    class DriverTask;

    template <class Fill>
    bool PushSend(int connectorId, const Fill& fill);
    bool Receive(int connectorId, const uint8_t* bytes, int offset, int size, int timestamp);
    std::shared_ptr<NetConnector> TakeIdleConnector();
    void Remove(int id);
    void ClearAllConnector();
    void ClearAllPacket();

    // Lock order: the connector lock, the receive-cache lock, the pool lock; and the send-cache lock before
    // the pool lock. The send-cache lock and the connector lock are never held together.
    NetLock m_connectorLock;  // the map, the idle connectors, state and send queue of every connector
    std::mutex m_sendCacheLock;
    std::mutex m_recvCacheLock;
    std::mutex m_packetIdleLock;

    const INetClock* m_clock;
    HostLookup m_hostLookup = LookUpHost;
    int m_hostTimeoutMs = NetConnector::GET_HOST_TIMEOUT_MS;
    PollTimes m_pollTimes;
    std::atomic<int> m_connectorAdd = 0;
    std::map<int, std::shared_ptr<NetConnector>> m_connectorMap;
    std::vector<std::shared_ptr<NetConnector>> m_connectorIdle;
    std::atomic<int> m_packetCount = 0;
    NetPacketList m_sendList;  // the batch that the driver thread is handing out
    NetPacketList m_sendCache;
    NetPacketList m_recvCache;
    size_t m_recvBytes = 0;  // in that cache
    NetPacketList m_packetIdle;
    NetDispatcher m_netDispatcher;
    std::unique_ptr<DriverTask> m_driverTask;
    std::unique_ptr<NetThread> m_driverThread;
    int m_driverTime = 0;
};

}  // namespace VelmorGames::Network
