/*
 * Plays whole battles without a screen and checks rules that have to hold on each shipped stage,
 * for each hero and for each monster. A BattleLab holds one battle: heroes are recruited into it,
 * then it is run for some seconds or to its end, while the OnSecond callback looks in once per
 * second. What happened is read from checksums, the error log and the text of Story(). Stages come
 * from the shipped Levels directory, so a new level is tested without a change here.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <random>

#include "battle/BattleLab.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/Status.h"
#include "battle/level/Barrier.h"
#include "battle/report/BattleReport.h"
#include "codec/Codec.h"
#include "config/GeneratorUtility.h"
#include "config/Kinds.h"

namespace VelmorGames {
namespace {

using testing::AnyOf;
using testing::HasSubstr;
using testing::IsEmpty;

// The number of a stage is the name of its file, so an .xml with a name that doesn't begin with a
// number makes std::stoi throw. Sorting is needed because a directory is listed in no particular
// order.
std::vector<int> AllStages() {
    std::vector<int> stages;
    for (const auto& file : std::filesystem::directory_iterator(VELMOR_SHIPPED "/Levels")) {
        if (file.path().extension() == ".xml") stages.push_back(std::stoi(file.path().stem().string()));
    }
    std::ranges::sort(stages);
    return stages;
}
constexpr const char* LINEUP[] = {"Bruna", "Brock", "Leandro", "Odile", "Isolde", "Vesper"};

struct Played {
    std::vector<uint32_t> m_checksums;  // every second
    BattleResult m_result;
    std::vector<std::string> m_errors;
};
Played PlayStage(int stage, int seed) {
    // Heroes need at least level 1, even where the recommendation is lower.
    const int level = std::max(1, BattleLab::RecommendedLevel(stage));
    BattleLab lab(stage, {.m_seed = seed, .m_heroLevel = level, .m_isStoryOn = false});
    for (const char* hero : LINEUP)
        lab.Recruit(hero);
    Played played;
    // The callback holds references to lab and played, so both have to outlive the battle.
    lab.OnSecond = [&] { played.m_checksums.push_back(lab.Checksum()); };
    EXPECT_TRUE(lab.PlayToTheEnd()) << stage;
    played.m_result = lab.m_player.BattleResult();
    // Won supplies are fought again by themselves; a monster's orders to teleport or summon would prevent that.
    const auto* const record = lab.m_settings->Template;
    if (record && record->Type == MissionTypeEnum::Resource) {
        // Recording is tried for resource missions alone, and it has to come after the battle,
        // when the report is complete.
        EXPECT_TRUE(lab.m_player.GetBattleReport()->Compress()) << stage << " can't be recorded";
    }
    played.m_errors = lab.m_platform.Log.Lines(platform::LogKind::Error);
    return played;
}

TEST(StagesTest, EveryStagePlaysToAnEndAndTheSameOneEachTime) {
    int won = 0;
    for (const int stage : AllStages()) {
        const Played first = PlayStage(stage, 7);
        EXPECT_THAT(first.m_errors, IsEmpty()) << stage;
        EXPECT_GT(first.m_checksums.size(), 20u) << stage;
        won += first.m_result == BattleResult::Win;
        // The second battle has the same seed and the same lineup. Whole lists are compared, so a
        // battle that ends a second earlier fails as well as one that takes another course.
        EXPECT_EQ(first.m_checksums, PlayStage(stage, 7).m_checksums) << stage << " isn't repeatable";
    }
    EXPECT_GT(won, 20) << "a lineup of the recommended level should do";
}

// Heroes are called back at any time: whoever left the field is struck no more, and whoever holds a monster strikes.
TEST(StagesTest, NobodyIsStruckBesideTheFieldAndNoHeldMonsterIsLeftAlone) {
    // The count goes up once per second while a hero holds somebody and could strike, and a strike
    // sets it to 0. Five seconds in a row are still accepted, the sixth fails.
    constexpr int PATIENCE = 6;  // seconds
    for (const int stage : AllStages()) {
        SCOPED_TRACE(stage);
        BattleLab lab(stage, {.m_seed = stage,
                              .m_heroLevel = std::max(1, BattleLab::RecommendedLevel(stage)),
                              .m_isStoryOn = false});
        // These dice are apart from the battle's own and seeded with the stage, so a failure can
        // be played again. The plain remainder is used instead of a standard distribution, whose
        // results differ between libraries.
        std::mt19937 dice(static_cast<uint32_t>(stage));
        // Declared after lab, so the subscriptions end before the battle they listen to is
        // destroyed.
        platform::Disposer listeners;
        const ZoneManager& zones = *lab.m_player.GetZoneManager();
        const std::vector<Int2> lane = zones.GetTrackPoints((*zones.Lanes().begin()).first);
        std::map<const Hero*, int> idle;  // seconds with somebody in his arms
        for (const char* const name : LINEUP) {
            Hero* const hero = lab.Recruit(name);
            hero->OnRecive<ActorPostBeHurtEvent>(
                    [hero](auto&) { EXPECT_TRUE(hero->IsInCombat()) << hero->GetAka(); })
                .EndWith(listeners);
            hero->OnRecive<ActorPostHurtTargetEvent>([&idle, hero](auto&) { idle[hero] = 0; })
                .EndWith(listeners);
        }
        lab.OnSecond = [&] {
            for (Hero* const hero : lab.m_player.GetHeroList()) {
                const bool holds = !hero->GetActorCollision()->GetBlocked().empty();
                const bool canStrike = hero->IsInCombat() && hero->GetActorProperty()->IsAttackable();
                // A hero who lets go, leaves the field or can't attack for a moment starts again
                // from 0, because his waiting is excused.
                idle[hero] = holds && canStrike ? idle[hero] + 1 : 0;
                EXPECT_LT(idle[hero], PATIENCE)
                    << hero->GetAka() << "\n"
                    << lab.Story().substr(lab.Story().size() - std::min<size_t>(lab.Story().size(), 800));
                // About one hero in twelve is called back each second. The test below runs in the
                // same pass, so he may be held over the lane at once.
                if (hero->IsInCombat() && dice() % 12 == 0) lab.m_player.PutOff(hero, false);
                // Held over the lane, as if a finger looked for his cell.
                const bool isInHand =
                    !hero->IsInCombat() && !hero->IsActorDied() && hero->GetPosition().x < -50;
                if (isInHand && dice() % 2) hero->SetPosition(zones.ZoneToWorld(lane[dice() % lane.size()]));
            }
        };
        EXPECT_TRUE(lab.PlayToTheEnd());
        // One broken stage is enough to look at, and the others would bury its story.
        if (HasFailure()) return;
    }
}

TEST(StagesTest, WhereverABarricadeIsOfferedThereIsRoomForIt) {
    int offered = 0;
    for (const int stage : AllStages()) {
        BattleLab lab(stage, {});
        if (!lab.m_design->FindExtension<LevelExtensionBox>()) continue;
        ++offered;
        ZoneManager& zones = *lab.m_player.GetZoneManager();
        int places = 0;
        for (int x = 0; x < lab.m_design->Width(); ++x) {
            // A cell counts if a piece of one cell fits there and the path test for that cell also
            // succeeds. The path test isn't asked where nothing fits.
            for (int y = 0; y < lab.m_design->Height(); ++y)
                places += zones.Fits({x, y}, {1, 1}, AreaType::Terrian) == FitStatus::Fits &&
                          zones.PathTest({x, y});
        }
        EXPECT_GT(places, 5) << stage << ": each other cell would close the only way";
    }
    // Without this the test would pass unnoticed if no stage offered a barricade any more.
    EXPECT_GT(offered, 0);
}

TEST(StagesTest, MonstersGoRoundABarricade) {
    for (const int stage : AllStages()) {
        BattleLab lab(stage, {});
        if (!lab.m_design->FindExtension<LevelExtensionBox>()) continue;
        SCOPED_TRACE(stage);
        // The barricade comes into a battle that is already under way, so routes chosen before it
        // have to change too.
        lab.Run(8);
        const Int2 cell = lab.m_player.GetZoneManager()->GetTrackPoints(1)[5];
        Barrier* const barrier = lab.m_player.SpawnBarrier();
        barrier->SetActorRace(ActorRace::Red);
        barrier->Start();
        lab.m_player.RegisterActor(barrier);
        ASSERT_TRUE(lab.m_player.PutOn(barrier, cell, AreaType::Terrian));
        barrier->SetPosition(lab.m_player.GetZoneManager()->ZoneToWorld(cell));
        lab.RunUntil(
            [&] {
                for (Actor* const actor : lab.m_player.GetActorManager()->GetUpdateList()) {
                    const auto* const creep = dynamic_cast<const Creep*>(actor);
                    const bool walks = creep && creep->GetActorLayer() == ActorLayer::Aground;
                    // The message is built only on failure, and then walks is true, so creep isn't
                    // null there. Monsters that don't go on the ground may cross the cell.
                    EXPECT_FALSE(walks && creep->GetZonePosition() == cell) << creep->GetAka();
                }
                // Ends the run at the first monster found on the cell; otherwise it goes on for 40
                // seconds.
                return HasFailure();
            },
            40);
        // Somebody has to arrive. Monsters that merely stopped in front of the barricade would
        // pass the check above.
        EXPECT_THAT(lab.Story(), HasSubstr("off the crystal"));
    }
}

// One of them comes every four seconds.
std::string Fight(std::initializer_list<int> heroes, int monster, int level) {
    BattleLab lab("> . . . . . x\n # o # o # o #", {.m_heroLevel = 100});
    for (const int hero : heroes)
        lab.Recruit(hero);
    for (int i = 0; i < 15; ++i) {
        // Fifteen monsters at four seconds each make a minute of fighting. The battle needn't be
        // over after each four seconds, so the result of PlayToTheEnd isn't asked.
        lab.Send(monster, level);
        lab.PlayToTheEnd(4);
    }
    EXPECT_THAT(lab.m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());
    return lab.Story();
}

// With all skills unlocked.
TEST(StagesTest, EverybodyFights) {
    for (const auto& [id, name] : BattleLab::Heroes()) {
        if (id < 100000) continue;  // traps and the like
        SCOPED_TRACE(name);
        // Bruna comes along as a companion, except in her own fight, where Brock does: the same
        // hero isn't recruited twice.
        const std::string story =
            Fight({id, BattleLab::IdOf(name == "Bruna" ? "Brock" : "Bruna")}, BattleLab::IdOf("Gourd"), 80);
        EXPECT_THAT(story, AnyOf(HasSubstr(name + " hits"), HasSubstr(name + " heals"))) << story;
        EXPECT_THAT(story, HasSubstr(name + " casts")) << story;
    }
    for (const auto& [id, name] : BattleLab::Monsters()) {
        SCOPED_TRACE(name);
        if (name == "Runaway Purse") continue;  // treasures don't fight
        // It is enough for a monster to be mentioned as striking, being struck or dying, since
        // weak ones may fall before they reach a hero.
        const std::string story = Fight({BattleLab::IdOf("Bruna"), BattleLab::IdOf("Odile")}, id, 60);
        EXPECT_THAT(story,
                    AnyOf(HasSubstr(name + " hits"), HasSubstr(name + " takes"), HasSubstr(name + " dies")))
            << story;
    }
}

// A skill would give nothing in their place.
TEST(StagesTest, StatusesHaveTheirClasses) {
    const BattleLab lab("> . x");  // registers them
    std::ifstream file(VELMOR_SHIPPED "/Tables/BuffsConfig.bytes", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    const auto rows = ConfigGenerator::GeneratorUtility::Load<Template::BuffTemplate>(Codec::AsBytes(bytes));
    // An empty table would make the loop below pass without a single check.
    ASSERT_TRUE(rows && !rows->empty());
    for (const auto& row : *rows) {
        // Goes on after a failure, so that one run names every row without a class.
        EXPECT_TRUE(StatusClasses().Contains(row.Script))
            << "\ncontent: BuffsConfig " << row.Id << ": no class " << row.Script;
    }
}

}  // namespace
}  // namespace VelmorGames
