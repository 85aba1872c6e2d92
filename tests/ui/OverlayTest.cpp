/*
 * Drives what lies over the screens and checks it after chosen spans of game time: touch blocks,
 * the waiting and loading overlays, the fade, item tips, bulletins and the lookup of reply texts.
 * Apart from the last test, which calls a plain static lookup, each test runs on a ScreenFixture
 * of its own, so no block or overlay passes from one to the next. The times are picked just before
 * and just after a limit, so both sides of it are checked.
 */
#include <gtest/gtest.h>

#include "codec/ProtoHelper.h"
#include "framework/services/InterfaceSDK.h"
#include "net/NetPacket.h"
#include "platform/input/Input.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/PopupLayer.h"
#include "protocol/profile.h"
#include "ui/ScreenFixture.h"

#include "ui/core/ReplyTips.h"
#include "ui/core/UIBulletinTimerComponent.h"
#include "ui/core/UITips.h"

namespace VelmorGames {
namespace {

// ScreenFixture comes first among the bases, so the game is booted before the test part is built
// and is taken down after it.
class OverlayTest : public ScreenFixture, public testing::Test {
protected:
    bool IsWaitingShown() { return m_game.m_platform.IsShown("LoadingCanvas/UINetWaitting"); }
    // At the middle of the screen.
    void Tap() {
        const Vec2 middle{540, 960};
        Input::SendButton(0, true, middle);
        // The press and the release each get a frame of their own, so the game sees both states of
        // the button.
        m_game.Step();
        Input::SendButton(0, false, middle);
        m_game.Step();
    }
};

TEST_F(OverlayTest, ABlockKeepsTouchesFromTheScreensUntilTheLastOneIsReleased) {
    Button* const button =
        SceneObject::CreateUi("button", UIMainCanvas::MainCanvas()->Object())->Add<Button>();
    int clicks = 0;
    button->Clicked.Subscribe([&] { ++clicks; });
    // This first tap proves that the button lies under the middle. Without it, the unchanged count
    // further down would prove nothing.
    Tap();
    EXPECT_EQ(clicks, 1);
    InputBlock first = m_views->Block();
    {
        const InputBlock second = m_views->Block();
        // Assigning an empty block lets go of the first one while the second still holds, so the
        // blocks end in another order than scopes would give.
        first = InputBlock();
        EXPECT_TRUE(m_views->IsBlock());
        Tap();
    }
    // The tap under the block is lost and not made up for later: the next free tap brings the
    // count to 2, not 3.
    EXPECT_EQ(clicks, 1);
    EXPECT_FALSE(m_views->IsBlock());
    Tap();
    EXPECT_EQ(clicks, 2);
}

TEST_F(OverlayTest, WaitingIsShownOnlyWhenItTakesLong) {
    m_views->ShowWaiting(false);
    m_game.m_platform.Run(1.4f);
    // Touches are blocked at once, but the overlay takes its time: it is still hidden after 1.4
    // seconds and shown after 1.6.
    EXPECT_TRUE(m_views->IsBlock());
    EXPECT_FALSE(IsWaitingShown());
    m_views->HideWaiting(true);
    EXPECT_FALSE(m_views->IsBlock());
    // 1.4 and 1 make 2.4 seconds, well past the delay. Ending the wait must also drop the overlay
    // that was still to come.
    m_game.m_platform.Run(1);
    EXPECT_FALSE(IsWaitingShown());

    // Two replies are awaited: the overlay stays for the second.
    m_views->ShowWaiting(false);
    m_views->ShowWaiting(false);
    m_game.m_platform.Run(1.6f);
    EXPECT_TRUE(IsWaitingShown());
    m_views->HideWaiting(true);
    EXPECT_TRUE(IsWaitingShown());
    // A request that is sent again lets the overlay stand.
    m_views->HideWaiting(false);
    EXPECT_TRUE(IsWaitingShown());
    // HideWaiting(false) ends the second wait and its block, but leaves the overlay standing. It
    // takes one more call with true to remove it.
    EXPECT_FALSE(m_views->IsBlock());
    m_views->HideWaiting(true);
    EXPECT_FALSE(IsWaitingShown());

    // Nobody's end takes away what another one has blocked.
    const InputBlock other = m_views->Block();
    // No wait is open here, so this call has nothing to end and must leave the foreign block
    // alone.
    m_views->HideWaiting(true);
    EXPECT_TRUE(m_views->IsBlock());
}

TEST_F(OverlayTest, GoodsThatDoNotComeEndTheWait) {
    m_views->ShowWaiting(false);
    m_views->WaitPurchaseOverTime = 10;
    // 12 seconds are longer than the limit of 10, but the limit doesn't count until
    // OpenPurchaseOverTimer is set.
    m_game.m_platform.Run(12);
    EXPECT_TRUE(IsWaitingShown()) << "no payment has succeeded";
    m_views->OpenPurchaseOverTimer = true;
    // Counted from the moment the timer opened: still waiting at 9.5 seconds, ended at 10.5. The
    // 12 seconds before it don't count.
    m_game.m_platform.Run(9.5f);
    EXPECT_TRUE(IsWaitingShown());
    m_game.m_platform.Run(1);
    EXPECT_FALSE(IsWaitingShown());
    EXPECT_TRUE(m_views->HasPopup());
}

// Here OpenPurchaseOverTimer stays untouched, so the limit of 10 seconds doesn't end the wait. An
// unanswered payment has a longer one, which runs out between 60 and 63 seconds.
TEST_F(OverlayTest, APaymentThatIsNeverAnsweredEndsTheWait) {
    m_views->ShowWaiting(false);
    m_views->WaitPurchaseOverTime = 10;
    InterfaceSDK::paymentWithParameters("gems", 1, "", "1", "Gems", false);
    m_game.m_platform.Run(60);
    EXPECT_TRUE(IsWaitingShown());
    m_game.m_platform.Run(3);
    EXPECT_FALSE(IsWaitingShown());
    EXPECT_TRUE(m_views->HasPopup());
    // The awaited payment is static and would outlive this test's game, so it is cleared by hand
    // for the tests that follow.
    InterfaceSDK::AwaitedPayment.reset();
}

TEST_F(OverlayTest, LoadingFollowsTheSceneAndHoldsOneBlock) {
    int calls = 0;
    m_views->ShowLoading([&] { ++calls; });
    // Loading is shown already. The second call must not take a second block, since a single
    // HideLoading has to free the screens again.
    m_views->ShowLoading();
    EXPECT_EQ(calls, 1);
    SceneLoaderEvent event;
    event.State = SceneState::Update;
    event.Progress = 0.5f;
    // The progress is a share from 0 to 1 and is written as a percentage with one decimal: 0.5
    // becomes "50.0%".
    GameKernel::Publish(event);
    EXPECT_EQ(m_game.m_platform.TextOf("LoadingCanvas/textProgress"), "50.0%");
    EXPECT_TRUE(m_views->IsBlock());
    m_views->HideLoading();
    EXPECT_FALSE(m_views->IsBlock());
    EXPECT_FALSE(m_game.m_platform.IsShown("LoadingCanvas/Loading_new"));

    // With the overlay's object gone there is nothing to show, yet the callback must still run, or
    // the scene change that waits for it would hang.
    m_game.m_platform.Find("LoadingCanvas/Loading_new")->Destroy();
    m_views->ShowLoading([&] { ++calls; });
    EXPECT_EQ(calls, 2) << "the scene changes without it, too";
}

TEST_F(OverlayTest, TheScreenFadesToBlackAndBack) {
    bool isBlack = false;
    m_views->FadeIn([&] { isBlack = true; });
    // Asked for before the screen is black. The way back must wait: black comes between 0.4 and
    // 0.7 seconds, and the canvas is gone by 1.3.
    m_views->FadeOut();
    m_game.m_platform.Run(0.4f);
    EXPECT_FALSE(isBlack);
    m_game.m_platform.Run(0.3f);
    EXPECT_TRUE(isBlack);
    EXPECT_TRUE(m_game.m_platform.Find("TransitionCanvas"));
    m_game.m_platform.Run(0.6f);
    EXPECT_FALSE(m_game.m_platform.Find("TransitionCanvas"));
}

TEST_F(OverlayTest, ItemTipsStandBesideTheirItem) {
    SceneObject* const canvas = UIMainCanvas::MainCanvas()->Object();
    SceneObject* const tips = SceneObject::CreateUi("tips", canvas);
    UIItemTips* const panel = tips->Add<UIItemTips>();
    Templates::FillLinks(panel);
    SceneObject* const item = SceneObject::CreateUi("item", canvas);  // 100 x 100
    struct Case {
        const char* m_what;
        Vec2 m_item;
        const char* m_background;
        Vec2 m_pivot;
        float m_y;
    };
    // The item is 100 high, so its edges lie 50 from its middle. A high item at 250 has the tip
    // hanging from its lower edge, 250 - 50 = 200, with the pivot at the top. A low one at 200 has
    // it standing on the upper edge, 200 + 50 = 250, with the pivot at the bottom. An x of 0
    // counts as left.
    const Case cases[] = {
        {"high on the right", {100, 250}, "topRight", {0.82f, 1}, 200},
        {"high on the left", {-100, 250}, "topLeft", {0.18f, 1}, 200},
        {"low on the right", {100, 200}, "bottomRight", {0.82f, 0}, 250},
        {"low on the left", {0, -300}, "bottomLeft", {0.18f, 0}, -250},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        item->Rect()->SetAnchoredPosition(c.m_item);
        panel->SetText("Iron", "Makes gear better.", item);
        m_game.Step();
        m_game.Step();
        const SceneObject* const root = m_game.m_platform.Find("tips/root");
        EXPECT_EQ(root->Rect()->Pivot(), c.m_pivot);
        EXPECT_EQ(root->LocalPosition(), (Vec3{c.m_item.x, c.m_y, 0}));
        // One panel serves all four cases, so the background of the case before must have been
        // switched off again.
        for (const char* background : {"topRight", "topLeft", "bottomRight", "bottomLeft"}) {
            EXPECT_EQ(m_game.m_platform.Find(std::string("tips/") + background)->IsActiveSelf(),
                      background == std::string_view(c.m_background));
        }
    }
}

TEST_F(OverlayTest, ItemTipsGoWithTheItemThatWasPressed) {
    SceneObject* const item = SceneObject::CreateUi("item", UIMainCanvas::MainCanvas()->Object());
    m_views->ShowItemTips(1, item);
    m_game.m_platform.Find("ItemTipsCanvas/UIItemTips")->Get<UIItemTips>()->SetText("Iron", "", item);
    Settle();
    EXPECT_TRUE(m_game.m_platform.IsShown("ItemTipsCanvas/UIItemTips"));
    // The tip belongs to the item it was opened for and must not stay on the screen without it.
    item->Destroy();
    Settle();
    EXPECT_FALSE(m_game.m_platform.IsShown("ItemTipsCanvas/UIItemTips"));
}

TEST_F(OverlayTest, BulletinsPassPageByPage) {
    SceneObject* const line = SceneObject::CreateUi("line", UIMainCanvas::MainCanvas()->Object());
    UIBulletinTimerComponent* const bulletins = line->Add<UIBulletinTimerComponent>();
    Templates::FillLinks(bulletins);
    m_game.Step();
    const auto text = [this] { return m_game.m_platform.TextOf("line/txtMessage"); };

    Protocol::S2CBulletinNtf push;
    push.Infos = {{.Content = "The forge is open."}, {.Content = "The inn is full."}};
    Network::ProtoHelper::SetCipher("key", "vector");
    Network::NetPacket packet;
    // An ASSERT, because without a built packet there is nothing to hand to the bulletins.
    ASSERT_TRUE(packet.Build(push));
    bulletins->OnRecvPacket(packet);
    m_game.Step();
    EXPECT_EQ(text(), "The forge is open.");
    // A page stands for about 6 seconds: the first is there at 5.9 and replaced at 6.2. The second
    // is gone at 12.4, and the line is left empty.
    m_game.m_platform.Run(5.9f);
    EXPECT_EQ(text(), "The forge is open.");
    m_game.m_platform.Run(0.3f);
    EXPECT_EQ(text(), "The inn is full.");
    m_game.m_platform.Run(6.2f);
    EXPECT_EQ(text(), "");
}

TEST(ReplyTips, TellWhyAReplyIsNoSuccess) {
    constexpr ReplyTip TIPS[] = {{2, "NOT_ENOUGH"}, {3, 17}};
    constexpr ReplyTip ONE_FOR_ALL[] = {{ReplyTip::ANY, "WRONG"}};
    const auto tell = [](int code, std::span<const ReplyTip> tips) {
        const ReplyTip* const tip = ReplyTip::Find(code, tips);
        // The key goes before the number: {2, "NOT_ENOUGH"} gives its key, while {3, 17} has none
        // and gives "17".
        return !tip ? "nothing" : tip->m_key ? std::string(tip->m_key) : std::to_string(tip->m_textId);
    };
    // Code 1 is success and finds no tip. A code that isn't listed, such as 0 or 4, falls back to
    // a general text, unless an ANY entry takes it first.
    EXPECT_EQ(tell(0, TIPS), "101000129");
    EXPECT_EQ(tell(1, TIPS), "nothing");
    EXPECT_EQ(tell(2, TIPS), "NOT_ENOUGH");
    EXPECT_EQ(tell(3, TIPS), "17");
    EXPECT_EQ(tell(4, TIPS), "101000129");
    EXPECT_EQ(tell(0, ONE_FOR_ALL), "WRONG");
    EXPECT_EQ(tell(1, ONE_FOR_ALL), "nothing");
}

}  // namespace
}  // namespace VelmorGames
