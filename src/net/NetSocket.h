#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "net/NetLog.h"

namespace VelmorGames::Network {

// Socket errors as the whole system knows them: one numbering on every platform.
enum NetSocketError : int {
    NET_ERR_BAD_SOCKET = 10038,
    NET_ERR_WOULD_BLOCK = 10035,
    NET_ERR_IN_PROGRESS = 10036,
    NET_ERR_NO_BUFFER_SPACE = 10055,
    NET_ERR_HOST_NOT_FOUND = 11001,
};

// The number of a system error; -1 for one that has none.
int SocketErrorNumber(int systemError);

// One non-blocking TCP socket. Failures are kept as a number and a text instead of being thrown; they stay
// until the next failure or Close. Belongs to one connector, hence to one thread at a time.
class NetSocket {
public:
    NetSocket() = default;
    NetSocket(int family, int type, int protocol) { Create(family, type, protocol); }
    ~NetSocket() { Destroy(); }
    NetSocket(const NetSocket&) = delete;
    NetSocket& operator=(const NetSocket&) = delete;

    bool Create(int family, int type, int protocol);
    bool SetBlocking(bool blocking);
    // Takes over an open descriptor.
    bool Attach(int descriptor);
    // Hands the descriptor over to the caller; -1 without one.
    int Detach();
    // Closes like Close, but leaves the stored error alone.
    void Destroy();
    // Afterwards the stored error is always the one for a missing socket.
    void Close();

    bool SetSockOpt(int level, int name, int value);
    bool SetSockOpt(int level, int name, std::span<const uint8_t> value);
    bool GetSockOpt(int level, int name, int& value);
    // As much of the value as there is room for.
    bool GetSockOpt(int level, int name, std::span<uint8_t> value);
    bool Bind(const std::string& address, int port);
    bool Listen(int backlog);
    // The accepted descriptor, or -1.
    int Accept();

    // To a numeric address; throws std::invalid_argument for any other. A connect in progress is a failure
    // with NET_ERR_WOULD_BLOCK or NET_ERR_IN_PROGRESS.
    bool Connect(const std::string& address, int port);
    // Resolves the name first, and goes to the numeric fallback address when that takes too long.
    bool Connect(const std::string& address, int port, const std::string& fallbackIp);
    // After a connect in progress became writable: whether it succeeded. A refused one is writable too.
    bool FinishConnect();

    // Bytes sent, or -1.
    int Send(const uint8_t* bytes, int offset, int size);
    // Bytes read, 0 when the other side has closed, or -1.
    int Receive(uint8_t* bytes, int offset, int size);

    // 1 when ready within the time, 0 when not, -1 on failure.
    int PollRead(int microseconds);
    int PollWrite(int microseconds);
    int SelectRead(int microseconds) { return PollRead(microseconds); }
    int SelectWrite(int microseconds) { return PollWrite(microseconds); }

    bool Shutdown(int how);
    bool CheckConnected();

    int GetErrorCode() const { return m_errorCode; }
    const std::string& GetErrorDesc() const { return m_errorMessage; }

private:
    bool IsOpen();
    bool Check(bool succeeded);
    void PushError(int code, std::string text);
    int Poll(short events, int microseconds);

    int m_descriptor = -1;
    int m_errorCode = 0;
    std::string m_errorMessage;
};

}  // namespace VelmorGames::Network
