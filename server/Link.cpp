/*
 * Buffers both directions of a socket without waiting for it. Read appends to the input, from
 * which Next cuts frames or TakeHttpRequest takes a browser's request; Send and SendHttp only
 * queue, and Write passes the queue on. After a Read, Next is to be called until it returns none,
 * since several frames may have arrived together.
 */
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
constexpr size_t MAX_HTTP = 16384;
constexpr size_t MAX_UNHEARD = 16 << 20;  // bytes kept for somebody who doesn't read them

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
    // Next only moves m_taken, so the bytes it used are dropped here, once for a whole batch.
    m_input.erase(m_input.begin(), m_input.begin() + ptrdiff_t(m_taken));
    m_taken = 0;
    uint8_t buffer[65536];
    const ssize_t count = recv(m_descriptor, buffer, sizeof buffer, MSG_DONTWAIT);
    if (count < 0) return errno == EAGAIN || errno == EINTR;
    // A leaving link still reads, to notice that the other side closes, but throws the bytes away.
    if (!m_isLeaving) m_input.insert(m_input.end(), buffer, buffer + count);
    return count > 0;
}

Network::NetMessage Link::Next() {
    const Codec::ByteView input = Codec::ByteView(m_input).subspan(m_taken);
    if (input.size() < HEADER_SIZE) return {};
    int32_t header[2];
    std::memcpy(header, input.data(), HEADER_SIZE);
    const auto [length, id] = header;
    // Taken as a length on a little-endian machine, "GET " is 542393671 and fails the check below.
    // From MAX_HTTP bytes on it is left to do so.
    if (m_role == Role::Login && std::memcmp(header, "GET ", 4) == 0 && input.size() < MAX_HTTP) return {};
    // A length of 0 would leave m_taken where it is and yield the same frame forever.
    if (length < HEADER_SIZE || length > MAX_FRAME) {
        throw std::runtime_error("a frame of " + std::to_string(length) + " bytes");
    }
    if (input.size() < size_t(length)) return {};
    Network::NetMessage message = Network::ProtoHelper::DecodeMessage(id, input, length, Provider());
    if (!message) throw std::runtime_error("a message with the unknown id " + std::to_string(id));
    m_taken += size_t(length);
    return message;
}

std::string Link::TakeHttpRequest() {
    constexpr std::string_view GET = "GET ", END = "\r\n\r\n";
    const std::string_view input(reinterpret_cast<const char*>(m_input.data()), m_input.size());
    if (!input.starts_with(GET) || input.find(END) == std::string_view::npos) return {};
    // "GET /list HTTP/1.1" gives "/list".
    std::string address(input.substr(GET.size(), input.find(' ', GET.size()) - GET.size()));
    m_input.clear();
    return address;
}

void Link::SendHttp(const std::string& json) {
    const std::string reply =
        "HTTP/1.1 200 OK\r\nContent-Type: application/json\r\nConnection: close\r\n"
        "Content-Length: " +
        std::to_string(json.size()) + "\r\n\r\n" + json;
    m_output.insert(m_output.end(), reply.begin(), reply.end());
    m_isLeaving = true;
}

// The message must be of the record that the type describes, because the void pointer hides a
// mismatch.
void Link::Send(const Codec::RecordType& type, const void* message) {
    const Codec::Bytes frame = Network::ProtoHelper::EncodeMessage(type, message, Provider());
    m_output.insert(m_output.end(), frame.begin(), frame.end());
}

bool Link::Write() {
    while (!m_output.empty()) {
        // MSG_NOSIGNAL turns a closed connection into an error here instead of a SIGPIPE.
        const ssize_t count =
            send(m_descriptor, m_output.data(), m_output.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        // A full socket is no failure: the rest stays queued for the next Write.
        if (count < 0) return (errno == EAGAIN || errno == EINTR) && m_output.size() <= MAX_UNHEARD;
        m_output.erase(m_output.begin(), m_output.begin() + count);
    }
    return true;
}

}  // namespace VelmorGames::LocalServer
