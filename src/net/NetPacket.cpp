/*
 * Fills, grows and reads a reusable frame buffer, and turns messages into frames and back through
 * ProtoHelper. The filling calls check the size, grow the buffer with Resize, copy the bytes and
 * set data size and send size alike, so that the whole frame counts as unsent. The buffer is often
 * longer than its frame, so readers must go by m_dataSize and not by the vector's size.
 */
#include "net/NetPacket.h"

#include <atomic>
#include <cstring>

#include "net/NetLog.h"
#include "net/NetSystem.h"

namespace VelmorGames::Network {

namespace {
constexpr NetLogger s_logger("NetPacket");
std::atomic<int> s_packCount = 0;
}  // namespace

NetPacket::NetPacket() : m_dataBuffer(MIN_PACKET_LEN) {
    s_packCount++;
}

NetPacket::~NetPacket() {
    s_packCount--;
}

int NetPacket::GetPackCount() {
    return s_packCount;
}

// The checks come before any change, so after a refusal the packet still holds its former frame.
bool NetPacket::Store(const uint8_t* bytes, int size, int limit) {
    if (!bytes || size < 1 || size > limit) return false;
    Resize(size);
    std::memcpy(m_dataBuffer.data(), bytes, size_t(size));
    m_dataSize = m_sendSize = size;
    return true;
}

bool NetPacket::Build(const Codec::RecordType& type, const void* message) {
    try {
        const Codec::Bytes frame = ProtoHelper::EncodeMessage(type, message, NetSystem::GetProvider());
        return Build(frame.data(), int(frame.size()));
    } catch (const std::exception& failure) {
        s_logger.Error("{0} can't be encoded: {1}", type.m_name, failure.what());
        return false;
    }
}

NetMessage NetPacket::GetLogicContext() const {
    const int id = GetLogicMsgId();
    // The size goes along because the buffer can hold bytes of an earlier, longer frame behind
    // this one.
    NetMessage message = ProtoHelper::DecodeMessage(id, m_dataBuffer, m_dataSize, NetSystem::GetProvider());
    if (!message) throw std::runtime_error("No type for Message[" + std::to_string(id) + "]");
    return message;
}

bool NetPacket::Build(const uint8_t* bytes, int size) {
    return Store(bytes, size, MAX_BUILT_LEN);
}

bool NetPacket::FillDataBuffer(const uint8_t* bytes, int size) {
    if (Store(bytes, size, MAX_PACKET_LEN)) return true;
    s_logger.Warning("Packet is too large, max is {0}, and now is {1}", MAX_PACKET_LEN, size);
    return false;
}

bool NetPacket::FillDataBuffer(const uint8_t* bytes, int offset, int size) {
    return bytes && offset >= 0 && Store(bytes + offset, size, MAX_PACKET_LEN);
}

bool NetPacket::FillDataBuffer(const uint8_t* bytes1, int size1, const uint8_t* bytes2, int size2) {
    // The sum is taken in 64 bits, as two large int sizes could overflow before they are compared.
    if (!bytes1 || !bytes2 || size1 < 1 || size2 < 1 || int64_t(size1) + size2 > MAX_PACKET_LEN) return false;
    Resize(size1 + size2);
    std::memcpy(m_dataBuffer.data(), bytes1, size_t(size1));
    std::memcpy(m_dataBuffer.data() + size1, bytes2, size_t(size2));
    m_dataSize = m_sendSize = size1 + size2;
    return true;
}

void NetPacket::Resize(int size) {
    const size_t length = m_dataBuffer.size();
    if (size <= int(length)) return;

    // Doubling keeps repeated growth rare: from 4096, a frame of 10000 bytes passes 8192 and ends
    // at 16384.
    size_t grown = 2 * length;
    while (grown < size_t(size))
        grown *= 2;
    m_dataBuffer.resize(grown);
    s_logger.Log("Resize packet size from {0} to {1}, data length {2}", length, grown, size);
}

// The bytes stay in the buffer, but with a data size of 0 the header getters return 0. Timestamp
// and unique id keep their values.
void NetPacket::Reset() {
    m_connectorId = m_dataSize = m_sendSize = 0;
    m_needEncode = true;
    m_sentThenBreak = false;
}

// Timestamp, unique id and the two flags stay those of the target, so a clone has their defaults.
void NetPacket::Copy(const NetPacket& from) {
    m_connectorId = from.m_connectorId;
    m_dataSize = from.m_dataSize;
    m_sendSize = from.m_sendSize;
    m_dataBuffer = from.m_dataBuffer;
}

NetPacketPtr NetPacket::Clone() const {
    auto copy = std::make_unique<NetPacket>();
    copy->Copy(*this);
    return copy;
}

int NetPacket::GetWord(int offset) const {
    int32_t word = 0;
    // In a frame of 6 bytes the word at 0 can be read, but the one at 4 would end at 8 and gives
    // 0. The memcpy avoids an unaligned read and takes the word in the machine's byte order.
    if (offset + int(sizeof word) <= m_dataSize)
        std::memcpy(&word, m_dataBuffer.data() + offset, sizeof word);
    return word;
}

}  // namespace VelmorGames::Network
