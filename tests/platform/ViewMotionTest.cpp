/*
 * Checks views that come and go with a motion, the popups built on them, and text fields. The
 * fixture puts a ViewMotion on a canvas and notes its two events as words. Tests call Show or
 * Hide, let the test platform run for part or all of the motion, and compare the words heard and
 * the state of the CanvasGroup. Half a second is enough for a motion to end; shorter runs look
 * into its middle. Text sent to Input arrives with the next step and goes to the field that has
 * the focus.
 */
#include <gmock/gmock.h>

#include "platform/object/Scenes.h"
#include "platform/object/UiRect.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/PopupLayer.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextInput.h"
#include "platform/ui/ViewMotion.h"
#include "support/TestPlatform.h"

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ViewMotionTest : public testing::Test {
protected:
    ViewMotionTest() {
        SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
        canvas->Add<Canvas>();
        m_view = SceneObject::CreateUi("view", canvas)->Add<ViewMotion>();
        m_view->ShowFinished.Subscribe([this] { m_heard.push_back("shown"); });
        m_view->HideFinished.Subscribe([this] { m_heard.push_back("hidden"); });
    }
    // Hands over the words and empties the list, so an expectation sees just what has come since
    // the last call.
    std::vector<std::string> Heard() { return std::exchange(m_heard, {}); }
    // A view without a CanvasGroup counts as visible.
    bool IsHidden() const {
        const CanvasGroup* const group = m_view->Object()->Get<CanvasGroup>();
        return group && group->IsHidden();
    }

    test::TestPlatform p;
    ViewMotion* m_view;
    std::vector<std::string> m_heard;
};

}  // namespace

TEST_F(ViewMotionTest, EachCallEndsInOneEvent) {
    m_view->Hide();
    EXPECT_FALSE(m_view->IsShown());
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_FALSE(IsHidden()) << "it is still going";
    p.Run(0.5f);
    EXPECT_THAT(Heard(), ElementsAre("hidden"));
    EXPECT_TRUE(IsHidden());
    // A hidden view is hidden by its group and stays active, so it can still run a motion.
    EXPECT_TRUE(m_view->Object()->IsActive());

    m_view->Hide();
    EXPECT_THAT(Heard(), IsEmpty());
    p.Run(0.5f);
    EXPECT_THAT(Heard(), ElementsAre("hidden")) << "it already was";

    // Hide first brings the running Show to its end, hence "shown" at once. Show(true) does the
    // same to that Hide and then finishes within the call, so two words arrive together.
    m_view->Show();
    m_view->Hide();
    EXPECT_THAT(Heard(), ElementsAre("shown")) << "the new call completes the running one";
    m_view->Show(true);
    EXPECT_THAT(Heard(), ElementsAre("hidden", "shown"));
    EXPECT_FALSE(IsHidden());
    p.Run(0.5f);
    EXPECT_THAT(Heard(), IsEmpty());

    m_view->SetHideAnimated(false);
    m_view->Hide();
    EXPECT_THAT(Heard(), ElementsAre("hidden"));
    // On an inactive object Show finishes within the call, so whoever waits for the event still
    // gets it.
    m_view->Object()->SetActive(false);
    m_view->Show();
    EXPECT_THAT(Heard(), ElementsAre("shown"));
}

TEST_F(ViewMotionTest, LeavesPlaceAndSizeAsTheyWere) {
    SceneObject* const view = m_view->Object();
    view->Rect()->SetAnchoredPosition({10, 20});
    EXPECT_TRUE(m_view->LoadPreset("Slide", "ToLeft"));
    m_view->Hide();
    p.Run(0.1f);
    // A tenth of a second in, the view has left its 10 and is past zero. The motion borrows the
    // position: at the end it is back at {10, 20}, though the view is now hidden.
    EXPECT_LT(view->Rect()->AnchoredPosition().x, 0);
    p.Run(0.4f);
    EXPECT_EQ(view->Rect()->AnchoredPosition(), (Vec2{10, 20}));

    m_view->Show();
    view->SetLocalScale({2, 2, 2});  // set by the game while it grows
    p.Run(0.5f);
    // The motion must not write back the scale it found at its start over one that was set
    // meanwhile.
    EXPECT_EQ(view->LocalScale(), (Vec3{2, 2, 2}));
    EXPECT_EQ(view->Get<CanvasGroup>()->Alpha(), 1);

    EXPECT_FALSE(m_view->LoadPreset("Slide", "FromMars"));
}

TEST_F(ViewMotionTest, AVeilFadesWhileAllElseGrowsSolid) {
    SceneObject* const view = m_view->Object();
    SceneObject* const veil = SceneObject::CreateUi("veil", view);
    veil->Add<Image>()->SetStyle("veil");
    m_view->SetStartHidden(true);
    m_view->Show();
    // Caught in mid-motion. The veil is a child of the growing view, so its own scale is the
    // inverse: at 0.8 for the view it must be 1.25. Its own group does the fading, and the view's
    // alpha stays at 1.
    p.Run(0.06f);
    EXPECT_LT(view->LocalScale().x, 1);
    EXPECT_EQ(view->Get<CanvasGroup>()->Alpha(), 1);
    EXPECT_FLOAT_EQ(view->LocalScale().x * veil->LocalScale().x, 1) << "it covers the screen all the time";
    EXPECT_LT(veil->Get<CanvasGroup>()->Alpha(), 1);
    p.Run(0.5f);
    EXPECT_EQ(veil->LocalScale(), (Vec3{1, 1, 1}));
    EXPECT_EQ(veil->Get<CanvasGroup>()->Alpha(), 1);
}

TEST_F(ViewMotionTest, StartsHiddenWithoutEvent) {
    m_view->SetStartHidden(true);
    EXPECT_TRUE(IsHidden());
    // The copy takes over the setting and is hidden from the beginning, without a frame having to
    // pass.
    ViewMotion* const copy = Clone(m_view, m_view->Object()->Parent());
    EXPECT_FALSE(copy->IsShown());
    EXPECT_TRUE(copy->Object()->Get<CanvasGroup>()->IsHidden());
    p.Run(0.5f);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(ViewMotionTest, PopupsGoAfterTheirHideEvent) {
    SceneObject* const popup = PopupLayer::Create("first", m_view->Object());
    SceneObject* const second = PopupLayer::Create("second", m_view->Object());
    EXPECT_EQ(popup->Parent()->Name(), "PopupCanvas");
    EXPECT_GT(second->SiblingIndex(), popup->SiblingIndex());
    ViewMotion* const motion = popup->Get<ViewMotion>();
    EXPECT_FALSE(motion->IsShown());
    motion->Show();
    p.Run(0.5f);

    // Others hear of it while the popup is still there.
    bool isThere = false;
    // The check runs inside the event: the popup may be destroyed after its listeners have been
    // told, not before.
    motion->HideFinished.Subscribe([&] { isThere = !popup->IsDestroyed(); });
    PopupLayer::SetVisible(false);
    EXPECT_FALSE(second->IsActive());
    PopupLayer::SetVisible(true);
    EXPECT_TRUE(second->IsActive());
    // The Ref turns false when the object is destroyed; the plain pointer gives no such sign and
    // must not be followed after that.
    const Ref<SceneObject> first = popup;
    motion->Hide();
    EXPECT_TRUE(first);
    p.Run(0.5f);
    EXPECT_TRUE(isThere);
    EXPECT_FALSE(first);
}

TEST_F(ViewMotionTest, ListenersMayDestroyTheView) {
    // It takes any arguments and destroys the object whose event is just being sent, so the sender
    // must not touch the view once its listeners have run.
    const auto destroy = [this](auto&&...) { m_view->Object()->DestroyNow(); };
    m_view->HideFinished.Subscribe(destroy);
    m_view->Hide();
    p.Run(0.5f);
    EXPECT_EQ(p.Find("view"), nullptr);

    SceneObject* const scrolled = SceneObject::CreateUi("scrolled", p.Find("canvas"));
    ScrollView* const scroll = scrolled->Add<ScrollView>();
    scroll->SetContent(SceneObject::CreateUi("content", scrolled)->Rect());
    scroll->Content()->SetSize({500, 500});
    scroll->Moved.Subscribe([&](Vec2) { scrolled->DestroyNow(); });
    p.Step();
    EXPECT_EQ(p.Find("scrolled"), nullptr);

    TextInput* const input = SceneObject::CreateUi("input", p.Find("canvas"))->Add<TextInput>();
    input->Submitted.Subscribe([&](const std::string&) { input->Object()->DestroyNow(); });
    // The field is destroyed while it holds the focus, which must then be empty and not point at a
    // dead object.
    input->Focus();
    p.Key(Key::Enter);
    EXPECT_EQ(p.Find("input"), nullptr);
    EXPECT_EQ(Input::Focus(), nullptr);
}

TEST(TextInput, WritesWithinItsLimit) {
    test::TestPlatform p;
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    canvas->Add<Canvas>();
    TextInput* const input = SceneObject::CreateUi("input", canvas)->Add<TextInput>();
    input->SetCharacterLimit(4);
    std::vector<std::string> heard;
    // Setting the text here sends a second, nested Changed. It ends there, as "äbc" is not the
    // text that is waited for. The word is noted first, which keeps the list in order.
    input->Changed.Subscribe([&](const std::string& text) {
        heard.push_back(text);
        if (text == "äb") input->SetText("äbc");  // a handler may set it again
    });
    input->Submitted.Subscribe([&](const std::string& text) { heard.push_back("submitted " + text); });

    // Nobody has the focus, so this text is dropped and does not turn up after Focus.
    Input::SendText("unheard");
    p.Step();
    EXPECT_EQ(input->Text(), "");
    input->Focus();
    const auto type = [&](auto... keys) {
        for (const Key key : {keys...})
            Input::SendKey({.key = key});
        p.Step();
    };
    // The line end is neither written nor taken for Enter: the list below holds no "submitted".
    Input::SendText("ä\n");
    p.Step();
    Input::SendText("b");
    p.Step();
    EXPECT_THAT(heard, ElementsAre("ä", "äb", "äbc"));
    // One place is left, so just the d gets in. The limit counts characters: "äbcd" is four of
    // them but five bytes.
    Input::SendText("defg");
    p.Step();
    EXPECT_EQ(input->Text(), "äbcd");
    // All four keys arrive in one step and work in order: Delete takes the ä, Right passes the b,
    // Backspace takes it, and "cd" is left.
    type(Key::Home, Key::Delete, Key::Right, Key::Backspace);
    EXPECT_EQ(input->Text(), "cd");
    heard.clear();
    type(Key::Enter);
    EXPECT_FALSE(input->IsFocused());
    EXPECT_THAT(heard, ElementsAre("submitted cd"));
}

TEST(TextInput, ALongTextGetsMoreLines) {
    test::TestPlatform p;
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    canvas->Add<Canvas>();
    const auto content =
        Templates::Parse("UI/Test", R"(<Object size="400,200"><TextInput wrap="true"/></Object>)");
    TextInput* const input = Clone(content.get(), canvas)->Get<TextInput>();
    input->SetText("Lights every lamp once and counts them twice");
    p.Step();
    // The second of two lines, a little before its end.
    const Rect place = input->GetRect()->ScreenRect();
    p.Tap(Vec2{place.x + place.width * 0.5f, place.Centre().y - place.height * 0.1f});
    Input::SendText("|");
    p.Step();
    // The text has 44 characters, so the mark must be in its later part but not at the end. Had no
    // mark been written, find would give a huge number, which passes here and fails at the next
    // check.
    EXPECT_GT(input->Text().find('|'), 25u);
    EXPECT_LT(input->Text().find('|'), 44u);
}
