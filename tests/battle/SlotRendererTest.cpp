/*
 * Builds the border mesh round a set of cells and compares it with a small drawing in letters and
 * with a count of its points. Make parses a template and clones the renderer out of it, Rebuild
 * lays the mesh, and Picture reads it back.
 */
#include "battle/level/SlotRenderer.h"

#include <gmock/gmock.h>

#include "platform/template/Classes.h"
#include "platform/template/Templates.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

class SlotOutline : public testing::Test {
protected:
    // The name is the tag used in the template, so it has to be registered before Make parses one.
    SlotOutline() { platform::Classes::Add<SlotRenderer>("SlotRenderer"); }

    // The pieces of the texture differ in where they begin: outer corners, inner ones, strips.
    SlotRenderer* Make(const std::string& fields) {
        // The first number of a piece tells its kind when Picture reads it back: 1 an outer
        // corner, 2 an inner one, 3 a strip.
        m_template = platform::Templates::Parse(
            "Test",
            "<Object><SlotRenderer oTL='1,0,0,0' oTR='1,0,0,0' oBL='1,0,0,0' oBR='1,0,0,0' iTL='2,7,1,1' "
            "iTR='2,0,0,0' "
            "iBL='2,0,0,0' iBR='2,0,0,0' BL='3,0,0,0' BR='3,0,0,0' BB='3,0,0,0' BT='3,0,0,0' " +
                fields + "/></Object>");
        return Clone(m_template.get(), nullptr)->Get<SlotRenderer>();
    }
    // One letter for what lies on each cell, the farthest row first.
    static std::string Picture(const SlotRenderer& renderer) {
        std::string picture;
        for (int y = 2; y >= -1; --y) {
            for (int x = -1; x <= 2; ++x) {
                // Cells are 10 wide, so the middle of cell -1 is at -5. If faces overlap there,
                // the last one is drawn. A negative uv2.x marks the cell itself; otherwise it
                // picks the letter, so 3 gives a strip.
                const Vec2 middle{static_cast<float>(x) * 10 + 5, static_cast<float>(y) * 10 + 5};
                char seen = '.';
                for (const FlatMesh::Face& face : renderer.Mesh().faces) {
                    const FlatMesh::Point &low = renderer.Mesh().points[static_cast<size_t>(face.bl)],
                                          &high = renderer.Mesh().points[static_cast<size_t>(face.tr)];
                    const bool isHere = low.position.x < middle.x && high.position.x > middle.x &&
                                        low.position.y < middle.y && high.position.y > middle.y;
                    if (isHere) seen = low.uv2.x < 0 ? '#' : "?oi-"[static_cast<int>(low.uv2.x)];
                }
                picture += seen;
            }
            picture += y > -1 ? "|" : "";
        }
        return picture;
    }

    test::TestPlatform m_platform;
    std::shared_ptr<SceneObject> m_template;
};

TEST_F(SlotOutline, GoesRoundTheCells) {
    const std::string ALL = "sizeLeft='1' sizeRight='1' sizeTop='1' sizeBottom='1'";
    const struct {
        std::vector<Int2> cells;
        std::string fields;
        const char* picture;
        size_t points;
    } cases[] = {
        {{{0, 0}}, ALL, "....|o-o.|-#-.|o-o.", 36},
        {{{0, 0}, {1, 0}}, ALL, "....|o--o|-##-|o--o", 6 + 4 * 10},
        {{{0, 0}, {1, 0}, {0, 1}}, ALL, "o-o.|-#io|-##-|o--o", 8 + 4 * (8 + 5 + 1)},
        {{{0, 0}, {1, 1}}, ALL, ".o-o|oi#-|-#io|o-o.", 7 + 4 * (8 + 6 + 2)},
        // Pulled apart where they touch: corners of their own, none inwards.
        {{{0, 0}, {1, 1}}, ALL + " offsetRight='0.1'", nullptr, 8 + 4 * (8 + 8)},
        {{{0, 0}}, "sizeLeft='1' sizeRight='1' sizeBottom='1'", "....|....|-#-.|o-o.", 4 + 4 * 5},
        {{}, ALL, "....|....|....|....", 0},
    };
    for (const auto& [cells, fields, picture, points] : cases) {
        SlotRenderer* const renderer = Make(fields);
        renderer->Rebuild(cells);
        if (picture) {
            EXPECT_EQ(picture, Picture(*renderer));
        }
        EXPECT_EQ(points, renderer->Mesh().points.size()) << fields;
        // A face is two triangles, thus six indices.
        EXPECT_EQ(renderer->Mesh().faces.size() * 6, renderer->Mesh().Triangles().size());
    }
    // That of the corner up right, which turns inwards.
    SlotRenderer* const renderer = Make(ALL);
    // Only iTL carries a 7 in the template, so the inner corner up right takes its piece from
    // there and not from iTR.
    EXPECT_EQ(7, renderer->InnerCornerRect(Side::TopRight).y);
    EXPECT_THROW(renderer->OuterCornerRect(Side::Top), std::invalid_argument);
    EXPECT_THROW(renderer->BorderRect(Side::TopLeft), std::invalid_argument);
}

}  // namespace
}  // namespace VelmorGames
