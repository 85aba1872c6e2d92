/*
 * Passes frames between the main thread and the sockets through two caches, with a pool of packets
 * behind both. Going out, PushSend fills m_sendCache, and DrivingConnector swaps it into
 * m_sendList and offers each packet to its connector. Coming in, Receive and PushSystemMsg fill
 * m_recvCache until SwapRecvCache exchanges it; OnUpdate starts the delivery. Connectors live in
 * m_connectorMap, are driven there once started, and after Remove some wait in m_connectorIdle for
 * a new link. The driver thread must be gone before Shutdown clears these containers.
 */
#include "net/NetSystem.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <exception>
#include <mutex>

#include "base/Utf8.h"
#include "net/NetStream.h"
#include "net/NetUtility.h"

namespace VelmorGames::Network {

namespace {
constexpr NetLogger s_logger("NetSystem");

std::atomic<const IProtoProvider*> s_provider = nullptr;

constexpr int MAX_IDLE_BUFFER = 65536;  // idle packets keep what they have grown to

constexpr int EVENT_HEADER_LEN = 24;
constexpr int EVENT_FRAME_LEN = 128;
// 128 - 24 - 1 = 103 bytes, the one being the length byte before the text.
constexpr size_t EVENT_TEXT_LEN = EVENT_FRAME_LEN - EVENT_HEADER_LEN - 1;

// At most `limit` bytes, without the half of a character at the end.
std::string_view CutText(std::string_view text, size_t limit) {
    // Past this test `limit` lies inside the text. A limit in the middle of a three-byte character
    // moves back by one or two, to its first byte.
    if (text.size() <= limit) return text;
    while (limit > 0 && base::IsInsideCharacter(text, limit))
        limit--;
    return text.substr(0, limit);
}
}  // namespace

void NetSystemMessage::Write(NetPacket& packet) const {
    // n counts the length byte and one text byte less than there are: the text is written with a blank
    // behind it, which stays outside the frame. A cut text fills the frame up to its end.
    const bool isCut = Param3.size() > EVENT_TEXT_LEN;
    const std::string_view text = CutText(Param3, EVENT_TEXT_LEN);
    const int n = int(isCut ? EVENT_TEXT_LEN + 1 : text.size());

    // Zeroed, so when CutText gives up part of a character the rest of a full frame is zeros,
    // which Read strips off.
    std::array<uint8_t, EVENT_FRAME_LEN + 1> frame{};
    NetStream stream;
    stream.Attach(frame, int(frame.size()));
    stream.BeginWrite(0);
    // Read picks these words by position, so their order is fixed. A cut text has n = 104, and the
    // first word is then 128.
    for (const int32_t word : {EVENT_HEADER_LEN + n, MessageId, int32_t(EventType), Param1, Param2, n}) {
        stream.PushInt32(word);
    }
    if (n > 0) {
        stream.PushInt8(uint8_t(isCut ? EVENT_TEXT_LEN : text.size()));
        stream.PushBlock({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, int(text.size()));
    }
    packet.Build(frame.data(), EVENT_HEADER_LEN + n);
}

std::optional<NetSystemMessage> NetSystemMessage::Read(const NetPacket& packet) {
    std::array<int32_t, 6> words;
    if (packet.GetLogicMsgId() != SYSTEM_MESSAGE_ID || packet.GetDataSize() < EVENT_HEADER_LEN) return {};
    // Copied out, since the buffer need not be aligned for int32_t.
    std::memcpy(words.data(), packet.GetDataBuffer(), EVENT_HEADER_LEN);

    NetSystemMessage message;
    message.EventType = NetEvent(words[2]);
    message.Param1 = words[3];
    message.Param2 = words[4];
    const int n = words[5];
    // n comes from the frame, so it is held against the bytes really there: a packet of 30 bytes
    // allows at most 6.
    if (n < 0 || n > packet.GetDataSize() - EVENT_HEADER_LEN) return {};
    if (n > 1) {
        const char* text = reinterpret_cast<const char*>(packet.GetDataBuffer()) + EVENT_HEADER_LEN + 1;
        message.Param3.assign(text, size_t(n) - 1);
        // For a text of nothing but zeros the search gives npos, and npos + 1 is 0, so everything
        // is erased.
        message.Param3.erase(message.Param3.find_last_not_of('\0') + 1);
    }
    return message;
}

// Drives the connectors every 10 ms.
class NetSystem::DriverTask : public NetTask {
public:
    explicit DriverTask(NetSystem& netSystem) : m_netSystem(netSystem), m_netTimer(netSystem.m_clock) {
        m_netTimer.Start();
    }

    void DoTask() override {
        m_threadCount++;
        const int64_t now = m_netTimer.GetElapsedTime();
        int64_t delta = now - m_lastUpdate;
        // The clock went back. Counting it as one interval drives at once and sets m_lastUpdate to
        // the new time; otherwise nothing would move until the old time came again.
        if (delta < 0) delta = DRIVER_INTERVAL;
        if (delta < DRIVER_INTERVAL) {
            NetThread::Sleep(1);
            return;
        }
        m_lastUpdate = now;
        m_netSystem.DrivingConnector(int(now), int(delta));

        m_frameCount++;
        // A start later than now also means a clock set back; the window then counts as full, so
        // that counting begins anew.
        const int64_t window = now >= m_fpsStart ? now - m_fpsStart : FPS_INTERVAL;
        if (window >= FPS_INTERVAL) {
            // 95 drives in 1005 ms give 94 per second.
            DriverFPS = int(float(m_frameCount) * 1000 / float(window));
            ThreadFPS = int(float(m_threadCount) * 1000 / float(window));
            m_frameCount = m_threadCount = 0;
            m_fpsStart = now;
        }
        NetThread::Sleep(0);
    }

    std::atomic<int> DriverFPS = 0;  // drives per second
    std::atomic<int> ThreadFPS = 0;  // calls of the task per second

private:
    static constexpr int DRIVER_INTERVAL = 10;  // ms
    static constexpr int FPS_INTERVAL = 1000;   // ms

    NetSystem& m_netSystem;
    NetTimer m_netTimer;
    int64_t m_lastUpdate = 0;
    int64_t m_fpsStart = 0;
    int m_frameCount = 0;
    int m_threadCount = 0;
};

NetSystem& NetSystem::GetSingleton() {
    static NetSystem s_instance;
    return s_instance;
}

const IProtoProvider& NetSystem::GetProvider() {
    static const LibClientProtoProvider s_catalogue;
    // Loaded once, so a SetProvider in between can't turn the tested pointer into null.
    const IProtoProvider* provider = s_provider;
    return provider ? *provider : s_catalogue;
}

// Holds for every NetSystem in the process. Null brings the catalogue back; the provider isn't
// owned and has to outlive its use.
void NetSystem::SetProvider(const IProtoProvider* provider) {
    s_provider = provider;
}

NetSystem::NetSystem(const INetClock* clock) : m_clock(clock) {}

NetSystem::~NetSystem() {
    Shutdown();
}

bool NetSystem::Init() {
    NetUtility::Init();
    return true;
}

void NetSystem::Shutdown() {
    // First the thread, so nothing drives connectors while they go; packets after connectors, so
    // what those push or recycle while shutting down is cleared too.
    DestroyDriverThread();
    ClearAllConnector();
    ClearAllPacket();
    m_netDispatcher.ForgetHandlers();
    NetUtility::Shutdown();
}

bool NetSystem::CreateDriverThread() {
    NetUtility::Assert(!m_driverThread, "Invalid DriverThread Object");
    DestroyDriverThread();
    m_driverTask = std::make_unique<DriverTask>(*this);
    m_driverThread = std::make_unique<NetThread>();
    m_driverThread->BindTask(m_driverTask.get());
    return m_driverThread->Create();
}

bool NetSystem::StartDriverThread() {
    return m_driverThread && m_driverThread->Start();
}

bool NetSystem::StopDriverThread() {
    return m_driverThread && m_driverThread->Stop();
}

void NetSystem::DestroyDriverThread() {
    if (!m_driverThread) return;
    // The thread ends before its task is unbound and freed, since DoTask could still be running on
    // it.
    m_driverThread->Destroy();
    m_driverThread->UnbindTask(m_driverTask.get());
    m_driverThread = nullptr;
    m_driverTask = nullptr;
}

int NetSystem::CreateConnector(const std::string& address, int port) {
    const auto logStep = [&](int step) {
        s_logger.Log("Create connector[{0}:{1}], {2}", address, port, step);
    };
    logStep(1);
    std::shared_ptr<NetConnector> connector;
    int id;
    {
        const std::lock_guard lock(m_connectorLock);
        logStep(2);
        if (m_connectorMap.size() > MAX_CONNECTOR_NUM) return INVALID_CONNECTOR_ID;
        connector = TakeIdleConnector();
        id = AssignConnectorId();
        // The id is used up even when Create fails below; the connector is then dropped, not put
        // back among the idle.
        connector->SetConnectorId(id);
    }
    logStep(3);
    // Without the lock: looking up a name may take seconds, and the others have to go on.
    if (!connector->Create(CONNECTOR_TYPE_CONNECT, address, port)) return INVALID_CONNECTOR_ID;
    logStep(4);
    {
        const std::lock_guard lock(m_connectorLock);
        // Entered only now, so neither the driver nor GetConnector sees it half made. It still
        // isn't driven until StartConnector.
        m_connectorMap.emplace(id, std::move(connector));
    }
    logStep(5);
    return id;
}

bool NetSystem::StartConnector(int id) {
    const std::lock_guard lock(m_connectorLock);
    const auto found = m_connectorMap.find(id);
    if (found == m_connectorMap.end()) return false;
    found->second->Start();
    return true;
}

void NetSystem::DestroyConnector(int id) {
    const std::lock_guard lock(m_connectorLock);
    const auto found = m_connectorMap.find(id);
    if (found == m_connectorMap.end()) return;
    found->second->Destroy();
    Remove(id);
}

// The caller holds the connector lock and knows the id is in the map; the lookup isn't tested.
void NetSystem::Remove(int id) {
    s_logger.Log("Remove session[{0}]", id);
    const auto found = m_connectorMap.find(id);
    std::shared_ptr<NetConnector> connector = std::move(found->second);
    m_connectorMap.erase(found);

    // The frames still queued were meant for the old server, so they go in every case.
    connector->OnRecycle();
    const bool isPlain = connector->GetConnectorType() == CONNECTOR_TYPE_CONNECT;
    // A count above 1 means someone still holds a pointer from GetConnector; reusing the object
    // would switch that holder to a different link.
    if (isPlain && connector.use_count() == 1) m_connectorIdle.push_back(std::move(connector));
}

std::shared_ptr<NetConnector> NetSystem::TakeIdleConnector() {
    if (m_connectorIdle.empty()) return std::make_shared<NetConnector>(*this);
    std::shared_ptr<NetConnector> connector = std::move(m_connectorIdle.back());
    m_connectorIdle.pop_back();
    connector->Reset();
    return connector;
}

// The shared pointer keeps the connector alive for the caller even if it is removed meanwhile.
std::shared_ptr<NetConnector> NetSystem::GetConnector(int id) {
    const std::lock_guard lock(m_connectorLock);
    const auto found = m_connectorMap.find(id);
    return found == m_connectorMap.end() ? nullptr : found->second;
}

bool NetSystem::IsValidConnector(int id) {
    const std::shared_ptr<NetConnector> connector = GetConnector(id);
    return connector && connector->IsConnected();
}

void NetSystem::AcceptConnector(const std::shared_ptr<NetConnector>& connector) {
    const std::lock_guard lock(m_connectorLock);
    connector->SetConnectorId(AssignConnectorId());
    // This type keeps Remove from putting it among the idle ones.
    connector->SetConnectorType(CONNECTOR_TYPE_ACCEPT);
    m_connectorMap.emplace(connector->GetConnectorId(), connector);
}

bool NetSystem::AcceptConnector(int listenerId, int descriptor) {
    const std::lock_guard lock(m_connectorLock);
    if (m_connectorMap.size() > MAX_CONNECTOR_NUM) return false;

    std::shared_ptr<NetConnector> connector = TakeIdleConnector();
    // Takes the connector lock a second time on this thread, so NetLock has to allow that.
    AcceptConnector(connector);
    connector->SetListenerId(listenerId);
    if (!connector->Attach(descriptor)) {
        Remove(connector->GetConnectorId());
        return false;
    }
    connector->Start();
    return true;
}

bool NetSystem::AcceptConnector(int listenerId, NetSocket& listener) {
    const std::lock_guard lock(m_connectorLock);
    for (int taken = 0; taken <= MAX_ACCEPT_NUM && m_connectorMap.size() <= MAX_CONNECTOR_NUM; taken++) {
        const int descriptor = listener.Accept();
        // Would-block means that nobody is waiting any more, which is the normal end; other errors
        // are failures.
        if (descriptor < 0) return listener.GetErrorCode() == NET_ERR_WOULD_BLOCK;
        AcceptConnector(listenerId, descriptor);
    }
    return true;
}

template <class Fill>
bool NetSystem::PushSend(int connectorId, const Fill& fill) {
    // Held while `fill` encodes, so the packets stand in the order in which callers got the lock.
    const std::lock_guard lock(m_sendCacheLock);
    if (m_sendCache.size() > MAX_SEND_CACHE) {
        NetUtility::OutputError("Global Send Cache is exceeded.");
        return false;
    }
    NetPacketPtr packet = AssignPacket();
    packet->Reset();
    if (!fill(*packet)) {
        NetUtility::OutputError("Build send cache packet failed.");
        RecyclePacket(std::move(packet));
        return false;
    }
    // Whether the connector exists is found out in DrivingConnector, so true means queued, not
    // sent.
    packet->SetConnectorId(connectorId);
    m_sendCache.push_back(std::move(packet));
    return true;
}

bool NetSystem::PushSendCache(int connectorId, const Codec::RecordType& type, const void* message,
                              bool encode, bool sendThenBreak) {
    return PushSend(connectorId, [&](NetPacket& packet) {
        packet.SetEncode(encode);
        packet.SetSendThenBreak(sendThenBreak);
        return packet.Build(type, message);
    });
}

bool NetSystem::PushSendQueue(int connectorId, const Codec::RecordType& type, const void* message) {
    const std::lock_guard lock(m_connectorLock);
    const auto found = m_connectorMap.find(connectorId);
    return found != m_connectorMap.end() && found->second->Push(type, message);
}

bool NetSystem::PushSendCacheRaw(int connectorId, const uint8_t* bytes, int size) {
    if (!bytes || size < 1 || size > NetPacket::MAX_PACKET_LEN) return false;
    return PushSend(connectorId, [&](NetPacket& packet) {
        packet.SetEncode(false);
        return packet.FillDataBuffer(bytes, size);
    });
}

bool NetSystem::Receive(int connectorId, const uint8_t* bytes, int offset, int size, int timestamp) {
    if (!bytes || size < 1 || size > NetPacket::MAX_PACKET_LEN) {
        s_logger.Error("Packet size {0}", size);
        return false;
    }
    const std::lock_guard lock(m_recvCacheLock);
    // With 33,554,000 bytes waiting a frame of 500 is refused, since 32 << 20 is 33,554,432.
    if (m_recvCache.size() > MAX_RECV_CACHE || m_recvBytes + size_t(size) > MAX_RECV_BYTES) {
        s_logger.Error("Global recv cache is exceeded.");
        return false;
    }
    NetPacketPtr packet = AssignPacket();
    if (!packet->FillDataBuffer(bytes, offset, size)) {
        RecyclePacket(std::move(packet));
        s_logger.Error("Fill recv cache pack failed.");
        return false;
    }
    if (packet->GetLogicMsgId() == NetSystemMessage::SYSTEM_MESSAGE_ID) {
        // Only the transport itself tells what happens to a connection.
        s_logger.Warning("Connector[{0:d}] received a connection event, dropped.", connectorId);
        RecyclePacket(std::move(packet));
        // True, as the bytes were dealt with; false would tell the caller that its frame couldn't
        // be taken.
        return true;
    }
    packet->SetConnectorId(connectorId);
    packet->SetTimestamp(timestamp);
    m_recvCache.push_back(std::move(packet));
    m_recvBytes += size_t(size);
    return true;
}

// Neither limit applies here and the bytes aren't counted, so an event gets in even when Receive
// refuses data.
void NetSystem::PushRecvCache(int connectorId, NetPacketPtr packet) {
    packet->SetConnectorId(connectorId);
    const std::lock_guard lock(m_recvCacheLock);
    m_recvCache.push_back(std::move(packet));
}

void NetSystem::PushSystemMsg(int connectorId, const NetSystemMessage& message) {
    NetPacketPtr packet = AssignPacket();
    message.Write(*packet);
    PushRecvCache(connectorId, std::move(packet));
}

// The list has to be empty, or its packets would be delivered from the cache.
void NetSystem::SwapRecvCache(NetPacketList& emptyList) {
    const std::lock_guard lock(m_recvCacheLock);
    m_recvCache.swap(emptyList);
    m_recvBytes = 0;
}

NetPacketPtr NetSystem::AssignPacket() {
    NetPacketPtr packet;
    {
        const std::lock_guard lock(m_packetIdleLock);
        if (!m_packetIdle.empty()) {
            packet = std::move(m_packetIdle.back());
            m_packetIdle.pop_back();
        }
    }
    if (!packet) packet = std::make_unique<NetPacket>();
    packet->SetUniqueId(++m_packetCount);
    return packet;
}

void NetSystem::RecyclePacket(NetPacketPtr packet) {
    // Above the limit the packet is freed on return instead of pooled.
    if (packet->GetBufferSize() > MAX_IDLE_BUFFER) return;
    const std::lock_guard lock(m_packetIdleLock);
    m_packetIdle.push_back(std::move(packet));
}

void NetSystem::RecyclePacketList(NetPacketList& list) {
    // Oversized packets are freed before the lock is taken. The test looks into each entry, so the
    // list may hold no null.
    std::erase_if(list, [](const NetPacketPtr& packet) { return packet->GetBufferSize() > MAX_IDLE_BUFFER; });
    const std::lock_guard lock(m_packetIdleLock);
    std::move(list.begin(), list.end(), std::back_inserter(m_packetIdle));
    list.clear();
}

void NetSystem::OnUpdate(int /*time*/, int /*delta*/) {
    m_netDispatcher.DoDispatch(*this);
}

void NetSystem::DrivingConnector(int time, int delta) {
    m_driverTime = time;
    {
        const std::lock_guard lock(m_sendCacheLock);
        // m_sendList was emptied at the end of the last drive, so senders get an empty cache, and
        // the lock is held just for the swap.
        m_sendList.swap(m_sendCache);
    }

    const std::lock_guard lock(m_connectorLock);
    for (NetPacketPtr& packet : m_sendList) {
        const auto found = m_connectorMap.find(packet->GetConnectorId());
        // Push gets the pointer by reference; on a refusal it has to leave the packet there, since
        // RecyclePacket looks into it.
        if (found == m_connectorMap.end() || !found->second->Push(packet)) RecyclePacket(std::move(packet));
    }
    m_sendList.clear();

    std::vector<int> discarded;
    for (const auto& [id, connector] : m_connectorMap) {
        if (!connector->IsStarted()) continue;
        // Ids are only noted here: erasing the current entry would break the loop's iterator.
        if (connector->IsDiscarded()) {
            discarded.push_back(id);
            continue;
        }
        try {
            connector->OnUpdate(time, delta);
        } catch (const std::exception& failure) {
            s_logger.Error("Connector[{0:d}] failed: {1}", id, failure.what());
            connector->Lose(NET_ERR_GENERAL_LOSS);
        }
    }
    for (const int id : discarded)
        Remove(id);
}

void NetSystem::ClearAllConnector() {
    const std::lock_guard lock(m_connectorLock);
    for (const auto& [id, connector] : m_connectorMap)
        connector->Shutdown();
    m_connectorMap.clear();
    m_connectorIdle.clear();
}

// Takes the locks one after the other. m_sendList is normally used without one, so no drive may be
// running.
void NetSystem::ClearAllPacket() {
    {
        const std::lock_guard lock(m_packetIdleLock);
        m_packetIdle.clear();
    }
    {
        const std::lock_guard lock(m_sendCacheLock);
        m_sendCache.clear();
        m_sendList.clear();
    }
    const std::lock_guard lock(m_recvCacheLock);
    m_recvCache.clear();
    m_recvBytes = 0;
}

void NetSystem::DoReport() {
    size_t idle;
    {
        const std::lock_guard lock(m_packetIdleLock);
        // Only the number is taken under the lock; logging goes on without it.
        idle = m_packetIdle.size();
    }
    s_logger.Log("Net Packet:Total[{0}] Idle[{1}]\r\n", NetPacket::GetPackCount(), idle);
    if (m_driverTask) {
        s_logger.Log("Net FPS:Thread[{0}] Driver[{1}]\r\n", int(m_driverTask->ThreadFPS),
                     int(m_driverTask->DriverFPS));
    } else {
        s_logger.Error(
            "NetSystem::_DoReport : m_DriverTask is NULL! Call NetSystem::CreateDriverThread first.");
    }
}

}  // namespace VelmorGames::Network
