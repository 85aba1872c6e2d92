/*
 * Feeds arbitrary bytes to the codec's readers under libFuzzer and aborts when what was read does
 * not survive being written and read again. The first byte of an input picks the reader and the
 * rest is its body. WriteSeed lays its files out the same way, so the numbers passed to it must
 * match the cases in TryReader. CodecError and std::invalid_argument count as refused input and
 * are swallowed at the entry point, while a broken round trip ends in Require.
 */
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "codec/AESSerialize.h"
#include "codec/Base64.h"
#include "codec/Compression.h"
#include "codec/ProtoProvider.h"
#include "codec/SessionToken.h"
#include "codec/StoredObject.h"
#include "protocol/records.h"
#include "tables/TableAssets.h"

using namespace VelmorGames;
using Codec::ByteView;

// Shared objects of several kinds, as reports hold them.
struct Deed {
    // Makes Deed polymorphic, so that code holding a Deed pointer can tell whether a Step or a
    // Call stands behind it.
    virtual ~Deed() = default;
};
struct Step : Deed {
    int32_t m_length = 0;
};
struct Call : Deed {
    std::string m_name;
    std::map<int64_t, double> m_numbers;
};

void DescribeStored(Codec::StoredClass<Deed>& c) {
    c.Kinds<Step, Call>();
}
void DescribeStored(Codec::StoredClass<Step>& c) {
    c.Name("Step", Codec::MAIN_LIBRARY);
    c.Member("Length", &Step::m_length);
}
void DescribeStored(Codec::StoredClass<Call>& c) {
    c.Name("Call", Codec::MAIN_LIBRARY);
    c.Member("Name", &Call::m_name);
    c.Member("Numbers", &Call::m_numbers);
}

namespace {

using Deeds = std::map<int32_t, std::shared_ptr<Deed>>;

// Aborts instead of throwing, so that a failed check cannot pass for refused input in the catch
// clauses below. The length goes to printf because a string_view need not end in a zero.
void Require(bool isTrue, std::string_view what) {
    if (isTrue) return;
    std::fprintf(stderr, "%.*s\n", static_cast<int>(what.size()), what.data());
    std::abort();
}

// What can be read can be written and read back, unless an enum without a member 0 was left out.
void TryRecord(const Codec::RecordType& type, ByteView bytes) {
    // The shared_ptr<void> keeps the deleter it was made with, so the record is freed as its real
    // type.
    const std::shared_ptr<void> record = type.m_make();
    Codec::DecodeInto(type, record.get(), bytes);
    const Codec::Bytes written = Codec::Encode(type, record.get());
    const std::shared_ptr<void> again = type.m_make();
    Codec::DecodeInto(type, again.get(), written);
    // Compares the two records and not the bytes, so input that spells the same record differently
    // from Encode is still accepted.
    Require(Codec::AreEqual(type, record.get(), again.get()), type.m_name);
}

template <class T>
void TryStored(ByteView bytes) {
    if (const std::optional<T> object = Codec::ReadStored<T>(bytes)) {
        // A second read that yields nothing compares unequal to the object, so it fails the check
        // as well.
        Require(Codec::ReadStored<T>(Codec::WriteStored(*object)) == object, "stored object");
    }
}

void TryDeeds(ByteView bytes) {
    const std::optional<Deeds> deeds = Codec::ReadStored<Deeds>(bytes);
    if (!deeds) return;
    const Codec::Bytes written = Codec::WriteStored(*deeds);
    // Comparing the maps would compare pointers, which differ after each read. Their written form
    // is compared instead: writing, reading and writing again must give the same bytes.
    Require(Codec::WriteStored(*Codec::ReadStored<Deeds>(written)) == written, "shared objects");
}

void TryReader(uint8_t reader, ByteView bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // The remainder lets any first byte reach a reader: 5 and 17 both lead to TryDeeds. Cases
    // without a Require look only for crashes and unexpected exceptions.
    switch (reader % 12) {
        case 0:
            return TryStored<Protocol::PlayerSummaryInfoProto>(bytes);
        case 1:
            return TryStored<std::map<int32_t, std::vector<std::string>>>(bytes);
        case 2:
            return TryStored<std::vector<std::list<int32_t>>>(bytes);
        case 3:
            Codec::Decompress(bytes, Codec::Packing::GZip, 1 << 20);
            return;
        case 4:
            SessionToken::GetSessionObject(text);
            return;
        case 5:
            return TryDeeds(bytes);
        case 6:
            Codec::FromBase64(text);
            return;
        case 7: {
            const Codec::Bytes array = AESSerialize::BytesToObject(bytes);
            // Stricter than the other round trips, since the input itself must come back byte for
            // byte.
            return Require(std::ranges::equal(AESSerialize::ObjectToBytes(array), bytes), "byte array");
        }
        case 8:
            Codec::SplitRows(bytes);
            return;
        default: {
            if (bytes.size() < 2) return;
            // Two bytes, low one first, choose the record type: 44 and 1 give 44 + 256 = 300,
            // which is then wrapped to the size of the list. Remainder 9 takes a table, 10 and 11
            // a message.
            const size_t index = bytes[0] + bytes[1] * 256u;
            const auto messages = Protocol::AllMessages();
            const auto tables = Template::AllTableAssets();
            const bool isMessage = reader % 12 != 9;
            const Codec::RecordType& type =
                isMessage ? *messages[index % messages.size()] : *tables[index % tables.size()].m_record;
            return TryRecord(type, bytes.subspan(2));
        }
    }
}

void WriteSeed(const std::filesystem::path& file, uint8_t reader, const Codec::Bytes& bytes) {
    std::ofstream out(file, std::ios::binary);
    out.put(static_cast<char>(reader));
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
}

}  // namespace

// "--seeds FOLDER" writes sound input of each kind, for the hunt to begin with.
extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    // libFuzzer calls this once before the first input. Other arguments are left to it by
    // returning 0; seed writing ends in std::exit, so no fuzzing follows.
    if (*argc != 3 || std::string_view((*argv)[1]) != "--seeds") return 0;
    const std::filesystem::path folder = (*argv)[2];
    std::filesystem::create_directories(folder);

    Protocol::PlayerSummaryInfoProto summary{.PlayerId = "12", .Name = "塔", .GuildInfo = {{.Id = 3}}};
    summary.FormationShow = {{.HeroIndex = 1, .Equips = {7, 8}}};
    WriteSeed(folder / "stored-record", 0, Codec::WriteStored(summary));
    WriteSeed(folder / "stored-map", 1,
              Codec::WriteStored(std::map<int32_t, std::vector<std::string>>{{1, {"a", "b"}}, {2, {}}}));
    WriteSeed(folder / "stored-lists", 2, Codec::WriteStored(std::vector<std::list<int32_t>>{{1, 2}, {}}));
    WriteSeed(folder / "packed", 3, Codec::Compress(Codec::Encode(summary)));
    const auto call = std::make_shared<Call>();
    call->m_name = "Bruna";
    call->m_numbers = {{1, 0.5}};
    // One Call under keys 1 and 3, a Step and a null pointer cover sharing, both kinds and absence
    // in a single seed.
    WriteSeed(folder / "stored-shared", 5,
              Codec::WriteStored(Deeds{{1, call}, {2, std::make_shared<Step>()}, {3, call}, {4, nullptr}}));
    WriteSeed(folder / "base64", 6, {'Q', 'U', 'J', 'D', 'R', 'A', '=', '='});
    WriteSeed(folder / "byte-array", 7, AESSerialize::ObjectToBytes(Codec::AsBytes("abc")));
    const Codec::ByteView token = Codec::AsBytes("a|1||b|2021-1-1-0-0||||c,d");
    WriteSeed(folder / "token", 4, {token.begin(), token.end()});
    std::exit(0);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Without this, data[0] would be read from an empty input. A single byte is fine and gives its
    // reader an empty view.
    if (size == 0) return 0;
    try {
        TryReader(data[0], {data + 1, size - 1});
    } catch (const Codec::CodecError&) {
    } catch (const std::invalid_argument&) {
    }
    return 0;
}
