/*
 * Checks the part of a level that lives in the scene: tiles, placement areas, lane markers and the
 * pieces of a theme. Scene objects are cloned from small XML templates and bound to a lab's
 * player, whose zone manager holds the state of the cells. From then on a change in the zones
 * shows on the tiles, and a call on the field reaches the zones. Areas that stand without a field
 * keep their own cells.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/level/Hint.h"
#include "battle/level/PathIndicator.h"
#include "battle/level/Placement.h"
#include "battle/level/SceneMarkers.h"
#include "platform/content/Content.h"
#include "platform/template/Templates.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// A field with the scene's part of it.
class LevelSceneTest : public testing::Test {
protected:
    SceneObject* Put(const std::string& xml) {
        // The template is kept for the whole test and the caller gets a clone, so the parsed
        // original outlives this call.
        m_templates.push_back(platform::Templates::Parse("Test", xml));
        return Clone(m_templates.back().get(), nullptr);
    }
    // The tile comes from the zone's unit, so the tests ask for it after BindToGame and not once
    // the field's object is destroyed.
    PlacementTile* TileAt(Int2 cell) { return m_zones.UnitAt(cell).Tile(); }
    bool IsShown(Int2 cell) { return TileAt(cell)->Object()->IsActive(); }

    BattleLab m_lab{"> . . . x\n . o o . ."};  // the far row first
    ZoneManager& m_zones = *m_lab.m_player.GetZoneManager();
    std::vector<std::shared_ptr<SceneObject>> m_templates;
    // Must stay below m_templates: members are built in the order of their declaration, and Put
    // already adds to that list here.
    ZoneProxy& m_field = *Put(*platform::Content::BuiltIn("Features/Field.xml"))->Get<ZoneProxy>();
};

TEST_F(LevelSceneTest, TilesTellWhereSomebodyFits) {
    EXPECT_EQ(m_field.Fits({1, 0}, {1, 1}), FitStatus::OutOfBounds) << "nobody plays yet";
    EXPECT_TRUE(m_field.BindToGame(&m_lab.m_player));
    EXPECT_TRUE(m_field.BindToGame(&m_lab.m_player));
    // The field of 5 by 2 cells has ten tiles, and there is one besides them. A second set would
    // make 21.
    EXPECT_THAT(m_field.Object()->InChildren<PlacementTile>(true), SizeIs(10 + 1))
        << "a second time leaves no more of them";

    EXPECT_FALSE(IsShown({1, 0}));
    m_field.Occupy({2, 0}, {1, 1});
    // The far row comes first in the map, so the two "o" of the second line are the cells {1, 0}
    // and {2, 0}, while {3, 0} is of another kind.
    m_zones.ShowValidGrid(AreaType::Placement);
    EXPECT_TRUE(IsShown({1, 0}));
    EXPECT_TRUE(IsShown({2, 0})) << "taken ones too";
    EXPECT_FALSE(IsShown({3, 0}));
    EXPECT_EQ(m_field.Fits({1, 0}, {1, 1}, AreaType::Placement), FitStatus::Fits);
    EXPECT_EQ(m_field.Fits({2, 0}, {1, 1}, AreaType::Placement), FitStatus::Overlaps);
    // Blocking takes the tile away at once, while the grid is showing. Occupying {2, 0} did not.
    m_zones.Block({1, 0}, {1, 1}, false);
    EXPECT_FALSE(IsShown({1, 0}));
    m_zones.HideGrid();
    EXPECT_FALSE(IsShown({2, 0}));

    const float before = TileAt({2, 0})->Object()->Position().y;
    m_zones.UnitAt({2, 0}).SetHeight(0.5f);
    // A height replaces the one before: the tile ends 0.75 above its start, not 1.25.
    m_zones.UnitAt({2, 0}).SetHeight(0.75f);
    EXPECT_FLOAT_EQ(TileAt({2, 0})->Object()->Position().y, before + 0.75f);

    // The zones outlive the tiles here. Nothing is compared after the last call, which must simply
    // not reach for a destroyed tile.
    m_field.Object()->DestroyNow();
    m_zones.ShowValidGrid(AreaType::Placement);  // the scene has gone first
}

TEST_F(LevelSceneTest, PlacesBecomeCells) {
    struct Case {
        Vec3 m_place;
        Int2 m_size, m_cell;
    };
    // Half the size is taken off before rounding, so the result is the corner cell of the piece.
    // For the first, 2.3 - 0.5 = 1.8 gives 2 and 4.9 - 0.5 = 4.4 gives 4. For the last, 2.9 - 1 =
    // 1.9 gives 2.
    const Case cases[] = {
        {{2.3f, 0, 4.9f}, {1, 1}, {2, 4}},
        {{3.0f, 0, 0.5f}, {1, 1}, {2, 0}},  // halves go to the even one
        {{-0.4f, 0, 0.5f}, {1, 1}, {-1, 0}},
        {{2.9f, 0, 2.9f}, {2, 2}, {2, 2}},
    };
    for (const Case& c : cases)
        EXPECT_EQ(m_field.WorldToZone(c.m_place, c.m_size), c.m_cell) << c.m_place.x;
    EXPECT_EQ(m_field.GridToWorld({2, 4}, {1, 1}), (Vec3{2.5f, 0, 4.5f}));
}

TEST_F(LevelSceneTest, ATileLooksAsItsStateSays) {
    auto& tile = *Put(R"(<Object><PlacementTile tileRenderer="mark" warnningRenderer="warning">
        <emptyMaterial name="empty"/><enableMaterial name="enable"/></PlacementTile>
        <Object name="mark"><MeshRenderer/></Object><Object name="warning"/></Object>)")
                      ->Get<PlacementTile>();
    const auto look = [&] {
        const bool isWarning = tile.Object()->FindPath("warning")->IsActive();
        return tile.Object()->FindPath("mark")->Get<platform::MeshRenderer>()->Materials()[0]->Name() +
               (isWarning ? "!" : "");
    };
    const auto show = [&](int flags) {
        tile.SetTileState(static_cast<PlacementTileState>(flags));
        return look();
    };
    EXPECT_EQ(look(), "empty");
    // The order of these steps matters, because a state without the bit 1 keeps the material it
    // finds. That is why 2 still shows "empty", and 8 still shows "enable" from the step before. A
    // state of 0 clears both the material and the warning.
    EXPECT_EQ(show(2), "empty") << "filled: as before";
    EXPECT_EQ(show(1 | 2), "enable");
    EXPECT_EQ(show(8), "enable!");
    tile.SetState(PlacementTileState::Empty);
    EXPECT_EQ(look(), "empty!");
    EXPECT_EQ(tile.TileState(), PlacementTileState::Warning) << "its look alone";
    EXPECT_EQ(show(0), "empty");
}

TEST_F(LevelSceneTest, AreasWithoutAField) {
    auto& grid =
        *Put(R"(<Object pos="10,0,0"><BoxCollider/><PlacementGrid dimensions="4,4" gridSize="2" placementTilePrefabMobile="tile"/>
        <Object name="tile"><PlacementTile/></Object></Object>)")
             ->Get<Placement::PlacementGrid>();
    // Cells are 2 wide and counted from the object's own place: 10 + 1.5 * 2 = 13 and 0.5 * 2 = 1.
    // The collider spans 4 * 2 = 8 each way.
    EXPECT_EQ(grid.GridToWorld({1, 0}, {1, 1}), (Vec3{13, 0, 1}));
    EXPECT_EQ(grid.WorldToZone({13, 0, 1}, {1, 1}), (Int2{1, 0}));
    EXPECT_EQ(grid.Object()->Get<platform::BoxCollider>()->m_size, (Vec3{8, 0, 8}));
    EXPECT_EQ(grid.Fits({4, 0}, {1, 1}), FitStatus::OutOfBounds);
    grid.Occupy({0, 0}, {4, 4});
    EXPECT_EQ(grid.Fits({3, 3}, {1, 1}), FitStatus::Overlaps);
    grid.Clear({3, 3}, {1, 1});
    EXPECT_EQ(grid.Fits({3, 3}, {1, 1}), FitStatus::Fits);
    // Fits answers with a status for cells outside, but Occupy and Clear throw, so a caller has to
    // ask first.
    EXPECT_THROW(grid.Occupy({0, 0}, {5, 1}), std::out_of_range);
    EXPECT_THROW(grid.Clear({-1, 0}, {1, 1}), std::out_of_range);

    auto& cell = *Put(R"(<Object><PlacementArea allowedType="Terrian"/></Object>)")->Get<PlacementArea>();
    // A wrong kind of area gives the same answer as a taken cell.
    EXPECT_EQ(cell.Fits({}, {1, 1}, AreaType::Placement), FitStatus::Overlaps);
    EXPECT_EQ(cell.Fits({}, {1, 1}, AreaType::Terrian), FitStatus::Fits);
    cell.Occupy({}, {1, 1});
    EXPECT_EQ(cell.Fits({}, {1, 1}, AreaType::Terrian), FitStatus::Overlaps);
}

TEST_F(LevelSceneTest, AMarkerRunsAlongTheLaneAndGoes) {
    LaneSetting lane(7);
    for (const int x : {0, 2, 2, 4})
        lane.Points.push_back({{x, 1}});
    // The start is in milliseconds. The steps below stop at 1.9, 2.1, 3.5 and 4.1 seconds: not yet
    // shown, shown, hidden again and gone.
    m_zones.RegisterLane(7, 3000, lane);
    m_field.BindToGame(&m_lab.m_player);
    // Looks the marker up afresh each time, because it removes itself in the end and a kept
    // pointer would dangle. The cast gives both returns the same type.
    const auto sign = [&] {
        for (auto* const found : m_field.Object()->InChildren<PathIndicator>()) {
            if (found->PathId() == 7) return found;
        }
        return static_cast<PathIndicator*>(nullptr);
    };
    ASSERT_TRUE(sign());
    EXPECT_THAT(sign()->GetVector2Points(), SizeIs(4));
    m_lab.m_platform.Run(1.9f);
    EXPECT_FALSE(sign()->IsShowing());
    m_lab.m_platform.Run(0.2f);
    EXPECT_TRUE(sign()->IsShowing()) << "a second before they come";
    m_lab.m_platform.Run(1.4f);
    EXPECT_FALSE(sign()->IsShowing());
    m_lab.m_platform.Run(0.6f);
    EXPECT_FALSE(sign());

    auto& arrows =
        *Put(R"(<Object><PathIndicator pathArrow="line"/><Object name="line"><ArrowLine/></Object></Object>)")
             ->Get<PathIndicator>();
    arrows.Init(1, 0, 2);
    for (const Int2 cell : {Int2{0, 0}, Int2{4, 0}})
        arrows.AddPoint(cell, m_zones.ZoneToWorld(cell), m_zones);
    m_lab.m_platform.Run(5);
    EXPECT_THAT(arrows.Object()->FirstInChildren<ArrowLine>()->Points(), SizeIs(2)) << "they stay";
}

// --- What levels are made of

TEST_F(LevelSceneTest, PiecesTellWhatTheyAreToTheField) {
    using namespace LevelContents;
    using Type = SlotContentSetting::Type;
    const auto theme = LevelTheme::Load("Levels/Themes/blue");
    ASSERT_TRUE(theme);
    EXPECT_EQ(theme->GetPrefabList<IBigObject>().size(), 1u);
    EXPECT_THAT(theme->GetPrefabList<SlotContent>([](const SlotContent&) { return false; }), IsEmpty());
    const struct {
        const char* m_name;
        Type m_type;
    } cases[] = {{"Rock", Type::Block},
                 {"Crystal", Type::Block},
                 {"Platform", Type::Modifier},
                 {"Hint", Type::Modifier}};
    for (const auto& [name, type] : cases) {
        ASSERT_TRUE(theme->Find(name)) << name;
        EXPECT_EQ(SlotContentSetting::GetContentType(theme->Find(name)->Get<SlotContent>()), type) << name;
    }
    EXPECT_EQ(SlotContentSetting::GetContentType(nullptr), Type::Unknown);
    EXPECT_EQ(theme->Find("Cat"), nullptr);

    LevelDesign design;
    design.Theme = theme;
    design.Type = Put(R"(<Object name="Rule"><LevelRule/></Object>)")->Get<LevelRule>();
    // The rule is written by the name of its object and the theme by the path it was loaded from.
    const std::string text = design.ToText();
    EXPECT_THAT(text, testing::HasSubstr(R"(type="Rule" themePath="Levels/Themes/blue")"));

    auto& box =
        *Put("<Object><BigBox><shapes>1,0</shapes><shapes>2,-1</shapes></BigBox></Object>")->Get<BigBox>();
    EXPECT_THAT(box.Shape(), ElementsAre(Int2{1, 0}, Int2{2, -1}));
    EXPECT_THROW(box.BigSetup(nullptr), std::invalid_argument);
    // The room holds the box's own cell as well as its shapes. From {5, 5}, x runs from 5 to 7 and
    // y from 4 to 5, so it starts at {5, 4} and measures 3 by 2.
    const LevelArea room = LevelTheme::RoomOf(*box.Object(), {5, 5});
    EXPECT_EQ(room, (LevelArea{{5, 4}, {3, 2}}));
}

TEST_F(LevelSceneTest, LinesOfASceneFindTheField) {
    auto& lane =
        *Put(R"(<Object><ZoneProxy2/><Object name="lane"><LaneProxy><Lines LineId="3"><Points Position="1,2"/><Points Position="0,0"/></Lines>
        </LaneProxy></Object></Object>)")
             ->FindPath("lane")
             ->Get<LaneProxy>();
    // Refusing a missing player leaves the lane as it was, and it can be bound afterwards.
    EXPECT_FALSE(lane.BindToGame(nullptr));
    EXPECT_TRUE(lane.BindToGame(&m_lab.m_player));
    lane.SpawnTracker();
    EXPECT_THAT(lane.Points(), ElementsAre(ElementsAre(Vec3{1.5f, 0, 2.5f}, Vec3{0.5f, 0, 0.5f})));
}

}  // namespace
}  // namespace VelmorGames
