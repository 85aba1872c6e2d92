#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "codec/AESSerialize.h"
#include "codec/Compression.h"
#include "codec/Hex.h"
#include "codec/ProtoHelper.h"
#include "codec/RecordFiller.h"
#include "protocol/account.h"
#include "protocol/chat_mail.h"

using namespace VelmorGames;
using Codec::Bytes;
using Network::ProtoHelper;

namespace {

constexpr const char* KEY = "0123456789ABCDEF0123456789ABCDEF";
constexpr const char* IV = "a short iv";  // padded with spaces

class Frames : public testing::Test {
protected:
    Frames() { ProtoHelper::SetCipher(KEY, IV); }

    Network::NetMessage Decode(int32_t id, const Bytes& frame) const {
        return ProtoHelper::DecodeMessage(id, frame, static_cast<int32_t>(frame.size()), m_provider);
    }

    LibClientProtoProvider m_provider;
};

TEST_F(Frames, StandOnTheWireAsAgreed) {
    const Bytes frame = ProtoHelper::EncodeMessage(Protocol::S2CTimeSynchronizationAck{}, m_provider);
    ASSERT_EQ(frame.size(), 8u + 48u);
    EXPECT_EQ(Bytes(frame.begin(), frame.begin() + 8), FromHex("38 00 00 00 86 04 00 00"));
    const Bytes plain = Codec::Decipher(Codec::ByteView(frame).subspan(8), {KEY, "a short iv      "});
    EXPECT_EQ(plain, FromHex("00 01000000 FFFFFFFF 01000000 00000000 0F 01000000 04000000 02 08001000 0B"));

    EXPECT_EQ(ProtoHelper::EncodeMessage(Protocol::C2SHeartbeatReq{}, m_provider).size(), 40u);
    EXPECT_EQ(ProtoHelper::EncodeMessage(Protocol::C2SChatReadReq{.PlayerId = "a"}, m_provider).size(), 40u);

    const Bytes record = ProtoHelper::EncodeMessage(Protocol::ExpMultipleProto{}, m_provider);
    EXPECT_EQ(Bytes(record.begin() + 4, record.begin() + 8), FromHex("00 00 00 00")) << "no id of its own";
}

TEST_F(Frames, CarryEveryMessageOfTheCatalogue) {
    RecordFiller filler(4);
    for (const auto& [id, type] : m_provider.IDTypeMap()) {
        SCOPED_TRACE(type->m_name);
        const std::shared_ptr<void> message = type->m_make();
        filler.Fill(*type, message.get());
        const Network::NetMessage received =
            Decode(id, ProtoHelper::EncodeMessage(*type, message.get(), m_provider));
        ASSERT_EQ(received.m_type, type);
        EXPECT_TRUE(Codec::AreEqual(*type, message.get(), received.m_record.get()));
    }
}

TEST_F(Frames, AreRefusedWithTheMessagesName) {
    constexpr int32_t HEARTBEAT = Protocol::C2SHeartbeatReq::MESSAGE_ID;
    const Bytes good = ProtoHelper::EncodeMessage(Protocol::C2SHeartbeatReq{}, m_provider);
    EXPECT_FALSE(Decode(90000, good)) << "no such message";
    EXPECT_FALSE(Decode(HEARTBEAT, Bytes(7))) << "no room for a header";
    EXPECT_FALSE(ProtoHelper::DecodeMessage(HEARTBEAT, good, 49, m_provider)) << "longer than its buffer";

    const auto withBody = [](Bytes plain, const char* key) {
        Bytes frame = Codec::Encipher({plain}, {key, IV}, 8);
        return frame;
    };
    const Bytes heartbeat = AESSerialize::ObjectToBytes({});
    Bytes tooLong = heartbeat;
    tooLong[22] = 1;
    struct Case {
        const char* m_what;
        Bytes m_frame;
    };
    const Case cases[] = {
        {"no body", Bytes(good.begin(), good.begin() + 8)},
        {"half a block", Bytes(good.begin(), good.end() - 8)},
        {"another key", withBody(heartbeat, "another key")},
        {"no stored array", withBody(Bytes(28), KEY)},
        {"array longer than what is there", withBody(tooLong, KEY)},
        {"no message of this kind", withBody(AESSerialize::ObjectToBytes(FromHex("08")), KEY)},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        try {
            Decode(HEARTBEAT, c.m_frame);
            ADD_FAILURE() << "was read";
        } catch (const Codec::CodecError& failure) {
            EXPECT_STREQ(failure.what(), "Deserialize msg[2718, VelmorGames.Protocol.C2SHeartbeatReq] error");
            EXPECT_THROW(std::rethrow_if_nested(failure), Codec::CodecError);
        }
    }
}

TEST_F(Frames, TakeTheirCipherFromTheShippedConfiguration) {
    const Bytes frame = ProtoHelper::EncodeMessage(Protocol::C2SHeartbeatReq{}, m_provider);
    for (const char* json : {"", "[1]", R"({"WireKey": "k"})", R"({"WireKey": 1, "WireVector": "v"})"}) {
        EXPECT_FALSE(ProtoHelper::SetCipherFromConfig(json)) << json;
    }
    EXPECT_TRUE(Decode(Protocol::C2SHeartbeatReq::MESSAGE_ID, frame)) << "the old one is still there";

    EXPECT_TRUE(ProtoHelper::SetCipherFromConfig(R"({"UpdateVer": "1", "WireKey": "k", "WireVector": "v"})"));
    EXPECT_THROW(Decode(Protocol::C2SHeartbeatReq::MESSAGE_ID, frame), Codec::CodecError);
}

TEST(Compression, PacksAndRefuses) {
    const Bytes bytes(100000, 7);
    for (const Codec::Packing packing : {Codec::Packing::GZip, Codec::Packing::Deflate}) {
        const Bytes packed = Codec::Compress(bytes, packing);
        EXPECT_LT(packed.size(), 1000u);
        EXPECT_EQ(Codec::Decompress(packed, packing), bytes);
        EXPECT_EQ(Codec::Decompress(packed, packing, bytes.size()), bytes);
        EXPECT_THROW(Codec::Decompress(packed, packing, bytes.size() - 1), Codec::CodecError) << "too much";
        const Codec::ByteView cut(packed.data(), packed.size() - 10);
        EXPECT_THROW(Codec::Decompress(cut, packing), Codec::CodecError) << "cut short";
    }
    EXPECT_EQ(Codec::Decompress(Codec::Compress({})), Bytes());
    EXPECT_THROW(Codec::Decompress({}), Codec::CodecError);
    EXPECT_EQ(AESSerialize::DecompressToObject(AESSerialize::CompressedToBytes(bytes)), bytes);
}

}  // namespace
