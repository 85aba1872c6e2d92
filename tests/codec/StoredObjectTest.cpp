#include "codec/StoredObject.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "codec/Base64.h"
#include "codec/Hex.h"
#include "protocol/records.h"

using namespace VelmorGames;
using Codec::Bytes;
using Codec::CodecError;
using Codec::ReadStored;
using Codec::WriteStored;

namespace sample {

constexpr const char* LIBRARY = "Sample, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null";

enum class Mode { Story = 1, Arena = 7 };

struct Unit {
    uint64_t m_id = 0;
    std::vector<int32_t> m_skills;
    bool operator==(const Unit&) const = default;
};

struct Event {
    virtual ~Event() = default;
};
struct Spawn : Event {
    std::shared_ptr<Unit> m_unit;
    float m_x = 0;
};
struct Over : Event {};

struct Frame {
    uint32_t m_number = 0;
    std::list<std::shared_ptr<Event>> m_events;
};

struct Report {
    std::string m_token, m_seed;
    Mode m_mode = Mode::Story;
    std::vector<std::shared_ptr<Unit>> m_units;
    std::vector<Frame> m_frames;
    int32_t m_notStored = 5;
};

void DescribeStored(Codec::StoredClass<Mode>& c) {
    c.Name("Sample.Mode", LIBRARY);
}
void DescribeStored(Codec::StoredClass<Unit>& c) {
    c.Name("Sample.Unit", LIBRARY);
    c.Member("Id", &Unit::m_id);
    c.Member("Skills", &Unit::m_skills);
}
void DescribeStored(Codec::StoredClass<Spawn>& c) {
    c.Name("Sample.Spawn", LIBRARY);
    c.Member("Unit", &Spawn::m_unit);
    c.Member("X", &Spawn::m_x);
}
void DescribeStored(Codec::StoredClass<Over>& c) {
    c.Name("Sample.Over", LIBRARY);
}
void DescribeStored(Codec::StoredClass<Event>& c) {
    c.Name("Sample.Event", LIBRARY);
    c.Kinds<Spawn, Over>();
}
void DescribeStored(Codec::StoredClass<Frame>& c) {
    c.Name("Sample.Frame", LIBRARY);
    c.Member("Number", &Frame::m_number);
    c.Member("Events", &Frame::m_events);
}
void DescribeStored(Codec::StoredClass<Report>& c) {
    c.Name("Sample.Report", LIBRARY);
    c.Member("Token", &Report::m_token);
    c.Member("Seed", &Report::m_seed);
    c.Member("Mode", &Report::m_mode);
    c.Member("Units", &Report::m_units);
    c.Member("Frames", &Report::m_frames);
}

}  // namespace sample

namespace {

// A list as the runtime's formatter writes it, with room for four and the rest of its buffer behind it.
const std::string LIST_CLASS =
    "System.Collections.Generic.List`1[[System.Int32, mscorlib, Version=4.0.0.0, Culture=neutral, "
    "PublicKeyToken=b77a5c561934e089]]";

Bytes Join(std::initializer_list<Bytes> parts) {
    Bytes all;
    for (const Bytes& part : parts)
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

Bytes StoredList(const char* sizes, const char* items) {
    return Join(
        {FromHex("00 01000000 FFFFFFFF 01000000 00000000 04 01000000 7E"),
         Bytes(LIST_CLASS.begin(), LIST_CLASS.end()),
         FromHex("03000000 06 5F6974656D73 05 5F73697A65 08 5F76657273696F6E 07 00 00 08 08 08 09 02000000"),
         FromHex(sizes), FromHex(items), FromHex("0B")});
}

TEST(StoredObjects, ShareTheRuntimesFormForLists) {
    EXPECT_EQ(WriteStored(std::vector<int32_t>{1, -2}),
              StoredList("02000000 02000000", "0F 02000000 02000000 08 01000000 FEFFFFFF"));

    const Bytes roomy =
        Join({StoredList("01000000 09000000", "0F 02000000 04000000 08 07000000 00000000 00000000 00000000"),
              Bytes(50)});
    EXPECT_EQ(ReadStored<std::vector<int32_t>>(roomy), std::vector<int32_t>{7});
    EXPECT_EQ(ReadStored<std::vector<std::string>>(roomy), std::nullopt) << "a list of another class";
    EXPECT_EQ(ReadStored<std::vector<int32_t>>(WriteStored(std::vector<int32_t>{})), std::vector<int32_t>{});
}

TEST(StoredObjects, KeepMapsAndTheirKinds) {
    const std::map<std::string, int32_t> map{{"a", 1}, {"塔", -5}};
    EXPECT_EQ((ReadStored<std::map<std::string, int32_t>>(WriteStored(map))), map);
    const std::map<int32_t, std::vector<std::string>> nested{{3, {"x", "", "x"}}, {4, {}}};
    EXPECT_EQ((ReadStored<std::map<int32_t, std::vector<std::string>>>(WriteStored(nested))), nested);
    EXPECT_EQ((ReadStored<std::map<int32_t, int32_t>>(WriteStored(map))), std::nullopt);
}

TEST(StoredObjects, KeepSharedObjectsSharedAndEventsInTheirKind) {
    const auto unit = std::make_shared<sample::Unit>(sample::Unit{UINT64_MAX, {4, 5}});
    const auto spawn = std::make_shared<sample::Spawn>();
    spawn->m_unit = unit;
    spawn->m_x = 1.5f;
    const sample::Report report{"token",
                                "token",
                                sample::Mode::Arena,
                                {unit},
                                {{0, {spawn, std::make_shared<sample::Over>(), spawn}}, {9, {}}}};

    const Bytes bytes = WriteStored(report);
    const auto read = ReadStored<sample::Report>(bytes);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->m_token, "token");
    EXPECT_EQ(read->m_seed, "token");
    EXPECT_EQ(read->m_mode, sample::Mode::Arena);
    EXPECT_EQ(read->m_notStored, 5);
    ASSERT_EQ(read->m_units.size(), 1u);
    EXPECT_EQ(*read->m_units[0], *unit);

    ASSERT_EQ(read->m_frames.size(), 2u);
    EXPECT_EQ(read->m_frames[1].m_number, 9u);
    const auto& events = read->m_frames[0].m_events;
    ASSERT_EQ(events.size(), 3u);
    const auto readSpawn = std::dynamic_pointer_cast<sample::Spawn>(events.front());
    ASSERT_TRUE(readSpawn);
    EXPECT_EQ(readSpawn->m_x, 1.5f);
    EXPECT_EQ(readSpawn->m_unit, read->m_units[0]) << "one unit, not a copy";
    EXPECT_EQ(events.back(), events.front());
    EXPECT_TRUE(std::dynamic_pointer_cast<sample::Over>(*std::next(events.begin())));

    const std::string text(bytes.begin(), bytes.end());
    EXPECT_EQ(text.find("token"), text.rfind("token")) << "written once";
}

TEST(StoredObjects, CarryProtocolRecords) {
    Protocol::PlayerSummaryInfoProto summary{
        .PlayerId = "12", .Name = "", .LastLoginTime = INT64_MAX, .GuildInfo = {{.Id = 3, .Name = "Owls"}}};
    summary.Gender = Protocol::GenderEnum::Other;
    summary.FormationShow = {{.HeroIndex = 1, .Equips = {7, 8}}, {}};
    const Bytes bytes = WriteStored(summary);
    EXPECT_EQ(ReadStored<Protocol::PlayerSummaryInfoProto>(bytes), summary);
    const std::string text(bytes.begin(), bytes.end());
    EXPECT_THAT(text, testing::HasSubstr("VelmorGames.Protocol.PlayerSummaryInfoProto+GuildInfoProto"));
    EXPECT_THAT(text, testing::HasSubstr("_HeadIconId"));
}

TEST(StoredObjects, RefuseWhatIsNotSound) {
    struct Case {
        const char* m_what;
        Bytes m_bytes;
    };
    const Bytes header = FromHex("00 01000000 FFFFFFFF 01000000 00000000");
    const Case cases[] = {
        {"nothing", {}},
        {"no end", header},
        {"no root", Join({header, FromHex("0B")})},
        {"more used than there is",
         StoredList("03000000 00000000", "0F 02000000 02000000 08 01000000 02000000")},
        {"negative count", StoredList("FFFFFFFF 00000000", "0F 02000000 00000000 08")},
        {"length beyond the end", StoredList("01000000 00000000", "0F 02000000 FFFFFF7F 08 01000000")},
        {"items that aren't there", StoredList("01000000 00000000", "0F 03000000 01000000 08 01000000")},
        {"two objects of one id", StoredList("01000000 00000000", "0F 01000000 01000000 08 01000000")},
        {"elements of another kind", StoredList("01000000 00000000", "11 02000000 01000000 0A")},
        {"nulls without end", StoredList("00000000 00000000", "10 02000000 FFFFFF7F 0E FFFFFF7F")},
        {"arrays within arrays without end", Join({header, Bytes(5000, 0x10)})},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        EXPECT_THROW(ReadStored<std::vector<int32_t>>(c.m_bytes), CodecError);
    }
}

TEST(StoredObjects, CannotGrowBeyondMeasure) {
    // Every list holds its successor many times over.
    using Deep = std::vector<std::vector<std::vector<std::vector<std::string>>>>;
    Codec::StoredWriter writer;
    Codec::StoredValue inner = writer.Text(std::string(1000, 'x'));
    const auto wrap = [&]<class Element>() {
        const std::vector<Codec::StoredValue> same(1000, inner);
        inner = writer.List(Codec::StoredAs<Element>::Name(), Codec::StoredAs<Element>::Type(), same);
    };
    wrap.operator()<std::string>();
    wrap.operator()<std::vector<std::string>>();
    wrap.operator()<std::vector<std::vector<std::string>>>();
    wrap.operator()<std::vector<std::vector<std::vector<std::string>>>>();
    writer.m_graph.m_root = inner;
    EXPECT_THROW(ReadStored<Deep>(writer.m_graph.Write()), CodecError);
}

TEST(Base64, RoundTripsAndRefuses) {
    for (const char* text : {"", "a", "ab", "abc", "abcd"}) {
        const Codec::ByteView bytes = Codec::AsBytes(text);
        EXPECT_EQ(Codec::FromBase64(Codec::ToBase64(bytes)), Bytes(bytes.begin(), bytes.end()));
    }
    EXPECT_EQ(Codec::ToBase64(FromHex("FB FF 01 02")), "+/8BAg==");
    for (const char* text : {"abc", "ab=c", "a===", "ab\nc", "abc ", "===="}) {
        EXPECT_THROW(Codec::FromBase64(text), CodecError) << text;
    }
}

}  // namespace
