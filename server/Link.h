#pragma once

#include <string>

#include "codec/ProtoHelper.h"

namespace VelmorGames::LocalServer {

// One client's connection: bytes from the socket to messages, and messages to bytes.
// frame: [total length:4][message id:4][body]
class Link {
public:
    enum class Role { Login, Game };

    // Takes over the descriptor.
    Link(int descriptor, Role role);
    ~Link();
    Link(const Link&) = delete;
    Link& operator=(const Link&) = delete;

    int Descriptor() const { return m_descriptor; }
    Role GetRole() const { return m_role; }

    // Takes what has arrived; false when the other side has closed or the connection is broken.
    bool Read();
    // The next whole message; none when more bytes are needed. Throws std::runtime_error for bytes that are
    // no frame of a known message.
    Network::NetMessage Next();

    // The address that a browser asks for, once its whole request is there; empty otherwise.
    std::string TakeHttpRequest();
    void SendHttp(const std::string& json);

    void Send(const Codec::RecordType& type, const void* message);
    template <Codec::IsRecord T>
    void Send(const T& message) {
        Send(T::RECORD_TYPE, &message);
    }
    bool HasOutput() const { return !m_output.empty(); }
    // Passes on what the socket takes; false when the connection is broken or too much waits for the other
    // side.
    bool Write();

    // The session token that it logged in with, empty before, and whose it is.
    std::string m_session;
    int64_t m_account = 0;
    int64_t m_openedAt = 0;  // by the steady clock, in milliseconds
    // Closes once everything is sent.
    bool m_isLeaving = false;

private:
    int m_descriptor;
    Role m_role;
    Codec::Bytes m_input, m_output;
    size_t m_taken = 0;  // bytes of the input that were messages
};

}  // namespace VelmorGames::LocalServer
