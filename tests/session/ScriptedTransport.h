/*
 * Replaces the sockets below the session with lists in memory. Connectors asked for are recorded,
 * and events and messages from the test go to the newest of them through the base class's own
 * queues. Messages in both directions are really encoded; outgoing ones are decoded again before
 * they are kept, so a test sees what a receiver would.
 */
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "codec/Codec.h"
#include "net/NetSystem.h"

namespace VelmorGames {

// A network without sockets: the test opens and ends the connections, says what arrives, and sees what is
// sent.
class ScriptedTransport : public Network::NetSystem {
public:
    struct Sent {
        int m_connector;
        Network::NetMessage m_message;
    };
    struct Connector {
        int m_id;
        std::string m_address;
        bool m_isOpen = true;
    };

    ScriptedTransport() { Network::ProtoHelper::SetCipher("key", "vector"); }

    // --- What happens to the newest connector
    int Newest() const { return m_connectors.empty() ? 0 : m_connectors.back().m_id; }
    void Event(Network::NetEvent event, int error = 0, const std::string& text = "") {
        // The connector's id is given twice, as the queue's target and inside the message. Without
        // any connector it is 0, the value CreateConnector returns on failure.
        PushSystemMsg(Newest(), {Network::NetSystemMessage::SYSTEM_MESSAGE_ID, event, Newest(), error, text});
    }
    template <Codec::IsRecord T>
    void Receive(const T& message) {
        Receive(T::RECORD_TYPE, &message);
    }
    void Receive(const Codec::RecordType& type, const void* message) {
        const Codec::Bytes frame = Network::ProtoHelper::EncodeMessage(type, message, GetProvider());
        PushRecvCache(Newest(), frame.data(), 0, int(frame.size()));
    }

    int CountSent(const Codec::RecordType& type) const {
        // Compares types by address, which works because a record type is described by one static
        // object.
        return int(std::count_if(m_sent.begin(), m_sent.end(),
                                 [&](const Sent& sent) { return sent.m_message.m_type == &type; }));
    }
    template <Codec::IsRecord T>
    int CountSent() const {
        return CountSent(T::RECORD_TYPE);
    }
    // The last one of its kind.
    template <Codec::IsRecord T>
    T LastSent() const {
        for (auto sent = m_sent.rbegin(); sent != m_sent.rend(); ++sent) {
            if (const T* const message = sent->m_message.As<T>()) return *message;
        }
        // A default message also comes back when none was sent; CountSent tells the two cases
        // apart.
        return {};
    }

    // Closed ones stay in the list, so the newest may be one that is no longer open.
    std::vector<Connector> m_connectors;
    std::vector<Sent> m_sent;
    bool m_failsToCreate = false;
    // Fails for this one address, while m_failsToCreate fails for all.
    std::string m_unknownName;
    bool m_failsToStart = false;

    bool CreateDriverThread() override { return true; }
    int CreateConnector(const std::string& address, int port) override {
        if (m_failsToCreate || address == m_unknownName) return 0;
        // "login" with port 7001 is kept as "login:7001".
        m_connectors.push_back({AssignConnectorId(), address + ":" + std::to_string(port)});
        return Newest();
    }
    bool StartConnector(int) override { return !m_failsToStart; }
    void DestroyConnector(int id) override {
        for (Connector& connector : m_connectors) {
            if (connector.m_id == id) connector.m_isOpen = false;
        }
    }
    bool PushSendCache(int connector, const Codec::RecordType& type, const void* message, bool,
                       bool) override {
        const Codec::Bytes frame = Network::ProtoHelper::EncodeMessage(type, message, GetProvider());
        return PushSendCacheRaw(connector, frame.data(), int(frame.size()));
    }
    bool PushSendQueue(int connector, const Codec::RecordType& type, const void* message) override {
        // Shares the path of the cache, so m_sent keeps the order of the calls.
        return PushSendCache(connector, type, message, true, false);
    }
    bool PushSendCacheRaw(int connector, const uint8_t* bytes, int size) override {
        // One call makes one entry, so the bytes have to be one whole frame.
        Network::NetPacket packet;
        packet.Build(bytes, size);
        m_sent.push_back({connector, packet.GetLogicContext()});
        return true;
    }
};

}  // namespace VelmorGames
