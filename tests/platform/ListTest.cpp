/*
 * Checks that a list of thousands of items gets by with a handful of cells, and that the scroll
 * view reports its position properly. The fixture clones a list from a template and records each
 * index its fill handler receives; Filled hands over that record, while Seen names the cells
 * inside the window. SetCount alone fills nothing: cells are filled by a refill or in the next
 * frame, p.Step(). The tests then scroll, shrink, clear and destroy the list, also from within the
 * handler, and end with a plain ScrollView.
 */
#include <gmock/gmock.h>

#include "platform/content/Content.h"
#include "platform/object/UiRect.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/Slider.h"
#include "support/TestPlatform.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A list of 1,000 units with rows of 100; each cell is named after its item.
class ListTest : public testing::Test {
protected:
    ListTest() {
        SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
        canvas->Add<Canvas>();
        const auto content = Templates::Parse("List", R"(
            <Object name="list" size="500,1000"><RecyclingList scrollBar="bar"/>
              <Object name="row" size="480,100"/><Object name="bar"><ScrollBar/></Object></Object>)");
        m_list = Clone(content, canvas)->Get<RecyclingList>();
        // A cell must already be active when it is handed over for filling. Naming it after its
        // index lets Seen tell which item a reused cell now shows.
        m_list->SetFill([this](SceneObject* cell, int index) {
            EXPECT_TRUE(cell->IsActiveSelf());
            cell->SetName(std::to_string(index));
            m_filled.push_back(index);
        });
    }

    // Empties the record as it returns it, so each call gives just the fills since the one before.
    std::vector<int> Filled() { return std::exchange(m_filled, {}); }
    // What is seen, from the top.
    std::vector<std::string> Seen() const {
        const Rect window = m_list->Object()->Rect()->ScreenRect();
        std::vector<std::string> names;
        for (const SceneObject* cell : m_list->Cells()) {
            const Rect rect = cell->Rect()->ScreenRect();
            // The half unit of tolerance keeps out rows that merely touch an edge of the window,
            // which rounding could otherwise count as seen. Names stay in the order of Cells(),
            // and the tests take front and back as top and bottom.
            if (cell->IsActive() && rect.y < window.YMax() - 0.5f && rect.YMax() > window.y + 0.5f)
                names.push_back(cell->Name());
        }
        return names;
    }

    // Members are built before the constructor's body runs, so the platform is already up when the
    // canvas is created.
    test::TestPlatform p;
    RecyclingList* m_list;
    std::vector<int> m_filled;
};

}  // namespace

TEST_F(ListTest, HasCellsForWhatIsSeenAlone) {
    m_list->SetCount(10'000);
    EXPECT_THAT(Filled(), IsEmpty());
    m_list->Refill();
    // Ten rows of 100 fill the window of 1000; the eleventh cell covers the moment when one row is
    // cut off at the top and another at the bottom.
    EXPECT_THAT(Filled(), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10));
    p.Step();
    EXPECT_THAT(Filled(), IsEmpty()) << "nothing came into sight";
    EXPECT_EQ(m_list->Position(), 0);

    m_list->Refill(5000);
    EXPECT_EQ(Seen().front(), "5000");
    EXPECT_EQ(Seen().size(), 10u);
    EXPECT_EQ(m_list->CellOf(5003)->Name(), "5003");
    EXPECT_EQ(m_list->CellOf(5), nullptr);
    // Drops the fills of the refill above, so that the next check sees those caused by scrolling
    // alone.
    Filled();

    UiRect* const content = m_list->Scroll()->Content();
    // Moving the content up by 150 puts the window's top in the middle of 5001 and its bottom in
    // the middle of 5011. Row 5000 is out of sight, so its cell can take 5011 and the count stays
    // at 11.
    content->SetAnchoredPosition(content->AnchoredPosition() + Vec2{0, 150});
    p.Step();
    EXPECT_THAT(Filled(), ElementsAre(5011)) << "one is reused";
    EXPECT_THAT(Seen().front(), "5001");
    EXPECT_EQ(m_list->Cells().size(), 11u);

    m_list->SetPosition(1);
    p.Step();
    EXPECT_EQ(Seen().back(), "9999");
    EXPECT_EQ(m_list->Position(), 1);
    // List and bar count in opposite directions: position 1 is the end of the list and bar value
    // 0, and bar value 1 brings back item 0.
    EXPECT_EQ(m_list->ScrollBar()->Value(), 0) << "the bar stands at its lower end";
    m_list->ScrollBar()->SetValue(1);
    p.Step();
    EXPECT_EQ(Seen().front(), "0");

    m_list->RefillFromEnd(99);
    EXPECT_EQ(Seen().back(), "99");
    m_list->RefillFromEnd();
    EXPECT_EQ(Seen().back(), "9999");
}

TEST_F(ListTest, FollowsItsCount) {
    m_list->SetCount(20);
    // The position cannot be turned into an offset yet, so it has to be kept until the first frame
    // has measured the list.
    m_list->SetPosition(1);
    EXPECT_THAT(Filled(), IsEmpty());
    p.Step();
    EXPECT_EQ(Seen().back(), "19") << "a position set before the list was measured";

    // Three rows need 300 of 1000, so there is no way left to scroll and the position falls back
    // to 0. The surplus cells are hidden rather than destroyed, and RefreshVisible passes them
    // over.
    m_list->SetCount(3);
    p.Step();
    EXPECT_THAT(Seen(), ElementsAre("0", "1", "2"));
    EXPECT_EQ(m_list->Position(), 0) << "nothing to scroll";
    EXPECT_EQ(m_list->Cells().size(), 11u) << "hidden ones too";

    Filled();
    m_list->RefreshVisible();
    EXPECT_THAT(Filled(), ElementsAre(0, 1, 2));

    // Clearing also sets the count to 0, so a count has to be set again before a refill can show
    // anything.
    m_list->ClearCells();
    EXPECT_EQ(m_list->Count(), 0);
    EXPECT_THAT(m_list->Cells(), IsEmpty());
    m_list->SetCount(2);
    m_list->Refill();
    EXPECT_THAT(Seen(), ElementsAre("0", "1"));
}

TEST_F(ListTest, MayBeChangedFromInsideAFill) {
    m_list->SetCount(100);
    // Gives the indices expected in order and the cells left over. A refill from inside lets the
    // running pass finish, so 0 to 10 come before 50 to 60; clearing or destroying ends the pass
    // after item 0. The case that destroys the list must stay last, since the cases share m_list.
    struct Case {
        const char* m_what;
        std::function<void()> m_do;
        std::vector<int> m_filled;
        size_t m_cells;
    };
    const Case cases[] = {
        {"a refill follows",
         [&] { m_list->Refill(50); },
         {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 50, 51, 52, 53, 54, 55, 56, 57, 58, 59, 60},
         11},
        {"cleared", [&] { m_list->ClearCells(); }, {0}, 0},
        {"cleared and filled anew",
         [&] {
             m_list->ClearCells();
             m_list->SetCount(1);
             m_list->Refill();
         },
         {0, 0},
         1},
        {"destroyed", [&] { m_list->Object()->Destroy(); }, {0}, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        m_list->ClearCells();
        m_list->SetCount(100);
        bool isFirst = true;
        m_list->SetFill([&](SceneObject*, int index) {
            m_filled.push_back(index);
            // The flag is cleared before the action runs, because an action that refills calls
            // this handler again and would otherwise start itself over and over.
            if (std::exchange(isFirst, false)) c.m_do();
        });
        m_list->Refill();
        EXPECT_EQ(Filled(), c.m_filled);
        EXPECT_EQ(m_list->Cells().size(), c.m_cells);
    }
    p.Step();
}

TEST_F(ListTest, RunsSidewaysAndInSeveralColumns) {
    const auto content = Templates::Parse("Grid", R"(
        <Object name="grid" size="500,1000"><RecyclingList spacing="10,10"/>
          <Object name="row" size="120,190"/></Object>)");
    RecyclingList* const grid = Clone(content, m_list->Object()->Parent())->Get<RecyclingList>();
    grid->SetCount(100);
    grid->Refill();
    // Three columns need 3 * 120 + 2 * 10 = 380 of 500, and a fourth would need 510. Rows stand
    // 190 + 10 = 200 apart, so five fit into 1000, and one more is kept for scrolling.
    EXPECT_EQ(grid->Cells().size(), 6u * 3) << "three fit side by side";
    const auto place = [&](int index) { return grid->CellOf(index)->Rect()->ScreenRect(); };
    EXPECT_EQ(place(0).y, place(2).y);
    EXPECT_EQ(place(3).x, place(0).x);
    EXPECT_EQ(place(0).y - place(3).y, 200);

    const auto wide = Templates::Parse("Row", R"(
        <Object name="wide" size="500,100"><ScrollView vertical="false"/><RecyclingList/>
          <Object name="row" size="100,100"/></Object>)");
    RecyclingList* const row = Clone(wide, m_list->Object()->Parent())->Get<RecyclingList>();
    row->SetCount(10);
    row->Refill(3);
    EXPECT_EQ(row->Cells().size(), 6u);
    // Ten items of 100 in a window of 500 leave 500 to scroll; item 3 begins at 300, and 300 / 500
    // is 0.6.
    EXPECT_FLOAT_EQ(row->Position(), 0.6f);
    EXPECT_EQ(row->CellOf(3)->Rect()->ScreenRect().x, row->Object()->Rect()->ScreenRect().x);
}

// --- Scroll views

TEST(ScrollView, TellsWhereItStandsOnceAFrame) {
    test::TestPlatform p;
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    canvas->Add<Canvas>();
    const auto content = Templates::Parse("Scroll", R"(
        <Object name="view" size="100,100"><ScrollView movement="clamped"/>
          <Object name="content" size="300,100"/></Object>)");
    ScrollView* const view = Clone(content, canvas)->Get<ScrollView>();
    std::vector<Vec2> heard;
    view->Moved.Subscribe([&](Vec2 position) { heard.push_back(position); });
    EXPECT_EQ(view->Position(), (Vec2{0.5f, 0})) << "0 where there is nothing to scroll";

    view->SetPosition({0, 1});
    view->SetPosition({1, 1});
    // In the view's own space, centred on 0, the right edge is at 50; content of 300 scrolled to
    // its end therefore starts at 50 - 300 = -250.
    EXPECT_EQ(view->ContentBounds(), (Rect{-250, -50, 300, 100}));
    EXPECT_THAT(heard, IsEmpty());
    p.Step();
    p.Step();
    // Two moves before the same frame are told as one, with the last position, and the second
    // frame tells nothing new. The y asked for was 1 but reads 0, as the heights are equal.
    EXPECT_THAT(heard, ElementsAre(Vec2{1, 0}));

    // Whoever moves it, and back inside its edges.
    view->Content()->SetAnchoredPosition({0, 0});
    p.Step();
    // Far beyond the edge: the clamped view pulls the content back to its start, so listeners hear
    // 0 and not a value out of range.
    view->Content()->SetAnchoredPosition({900, 0});
    p.Step();
    EXPECT_THAT(heard, ElementsAre(Vec2{1, 0}, Vec2{0.5f, 0}, Vec2{0, 0}));
}
