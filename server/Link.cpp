#include "server/Link.h"

#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <stdexcept>

#include "codec/ProtoProvider.h"

namespace VelmorGames::LocalServer {
namespace {

constexpr int32_t HEADER_SIZE = 8;
constexpr int32_t MAX_FRAME = 1048576;

const LibClientProtoProvider& Provider() {
    static const LibClientProtoProvider provider;
    return provider;
}

}  // namespace

Link::Link(int descriptor, Role role) : m_descriptor(descriptor), m_role(role) {}

Link::~Link() {
    close(m_descriptor);
}

bool Link::Read() {
    uint8_t buffer[65536];
    for (;;) {
        const ssize_t count = recv(m_descriptor, buffer, sizeof buffer, MSG_DONTWAIT);
        if (count < 0) return errno == EAGAIN || errno == EINTR;
        if (count == 0) return false;
        m_input.insert(m_input.end(), buffer, buffer + count);
        if (size_t(count) < sizeof buffer) return true;
    }
}

Network::NetMessage Link::Next() {
    if (m_input.size() < HEADER_SIZE) return {};
    int32_t header[2];
    std::memcpy(header, m_input.data(), HEADER_SIZE);
    const auto [length, id] = header;
    if (length < HEADER_SIZE || length > MAX_FRAME) {
        throw std::runtime_error("a frame of " + std::to_string(length) + " bytes");
    }
    if (m_input.size() < size_t(length)) return {};
    Network::NetMessage message = Network::ProtoHelper::DecodeMessage(id, m_input, length, Provider());
    if (!message) throw std::runtime_error("a message with the unknown id " + std::to_string(id));
    m_input.erase(m_input.begin(), m_input.begin() + length);
    return message;
}

void Link::Send(const Codec::RecordType& type, const void* message) {
    const Codec::Bytes frame = Network::ProtoHelper::EncodeMessage(type, message, Provider());
    m_output.insert(m_output.end(), frame.begin(), frame.end());
}

bool Link::Write() {
    while (!m_output.empty()) {
        const ssize_t count =
            send(m_descriptor, m_output.data(), m_output.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        if (count < 0) return errno == EAGAIN || errno == EINTR;
        m_output.erase(m_output.begin(), m_output.begin() + count);
    }
    return true;
}

}  // namespace VelmorGames::LocalServer
