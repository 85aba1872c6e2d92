/*
 * Places children in a 400 x 300 box under a canvas and compares where they land and how large
 * they become with results worked out by hand. The fixture builds canvas and box, Child adds
 * rectangles, and Places reads them back relative to the box. Layout waits for a frame, so most
 * tests change something, call p.Step() and then measure; RebuildLayout does the work at once for
 * one tree. The later tests cover sizes fitted to content, positions changed by hand, and screen
 * points mapped into a turned box.
 */
#include <string>
#include <vector>

#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "support/Fields.h"
#include "support/TestPlatform.h"

using namespace platform;

namespace {

class LayoutTest : public testing::Test {
protected:
    void SetUp() override {
        m_canvas = SceneObject::CreateUi("canvas", nullptr);
        m_canvas->Add<Canvas>();
        m_box = SceneObject::CreateUi("box", m_canvas);
        m_box->Rect()->SetSize({400, 300});
    }
    // Without a parent the child joins the box behind those already there, so the order of the
    // calls is the order in which Places lists them.
    SceneObject* Child(Vec2 size, SceneObject* parent = nullptr) {
        SceneObject* const child = SceneObject::CreateUi("child", parent ? parent : m_box);
        child->Rect()->SetSize(size);
        return child;
    }
    // Left, top and size within the box, y down.
    std::vector<Rect> Places() const {
        std::vector<Rect> places;
        const Rect box = m_box->Rect()->ScreenRect();
        for (const SceneObject* child : m_box->Children()) {
            const Rect r = child->Rect()->ScreenRect();
            // Screen y grows upwards, so the distance from the top is the gap between the two
            // upper edges; a child touching the top of the box gets 0.
            places.push_back({r.x - box.x, box.YMax() - r.YMax(), r.width, r.height});
        }
        return places;
    }

    test::TestPlatform p;
    SceneObject *m_canvas = nullptr, *m_box = nullptr;
};

}  // namespace

TEST_F(LayoutTest, ChildrenStandInOrder) {
    // Padding reads left, bottom, right, top: with 10,20,30,40 the column starts at x 10, y 40,
    // and its content is 10 + 100 + 30 = 140 wide and 40 + 50 + 5 + 80 + 5 + 40 + 20 = 240 high.
    // The grid that breaks by itself puts two cells side by side, since 150 + 20 + 150 = 320 fits
    // into 400 and a third would need 490.
    struct Case {
        const char* m_what;
        std::initializer_list<std::pair<std::string_view, std::string_view>> m_fields;
        std::vector<Rect> m_places;
        // The room taken by children, spacing and padding, which alignment then places in the box:
        // the centred column needs 190 of 300, so its first child begins (300 - 190) / 2 + 10 = 65
        // down.
        Vec2 m_content;
    };
    // Three children: 100 x 50, 60 x 80, 40 x 40.
    const Case cases[] = {
        {"column",
         {{"kind", "column"}, {"padding", "10,20,30,40"}, {"spacing", "5"}},
         {{10, 40, 100, 50}, {10, 95, 60, 80}, {10, 180, 40, 40}},
         {140, 240}},
        {"row at the bottom right",
         {{"kind", "row"}, {"align", "bottom-right"}, {"spacing", "10"}},
         {{180, 250, 100, 50}, {290, 220, 60, 80}, {360, 260, 40, 40}},
         {220, 80}},
        {"stretched column, centred",
         {{"kind", "column"}, {"align", "centre"}, {"stretch", "true"}, {"padding", "10"}},
         {{10, 65, 380, 50}, {10, 115, 380, 80}, {10, 195, 380, 40}},
         {400, 190}},
        {"grid that breaks by itself",
         {{"kind", "grid"}, {"cell", "150,60"}, {"spacing", "20,10"}},
         {{0, 0, 150, 60}, {170, 0, 150, 60}, {0, 70, 150, 60}},
         {320, 130}},
        {"grid of one column, to the right",
         {{"kind", "grid"}, {"cell", "150,60"}, {"columns", "1"}, {"align", "top-right"}},
         {{250, 0, 150, 60}, {250, 60, 150, 60}, {250, 120, 150, 60}},
         {150, 180}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // The box outlives a case, so the children and the group of the case before have to go
        // first, or the count of five below would not hold.
        m_box->DestroyChildren();
        if (LayoutGroup* const old = m_box->Get<LayoutGroup>()) old->Destroy();
        Child({100, 50});
        Child({60, 80});
        // Neither this inactive child nor the next one, with IgnoreLayout, may take up room; at
        // 500 x 500 they would visibly shift the last child if they were counted.
        Child({500, 500})->SetActive(false);
        Child({500, 500})->Add<IgnoreLayout>();
        Child({40, 40});
        LayoutGroup* const group = m_box->Add<LayoutGroup>();
        test::SetFields(group, c.m_fields);
        p.Step();
        const std::vector<Rect> all = Places();
        ASSERT_EQ(all.size(), 5u);
        // Places lists the two left-out children as well, at 2 and 3, so the third child that is
        // laid out stands at 4.
        const Rect places[] = {all[0], all[1], all[4]};
        for (size_t i = 0; i < std::size(places); ++i) {
            SCOPED_TRACE(i);
            EXPECT_NEAR(places[i].x, c.m_places[i].x, 0.01f);
            EXPECT_NEAR(places[i].y, c.m_places[i].y, 0.01f);
            EXPECT_NEAR(places[i].width, c.m_places[i].width, 0.01f);
            EXPECT_NEAR(places[i].height, c.m_places[i].height, 0.01f);
        }
        EXPECT_EQ(group->ContentSize(), c.m_content);
    }
}

TEST_F(LayoutTest, WhatGoesWithItsParentKeepsItsSize) {
    m_box->Rect()->SetSize({1039.9f, 300});
    UiRect* const rect = Child({100, 100})->Rect();
    // Anchored to both sides of its parent, the rectangle is as wide as the box plus its size
    // delta: 1039.9 - 40.1 gives 999.8.
    rect->SetAnchors({0, 0}, {1, 0});
    for (const float margin : {-40.1f, -0.7f, 12.3f}) {
        rect->SetSizeDelta({margin, 100.1f});
        // Setting the size just read has to give back exactly the same delta. The odd fractions
        // matter, because adding the parent's width and taking it off again can round to a
        // neighbouring float.
        rect->SetSize(rect->Size());
        EXPECT_EQ(rect->SizeDelta(), (Vec2{margin, 100.1f})) << "else layouts would never come to rest";
    }
    rect->SetSize({500, 20});
    EXPECT_NEAR(rect->Size().x, 500, 1e-3f);
}

TEST_F(LayoutTest, ACircleSpreadsItsChildren) {
    LayoutGroup* const group = m_box->Add<LayoutGroup>();
    group->SetKind(LayoutKind::Circle);
    group->SetStartAngle(90);
    for (int i = 0; i < 4; ++i)
        Child({10, 10});
    p.Step();
    const Vec2 centre = m_box->Position().Xy();
    // Angles run anticlockwise with y up, so a start at 90 puts the first child at the top and the
    // others a quarter turn apart: left, bottom, right. The radius of 100 is the group's default,
    // as none is set here.
    const Vec2 wanted[] = {{0, 100}, {-100, 0}, {0, -100}, {100, 0}};
    for (int i = 0; i < 4; ++i)
        EXPECT_LT(Vec2::Distance(m_box->Child(i)->Position().Xy() - centre, wanted[i]), 0.01f) << i;
}

TEST_F(LayoutTest, SizesSettleFromTheInsideOut) {
    // A list whose rows are as high as their texts: the width comes from outside, the height from inside.
    LayoutGroup* const list = m_box->Add<LayoutGroup>();
    list->SetStretches(true);
    m_box->Add<FitToContent>();
    // Stretching makes the row and then the text 400 wide; only at that width is the height of the
    // text known, and it passes back out through the row to the box.
    SceneObject* const row = Child({50, 50});
    row->Add<LayoutGroup>()->SetStretches(true);
    row->Add<FitToContent>();
    SceneObject* const text = Child({10, 10}, row);
    Label* const label = text->Add<Label>();
    text->Add<FitToContent>();
    label->SetText("A text that is far too long for one line of this narrow little box of ours");
    RebuildLayout(m_box->Rect());
    const float high = label->PreferredSize(400).y;
    EXPECT_GT(high, 50);
    EXPECT_EQ(text->Rect()->Size(), (Vec2{400, high}));
    EXPECT_EQ(m_box->Rect()->Size(), (Vec2{400, high}));

    label->SetText("short");
    // A new text alone does not resize anything yet; the box keeps its old height until the next
    // frame lays it out.
    EXPECT_EQ(m_box->Rect()->Size().y, high);
    p.Step();
    EXPECT_LT(m_box->Rect()->Size().y, high);
}

TEST_F(LayoutTest, AScrollingListGrowsWithItsRowsAsFarAsItMay) {
    const auto content =
        Templates::Parse("UI/Test", R"(<Object size="400,10"><FitToContent of="rows" most="250"/>
        <Object name="rows" size="400,10"><LayoutGroup/><FitToContent/></Object></Object>)");
    const SceneObject* const list = Clone(content.get(), m_box);
    // Each round adds a row of 100, so the rows need 100, 200 and then 300, which the outer object
    // cuts to its limit of 250.
    for (const float high : {100.0f, 200.0f, 250.0f}) {
        Child({50, 100}, list->Child(0));
        p.Step();
        EXPECT_EQ(list->Rect()->Size(), (Vec2{400, high}));
    }
}

TEST_F(LayoutTest, ABubbleIsAsWideAsItsTextUntilThatGetsMoreLines) {
    const auto content =
        Templates::Parse("UI/Test", R"(<Object size="10,10"><FitToContent width="true" widest="300"/>
        <LayoutGroup kind="column" padding="20" stretch="true" fitChildren="true"/><Object><Label/></Object></Object>)");
    const SceneObject* const bubble = Clone(content.get(), m_box);
    Label* const label = bubble->Child(0)->Get<Label>();
    const auto write = [&](const char* text) {
        label->SetText(text);
        p.Step();
        return bubble->Rect()->Size();
    };
    const Vec2 small = write("Yes");
    EXPECT_LT(small.x, 150);
    const Vec2 large = write("Three of my best gloves are gone, and the miller has stopped talking to me");
    EXPECT_EQ(large.x, 300);
    // At the widest, padding of 20 on either side leaves 300 - 40 = 260 for the text, so its
    // height is measured at that width, plus 40 for the padding above and below.
    EXPECT_EQ(large.y, label->PreferredSize(260).y + 40);
    EXPECT_GT(large.y, small.y * 1.5f);
    // The size must follow from the present text alone, not from the longer one before it.
    EXPECT_EQ(write("Yes"), small);
}

TEST_F(LayoutTest, WhatIsMovedByHandStaysUntilTheNextLayout) {
    m_box->Add<LayoutGroup>();
    SceneObject* const first = Child({100, 50});
    Child({100, 50});
    p.Step();
    const Vec2 place = first->Rect()->AnchoredPosition();
    // A move by hand does not ask for a new layout, so the next frame leaves it alone. Resizing
    // the sibling below does ask for one, and that puts this child back too.
    first->Rect()->SetAnchoredPosition({300, -20});
    p.Step();
    EXPECT_EQ(first->Rect()->AnchoredPosition(), (Vec2{300, -20}));
    m_box->Child(1)->Rect()->SetSize({100, 70});
    p.Step();
    EXPECT_EQ(first->Rect()->AnchoredPosition(), place);
}

TEST_F(LayoutTest, ScreenPointsAreFoundInTurnedRectangles) {
    m_box->Rect()->SetAnchoredPosition({100, 0});
    m_box->SetLocalAngles({0, 0, 90});
    m_box->SetLocalScale({2, 2, 2});
    // Worked backwards: (50, 0) doubled is (100, 0), and a quarter turn makes it (0, 100), so with
    // the pivot at (640, 960) on the screen the point is (640, 1060).
    const auto local = ScreenToLocal(m_box->Rect(), {640, 1060});
    ASSERT_TRUE(local);
    EXPECT_LT(Vec2::Distance(*local, {50, 0}), 0.01f);
    m_box->SetLocalAngles({0, 90, 0});
    // Turned 90 degrees about y the box is seen edge on; a screen point then has no single place
    // on it, and the result is empty.
    EXPECT_FALSE(ScreenToLocal(m_box->Rect(), {640, 1060}));
}
