/*
 * Wraps a POSIX socket descriptor and keeps the last failure as a number and a text. Operations on
 * an existing socket first ask IsOpen, and system call results go through Check, which saves errno
 * when they failed; a success leaves the former error in place. Create and Attach make the socket
 * non-blocking, so Connect, Send, Receive and Accept can report failure merely because they would
 * have to wait. Callers have to tell these cases apart by the stored number.
 */
#include "net/NetSocket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <stdexcept>
#include <system_error>

#include "net/HostResolver.h"

namespace VelmorGames::Network {

namespace {
constexpr NetLogger s_logger("NetSocket");
constexpr const char* INVALID_SOCKET_TEXT = "Invalid Socket Object";
constexpr int RESOLVE_TIMEOUT_MS = 3000;

struct SocketAddress {
    sockaddr_storage m_bytes{};
    socklen_t m_size = 0;
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&m_bytes); }
};

// Tries IPv4, then IPv6, on the same storage; the one that parses sets the length for bind or
// connect. A host name fits neither and throws, so Bind and the two-argument Connect throw on one
// instead of storing an error.
SocketAddress ParseAddress(const std::string& address, int port) {
    SocketAddress result;
    auto* v4 = reinterpret_cast<sockaddr_in*>(&result.m_bytes);
    auto* v6 = reinterpret_cast<sockaddr_in6*>(&result.m_bytes);
    if (inet_pton(AF_INET, address.c_str(), &v4->sin_addr) == 1) {
        v4->sin_family = AF_INET;
        v4->sin_port = htons(uint16_t(port));
        result.m_size = sizeof *v4;
    } else if (inet_pton(AF_INET6, address.c_str(), &v6->sin6_addr) == 1) {
        v6->sin6_family = AF_INET6;
        v6->sin6_port = htons(uint16_t(port));
        result.m_size = sizeof *v6;
    } else {
        throw std::invalid_argument("not a numeric address: " + address);
    }
    return result;
}
}  // namespace

int SocketErrorNumber(int systemError) {
    struct Row {
        int m_system;
        int m_number;
    };
    // EPIPE shares a number with ECONNRESET, and ENOMEM with ENOBUFS, so the errno can't be told
    // back from it. On Linux EWOULDBLOCK equals EAGAIN and needs no row of its own. An errno
    // without a row gives -1.
    static constexpr Row ROWS[] = {
        {EINTR, 10004},        {EBADF, 10009},       {EACCES, 10013},       {EINVAL, 10022},
        {EMFILE, 10024},       {EAGAIN, 10035},      {EINPROGRESS, 10036},  {EALREADY, 10037},
        {ENOTSOCK, 10038},     {EMSGSIZE, 10040},    {EADDRINUSE, 10048},   {EADDRNOTAVAIL, 10049},
        {ENETDOWN, 10050},     {ENETUNREACH, 10051}, {ENETRESET, 10052},    {ECONNABORTED, 10053},
        {ECONNRESET, 10054},   {EPIPE, 10054},       {ENOBUFS, 10055},      {ENOMEM, 10055},
        {EISCONN, 10056},      {ENOTCONN, 10057},    {ESHUTDOWN, 10058},    {ETIMEDOUT, 10060},
        {ECONNREFUSED, 10061}, {EHOSTDOWN, 10064},   {EHOSTUNREACH, 10065}, {EAFNOSUPPORT, 10047},
    };
    for (const Row& row : ROWS) {
        if (row.m_system == systemError) return row.m_number;
    }
    return -1;
}

bool NetSocket::IsOpen() {
    if (m_descriptor >= 0) return true;
    PushError(NET_ERR_BAD_SOCKET, INVALID_SOCKET_TEXT);
    return false;
}

// Has to follow the system call directly, since another call in between could change errno.
bool NetSocket::Check(bool succeeded) {
    if (!succeeded) {
        // Copied first, because building the text may itself change errno.
        const int error = errno;
        PushError(SocketErrorNumber(error), std::system_category().message(error));
    }
    return succeeded;
}

void NetSocket::PushError(int code, std::string text) {
    m_errorCode = code;
    m_errorMessage = std::move(text);
}

bool NetSocket::Create(int family, int type, int protocol) {
    Destroy();
    // SOCK_CLOEXEC keeps the descriptor out of programs started with exec, without a gap between
    // making and marking it.
    m_descriptor = socket(family, type | SOCK_CLOEXEC, protocol);
    return Check(m_descriptor >= 0) && SetBlocking(false);
}

bool NetSocket::SetBlocking(bool blocking) {
    if (!IsOpen()) return false;
    // F_SETFL replaces the whole set of status flags, so the present ones are read and only
    // O_NONBLOCK is changed.
    const int flags = fcntl(m_descriptor, F_GETFL);
    return Check(flags >= 0) &&
           Check(fcntl(m_descriptor, F_SETFL, blocking ? flags & ~O_NONBLOCK : flags | O_NONBLOCK) == 0);
}

// A negative descriptor is refused before Destroy, so the socket held so far stays open. Any other
// belongs to this object from here on, even when SetBlocking fails.
bool NetSocket::Attach(int descriptor) {
    if (descriptor < 0) return false;
    Destroy();
    m_descriptor = descriptor;
    return SetBlocking(false);
}

// The caller must close the returned descriptor, as Destroy no longer knows it.
int NetSocket::Detach() {
    const int descriptor = m_descriptor;
    m_descriptor = -1;
    return descriptor;
}

void NetSocket::Destroy() {
    if (m_descriptor >= 0) close(m_descriptor);
    // Forgetting the number matters: the system may give it to another file, which a second close
    // would hit.
    m_descriptor = -1;
}

// Overwrites the last error, so a caller that wants the cause of a failure must read it before
// closing.
void NetSocket::Close() {
    Destroy();
    PushError(NET_ERR_BAD_SOCKET, INVALID_SOCKET_TEXT);
}

bool NetSocket::SetSockOpt(int level, int name, int value) {
    return IsOpen() && Check(setsockopt(m_descriptor, level, name, &value, sizeof value) == 0);
}

bool NetSocket::SetSockOpt(int level, int name, std::span<const uint8_t> value) {
    return IsOpen() &&
           Check(setsockopt(m_descriptor, level, name, value.data(), socklen_t(value.size())) == 0);
}

bool NetSocket::GetSockOpt(int level, int name, int& value) {
    socklen_t size = sizeof value;
    return IsOpen() && Check(getsockopt(m_descriptor, level, name, &value, &size) == 0);
}

bool NetSocket::GetSockOpt(int level, int name, std::span<uint8_t> value) {
    auto size = socklen_t(value.size());
    return IsOpen() && Check(getsockopt(m_descriptor, level, name, value.data(), &size) == 0);
}

bool NetSocket::Bind(const std::string& address, int port) {
    const SocketAddress target = ParseAddress(address, port);
    return IsOpen() && Check(bind(m_descriptor, target.Get(), target.m_size) == 0);
}

bool NetSocket::Listen(int backlog) {
    return IsOpen() && Check(listen(m_descriptor, backlog) == 0);
}

// The new descriptor belongs to the caller and is still blocking until it is given to Attach. With
// nobody waiting on a non-blocking listener the result is -1 and the stored number 10035.
int NetSocket::Accept() {
    if (!IsOpen()) return -1;
    const int descriptor = accept4(m_descriptor, nullptr, nullptr, SOCK_CLOEXEC);
    Check(descriptor >= 0);
    return descriptor;
}

// On a non-blocking TCP socket false with 10036 normally means that the connect is under way. Wait
// with PollWrite, then ask FinishConnect for the outcome.
bool NetSocket::Connect(const std::string& address, int port) {
    const SocketAddress target = ParseAddress(address, port);
    return IsOpen() && Check(connect(m_descriptor, target.Get(), target.m_size) == 0);
}

// The fallback is used only when the lookup times out; other failures store
// NET_ERR_HOST_NOT_FOUND. It must be numeric, since ParseAddress throws on a name.
bool NetSocket::Connect(const std::string& address, int port, const std::string& fallbackIp) {
    if (IsNumericAddress(address)) return Connect(address, port);

    const HostAddress host = ResolveHost(address, RESOLVE_TIMEOUT_MS);
    switch (host.m_outcome) {
        case HostAddress::Outcome::Found:
            return Connect(host.m_text, port);
        case HostAddress::Outcome::TimedOut:
            return Connect(fallbackIp, port);
        default:
            PushError(NET_ERR_HOST_NOT_FOUND, INVALID_SOCKET_TEXT);
            return false;
    }
}

bool NetSocket::FinishConnect() {
    int error = 0;
    // Reading SO_ERROR also clears it, so the outcome of an attempt can be fetched only once.
    if (!GetSockOpt(SOL_SOCKET, SO_ERROR, error)) return false;
    // Check takes its error from errno, so the fetched one is put there: ECONNREFUSED is then
    // stored as 10061.
    errno = error;
    return Check(error == 0);
}

// The socket may take fewer bytes than offered; the caller has to send the rest from a later
// offset.
int NetSocket::Send(const uint8_t* bytes, int offset, int size) {
    if (!IsOpen()) return -1;
    // Without MSG_NOSIGNAL, writing to a broken connection would raise SIGPIPE, which ends the
    // process by default. With it the call fails with EPIPE, stored as 10054.
    const auto sent = send(m_descriptor, bytes + offset, size_t(size), MSG_NOSIGNAL);
    return Check(sent >= 0) ? int(sent) : -1;
}

// For a size above 0, a result of 0 means that the peer has ended its stream. When no data has
// come yet, the result is -1 with 10035.
int NetSocket::Receive(uint8_t* bytes, int offset, int size) {
    if (!IsOpen()) {
        s_logger.Log("NetSocket return -1, 2");
        return -1;
    }
    const auto received = recv(m_descriptor, bytes + offset, size_t(size), 0);
    if (Check(received >= 0)) return int(received);
    s_logger.Log("NetSocket return -1, 1");
    return -1;
}

// A result of 1 can also come from POLLERR or POLLHUP, which ppoll reports unasked, so it is the
// next call on the socket that shows whether it still works.
int NetSocket::Poll(short events, int microseconds) {
    if (!IsOpen()) return -1;
    pollfd entry{m_descriptor, events, 0};
    // ppoll wants seconds and nanoseconds: 1500000 microseconds become 1 and 500000000.
    const timespec timeout{microseconds / 1'000'000, microseconds % 1'000'000 * 1000L};
    const int ready = ppoll(&entry, 1, &timeout, nullptr);
    // A signal that cuts the wait short counts as nothing ready and leaves the stored error alone.
    if (ready < 0 && errno == EINTR) return 0;
    return Check(ready >= 0) ? ready : -1;
}

int NetSocket::PollRead(int microseconds) {
    return Poll(POLLIN, microseconds);
}

int NetSocket::PollWrite(int microseconds) {
    return Poll(POLLOUT, microseconds);
}

bool NetSocket::Shutdown(int how) {
    return IsOpen() && Check(shutdown(m_descriptor, how) == 0);
}

bool NetSocket::CheckConnected() {
    if (!IsOpen()) return false;
    sockaddr_storage peer;
    socklen_t size = sizeof peer;
    // Skips Check, so an open socket without a peer gives false and keeps the last error.
    return getpeername(m_descriptor, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}

}  // namespace VelmorGames::Network
