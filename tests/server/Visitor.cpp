/*
 * Drives a bare client by polling: RunUntil pumps the transport, arriving packets go into one
 * queue, and Await takes messages from its front. Login runs the whole path, first to the login
 * port for a session token, then to the game port with that token. Connect gives up the former
 * connector first, so one Visitor holds one connection at a time.
 */
#include "server/Visitor.h"

#include <chrono>
#include <thread>

#include "codec/ProtoProvider.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

Visitor::Visitor() {
    Network::ProtoHelper::SetCipher("0123456789abcdef0123456789abcdef", "0123456789abcdef");
    m_net.Init();
    static const LibClientProtoProvider provider;
    for (const auto& [id, type] : provider.IDTypeMap())
        m_net.RegisterHandler(id, this);
}

Visitor::~Visitor() {
    m_net.Shutdown();
}

void Visitor::OnRecvPacket(const Network::NetPacket& packet) {
    m_messages.push_back(packet.GetLogicContext());
}

bool Visitor::RunUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    // The condition is tested before the clock, so one that already holds returns true without
    // pumping, and one that comes true in the last round still counts.
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        m_net.DrivingConnector(0, 10);
        m_net.OnUpdate(0, 10);
    }
    return true;
}

int Visitor::Connect(int port) {
    m_net.DestroyConnector(m_connection);
    m_connection = m_net.CreateConnector("127.0.0.1", port);
    m_net.StartConnector(m_connection);
    return RunUntil([this] { return IsConnected(); }) ? m_connection : 0;
}

Network::NetMessage Visitor::Await(const Codec::RecordType& type) {
    Network::NetMessage found;
    RunUntil([&] {
        while (!found && !m_messages.empty()) {
            // Types are told apart by the address of their descriptor. Messages of other types in
            // front of the match are dropped for good, so awaits must follow the order of arrival.
            if (m_messages.front().m_type == &type) found = m_messages.front();
            m_messages.pop_front();
        }
        return bool(found);
    });
    return found;
}

std::string Visitor::FetchSession(const Server& server) {
    Connect(server.LoginPort());
    const auto reply = Ask<LoginByAuthTokenAck>(
        LoginByAuthTokenReq{.AuthToken = "1|guest|device|10001||{}", .ClientVersion = "1.0.0.0"});
    EXPECT_EQ(0, reply.Result);
    return reply.SessionToken;
}

LoginBySessionTokenAck Visitor::EnterGame(const Server& server, const std::string& session) {
    Connect(server.GamePort());
    return Ask<LoginBySessionTokenAck>(
        LoginBySessionTokenReq{.SessionToken = session, .ClientVersion = "1.0.0.0"});
}

PlayerAllInfoProto Visitor::Login(const Server& server) {
    EXPECT_EQ(0, EnterGame(server, FetchSession(server)).Result);
    return *Await<S2CEnterGameAllInfoNtf>().PlayerAllInfo;
}

ServerOptions TestOptions() {
    return {.m_shippedFolder = VELMOR_SHIPPED, .m_seed = 1};
}

}  // namespace VelmorGames::LocalServer
