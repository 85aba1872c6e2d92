/*
 * Checks the transport from its smallest part upwards: typed values in a byte buffer, packets and
 * system messages, dispatch to handlers, the limits on caches and connectors, and at last a whole
 * connection with a driver thread. The dispatch and limit tests need no socket, because
 * PushRecvCache puts a frame where OnUpdate looks for received ones. The last test alone uses Peer
 * and Transport, and there frames go out through the send cache, are echoed, and come back through
 * OnUpdate.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <thread>

#include "net/NetStream.h"
#include "net/Peer.h"
#include "protocol/chat_mail.h"
#include "protocol/login.h"

namespace VelmorGames::Network {
namespace {

using testing::ElementsAre;

TEST(NetStream, WritesAndReadsWithinItsBounds) {
    NetStream stream(8);
    EXPECT_TRUE(stream.BeginWrite(0));
    EXPECT_TRUE(stream.PushInt32(40));
    // Four of the eight bytes are taken, so eight more don't fit. The refused write leaves the
    // position alone, and the short lands right behind the 40.
    EXPECT_FALSE(stream.PushInt64(1));
    EXPECT_EQ(0, stream.PopInt32());  // nothing is valid before EndWrite
    EXPECT_TRUE(stream.PushInt16(-2));
    stream.EndWrite();
    // Low byte first: 40 takes four bytes, and -2 is 0xFFFE in two.
    EXPECT_THAT(stream.Dump(), ElementsAre(40, 0, 0, 0, 0xFE, 0xFF));

    EXPECT_EQ(40, stream.PeekInt32());
    EXPECT_EQ(40, stream.PopInt32());
    EXPECT_EQ(0, stream.PopInt32());  // two bytes are left, and stay
    EXPECT_EQ(-2, stream.PopInt16());

    NetStream text(16);
    text.BeginWrite(0);
    EXPECT_FALSE(text.PushFixedString({}, 4)) << "no text at all, not an empty one";
    // Padded to four characters of two bytes, the text fills half of the 16 bytes. Three numbers
    // would need 12 of the 8 that are left, two fit exactly.
    EXPECT_TRUE(text.PushFixedString(u"ab", 4));
    EXPECT_FALSE(text.PushArray<int32_t>(std::vector<int32_t>{1, 2, 3}, 3));
    EXPECT_TRUE(text.PushArray<int32_t>(std::vector<int32_t>{1, 2, 3}, 2));
    text.EndWrite();
    EXPECT_EQ(std::u16string(u"ab\0\0", 4), text.PopString(4));
    // Five characters need ten bytes and eight are left. The failed read takes nothing, so the
    // numbers behind it can still be read.
    EXPECT_FALSE(text.PopString(5));
    std::vector<int32_t> numbers(3);
    EXPECT_FALSE(text.PopInt32ArrayList(numbers, 3));
    EXPECT_TRUE(text.PopInt32ArrayList(numbers, 2));
    EXPECT_THAT(numbers, ElementsAre(1, 2, 0));
    EXPECT_FALSE(text.BeginWrite(17));
}

TEST(ConnectionEvents, CarryAsMuchTextAsTheFrameHolds) {
    struct Case {
        const char* m_what;
        std::string m_text;
        int m_frameLength;
        std::string m_read;
    };
    const std::string long102(102, 'a');
    const std::string long103(103, 'a');
    // The frame takes 24 bytes and the text, of which at most 104 travel: 103 bytes make 127, 104
    // make 128, and so do the 105 of the last case. Reading gives one byte less than travelled,
    // which would leave half of the two-byte letter there, so that goes altogether.
    const Case cases[] = {
        {"no text", "", 24, ""},
        {"three letters", "abc ", 28, "abc"},
        {"102 bytes", long102 + " ", 127, long102},
        {"103 bytes", long103 + " ", 128, long103},
        {"a character across the cut", long102 + "\u00e9 ", 128, long102},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        NetPacket packet;
        NetSystemMessage{.EventType = NetEvent::Lost, .Param1 = 7, .Param2 = 20, .Param3 = c.m_text}.Write(
            packet);
        EXPECT_EQ(c.m_frameLength, packet.GetDataSize());
        EXPECT_EQ(c.m_frameLength, packet.GetLogicLen());
        const auto event = NetSystemMessage::Read(packet);
        ASSERT_TRUE(event);
        EXPECT_EQ(NetEvent::Lost, event->EventType);
        EXPECT_EQ(7, event->Param1);
        EXPECT_EQ(20, event->Param2);
        EXPECT_EQ(c.m_read, event->Param3);

        // A frame that ends before its text does is none.
        std::vector<uint8_t> cut(packet.GetDataBuffer(), packet.GetDataBuffer() + c.m_frameLength - 1);
        // The length inside the frame still names the full size, while the packet now holds one
        // byte less.
        packet.FillDataBuffer(cut.data(), int(cut.size()));
        EXPECT_FALSE(NetSystemMessage::Read(packet));
    }
}

TEST(NetPacket, GrowsAndKeepsItsBounds) {
    NetPacket packet;
    const Codec::Bytes bytes(NetPacket::MAX_PACKET_LEN + 1);
    EXPECT_TRUE(packet.Build(bytes.data(), 5000));
    EXPECT_EQ(8192, packet.GetBufferSize());
    // Build refuses a length that FillDataBuffer takes below. A refused call leaves the earlier
    // 5000 bytes in place.
    EXPECT_FALSE(packet.Build(bytes.data(), NetPacket::MAX_PACKET_LEN));
    EXPECT_FALSE(packet.Build(bytes.data(), 0));
    EXPECT_FALSE(packet.FillDataBuffer(bytes.data(), NetPacket::MAX_PACKET_LEN + 1));
    EXPECT_EQ(5000, packet.GetDataSize());
    EXPECT_TRUE(packet.FillDataBuffer(bytes.data(), NetPacket::MAX_PACKET_LEN));
}

// Passes packets on to a callable, so that a test can write its handler as a lambda over its own
// variables.
struct Handler : INetHandler {
    explicit Handler(std::function<void(const NetPacket&)> take) : m_take(std::move(take)) {}
    void OnRecvPacket(const NetPacket& packet) override { m_take(packet); }
    std::function<void(const NetPacket&)> m_take;
};

TEST(Dispatcher, DeliversTheRestWhenAFrameCannotBeRead) {
    // The cipher belongs to ProtoHelper and not to the system, so it is set before the first
    // request is built.
    ProtoHelper::SetCipher("key", "iv");
    NetSystem system;
    std::vector<std::string> taken;
    Handler tokens([&](const NetPacket& packet) {
        taken.push_back(packet.GetLogicContext<Protocol::LoginByAuthTokenReq>().AuthToken);
    });
    Handler other([&](const NetPacket&) { taken.push_back("other"); });
    EXPECT_TRUE(system.RegisterHandler(Protocol::LoginByAuthTokenReq::MESSAGE_ID, &tokens));
    // An id has one handler at a time; the second is refused and the first stays.
    EXPECT_FALSE(system.RegisterHandler(Protocol::LoginByAuthTokenReq::MESSAGE_ID, &other));

    const auto receive = [&](const Codec::Bytes& frame) {
        EXPECT_TRUE(system.PushRecvCache(1, frame.data(), 0, int(frame.size())));
    };
    const auto token = [&](const char* text) {
        NetPacket packet;
        EXPECT_TRUE(packet.Build(Protocol::LoginByAuthTokenReq{.AuthToken = text, .ClientVersion = "1"}));
        receive({packet.GetDataBuffer(), packet.GetDataBuffer() + packet.GetDataSize()});
    };
    token("first");
    // Three frames that reach nobody's list: a body that was never enciphered, an id without a
    // handler, and five bytes where a header takes eight. None of them may keep "second" from its
    // handler.
    receive(Frame(Protocol::LoginByAuthTokenReq::MESSAGE_ID, "no cipher text"));
    receive(Frame(12345, "nobody's"));
    receive({5, 0, 0, 0, 1});
    token("second");
    system.OnUpdate(0, 0);
    EXPECT_THAT(taken, ElementsAre("first", "second"));

    // Any handler may be given to take the id back.
    EXPECT_TRUE(system.UnregisterHandler(Protocol::LoginByAuthTokenReq::MESSAGE_ID, &other));
    EXPECT_TRUE(system.RegisterHandler(Protocol::LoginByAuthTokenReq::MESSAGE_ID, &other));
    token("third");
    system.OnUpdate(0, 0);
    EXPECT_EQ("other", taken.back());
}

TEST(NetSystem, BoundsItsCachesAndConnectors) {
    NetSystem system;
    const Codec::Bytes frame = Frame(1, "");
    const int size = int(frame.size());
    // With <= this pushes one frame more than MAX_SEND_CACHE into either cache; only the next one
    // is refused.
    for (int i = 0; i <= NetSystem::MAX_SEND_CACHE; i++) {
        ASSERT_TRUE(system.PushSendCacheRaw(1, frame.data(), size));
        ASSERT_TRUE(system.PushRecvCache(1, frame.data(), 0, size));
    }
    EXPECT_FALSE(system.PushSendCacheRaw(1, frame.data(), size));
    EXPECT_FALSE(system.PushRecvCache(1, frame.data(), 0, size));
    // Gets in although the cache is full, so that a connection event isn't lost. Hence the + 2
    // below: one frame over the maximum, and this message.
    system.PushSystemMsg(1, {});
    NetPacketList received;
    system.SwapRecvCache(received);
    EXPECT_EQ(size_t(NetSystem::MAX_RECV_CACHE) + 2, received.size());
    // Large ones by their bytes, of which only those count that nobody has taken over yet.
    const Codec::Bytes large(NetPacket::MAX_PACKET_LEN);
    for (int round = 0; round < 2; round++) {
        received.clear();
        while (system.PushRecvCache(1, large.data(), 0, int(large.size()))) {
        }
        system.SwapRecvCache(received);
        EXPECT_EQ(NetSystem::MAX_RECV_BYTES / large.size(), received.size());
    }

    int last = 0;
    // Ids count up from 1, and one connector more than the maximum is let in. After that 0 means
    // refused.
    for (int i = 0; i <= NetSystem::MAX_CONNECTOR_NUM; i++)
        last = system.CreateConnector("127.0.0.1", 1);
    EXPECT_EQ(NetSystem::MAX_CONNECTOR_NUM + 1, last);
    EXPECT_EQ(0, system.CreateConnector("127.0.0.1", 1));
    system.DestroyConnector(last);
    // A freed place is filled under a new number, so the old id doesn't come to mean another
    // connection.
    EXPECT_EQ(last + 1, system.CreateConnector("127.0.0.1", 1));
}

// Both threads at work: the driver thread sends and receives while this one sends, asks and dispatches.
TEST(NetSystem, WorksWithItsDriverThread) {
    Peer peer;
    Transport transport;
    NetSystem& system = transport.m_system;
    const int id = transport.Connect(peer);
    // Connect has driven the system on this thread, so the driver thread is made only after it.
    ASSERT_TRUE(system.CreateDriverThread());

    constexpr int COUNT = 60;
    // Each frame is 12 bytes: eight of header and the four digits of 1000 to 1059.
    std::thread echo([&] {
        for (int i = 0; i < COUNT; i++)
            peer.Send(peer.Receive(12));
    });
    for (int i = 0; i < COUNT; i++) {
        const Codec::Bytes frame = Frame(1, std::to_string(1000 + i));
        EXPECT_TRUE(system.PushSendCacheRaw(id, frame.data(), int(frame.size())));
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_TRUE(transport.m_frames.empty());  // nothing moves before the start
    system.StartDriverThread();
    // Connect has cleared its own event, so one that comes now means trouble with the connection,
    // and waiting on would have no end.
    while (transport.m_frames.size() < COUNT && transport.m_events.empty()) {
        EXPECT_TRUE(system.IsValidConnector(id));
        // The recorder runs inside OnUpdate, so this thread alone touches the lists and they need
        // no lock.
        system.OnUpdate(0, 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Joined before the assertion, which may leave the test: destroying a thread that can still be
    // joined ends the process.
    echo.join();
    ASSERT_EQ(size_t(COUNT), transport.m_frames.size());
    for (int i = 0; i < COUNT; i++)
        EXPECT_EQ(std::to_string(1000 + i), transport.m_frames[size_t(i)].m_body);

    system.StopDriverThread();
    system.DestroyDriverThread();
    system.Shutdown();
    EXPECT_FALSE(system.IsValidConnector(id));
}

}  // namespace
}  // namespace VelmorGames::Network
