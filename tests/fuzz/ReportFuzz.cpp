/*
 * Fuzzes the stored form of battle reports: what Decompress accepts must be storable, and that
 * stored form must not change when it is read and stored again. The fuzzer works on unpacked
 * bytes, so each input is packed before it goes to BattleReport, and the seed is unpacked before
 * it is written.
 */
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "battle/report/BattleReport.h"
#include "codec/Compression.h"
#include "platform/log/Log.h"

using namespace VelmorGames;

namespace {

// Every kind of entry, and objects that stand in it twice.
BattleReport Sample() {
    BattleReport report;
    report.BattleToken = report.Seed = "battle-1";
    const auto actor = std::make_shared<ActorData>();
    actor->ActorId = 1;
    actor->Skills = {{1040010, 1}};
    report.m_actors = {actor};
    const auto spawn = std::make_shared<SpawnData>();
    // The same actor is already in m_actors, so the report refers to one object from two places.
    spawn->ActorData = actor;
    report.Enquene(spawn);
    report.Sample(1);
    const auto putOn = std::make_shared<ActorPutOnCommand>();
    // putOn is queued twice on purpose, as a second object that occurs more than once.
    for (const ActorCommandPtr& command : {ActorCommandPtr(putOn), ActorCommandPtr(putOn),
                                           ActorCommandPtr(std::make_shared<ActorPutOffCommand>()),
                                           ActorCommandPtr(std::make_shared<ActorUseAbilityCommand>()),
                                           ActorCommandPtr(std::make_shared<ActorStandByCommand>())}) {
        report.Enquene(command);
    }
    report.Sample(2);
    report.Enquene(PositionData{1, 2, 3, 4});
    report.Enquene(RotationData{1, 2, 3, 4});
    report.Enquene(PropertyData{1, PropertyType::Hp, 5});
    report.Enquene(PromptData{1, 5, true});
    report.Enquene(AttackData{1, AbilityIndex::Active, 2});
    report.Enquene(CombatStatusData{1, true});
    report.SampleGameOver(BattleResult::Win);
    report.Sample(3);
    return report;
}

}  // namespace

// "--seeds FOLDER" writes a sound report, unpacked, for the hunt to begin with.
extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    // Stands before the argument check so that it holds for fuzzing runs too, not just for writing
    // seeds.
    platform::Log::SetConsole(false);
    if (*argc != 3 || std::string_view((*argv)[1]) != "--seeds") return 0;
    const std::filesystem::path folder = (*argv)[2];
    std::filesystem::create_directories(folder);
    const Codec::Bytes bytes = Codec::Decompress(*Sample().Compress());
    std::ofstream out(folder / "report", std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // std::exit does not destroy local objects, so without this close the buffered bytes could be
    // missing from the file.
    out.close();
    std::exit(0);
}

// What can be read can be stored again, and stays the same from then on.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        // Packing here lets changed bytes reach the report reader itself instead of mostly failing
        // in decompression.
        const auto report = BattleReport::Decompress(Codec::Compress({data, size}));
        if (!report) return 0;
        const auto written = report->Compress();
        // The input is not compared with the first stored form, which may differ from it. From
        // that form on, one more round must give the same result.
        if (!written || BattleReport::Decompress(*written)->Compress() != written) std::abort();
    } catch (const Codec::CodecError&) {
    }
    return 0;
}
