#pragma once

#include <unordered_map>

#include "net/NetPacket.h"

namespace VelmorGames::Network {

class NetSystem;

// Takes the frames of one message id. Whoever registers a handler unregisters it before it goes away.
class INetHandler {
public:
    virtual ~INetHandler() = default;
    // The packet is lent for this call. What it throws is logged and costs only this frame.
    virtual void OnRecvPacket(const NetPacket& packet) = 0;
};

// A handler that wants its frames in parts.
class NetHandler : public INetHandler {
public:
    void OnRecvPacket(const NetPacket& packet) override { OnNetPacket(packet); }
    virtual bool OnNetPacket(const NetPacket& packet) {
        OnNetEvent(packet.GetConnectorId(), packet.GetTimeStamp(), packet.GetLogicMsgId(),
                   packet.GetDataBuffer(), packet.GetDataSize(), NetPacket::LOGIC_DATA_OFFSET);
        return false;
    }
    virtual void OnNetEvent(int /*connectorId*/, int /*timestamp*/, int /*messageId*/,
                            const uint8_t* /*buffer*/, int /*dataSize*/, int /*bodyOffset*/) {}
};

// Hands received frames, in order, to the one handler of their message id. Main thread only.
class NetDispatcher {
public:
    enum class DispatcherMode { Message = 0, Connector = 1 };

    void Setup(DispatcherMode mode) { m_mode = mode; }
    // Whoever still handles something may be gone by the next message.
    void ForgetHandlers() { m_mapHandler.clear(); }

    // False when the id has a handler already; that one stays.
    bool RegisterHandler(int id, INetHandler* handler);
    // Removes the id's handler, whichever it is; false when there is none.
    bool UnregisterHandler(int id, INetHandler* handler = nullptr);
    // Null when the id has none.
    INetHandler* GetHandler(int id) const;

    // Delivers what the receive cache holds. Handlers may register and unregister meanwhile; the later
    // frames of the same batch see it.
    void DoDispatch(NetSystem& netSystem);

private:
    void Deliver(const NetPacket& packet) const;

    DispatcherMode m_mode = DispatcherMode::Message;
    std::unordered_map<int, INetHandler*> m_mapHandler;
    NetPacketList m_listDispatch;
    bool m_dispatching = false;
};

}  // namespace VelmorGames::Network
