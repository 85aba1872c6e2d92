/*
 * Tests a list that keeps cells for the visible part of a collection and refills them as it
 * scrolls or the collection changes. Each cell is named after the thing it shows, so the tests
 * compare names and places on screen instead of looking inside the list. Changes take effect over
 * frames, and Seen steps the game once before it looks. The longest test makes random changes and
 * works out by itself where every visible cell must stand.
 */
#include <gmock/gmock.h>

#include <random>

#include "framework/KernelFixture.h"
#include "framework/RegisterFramework.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"
#include "platform/ui/Toggle.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"
#include "ui/lists/UIPoolComponent.h"
#include "ui/lists/UISlidingButton.h"
#include "ui/lists/UIWrapList.h"
#include "ui/lists/VerticalAdaptiveScrollRect.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// --- Recycling lists

struct Thing {
    explicit Thing(std::string name) : m_name(std::move(name)) {}
    std::string m_name;
};
using Things = Collection<std::shared_ptr<Thing>>;

class ThingList : public UIWrapList<Thing> {
    VELMOR_CLASS(ThingList);

    // The base fills the cell first; the name then tells the tests what it shows. The count
    // reveals how many cells were refilled.
    void UpdateItem(SceneObject* item, int index, int realIndex) override {
        UIWrapList::UpdateItem(item, index, realIndex);
        item->SetName(Item(realIndex)->m_name);
        ++m_fills;
    }
    int m_fills = 0;
};

class ListOfThings : public testing::Test {
protected:
    // A window 300 high and 200 wide onto cells of 100 x 100.
    void Make(const std::string& attributes = "") {
        // The class must be registered before Parse can meet its tag. The attributes are pasted
        // inside that tag, so a text that begins by closing it can add further components and
        // objects to the template.
        RegisterComponent<ThingList>();
        SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
        canvas->Add<Canvas>();
        m_list =
            Clone(Templates::Parse("list", "<Object name='list' size='200,300'><ThingList " + attributes +
                                               "/><Object name='m_PrefabItem' pivot='0.5,1'/>"
                                               "<Object name='objEmpty' active='false'/></Object>"),
                  canvas)
                ->Get<ThingList>();
        m_list->Scroll()->SetMovement(ScrollMovement::Clamped);
    }
    // Names start at 0 on each call, so filling twice yields repeated names after the earlier
    // ones.
    void Fill(int count) {
        for (int i = 0; i < count; ++i)
            m_things.Add(std::make_shared<Thing>(std::to_string(i)));
    }
    // What stands in the window from top to bottom, or from left to right, line by line.
    std::vector<std::string> Seen() {
        m_game.Step();
        // The map sorts the cells: y grows upwards, so its negative puts the top line first, and x
        // orders within a line.
        std::map<std::pair<float, float>, std::string> cells;
        const Rect window = m_list->Object()->Rect()->ScreenRect();
        for (const SceneObject* const cell : m_list->mChild()) {
            const Rect rect = cell->Rect()->ScreenRect();
            if (cell->IsActive() && rect.Overlaps(window)) cells[{-rect.y, rect.x}] = cell->Name();
        }
        std::vector<std::string> names;
        for (const auto& [place, name] : cells)
            names.push_back(name);
        return names;
    }
    void ScrollTo(float units) {
        UiRect* const content = m_list->Scroll()->Content();
        content->SetAnchoredPosition({0, units});
    }

    KernelFixture m_game;
    // Destroyed before m_game, so the collection may go while a list is still bound to it.
    Things m_things;
    ThingList* m_list = nullptr;
};

TEST_F(ListOfThings, HasCellsForWhatIsInSightAlone) {
    Make();
    Fill(10);
    m_list->Bind(m_things);
    // Three cells of 100 fill the window of 300, and a fourth covers a scroll between two lines,
    // as at 150, where parts of 1 and 4 show.
    EXPECT_EQ(m_list->mChild().size(), 4u);
    EXPECT_EQ(m_list->Scroll()->Content()->Size().y, 1000);
    EXPECT_THAT(Seen(), ElementsAre("0", "1", "2"));
    ScrollTo(150);
    EXPECT_THAT(Seen(), ElementsAre("1", "2", "3", "4"));
    m_list->m_fills = 0;
    ScrollTo(700);
    EXPECT_THAT(Seen(), ElementsAre("7", "8", "9")) << "far away in one step";
    EXPECT_LE(m_list->m_fills, 4);
    ScrollTo(0);
    EXPECT_THAT(Seen(), ElementsAre("0", "1", "2"));
    EXPECT_EQ(m_list->mChild().size(), 4u);
}

TEST_F(ListOfThings, IsAsHighAsItsRowsWhenItsTemplateSaysSo) {
    // The text closes the ThingList tag, adds a ScrollView and a FitToContent limited to 300, and
    // leaves the last tag open for Make to close. Two rows then give a height of 200, five are
    // held at 300, and one gives 100.
    Make(
        "/><ScrollView horizontal='false' content='rows'/><Object name='rows' size='200,10'/>"
        "<FitToContent of='rows' most='300'");
    Fill(2);
    m_list->Bind(m_things);
    EXPECT_THAT(Seen(), ElementsAre("0", "1"));
    EXPECT_EQ(m_list->Object()->Rect()->Size().y, 200);
    Fill(3);
    // Called for the step it makes, so the new height is in place before the check.
    Seen();
    EXPECT_EQ(m_list->Object()->Rect()->Size().y, 300);
    EXPECT_EQ(Seen().size(), 3u);
    m_things.RemoveAt(0), m_things.RemoveAt(0), m_things.RemoveAt(0), m_things.RemoveAt(0);
    Seen();
    EXPECT_EQ(m_list->Object()->Rect()->Size().y, 100);
    EXPECT_EQ(Seen().size(), 1u);
}

TEST_F(ListOfThings, FillsAWindowThatGetsAnotherSize) {
    Make();
    Fill(12);
    m_list->Bind(m_things);
    m_game.Step();
    ScrollTo(200);
    m_list->Object()->Rect()->SetSize({200, 700});
    m_game.Step();
    EXPECT_THAT(Seen(), ElementsAre("2", "3", "4", "5", "6", "7", "8"));
    // A lower window gives cells back: two rows are in sight and one is spare, hence three cells.
    m_list->Object()->Rect()->SetSize({200, 200});
    m_game.Step();
    m_things.Set(3, std::make_shared<Thing>("other"));
    EXPECT_THAT(Seen(), ElementsAre("2", "other"));
    EXPECT_EQ(m_list->mChild().size(), 3u);
}

TEST_F(ListOfThings, FollowsItsCollectionWhereverItIsScrolledTo) {
    Make();
    Fill(10);
    m_list->Bind(m_things);
    m_game.Step();
    // The scroll offset stays at 400 through all the changes, so the window shows indices 4 to 6
    // whatever stands there. Removing index 0 therefore brings 5, 6 and 7 into view.
    ScrollTo(400);
    EXPECT_THAT(Seen(), ElementsAre("4", "5", "6"));
    m_things.Add(std::make_shared<Thing>("last"));
    EXPECT_THAT(Seen(), ElementsAre("4", "5", "6"));
    m_things.Insert(5, std::make_shared<Thing>("new"));
    EXPECT_THAT(Seen(), ElementsAre("4", "new", "5"));
    m_things.Set(4, std::make_shared<Thing>("other"));
    m_things.RemoveAt(5);
    EXPECT_THAT(Seen(), ElementsAre("other", "5", "6"));
    m_things.RemoveAt(0);
    EXPECT_THAT(Seen(), ElementsAre("5", "6", "7")) << "all move up by one";

    m_things.Clear();
    EXPECT_TRUE(m_list->mChild().empty());
    Fill(5);
    EXPECT_THAT(Seen(), ElementsAre("0", "1", "2")) << "from the beginning again";
}

TEST_F(ListOfThings, ShowsWhenItIsEmpty) {
    Make();
    const SceneObject* const empty = m_list->Object()->FindPath("objEmpty");
    m_list->Bind(m_things);
    // Binding to an empty collection does not show the notice; it appears when the last thing is
    // taken away.
    EXPECT_FALSE(empty->IsActive());
    Fill(1);
    m_things.RemoveAt(0);
    EXPECT_TRUE(empty->IsActive());
    Fill(2);
    EXPECT_FALSE(empty->IsActive());
    m_things.Clear();
    EXPECT_TRUE(empty->IsActive());
}

TEST_F(ListOfThings, ShowsTheRightThingsAfterAnything) {
    for (const bool isSideways : {false, true}) {
        SCOPED_TRACE(isSideways ? "columns" : "rows");
        if (isSideways) {
            Make("arrangeType='Vertical' ConstraintCount='3'");
        } else {
            Make("ConstraintCount='2'");
        }
        m_things.Clear();
        m_list->Bind(m_things);
        // A fixed seed makes every run the same, so a failing step can be repeated.
        std::mt19937 random(7);
        const auto below = [&random](int limit) {
            return static_cast<int>(random() % static_cast<unsigned>(limit));
        };
        for (int step = 0; step < 400; ++step) {
            for (int left = 1 + below(4); left > 0; --left) {  // in one frame
                const int count = m_things.Count();
                const int first = count > 0 ? below(count) : 0;
                // Two of the four cases insert and one removes, so the list tends to grow while it
                // is scrolled at random.
                switch (below(4)) {
                    case 0:
                    case 1:
                        m_things.Insert(below(count + 1),
                                        std::make_shared<Thing>("t" + std::to_string(step)));
                        break;
                    case 2:
                        if (count > 0) m_things.RemoveAt(first);
                        break;
                    case 3:
                        m_list->Scroll()->SetPosition(
                            {static_cast<float>(below(100)) / 99, static_cast<float>(below(100)) / 99});
                }
            }
            m_game.Step();
            m_game.Step();
            const Rect window = m_list->Object()->Rect()->ScreenRect();
            const Rect content = m_list->Scroll()->Content()->ScreenRect();
            const int lines = isSideways ? 3 : 2;
            for (int i = 0; i < m_things.Count(); ++i) {
                const auto along = static_cast<float>(i / lines) * 100,
                           across = static_cast<float>(i % lines) * 100;
                const Rect place{content.x + (isSideways ? along : across),
                                 content.YMax() - 100 - (isSideways ? across : along), 100, 100};
                // A cell that shows by one unit or less is not demanded, which keeps rounding at
                // the window's edge from failing the test.
                const bool isSeen = place.x + 99 > window.x && place.x + 1 < window.XMax() &&
                                    place.y + 99 > window.y && place.y + 1 < window.YMax();
                if (!isSeen) continue;
                const SceneObject* const cell = m_list->GetTransformFormIndex(i);
                ASSERT_TRUE(cell && cell->IsActive())
                    << "step " << step << ", item " << i << " of " << m_things.Count();
                ASSERT_EQ(cell->Name(), m_things[i]->m_name) << "step " << step;
                ASSERT_NEAR(cell->Rect()->ScreenRect().x, place.x, 0.1);
                ASSERT_NEAR(cell->Rect()->ScreenRect().y, place.y, 0.1);
            }
        }
        // The next round makes a new list on the same collection, so this one must not go on
        // following it.
        m_list->Object()->Destroy();
    }
}

TEST_F(ListOfThings, OutlivesItsCollection) {
    Make();
    {
        Things things;
        for (int i = 0; i < 9; ++i)
            things.Add(std::make_shared<Thing>("x"));
        m_list->Bind(things);
        m_game.Step();
    }
    // The list notices that its collection is gone and forgets it. Scrolling and stepping must
    // still work without data, and a new collection can be bound afterwards.
    EXPECT_EQ(m_list->dataList(), nullptr);
    ScrollTo(300);
    m_game.Step();
    m_list->Bind(m_things);
    Fill(1);
    EXPECT_THAT(Seen(), ElementsAre("0"));
}

}  // namespace
}  // namespace VelmorGames
