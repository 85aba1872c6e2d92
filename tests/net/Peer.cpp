/*
 * Gives the transport tests both ends of a loopback connection: a plain blocking server socket,
 * and a NetSystem that Run drives on the test's own thread. Connect joins the two and leaves the
 * event list empty, so a test sees just what happens afterwards. What the system dispatches goes
 * to one recorder, which sorts it into connection events and ordinary frames.
 */
#include "net/Peer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <cstring>

namespace VelmorGames::Network {

Peer::Peer(int backlog) {
    m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // The port stays 0, so the system picks a free one and getsockname reads it back.
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* raw = reinterpret_cast<sockaddr*>(&address);
    EXPECT_EQ(0, bind(m_listener, raw, size));
    EXPECT_EQ(0, listen(m_listener, backlog));
    EXPECT_EQ(0, getsockname(m_listener, raw, &size));
    m_port = ntohs(address.sin_port);
}

Peer::~Peer() {
    Close();
    close(m_listener);
}

void Peer::Accept() {
    Close();
    m_client = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
    ASSERT_GE(m_client, 0);
    const timeval patience{5, 0};
    setsockopt(m_client, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    setsockopt(m_client, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
}

void Peer::Send(const Codec::Bytes& bytes) {
    for (size_t sent = 0; sent < bytes.size();) {
        // One call may take only part of the bytes, hence the loop. MSG_NOSIGNAL turns a closed
        // connection into an error instead of a SIGPIPE.
        const auto count = send(m_client, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
        ASSERT_GT(count, 0);
        sent += size_t(count);
    }
}

Codec::Bytes Peer::Receive(size_t count) {
    Codec::Bytes bytes(count);
    // MSG_WAITALL waits for the full count; an end, an error or five silent seconds brings less.
    if (recv(m_client, bytes.data(), count, MSG_WAITALL) != ssize_t(count)) bytes.clear();
    return bytes;
}

void Peer::Close() {
    if (m_client >= 0) close(m_client);
    m_client = -1;
}

void Peer::Reset() {
    // Lingering for zero seconds makes close drop the connection with a reset rather than end it
    // in order.
    const linger atOnce{1, 0};
    setsockopt(m_client, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    Close();
}

Codec::Bytes Frame(int id, const std::string& body) {
    // The length counts the eight header bytes too: a body of "1000" gives 12.
    Codec::Bytes frame(8 + body.size());
    const int32_t header[] = {int32_t(frame.size()), id};
    std::memcpy(frame.data(), header, sizeof header);
    std::memcpy(frame.data() + 8, body.data(), body.size());
    return frame;
}

Transport::Transport() {
    m_system.SetPollTimes({.Connect = 100, .Recv = 100, .Send = 100});
    for (const int id : {0, 1, 2, 3, NetSystemMessage::SYSTEM_MESSAGE_ID}) {
        m_system.RegisterHandler(id, &m_recorder);
    }
}

void Transport::Recorder::OnRecvPacket(const NetPacket& packet) {
    if (const auto event = NetSystemMessage::Read(packet)) {
        m_transport.m_events.push_back(*event);
        return;
    }
    const auto* bytes = reinterpret_cast<const char*>(packet.GetDataBuffer());
    // A packet shorter than its header gives an empty body, not a negative length.
    const int header = std::min(packet.GetDataSize(), NetPacket::GetLogicOffset());
    m_transport.m_frames.push_back(
        {packet.GetLogicMsgId(), std::string(bytes + header, size_t(packet.GetDataSize() - header))});
}

void Transport::Run(int drives) {
    for (int drive = 0; drive < drives; drive++) {
        m_system.DrivingConnector(0, 10);
        m_system.OnUpdate(0, 10);
    }
}

bool Transport::RunUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        Run(1);
    }
    return true;
}

int Transport::Connect(Peer& peer) {
    const int id = m_system.CreateConnector("127.0.0.1", peer.Port());
    EXPECT_TRUE(m_system.StartConnector(id));
    // Once the connection stands it waits in the listener's queue, so Accept finds it there.
    EXPECT_TRUE(RunUntil([&] { return m_system.IsValidConnector(id); }));
    peer.Accept();
    Run(1);
    m_events.clear();
    return id;
}

}  // namespace VelmorGames::Network
