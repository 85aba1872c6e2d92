#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <optional>
#include <string>

#include "net/NetSystem.h"
#include "protocol/account.h"
#include "protocol/login.h"
#include "server/Server.h"

namespace VelmorGames::LocalServer {

// A player's client without a game around it: the real transport, and whatever the server said.
class Visitor : private Network::INetHandler {
public:
    Visitor();
    ~Visitor() override;

    // 0 when there is no connection within some seconds.
    int Connect(int port);
    template <Codec::IsRecord T>
    void Send(const T& message) {
        m_net.PushSendCache(m_connection, message);
    }
    // Bytes as they are, in one piece.
    void SendRaw(const Codec::Bytes& bytes) {
        m_net.PushSendCacheRaw(m_connection, bytes.data(), int(bytes.size()));
    }
    // The next message of this type, whatever comes before it; fails the test when none does.
    template <Codec::IsRecord T>
    T Await() {
        const Network::NetMessage message = Await(T::RECORD_TYPE);
        if (!message) ADD_FAILURE() << "no " << T::RECORD_TYPE.m_name;
        return message ? *message.As<T>() : T();
    }
    template <Codec::IsRecord Reply, Codec::IsRecord Request>
    Reply Ask(const Request& request) {
        Send(request);
        return Await<Reply>();
    }

    // From the login server to the full state.
    std::string FetchSession(const Server& server);
    Protocol::LoginBySessionTokenAck EnterGame(const Server& server, const std::string& session);
    Protocol::PlayerAllInfoProto Login(const Server& server);

    // False when it doesn't come true within some seconds.
    bool RunUntil(const std::function<bool()>& condition);
    bool IsConnected() { return m_net.IsValidConnector(m_connection); }

    std::deque<Network::NetMessage> m_messages;  // not awaited yet

private:
    void OnRecvPacket(const Network::NetPacket& packet) override;
    Network::NetMessage Await(const Codec::RecordType& type);

    Network::NetSystem m_net;
    int m_connection = 0;
};

template <Codec::IsRecord T>
Codec::Bytes Frame(const T& message) {
    return Network::ProtoHelper::EncodeMessage(message, Network::NetSystem::GetProvider());
}

// A server of its own for each test, with the shipped tables and nothing kept.
ServerOptions TestOptions();

}  // namespace VelmorGames::LocalServer
