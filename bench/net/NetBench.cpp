/*
 * Compares the game's transport with a bare TCP socket, both sending 200,000 small frames to an
 * echo server on this machine and reading them back. Each round opens a connection of its own to a
 * new server, which runs in its own thread. Both sides keep to the same window of unanswered
 * frames, so the difference is what the transport adds.
 */
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>
#include <vector>

#include "bench/support/RatioBench.h"
#include "net/NetSystem.h"

using namespace VelmorGames::Network;

namespace {

constexpr int FRAMES = 200'000;
constexpr int FRAME_SIZE = 40;
// Bounds what is under way to 64 frames, or 2560 bytes, so neither side gets ahead by piling up
// data.
constexpr int IN_FLIGHT = 64;

[[noreturn]] void Fail(const char* what) {
    std::fprintf(stderr, "%s\n", what);
    std::exit(1);
}

// Sends back whatever it receives, for one connection.
class EchoServer {
public:
    EchoServer() {
        m_listener = socket(AF_INET, SOCK_STREAM, 0);
        m_address.sin_family = AF_INET;
        m_address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof m_address;
        // The port is still 0 here, so the system picks a free one, and getsockname() writes it
        // back for Port() and Address(). As listen() comes before the thread starts, a client may
        // connect before accept() is reached.
        if (bind(m_listener, Address(), size) || listen(m_listener, 1) ||
            getsockname(m_listener, Address(), &size)) {
            Fail("no echo server");
        }
        m_thread = std::thread([this] { Serve(); });
    }
    ~EchoServer() {
        // Serve() ends only when its client has gone, so whoever uses the server must close the
        // connection before it is destroyed.
        m_thread.join();
        close(m_listener);
    }
    sockaddr* Address() { return reinterpret_cast<sockaddr*>(&m_address); }
    int Port() const { return ntohs(m_address.sin_port); }

private:
    void Serve() {
        const int client = accept(m_listener, nullptr, nullptr);
        const int on = 1;
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        std::vector<char> bytes(1 << 16);
        for (ssize_t count; (count = recv(client, bytes.data(), bytes.size(), 0)) > 0;) {
            // send() may take only a part, so the rest follows from where it stopped.
            for (ssize_t sent = 0; sent < count;) {
                sent += send(client, bytes.data() + sent, size_t(count - sent), MSG_NOSIGNAL);
            }
        }
        close(client);
    }

    sockaddr_in m_address{};
    int m_listener = -1;
    std::thread m_thread;
};

std::vector<uint8_t> MakeFrame() {
    std::vector<uint8_t> frame(FRAME_SIZE);
    // The size includes these eight bytes, and the 1 is the number under which RunTransport()
    // registers its handler. The other 32 bytes stay zero.
    const int32_t header[] = {FRAME_SIZE, 1};
    std::memcpy(frame.data(), header, sizeof header);
    return frame;
}

// The transport, driven without pause: one frame out and one read with each drive.
void RunTransport(benchmark::State& state) {
    struct Counter : INetHandler {
        void OnRecvPacket(const NetPacket& packet) override { m_count += packet.GetDataSize() == FRAME_SIZE; }
        int m_count = 0;
    };
    const std::vector<uint8_t> frame = MakeFrame();
    for (auto _ : state) {
        EchoServer server;
        NetSystem system;
        Counter counter;
        system.RegisterHandler(1, &counter);
        const int id = system.CreateConnector("127.0.0.1", server.Port());
        system.StartConnector(id);
        // Connecting takes several drives, and nothing may be pushed before the connector is
        // valid.
        while (!system.IsValidConnector(id))
            system.DrivingConnector(0, 0);

        for (int sent = 0; counter.m_count < FRAMES;) {
            // Fills the window up again: 64 frames the first time, then as many as have come back,
            // until all are sent.
            for (; sent < FRAMES && sent - counter.m_count < IN_FLIGHT; sent++) {
                system.PushSendCacheRaw(id, frame.data(), FRAME_SIZE);
            }
            system.DrivingConnector(0, 0);
            system.OnUpdate(0, 0);
            if (!system.IsValidConnector(id)) Fail("the connection was lost");
        }
        system.Shutdown();
    }
}

// The same bytes in the same portions with nothing around them.
void RunBareSocket(benchmark::State& state) {
    const std::vector<uint8_t> frame = MakeFrame();
    std::vector<char> bytes(1 << 16);
    for (auto _ : state) {
        EchoServer server;
        const int client = socket(AF_INET, SOCK_STREAM, 0);
        const int on = 1;
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        if (connect(client, server.Address(), sizeof(sockaddr_in))) Fail("no connection");

        int64_t received = 0;
        for (int sent = 0; received < int64_t(FRAMES) * FRAME_SIZE;) {
            // Bytes may arrive in broken portions, and the division counts whole frames only: 100
            // bytes are 2 frames.
            const bool maySend = sent < FRAMES && sent - received / FRAME_SIZE < IN_FLIGHT;
            if (maySend) sent += send(client, frame.data(), FRAME_SIZE, MSG_NOSIGNAL) == FRAME_SIZE;
            // Waits only when nothing may be sent. Otherwise an empty socket returns at once with
            // -1, which the next line passes over, and the loop goes on sending.
            const ssize_t count = recv(client, bytes.data(), bytes.size(), maySend ? MSG_DONTWAIT : 0);
            if (count > 0) received += count;
        }
        close(client);
    }
}

}  // namespace

int main(int argc, char** argv) {
    bench::AddRatio("net.frames_both_ways", 2.0, RunTransport, RunBareSocket);
    return bench::RunRatios(argc, argv);
}
