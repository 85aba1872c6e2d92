/*
 * Tests how touches, the pointer and keys find their way to components. Objects are laid out with
 * Put; a test then asks Input what lies at a point, or plays gestures through TestPlatform and
 * compares the words that Ear, DragEar and HoverEar write into one shared log. Heard empties that
 * log, so each comparison sees only what came since the last. The cases run from stacking order,
 * masks and groups over clicks, drags and hovering to handlers that destroy objects, the back key
 * and keyboard focus.
 */
#include <string>
#include <vector>

#include "platform/graphics/Camera.h"
#include "platform/input/Pointer.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Mask.h"
#include "platform/ui/Toggle.h"
#include "platform/ui/TouchArea.h"
#include "support/TestPlatform.h"

using namespace platform;

namespace {

using Words = std::vector<std::string>;

// Writes down what it hears.
class Ear : public Component, public IPointerDown, public IPointerUp, public IPointerClick {
public:
    static inline Words s_heard;
    void Hear(const char* what) const { s_heard.push_back(Object()->Name() + " " + what); }
    void OnPointerDown(const PointerEvent&) override { Hear("down"); }
    void OnPointerUp(const PointerEvent&) override { Hear("up"); }
    void OnPointerClick(const PointerEvent&) override { Hear("click"); }
};

class DragEar : public Component, public IBeginDrag, public IDrag, public IEndDrag {
public:
    void Hear(const char* what) const { Ear::s_heard.push_back(Object()->Name() + " " + what); }
    void OnBeginDrag(const PointerEvent&) override { Hear("begin"); }
    void OnDrag(const PointerEvent& event) override { Hear("drag"), m_moved += event.movement; }
    void OnEndDrag(const PointerEvent&) override { Hear("end"); }
    Vec2 m_moved;
};

class HoverEar : public Component, public IPointerEnter, public IPointerExit {
public:
    void OnPointerEnter(const PointerEvent&) override { Ear::s_heard.push_back(Object()->Name() + " in"); }
    void OnPointerExit(const PointerEvent&) override { Ear::s_heard.push_back(Object()->Name() + " out"); }
};

Words Heard() {
    return std::exchange(Ear::s_heard, {});
}

class InputTest : public testing::Test {
protected:
    void SetUp() override {
        Heard();
        m_canvas = SceneObject::CreateUi("canvas", nullptr);
        m_canvas->Add<Canvas>();
    }
    // Lower left corner and size, in pixels of the 1080 x 1920 screen.
    template <class T = TouchArea>
    SceneObject* Put(const std::string& name, const Rect& place, SceneObject* parent = nullptr) {
        SceneObject* const object = SceneObject::CreateUi(name, parent ? parent : m_canvas);
        object->Add<T>();
        // With the pivot in the lower left corner, SetPosition puts that corner at place.x,
        // place.y. It is a position on the screen, so a child's place isn't relative to its
        // parent.
        object->Rect()->SetPivot({0, 0});
        object->Rect()->SetSize(place.Size());
        object->SetPosition({place.x, place.y, 0});
        return object;
    }
    static Words NamesAt(Vec2 point) {
        Words names;
        for (const SceneObject* object : Input::HitTest(point))
            names.push_back(object->Name());
        return names;
    }

    test::TestPlatform p;
    SceneObject* m_canvas = nullptr;
};

}  // namespace

TEST_F(InputTest, TouchesGoToWhatIsOnTop) {
    Put("low", {0, 0, 400, 400});
    SceneObject* const high = Put("high", {200, 0, 400, 400});
    Put("child", {200, 0, 100, 100}, high);
    // A child lies above its parent and a later sibling above an earlier one, hence child, high,
    // low.
    EXPECT_EQ(NamesAt({250, 50}), (Words{"child", "high", "low"}));
    EXPECT_EQ(NamesAt({399.5f, 200}), (Words{"high", "low"}));
    EXPECT_EQ(NamesAt({400, 200}), (Words{"high"}));  // the right edge is no part of it
    high->MoveFirst();
    EXPECT_EQ(NamesAt({250, 50}), (Words{"low", "child", "high"}));

    // Another canvas lies above or below as its order says, and a deeper one with an order of its own too.
    SceneObject* const above = SceneObject::CreateUi("above", nullptr);
    above->Add<Canvas>();
    Put("cover", {0, 0, 400, 400}, above);
    EXPECT_EQ(NamesAt({50, 50}), (Words{"cover", "low"}));
    above->Get<Canvas>()->SetOrder(-1);
    EXPECT_EQ(NamesAt({50, 50}), (Words{"low", "cover"}));
    Canvas* const own = high->Add<Canvas>();
    // The order 5 has no effect before SetOwnSorting: until then high is sorted as part of the
    // outer canvas and keeps its place below low.
    own->SetOrder(5);
    EXPECT_EQ(NamesAt({250, 50}), (Words{"low", "child", "high", "cover"}));
    own->SetOwnSorting(true);
    EXPECT_EQ(NamesAt({250, 50}), (Words{"child", "high", "low", "cover"}));
    // Holds for everything under this canvas, so child goes as well as high.
    own->SetTakesTouches(false);
    EXPECT_EQ(NamesAt({250, 50}), (Words{"low", "cover"}));
}

TEST_F(InputTest, ASmallWidgetTakesWhatFallsBesideIt) {
    SceneObject* const panel = Put("panel", {0, 0, 1000, 1000});
    // Covers 200 to 240 both ways and, being small, also draws touches from around it; large and
    // row get no such margin.
    Put<Button>("small", {200, 200, 40, 40}, panel);
    Put<Button>("other", {250, 200, 40, 40}, panel);
    Put<Button>("large", {200, 400, 300, 120}, panel);
    Put<Button>("row", {600, 200, 300, 200}, panel);
    Put<Button>("inRow", {700, 300, 40, 40}, panel->Children().back());
    Put<Button>("covered", {200, 700, 40, 40}, panel);
    Put("cover", {150, 650, 200, 200});
    struct Case {
        Vec2 m_point;
        const char* m_name;
    };
    // To the left of small, 20 pixels off still hits and 40 doesn't. Between small and other the
    // nearer one wins: 244 is 4 from small and 6 from other, 247 is 7 and 3. At 760, 20 beside
    // inRow, the small widget even wins over its parent row, but covered gets nothing through
    // cover, which lies on top.
    constexpr Case CASES[] = {
        {{180, 220}, "small"}, {{220, 260}, "small"}, {{160, 220}, "panel"}, {{244, 220}, "small"},
        {{247, 220}, "other"}, {{190, 450}, "panel"}, {{760, 320}, "inRow"}, {{650, 320}, "row"},
        {{595, 250}, "panel"}, {{180, 720}, "cover"}, {{220, 720}, "cover"},
    };
    for (const Case& c : CASES) {
        const SceneObject* const hit = Input::TopmostAt(c.m_point);
        EXPECT_STREQ(hit ? hit->Name().c_str() : "none", c.m_name) << c.m_point.x << ", " << c.m_point.y;
    }
}

TEST_F(InputTest, WhatCantBeTouchedLetsTouchesThrough) {
    Put("back", {0, 0, 500, 500});
    SceneObject* const panel = Put("panel", {0, 0, 300, 300});
    SceneObject* const inner = Put("inner", {200, 200, 200, 200}, panel);
    CanvasGroup* const group = panel->Add<CanvasGroup>();
    // onInner lies in all three objects; outside is in inner and back, but past the panel's edge
    // at 300.
    const Vec2 onInner{250, 250}, outside{350, 350};
    struct Case {
        const char* m_what;
        std::function<void()> m_change, m_undo;
        Words m_inner, m_outside;
    };
    const Words all{"inner", "panel", "back"}, back{"back"}, both{"inner", "back"};
    // Each case gives a change, its undo and the names expected at both points. The mask cuts
    // inner off at the panel's edge, so only back is left outside it, and the group acts on panel
    // and inner together. "gone" must stay last, as its undo doesn't bring the panel back.
    const Case cases[] = {
        {"nothing", [] {}, [] {}, all, both},
        {"mask", [&] { panel->Add<Mask>(); }, [&] { panel->Get<Mask>()->Destroy(); }, all, back},
        {"invisible, but there", [&] { group->SetAlpha(0); }, [&] { group->SetAlpha(1); }, all, both},
        {"group", [&] { group->SetBlocksTouches(false); }, [&] { group->SetBlocksTouches(true); }, back,
         back},
        {"hidden", [&] { group->SetHidden(true); }, [&] { group->SetHidden(false); }, back, back},
        {"inactive",
         [&] { inner->SetActive(false); },
         [&] { inner->SetActive(true); },
         {"panel", "back"},
         back},
        {"component off",
         [&] { inner->Get<TouchArea>()->SetEnabled(false); },
         [&] { inner->Get<TouchArea>()->SetEnabled(true); },
         {"panel", "back"},
         back},
        {"own choice",
         [&] { inner->Get<TouchArea>()->SetTakesTouches(false); },
         [&] { inner->Get<TouchArea>()->SetTakesTouches(true); },
         {"panel", "back"},
         back},
        {"flat",
         [&] { inner->SetLocalScale({0, 1, 1}); },
         [&] { inner->SetLocalScale({1, 1, 1}); },
         {"panel", "back"},
         back},
        {"gone", [&] { panel->Destroy(); }, [] {}, back, back},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // No frame is stepped here, so each change and undo must count for the very next hit test.
        c.m_change();
        EXPECT_EQ(NamesAt(onInner), c.m_inner);
        EXPECT_EQ(NamesAt(outside), c.m_outside);
        c.m_undo();
    }
}

TEST_F(InputTest, AClickNeedsTheReleaseOverTheSameHandler) {
    SceneObject* const button = Put("button", {0, 0, 200, 200});
    button->Add<Ear>();
    Put("face", {50, 50, 100, 100}, button);  // belongs to the button
    Put("other", {300, 0, 200, 200})->Add<Ear>();
    // Pressed on face and released on the button's own corner: both lead to the button's Ear, so
    // it is a click.
    p.Touch().Down({100, 100}).MoveTo({20, 20}).Up();
    EXPECT_EQ(Heard(), (Words{"button down", "button up", "button click"}));
    p.Touch().Down({100, 100}).MoveTo({400, 100}).Up();
    EXPECT_EQ(Heard(), (Words{"button down", "button up"}));

    test::TestFinger finger = p.Touch().Down({100, 100});
    // Comes between finger and button while the finger is down, so the release is over cover and
    // the click is lost.
    SceneObject* const cover = Put("cover", {0, 0, 1080, 1920});
    finger.Up();
    EXPECT_EQ(Heard(), (Words{"button down", "button up"}));
    cover->Destroy();

    p.Touch().Down({100, 100});
    // The press is given up without a release: the button still hears its up, but no click.
    Input::LoseAll();
    p.Step();
    EXPECT_EQ(Heard(), (Words{"button down", "button up"}));
    EXPECT_TRUE(Input::Touches().empty() || Input::Touches()[0].phase == TouchPhase::Ended);
}

TEST_F(InputTest, ADragTakesTheClickAndAlwaysEnds) {
    SceneObject* const list = Put("list", {0, 0, 500, 500});
    DragEar* const drags = list->Add<DragEar>();
    SceneObject* const row = Put("row", {0, 0, 500, 100}, list);
    row->Add<Ear>();
    p.Touch().Down({50, 50}).MoveTo({50, 59}).Up();
    EXPECT_EQ(Heard(), (Words{"row down", "row up", "row click"}));  // too short a way
    // 10 pixels make it a drag where 9 did not. The list takes over from the row, which hears its
    // up at once and no click; the movements of 10 and -5 add up to 5.
    p.Touch().Down({50, 50}).MoveTo({50, 60}).MoveTo({50, 55}).Up();
    EXPECT_EQ(Heard(), (Words{"row down", "row up", "list begin", "list drag", "list drag", "list end"}));
    EXPECT_EQ(drags->m_moved, (Vec2{0, 5}));

    // A handler that drags itself still gets its click.
    row->Add<DragEar>();
    p.Touch().Down({50, 50}).MoveTo({80, 50}).Up();
    EXPECT_EQ(Heard(), (Words{"row down", "row begin", "row drag", "row up", "row click", "row end"}));

    // Each breaks off a running drag; switching off row comes last because it isn't undone.
    const std::function<void()> interruptions[] = {[&] { Input::LoseAll(); }, [&] { row->SetActive(false); }};
    for (const auto& interrupt : interruptions) {
        test::TestFinger finger = p.Touch().Down({50, 50}).MoveTo({80, 50});
        Heard();
        interrupt();
        p.Step();
        const Words heard = Heard();
        EXPECT_EQ(std::count(heard.begin(), heard.end(), "row end"), 1);
        // The finger goes on, but nobody hears the rest of its gesture, not even the list under
        // it, which handles drags too.
        finger.MoveTo({200, 50}).Up();
        EXPECT_EQ(std::count(heard.begin(), heard.end(), "row click"), 0);
        EXPECT_EQ(Heard().size(), 0u);
    }
}

TEST_F(InputTest, ThePointerComesAndLeavesOnce) {
    SceneObject* const a = Put("a", {0, 0, 100, 100});
    a->Add<HoverEar>();
    Put("b", {100, 0, 100, 100})->Add<HoverEar>();
    const auto move = [&](Vec2 to) {
        Input::SendPointerMove(to);
        p.Step();
        return Heard();
    };
    EXPECT_EQ(move({50, 50}), (Words{"a in"}));
    EXPECT_EQ(move({60, 50}), Words{});
    EXPECT_EQ(move({150, 50}), (Words{"a out", "b in"}));
    SceneObject* const cover = Put("cover", {0, 0, 300, 300});
    // The pointer hasn't moved; the step alone must notice that something now covers b.
    p.Step();
    EXPECT_EQ(Heard(), (Words{"b out"}));
    cover->SetActive(false);
    p.Step();
    EXPECT_EQ(Heard(), (Words{"b in"}));
    // A finger is nowhere once it is lifted.
    p.Touch().Down({50, 50}).Up();
    // b stays silent, although the pointer was last left on it: the finger enters and leaves on
    // its own account.
    EXPECT_EQ(Heard(), (Words{"a in", "a out"}));
}

TEST_F(InputTest, EveryFrameShowsTouchesAsTheyAre) {
    // All four are sent before the first step: touch 1 goes down, moves, lifts and goes down
    // again. The frames then show one change each, and the move gets none of its own.
    Input::SendTouch(1, TouchPhase::Began, {10, 10});
    Input::SendTouch(1, TouchPhase::Moved, {30, 10});
    Input::SendTouch(1, TouchPhase::Ended, {30, 10});
    Input::SendTouch(1, TouchPhase::Began, {70, 70});
    std::vector<TouchPhase> phases;
    for (int i = 0; i < 5; ++i) {
        p.Step();
        if (!Input::Touches().empty()) phases.push_back(Input::Touches()[0].phase);
    }
    // However fast the finger is, its beginning and end are seen in frames of their own.
    EXPECT_EQ(phases, (std::vector{TouchPhase::Began, TouchPhase::Ended, TouchPhase::Began,
                                   TouchPhase::Stationary, TouchPhase::Stationary}));
    // Press and release arrive together here too and are spread over two frames, down in the first
    // and up in the second.
    Input::SendButton(0, true, {5, 6});
    Input::SendButton(0, false, {5, 6});
    p.Step();
    EXPECT_TRUE(Input::ButtonWentDown(0) && Input::IsButtonDown(0));
    // The button also shows as a touch of finger 0, behind touch 1, which is still down.
    EXPECT_EQ(Input::Touches().back().finger, 0);
    EXPECT_EQ(Input::PointerPosition(), (Vec2{5, 6}));
    p.Step();
    EXPECT_TRUE(Input::ButtonWentUp(0) && !Input::IsButtonDown(0));
}

TEST_F(InputTest, HandlersMayDestroyAnything) {
    const auto fill = [&] {
        SceneObject* const panel = Put("panel", {0, 0, 300, 300});
        SceneObject* const row = Put<Button>("row", {0, 0, 100, 100}, panel);
        row->Add<Ear>();
        row->Add<DragEar>();
        Put<Toggle>("toggle", {100, 0, 100, 100}, panel);
        return panel;
    };
    // Destroys the panel, and with it its own object and itself, from inside handler call number
    // m_at, counted from 0.
    struct Breaker : Component, IPointerDown, IPointerUp, IPointerClick, IBeginDrag, IDrag, IEndDrag {
        int m_at = 0, m_count = 0;
        void Count() {
            if (m_count++ == m_at) Object()->Parent()->DestroyNow();
        }
        void OnPointerDown(const PointerEvent&) override { Count(); }
        void OnPointerUp(const PointerEvent&) override { Count(); }
        void OnPointerClick(const PointerEvent&) override { Count(); }
        void OnBeginDrag(const PointerEvent&) override { Count(); }
        void OnDrag(const PointerEvent&) override { Count(); }
        void OnEndDrag(const PointerEvent&) override { Count(); }
    };
    // The gesture makes six calls on row: down, begin, drag, up, click and end, so at picks each
    // in turn. Were one not made, the panel would outlive its round and watch would still be set.
    for (int at = 0; at < 6; ++at) {
        SceneObject* const panel = fill();
        const Ref<SceneObject> watch = panel;
        panel->FindPath("row")->Add<Breaker>()->m_at = at;
        p.Touch().Down({50, 50}).MoveTo({50, 70}).Up();
        EXPECT_FALSE(watch) << at;
    }
    SceneObject* const panel = fill();
    int heard = 0;
    Button* const button = panel->FindPath("row")->Get<Button>();
    button->Clicked.Subscribe([&] { panel->Destroy(); }).EndWith(button->Disposer());
    // Must still be called after the subscriber before it has destroyed the panel.
    button->Clicked.Subscribe([&] { ++heard; }).EndWith(button->Disposer());
    p.Tap(button->Object());
    EXPECT_EQ(heard, 1);
    SceneObject* const next = fill();
    Toggle* const toggle = next->FindPath("toggle")->Get<Toggle>();
    // Takes the toggle away while its own Changed is still being raised.
    toggle->Changed.Subscribe([&](bool) { next->DestroyNow(); }).EndWith(toggle->Disposer());
    p.Tap(toggle->Object());
    EXPECT_EQ(NamesAt({50, 50}), Words{});
}

TEST_F(InputTest, TheBackKeyClicksTheTopmostBackButtonInReach) {
    Words clicked;
    const auto put = [&](const std::string& name, Rect place, SceneObject* parent) {
        SceneObject* const object = Put<Button>(name, place, parent);
        object->Get<Button>()->SetBack(true);
        // name is copied, since the parameter is gone by the time a click comes.
        object->Get<Button>()
            ->Clicked.Subscribe([&, name] { clicked.push_back(name); })
            .EndWith(object->Get<Button>()->Disposer());
        return object;
    };
    put("screen", {0, 0, 100, 100}, nullptr);
    // Covers the whole screen and so puts screen out of reach, while popup lies on top of it as
    // its child.
    SceneObject* const popup = Put("veil", {0, 0, 1080, 1920});
    SceneObject* const close = put("popup", {500, 500, 100, 100}, popup);
    p.Key(Key::Back);
    // popup is on top but can't be used, and screen is still covered, so the next press clicks
    // nobody.
    close->Get<Button>()->SetInteractable(false);
    p.Key(Key::Back);
    popup->SetActive(false);
    p.Key(Key::Back);
    put("around", {0, 0, 1080, 1920}, nullptr);
    // Hides the centre of around at 540, 960 but leaves its edges free, which is enough for the
    // back key.
    Put("sheet", {200, 500, 700, 900});  // over its middle
    p.Key(Key::Back);
    EXPECT_EQ(clicked, (Words{"popup", "screen", "around"}));
}

TEST_F(InputTest, KeysGoToWhoeverWrites) {
    // Takes the keyboard while it has the focus, noting v for a key going down, ^ for one coming
    // up and | for the loss of focus.
    struct Writer : Component, IKeyTaker {
        std::string m_text;
        void OnText(std::string_view text) override { m_text += text; }
        void OnKeyTaken(const KeyEvent& event) override {
            m_text += event.isDown ? "v" : "^";
            EXPECT_FALSE(Input::IsKeyDown(event.key)) << "for the game";
        }
        void OnFocusLost() override { m_text += "|"; }
    };
    struct Listener : Component {
        int m_count = 0;
        void OnKey(const KeyEvent&) override { ++m_count; }
    };
    SceneObject* const field = Put("field", {0, 0, 100, 100});
    Writer* const writer = field->Add<Writer>();
    Listener* const listener = field->Add<Listener>();
    p.Write("lost");
    Input::SetFocus(writer);
    p.Write("Ä");
    p.Key(Key::Enter);
    // A tap on the writer's own object keeps the focus; the one elsewhere takes it away, which
    // gives the only | in the text.
    p.Tap(field);
    p.Tap({500, 500});
    p.Key(Key::Enter);
    EXPECT_EQ(writer->m_text, "Äv^|");
    // Only the second Enter counts, once down and once up; the first went to writer alone.
    EXPECT_EQ(listener->m_count, 2);
}
