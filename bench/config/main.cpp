/*
 * Compares loading the tables through ConfigManager with merely parsing the same bytes with
 * protobuf. LiveGame() first multiplies the shipped rows until there are at least 100,000, giving
 * each copy numbers of its own, and main makes sure that the result loads before anything is
 * timed.
 */
#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>

#include <fstream>
#include <iostream>
#include <iterator>

#include "bench/support/RatioBench.h"
#include "config/ConfigManager.h"
#include "tables/TableAssets.h"
#include "tables/players.pb.h"

using namespace VelmorGames;

namespace {

constexpr size_t ROWS_OF_A_LIVE_GAME = 100'000;
constexpr int32_t FIRST_ID = 1000;  // smaller numbers are levels, kinds and the like
// How far each copy's numbers move: 1001 becomes 15309643 in copy 2. An int32_t has room for 280
// such steps, so the number of copies must stay below that.
constexpr int32_t NEXT_COPY = 7'654'321;

// Owns only the bytes. The table entry belongs to the template registry and the prototype to
// protobuf's factory, so neither is freed here.
struct Asset {
    const Codec::TableAsset* m_table;
    Codec::Bytes m_bytes;
    const google::protobuf::Message* m_stock;
};

Codec::Bytes ReadShipped(std::string_view table) {
    std::ifstream file(VELMOR_SHIPPED "/Tables/" + std::string(table) + ".bytes", std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Writes the row as one more entry of repeated field 1: tag, length, content. The length is a
// varint with the low seven bits first, so 300 becomes 0xAC 0x02.
void AppendRow(Codec::Bytes& asset, const Codec::Bytes& row) {
    asset.push_back(0x0A);
    size_t length = row.size();
    for (; length >= 0x80; length >>= 7)
        asset.push_back(static_cast<uint8_t>(length | 0x80));
    asset.push_back(static_cast<uint8_t>(length));
    asset.insert(asset.end(), row.begin(), row.end());
}

// The row under another number, pointing to rows that have moved as far. False for tables that don't grow
// with the game: levels, qualities, professions.
bool Move(const Codec::RecordType& type, void* row, int32_t distance) {
    // The first field is taken as the row's own number, and one below FIRST_ID rules the row out
    // before anything in it is changed.
    if (type.Fields()[0].m_kind != Codec::FieldKind::Int32 || type.Fields()[0].In<int32_t>(row) < FIRST_ID)
        return false;
    for (const Codec::FieldType& field : type.Fields()) {
        if (field.m_kind != Codec::FieldKind::Int32 || field.IsList()) continue;
        int32_t& number = field.In<int32_t>(row);
        // Goes by size alone, so a plain amount of 1000 or more moves as well. Lists and other
        // kinds of field keep their values.
        if (number >= FIRST_ID) number += distance;
    }
    return true;
}

// The game's own tables, with every row that has a number of its own as often as it takes.
std::vector<Asset> LiveGame() {
    std::vector<Asset> assets;
    size_t rows = 0;
    for (const Codec::TableAsset& table : Template::AllTableAssets()) {
        if (!table.m_isLoaded) continue;
        const std::string name =
            "tables." + std::string(table.m_isSingle ? "GlobalConfigTemplate" : table.m_name);
        const auto* type = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(name);
        const auto* stock = google::protobuf::MessageFactory::generated_factory()->GetPrototype(type);
        assets.push_back({&table, ReadShipped(table.m_name), stock});
        if (!table.m_isSingle) rows += Codec::SplitRows(assets.back().m_bytes).size();
    }
    // Copies are made from this snapshot, because the assets grow meanwhile. Reading from them
    // would copy earlier copies again, and AppendRow() could move the buffer that the row views
    // point into.
    const std::vector<Asset> shipped = assets;
    // The total is checked only between whole rounds, so every table gets the same copies and the
    // sum may end above the goal.
    for (int32_t copy = 1; rows < ROWS_OF_A_LIVE_GAME; ++copy) {
        for (size_t i = 0; i < assets.size(); ++i) {
            if (shipped[i].m_table->m_isSingle) continue;
            const Codec::RecordType& type = *shipped[i].m_table->m_record;
            for (const Codec::ByteView bytes : Codec::SplitRows(shipped[i].m_bytes)) {
                const std::shared_ptr<void> row = type.m_make();
                Codec::DecodeInto(type, row.get(), bytes);
                // One row that can't move ends this table's turn, since its numbers are of the
                // small sort.
                if (!Move(type, row.get(), copy * NEXT_COPY)) break;
                AppendRow(assets[i].m_bytes, Codec::Encode(type, row.get()));
                ++rows;
            }
        }
    }
    return assets;
}

bool Load(const std::vector<Asset>& assets) {
    // Must come before Instance() is asked for, so that each load fills a new manager and not the
    // last one.
    ConfigManager::Renew();
    ConfigManager& config = ConfigManager::Instance();
    config.BeginLoad();
    for (const Asset& asset : assets)
        config.LoadAsset(asset.m_table->m_name, asset.m_bytes);
    return config.EndLoad(true);
}

}  // namespace

int main(int argc, char** argv) {
    const std::vector<Asset> assets = LiveGame();
    if (!Load(assets)) {
        std::cerr << "The tables can't be loaded.\n";
        return 1;
    }
    bench::AddRatio(
        "config.load_and_index", 1.5,
        [&](benchmark::State& state) {
            for (auto _ : state)
                Load(assets);
        },
        [&](benchmark::State& state) {
            for (auto _ : state) {
                for (const Asset& asset : assets) {
                    // Made and freed within the round, so protobuf pays for its memory as well.
                    const std::unique_ptr<google::protobuf::Message> table(asset.m_stock->New());
                    table->ParsePartialFromArray(asset.m_bytes.data(),
                                                 static_cast<int>(asset.m_bytes.size()));
                }
            }
        });
    return bench::RunRatios(argc, argv);
}
