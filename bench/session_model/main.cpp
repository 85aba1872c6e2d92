/*
 * Compares applying a player's whole state to the session model with decoding the same state from
 * bytes. main loads the shipped tables first, since FullState picks its pieces, heroes, items and
 * stages from them. The state is encoded once; one measurement then applies it to Me over and
 * over, and the other decodes the bytes.
 */
#include <fstream>
#include <iostream>
#include <iterator>

#include "bench/support/RatioBench.h"
#include "codec/Codec.h"
#include "config/ConfigManager.h"
#include "platform/log/Log.h"
#include "session/model/Me.h"
#include "tables/TableAssets.h"

using namespace VelmorGames;

namespace {

bool LoadTables() {
    ConfigManager& config = ConfigManager::Instance();
    config.BeginLoad();
    for (const Codec::TableAsset& table : Template::AllTableAssets()) {
        std::ifstream file(VELMOR_SHIPPED "/Tables/" + std::string(table.m_name) + ".bytes",
                           std::ios::binary);
        const Codec::Bytes bytes{std::istreambuf_iterator<char>(file), {}};
        // Each file is read, but only the tables marked as loaded are handed on. A file that can't
        // be opened gives empty bytes, without an error here.
        if (table.m_isLoaded) config.LoadAsset(table.m_name, bytes);
    }
    return config.EndLoad(true);
}

// A player with 300 heroes, 800 pieces and the whole campaign behind them.
Protocol::PlayerAllInfoProto FullState() {
    const ConfigManager& config = ConfigManager::Instance();
    std::vector<int32_t> pieces;
    // Tries each id of the range, as only the configuration knows which exist.
    for (int32_t id = 300000; id < 400000; ++id) {
        if (config.FindEquipValueTemplate(id)) pieces.push_back(id);
    }
    const RecordList<Template::HeroTemplateX> kinds = config.GetExposeHeroTemplates();

    Protocol::PlayerAllInfoProto state{.PlayerId = "100200300", .Name = "Veteran of the Lanes"};
    state.PropertyBaseInfo = {{.Level = 80, .Gold = 123456789012}};
    Protocol::PlayerBagInfoProto bag{.MaxCount = 2000};
    for (int32_t i = 1; i <= 800; ++i) {
        // Steps by seven through the known pieces and wraps around: with 1,000 of them, i = 150
        // takes place 1050 % 1000 = 50. There must be at least one piece, or the remainder would
        // divide by zero.
        const int32_t id = pieces[static_cast<size_t>(i) * 7 % pieces.size()];
        bag.EquipmentItems.push_back({.Id = id, .Index = i, .Exp = 50 * i, .Number = 1});
    }
    for (const auto& [id, item] : config.GetItemTemplateMap())
        bag.Items.push_back({.Id = id, .Index = id, .Number = 30});

    Protocol::PlayerHerosBagProto heroes{.MaxCount = 300};
    for (int32_t i = 0; i < 300; ++i) {
        // Goes round the kinds when there are fewer than 300.
        const Template::HeroTemplateX& kind = *kinds[static_cast<size_t>(i) % kinds.size()];
        Protocol::PlayerHeroPropertyInfoProto values{.Id = kind.Id, .Index = i + 1};
        // All thirteen values get the same numbers: with i = 10, a base of 1070 and 10 added.
        for (auto* value :
             {&values.Hp, &values.Attack, &values.Defense, &values.AttackRate, &values.CriticalRate,
              &values.CriticalDamage, &values.CriticalDefence, &values.MagicDefence, &values.Range,
              &values.Hit, &values.Dodge, &values.MoveRate, &values.Block}) {
            *value = {{.BaseValue = 1000 + 7 * i, .AdditionValue = i, .Multiplier = 10000}};
        }
        values.Level = 1 + i % 120;
        values.Quality = 1 + i % 8;
        Protocol::PlayerHeroInfoProto hero{.PropertyBaseInfo = values};
        for (const auto& skill : kind.Skills)
            hero.Skills.push_back({.Id = skill.SkillId, .Level = 1});
        // Gives 0 to 4 pieces by the hero's place: with i = 3, the indexes 7, 8 and 9.
        for (int32_t slot = 0; slot < i % 5 && slot < 4; ++slot)
            hero.Equips.push_back({.Id = pieces[0], .Index = i * 2 + slot + 1});
        heroes.HerosInfo.push_back(hero);
    }
    state.BagInfo = bag;
    state.HerosBagInfo = heroes;

    Protocol::QuestProto quest;
    for (const Template::DuplicateTemplateX* stage : config.GetDuplicateTemplates())
        quest.Duplicates.push_back({.DuplicateId = stage->ID, .Times = 1, .Star = 3});
    state.QuestInfo = {{.Normal = quest}};
    return state;
}

}  // namespace

int main(int argc, char** argv) {
    platform::Log::SetConsole(false);
    if (!LoadTables()) {
        std::cerr << "The tables can't be loaded.\n";
        return 1;
    }
    // Both live until main returns, as the measurements below hold them by reference.
    const Protocol::PlayerAllInfoProto state = FullState();
    const Codec::Bytes bytes = Codec::Encode(state);
    Me::Instance()->Initialize();

    // As after every reconnection; a first login has less to replace.
    bench::AddRatio(
        "session_model.apply_full_state", 3,
        [&](benchmark::State& run) {
            for (auto _ : run)
                Me::Instance()->FromProto(state);
        },
        [&](benchmark::State& run) {
            for (auto _ : run)
                benchmark::DoNotOptimize(Codec::Decode<Protocol::PlayerAllInfoProto>(bytes));
        });
    return bench::RunRatios(argc, argv);
}
