#pragma once

#include <functional>
#include <string>
#include <vector>

#include "codec/Codec.h"
#include "net/NetSystem.h"

namespace VelmorGames::Network {

// A TCP server with one connection, in the test's hand. Every call waits at most some seconds.
class Peer {
public:
    // With a backlog of 0, everything after the first connection is left hanging.
    explicit Peer(int backlog = 16);
    ~Peer();

    int Port() const { return m_port; }
    void Accept();
    void Send(const Codec::Bytes& bytes);
    // Empty when the connection has ended.
    Codec::Bytes Receive(size_t count);
    void Close();
    void Reset();

private:
    int m_port = 0;
    int m_listener = -1;
    int m_client = -1;
};

// A frame with a body as it is.
Codec::Bytes Frame(int id, const std::string& body);

// A transport that the test drives itself, and all that its handlers were given.
class Transport {
public:
    Transport();

    // Drives and dispatches until the condition holds; false when that takes too long.
    bool RunUntil(const std::function<bool()>& condition);
    void Run(int drives);
    // Connects to the peer and takes the connected event; the connector's id.
    int Connect(Peer& peer);

    struct Received {
        int m_id;
        std::string m_body;
    };

    NetSystem m_system;
    std::vector<Received> m_frames;
    std::vector<NetSystemMessage> m_events;

private:
    struct Recorder : INetHandler {
        explicit Recorder(Transport& transport) : m_transport(transport) {}
        void OnRecvPacket(const NetPacket& packet) override;
        Transport& m_transport;
    };
    Recorder m_recorder{*this};
};

}  // namespace VelmorGames::Network
