/*
 * Follows a level from its document to the running battle. Documents are parsed, written out,
 * cloned and refused when they are not sound. A bare grid of 3 by 3 cells then answers questions
 * about ways, room and who stands where, and hints are driven by events that the test raises
 * itself. The last test loads a battle with senseless lanes and waves and asks that it still goes
 * on.
 */
#include <gmock/gmock.h>

#include <pugixml.hpp>

#include "battle/BattleLab.h"
#include "battle/IBattleScene.h"
#include "battle/level/Hint.h"
#include "battle/level/LevelDesign.h"
#include "battle/level/PathManager.h"
#include "framework/util/Format.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

constexpr const char* HEAD =
    R"x(themePath="t" number="1" size="(7, 11)" path="p" growSpeed="1" initCost="2" maxCost="3" level="4")x";
// The root's name is of no importance to the reader. An empty parameters element is the default
// body because a document without one is refused.
std::string Document(const std::string& head, const std::string& body = "<parameters/>") {
    return "<any " + head + ">" + body + "</any>";
}
std::string Changed(std::string text, const std::string& from, const std::string& to) {
    // If the text is not there, the check reports it and replace throws out_of_range, so a case
    // cannot slip through with its document unchanged.
    const size_t at = text.find(from);
    EXPECT_NE(at, std::string::npos);
    return text.replace(at, from.size(), to);
}

TEST(LevelTest, ADocumentIsReadAndWritten) {
    // Loose spelling is mixed in on purpose: odd element names, blanks and capitals in a truth
    // value, words around a position, and "3000.0" for a whole number. What cannot be used is left
    // out without an error, such as the nameless content beside the hint and the skill with
    // nothing but an id.
    const std::string body = R"x(
        <parameters><param name="n" value="1.5" coord="(1,2)">text</param></parameters>
        <slots><whatever isActive=" TRUE" position="at (3,   -4)!"><c name="Hint" type="2"><p name="showTime" value="3000.0" coord="(0, 0)"/></c><other/></whatever><slot position="(0, 0)"/></slots>
        <bigObjects><bigObject position="(5, 5)"><c name="Crystal" type="1"/></bigObject></bigObjects>
        <lanes><lane id="1" start="1" end="0" lineColor="red"><q position="(9, 9)"/><p position="(2, 10)"/><p position="(2, 0)"/></lane>
               <lane id="2" start="2" end="0" lineColor="RGBA(0.250, 0.500, 1.000, 1.000)" enablePathfinding="true"/></lanes>
        <waves><wave id="1" laneId="2" monsterId="3" monsterLevel="4" monsterCount="5" startTime="6" spawnInterval="7" spawnManual="true">
            <skills><skill id="9"/></skills><modifiers><m propertyType="Attack" modifyType="2" value="-5"/><m propertyType="12" modifyType="1" value="6"/></modifiers>
            <commands><c delay="100" commandStr="StandBy" commandAttr="1500"/></commands></wave></waves>
        <extensions><exten type="VelmorGames.TowerDefense.LevelExtension" cost="1" cooltime="2" max="3"/>
            <exten type="VelmorGames.TowerDefense.LevelExtensionTrap" cost="1" cooltime="2" max="3" effectHolding="4" effectExplode="5" persistTime="6" checkInterval="7" impactRange="8" param1="9" param2="10" param3="11" param4="12" attackType="13"/></extensions>)x";
    const auto first = LevelDesign::Parse(Document(HEAD, body));
    // Once more from what it writes itself: nothing gets lost.
    for (const auto& design : {first, LevelDesign::Parse(first->ToText()), first->Clone()}) {
        EXPECT_EQ(design->CrystalLevel, 4);
        ASSERT_THAT(design->SlotSettings, SizeIs(2));
        SlotSetting& slot = design->SlotSettings[0];
        EXPECT_TRUE(slot.IsActive);
        EXPECT_FALSE(design->SlotSettings[1].IsActive);
        EXPECT_EQ(slot.Position, (Int2{3, -4}));
        ASSERT_THAT(slot.Content, SizeIs(1));
        EXPECT_EQ(slot.Content[0]["showTime"].Int(), 3000);
        EXPECT_EQ(design->Parameters[0].Text, "text");
        ASSERT_THAT(design->LaneSettings, SizeIs(2));
        // The entry at (9, 9) does not count, so the points are (2, 10) and (2, 0), and start="1"
        // means the second of those.
        EXPECT_EQ(design->LaneSettings[0].StartPosition(), (Int2{2, 0}));
        EXPECT_EQ(design->LaneSettings[1].StartPosition(), (Int2{0, 0})) << "it has no such point";
        // A colour that isn't in the RGBA form becomes white instead of spoiling the document.
        EXPECT_EQ(design->LaneSettings[0].LineColor, (platform::Colour{1, 1, 1, 1}));
        EXPECT_EQ(design->LaneSettings[1].LineColor, (platform::Colour{0.25f, 0.5f, 1, 1}));
        const WaveSetting& wave = design->WaveSettings.at(0);
        EXPECT_TRUE(wave.SpawnManual);
        EXPECT_THAT(wave.SkillIds, IsEmpty());
        ASSERT_THAT(wave.PropertyModifiers, SizeIs(2));
        // A property may be given by its name, as "Attack" is, or by its number, as 12 is here.
        EXPECT_EQ(wave.PropertyModifiers[1].PropertyType, PropertyType::Speed);
        EXPECT_EQ(wave.Commands.at(0).CommandAttr, "1500");
        ASSERT_THAT(design->Extensions, SizeIs(2));
        const auto* const trap = design->FindExtension<LevelExtensionTrap>();
        ASSERT_TRUE(trap);
        EXPECT_EQ(trap->Id, 0);
        EXPECT_EQ(trap->AttackType, 13);
    }
    first->Clone()->FindExtension<LevelExtensionTrap>()->AttackType = 1;
    EXPECT_EQ(first->FindExtension<LevelExtensionTrap>()->AttackType, 13) << "a copy has its own";
}

TEST(LevelTest, ADocumentThatIsNotSoundIsRefused) {
    const std::string head = HEAD;
    const std::string trap =
        R"x(<parameters/><extensions><exten type="VelmorGames.TowerDefense.LevelExtensionBuff" cost="1" cooltime="2" max="3" buffType="1" useTarget="1" persistTime="1" param1="1"/></extensions>)x";
    struct Case {
        const char* m_what;
        std::string m_document;
    };
    // Some of these would pass a simpler reader: 4294967297 is 1 after a wrap to 32 bits, and the
    // usual float conversions accept "nan". The 2000000000 of the way and of the army fits an int
    // and is refused for its size alone.
    const Case cases[] = {
        {"no document", "level"},
        {"cut off", Document(head).substr(0, 60)},
        {"a missing attribute", Document(Changed(head, "number=\"1\"", ""))},
        {"letters for a number", Document(Changed(head, "maxCost=\"3\"", "maxCost=\"3x\""))},
        {"a number that is too large", Document(Changed(head, "maxCost=\"3\"", "maxCost=\"4294967297\""))},
        {"two signs", Document(Changed(head, "maxCost=\"3\"", "maxCost=\"+-3\""))},
        {"a size without brackets", Document(Changed(head, "(7, 11)", "7, 11"))},
        {"an empty field", Document(Changed(head, "(7, 11)", "(0, 11)"))},
        {"an endless field", Document(Changed(head, "(7, 11)", "(7, 100000)"))},
        {"neither true nor false", Document(head + R"x( isBaked="1")x")},
        {"no parameters", Document(head, "<slots/>")},
        {"a value that is no number",
         Document(head, R"x(<parameters><p name="n" value="nan" coord="(0, 0)"/></parameters>)x")},
        {"a big object without content",
         Document(head, R"x(<parameters/><bigObjects><b position="(0, 0)"/></bigObjects>)x")},
        {"a colour with two points",
         Document(
             head,
             R"x(<parameters/><lanes><l id="1" start="0" end="0" lineColor="RGBA(0.1.2, 0, 0, 0)"/></lanes>)x")},
        {"a way to the horizon",
         Document(
             head,
             R"x(<parameters/><lanes><l id="1" start="0" end="0" lineColor=""><p position="(2000000000, 0)"/></l></lanes>)x")},
        {"an army",
         Document(
             head,
             R"x(<parameters/><waves><w id="1" laneId="1" monsterId="1" monsterLevel="1" monsterCount="2000000000" startTime="0" spawnInterval="0"/></waves>)x")},
        {"a buff without all its numbers", Document(head, trap)},
        {"an unknown extension", Document(head, Changed(trap, "ExtensionBuff", "ExtensionBomb"))},
    };
    // The unchanged document has to pass first, or the refusals below would say nothing about the
    // changes made to it.
    EXPECT_TRUE(LevelDesign::Parse(Document(head)));
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        EXPECT_THROW(LevelDesign::Parse(c.m_document), LevelError);
    }
}

TEST(LevelTest, ASlotShowsOneContentOfEachKind) {
    using Type = SlotContentSetting::Type;
    SlotSetting slot(1, 2);
    slot.Content = {{"a", Type::Chip}, {"m", Type::Modifier}, {"b", Type::Chip}};
    // A modifier goes before a chip although it was added later. Further down, a block goes before
    // the modifier.
    EXPECT_EQ(slot.Current()->Name, "m");
    const SlotSetting copy = slot.Clone();
    ASSERT_THAT(copy.Content, SizeIs(2));
    // The copy has the modifier first and then the chip that came first. The second chip, "b", is
    // dropped.
    EXPECT_EQ(copy.Content[0].Name + copy.Content[1].Name, "ma");
    // Both chips make way for the new one. It was built as a Block, yet Chip finds it, so the
    // setter decides the kind. SetBlock does the same for one of Unknown type.
    slot.SetChip(SlotContentSetting("c", Type::Block));
    EXPECT_THAT(slot.Content, SizeIs(2));
    EXPECT_EQ(slot.Chip()->Name, "c");
    slot.SetBlock(SlotContentSetting("d", Type::Unknown));
    EXPECT_EQ(slot.Current()->Name, "d");
    slot.SetBlock(std::nullopt);
    EXPECT_EQ(slot.Current()->Name, "m");
}

// --- The grid

class GridTest : public testing::Test {
protected:
    BattleLab m_lab{". . .\n . . .\n . . ."};
    ZoneManager& m_zones = *m_lab.m_player.GetZoneManager();

    // Writes the way as pairs of digits, which is clear as long as both coordinates stay below
    // ten. No way at all gives an empty text.
    std::string Path(Int2 start, Int2 end) const {
        std::string text;
        for (const Int2& cell : m_zones.FindPath(start, end))
            text += Format("{0}{1} ", cell.x, cell.y);
        return text;
    }
};

TEST_F(GridTest, FindsTheSameWayRoundWallsEachTime) {
    // Several ways are equally short, so the exact cells matter here: a change in how ties are
    // broken fails the test even if the way is no longer.
    EXPECT_EQ(Path({0, 0}, {2, 2}), "00 01 11 12 22 ");
    EXPECT_EQ(Path({1, 1}, {1, 1}), "11 ");
    EXPECT_EQ(Path({0, 0}, {5, 5}), "");
    m_zones.Block({1, 1}, {1, 1}, true);
    EXPECT_EQ(Path({0, 0}, {2, 2}), "00 01 02 12 22 ");
    EXPECT_EQ(Path({0, 1}, {1, 1}), "01 11 ") << "a wall at the end doesn't count";
    // With {0, 1} and {1, 1} walled, one way from corner to corner is left: 00 10 20 21 22. The
    // trials below depend on that.
    m_zones.Block({0, 1}, {1, 1}, true);

    LaneSetting lane(7);
    lane.Points = {{{0, 0}}, {{2, 2}}};
    ASSERT_TRUE(m_zones.RegisterLane(7, 5, lane));
    EXPECT_FALSE(m_zones.RegisterLane(7, 9, lane));
    EXPECT_EQ(m_zones.Lanes().Find(7)->StartTime, 5);
    // A wall on {2, 1} would cut the lane off, while {0, 2} is not on its way. {1, 1} is a wall
    // already and must still be one after the trial.
    EXPECT_FALSE(m_zones.PathTest({2, 1}));
    EXPECT_TRUE(m_zones.PathTest({0, 2}));
    EXPECT_TRUE(m_zones.PathTest({1, 1}));
    EXPECT_TRUE(m_zones.UnitAt({1, 1}).IsWall);
    EXPECT_FALSE(m_zones.UnitAt({2, 1}).IsWall) << "a trial leaves nothing behind";
    EXPECT_THROW(m_zones.PathTest({3, 0}), std::out_of_range);
}

TEST_F(GridTest, TellsWhatFitsWhere) {
    struct Case {
        Int2 m_cell, m_size;
        AreaType m_area;
        FitStatus m_expected;
    };
    m_zones.SetAreaType(false, {0, 0}, {1, 1}, AreaType::Placement, 0.5f);
    m_zones.Occupy({1, 1}, {1, 1});
    m_zones.Block({2, 0}, {1, 1}, false);
    // Takes in the Placement cell and the plain ones alike, so in the cases that use it the answer
    // depends on what is taken or outside.
    const AreaType any = static_cast<AreaType>(3);
    const Case cases[] = {
        {{0, 0}, {1, 1}, AreaType::Placement, FitStatus::Fits},
        {{0, 0}, {1, 1}, AreaType::Terrian, FitStatus::Overlaps},
        {{0, 0}, {1, 2}, any, FitStatus::Fits},
        {{0, 0}, {2, 2}, any, FitStatus::Overlaps},
        {{2, 0}, {1, 1}, any, FitStatus::Overlaps},
        {{2, 2}, {1, 1}, any, FitStatus::Fits},
        {{2, 2}, {2, 1}, any, FitStatus::OutOfBounds},
        {{-1, 0}, {1, 1}, any, FitStatus::OutOfBounds},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0}, {1}", c.m_cell.x, c.m_cell.y));
        EXPECT_EQ(m_zones.Fits(c.m_cell, c.m_size, c.m_area), c.m_expected);
    }
    // Clear undoes Occupy and Release undoes Block. With both done, the whole grid fits again.
    m_zones.Clear({1, 1});
    m_zones.Release({2, 0});
    EXPECT_EQ(m_zones.Fits({0, 0}, {3, 3}), FitStatus::Fits);
    EXPECT_THROW(m_zones.Occupy({0, 0}, {3, 3}), std::out_of_range);
    // A place just left of the grid still counts as column 0, and 2.7 falls in row 2 instead of
    // being rounded up to 3.
    EXPECT_EQ(m_zones.WorldToZone({-0.5f, 0, 2.7f}), (Int2{0, 2}));
}

TEST_F(GridTest, FindsWhoStandsThereInTheirOrder) {
    Hero* const first = m_lab.Recruit("Leandro");
    Hero* const second = m_lab.Recruit("Corvin");
    m_lab.Begin();
    first->SetPosition(1.5f, 0, 1.5f);
    second->SetPosition(2.5f, 3, 1.5f);
    // The answer follows the order of the offsets: {1, 0} finds the second hero and each {0, 0}
    // the first one again. The offset {9, 9} is off the grid and is passed over.
    EXPECT_THAT(m_zones.FindInZone({1, 1}, std::vector<Int2>{{1, 0}, {9, 9}, {0, 0}, {0, 0}}),
                ElementsAre(second, first, first));
    // With a radius of 0 the cell decides: the hero is found although he stands about 0.4 away
    // from the place asked for.
    EXPECT_THAT(m_zones.FindInZone(Vec3{1.2f, 0, 1.8f}, 0), ElementsAre(first));
    // The second hero is exactly 1 away on the ground, and his height of 3 does not count. The
    // flag decides whether he is found at that distance.
    EXPECT_THAT(m_zones.FindInZone(Vec3{1.5f, 0, 1.5f}, 1.0f, true), ElementsAre(first, second));
    EXPECT_THAT(m_zones.FindInZone(Vec3{1.5f, 0, 1.5f}, 1.0f, false), ElementsAre(first));
    first->Recycle();
    EXPECT_THAT(m_zones.FindInZone(Vec3{1.5f, 0, 1.5f}, 5), ElementsAre(second));
}

// --- Hints

class Stage : public IBattleScene {
public:
    // The stage has nothing to give, because the hint needs just its events here and the test
    // raises those by hand.
    SceneObject* GetPropRoot() override { return nullptr; }
    SceneObject* GetAttachRoot() override { return nullptr; }
    bool BindMainCamera(SceneObject* /*object*/) override { return false; }
    SceneObject* GetSceneObject() override { return nullptr; }
    void OnBattleStateChanged(BattleState /*prevState*/, BattleState /*nextState*/) override {}
    void RefreshPlaySpeed() override {}
};

TEST_F(GridTest, AHintAsksForSomebodyUntilHeStandsThere) {
    Hero* const hero = m_lab.Recruit("Leandro");
    for (const int showTime : {0, 3000}) {
        SCOPED_TRACE(showTime);
        SlotContentSetting content("Hint", SlotContentSetting::Type::Modifier);
        if (showTime > 0) content["showTime"].SetInt(showTime);
        Stage stage;
        Hint* const hint = SceneObject::Create("Hint")->Add<Hint>();
        // The place decides which cell the hint belongs to, and the actor events below are
        // compared with that cell.
        hint->Object()->SetPosition(m_zones.ZoneToWorld({1, 2}));
        hint->SetContent(content);
        hint->Bind(stage, m_zones);
        const auto isShown = [&] { return hint->Object()->IsActive(); };
        int frames = 0;
        // Frames of 50 ms reach 3000 at the 60th, and the loop ends there. Without a showTime the
        // hint does not appear by itself, and the counter stops at 100.
        while (!isShown() && ++frames < 100)
            stage.OnBattlePlaying.Raise(0, 50);
        EXPECT_EQ(frames, showTime > 0 ? 60 : 100);
        stage.OnActorPutOn.Raise(hero, Int2{2, 2});
        EXPECT_EQ(isShown(), showTime > 0) << "that is another cell";
        stage.OnActorPutOn.Raise(hero, Int2{1, 2});
        EXPECT_FALSE(isShown());
        // Time alone does not bring the hint back once somebody stands there. It returns when he
        // leaves, even without a showTime.
        stage.OnBattlePlaying.Raise(0, 50);
        EXPECT_FALSE(isShown());
        stage.OnActorPutOff.Raise(hero, Int2{1, 2});
        EXPECT_TRUE(isShown());
        // The hint is bound to the stage, which ends with this round of the loop, so it has to go
        // first.
        hint->Object()->DestroyNow();
    }
}

// --- Levels that make no sense

TEST(StrangeLevelTest, TheRestOfTheBattleGoesOn) {
    BattleLab lab("> . . . x\n . . . . .");
    ZoneManager& zones = *lab.m_player.GetZoneManager();
    // In turn: no points, a single one, two off the field, the same one twice, and a way that
    // leaves the field.
    const std::vector<std::vector<LanePointParameter>> ways = {
        {}, {{{2, 1}}}, {{{-3, 5}}, {{9, 9}}}, {{{2, 1}}, {{2, 1}}}, {{{0, 1}}, {{-1, 1}}}};
    int lane = 10;
    for (const auto& points : ways) {
        LaneSetting setting(++lane);
        setting.Points = points;
        setting.EnablePathfinding = true;
        zones.RegisterLane(lane, 0, setting);
    }
    const auto send = [&](int laneId, int monster, int level, int count) {
        // The reference is good until the next wave is added, since the list may then move, so the
        // wave is filled in at once.
        WaveSetting& wave = lab.m_design->WaveSettings.emplace_back();
        wave.LaneId = laneId;
        wave.MonsterId = monster;
        wave.MonsterLevel = level;
        wave.MonsterCount = count;
        wave.Commands = {{100, "Explode", "now"}, {-5, "StandBy", "-1"}, {100, "StandBy", "500"}};
    };
    const int snicker = BattleLab::IdOf("Snicker");
    // The lanes made above are 11 to 15, so the loop runs on to 16.
    for (int bad = 11; bad <= lane + 1; ++bad)
        send(bad, snicker, 1, 2);  // the last one is unknown
    send(1, 1, 1, 1);
    send(1, snicker, -7, 1);
    send(1, snicker, 1, -5);
    lab.Run(40);
    // Nothing is asked about the senseless waves themselves. It is enough that nothing throws and
    // that a monster still reaches the crystal.
    EXPECT_THAT(lab.Story(), HasSubstr("takes 1 off the crystal"));
}

}  // namespace
}  // namespace VelmorGames
