#pragma once

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <vector>

#include "codec/ProtoHelper.h"

namespace VelmorGames::Network {

// A pooled buffer that holds one frame on its way between the threads.
// frame: [total length:4][message id:4][body]
//
// A handler may use a packet only during its OnRecvPacket call: afterwards it is filled anew.
class NetPacket {
public:
    static constexpr int MIN_PACKET_LEN = 4096;
    static constexpr int MAX_PACKET_LEN = 1048576;
    // A frame made from a message keeps room for one more header word.
    static constexpr int MAX_BUILT_LEN = MAX_PACKET_LEN - 4;
    static constexpr int TRAFFIC_HEADER_LEN = 4;
    static constexpr int LOGIC_HEADER_LEN = 4;
    static constexpr int LOGIC_DATA_OFFSET = 8;

    NetPacket();
    ~NetPacket();
    NetPacket(const NetPacket&) = delete;
    NetPacket& operator=(const NetPacket&) = delete;

    // Encodes a message into a frame. False, with a line in the log, when that fails.
    template <Codec::IsRecord T>
    bool Build(const T& message) {
        return Build(T::RECORD_TYPE, static_cast<const typename T::SchemaRecord*>(&message));
    }
    bool Build(const Codec::RecordType& type, const void* message);

    // Each copies a ready-made frame and refuses one of 0 or fewer bytes or of too many.
    bool Build(const uint8_t* bytes, int size);
    bool FillDataBuffer(const uint8_t* bytes, int size);
    bool FillDataBuffer(const uint8_t* bytes, int offset, int size);
    bool FillDataBuffer(const uint8_t* bytes1, int size1, const uint8_t* bytes2, int size2);

    // Never shrinks; the contents stay.
    void Resize(int size);
    void Reset();
    void Copy(const NetPacket& from);
    std::unique_ptr<NetPacket> Clone() const;

    // The frame's message, decoded anew by each call. Throws std::runtime_error when the frame can't be
    // decoded, has an unknown id or carries another message than T.
    template <Codec::IsRecord T>
    T GetLogicContext() const {
        const NetMessage message = GetLogicContext();
        if (message.m_type != &T::RECORD_TYPE) throw std::runtime_error("Not a " + T::RECORD_TYPE.FullName());
        return std::move(*static_cast<T*>(message.m_record.get()));
    }
    NetMessage GetLogicContext() const;

    // The frame's own header words; 0 where it is too short to have them.
    int GetLogicLen() const { return GetWord(0); }
    int GetLogicMsgId() const { return GetWord(TRAFFIC_HEADER_LEN); }
    static int GetLogicOffset() { return LOGIC_DATA_OFFSET; }

    // The unsent rest of the frame starts here.
    int GetSendOffset() const { return m_dataSize - m_sendSize; }

    const uint8_t* GetDataBuffer() const { return m_dataBuffer.data(); }
    int GetBufferSize() const { return int(m_dataBuffer.size()); }
    int GetDataSize() const { return m_dataSize; }
    int GetSendSize() const { return m_sendSize; }
    void SetSendSize(int size) { m_sendSize = size; }
    int GetConnectorId() const { return m_connectorId; }
    void SetConnectorId(int id) { m_connectorId = id; }
    // Milliseconds of the driver's clock at the drive that received the frame.
    int GetTimeStamp() const { return m_timestamp; }
    void SetTimestamp(int time) { m_timestamp = time; }
    int GetUniqueId() const { return m_uniqueId; }
    void SetUniqueId(int id) { m_uniqueId = id; }
    bool GetEncode() const { return m_needEncode; }
    void SetEncode(bool encode) { m_needEncode = encode; }
    // The connection ends once this frame is out.
    bool IsSendThenBreak() const { return m_sentThenBreak; }
    void SetSendThenBreak(bool sendThenBreak) { m_sentThenBreak = sendThenBreak; }

    // Packets in existence, pooled ones included.
    static int GetPackCount();

private:
    int GetWord(int offset) const;
    bool Store(const uint8_t* bytes, int size, int limit);

    std::vector<uint8_t> m_dataBuffer;
    int m_dataSize = 0;
    int m_sendSize = 0;
    int m_connectorId = 0;
    int m_uniqueId = 0;
    int m_timestamp = 0;
    bool m_needEncode = true;
    bool m_sentThenBreak = false;
};

using NetPacketPtr = std::unique_ptr<NetPacket>;
using NetPacketList = std::vector<NetPacketPtr>;

}  // namespace VelmorGames::Network
