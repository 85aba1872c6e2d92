/*
 * Routes each batch of received packets to handlers found by an int key. DoDispatch swaps the
 * system's receive cache into its own list, passes the packets one by one to Deliver and gives the
 * list back through RecyclePacketList. The handler map has no lock of its own and holds plain
 * pointers that it does not own.
 */
#include "net/NetDispatcher.h"

#include <exception>

#include "net/NetLog.h"
#include "net/NetSystem.h"

namespace VelmorGames::Network {

namespace {
constexpr NetLogger s_logger("NetDispatcher");
}

bool NetDispatcher::RegisterHandler(int id, INetHandler* handler) {
    const bool added = m_mapHandler.try_emplace(id, handler).second;
    if (!added) s_logger.Warning("Handler[{0:d}] has been registered.", id);
    return added;
}

bool NetDispatcher::UnregisterHandler(int id, INetHandler* /*handler*/) {
    const bool removed = m_mapHandler.erase(id) > 0;
    if (!removed) s_logger.Warning("Handler[{0:d}] has not been registered!\r\n", id);
    return removed;
}

INetHandler* NetDispatcher::GetHandler(int id) const {
    const auto found = m_mapHandler.find(id);
    return found == m_mapHandler.end() ? nullptr : found->second;
}

void NetDispatcher::DoDispatch(NetSystem& netSystem) {
    // A handler that asks for the next batch gets it in the next frame: this one is still being walked.
    if (m_dispatching) return;

    m_dispatching = true;
    netSystem.SwapRecvCache(m_listDispatch);
    for (const NetPacketPtr& packet : m_listDispatch)
        Deliver(*packet);
    netSystem.RecyclePacketList(m_listDispatch);
    m_dispatching = false;
}

void NetDispatcher::Deliver(const NetPacket& packet) const {
    // In Message mode a frame shorter than 8 bytes has no id word, so it is looked up under key 0.
    const int key = m_mode == DispatcherMode::Message ? packet.GetLogicMsgId() : packet.GetConnectorId();
    s_logger.Log("Start dispatch message[{0}]!\r\n", key);

    const auto found = m_mapHandler.find(key);
    if (found == m_mapHandler.end()) {
        s_logger.Warning("Can't find message[{0}] handler!\r\n", key);
    } else if (!found->second) {
        s_logger.Warning("Invalid message[{0}] handler!\r\n", key);
    } else {
        // A std::exception stops here, so DoDispatch still recycles the list and clears
        // m_dispatching; while that flag is set, further calls return at once.
        try {
            // The iterator is not used after this call, because the handler may unregister itself
            // and so invalidate it.
            found->second->OnRecvPacket(packet);
        } catch (const std::exception& failure) {
            s_logger.Error("Message[{0}] was not handled: {1}", key, failure.what());
        }
    }
}

}  // namespace VelmorGames::Network
