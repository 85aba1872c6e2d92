/*
 * Checks that a battle's record survives packing and unpacking, that bad records are refused, and
 * that a good one can steer the same battle again. Fight plays a whole battle in a BattleLab and
 * keeps its packed record, checksums, result and story. Recorded does so once by hand and lends
 * the outcome to both suites, which only read it. Small builds a tiny report that the tests change
 * before packing. A lab that gets a readable record in its options follows it by itself until
 * someone takes over; with an unreadable one it stays in manual play.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "battle/ArenaLab.h"
#include "battle/BattleLab.h"
#include "battle/actors/ActorManager.h"
#include "battle/report/BattleReport.h"
#include "codec/Compression.h"
#include "codec/StoredObject.h"

namespace VelmorGames {
namespace {

using testing::Gt;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

using Bytes = std::vector<uint8_t>;
// Needs at least PVEPlayer::USUAL_HERO_LIMIT names, because one test fills the field by index up
// to that limit. The first name is the hero who is left out in
// WithoutOneHeroTheOthersDoWhatTheyDid.
constexpr const char* LINEUP[] = {"Bruna", "Brock", "Leandro", "Odile", "Isolde", "Vesper"};
constexpr int STAGE = 530101;  // supplies

// --- As the server keeps it

struct Fought {
    Bytes m_record;
    std::vector<uint32_t> m_checksums;  // every second
    BattleResult m_result;
    std::string m_story;
};
// An empty m_record in the options means a battle by hand, played to its end by the lab. With a
// record the player has to be in auto fight at once, and the lab merely lets time pass until there
// is a result.
Fought Fight(const BattleLab::Options& options) {
    BattleLab lab(STAGE, options);
    for (const char* hero : LINEUP)
        lab.Recruit(hero);
    Fought fought;
    // Has to be set before time runs, or the first checksums would be lost. The lambda holds
    // fought by reference, so it is only good while this function runs.
    lab.OnSecond = [&] {
        fought.m_checksums.push_back(lab.Checksum());
        // By hand, somebody is called back once.
        if (!options.m_record.empty() || fought.m_checksums.size() != 30) return;
        // Returning right after the first hero in combat makes it exactly one call back. On the
        // second run this branch is skipped, so the same call back can only come from the record.
        for (Hero* hero : lab.m_player.GetHeroList()) {
            if (hero->IsInCombat()) return static_cast<void>(lab.m_player.PutOff(hero, false));
        }
    };
    if (options.m_record.empty()) {
        EXPECT_TRUE(lab.PlayToTheEnd());
    } else {
        EXPECT_TRUE(lab.m_player.IsAutoFight());
        // The 700 bounds the wait, so that a battle which never gets decided fails here instead of
        // hanging.
        EXPECT_TRUE(lab.RunUntil([&] { return lab.m_player.BattleResult() != BattleResult::Unknown; }, 700));
    }
    lab.Run(0.1f);
    fought.m_result = lab.m_player.BattleResult();
    fought.m_story = lab.Story();
    // If packing fails the record is left empty, and Fight would take that for a battle by hand
    // when it is passed in again.
    fought.m_record = lab.m_player.GetBattleReport()->Compress().value_or(Bytes());
    return fought;
}
// Never below 1, even if the stage recommends less. The recording and the later fights both use
// it, so the heroes are equally strong in each.
int Level() {
    return std::max(1, BattleLab::RecommendedLevel(STAGE));
}
// Fought on the first call and kept for the rest of the run, since a whole battle is slow to play.
// Tests that expect the same course must pass the same seed, 3, and the same Level().
const Fought& Recorded() {
    static const Fought s_fought = Fight({.m_seed = 3, .m_heroLevel = Level()});
    return s_fought;
}

TEST(ReportTest, ComesBackAsItWasStored) {
    const Bytes& packed = Recorded().m_record;
    const auto report = BattleReport::Decompress(packed);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->LevelId, STAGE);
    EXPECT_EQ(report->BattleResult, Recorded().m_result);
    EXPECT_THAT(report->m_actors, SizeIs(Gt(std::size(LINEUP))));
    // Counts through m_actors in step with the spawns: the n-th spawn in the frames must point to
    // the n-th actor. With too many spawns at() throws, and the comparison after the loop finds
    // actors who never spawned.
    size_t spawned = 0;
    for (const FrameData& frame : report->m_data) {
        for (const Entity& entity : frame.Snapshoots) {
            const auto* const spawn = std::get_if<std::shared_ptr<SpawnData>>(&entity);
            if (!spawn) continue;
            EXPECT_EQ((*spawn)->ActorData, report->m_actors.at(spawned++)) << "one object, in both places";
        }
    }
    EXPECT_EQ(spawned, report->m_actors.size());
    const size_t frames = report->Length();
    // A report that was unpacked ignores new entries and samples. Both its length and its packed
    // bytes have to stay as they were.
    report->Enquene(GameOver{});
    report->Sample(1'000'000);
    EXPECT_EQ(report->Length(), frames) << "it is for watching only";
    EXPECT_EQ(report->Compress(), packed);
    // Clearing the lowest set bit leaves zero only for a power of two: 256 & 255 is 0, but 384 &
    // 383 is 256. So the unpacked size must be a power of two.
    EXPECT_THAT(Codec::Decompress(packed),
                SizeIs(testing::Truly([](size_t size) { return (size & (size - 1)) == 0; })));
}

// One hero, one creep and a few frames.
BattleReport Small() {
    BattleReport report;
    report.BattleToken = report.Seed = "t";
    // Number 1 is the hero and number 2 the creep. The tests rely on it: m_actors[0] is the hero,
    // m_actors[1] the creep, and the commands below are given to actor 1.
    for (const auto& [id, type] : {std::pair{1, ActorType::Hero}, {2, ActorType::Creep}}) {
        const auto actor = std::make_shared<ActorData>();
        actor->ActorId = static_cast<uint64_t>(id);
        actor->ActorType = type;
        actor->ConfigId = BattleLab::IdOf(type == ActorType::Hero ? "Odile" : "Snicker");
        actor->RaceType = type == ActorType::Hero ? ActorRace::Red : ActorRace::Blue;
        actor->Health = actor->Attack = 100;
        actor->LaneId = type == ActorType::Hero ? 0 : 1;
        // Two skills of level 1 with neighbouring numbers: a ConfigId of 12 would give 120 and
        // 121.
        actor->Skills = {{actor->ConfigId * 10, 1}, {actor->ConfigId * 10 + 1, 1}};
        report.m_actors.push_back(actor);
        const auto spawn = std::make_shared<SpawnData>();
        // The spawn shares the actor object with m_actors. A test that changes a field through
        // m_actors changes the spawned actor too, while setting the m_actors entry to null leaves
        // the spawn intact.
        spawn->ActorData = actor;
        spawn->px = 2500;
        spawn->pz = 5500;
        report.Enquene(spawn);
    }
    // Both spawns are queued before this first sample, so they lie together in m_data[0] as
    // Snapshoots[0] and Snapshoots[1], where the tests reach for them.
    report.Sample(10);
    const auto putOn = std::make_shared<ActorPutOnCommand>();
    putOn->ActorId = 1;
    putOn->AreaType = AreaType::Placement;
    putOn->x = 1;
    putOn->y = 4;
    report.Enquene(putOn);
    report.Sample(200);
    const auto cast = std::make_shared<ActorUseAbilityCommand>();
    cast->ActorId = 1;
    cast->Index = AbilityIndex::Active;
    report.Enquene(cast);
    report.Sample(400);
    report.SampleGameOver(BattleResult::Win);
    report.Sample(401);
    report.Frames();
    return report;
}
// Finds the first command of type T in the order of the frames. The reference points into the
// report, so writing through it changes what will be packed; it must not outlive the report.
template <class T>
T& CommandOf(BattleReport& report) {
    for (FrameData& frame : report.m_data) {
        for (Entity& entity : frame.Snapshoots) {
            auto* const command = std::get_if<ActorCommandPtr>(&entity);
            if (T* const found = command ? dynamic_cast<T*>(command->get()) : nullptr) return *found;
        }
    }
    // A missing command is a mistake in the test itself, and throwing makes it fail rather than go
    // on with an unchanged report.
    throw std::logic_error("no such command");
}
// Overwrites the first occurrence in the unpacked bytes and packs them again. The name must occur,
// and both names must be equally long, because nothing is moved and the stored length stays as it
// is; the two names used below have 17 letters each.
Bytes Renamed(std::string_view from, std::string_view to) {
    Bytes bytes = Codec::Decompress(*Small().Compress());
    const auto at = std::search(bytes.begin(), bytes.end(), from.begin(), from.end());
    std::ranges::copy(to, at);
    return Codec::Compress(bytes);
}

TEST(ReportTest, ADamagedOneIsRefusedAndTheBattleFoughtByHand) {
    // Each case starts from a fresh Small(), so one change can't leak into the next. The report
    // must still be packable after the change, as the result is dereferenced unchecked.
    const auto changed = [](const std::function<void(BattleReport&)>& change) {
        BattleReport report = Small();
        change(report);
        return *report.Compress();
    };
    const Bytes whole = *Small().Compress();
    struct Case {
        const char* m_what;
        Bytes m_record;
    };
    // The cases go from bytes that can't be unpacked, through stored data that is no report, to
    // reports whose contents contradict themselves. The 65 << 20 zeros are 65 MiB that pack very
    // small, so only the unpacked size can give them away. std::get<7> picks the SpawnData by its
    // place in Entity and has to follow if the variant is reordered.
    const Case cases[] = {
        {"no packed data", {1, 2, 3}},
        {"cut short", {whole.begin(), whole.begin() + static_cast<ptrdiff_t>(whole.size() / 2)}},
        {"nothing in it", Codec::Compress(Bytes(256))},
        {"something else", Codec::Compress(Codec::WriteStored(std::map<int32_t, int32_t>{{1, 2}}))},
        {"unpacks to far too much", Codec::Compress(Bytes(size_t{65} << 20))},
        {"a class that reports don't have", Renamed("ActorPutOnCommand", "ActorPutInCommand")},
        {"an actor twice", changed([](auto& r) { r.m_actors.push_back(r.m_actors[0]); })},
        {"two actors of one id", changed([](auto& r) { r.m_actors[1]->ActorId = 1; })},
        {"nobody among the actors", changed([](auto& r) { r.m_actors[1] = nullptr; })},
        {"nobody who comes",
         changed([](auto& r) { std::get<7>(r.m_data[0].Snapshoots[0])->ActorData = nullptr; })},
        {"frames in disorder", changed([](auto& r) { std::swap(r.m_data[0], r.m_data[1]); })},
        {"more skills than anybody has", changed([](auto& r) { r.m_actors[0]->Skills.resize(1000); })},
        {"more monsters than any battle has", changed([](auto& r) {
             // Adds 3990 copies of the creep, numbered 10 to 3999. The numbers are all different,
             // so the record is refused for its many actors and not for a repeated id.
             for (uint64_t id = 10; id < 4000; ++id) {
                 r.m_actors.push_back(std::make_shared<ActorData>(*r.m_actors[1]));
                 r.m_actors.back()->ActorId = id;
             }
         })},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // The lab is built with the bad record and has to drop it right away: no auto fight,
        // exactly one warning in the log, and a battle that can still be played by hand.
        BattleLab lab(STAGE, {.m_record = c.m_record});
        EXPECT_FALSE(lab.m_player.IsAutoFight());
        EXPECT_THAT(lab.m_platform.Log.Lines(platform::LogKind::Warning), SizeIs(1));
        lab.Recruit("Odile");
        lab.Run(1);
        EXPECT_EQ(lab.m_player.GetBattleState(), BattleState::Playing);
    }
}

// Their frames' linked lists bear the name of plain ones.
TEST(ReportTest, OldOnesCanBeRead) {
    // Only the beginning of the type name is exchanged and the rest is left standing. The old text
    // is 12 bytes longer than ours, so each replacement moves everything behind it and the length
    // in front has to grow by 12.
    constexpr std::string_view OURS =
        "System.Collections.Generic.LinkedList`1[[VelmorGames.TowerDefense.Entity";
    constexpr std::string_view OLD =
        "System.Collections.Generic.List`1[[VelmorGames.TowerDefense.ActorSystem.ActorCommand";
    Bytes bytes = Codec::Decompress(*Small().Compress());
    int renamed = 0;
    // The counter goes up after each replacement but not on the break, so it ends as the number of
    // names changed.
    for (auto at = bytes.begin();; ++renamed) {
        at = std::search(at, bytes.end(), OURS.begin(), OURS.end());
        // Works for lengths from 128 to 16383, which take two bytes with the low seven bits first.
        // A length of 200 is stored as 200 and 1: 200 % 128 is 72, plus 128 gives 200. With 12
        // more it is 212, written as 84 + 128 = 212 and again 1.
        if (at == bytes.end()) break;
        // Before a text stands its length, seven bits in a byte.
        const size_t length = size_t{at[-2]} % 128 + size_t{at[-1]} * 128 + OLD.size() - OURS.size();
        at[-2] = static_cast<uint8_t>(length % 128 + 128);
        at[-1] = static_cast<uint8_t>(length / 128);
        // The length is written before this, while the iterator is still good. Erasing and
        // inserting may invalidate it, so both results are taken over. The next search starts at
        // the inserted text, which doesn't contain ours, so the loop moves on.
        at = bytes.erase(at, at + std::ssize(OURS));
        at = bytes.insert(at, OLD.begin(), OLD.end());
    }
    // Without this the test would pass on unchanged bytes if the type name were ever spelled
    // differently.
    EXPECT_GT(renamed, 0);
    const auto report = BattleReport::Decompress(Codec::Compress(bytes));
    ASSERT_TRUE(report);
    EXPECT_EQ(report->Length(), Small().Length());
    EXPECT_EQ(CommandOf<ActorPutOnCommand>(*report).y, 4);
}

// Sound in itself, but nothing that a battle would write. Whatever can't be done is left out.
TEST(ReportTest, StrangeNumbersHarmNobody) {
    // The negative -HUGE still fits an int, so the cases themselves don't overflow; only the code
    // that calculates with these values is put to the test.
    constexpr int HUGE = std::numeric_limits<int>::max();
    struct Case {
        const char* m_what;
        std::function<void(BattleReport&)> m_change;
    };
    // The first case changes nothing and shows that the rest fail, if they do, because of their
    // change. These records must be accepted, unlike the damaged ones above, and the battle has to
    // go on in spite of them.
    const Case cases[] = {
        {"as it should be", [](auto&) {}},
        {"a cell beyond the field", [](auto& r) { CommandOf<ActorPutOnCommand>(r).x = -7; }},
        {"a cell far beyond the field", [](auto& r) { CommandOf<ActorPutOnCommand>(r).y = HUGE; }},
        {"a skill that nobody has",
         [](auto& r) { CommandOf<ActorUseAbilityCommand>(r).Index = AbilityIndex(HUGE); }},
        {"a skill below all",
         [](auto& r) { CommandOf<ActorUseAbilityCommand>(r).Index = AbilityIndex(-HUGE); }},
        {"a target that isn't there",
         [](auto& r) {
             // Both fields are needed: the flag makes the skill aim at a unit, and 77 is neither
             // of the two actors, 1 and 2.
             CommandOf<ActorUseAbilityCommand>(r).UseFlag = AbilityUseFlag::ToUnit;
             CommandOf<ActorUseAbilityCommand>(r).TargetId = 77;
         }},
        {"a monster put on like a hero", [](auto& r) { CommandOf<ActorPutOnCommand>(r).ActorId = 2; }},
        {"an unknown hero", [](auto& r) { r.m_actors[0]->ConfigId = HUGE; }},
        {"a hero as a monster", [](auto& r) { r.m_actors[0]->ActorType = ActorType::Creep; }},
        {"a monster as a hero", [](auto& r) { r.m_actors[1]->ActorType = ActorType::Hero; }},
        {"no such kind", [](auto& r) { r.m_actors[1]->ActorType = ActorType(HUGE); }},
        {"an unknown lane", [](auto& r) { r.m_actors[1]->LaneId = HUGE; }},
        {"unknown skills", [](auto& r) { r.m_actors[0]->Skills = {{-1, -1}, {HUGE, HUGE}}; }},
        {"a skill of no such level", [](auto& r) { r.m_actors[0]->Skills[1].Level = HUGE; }},
        {"monstrous health", [](auto& r) { r.m_actors[1]->Health = r.m_actors[0]->Attack = HUGE; }},
        {"dead from the beginning", [](auto& r) { r.m_actors[1]->Health = -HUGE; }},
        {"a place beyond the field", [](auto& r) { std::get<7>(r.m_data[0].Snapshoots[1])->px = -HUGE; }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        BattleReport report = Small();
        c.m_change(report);
        const Bytes record = *report.Compress();
        {
            BattleLab lab(STAGE, {.m_record = record});
            lab.Recruit("Odile");
            lab.Run(20);
            // Still being in auto fight shows that the record was taken and not refused at the
            // start, which would make the case meaningless.
            EXPECT_TRUE(lab.m_player.IsAutoFight());
        }
        // The same record serves both sides of the arena, so the strange values are met by either
        // of them.
        ArenaLab arena({.m_record1 = record, .m_record2 = record});
        EXPECT_TRUE(arena.RunToResult(30));
    }
}

TEST(ReportTest, GoesWithoutPlacesWhenItIsTooLarge) {
    const auto report = BattleReport::Decompress(Recorded().m_record);
    const size_t whole = Recorded().m_record.size();
    // A limit of exactly the full size still lets the whole record through. One byte less forces
    // the smaller form, which must keep all actors, and 100 is too little even for that.
    EXPECT_EQ(report->CompressForUpload(whole)->size(), whole);
    const auto smaller = report->CompressForUpload(whole - 1);
    ASSERT_TRUE(smaller);
    EXPECT_LT(smaller->size(), whole);
    EXPECT_EQ(BattleReport::Decompress(*smaller)->m_actors.size(), report->m_actors.size());
    EXPECT_FALSE(report->CompressForUpload(100));
    // A report with this command can't be packed at all. The limit is that of a whole battle, so
    // the refusal comes from the command and not from the size.
    const auto summon = std::make_shared<ActorSummonCommand>();
    BattleReport unstorable = Small();
    unstorable.m_data[0].Snapshoots.emplace_back(summon);
    EXPECT_FALSE(unstorable.CompressForUpload(whole));
}

// --- Fought again

TEST(AutoFightTest, GoesAsItDidTheFirstTime) {
    // Result, story and checksums are compared from coarse to fine. The checksums also have to be
    // equally many, so a battle that lasts a second longer fails even if it ends the same way.
    const Fought again = Fight({.m_seed = 3, .m_heroLevel = Level(), .m_record = Recorded().m_record});
    EXPECT_EQ(again.m_result, Recorded().m_result);
    EXPECT_EQ(again.m_story, Recorded().m_story);
    EXPECT_EQ(again.m_checksums, Recorded().m_checksums);
}

// Props are recorded when they are taken up; not every one of them is put down.
TEST(AutoFightTest, MakesPropsThatWerePutOn) {
    // An empty m_cell stands for a prop that was taken up but never put down; it gets a spawn and
    // no command. m_isMade tells whether the actor has to exist afterwards.
    struct Case {
        uint64_t m_id;
        int m_config;
        ActorType m_type;
        std::optional<Int2> m_cell;
        bool m_isMade;
    };
    // Starts in the range from which the lab numbers its own actors; the first hero recruited in a
    // later test has this very number. So the props can clash with actors who arrive after them.
    constexpr uint64_t FIRST = ActorManager::ACTOR_ID_BEGIN + 1;
    const Case cases[] = {
        {FIRST, 1005, ActorType::Barrier, Int2{2, 1}, true},
        {FIRST + 1, 1005, ActorType::Barrier, std::nullopt, false},
        {FIRST + 2, 999, ActorType::Ammo, Int2{3, 1}, false},  // there is no such thing
        {FIRST + 3, 1003, ActorType::Ammo, Int2{4, 1}, true},
        {FIRST + 4, 1003, ActorType::Ammo, Int2{4, 1}, false},  // not while the other one is there
    };
    BattleReport record;
    for (const Case& c : cases) {
        const auto spawn = std::make_shared<SpawnData>();
        spawn->ActorData = std::make_shared<ActorData>();
        spawn->ActorData->ActorId = c.m_id;
        spawn->ActorData->ConfigId = c.m_config;
        spawn->ActorData->ActorType = c.m_type;
        record.m_actors.push_back(spawn->ActorData);
        record.Enquene(spawn);
        if (!c.m_cell) continue;
        const auto putOn = std::make_shared<ActorPutOnCommand>();
        putOn->ActorId = c.m_id;
        putOn->AreaType = AreaType::Terrian;
        putOn->x = c.m_cell->x;
        putOn->y = c.m_cell->y;
        record.Enquene(putOn);
    }
    // All spawns and commands go into one frame, so the props are put on in the order of the
    // cases. That is why the fourth gets cell {4, 1} and the fifth finds it taken.
    record.Sample(5);
    BattleLab lab("> . . . . . x\n # # # # # # #", {.m_record = *record.Compress()});
    lab.Run(1);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_id);
        const Actor* const prop = lab.m_player.FindActor(c.m_id);
        EXPECT_EQ(prop != nullptr, c.m_isMade);
        if (prop) {
            EXPECT_EQ(lab.m_player.GetZoneManager()->WorldToZone(prop->GetPosition()), *c.m_cell);
        }
    }
    // Two of one number would spoil the record of this fight.
    lab.m_player.RecycleActor(lab.m_player.FindActor(FIRST));
    // With the first prop gone, the newcomer must not get a number that already stands in this
    // record, since a report with two actors of one id is refused.
    lab.Send("Snicker");
    EXPECT_NO_THROW(BattleReport::Decompress(*lab.m_player.GetBattleReport()->Compress()));
}

// Whoever takes over finds nothing half done.
TEST(AutoFightTest, APropThatHasToWaitIsntMadeYet) {
    BattleReport record;
    record.Sample(300);
    const auto spawn = std::make_shared<SpawnData>();
    spawn->ActorData = std::make_shared<ActorData>();
    spawn->ActorData->ActorId = 50;
    spawn->ActorData->ConfigId = 1005;
    spawn->ActorData->ActorType = ActorType::Barrier;
    record.Enquene(spawn);
    const auto putOn = std::make_shared<ActorPutOnCommand>();
    putOn->ActorId = 50;
    putOn->x = 2;
    putOn->y = 1;
    record.Enquene(putOn);
    record.Sample(301);
    BattleLab lab("> . . . . . x\n o o o o o o o", {.m_record = *record.Compress()});
    lab.Begin();
    // Fills the heroes up to the limit, starting at {3, 1}. Cell {2, 1}, where the prop belongs,
    // stays free, so the prop isn't waiting for its cell.
    for (int i = 0; i < PVEPlayer::USUAL_HERO_LIMIT; ++i)
        ASSERT_TRUE(lab.Place(LINEUP[i], {3 + i, 1}));
    lab.Run(8);
    // Its time has come by now, yet the actor must not exist, not even off the field. Once a hero
    // is called back there is room, and the prop follows.
    EXPECT_FALSE(lab.m_player.FindActor(50));
    lab.m_player.PutOff(lab.m_player.GetHeroList().front(), false);
    lab.Run(1);
    EXPECT_TRUE(lab.m_player.FindActor(50));
}

TEST(AutoFightTest, OnceTakenOverNobodyFollowsTheRecord) {
    BattleLab lab(STAGE, {.m_seed = 3, .m_heroLevel = Level(), .m_record = Recorded().m_record});
    for (const char* hero : LINEUP)
        lab.Recruit(hero);
    ASSERT_TRUE(lab.RunUntil([&] { return lab.m_player.GetPutOnHeroCount() == 2; }, 100));
    lab.m_player.TakeOver();
    EXPECT_FALSE(lab.m_player.IsAutoFight());
    // The record still holds orders for more heroes. If it were followed any longer, the count
    // would rise above 2 in this time.
    lab.Run(10);
    EXPECT_EQ(lab.m_player.GetPutOnHeroCount(), 2);
    // Their cells are taken, all others free.
    const ZoneManager& zones = *lab.m_player.GetZoneManager();
    int taken = 0;
    for (int x = 0; x < zones.numberOfRows; ++x) {
        for (int y = 0; y < zones.numberOfColumns; ++y)
            taken += zones.UnitAt({x, y}).IsOccupied;
    }
    EXPECT_EQ(taken, 2);
    EXPECT_TRUE(lab.PlayToTheEnd());
}

TEST(AutoFightTest, GivesNoOrdersOnceItIsDecided) {
    BattleLab lab(STAGE, {.m_seed = 3, .m_heroLevel = Level(), .m_record = Recorded().m_record});
    int warnings = 0;
    platform::Subscription count =
        static_cast<IBattlePlayer&>(lab.m_player).OnEvent<TakeOverWarnning>().Subscribe([&](const auto&) {
            ++warnings;
        });
    lab.Begin();  // with nobody who could follow them
    lab.m_player.QuitBattle();
    // Whatever was announced before the battle was decided doesn't matter here. Only warnings that
    // come after QuitBattle are counted.
    warnings = 0;
    lab.Run(60);
    EXPECT_EQ(warnings, 0);
    count.End();
}

// Its walls are where the recorded one had a lane.
TEST(AutoFightTest, OnAnotherStageEverybodyStandsWhereHeMay) {
    BattleLab lab(530102, {.m_seed = 3, .m_heroLevel = Level(), .m_record = Recorded().m_record});
    for (const char* hero : LINEUP)
        lab.Recruit(hero);
    // Waits for three heroes, so that the loop below has someone to look at. Heroes who are not in
    // combat are passed over, as they stand on no cell.
    ASSERT_TRUE(lab.RunUntil([&] { return lab.m_player.GetPutOnHeroCount() == 3; }, 100));
    lab.Run(1);
    for (const Hero* hero : lab.m_player.GetHeroList()) {
        if (!hero->IsInCombat()) continue;
        EXPECT_FALSE(lab.m_player.GetZoneManager()->UnitAt(hero->GetZonePosition()).IsBlocked)
            << hero->GetAka();
    }
}

// A stage can be made anew between two versions of the game, and its chapter's others were never like it.
TEST(AutoFightTest, LeavesOutWhatTheGroundOrTheStageDoesntAllow) {
    // m_recordedOn becomes the record's LevelId, with 7 for the cases from another stage. m_cell
    // is where the actor must stand in the end, and empty if it must not be on the field.
    struct Case {
        const char* m_what;
        const char* m_field;
        int m_recordedOn;
        ActorType m_type;
        std::optional<Int2> m_cell;
    };
    constexpr const char* ONE_WAY = "> . . . . . x\n # # # # # # #";
    constexpr const char* TWO_WAYS = "> . . . . . x\n . . . . . . .";
    const Case cases[] = {
        {"a hero where rocks are now", ONE_WAY, 0, ActorType::Hero, Int2{2, 1}},
        {"a barricade on the only way of another stage", ONE_WAY, 7, ActorType::Barrier, std::nullopt},
        {"one that can be passed", TWO_WAYS, 7, ActorType::Barrier, Int2{2, 0}},
        {"a fire pot where there are none", TWO_WAYS, 7, ActorType::Ammo, std::nullopt},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        BattleReport record;
        record.LevelId = c.m_recordedOn;
        const auto spawn = std::make_shared<SpawnData>();
        spawn->ActorData = std::make_shared<ActorData>();
        spawn->ActorData->ActorId = 50;
        spawn->ActorData->ConfigId = c.m_type == ActorType::Ammo ? 1003 : 1005;
        spawn->ActorData->ActorType = c.m_type;
        const bool isHero = c.m_type == ActorType::Hero;
        if (!isHero) record.Enquene(spawn);
        const auto putOn = std::make_shared<ActorPutOnCommand>();
        // A prop brings its own number, 50, with its spawn. The hero has no spawn in the record;
        // the order names him by the number that Bruna gets as the first one recruited.
        putOn->ActorId = isHero ? ActorManager::ACTOR_ID_BEGIN + 1 : 50;
        putOn->AreaType = AreaType::Terrian;
        // Only x is set, so the order is for {2, 0}. The passable barricade has to stand exactly
        // there, while the hero has to end up beside it, on {2, 1}.
        putOn->x = 2;
        record.Enquene(putOn);
        record.Sample(5);
        BattleLab lab(c.m_field, {.m_record = *record.Compress()});
        lab.Recruit("Bruna");
        lab.Run(2);
        const Actor* const placed = isHero ? lab.Find("Bruna") : lab.m_player.FindActor(50);
        // Bruna exists even when she isn't put on, so finding her proves nothing. Only a valid
        // cell counts as being there; a prop that was left out isn't found at all.
        const bool isThere = placed && lab.m_player.GetZoneManager()->IsValidZone(placed->GetZonePosition());
        EXPECT_EQ(isThere ? std::optional(placed->GetZonePosition()) : std::nullopt, c.m_cell);
    }
}

// By hero, the cell that he took first.
std::map<int, std::pair<int, int>> PlacesIn(const Bytes& record) {
    // Commands carry only an ActorId, which is looked up among the report's actors to get the
    // ConfigId. That makes two battles comparable even if their actors are numbered differently.
    // The record must be readable, as the result isn't checked.
    const auto report = BattleReport::Decompress(record);
    std::map<int, std::pair<int, int>> places;
    for (const FrameData& frame : report->m_data) {
        for (const Entity& entity : frame.Snapshoots) {
            const auto* const command = std::get_if<ActorCommandPtr>(&entity);
            const auto* const putOn =
                command ? dynamic_cast<const ActorPutOnCommand*>(command->get()) : nullptr;
            if (!putOn) continue;
            const auto actor = std::ranges::find(report->m_actors, putOn->ActorId,
                                                 [](const auto& one) { return one->ActorId; });
            // try_emplace keeps an existing entry, so a hero who is put on a second time still
            // counts with his first cell. Orders for actors who aren't in the list are ignored.
            if (actor != report->m_actors.end()) places.try_emplace((*actor)->ConfigId, putOn->x, putOn->y);
        }
    }
    return places;
}

// He has retired since.
TEST(AutoFightTest, WithoutOneHeroTheOthersDoWhatTheyDid) {
    BattleLab lab(STAGE, {.m_seed = 3, .m_heroLevel = Level(), .m_record = Recorded().m_record});
    for (const char* hero : LINEUP) {
        if (hero != LINEUP[0]) lab.Recruit(hero);
    }
    lab.RunUntil([&] { return lab.m_player.BattleResult() != BattleResult::Unknown; }, 700);
    lab.Run(0.1f);
    const auto then = PlacesIn(Recorded().m_record),
               now = PlacesIn(*lab.m_player.GetBattleReport()->Compress());
    // At least three must have been put on, or the comparison below would say little. It runs over
    // the new battle only: a hero who didn't get his turn is no failure, but one who was never put
    // on in the recorded battle makes at() throw.
    EXPECT_THAT(now, SizeIs(Gt(2u)));
    for (const auto& [hero, cell] : now)
        EXPECT_EQ(cell, then.at(hero)) << hero;
}

// With another seed the battle may leave its record behind; it still comes to an end.
TEST(AutoFightTest, MakesTheBestOfAnotherBattle) {
    // None of these is the recorded seed, 3. The outcome may be any, as long as there is one and
    // both heroes were put on.
    for (const int seed : {4, 5, 6}) {
        const Fought other = Fight({.m_seed = seed, .m_heroLevel = Level(), .m_record = Recorded().m_record});
        EXPECT_NE(other.m_result, BattleResult::Unknown);
        for (const char* hero : {"Bruna", "Odile"})
            EXPECT_THAT(other.m_story, HasSubstr(std::string(hero) + " comes"));
    }
}

}  // namespace
}  // namespace VelmorGames
