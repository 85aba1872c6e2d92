/*
 * Follows popups from the question to the answer, and the queue that announces gains one after
 * another. A popup is asked for through AskPopup or the view manager, stands as a frame under the
 * popup canvas once its template is loaded, and is answered by calling its view or frame directly
 * or by sending input. Settle stands between these steps because loading, closing and many answers
 * take some frames. The queue shows its entries through the same popups and through screens, and
 * goes on when the shown one is done.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "config/Kinds.h"
#include "platform/input/Input.h"
#include "platform/ui/Label.h"
#include "platform/ui/PopupLayer.h"
#include "session/model/PackItem.h"
#include "ui/ScreenFixture.h"
#include "ui/core/OneShotEffect.h"
#include "ui/popups/LevelUp.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/popups/UIPopupReward.h"
#include "ui/widgets/ItemView.h"

namespace VelmorGames {
namespace {

// Writes down the popup switches while a test runs and checks at its end that no popup has left
// touches blocked.
class PopupTest : public ScreenFixture, public testing::Test {
protected:
    PopupTest() {
        m_listening = GameKernel::EventAggregator().Receive<PopupSwitchEvent>().Subscribe(
            [this](const PopupSwitchEvent& event) {
                m_switches += event.Enter ? "+" : "-";
                // "UIPopupConfirmViewModel" without its first 7 letters, cut to 3, gives "Con". On
                // leaving, the event has no model when no popup remains, hence "none".
                m_switches += event.Model ? event.Model->ClassName().substr(7, 3) : "none";
                m_switches += " ";
            });
    }
    void TearDown() override {
        // A closed popup goes on blocking touches for a moment, so the check must wait until that
        // has run out.
        Settle();
        EXPECT_FALSE(m_views->IsBlock());
        // The handler writes into this object, so it is ended while the object is still whole.
        m_listening.End();
    }

    // The frames that stand there, oldest first.
    std::vector<UIMessageBoxView*> Frames() { return PopupLayer::Canvas()->InChildren<UIMessageBoxView>(); }
    template <class View>
    View& Content(size_t index = 0) {
        // at() throws when there is no such frame, which fails the test instead of reading past
        // the end. The frame must hold a View, as the result isn't checked for null.
        return *Frames().at(index)->Object()->FirstInChildren<View>(true);
    }

    std::string m_switches;
    Subscription m_listening;
};

TEST_F(PopupTest, EachAnswerReachesTheOneWhoAsked) {
    std::vector<std::string> answers;
    const auto ask = [&](const char* text, const char* name) {
        AskPopup<UIPopupConfirmViewModel>(
            [&](auto& popup) { popup.Content = text; },
            [&answers, name](DialogResult result) { answers.push_back(name + std::to_string(int(result))); });
    };
    EXPECT_FALSE(m_views->HasPopup());
    ask("Sell the lion?", "sell ");
    ask("Leave the battle?", "leave ");
    Settle();
    ASSERT_EQ(Frames().size(), 2u);
    // The older one lies below; it is answered first all the same.
    UIPopupConfirmView& older = Content<UIPopupConfirmView>(0);
    older.OnClickConfirm();
    // The second click finds the question answered already and must not add another "sell 2".
    older.OnClickConfirm();
    Settle();
    EXPECT_THAT(answers, testing::ElementsAre("sell 2"));
    // The older frame is gone, so index 0 is now the battle question. Closing the frame gives 1,
    // where the confirm button gave 2.
    Frames().at(0)->DoClose();
    Settle();
    EXPECT_THAT(answers, testing::ElementsAre("sell 2", "leave 1"));
    EXPECT_FALSE(m_views->HasPopup());
    EXPECT_EQ(m_switches, "+Con +Con -Con -none ");
}

TEST_F(PopupTest, NothingReachesAPopupThatHasClosed) {
    const Signal<> news;
    int heard = 0;
    AskPopup<UIPopupConfirmViewModel>(
        [&](auto& popup) { news.Subscribe([&heard] { ++heard; }).EndWith(popup.Bindings()); },
        [&](DialogResult) { Post(Owner::Program(), [&news] { news.Raise(); }); })
        .ForGood();
    Settle();
    news.Raise();
    Content<UIPopupConfirmView>().OnClickConfirm();
    Settle();
    EXPECT_EQ(1, heard);
}

TEST_F(PopupTest, ADoubleClickReachesNothingBelow) {
    m_views->ShowConfirm("Title", "Content", false);
    Settle();
    Content<UIPopupConfirmView>().OnClickConfirm();
    // After 0.2 seconds the popup is gone but the block still holds, so a second click falls on
    // nothing. After 0.4 seconds it is lifted.
    m_game.m_platform.Run(0.2f);
    EXPECT_FALSE(m_views->HasPopup());
    EXPECT_TRUE(m_views->IsBlock());
    m_game.m_platform.Run(0.2f);
    EXPECT_FALSE(m_views->IsBlock());
}

TEST_F(PopupTest, WhoeverLeavesHearsNoAnswer) {
    bool hasAnswer = false;
    Subscription asked = AskConfirm("TEXT", [&] { hasAnswer = true; });
    Settle();
    // Ending the subscription doesn't close the popup: it can still be clicked, but nobody hears
    // the answer.
    asked.End();
    Content<UIPopupConfirmView>().OnClickConfirm();
    Settle();
    EXPECT_FALSE(hasAnswer);
}

TEST_F(PopupTest, TheNewestLiesOnTopWhicheverTemplateComesFirst) {
    // The confirm template is held back, so the help popup, asked for second, is loaded first. The
    // order of the frames must still follow the order of asking.
    m_game.m_platform.Content.Hold("UI/Popups/UIPopupConfirm");
    m_views->ShowConfirm("Title", "Content", false);
    m_views->ShowPopupHelp(1, 2);
    Settle();
    m_game.m_platform.Content.Let("UI/Popups/UIPopupConfirm");
    Settle();
    ASSERT_EQ(Frames().size(), 2u);
    EXPECT_EQ(Frames().at(0)->Model()->PopupName, "UIPopupConfirm");
    // Frames() returns a list of its own, so closing a frame doesn't disturb the loop.
    for (UIMessageBoxView* const frame : Frames())
        frame->DoClose();
}

TEST_F(PopupTest, AScreenThatHidesThePopupsGivesThemBackAlsoWhenItNeverOpens) {
    // Hidden frames are not found by Frames(), so the count tells what the player sees.
    const auto seen = [this] { return Frames().size(); };
    m_views->ShowConfirm("Title", "Content", false);
    Settle();
    m_game.m_platform.Content.Fail("UI/UIMap");
    OpenScreen<UIMapViewModel>([this](UIMapViewModel& map) { m_views->HidePopup(map); });
    // Hidden from the moment the map is asked for. When its template turns out to be missing, the
    // popups must come back without any closing of the map.
    EXPECT_EQ(seen(), 0u);
    Settle();
    EXPECT_EQ(seen(), 1u);

    OpenScreen<UIShopViewModel>([this](UIShopViewModel& shop) { m_views->HidePopup(shop); });
    Settle();
    m_views->ShowPopupHelp(1, 2);
    Settle();
    // The help popup alone is counted. HidePopup hides what stood there before and not what is
    // asked for later; the confirm popup returns when the shop goes.
    EXPECT_EQ(seen(), 1u) << "what the screen itself asks";
    m_views->RevokeCurrentScreen();
    Settle();
    EXPECT_EQ(seen(), 2u);
}

TEST_F(PopupTest, ATemplateThatIsMissingCountsAsClosed) {
    m_game.m_platform.Content.Fail("UI/Popups/UIPopupConfirm");
    DialogResult result = DialogResult::None;
    m_views->ShowConfirm("Title", "Content", false).Subscribe([&](DialogResult given) { result = given; });
    // Touches are blocked while the template is being loaded, and the block has to end on failure
    // too.
    EXPECT_TRUE(m_views->IsBlock());
    Settle();
    EXPECT_EQ(result, DialogResult::Close);
    EXPECT_FALSE(m_views->HasPopup());
    // There is a leaving without an entering before it, since no popup ever came up.
    EXPECT_EQ(m_switches, "-none ");
}

TEST_F(PopupTest, TheDetailsOfAnItemDoNotOpenThemselves) {
    m_views->ShowPopupItem(601001, 3);
    Settle();
    ASSERT_EQ(Frames().size(), 1u);
    // The item shown inside its own details is clicked. Elsewhere that could open the details,
    // here it would stack the same popup on itself.
    Content<ItemView>().OnPointerClick({});
    Settle();
    EXPECT_EQ(Frames().size(), 1u);
}

TEST_F(PopupTest, AQuestionTakesTheTextThatGoesFirst) {
    struct Case {
        const char* m_what;
        std::function<void(UIPopupConfirmViewModel&)> m_fill;
        const char* m_title;
        const char* m_content;
        bool m_hasCancel;
    };
    // StrContentText wins over Content when both are set. Title and content stay empty when nobody
    // fills them, and the cancel button is there unless HideCancelButton is set.
    const Case cases[] = {
        {"nothing", [](auto&) {}, "", "", true},
        {"ready texts",
         [](auto& p) {
             p.Title = "Sell";
             p.Content = "Really?";
             p.HideCancelButton = true;
         },
         "Sell", "Really?", false},
        {"the last word",
         [](auto& p) {
             p.Content = "Really?";
             p.StrContentText = "No way back.";
         },
         "", "No way back.", true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        AskPopup<UIPopupConfirmViewModel>(c.m_fill);
        Settle();
        EXPECT_EQ(m_game.m_platform.TextOf("UIPopupConfirm/txtTitle"), c.m_title);
        EXPECT_EQ(m_game.m_platform.TextOf("UIPopupConfirm/txtConent"), c.m_content);
        EXPECT_EQ(m_game.m_platform.IsShown("UIPopupConfirm/btnCancel"), c.m_hasCancel);
        // Closed in each round, because the next case looks up its texts by the same paths and
        // must not find the old popup.
        Content<UIPopupConfirmView>().Close();
        Settle();
    }
}

// --- The queue of gains

TEST_F(PopupTest, GainsAreAnnouncedOneAfterAnother) {
    bool isFinished = false;
    m_queue->FinishAction.Subscribe([&] { isFinished = true; });
    m_queue->PushPlayerLevelUp(5, 6);
    m_queue->PushRewardList({std::make_shared<PackItem>(601001, 3, -1)}, false);
    m_queue->PushPlayerLevelUp(6, 7);
    // Three pushes leave two entries: the levels 6 to 7 have taken the place of 5 to 6.
    EXPECT_EQ(m_queue->GetActionListCount(), 2);
    m_queue->PopAction();
    // The second call comes while the first gain is on its way and must not bring up the reward
    // beside it.
    m_queue->PopAction();
    Settle();
    const auto levels =
        std::dynamic_pointer_cast<UIPlayerLevelUpViewModel>(Get<UIPlayerLevelUpController>().GetViewModel());
    ASSERT_TRUE(levels);
    // Both levels in one number: 6 * 10 + 7 = 67.
    EXPECT_EQ(levels->oldLevel * 10 + levels->newLevel, 67);
    EXPECT_FALSE(m_views->HasPopup());

    // Closing the level screen is enough to bring the next gain; PopAction isn't called again. The
    // finish is told as soon as the last popup has its answer.
    levels->RevokeCmd.Execute(levels.get());
    Settle();
    Settle();
    ASSERT_EQ(Frames().size(), 1u);
    Content<UIPopupRewardView>().SetResult(DialogResult::OK);
    EXPECT_TRUE(isFinished);
}

TEST_F(PopupTest, ATapBesideTheGainsClosesThemAndLetsCoinsFly) {
    DialogResult result = DialogResult::None;
    Template::ItemTemplate gold;
    gold.Id = GameDefines::GOOD_ITEM_ID;
    m_views->ShowPopupBonus({std::make_shared<PackItem>(gold, 3)}, false).Subscribe([&](DialogResult given) {
        result = given;
    });
    // Each tap waits half a second first. The first still comes too early for the new popup and is
    // ignored, so a hasty tap can't close gains unseen; the second closes them with OK.
    const auto tap = [this] {
        Settle();
        Input::SendButton(0, true, {540, 200});
        m_game.Step();
        Input::SendButton(0, false, {540, 200});
        m_game.Step();
        m_game.Step();
    };
    tap();
    EXPECT_EQ(result, DialogResult::None) << "they have only just been shown";
    tap();
    EXPECT_EQ(result, DialogResult::OK);
    EXPECT_TRUE(UIMainCanvas::MainCanvas()->Object()->FirstInChildren<IOneShotEffect>());
}

TEST_F(PopupTest, EscapeIsTheOneAnswerOfANotice) {
    // A notice has nothing to cancel, so the back key counts as OK. A question with a choice gets
    // Cancel.
    for (const bool isNotice : {true, false}) {
        DialogResult result = DialogResult::None;
        m_views->ShowConfirm("", "All is well", isNotice).Subscribe([&](DialogResult given) {
            result = given;
        });
        Settle();
        m_game.m_platform.Key(Key::Back);
        Settle();
        EXPECT_EQ(result, isNotice ? DialogResult::OK : DialogResult::Cancel);
    }
}

TEST_F(PopupTest, AGainThatCannotBeShownDoesNotHoldUpTheOthers) {
    m_game.m_platform.Content.Fail("UI/Popups/UIPopupReward");
    bool isFinished = false;
    m_queue->FinishAction.Subscribe([&] { isFinished = true; });
    m_queue->PushRewardList({std::make_shared<PackItem>(601001, 3, -1)}, false);
    m_queue->PushNewCard(nullptr);        // nobody has built its screen here
    m_queue->PushTimeLimitPackage(1000);  // nor this popup
    // One call has to run through three gains that can't be shown and still report the finish. If
    // one of them waited for an answer, the queue would stand still.
    m_queue->PopAction();
    Settle();
    EXPECT_TRUE(isFinished);
}

TEST_F(PopupTest, TheQueueKeepsOneOfAKindAndItsOrder) {
    struct Case {
        const char* m_what;
        std::function<void(UIActionManager&)> m_push;
        int m_count;
    };
    // Each case gives the count after its pushes. Player and VIP levels are separate kinds: three
    // pushes leave 1 + 1 = 2. A push from 2 to 2 removes the queued 1 to 2 and adds nothing, which
    // leaves 0. Two pushes of heroes around a package leave one list and the package, again 2.
    const Case cases[] = {
        {"newer levels take the place of older ones",
         [](auto& q) {
             q.PushVipLevelUp(1, 2);
             q.PushVipLevelUp(2, 3);
             q.PushPlayerLevelUp(1, 2);
         },
         2},
        {"levels that didn't rise take the queued ones away",
         [](auto& q) {
             q.PushPlayerLevelUp(1, 2);
             q.PushPlayerLevelUp(2, 2);
         },
         0},
        {"new heroes join the last list, wherever it stands",
         [](auto& q) {
             q.PushNewCard(nullptr);
             q.PushTimeLimitPackage(1);
             q.PushNewCard(nullptr);
         },
         2},
        {"team levels wait for their own call",
         [](auto& q) {
             q.PushTeamLevelUpDlg(1, 2);
             q.PopAction();
         },
         1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // One queue serves the cases in turn, so it must be empty before each count.
        m_queue->Reset();
        c.m_push(*m_queue);
        EXPECT_EQ(m_queue->GetActionListCount(), c.m_count);
    }
}

TEST_F(PopupTest, ABattleDropsWhatWasToBeAnnounced) {
    m_queue->PushRewardList({std::make_shared<PackItem>(601001, 3, -1)}, false);
    m_queue->PopAction();
    Settle();
    m_queue->PushPlayerLevelUp(1, 2);
    // The reward is on the screen and the levels still wait. Both are forgotten by the queue, but
    // the popup stays open, so its answer comes for an action that is no longer active. That is
    // logged once and starts nothing.
    m_queue->TryReset();
    EXPECT_EQ(m_queue->GetActionListCount(), 0);
    Content<UIPopupRewardView>().SetResult(DialogResult::OK);
    Settle();
    EXPECT_EQ(Complaints("The done action is not the active action!"), 1);
}

}  // namespace
}  // namespace VelmorGames
