/*
 * Runs the network system against a local peer over real sockets. Transport drives the system and
 * collects frames and events; Peer sends raw bytes, reads, closes or resets. The tests cover
 * cutting the stream into frames, sending in parts, the single event for a loss or failed connect,
 * slow name lookups, and the reuse of connectors. Most wait with RunUntil and then run a few
 * rounds more, so that a surplus event would show.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <future>
#include <stdexcept>
#include <thread>

#include "net/Peer.h"

namespace VelmorGames::Network {
namespace {

using testing::ElementsAre;
using testing::StartsWith;

// Takes the left side by value and appends to that copy, so neither operand changes and frames can
// be strung together.
Codec::Bytes operator+(Codec::Bytes a, const Codec::Bytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TEST(Connector, CutsTheStreamIntoFramesInOrder) {
    Peer peer;
    Transport transport;
    transport.Connect(peer);

    const std::string large(300'000, 'x');  // more than one read holds
    // The length comes first, low byte first, and counts its own four bytes: 5 leaves one byte,
    // too few for an id.
    const Codec::Bytes withoutId = {5, 0, 0, 0, 'a'};
    // An id kept for the system's own events, sent here from outside. It must be neither delivered
    // nor raised as an event, so six frames sent make five received.
    const Codec::Bytes foreignEvent = Frame(NetSystemMessage::SYSTEM_MESSAGE_ID, std::string(16, '\0'));
    const Codec::Bytes stream =
        Frame(1, "one") + Frame(2, "") + withoutId + foreignEvent + Frame(3, large) + Frame(1, "last");
    // The first frames byte by byte, the rest in one go.
    for (size_t at = 0; at < 40; at++) {
        peer.Send({stream[at]});
        transport.Run(1);
    }
    peer.Send({stream.begin() + 40, stream.end()});

    ASSERT_TRUE(transport.RunUntil([&] { return transport.m_frames.size() >= 5; }));
    const auto& frames = transport.m_frames;
    EXPECT_EQ("one", frames[0].m_body);
    EXPECT_EQ(2, frames[1].m_id);
    EXPECT_EQ(0, frames[2].m_id);  // too short to have one
    EXPECT_EQ(large, frames[3].m_body);
    EXPECT_EQ("last", frames[4].m_body);
    // Neither the short frame nor the foreign event may cost the connection.
    EXPECT_TRUE(transport.m_events.empty());
}

TEST(Connector, ResumesFramesThatWereSentInPart) {
    Peer peer;
    Transport transport;
    const int id = transport.Connect(peer);

    // A frame of the full permitted size; several of them are more than the socket takes while
    // nobody reads.
    const Codec::Bytes large = Frame(7, std::string(NetPacket::MAX_PACKET_LEN - 8, 'y'));
    const Codec::Bytes small = Frame(8, "after it");
    for (const Codec::Bytes& frame : {large, large, large, large, small}) {
        EXPECT_TRUE(transport.m_system.PushSendCacheRaw(id, frame.data(), int(frame.size())));
    }
    transport.Run(20);  // until the socket takes no more
    EXPECT_GT(transport.m_system.GetConnector(id)->GetSendQueueSize(), 1);

    Codec::Bytes received;
    // Reading needs its own thread, because this one has to keep driving the transport for the
    // queue to empty.
    std::thread reader([&] { received = peer.Receive(4 * large.size() + small.size()); });
    EXPECT_TRUE(
        transport.RunUntil([&] { return transport.m_system.GetConnector(id)->GetSendQueueSize() == 0; }));
    // The bytes belong to the reader until it is joined; comparing them earlier would be a race.
    reader.join();
    // Compared as a whole, so a failure doesn't print the contents of all the large frames.
    EXPECT_TRUE(received == large + large + large + large + small);
}

TEST(Connector, TellsEachLossOnce) {
    struct Case {
        const char* m_what;
        std::function<void(Peer&, NetSystem&, int id)> m_do;
        int m_error;
    };
    // Makes an action that holds its own copy of the bytes, as the list passed in is gone by the
    // time it runs.
    const auto sends = [](Codec::Bytes bytes) {
        return [bytes](Peer& peer, NetSystem&, int) { peer.Send(bytes); };
    };
    // The length is read with its sign: four bytes of 255 are -1. The bytes 1, 0, 16, 0 make 16 *
    // 65536 + 1 = 1048577, one more than a MiB. 10054 is the Windows number for a reset
    // connection.
    const Case cases[] = {
        {"closed by the server", [](Peer& peer, NetSystem&, int) { peer.Close(); }, -1},
        {"reset by the server", [](Peer& peer, NetSystem&, int) { peer.Reset(); }, 10054},
        {"length 0", sends({0, 0, 0, 0}), -1},
        {"length below 0", sends({255, 255, 255, 255}), -1},
        {"length above a MiB", sends({1, 0, 16, 0}), -1},
        {"too many frames queued",
         [](Peer&, NetSystem& system, int id) {
             const Codec::Bytes frame = Frame(1, "");
             for (int i = 0; i < 80; i++) {
                 // Each push is still accepted, even past the limit; the loss shows only once the
                 // transport runs.
                 EXPECT_TRUE(system.PushSendCacheRaw(id, frame.data(), int(frame.size())));
             }
         },
         -1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Peer peer;
        Transport transport;
        const int id = transport.Connect(peer);
        c.m_do(peer, transport.m_system, id);
        EXPECT_TRUE(transport.RunUntil([&] { return !transport.m_system.GetConnector(id); }));
        // Some rounds after the connector has gone, to catch a loss that is told twice.
        transport.Run(3);
        ASSERT_EQ(1u, transport.m_events.size());
        EXPECT_EQ(NetEvent::Lost, transport.m_events[0].EventType);
        EXPECT_EQ(id, transport.m_events[0].Param1);
        EXPECT_EQ(c.m_error, transport.m_events[0].Param2);
    }
}

TEST(Connector, TellsWhyItCouldNotConnect) {
    struct Case {
        const char* m_what;
        const char* m_address;
        bool m_isCreated;
        int m_error;
        const char* m_text;
    };
    // A refused connector exists and has an id, while a failed lookup gives 0. Both must still
    // report the failure through exactly one event.
    const Case cases[] = {
        {"refused", "127.0.0.1", true, NET_ERR_CONNECT_EXCEPTION, "10061|"},
        {"no such host", "nowhere.test", false, NET_ERR_GET_HOST_EXCEPTION, "no such host"},
    };
    int closedPort;
    {
        // The temporary peer ends with this statement, leaving the number of a port on which it no
        // longer listens.
        closedPort = Peer().Port();
    }
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Transport transport;
        // The lookup throws on any call, so the refused case also shows that a numeric address
        // goes without one.
        transport.m_system.SetHostLookup(
            [](const std::string&) -> std::string { throw std::runtime_error("no such host"); });
        const int id = transport.m_system.CreateConnector(c.m_address, closedPort);
        EXPECT_EQ(c.m_isCreated, id != 0);
        // For the unknown host the id is 0, and starting that must not add a second event.
        transport.m_system.StartConnector(id);
        EXPECT_TRUE(transport.RunUntil([&] { return !transport.m_events.empty(); }));
        transport.Run(3);
        ASSERT_EQ(1u, transport.m_events.size());
        EXPECT_EQ(NetEvent::Lost, transport.m_events[0].EventType);
        EXPECT_EQ(c.m_error, transport.m_events[0].Param2);
        EXPECT_THAT(transport.m_events[0].Param3, StartsWith(c.m_text));
    }
}

TEST(Connector, GivesUpOnAServerThatNeverAnswers) {
    Peer peer(0);
    // The first link takes the room the peer has and stays open through the test, so the second
    // gets no answer.
    Transport first;
    first.m_system.StartConnector(first.m_system.CreateConnector("127.0.0.1", peer.Port()));
    ASSERT_TRUE(first.RunUntil([&] { return !first.m_events.empty(); }));

    Transport transport;
    transport.m_system.StartConnector(transport.m_system.CreateConnector("127.0.0.1", peer.Port()));
    // After this many rounds it must still be waiting; only later does it give up.
    transport.Run(NetConnector::CLIENT_CONNECTING_RETRY);
    EXPECT_TRUE(transport.m_events.empty());
    ASSERT_TRUE(transport.RunUntil([&] { return !transport.m_events.empty(); }));
    EXPECT_EQ(NET_ERR_CONNECT_POLL_TIMEOUT, transport.m_events[0].Param2);
}

TEST(Connector, ResolvesNamesWithoutHoldingTheOthersUp) {
    Peer peer;
    Transport transport;
    transport.Connect(peer);
    std::promise<void> frameHasCome;
    // The lookup blocks until the promise is kept. The future is shared because a std::function
    // must be copyable, which a plain future isn't.
    transport.m_system.SetHostLookup([come = frameHasCome.get_future().share()](const std::string&) {
        come.wait();
        return std::string("127.0.0.1");
    });
    transport.m_system.CreateDriverThread();
    transport.m_system.StartDriverThread();

    std::thread creating([&] { EXPECT_NE(0, transport.m_system.CreateConnector("slow.test", 1)); });
    peer.Send(Frame(1, "meanwhile"));
    // The time limit keeps the test from hanging if the lookup does hold up the frames.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(2000);
    while (transport.m_frames.empty() && std::chrono::steady_clock::now() < end) {
        transport.m_system.OnUpdate(0, 0);
    }
    // Only an expectation, as leaving the test here would destroy a thread that hasn't been joined
    // and end the program.
    EXPECT_EQ(1u, transport.m_frames.size());
    // Must come before the join: the creating thread waits for this very promise.
    frameHasCome.set_value();
    creating.join();
    transport.m_system.OnUpdate(0, 0);
    EXPECT_TRUE(transport.m_events.empty());
}

TEST(Connector, GivesUpOnANameThatTakesTooLong) {
    Transport transport;
    // Declared after the transport and so destroyed before it. A broken promise ends the wait as
    // well, which releases a lookup still hanging at the end.
    std::promise<void> answer;
    transport.m_system.SetHostLookup(
        [answer = answer.get_future().share()](const std::string&) {
            answer.wait();
            return std::string("127.0.0.1");
        },
        20);
    // The caller gets 0 when the limit of 20 runs out, but the reason arrives only as an event
    // with the next update.
    EXPECT_EQ(0, transport.m_system.CreateConnector("slow.test", 1));
    transport.m_system.OnUpdate(0, 0);
    ASSERT_EQ(1u, transport.m_events.size());
    EXPECT_EQ(NET_ERR_GET_HOST_TIMEOUT, transport.m_events[0].Param2);
}

TEST(Connector, IsReusedWithoutItsOldFrames) {
    Peer peer;
    Transport transport;
    const int id = transport.Connect(peer);
    const Codec::Bytes stale = Frame(1, "stale");
    {
        // PushRaw goes to the connector directly, past the system, so the caller holds the lock.
        // The frame stays queued, as nothing runs before the connector is destroyed.
        const std::lock_guard lock(transport.m_system.GetConnectorLock());
        EXPECT_TRUE(transport.m_system.GetConnector(id)->PushRaw(stale.data(), 0, int(stale.size())));
    }
    const int made = NetConnector::GetStat().CreateCount;
    transport.m_system.DestroyConnector(id);
    transport.Run(1);
    ASSERT_EQ(1u, transport.m_events.size());
    EXPECT_EQ(NetEvent::Closed, transport.m_events[0].EventType);

    const int next = transport.Connect(peer);
    // The object is used again, since CreateCount stays the same, but under a higher id. An old id
    // therefore can't reach the new link.
    EXPECT_GT(next, id);
    EXPECT_EQ(made, NetConnector::GetStat().CreateCount);
    const Codec::Bytes fresh = Frame(1, "fresh");
    transport.m_system.PushSendCacheRaw(next, fresh.data(), int(fresh.size()));
    transport.Run(2);
    // A stale frame would have come first and taken the place of these bytes.
    EXPECT_EQ(fresh, peer.Receive(fresh.size()));

    // One that somebody still holds must not turn into another link under their hands.
    const std::shared_ptr<NetConnector> held = transport.m_system.GetConnector(next);
    transport.m_system.DestroyConnector(next);
    transport.Connect(peer);
    EXPECT_FALSE(held->IsConnected());
    // With the old one still held, a new connector had to be made.
    EXPECT_EQ(made + 1, NetConnector::GetStat().CreateCount);
}

TEST(Connector, ClientsAreNeverReused) {
    Peer peer;
    Transport transport;
    auto client = std::make_shared<NetClient>(transport.m_system, "127.0.0.1", peer.Port());
    ASSERT_TRUE(client->Connect());
    EXPECT_TRUE(transport.RunUntil([&] { return client->IsConnected(); }));
    const std::weak_ptr<NetClient> gone = client;
    // The system lets go first, then the test drops its own pointer. If a pool had kept the
    // client, the weak pointer would still find it.
    transport.m_system.DestroyConnector(client->GetConnectorId());
    client = nullptr;
    EXPECT_TRUE(gone.expired());
}

// Counts the entries of /proc/self/fd. The descriptor opened for the listing is in there too, but
// it is so in both counts and cancels out.
size_t OpenDescriptors() {
    return size_t(std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}));
}

TEST(Connector, TenThousandConnectsLeaveNothingBehind) {
    Peer peer;
    Transport transport;
    // A few rounds first, so that whatever is kept for reuse exists before the counts are taken.
    for (int i = 0; i < 3; i++)
        transport.m_system.DestroyConnector(transport.Connect(peer));
    peer.Reset();
    const size_t descriptors = OpenDescriptors();
    const int packets = NetPacket::GetPackCount();
    const int connectors = NetConnector::GetStat().CreateCount;
    for (int i = 0; i < 10'000; i++) {
        const int id = transport.Connect(peer);
        // In odd rounds the peer breaks the link before the connector is destroyed, in even rounds
        // only afterwards, so both orders are checked for leaks.
        if (i % 2) peer.Reset();
        transport.m_system.DestroyConnector(id);
        peer.Reset();
    }
    EXPECT_EQ(descriptors, OpenDescriptors());
    EXPECT_EQ(packets, NetPacket::GetPackCount());
    EXPECT_EQ(connectors, NetConnector::GetStat().CreateCount);
}

}  // namespace
}  // namespace VelmorGames::Network
