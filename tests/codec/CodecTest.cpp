/*
 * Checks that records are written and read in the protobuf wire format, and that damaged input
 * ends in a CodecError. Fixed byte strings settle the details, while records from a seeded
 * RecordFiller are compared with the stock protobuf library for every message and table type.
 * Further tests cover fields the schema doesn't list, enum values without a name, and the
 * catalogue that connects messages with their ids. Types are handled either as C++ templates or
 * through a RecordType, which makes, writes and compares records behind a void pointer.
 */
#include "codec/Codec.h"

#include <gmock/gmock.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <gtest/gtest.h>

#include <fstream>
#include <functional>

#include "codec/Hex.h"
#include "codec/ProtoProvider.h"
#include "codec/RecordFiller.h"
#include "protocol/account.h"
#include "protocol/chat_mail.h"
#include "protocol/heroes.h"
#include "protocol/login.h"
#include "tables/TableAssets.h"
#include "tables/heroes.h"

using namespace VelmorGames;
using namespace VelmorGames::Protocol;
using testing::HasSubstr;

namespace {

// A record, its bytes, and whether one gives the other.
struct Golden {
    // Records of different types fit into one array because the type is used up here: the record
    // is encoded at once, and the function keeps a copy of it to compare with whatever it decodes
    // later.
    template <class T>
    Golden(const char* what, T record, const char* hex)
        : m_what(what),
          m_hex(hex),
          m_written(Codec::Encode(record)),
          m_isReadBack([=](const Codec::Bytes& bytes) { return Codec::Decode<T>(bytes) == record; }) {}

    const char* m_what;
    const char* m_hex;
    Codec::Bytes m_written;
    std::function<bool(const Codec::Bytes&)> m_isReadBack;
};

TEST(Codec, WritesAndReadsTheAgreedBytes) {
    const Golden cases[] = {
        {"no fields, no bytes", C2SHeartbeatReq{}, ""},
        {"required zeros are written, empty lists are not", PlayerBagInfoProto{}, "10 00"},
        {"a negative number takes ten bytes", LoginBySessionTokenAck{.Result = -8},
         "08 F8 FF FF FF FF FF FF FF FF 01"},
        {"an empty text is written, an absent one is not", LoginByAuthTokenReq{.AuthToken = ""}, "0A 00"},
        {"optional texts only when not empty", LoginByAuthTokenAck{.NeedRedirect = true}, "08 00 10 01"},
        {"the whole unsigned range", LoginWithoutAuthenticationAck{.SessionId = UINT64_MAX},
         "08 00 10 FF FF FF FF FF FF FF FF FF 01"},
        {"any number where an enum only names values", PropertyChangeProto{.Type = 99},
         "08 63 10 00 18 00 20 00 28 00 30 00 38 00"},
        {"the same flag under its record's own number", PlayerHeroInfoProto{.IsHire = true},
         "30 00 38 01 48 00 50 00"},
        {"optional numbers only when not zero", PlayerHeroInfoExtProto{.IsHire = true}, "28 01 38 00 40 00"},
        {"lists one by one, in order", PlayerFormationItemInfoProto{.LeaderHeroIndexs = {1, 300}},
         "08 01 08 AC 02"},
        {"a record within a record", S2CPlayerPropertyInfoChangeNtf{.Property = PlayerPropertyInfoProto{}},
         "0A 18 08 00 10 00 18 00 20 00 28 00 30 00 48 00 50 00 58 00 60 00 68 00 70 00"},
    };
    for (const Golden& c : cases) {
        SCOPED_TRACE(c.m_what);
        // Both directions are checked, since a writer and a reader with the same mistake would
        // still agree with each other.
        EXPECT_EQ(c.m_written, FromHex(c.m_hex));
        EXPECT_TRUE(c.m_isReadBack(FromHex(c.m_hex)));
    }
}

// Messages and table rows together, so a type added to either list is covered by the tests below.
std::vector<const Codec::RecordType*> AllTypes() {
    std::vector<const Codec::RecordType*> types;
    for (const Codec::RecordType* type : AllMessages())
        types.push_back(type);
    for (const Codec::TableAsset& asset : Template::AllTableAssets())
        types.push_back(asset.m_record);
    return types;
}

// The same types in the stock library, from its own reading of the schema.
class StockRecords {
public:
    StockRecords() {
        std::ifstream file(VELMOR_SCHEMA_SET, std::ios::binary);
        google::protobuf::FileDescriptorSet schema;
        EXPECT_TRUE(schema.ParseFromIstream(&file));
        // A pool accepts a file only after the files it imports, so the schema set has to list
        // those first.
        for (const auto& part : schema.file())
            EXPECT_TRUE(m_pool.BuildFile(part));
    }
    std::unique_ptr<google::protobuf::Message> Make(const Codec::RecordType& type) {
        // The two packages are told apart by the message id: table rows have none.
        const std::string package = type.m_messageId != 0 ? "protocol." : "tables.";
        const auto* descriptor = m_pool.FindMessageTypeByName(package + std::string(type.m_name));
        return std::unique_ptr<google::protobuf::Message>(m_factory.GetPrototype(descriptor)->New());
    }

private:
    google::protobuf::DescriptorPool m_pool;
    // Declared after the pool it refers to, so it is destroyed first. The messages it makes must
    // in turn be gone before the factory.
    google::protobuf::DynamicMessageFactory m_factory{&m_pool};
};

TEST(Codec, AgreesWithTheStockLibraryOnEveryRecord) {
    RecordFiller filler(1);
    StockRecords stockRecords;
    for (const Codec::RecordType* type : AllTypes()) {
        SCOPED_TRACE(type->m_name);
        for (int round = 0; round < 20; ++round) {
            const std::shared_ptr<void> record = type->m_make();
            filler.Fill(*type, record.get());
            const Codec::Bytes written = Codec::Encode(*type, record.get());

            const auto stock = stockRecords.Make(*type);
            // The partial forms of reading and writing don't fail when a required field is
            // missing.
            ASSERT_TRUE(stock->ParsePartialFromArray(written.data(), static_cast<int>(written.size())));
            std::string unknown;
            // A field with a number or kind the schema doesn't know would end up here instead of
            // failing to parse.
            ASSERT_TRUE(stock->GetReflection()->GetUnknownFields(*stock).empty());
            const std::string rewritten = stock->SerializePartialAsString();
            // Equal bytes mean that the order of fields and the choice of which empty ones to
            // write agree too, not just the values.
            ASSERT_EQ(Codec::Bytes(rewritten.begin(), rewritten.end()), written);

            const std::shared_ptr<void> readBack = type->m_make();
            Codec::DecodeInto(*type, readBack.get(), written);
            ASSERT_TRUE(Codec::AreEqual(*type, record.get(), readBack.get()));
        }
    }
}

TEST(Codec, WritesLongLists) {
    PlayerFormationItemInfoProto formation;
    // As a negative number, -1 takes ten bytes and one more for its key; 7 takes two in all. Each
    // element has its own key, so the total is 65000 bytes.
    formation.LeaderHeroIndexs.assign(5000, -1);
    formation.HerosIndexList.assign(5000, 7);
    const Codec::Bytes written = Codec::Encode(formation);
    EXPECT_EQ(written.size(), 5000u * (11 + 2));
    EXPECT_EQ(Codec::Decode<PlayerFormationItemInfoProto>(written), formation);
}

TEST(Codec, ReadsWhatOtherWritersMaySend) {
    // The list comes first as a packed block of three bytes, holding 1 and 300, and then once more
    // as a single 5 behind another field. Our own writer doesn't pack, but a reader has to take
    // both and keep the order.
    const auto formation = Codec::Decode<PlayerFormationItemInfoProto>(FromHex("0A 03 01 AC 02 10 07 08 05"));
    EXPECT_EQ(formation.LeaderHeroIndexs, (std::vector{1, 300, 5})) << "packed and single numbers mixed";
    EXPECT_EQ(formation.HerosIndexList, std::vector{7});

    const auto twice =
        Codec::Decode<S2CPlayerPropertyInfoChangeNtf>(FromHex("0A 02 08 05 0A 04 10 02 08 06"));
    EXPECT_EQ(twice.Property->Level, 6) << "the last number holds";
    EXPECT_EQ(twice.Property->VipLevel, 2) << "a record in two parts is one record";

    const auto missing = Codec::Decode<ItemChangeProto>({});
    EXPECT_EQ(missing.Count, 0);
    EXPECT_FALSE(missing.HeroInfo);
    // A std::optional wouldn't check this access; here an absent record throws instead of giving a
    // wild reference.
    EXPECT_THROW(*missing.HeroInfo, std::bad_optional_access);

    // Each byte that can't belong to a character becomes one replacement mark, while the whole
    // character between them is kept.
    const auto broken = Codec::Decode<LoginByAuthTokenReq>(FromHex("0A 06 61 FF E5 A1 94 C0"));
    EXPECT_EQ(broken.AuthToken, "a\uFFFD塔\uFFFD") << "whatever comes in, texts are UTF-8";
}

TEST(Codec, KeepsFieldsItDoesNotKnow) {
    // Numbers 5 and 8 aren't used by a hero; 5 is a text here, 8 a group with a number in it.
    const Codec::Bytes received = FromHex("2A 01 78 30 04 43 08 01 44 38 00 48 00 50 00");
    auto hero = Codec::Decode<PlayerHeroInfoProto>(received);
    EXPECT_EQ(hero.SoulLinkIndex, 4);
    // Unknown fields take part in the comparison, so two records with equal known fields can still
    // differ.
    EXPECT_NE(hero, PlayerHeroInfoProto{.SoulLinkIndex = 4});
    // Nothing is lost, but the order changes: field 5 came first and is now written after the
    // known fields, together with the group.
    EXPECT_EQ(Codec::Encode(hero), FromHex("30 04 38 00 48 00 50 00 2A 01 78 43 08 01 44"));

    *hero.GetExtensionObject(false) = "";
    EXPECT_EQ(hero, PlayerHeroInfoProto{.SoulLinkIndex = 4});

    const auto row = Codec::Decode<Template::HeroTemplate>(FromHex("FA 3F 01 78 08 03"));
    EXPECT_EQ(row.Id, 3) << "tables skip them";
}

TEST(Codec, RefusesDamagedRecords) {
    struct Case {
        const char* m_what;
        const char* m_hex;
        const char* m_why;
    };
    // A length close to the largest number is the hard case: added to the current position it
    // would wrap round and look small. A nested record is bounded by the one that holds it, even
    // if more bytes follow.
    const Case cases[] = {
        {"record longer than the rest", "2A 05 30", "cut short"},
        {"length near the end of the range", "2A FF FF FF FF FF FF FF FF FF 01", "cut short"},
        {"record longer than what holds it", "2A 02 12 05 00 00 00 00 00", "cut short"},
        {"number without an end", "10 FF", "cut short"},
        {"number of eleven bytes", "10 FF FF FF FF FF FF FF FF FF FF 01", "endless"},
        {"field 0", "00 00", "no field number"},
        {"another kind of value", "12 00", "ItemChangeProto.Id"},
        {"unlisted enum value", "08 0A", "ItemChangeProto.Type: 10"},
        {"end of a group that never began", "7C", "no such kind"},
        {"group that never ends", "7B 08 01", "cut short"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // Written out instead of EXPECT_THROW, because the message has to name the right reason as
        // well.
        try {
            Codec::Decode<ItemChangeProto>(FromHex(c.m_hex));
            ADD_FAILURE() << "was read";
        } catch (const Codec::CodecError& failure) {
            EXPECT_THAT(failure.what(), HasSubstr(c.m_why));
        }
    }
    // Each byte opens one more group inside the last. The depth has to be limited, or reading them
    // one within another would use up the stack.
    EXPECT_THROW(Codec::Decode<ItemChangeProto>(Codec::Bytes(100000, 0x7B)), Codec::CodecError)
        << "deep groups";
}

TEST(Codec, NeverReadsPastACutOrChangedRecord) {
    RecordFiller filler(2);
    std::mt19937 random(3);
    for (const Codec::RecordType* type : AllTypes()) {
        const std::shared_ptr<void> record = type->m_make();
        filler.Fill(*type, record.get());
        Codec::Bytes bytes = Codec::Encode(*type, record.get());
        for (int round = 0; round < 50 && !bytes.empty(); ++round) {
            // The remainder is below the size, so at least one byte is cut off. An empty record
            // has to be left out, as there is no remainder by 0.
            Codec::Bytes damaged(bytes.begin(), bytes.begin() + random() % bytes.size());
            // Flips a single bit somewhere in what is left.
            if (!damaged.empty()) damaged[random() % damaged.size()] ^= 1 << random() % 8;
            // Without spare room behind the last byte, a memory checker can notice a read that
            // goes even one too far.
            damaged.shrink_to_fit();
            try {
                // The damage may happen to leave a readable record, so success is fine and so is a
                // CodecError. Another exception or a crash fails the test.
                Codec::DecodeInto(*type, type->m_make().get(), damaged);
            } catch (const Codec::CodecError&) {
            }
        }
    }
}

TEST(Codec, RefusesToWriteUnlistedEnumValues) {
    // The default of an enum field is 0 even where the enum has no such member, so a forgotten
    // field is noticed on writing instead of by the receiver.
    EXPECT_THROW(Codec::Encode(SellItemProto{}), Codec::CodecError) << "no member 0: has to be set";
    EXPECT_NO_THROW(Codec::Encode(SellItemProto{.Type = SellItemProto::ItemType{1}}));
    EXPECT_THROW(Codec::Encode(S2CKickNtf{.Type = S2CKickNtf::TypeEnum{4}}), Codec::CodecError);
}

TEST(ProtoProvider, HoldsTheWholeCatalogue) {
    const LibClientProtoProvider provider;
    EXPECT_GE(provider.IDTypeMap().size(), 381u) << "some have been lost";
    // Looks each type up backwards, which also shows that no type is listed under two ids.
    for (const auto& [id, type] : provider.IDTypeMap())
        EXPECT_EQ(provider.GetIdByType(*type), id);
    for (const int32_t id : {0, 5, 90000})
        EXPECT_EQ(provider.GetTypeById(id), nullptr) << id;
    EXPECT_EQ(provider.GetTypeById(90003)->FullName(), "Skarn.LibClient.Protocol.CCMSGConnectionFailure");
    EXPECT_EQ(provider.GetIdByType(S2CBindFacebookAck::RECORD_TYPE), 2922);
    // A record that is only a part of others has no id of its own and gives 0.
    EXPECT_EQ(provider.GetIdByType(ThingProto::RECORD_TYPE), 0);
    EXPECT_EQ(LibClientProtoProvider::MsgId_C2SChatReq, 1346);
    EXPECT_EQ(Codec::MessageId<C2SChatReq>(), 1346);
}

TEST(RecordType, NamesEnumMembers) {
    EXPECT_EQ(Codec::EnumName(S2CChatAck::ResultCode::GM), "GM");
    // A value without a member gives an empty name, not an error, so it can be printed as it
    // comes.
    EXPECT_EQ(Codec::EnumName(S2CChatAck::ResultCode{50}), "");
    EXPECT_EQ(GetEnumType(S2CChatAck::ResultCode{}).Find("Success")->m_value, 1);
}

}  // namespace
