/*
 * Checks how scene objects and their components live, end and are built from templates, on
 * platforms that the tests move on by hand. Small components destroy themselves, or create others,
 * at awkward moments, and static counters outlive them to tell how often each end happened. The
 * template tests parse short texts or clone objects, then follow the links of the result to see
 * which object each one reached. Warnings are read back from the platform's log.
 */
#include <gmock/gmock.h>
#include <malloc.h>

#include <map>

#include "platform/app/Platform.h"
#include "platform/content/Content.h"
#include "platform/data/FormatError.h"
#include "platform/motion/Tween.h"
#include "platform/object/Scenes.h"
#include "platform/object/UiRect.h"
#include "platform/physics/Physics.h"
#include "platform/routine/Routine.h"
#include "platform/rx/Property.h"
#include "platform/rx/Timers.h"
#include "platform/template/Classes.h"
#include "platform/template/Templates.h"
#include "platform/ui/Label.h"
#include "support/TestPlatform.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Destroys the whole view it is in as soon as the named callback runs, and touches itself afterwards.
class SelfDestroying : public Component {
public:
    static inline std::string s_moment;
    // Two counts in one number: 1 for each OnDestroyed, 100 for each destructor. One of both gives
    // 101; a second OnDestroyed would give 102.
    static inline int s_ends = 0;

    ~SelfDestroying() override { s_ends += 100; }
    // Arms many kinds of deferred calls at once, so that whichever moment is chosen, others are
    // still pending when the view goes.
    void OnCreated() override {
        Reach("OnCreated");
        const auto late = [this](const char* moment) { return [this, moment] { Reach(moment); }; };
        AfterFrames(this, 1, late("frames"));
        AfterFixedSteps(this, 1, late("fixed steps"));
        After(this, 0.01f, late("time"));
        Every(this, 0.01f, late("ticks"));
        Post(this, late("posted"));
        Content::Load<TextAsset>("Texts/Any").Then(this, [this](auto&) { Reach("load"); });
        Tween::To(Object(), TweenProperty::Scale, 2, 0.03f).OnFinished(late("tween"));
        Tween::Run(this, 0.03f, [this](float) { Reach("tween step"); });
        // Only a call with 0 reaches "property", and nobody sets 0, so the test relies on the
        // subscription reporting the starting value. The later Set(1) reaches "changed property".
        m_gold.Subscribe([this](int gold) { Reach(gold == 0 ? "property" : "changed property"); });
        m_signal.Subscribe(late("signal"));
        // Stands behind a listener that may just have destroyed the view. It writes to a member,
        // so running it on freed memory would show under the sanitiser.
        m_signal.Subscribe([this] { m_text += "the next listener"; });
        Start(Wait());
    }
    void OnEnabled() override { Reach("OnEnabled"); }
    void OnStarted() override {
        Reach("OnStarted");
        m_gold.Set(1);
        m_signal.Raise();
        Object()->Call("OnMessage");
        Object()->SetActive(false);
        Object()->SetActive(true);
        Start(Wait());
    }
    void OnFixedStep() override { Reach("OnFixedStep"); }
    void OnUpdate() override { Reach("OnUpdate"); }
    void OnLateUpdate() override { Reach("OnLateUpdate"); }
    void OnDisabled() override { Reach("OnDisabled"); }
    void OnApplicationPause(bool) override { Reach("OnApplicationPause"); }
    void OnDestroyed() override {
        Reach("OnDestroyed");
        ++s_ends;
    }
    void OnMessage() { Reach("message"); }
    void Describe(Description& d) override { d.Handler("OnMessage", &SelfDestroying::OnMessage); }

private:
    // Lives in the routine's frame, so its destructor runs when the frame goes, whether the body
    // ended or was dropped while waiting. It then calls the component, which has to outlast its
    // routines' frames.
    struct Guard {
        SelfDestroying* m_self;
        ~Guard() { m_self->Reach("routine's locals"); }
    };
    Routine Wait() {
        const Guard guard{this};
        Reach("routine");
        co_await NextFrame();
        Reach("routine's next frame");
        co_await Until{[this] {
            Reach("condition");
            return true;
        }};
        co_await EndOfFrame();
        Reach("end of frame");
    }

    // Writes to m_text on every call, so a callback that arrives too late touches the component's
    // memory. At the chosen moment it destroys from the root, which takes the parent "view" too,
    // and then reads the object's name: both have to stay in memory until the callback has
    // returned. With OnDestroyed as the moment, Destroy is called on a view that is already
    // ending.
    void Reach(const char* moment) {
        m_text += moment;
        if (s_moment != moment) return;
        Object()->Root()->Destroy();
        m_text += Object()->Name();
    }

    Property<int> m_gold{0};
    Signal<> m_signal;
    std::string m_text;
};

class GoesWhenSeen : public Component {
public:
    void OnEnabled() override { Object()->Destroy(); }
};

class Latecomer : public Component {
public:
    static inline int s_living = 0;
    void OnCreated() override { ++s_living; }
    void OnUpdate() override {}
    void OnDestroyed() override { --s_living; }
};

// Makes four Latecomers while its own object is ending: one on a new child, two on the object
// itself, of which one is destroyed at once, and one on an object outside. The first three must
// end with the view; the last lives on.
class LeavesThingsBehind : public Component {
public:
    void OnDestroyed() override {
        SceneObject::Create("row", Object())->Add<Latecomer>();
        Object()->Add<Latecomer>();
        Object()->Add<Latecomer>()->Destroy();
        SceneObject::Create("outside")->Add<Latecomer>();
    }
};

}  // namespace

// Runs under the address sanitiser too.
TEST(Objects, MayBeDestroyedFromInsideEveryCallback) {
    for (const char* moment : {"OnCreated",
                               "OnEnabled",
                               "OnStarted",
                               "OnFixedStep",
                               "OnUpdate",
                               "OnDisabled",
                               "OnLateUpdate",
                               "OnApplicationPause",
                               "frames",
                               "fixed steps",
                               "time",
                               "ticks",
                               "posted",
                               "load",
                               "tween",
                               "tween step",
                               "property",
                               "changed property",
                               "signal",
                               "message",
                               "routine",
                               "routine's locals",
                               "routine's next frame",
                               "condition",
                               "end of frame",
                               "OnDestroyed"}) {
        SCOPED_TRACE(moment);
        test::TestPlatform p;
        p.Content.Add("Texts/Any", "text");
        SelfDestroying::s_moment = moment;
        SelfDestroying::s_ends = 0;
        SceneObject* const root = SceneObject::Create("view");
        // The Ref turns false when the object has gone, whereas root would be left dangling, so
        // later lines ask only view.
        const Ref<SceneObject> view = root;
        SceneObject::Create("part", root)->Add<SelfDestroying>();
        p.Step(20);
        Platform::SendPause(true);
        p.Run(0.1f);
        // OnDestroyed can't start the destruction it belongs to, so for this moment the test
        // begins it from outside, and Reach then calls Destroy again from within.
        if (SelfDestroying::s_moment == "OnDestroyed" && view) view->Destroy();
        p.Step();
        EXPECT_FALSE(view);
        EXPECT_EQ(SelfDestroying::s_ends, 101) << "OnDestroyed once, memory freed once";
    }
}

// Below an inactive parent, "hidden" has not been enabled yet. KeepAcrossScenes takes it out from
// there, which makes it active, and GoesWhenSeen destroys it halfway through the move. Afterwards
// "closed" may be the only root in any scene.
TEST(Objects, ThatEndWhileTheyMoveAreKeptByNoScene) {
    test::TestPlatform p;
    SceneObject* const closed = SceneObject::Create("closed");
    closed->SetActive(false);
    SceneObject* const hidden = SceneObject::Create("hidden", closed);
    hidden->Add<GoesWhenSeen>();
    Scenes::KeepAcrossScenes(hidden);
    p.Step();
    for (const Scene* scene : Scenes::All()) {
        for (const SceneObject* root : scene->Roots())
            EXPECT_EQ(root, closed);
    }
}

TEST(Objects, MadeWhileOthersEndAreEndedToo) {
    Latecomer::s_living = 0;
    {
        test::TestPlatform p;
        SceneObject* const view = SceneObject::Create("view");
        view->Add<LeavesThingsBehind>();
        view->Destroy();
        p.Run(0.1f);
        EXPECT_EQ(Latecomer::s_living, 1) << "the one outside the view";
        // When the program ends, the current scene goes before the others.
        SceneObject::Create("first")->Add<LeavesThingsBehind>();
        // Leaves "first" in a scene that is no longer current, while "kept" is made in the second
        // and moved out of it. So what one view makes as it ends may land in a scene that ends
        // earlier or later than its own.
        Scenes::SetCurrent(Scenes::Create("second"));
        SceneObject* const kept = SceneObject::Create("kept");
        kept->Add<LeavesThingsBehind>();
        Scenes::KeepAcrossScenes(kept);
    }
    EXPECT_EQ(Latecomer::s_living, 0);
}

// Allows 1,500 bytes of heap for each object with its collider: 15,000,000 over 10,000 objects.
// The first reading is taken after the platform has started, so the platform's own start isn't
// counted.
TEST(Objects, AreLight) {
    test::TestPlatform p;
    const size_t before = mallinfo2().uordblks;
    for (int i = 0; i < 10'000; ++i) {
        SceneObject* const object = SceneObject::CreateUi("object", nullptr);
        object->Add<BoxCollider>();
    }
    EXPECT_LT(mallinfo2().uordblks - before, 15'000'000u);
}

namespace {

struct Tab {
    std::string m_title;
    Link<SceneObject> m_page;
    void Describe(Description& d) { d.Field("title", m_title).Field("page", m_page); }
};

class View : public Component {
public:
    Link<SceneObject> m_title;
    Link<View> m_inner;
    Link<SceneObject> m_outside, m_row;
    std::vector<Tab> m_tabs;
    float m_delay = 0;
    // Not in Describe, so a clone gets the constructor's 7, whatever the original holds.
    int m_undescribed = 7;
    std::string m_heard;

    void Describe(Description& d) override {
        d.Link("title", m_title).Link("inner", m_inner, Optional).Link("outside", m_outside, Optional);
        d.Template("row", m_row, Optional).Field("tabs", m_tabs).Field("delay", m_delay);
        d.Handler("OnClick", &View::OnClick);
    }
    void OnClick(std::string text) { m_heard += text; }
};

class Templating : public testing::Test {
protected:
    Templating() { Classes::Add<View>("View"); }

    std::shared_ptr<SceneObject> Parse(const std::string& inside) {
        return Templates::Parse("UI/Test.xml",
                                "<Object name='UITest' size='900,1200'>\n" + inside + "</Object>");
    }
    test::TestPlatform p;
};

}  // namespace

// A link to something within the copied tree must lead to its counterpart in the copy, and a link
// to something outside must keep its target, in plain members and in the list of tabs alike.
TEST_F(Templating, CopiesPointIntoThemselves) {
    SceneObject* const outside = SceneObject::Create("outside");
    SceneObject* const original = SceneObject::Create("original");
    SceneObject* const title = SceneObject::Create("title", original);
    title->SetActive(false);
    title->SetLocalPosition({1, 2, 3});
    View* const view = original->Add<View>();
    view->m_title = title;
    view->m_inner = view;
    view->m_outside = outside;
    view->m_tabs = {{"one", title}, {"two", outside}};
    view->m_delay = 0.5f;
    view->m_undescribed = 8;

    // The copy becomes a child of what is being copied. The original then has two children, title
    // and the copy, but the copy must have only title, or it would contain itself.
    View* const copy = Clone(view, original);  // even into the original
    EXPECT_EQ(copy->Object()->Parent(), original);
    EXPECT_EQ(copy->Object()->ChildCount(), 1) << "the copy isn't part of itself";
    EXPECT_EQ(copy->Object()->Name(), "original");
    SceneObject* const copiedTitle = copy->Object()->Child(0);
    EXPECT_NE(copiedTitle, title);
    EXPECT_FALSE(copiedTitle->IsActiveSelf());
    EXPECT_EQ(copiedTitle->LocalPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(copy->m_title.Get(), copiedTitle);
    EXPECT_EQ(copy->m_inner.Get(), copy);
    EXPECT_EQ(copy->m_outside.Get(), outside);
    ASSERT_EQ(copy->m_tabs.size(), 2u);
    EXPECT_EQ(copy->m_tabs[0].m_page.Get(), copiedTitle);
    EXPECT_EQ(copy->m_tabs[1].m_page.Get(), outside);
    EXPECT_EQ(copy->m_delay, 0.5f);
    EXPECT_EQ(copy->m_undescribed, 7) << "as constructed";
}

TEST_F(Templating, FillsFieldsAndFindsLinks) {
    // No attribute names the title or the inner link of the top View, so they are searched by
    // name. Of the two objects called "title", the one straight below the top has to win, although
    // the one below "inner" stands earlier in the text.
    const std::shared_ptr<SceneObject> content = Parse(R"(
        <View delay="0.3" outside="bottom/mark"><tabs title="One" page="pages/a"/><tabs title="Two"/></View>
        <Object name="inner"><View title="/"/><Object name="title"/></Object>
        <Object name="title" pos="0,500" active="false"/>
        <Object name="row"/>
        <Object name="pages"><Object name="a"/></Object>
        <Object name="bottom" anchors="0,0,1,0" pivot="0.5,0" size="-40,100"><Object name="mark"/></Object>)");
    EXPECT_TRUE(content->IsTemplate());
    SceneObject* const top = Clone(content, nullptr);
    const View* const view = top->Get<View>();
    EXPECT_EQ(view->m_delay, 0.3f);
    EXPECT_EQ(view->m_title.Get(), top->FindPath("title")) << "the nearest of that name";
    EXPECT_EQ(view->m_inner.Get(), top->FindPath("inner")->Get<View>());
    EXPECT_EQ(view->m_outside.Get(), top->FindPath("bottom/mark"));
    EXPECT_EQ(view->m_row.Get(), top->FindPath("row"));
    EXPECT_FALSE(view->m_row->IsActiveSelf()) << "a row to be cloned is hidden";
    ASSERT_EQ(view->m_tabs.size(), 2u);
    EXPECT_EQ(view->m_tabs[0].m_page.Get(), top->FindPath("pages/a"));
    EXPECT_FALSE(view->m_tabs[1].m_page);
    EXPECT_EQ(top->FindPath("title")->Rect()->AnchoredPosition(), (Vec2{0, 500}));
    // The parent is 900 wide and the anchors span it from 0 to 1, so a size of -40 gives 900 - 40
    // = 860. The pivot lies at half the width and at the bottom, which puts the left edge at -430
    // and the lower one at 0.
    EXPECT_EQ(top->FindPath("bottom")->Rect()->LocalRect(), (Rect{-430, 0, 860, 100}));
}

TEST_F(Templating, TemplatesShareParts) {
    p.Content.Add("UI/Parts/Tile.xml",
                  R"(<Object name="tile" size="200,268" pivot="0,0"><View delay="0.5" title="mark"/>
        <Object name="title"/><Object name="mark"/></Object>)");
    p.Content.Add("UI/Parts/Loop.xml", R"(<Object name="loop" from="UI/Parts/Loop"/>)");
    // The first use keeps the part's size. The second gives no name, so it is found as "tile", and
    // replaces the size; its View element changes the delay of the View that came with the part
    // and doesn't add another.
    SceneObject* const top = Clone(Parse(R"(
        <Object name="first" from="UI/Parts/Tile" pos="0,40"/>
        <Object from="UI/Parts/Tile" size="100,134"><View delay="0.7"/><Object name="extra"/></Object>)"),
                                   nullptr);
    const SceneObject* const first = top->FindPath("first");
    ASSERT_TRUE(first && first->Get<View>() && first->FindPath("mark"));
    EXPECT_EQ(first->Rect()->Size(), (Vec2{200, 268}));
    EXPECT_EQ(first->Rect()->AnchoredPosition(), (Vec2{0, 40}));
    const SceneObject* const second = top->FindPath("tile");
    ASSERT_TRUE(second && second->FindPath("extra"));
    EXPECT_EQ(second->Rect()->Size(), (Vec2{100, 134}));
    ASSERT_EQ(second->GetAll<View>().size(), 1u);
    EXPECT_EQ(second->Get<View>()->m_delay, 0.7f);
    EXPECT_EQ(second->Get<View>()->m_title.Get(), second->FindPath("mark")) << "as the shared part says";

    // What came with the template is changed in place.
    SceneObject* const changed = Clone(Parse(R"(<Object name="own" from="UI/Parts/Tile">
        <Object at="title" pos="7,0"><View delay="0.9"/></Object><Object at="mark"><Object name="inside"/></Object>
        <Object at="gone"/></Object>)"),
                                       nullptr)
                                     ->FindPath("own");
    EXPECT_EQ(changed->FindPath("title")->Rect()->AnchoredPosition(), (Vec2{7, 0}));
    EXPECT_EQ(changed->FindPath("title")->Get<View>()->m_delay, 0.9f);
    EXPECT_TRUE(changed->FindPath("mark/inside"));
    // The part brings two children, title and mark. The third is the object whose path "gone"
    // matched nothing: it is added all the same, besides the warning.
    EXPECT_EQ(changed->Children().size(), 3u);
    EXPECT_THAT(p.Log.Lines(LogKind::Warning), testing::Contains(testing::HasSubstr("nothing at \"gone\"")));

    p.Content.Add("UI/Parts/Broken.xml", "<Object>");
    EXPECT_THROW(Parse(R"(<Object name="a"/><Object from="UI/Parts/Broken"/>)"), FormatError);
    Parse(R"(<Object name="a" from="UI/Parts/Loop"/><Object name="b" from="../secret"/>)");
    EXPECT_THAT(p.Log.Lines(LogKind::Warning),
                testing::Contains("UI/Test.xml:2: there is no template ../secret"));
}

TEST_F(Templating, MistakesAreLoggedWithTheirLineAndSkipped) {
    const std::shared_ptr<SceneObject> content = Parse(R"(<View delay="soon" colour="red" inner="nowhere"/>
        <Object name="a" colour="red"><Wiew/></Object>
        <Object name="b" size="wide"/>)");
    EXPECT_THAT(
        p.Log.Lines(LogKind::Warning),
        ElementsAre("UI/Test.xml:2: delay can't be \"soon\"", "UI/Test.xml:2: View has no \"colour\"",
                    "UI/Test.xml:3: an object has no \"colour\"", "UI/Test.xml:3: there is no class \"Wiew\"",
                    "UI/Test.xml:4: size can't be \"wide\"",
                    "UI/Test.xml:2: View finds nothing for its link \"inner\": \"nowhere\"",
                    "UI/Test.xml:2: View finds nothing for its link \"title\""));
    const View* const view = Clone(content, nullptr)->Get<View>();
    ASSERT_TRUE(view->m_title) << "code never meets an empty required link";
    view->m_title->SetActive(true);
    EXPECT_FALSE(view->m_title->IsActive()) << "but nobody sees what stands in";
    EXPECT_FALSE(view->m_inner);

    // These leave no usable tree, so they throw: an element left open, a top that isn't an object,
    // an empty text, and the same attribute twice.
    for (const char* const broken : {"<Object>", "<View/>", "", "<Object name='a' name='b'/>"}) {
        EXPECT_THROW(Templates::Parse("UI/Test.xml", broken), FormatError) << broken;
    }
}

class Holder : public Component {
public:
    Link<View> m_part;
    void Describe(Description& d) override { d.Link("part", m_part); }
};

// The outer title is misspelt, and the only "title" in the tree stands below an object with a View
// of its own. The search must stop there, or both widgets would hold the same part.
TEST_F(Templating, AWidgetKeepsItsPartsToItself) {
    const std::shared_ptr<SceneObject> content =
        Parse("<View/><Object name='titel'/><Object name='inner'><View/><Object name='title'/></Object>");
    const View* const view = content->Get<View>();
    const SceneObject* const other = content->FindPath("inner/title");
    EXPECT_EQ(view->m_inner->m_title.Get(), other);
    EXPECT_NE(view->m_title.Get(), other) << "a misspelt name doesn't take another's";
    EXPECT_THAT(p.Log.Lines(LogKind::Warning),
                ElementsAre(testing::HasSubstr("finds nothing for its link \"title\"")));

    // What stands in for a widget can be used like one.
    Classes::Add<Holder>("Holder");
    // Follows two links: the View that stands in has its own required title filled as well.
    EXPECT_TRUE(Parse("<Holder/>")->Get<Holder>()->m_part->m_title);
    p.Log.Lines(LogKind::Warning);
}

// FillLinks leaves links alone that already lead somewhere, so it can be called again. At first
// "inner" has no View and the optional link stays empty; once the View is added, the second call
// finds it.
TEST_F(Templating, ComponentsThatCodeAddsFindTheirLinksToo) {
    SceneObject* const object = SceneObject::CreateUi("object", nullptr);
    SceneObject* const inner = SceneObject::CreateUi("inner", object);
    View* const view = object->Add<View>();
    view->m_outside = object;
    Templates::FillLinks(view);
    EXPECT_EQ(view->m_outside.Get(), object) << "what is there stays";
    EXPECT_FALSE(view->m_inner) << "an object without the class is no match for an optional link";
    ASSERT_TRUE(view->m_title);
    EXPECT_FALSE(view->m_title->IsActive());
    inner->Add<View>();
    Templates::FillLinks(view);
    EXPECT_EQ(view->m_inner.Get(), inner->Get<View>());
}

// The scene's outer element stands for the scene itself, so paths start with its children: "Root",
// not "SC_Test/Root". The View on Root names "Other", a sibling, so a link can lead out of its own
// branch.
TEST_F(Templating, ScenesAndTemplatesAreContent) {
    p.Content.Add("Scenes/SC_Test.xml",
                  "<Object name='SC_Test'><Object name='Root'><View outside='Other'/></Object><Object "
                  "name='Other'/></Object>");
    const SceneOperation load = Scenes::Load("SC_Test");
    const SceneOperation missing = Scenes::Load("SC_None");
    EXPECT_FALSE(load.IsDone());
    p.RunUntil([&] { return load.IsDone() && missing.IsDone(); });
    EXPECT_TRUE(load.Succeeded());
    EXPECT_EQ(missing.Error(), "Scene 'SC_None' couldn't be loaded.");
    ASSERT_NE(Scenes::FindPath("Root"), nullptr);
    EXPECT_EQ(Scenes::FindPath("Root")->Get<View>()->m_outside.Get(), Scenes::FindPath("Other"));

    const LoadHandle<SceneObject> none = Content::Load<SceneObject>("UI/Nobody");
    p.RunUntil([&] { return none.IsDone(); });
    EXPECT_FALSE(none.Succeeded());
    EXPECT_THAT(p.Log.Lines(LogKind::Warning),
                testing::Contains(testing::HasSubstr("No content for UI/Nobody")));
}
