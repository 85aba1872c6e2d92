/*
 * Drives scrolling message lists, pagers, sliding buttons, row lists and object pools through a
 * fake game, one step at a time. Widgets are built from small XML templates cloned under a shared
 * canvas, then poked through their public methods and read back as positions, sizes or strings of
 * object names. Much of the work under test is spread over several frames, so a check is usually
 * preceded by a step or a timed run, and a change made between two steps is a case of its own.
 * Fixtures hold the shared game and canvas, and the derived ones add a ready widget with a record
 * of its callbacks.
 */
#include <gmock/gmock.h>

#include "framework/KernelFixture.h"
#include "framework/RegisterFramework.h"
#include "platform/graphics/Camera.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Toggle.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"
#include "ui/lists/UIPoolComponent.h"
#include "ui/lists/UISlidingButton.h"
#include "ui/lists/VerticalAdaptiveScrollRect.h"
#include "ui/widgets/RegisterWidgets.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// The base of the fixtures here. Its constructor has finished before that of a derived fixture
// starts, so Chat can already call Make in its own constructor.
class Scrolling : public testing::Test {
protected:
    // The game member is built before this body runs. The widgets are registered before a test
    // parses a template that names them.
    Scrolling() {
        RegisterWidgets();
        m_canvas = SceneObject::CreateUi("canvas", nullptr);
        m_canvas->Add<Canvas>();
        m_canvas->Rect()->SetSize({1080, 1920});
    }
    // The XML is parsed into a template first, and the object handed back is a clone of it under
    // the canvas.
    SceneObject* Make(const std::string& xml) { return Clone(Templates::Parse("test", xml), m_canvas); }

    KernelFixture m_game;
    SceneObject* m_canvas;
};

// --- Cells of different heights

class Chat : public Scrolling {
protected:
    // With a window 500 high, steps of 20 messages, 10 above the first cell and 5 between cells,
    // the sums in the tests can be done by hand.
    Chat() {
        SceneObject* const object = Make(R"(<Object name="chat" size="400,500">
            <VerticalAdaptiveScrollRect m_childStepCount="20" m_PaddingTop="10" m_Padding="5"/>
            <Object name="m_PrefabItem" anchors="0,1,1,1" size="0,40"><VerticalAdaptiveItem/></Object></Object>)");
        m_chat = object->Get<VerticalAdaptiveScrollRect>();
        m_chat->Scroll()->SetMovement(ScrollMovement::Clamped);
        // Message n is n pixels higher than the first.
        m_chat->Init([this](SceneObject* cell, const std::shared_ptr<void>& model) {
            // The height depends on the message, so a cell in the wrong place or with the wrong
            // model shows up in the positions. The model arrives without its type and must really
            // be an int.
            cell->Rect()->SetSize({400, 40 + static_cast<float>(*static_cast<int*>(model.get()))});
            ++m_fills;
        });
    }
    // The range is half open: Messages(100, 103) gives 100, 101 and 102.
    static std::vector<std::shared_ptr<int>> Messages(int from, int to) {
        std::vector<std::shared_ptr<int>> messages;
        for (int i = from; i < to; ++i)
            messages.push_back(std::make_shared<int>(i));
        return messages;
    }
    // Cells are measured and placed over several frames, so one step is not enough before looking
    // at the result.
    void Settle() {
        for (int i = 0; i < 6; ++i)
            m_game.Step();
    }
    // The first and the last message that have a cell.
    std::pair<int, int> Loaded() const {
        // Minus one stands for "none yet", which works because the messages in these tests are
        // never negative. Without any cell the result stays (-1, -1).
        std::pair<int, int> loaded{-1, -1};
        for (const auto& item : m_chat->Items()) {
            // Items also holds messages that are not loaded yet; those have no RectTrans and are
            // passed over.
            if (!item->RectTrans) continue;
            loaded.second = *static_cast<int*>(item->Model.get());
            if (loaded.first < 0) loaded.first = loaded.second;
        }
        return loaded;
    }

    VerticalAdaptiveScrollRect* m_chat;
    // Counts the calls that fill a cell, so that a test can tell whether one was filled twice.
    int m_fills = 0;
};

TEST_F(Chat, LoadsOlderMessagesWhenThePlayerHasReadThatFar) {
    m_chat->BindDatas(Messages(0, 45));
    Settle();
    // Of 45 messages the last step of 20 comes first, which is 25 to 44.
    EXPECT_EQ(Loaded(), std::pair(25, 44));
    EXPECT_FLOAT_EQ(m_chat->VerticalNormalizedPosition(), 0) << "the newest first";
    // 20 cells of 65 to 84, 19 gaps, and the space above.
    EXPECT_FLOAT_EQ(m_chat->Scroll()->Content()->Size().y, 20 * 74.5f + 19 * 5 + 10);

    // Position 1 is the top end and 0 the bottom. Reaching the top asks for the next 20 older
    // messages, so the first loaded one goes from 25 to 5, and the next time to 0 because only
    // five are left.
    m_chat->SetVerticalNormalizedPosition(1);
    Settle();
    EXPECT_EQ(Loaded(), std::pair(5, 44));
    EXPECT_GT(m_chat->VerticalNormalizedPosition(), 0) << "what was being read stays in sight";
    EXPECT_LT(m_chat->VerticalNormalizedPosition(), 1);
    m_chat->SetVerticalNormalizedPosition(1);
    Settle();
    EXPECT_EQ(Loaded(), std::pair(0, 44));
    m_chat->SetVerticalNormalizedPosition(1);
    Settle();
    // At the top with nothing older left, no more cells are filled: 45 messages, 45 fills,
    // although the list grew in three parts.
    EXPECT_EQ(m_fills, 45);

    // Walks down the finished list with y falling: the first cell is at -10, and the next at -10 -
    // 40 - 5 = -55, because message 0 is 40 high. Cells added above must have pushed the others
    // down by exactly their size and gap.
    float top = -10;
    for (const auto& item : m_chat->Items()) {
        ASSERT_FLOAT_EQ(item->RectTrans->Rect()->AnchoredPosition().y, top);
        top -= item->Size.y + 5;
    }
}

TEST_F(Chat, BeginsAnewWithAnotherPartner) {
    m_chat->BindDatas(Messages(0, 45));
    m_game.Step();
    // One step has begun the first load but not finished it. Nothing of messages 0 to 44 may turn
    // up after the clearing.
    m_chat->Clear();  // while the cells are being measured
    m_chat->BindDatas(Messages(100, 103));
    Settle();
    EXPECT_EQ(Loaded(), std::pair(100, 102));
    m_chat->Add(std::make_shared<int>(103));
    // A second binding without a clearing adds to what is there, so the list runs on from 103 to
    // 129.
    m_chat->BindDatas(Messages(104, 130));
    Settle();
    EXPECT_EQ(Loaded(), std::pair(100, 129));
    m_chat->Add(std::make_shared<int>(130));
    Settle();
    // The view was at the bottom, and a new message keeps it there.
    EXPECT_FLOAT_EQ(m_chat->VerticalNormalizedPosition(), 0);
}

TEST_F(Chat, ShowsAMessageThatComesWhileTheFirstAreMeasured) {
    m_chat->BindDatas(Messages(0, 3));
    m_game.Step();
    // The message comes between the binding and the end of the measuring, and must neither be lost
    // nor leave the view above it.
    m_chat->Add(std::make_shared<int>(3));
    Settle();
    EXPECT_EQ(Loaded(), std::pair(0, 3));
    EXPECT_FLOAT_EQ(m_chat->VerticalNormalizedPosition(), 0);
}

TEST_F(Chat, LoadsOnUntilTheWindowIsFull) {
    // The first 20 cells take only 1595 of the 5000, so loading has to go on without any
    // scrolling. Even all 45 cells take 2790 + 220 + 10 = 3020, and therefore all are loaded.
    m_chat->Scroll()->Object()->Rect()->SetSize({400, 5000});
    m_chat->BindDatas(Messages(0, 45));
    Settle();
    EXPECT_EQ(Loaded(), std::pair(0, 44));
}

// --- Pages

TEST_F(Scrolling, APagerGlidesToTheNearestPage) {
    // The pages have no size of their own here: five children in a window 400 wide must give a
    // content of 2000 by 300. There are only three toggles, named from 1, while pages count from
    // 0.
    SceneObject* const object = Make(R"(<Object name="pager" size="400,300">
        <ScrollView vertical="false" movement="clamped" content="content"/><PageScrollView sensitivity="1"/>
        <Object name="content" anchors="0,0.5" pivot="0,0.5"><Object name="a"/><Object name="b"/><Object name="c"/>
          <Object name="d"/><Object name="e"/></Object>
        <Object name="toggleList"><Object name="1"><Toggle/></Object><Object name="2"><Toggle/></Object>
          <Object name="3"><Toggle/></Object></Object></Object>)");
    PageScrollView* const pager = object->Get<PageScrollView>();
    ScrollView* const scroll = object->Get<ScrollView>();
    std::vector<int> pages;
    pager->OnPageChanged = [&](int page) { pages.push_back(page); };
    m_game.Step();
    EXPECT_EQ(pager->PageCount(), 5);
    EXPECT_EQ(scroll->Content()->Size(), (Vec2{2000, 300}));

    const PointerEvent finger;
    // Five pages rest at 0, 0.25, 0.5, 0.75 and 1. The drag went from 0.2 to 0.3, and with a
    // sensitivity of 1 that distance is added once more: 0.4. It lies 0.1 from page 2 and 0.15
    // from page 1, so the pager glides to 0.5 and toggle "3" goes on.
    scroll->SetHorizontalPosition(0.2f);
    pager->OnBeginDrag(finger);
    scroll->SetHorizontalPosition(0.3f);
    pager->OnEndDrag(finger);  // aims at 0.4
    m_game.m_platform.Run(0.4f);
    EXPECT_NEAR(scroll->HorizontalPosition(), 0.5f, 1e-3);
    EXPECT_TRUE(object->FindPath("toggleList/3")->Get<Toggle>()->IsOn());

    pager->pageTo(4);
    // Asking for the same page again is not reported a second time, and pages 5 and -1 do not
    // exist and change nothing. Hence the list of pages is just 2 and 4.
    pager->pageTo(4);
    pager->pageTo(5);
    pager->pageTo(-1);
    m_game.m_platform.Run(0.4f);
    EXPECT_NEAR(scroll->HorizontalPosition(), 1, 1e-3);
    EXPECT_THAT(pages, ElementsAre(2, 4));
}

TEST_F(Scrolling, BringsAChildToTheMiddleAsFarAsThereIsContent) {
    SceneObject* const object =
        Make(R"(<Object name="map" size="400,300"><UIScrollRect vertical="false" content="content"/>
        <Object name="content" anchors="0,0.5" pivot="0,0.5" size="2000,300"><Object name="place" anchors="0,0.5" size="50,50"/>
        </Object></Object>)");
    UIScrollRect* const map = object->Get<UIScrollRect>();
    SceneObject* const place = map->Content()->Object()->Child(0);
    struct Case {
        float m_at, m_content;
    };
    // The content should move to 200 - m_at, half the window less the place of the child, but only
    // between -1600 and 0, where the window is still filled. So 1000 gives -800, while 50 would
    // give 150 and stops at 0, and 1990 would give -1790 and stops at -1600.
    for (const Case& c : {Case{1000, -800}, Case{600, -400}, Case{50, 0}, Case{1990, -1600}}) {
        place->Rect()->SetAnchoredPosition({c.m_at, 0});
        map->CenterOnChild(place);
        EXPECT_FLOAT_EQ(map->Content()->AnchoredPosition().x, c.m_content) << c.m_at;
    }
    // Without a child the call has to return quietly.
    map->CenterOnChild(nullptr);
}

// --- Sliding buttons

class Bar : public Scrolling {
protected:
    // The attributes are spliced into the tag of the group, so they need single quotes or a raw
    // string at the call.
    void MakeBar(const std::string& groupAttributes = "") {
        SceneObject* const bar = Make("<Object name='bar'><UISlidingGroup " + groupAttributes + R"(/>
            <Object name="a"><UISlidingButton lockObj="lock" normalObj="normal"/><Object name="lock" active="false"/>
              <Object name="normal"/></Object>
            <Object name="b"><UISlidingButton/></Object><Object name="c"><UISlidingButton/></Object></Object>)");
        m_group = bar->Get<UISlidingGroup>();
        for (int i = 0; i < 3; ++i) {
            m_buttons[i] = bar->Child(i)->Get<UISlidingButton>();
            // Subscribing comes before the first step, so that the switching on of the first
            // button is heard as well.
            m_buttons[i]->onValueChanged.Subscribe([this](UISlidingButton& button, bool isOn) {
                m_heard += button.Object()->Name() + (isOn ? "+" : "-");
            });
        }
        m_game.Step();
    }
    std::string On() const {
        std::string on;
        for (const UISlidingButton* const button : m_group->ActiveToggles())
            on += button->Object()->Name();
        return on;
    }
    // Hands over what was heard and empties the record, so each check sees only the events since
    // the last one.
    std::string Heard() { return std::exchange(m_heard, ""); }

    UISlidingGroup* m_group = nullptr;
    UISlidingButton* m_buttons[3] = {};
    std::string m_heard;
};

TEST_F(Bar, HasOneButtonOn) {
    MakeBar();
    EXPECT_EQ(On(), "a");
    EXPECT_EQ(Heard(), "a+");
    m_buttons[1]->SetIsOn(true);
    EXPECT_EQ(Heard(), "a-b+");
    // The group does not allow all buttons to be off, so the only one that is on stays on and
    // reports "b+" again, with no "b-" before it.
    m_buttons[1]->SetIsOn(false);
    EXPECT_EQ(On(), "b") << "the last one stays";
    EXPECT_EQ(Heard(), "b+");
    m_buttons[2]->SetIsOnWithoutNotify(true);
    EXPECT_EQ(On(), "c");
    EXPECT_EQ(Heard(), "");
    // When the button that is on goes away, the group has none on, and after a step the first one
    // takes over.
    m_buttons[2]->Object()->Destroy();
    m_game.Step();
    EXPECT_EQ(On(), "a");
    // Switching all off goes past the rule that one stays on, and leaves allowSwitchOff itself as
    // it was.
    m_group->SetAllTogglesOff();
    EXPECT_EQ(On(), "");
    EXPECT_FALSE(m_group->allowSwitchOff());
    EXPECT_THROW(m_group->NotifyToggleOn(nullptr), std::invalid_argument);
}

TEST_F(Bar, ClicksSwitchUnlessSomebodyAnswersThem) {
    MakeBar("allowSwitchOff='true'");
    const PointerEvent click;
    m_buttons[0]->OnPointerClick(click);
    EXPECT_EQ(On(), "a");
    m_buttons[0]->OnPointerClick(click);
    EXPECT_EQ(On(), "");
    std::string clicked;
    // From here on a click belongs to the subscriber: it is reported, but no longer switches the
    // button. Before, without a subscriber, the same click did.
    m_buttons[0]->onClicked.Subscribe([&](UISlidingButton& button) { clicked += button.Object()->Name(); });
    m_buttons[0]->OnPointerClick(click);
    EXPECT_EQ(On(), "");
    // A button that is not interactable does not report the click either, so the record keeps its
    // single "a".
    m_buttons[0]->SetInteractable(false);
    m_buttons[0]->OnPointerClick(click);
    EXPECT_EQ(clicked, "a");
}

TEST_F(Bar, LockedButtonsLookLocked) {
    MakeBar();
    const SceneObject* const lock = m_buttons[0]->Object()->FindPath("lock");
    const SceneObject* const normal = m_buttons[0]->Object()->FindPath("normal");
    m_buttons[0]->SetInteractable(false);
    EXPECT_TRUE(lock->IsActive() && !normal->IsActive());
    // The lock is shown for a button that cannot be used, but that does not make it locked: the
    // two states are kept apart and either one brings up the lock.
    EXPECT_FALSE(m_buttons[0]->IsLocked());
    m_buttons[0]->SetInteractable(true);
    EXPECT_TRUE(!lock->IsActive() && normal->IsActive());
    m_buttons[0]->SetIsLocked(true);
    m_buttons[0]->OnPointerDown({});
    EXPECT_TRUE(lock->IsActive() && !normal->IsActive()) << "under a finger too";
}

// --- Rows and pools

TEST_F(Scrolling, ANewFillTakesThePlaceOfTheLast) {
    SceneObject* const box =
        Make("<Object name='box'><Object name='row' active='false'><Image/></Object></Object>");
    Image* const row = box->Child(0)->Get<Image>();
    RowList<Image> rows;
    const auto show = [](Image& view, int number) { view.Object()->SetName(std::to_string(number)); };
    // Lists the children in their order. The inactive row that serves as the pattern stays first,
    // so "row " alone means an empty list.
    const auto names = [&] {
        std::string all;
        for (const SceneObject* const child : box->Children())
            all += child->Name() + " ";
        return all;
    };
    rows.Fill(row, box, std::vector{1, 2, 3}, show);
    EXPECT_EQ(names(), "row 1 2 3 ");
    const std::vector<Image*> kept = rows.Views();
    rows.Fill(row, box, std::vector{4, 5}, show);
    EXPECT_EQ(names(), "row 4 5 ");
    rows.Fill(row, box, std::vector{1, 2, 3}, show);
    EXPECT_EQ(names(), "row 1 2 3 ");
    EXPECT_EQ(rows.Views().front(), kept.front()) << "used again";
    int finished = 0;
    rows.FillOneByOne(row, box, std::vector{4, 5, 6}, show, [&] { ++finished; });
    m_game.Step();
    EXPECT_EQ(names(), "row 4 ");
    m_game.Step();
    EXPECT_EQ(names(), "row 4 5 ");
    // The second fill starts with 6 of the first still to come. It drops the rest of the first
    // along with its callback, which is why only one finish is counted.
    rows.FillOneByOne(row, box, std::vector{7, 8}, show, [&] { ++finished; });
    for (int i = 0; i < 5; ++i)
        m_game.Step();
    EXPECT_EQ(names(), "row 7 8 ");
    EXPECT_EQ(finished, 1);
    rows.Clear();
    EXPECT_EQ(names(), "row ");

    Collection<int> numbers;
    numbers.AddRange({1, 2});
    rows.Follow(row, box, numbers, show);
    // Starting from 1 2, the list becomes 1 2 4, then 1 2 3 4, then 2 3 4, and at last 5 3 4. The
    // rows follow each change without a step.
    numbers.Add(4);
    numbers.Insert(2, 3);
    numbers.RemoveAt(0);
    numbers.Set(0, 5);
    EXPECT_EQ(names(), "row 5 3 4 ");
    rows.Follow(row, box, numbers, show, RowList<Image>::Pace::OneByOne);
    m_game.Step();
    EXPECT_EQ(names(), "row 5 ");
    // Only the row for 5 exists by now. The insertion lands before it and the removal hits the 4,
    // which has no row yet, so both shown and waiting rows must keep in line with the list 1 5 3.
    numbers.Insert(0, 1);
    numbers.RemoveAt(3);
    for (int i = 0; i < 5; ++i)
        m_game.Step();
    EXPECT_EQ(names(), "row 1 5 3 ");
    numbers.Clear();
    numbers.Add(6);
    for (int i = 0; i < 5; ++i)
        m_game.Step();
    EXPECT_EQ(names(), "row 6 ");
    rows.Clear();
    numbers.Add(7);
    EXPECT_EQ(names(), "row ") << "it follows no longer";

    // What is shown may find that its time is over.
    for (const auto pace : {RowList<Image>::Pace::AllAtOnce, RowList<Image>::Pace::OneByOne}) {
        numbers.Clear();
        numbers.AddRange({1, 2, 4, 5, 7});
        const auto leave = [&](Image& view, int number) {
            show(view, number);
            // The list changes while its own row is being shown. Going on by index would skip a
            // neighbour: once 5 is removed, 7 stands in its place and must still be shown and
            // removed.
            if (number % 2) numbers.Remove(number);
        };
        rows.Follow(row, box, numbers, leave, pace);
        for (int i = 0; i < 6; ++i)
            m_game.Step();
        EXPECT_EQ(names(), "row 2 4 ");
        // Ends the following before the next round clears the numbers, and before the collection
        // goes, which happens ahead of the rows because it was declared later.
        rows.Clear();
    }
}

TEST_F(Scrolling, APoolKeepsOneObjectForEachAddress) {
    // The pool keeps its inactive objects under the main camera, so there has to be one first.
    SceneObject* const camera = SceneObject::Create("camera");
    camera->Add<Camera>();
    const std::shared_ptr<SceneObject> hero = Templates::Parse("hero", "<Object name='hero'/>");
    UIPoolComponent* const pool = m_canvas->Add<UIPoolComponent>();
    // With no template and nothing kept for the address, there is nothing to give.
    EXPECT_EQ(pool->GetObj("Heroes/bruna", nullptr), nullptr);
    SceneObject* const first = pool->GetObj("Heroes/bruna", hero.get());
    EXPECT_EQ(pool->GetObj("Heroes/bruna", hero.get()), first);
    EXPECT_FALSE(first->IsActive());
    EXPECT_TRUE(first->IsUnder(Camera::Main()->Object()));
    first->SetParent(m_canvas);
    // An object taken out and destroyed must not be handed out again: the next request makes a new
    // one.
    first->Destroy();
    SceneObject* const second = pool->GetObj("Heroes/bruna", hero.get());
    ASSERT_TRUE(second);
    EXPECT_NE(second, first);
    // The reference turns false once its object is gone, so it can be asked after the pool has
    // taken its objects with it.
    const Ref<SceneObject> kept(second);
    pool->Destroy();
    m_game.Step();
    EXPECT_FALSE(kept);
}

}  // namespace
}  // namespace VelmorGames
