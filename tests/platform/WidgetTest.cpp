/*
 * Checks the widgets as a player meets them: fingers go down, move and lift on a test platform,
 * and the tests compare the events heard, the values reached and what is drawn. The fixture
 * supplies a canvas and makes widgets on it. The later tests are about pictures kept from frame to
 * frame. They set what a canvas or model view has kept through many changes against one made
 * afresh from the same state, and the two must agree, exactly for draw lists and nearly for
 * models.
 */
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "platform/app/Application.h"
#include "platform/content/Content.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Screen.h"
#include "platform/graphics/Sprite.h"
#include "platform/local/Localisation.h"
#include "platform/motion/Effects.h"
#include "platform/render/Renderer.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/CanvasPicture.h"
#include "platform/ui/Image.h"
#include "platform/ui/LocalLabel.h"
#include "platform/ui/Mask.h"
#include "platform/ui/ModelView.h"
#include "platform/ui/Slider.h"
#include "platform/ui/Toggle.h"
#include "platform/ui/UiEvents.h"
#include "support/Fields.h"
#include "support/TestPlatform.h"

using namespace platform;

namespace {

using Words = std::vector<std::string>;

class WidgetTest : public testing::Test {
protected:
    void SetUp() override {
        m_canvas = SceneObject::CreateUi("canvas", nullptr);
        m_canvas->Add<Canvas>();
    }
    // Without a position the widget sits in the middle of the screen, at {540, 960}, which is
    // where many tests tap. A parent other than the canvas can be given.
    template <class T>
    T* Make(const std::string& name, Vec2 position = {}, SceneObject* parent = nullptr) {
        SceneObject* const object = SceneObject::CreateUi(name, parent ? parent : m_canvas);
        object->Rect()->SetAnchoredPosition(position);
        return object->Add<T>();
    }

    test::TestPlatform p;
    SceneObject* m_canvas = nullptr;
};

// The view points into the list's own records, so it holds just as long as the list is neither
// changed nor destroyed. Comparing bytes lets a difference in any field count.
std::string_view BytesOf(const UiDrawList& list) {
    return {reinterpret_cast<const char*>(list.Records().data()), list.Count() * sizeof(UiRecord)};
}

// Stands for a screen whose widgets come from a template. Describe ties names to methods, and a
// widget below it finds them by the text of its field; "OnTab:3" passes the 3 on as a number.
struct Menu : Component {
    Words m_heard;
    void OnFight() { m_heard.push_back("fight"); }
    void OnTab(int number) { m_heard.push_back("tab " + std::to_string(number)); }
    void OnSound(bool isOn) { m_heard.push_back(isOn ? "sound on" : "sound off"); }
    void Describe(Description& d) override {
        d.Handler("OnFight", &Menu::OnFight).Handler("OnTab", &Menu::OnTab);
        d.Handler("OnSound", &Menu::OnSound);
    }
};

}  // namespace

TEST_F(WidgetTest, TemplatesHearOfTheirWidgets) {
    Menu* const screen = m_canvas->Add<Menu>();
    Button* const fight = Make<Button>("fight");
    test::SetFields(fight, {{"click", "OnFight"}});
    test::SetFields(fight, {{"event", "fought"}});
    Button* const tab = Make<Button>("tab", {200, 0});
    test::SetFields(tab, {{"click", "OnTab:3"}});
    Toggle* const sound = Make<Toggle>("sound", {0, 200});
    test::SetFields(sound, {{"change", "OnSound"}});
    Words sent;
    // The event does not belong to this test's objects, and the handler writes to a local
    // variable. So the subscription has to be ended before the test returns.
    const Subscription events =
        UiEvents::Sent().Subscribe([&](const std::string& name, SceneObject*) { sent.push_back(name); });

    EXPECT_TRUE(fight->HasTemplateHandler());
    p.Tap(fight->Object());
    p.Tap(tab->Object());
    p.Tap(sound->Object());
    // Four calls reach the menu: the tap turns the toggle on, the first SetOn(false) turns it off,
    // the second changes nothing, and SetSilently changes the state without telling anyone.
    sound->SetOn(false);
    sound->SetOn(false);
    sound->SetSilently(true);
    EXPECT_EQ(screen->m_heard, (Words{"fight", "tab 3", "sound on", "sound off"}));
    EXPECT_EQ(sent, Words{"fought"});
    Subscription(events).End();
}

TEST_F(WidgetTest, AWidgetAnswersOnlyWhileItCan) {
    Button* const button = Make<Button>("button");
    CanvasGroup* const group = m_canvas->Add<CanvasGroup>();
    int clicks = 0;
    // EndWith ties the subscription to the button's life, so the handler goes when the button
    // does.
    button->Clicked.Subscribe([&] { ++clicks; }).EndWith(button->Disposer());
    struct Case {
        const char* m_what;
        std::function<void(bool)> m_set;
    };
    // Four ways to switch a button off: by itself, through the group on its parent, as a
    // component, and with its whole object.
    const Case cases[] = {
        {"itself", [&](bool on) { button->SetInteractable(on); }},
        {"group", [&](bool on) { group->SetInteractable(on); }},
        {"component", [&](bool on) { button->SetEnabled(on); }},
        {"object", [&](bool on) { button->Object()->SetActive(on); }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        c.m_set(false);
        clicks = 0;
        // Tapped by place, since in the last case the object is inactive. Click is tried as well:
        // a call from code must be refused just like a finger.
        p.Tap(Vec2{540, 960});
        button->Click();
        EXPECT_EQ(clicks, 0);
        c.m_set(true);
        p.Tap(button->Object());
        EXPECT_EQ(clicks, 1);
        // The press must not stick: after the finger has gone the button looks as before.
        EXPECT_EQ(button->State(), LookState::Normal);
    }
}

TEST_F(WidgetTest, OneThatCantAnswerSaysWhy) {
    Button* const button = Make<Button>("button");
    CanvasGroup* const group = m_canvas->Add<CanvasGroup>();
    Words said;
    const Subscription listening =
        Selectable::Refused().Subscribe([&](const Selectable& widget) { said.push_back(widget.Why()); });
    // The first tap is answered with the reason. The second says nothing, because the group is off
    // too. The third is an ordinary click, so the list still holds one entry.
    button->SetInteractable(false, "too dear");
    p.Tap(Vec2{540, 960});
    group->SetInteractable(false);  // a screen that waits says nothing
    p.Tap(Vec2{540, 960});
    group->SetInteractable(true);
    button->SetInteractable(true);
    p.Tap(Vec2{540, 960});
    EXPECT_EQ(said, Words{"too dear"});
    // The button goes off right after a tap that it accepted. Another tap straight away counts as
    // part of the same double tap and stays silent; half a second later it is a question of its
    // own and brings the second entry.
    button->SetInteractable(false, "all collected");  // by that tap
    p.Tap(Vec2{540, 960});
    EXPECT_EQ(said.size(), 1u) << "a double tap asks once";
    p.Run(0.5f);
    p.Tap(Vec2{540, 960});
    EXPECT_EQ(said.size(), 2u);
    Subscription(listening).End();
}

TEST_F(WidgetTest, StatesFollowTheFinger) {
    struct Watched : Button {
        std::vector<int> m_states;
        void OnStateChanged(LookState state) override { m_states.push_back(static_cast<int>(state)); }
    };
    Watched* const button = Make<Watched>("button");
    // Going down gives 1 and 2, sliding off the button 0, coming back 2, and lifting 1 and then 0.
    // The finger that began on the button keeps its hold on it while it is elsewhere.
    p.Touch().Down({540, 960}).MoveTo({800, 960}).MoveTo({540, 960}).Up();
    EXPECT_EQ(button->m_states, (std::vector{1, 2, 0, 2, 1, 0}));
    button->m_states.clear();
    // Being selected outlasts being switched off: 3, then 4, then 3 again without a second
    // SetSelected.
    button->SetSelected(true);
    button->SetInteractable(false);
    button->SetInteractable(true);
    EXPECT_EQ(button->m_states, (std::vector{3, 4, 3}));
}

TEST_F(WidgetTest, AGroupKeepsOneToggleOn) {
    SceneObject* const tabs = SceneObject::CreateUi("tabs", m_canvas);
    ToggleGroup* const group = tabs->Add<ToggleGroup>();
    Words heard;
    std::vector<Toggle*> all;
    // The object is inactive while its toggle is set up, so the toggle joins the group with its
    // state and its listener in place. SetActive is what makes it join.
    const auto add = [&](const std::string& name, bool isOn) {
        SceneObject* const object = SceneObject::CreateUi(name, tabs);
        object->SetActive(false);
        Toggle* const toggle = object->Add<Toggle>();
        toggle->SetSilently(isOn);
        toggle->Changed.Subscribe([&heard, name](bool on) { heard.push_back(name + (on ? "+" : "-")); })
            .EndWith(toggle->Disposer());
        object->SetActive(true);
        all.push_back(toggle);
        return toggle;
    };
    Toggle* const a = add("a", true);
    Toggle* const b = add("b", false);
    add("late", true);  // joins while on
    const auto take = [&] { return std::exchange(heard, {}); };
    // Two toggles joined while on. The newcomer stays and the earlier one goes off, which is the
    // one event so far.
    EXPECT_EQ(take(), Words{"a-"});
    struct Case {
        const char* m_what;
        std::function<void()> m_do;
        Words m_heard;
        std::string m_on;
    };
    // The cases build on each other, so their order matters. The old toggle reports before the new
    // one. Turning off the last one is refused, and its listeners hear "b+" again, so that they
    // can correct themselves. A toggle that leaves keeps its state: when it returns, it pushes out
    // the one chosen meanwhile. After leaving the group for good, b stays on beside a. A destroyed
    // toggle sends no "a-" when another takes over.
    const Case cases[] = {
        {"another one", [&] { b->SetOn(true); }, {"late-", "b+"}, "b"},
        {"the last one stays on", [&] { b->SetOn(false); }, {"b+"}, "b"},
        {"silently", [&] { a->SetSilently(true); }, {}, "a"},
        {"the active one leaves", [&] { a->Object()->SetActive(false); }, {}, ""},
        {"and comes back", [&] { b->SetOn(true), a->Object()->SetActive(true); }, {"b+", "b-"}, "a"},
        {"all off by hand", [&] { group->SetAllOff(); }, {"a-"}, ""},
        {"all off allowed",
         [&] { group->SetAllowAllOff(true), b->SetOn(true), b->SetOn(false); },
         {"b+", "b-"},
         ""},
        {"out of the group",
         [&] { b->SetGroup(nullptr), b->SetOn(true), a->SetOn(true); },
         {"b+", "a+"},
         "a"},
        {"the active one has just been destroyed",
         [&] { a->Object()->Destroy(), all[2]->SetOn(true); },
         {"late+"},
         "late"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        c.m_do();
        EXPECT_EQ(take(), c.m_heard);
        EXPECT_EQ(group->ActiveToggle() ? group->ActiveToggle()->Object()->Name() : "", c.m_on);
    }
}

TEST_F(WidgetTest, SlidersAndBarsFollowTheFinger) {
    Slider* const slider = Make<Slider>("slider");
    slider->GetRect()->SetSize({420, 20});  // the grip's middle runs over 400 pixels
    slider->SetRange(10, 20);
    std::vector<float> heard;
    slider->Changed.Subscribe([&](float v) { heard.push_back(v); }).EndWith(slider->Disposer());
    // The grip's middle runs from 340 to 740. So 540 is half way and gives 15, 640 is three
    // quarters and gives 17.5, and 1000 is held at the end, 20. The finger may leave the slider's
    // height while it drags.
    p.Touch().Down({540, 960}).MoveTo({640, 960}).MoveTo({1000, 900}).Up();
    EXPECT_EQ(heard, (std::vector<float>{15, 17.5f, 20}));
    slider->SetWholeNumbers(true);
    // Values are rounded to whole numbers and then kept in the range: 11.4 becomes 11, and -5
    // becomes the lower end, 10.
    slider->SetValue(11.4f);
    EXPECT_EQ(slider->Value(), 11);
    slider->SetValue(-5);
    EXPECT_EQ(slider->Value(), 10);

    ScrollBar* const bar = Make<ScrollBar>("bar", {0, 300});
    bar->GetRect()->SetSize({20, 500});
    bar->SetGripSize(0.2f);  // 100 pixels, at the bottom: from 1010 to 1110
    // The bar is 500 long and its grip 100, which leaves a way of 400. The finger goes 200, so the
    // value is a half. Taking the grip 20 above its lower edge must not make it jump.
    p.Touch().Down({540, 1030}).MoveTo({540, 1230}).Up();
    EXPECT_FLOAT_EQ(bar->Value(), 0.5f);  // the grip moves as far as the finger, from where it was taken
}

TEST_F(WidgetTest, LabelsMeasureAndTurnPages) {
    Label* const label = Make<Label>("label");
    label->GetRect()->SetSize({300, 100});
    label->SetText("one two three four five six seven eight nine ten eleven twelve thirteen fourteen");
    // A width of 0 means no limit, so the text is measured as one line; 300 makes it wrap.
    const Vec2 oneLine = label->PreferredSize(0), wrapped = label->PreferredSize(300);
    EXPECT_GT(oneLine.x, 1000);
    EXPECT_LE(wrapped.x, 300);
    EXPECT_GT(wrapped.y, 3 * oneLine.y);
    EXPECT_EQ(label->PageCount(), 1);
    label->SetOverflow(TextOverflow::Pages);
    EXPECT_GT(label->PageCount(), 1);
    // Layout().FontSize() is the size in use, while the label's own FontSize() stays the one that
    // was set. The difference shows that it shrank.
    label->SetOverflow(TextOverflow::Shrink);
    EXPECT_LT(label->Layout().FontSize(), label->FontSize());
    label->SetOverflow(TextOverflow::Visible);
    label->SetFitted(true);
    EXPECT_EQ(label->LineCount(), 1);
    EXPECT_LT(label->Layout().FontSize(), label->FontSize());
    label->SetText("<b>" + Label::Escape("<color=#FF0000>Bob") + "</b>");
    EXPECT_EQ(p.TextOf("label"), "<color=#FF0000>Bob");

    Localisation::Parse("English", "HELLO,Hello\n");
    Localisation::Parse("French", "HELLO,Bonjour\n");
    LocalLabel* const local = Make<LocalLabel>("local");
    local->SetKey("HELLO");
    EXPECT_EQ(local->Text(), "Hello");
    // A change of language reaches labels that already exist, without their key being set again.
    // The same holds for the captions of buttons and toggles made from a template.
    Localisation::SetCurrent("French");
    EXPECT_EQ(local->Text(), "Bonjour");
    const auto captions =
        Templates::Parse("UI/Test", R"(<Object><Button key="HELLO"/><Toggle key="HELLO"/></Object>)");
    const SceneObject* const widgets = Clone(captions.get(), m_canvas);
    EXPECT_EQ(widgets->Get<Button>()->Text(), "Bonjour");
    Localisation::SetCurrent("English");
    EXPECT_EQ(widgets->Get<Button>()->Text(), "Hello");
    EXPECT_EQ(widgets->Get<Toggle>()->Text(), "Hello");
    // The words are shared by the whole program and not owned by the label, so they are cleared
    // for the tests that follow.
    Localisation::Clear();
}

TEST_F(WidgetTest, TheNewestPictureWins) {
    Image* const image = Make<Image>("image");
    // Hold keeps this load unanswered until Let, so the second request is sure to finish first.
    p.Content.Hold("Icons/slow");
    image->Show("Icons/slow");
    // Asked for while no sprite has arrived: the wish is kept and carried out with the one that
    // wins, so the size matches "fast" below.
    image->SetNativeSize();
    image->Show("Icons", "fast");
    p.Run(0.2f);
    const std::shared_ptr<Sprite> fast = image->GetSprite();
    ASSERT_TRUE(fast);
    EXPECT_EQ(fast->Name(), "fast");
    EXPECT_EQ(image->GetRect()->Size(), fast->Size());
    // The answer to the older request comes now and must not replace the newer picture. A failed
    // load leaves the present picture alone as well.
    p.Content.Let("Icons/slow");
    p.Run(0.2f);
    EXPECT_EQ(image->GetSprite(), fast);
    p.Content.Fail("Icons/broken");
    image->Show("Icons/broken");
    p.Run(0.2f);
    EXPECT_EQ(image->GetSprite(), fast);
    EXPECT_EQ(Clone(image, m_canvas)->GetSprite(), fast);
    image->SetSprite(nullptr);
    EXPECT_FALSE(image->GetSprite());
}

TEST_F(WidgetTest, CanvasesFitEveryScreen) {
    CanvasScaler* const scaler = m_canvas->Add<CanvasScaler>();
    Image* const corner = Make<Image>("corner");
    // Anchors and pivot are all at the top right, so the image's outer edges must meet the
    // screen's, whatever its size.
    corner->GetRect()->SetAnchors({1, 1}, {1, 1});
    corner->GetRect()->SetPivot({1, 1});
    struct Case {
        Int2 m_screen;
        float m_match, m_scale;
    };
    // The canvas is laid out for 1080 by 1920. A match of 0 scales by width and 1 by height: 2400
    // / 1920 is 1.25. Between the two the factors are multiplied, not averaged: 4320 wide gives 4,
    // the height gives 1, and half way is the root of 4, which is 2 and not 2.5.
    const Case cases[] = {{{1080, 1920}, 0, 1},     {{540, 960}, 0, 0.5f}, {{1080, 2400}, 0, 1},
                          {{1080, 2400}, 1, 1.25f}, {{2160, 1920}, 0, 2},  {{2160, 1920}, 1, 1},
                          {{4320, 1920}, 0.5f, 2}};
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.m_screen.x) + "x" + std::to_string(c.m_screen.y));
        Application::Device().m_screenSize = c.m_screen;
        scaler->SetMatch(c.m_match);
        // The new screen size reaches the canvas with the next step, so the checks have to come
        // after it.
        p.Step();
        const auto width = static_cast<float>(c.m_screen.x), height = static_cast<float>(c.m_screen.y);
        EXPECT_FLOAT_EQ(m_canvas->Get<Canvas>()->ScaleFactor(), c.m_scale);
        EXPECT_NEAR(m_canvas->Rect()->Size().x, width / c.m_scale, 0.01f);
        const Rect place = corner->GetRect()->ScreenRect();
        EXPECT_NEAR(place.XMax(), width, 0.01f);
        EXPECT_NEAR(place.YMax(), height, 0.01f);
        EXPECT_NEAR(place.width, 100 * c.m_scale, 0.01f);
    }
}

TEST_F(WidgetTest, SparksFlyOnFromFrameToFrame) {
    Make<ParticleSystem>("sparks")->Object()->SetLocalScale({100, 100, 100});
    const auto draw = [&] {
        const UiDrawList& list = m_canvas->Get<Canvas>()->Picture().Record();
        EXPECT_FALSE(list.IsEmpty());
        return list.Revision();
    };
    // Gives the system time to send out sparks; an empty list would make the comparison worthless.
    p.Run(0.5f);
    const uint64_t picture = draw();
    // Within a frame the list is reused, and its revision tells. After a step the sparks have
    // moved, so there must be a new one.
    EXPECT_EQ(draw(), picture) << "a second look in the same frame";
    p.Step();
    EXPECT_NE(draw(), picture);
}

TEST_F(WidgetTest, APictureThatNoLongerLoadsShowsItsColour) {
    RawImage* const picture = Make<RawImage>("picture");
    const auto isDrawn = [&] { return !m_canvas->Get<Canvas>()->Picture().Record().IsEmpty(); };
    // While a picture is on its way nothing is drawn, so no plain patch flashes up. Setting no
    // texture ends the waiting, and the colour alone is drawn.
    picture->Show("Art/late");
    EXPECT_FALSE(isDrawn());
    picture->SetTexture(nullptr);
    EXPECT_TRUE(isDrawn());
}

// Most of a picture is copied from the one before: after any change it must be the one that a fresh look
// gives.
TEST_F(WidgetTest, AKeptPictureIsAlwaysTheRightOne) {
    // The fixed seed repeats the same changes in every run, so the round named by a failure can be
    // found again. Plain remainders are used because the library's distributions may differ from
    // one platform to another.
    std::mt19937 random(7);
    const auto pick = [&](int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); };
    std::vector<Ref<SceneObject>> all{m_canvas};
    const auto any = [&] {
        // Destroying an object takes its children with it, so dead entries are dropped before one
        // is chosen. The canvas itself is never destroyed here, so the list can't run empty and
        // pick is not asked for a number below 0.
        std::erase_if(all, [](const auto& ref) { return !ref; });
        return all[static_cast<size_t>(pick(static_cast<int>(all.size())))].Get();
    };
    const auto number = [&](int below) { return static_cast<float>(pick(below)); };
    for (int round = 0; round < 1500; ++round) {
        const int change = pick(15);
        SceneObject* const object = any();
        // The limit keeps the tree small. At 60 objects the changes 0 to 2 fall through to the
        // last branch, which just looks; so do 3 and 5 when they meet the canvas.
        if (change < 3 && all.size() < 60) {
            SceneObject* const made = SceneObject::CreateUi("o" + std::to_string(round), object);
            made->Rect()->SetAnchoredPosition({number(200) - 100, number(200) - 100});
            if (change == 0) made->Add<Image>();
            if (change == 1) made->Add<Button>()->SetText("Text");
            if (change == 2) made->Add<Label>()->SetText(std::to_string(round));
            all.push_back(made);
        } else if (change == 3 && object != m_canvas) {
            object->Destroy();
        } else if (change == 4) {
            object->MoveFirst();
        } else if (change == 5 && object != m_canvas) {
            object->SetActive(!object->IsActiveSelf());
        } else if (change == 6) {
            object->Rect()->SetAnchoredPosition({number(100), number(100)});
        } else if (change == 7) {
            object->Rect()->SetSize({number(300), number(300)});
        } else if (change == 8) {
            object->GetOrAdd<CanvasGroup>()->SetAlpha(number(3) / 2);
        } else if (change == 9) {
            Mask* const mask = object->GetOrAdd<Mask>();
            mask->SetEnabled(!mask->Enabled());
        } else if (change == 10) {
            if (Label* const label = object->Get<Label>()) label->SetText("new " + std::to_string(round));
        } else if (change == 11) {
            if (Graphic* const graphic = object->Get<Graphic>()) graphic->SetColour({number(3) / 2, 1, 1, 1});
        } else if (change == 12) {
            SceneObject* const parent = any();
            // An object put below one of its own children would close a ring, so such a parent is
            // passed over.
            if (object != m_canvas && !parent->IsUnder(object)) object->SetParent(parent);
        } else if (change == 13) {
            if (object != m_canvas) object->GetOrAdd<Canvas>()->SetOwnSorting(pick(2) == 0);
        } else {
            Input::HitTest({number(1080), number(1920)});  // looking changes nothing
        }
        // Steps come in about one round of three, so several changes can pile up before the
        // picture is brought up to date.
        if (pick(3) == 0) p.Step();
        const bool isCompared = pick(4) == 0;  // not always: that itself makes the kept one look anew
        // About a quarter of the rounds compare, three eighths merely record, and the rest do
        // nothing. So the kept picture has to cope with one change as well as with a heap of them.
        if (!isCompared && pick(2) == 0) continue;
        for (Canvas* canvas : Canvas::InDrawingOrder()) {
            // This is recorded also when nothing is compared, since that gives the next round an
            // earlier picture to copy from.
            const UiDrawList& kept = canvas->Picture().Record();
            if (!isCompared) continue;
            // A new CanvasPicture has no earlier picture, so it has to look at every object.
            CanvasPicture fresh(*canvas);
            const UiDrawList& wanted = fresh.Record();
            ASSERT_EQ(BytesOf(kept), BytesOf(wanted)) << "after change " << change << " in round " << round;
            // Read before recording again, as the reference is to the list the canvas keeps. With
            // nothing changed in between, the revision must stay.
            const uint64_t revision = kept.Revision();
            EXPECT_EQ(canvas->Picture().Record().Revision(), revision);
        }
    }
}

// While a model stirs, an earlier picture of it is laid where it stands.
TEST_F(WidgetTest, ModelsLookAsTheyStand) {
    // The screen without any model, to tell later that one was really drawn.
    const Bitmap empty = Screen::Read();
    // Fields that a pose does not name keep these defaults, so "at rest again" equals "at first".
    // One model goes through all the poses in turn, and each of them starts from the picture kept
    // from the one before.
    struct Pose {
        const char* what;
        Vec3 position{0, -100, 0}, scale{200, 200, 200}, angles{};
        float windowAside = 0, windowScale = 1;
    } const poses[] = {
        {.what = "at first"},
        {.what = "squashed", .scale = {208, 191, 208}},
        {.what = "higher", .position = {0, -92, 0}},
        {.what = "at rest again"},
        {.what = "much larger", .scale = {400, 400, 400}},
        {.what = "elsewhere", .position = {150, 40, 0}},
        {.what = "turned", .angles = {0, 0, 25}},
        {.what = "with its window aside", .angles = {0, 0, 25}, .windowAside = 120.4f},
        {.what = "growing with its window", .angles = {0, 0, 25}, .windowScale = 1.1f},
    };
    const auto add = [&] {
        ModelView* const view = Make<ModelView>("view");
        view->GetRect()->SetSize({700, 900});
        MeshRenderer* const model = Make<MeshRenderer>("model", {}, view->Object());
        model->SetModel("Scenery/bag");
        return model->Object();
    };
    // Position, scale and angles are the model's own within its window; the window itself is moved
    // and scaled through the parent.
    const auto place = [](SceneObject* model, const Pose& pose) {
        model->SetLocalPosition(pose.position);
        model->SetLocalScale(pose.scale);
        model->SetLocalAngles(pose.angles);
        model->Parent()->SetLocalPosition({pose.windowAside, 0, 0});
        model->Parent()->SetLocalScale({pose.windowScale, pose.windowScale, pose.windowScale});
    };
    // Takes one value out of three, so a pixel counts once. The tolerance of 40 lets slight
    // differences in shade pass. Both pictures must have the same size, since the first one's
    // length rules the loop.
    const auto pixelsOff = [](const Bitmap& a, const Bitmap& b) {
        int off = 0;
        for (size_t i = 0; i < a.pixels.size(); i += 3)
            off += std::abs(a.pixels[i] - b.pixels[i]) > 40;
        return off;
    };
    SceneObject* const model = add();
    for (const Pose& pose : poses) {
        place(model, pose);
        const Bitmap seen = Screen::Read();
        // The first window is put away while a new one is placed in the same pose and drawn
        // without any history. Afterwards the new one is destroyed, window and all, and the first
        // returns with what it has kept.
        model->Parent()->SetActive(false);
        SceneObject* const other = add();
        place(other, pose);
        const Bitmap fresh = Screen::Read();
        other->Parent()->Destroy();
        model->Parent()->SetActive(true);
        // Two blank pictures would agree perfectly, so the model must first differ from the empty
        // screen in many pixels.
        EXPECT_GT(pixelsOff(fresh, empty), 20'000) << pose.what;
        EXPECT_LT(pixelsOff(seen, fresh), 8000) << pose.what << ": edges may be a pixel aside";
    }
}

// Each is kept from one picture to the next.
TEST_F(WidgetTest, ModelsShowTheChosenQualityAtOnce) {
    SceneObject* const eye = SceneObject::Create("eye");
    // Six up and six back with a tilt of 45 degrees: the camera looks at the origin, where the
    // house and the hero stand.
    eye->SetPosition({0, 6, -6});
    eye->SetAngles({45, 0, 0});
    eye->Add<Camera>();
    const auto add = [](SceneObject* object, const char* model) {
        object->Add<MeshRenderer>()->SetModel(model);
        return object;
    };
    ModelView* const view = Make<ModelView>("window");
    view->GetRect()->SetSize({700, 900});
    add(SceneObject::CreateUi("model", view->Object()), "Scenery/bag")->SetLocalScale({200, 200, 200});
    SceneObject* const all[] = {add(SceneObject::Create("scenery"), "Scenery/house"),
                                add(SceneObject::Create("hero"), "Heroes/bruna"), view->Object()};
    const auto atRest = [] {
        // Draws until nothing changes any more, but five times at most, so that something that
        // keeps moving can't hold the test up. The rectangle is larger than the screen and so
        // takes in all of it.
        for (int i = 0; i < 5 && Screen::DrawWhatChanged(); ++i) {
        }
        return Renderer::Get().ReadScreen({0, 0, 9999, 9999}).pixels;
    };
    // One of the three is shown at a time, so a difference in the pixels must come from it: from
    // the house, the hero or the model in its window.
    for (SceneObject* const shown : all) {
        for (SceneObject* const one : all)
            one->SetActive(one == shown);
        // Taken before the level is touched in this round. The last check expects level 5 to give
        // the same pixels, so a round ends as it began and the next can start from there.
        const auto best = atRest();
        Application::SetQualityLevel(3);
        // A picture kept from the better level would be equal here, which is the mistake this
        // looks for; going back to 5 tests the other direction.
        EXPECT_NE(atRest(), best) << shown->Name();
        Application::SetQualityLevel(5);
        EXPECT_EQ(atRest(), best) << shown->Name();
    }
}
