/*
 * Plays through linking, switching and leaving an account, and through one payment, by tapping the
 * real popups. The tests share one pattern: a tap or a direct call makes the client ask the SDK,
 * CountOf tells how often it did, and Answer sends the callback that the popup waits for. What the
 * player then sees and what the session's model holds are checked side by side.
 */
#include "app/Visit.h"
#include "app/lobby/account/AccountPopups.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/ui/Button.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

class Accounts : public Visit {
protected:
    std::string StatusOf(const char* account) {
        return m_platform.TextOf(std::string("UIPopupAccountLink/") + account + "/textBind");
    }
    // The short run after the callback gives the client time to act on it before a test looks at
    // the screen.
    void Answer(const char* name, const char* text) {
        m_platform.Sdk.Answer(name, text);
        m_platform.Run(0.1f);
    }
};

TEST_F(Accounts, AreLinkedAndUnlinked) {
    EnterVillage();
    AskPopup<UIAccountLinkViewModel>();
    WaitUntilShown("UIPopupAccountLink/facebook/btnBind");
    const auto rewards = [this] { return m_server->CountRequests(Protocol::C2SBindFacebookReq::MESSAGE_ID); };
    EXPECT_EQ("Not linked", StatusOf("facebook"));

    m_platform.Tap("UIPopupAccountLink/facebook/btnBind");
    EXPECT_EQ(1, m_platform.Sdk.CountOf("bindThirdAccount"));
    Answer("OnAccountBindCallback", "0");  // the player thought better of it
    EXPECT_EQ("Not linked", StatusOf("facebook"));

    m_platform.Tap("UIPopupAccountLink/facebook/btnBind");
    Answer("OnAccountBindCallback", " Marlow of Wickhold ");
    // The blanks at both ends are dropped, and a long name is cut to its first eight characters
    // and three dots. The model below keeps all of "Marlow of Wickhold".
    EXPECT_EQ("Marlow o...", StatusOf("facebook"));
    EXPECT_EQ("Marlow of Wickhold", Me::Instance()->PlayerInfo->FacebookName);
    WaitFor("the reward's request", [&] { return rewards() == 1; });

    m_platform.Tap("UIPopupAccountLink/google/btnBind");
    // An answer of "1" brings no name, so the row says "Linked" instead.
    Answer("OnAccountBindCallback", "1");
    EXPECT_EQ("Linked", StatusOf("google"));
    m_platform.Run(0.2f);
    EXPECT_EQ(1, rewards()) << "only for the first one";

    m_platform.Tap("UIPopupAccountLink/facebook/btnUnbind");
    Answer("OnAccountUnbindCallback", "1");
    EXPECT_EQ("Not linked", StatusOf("facebook"));
    EXPECT_EQ("", Me::Instance()->PlayerInfo->FacebookName);

    // One button for both.
    m_platform.Press("UIPopupAccountLink/google", "OnThirdPartClicked", "google");
    // One from the tap on Facebook's button and one from this press, for google was still linked.
    EXPECT_EQ(2, m_platform.Sdk.CountOf("unbindThirdAccount"));
    m_platform.Press("UIPopupAccountLink/google", "OnThirdPartClicked", "facebook");
    // Facebook was asked for twice by taps and google once, and this press makes four. The name
    // passed along decides between binding and unbinding, not the object that is pressed.
    EXPECT_EQ(4, m_platform.Sdk.CountOf("bindThirdAccount"));

    m_platform.Key(Key::Back);
    WaitFor("the way back", [&] { return !m_platform.IsShown("UIPopupAccountLink"); });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Accounts, AreAskedForOnceMoreWhileTheAnswerIsAwaited) {
    EnterVillage();
    AskPopup<UIAccountSwitchViewModel>();
    WaitUntilShown("UIPopupAccountSwitch/btnGoogle");
    // Runs the check by hand and returns how many requests it added, so earlier taps don't matter.
    const auto again = [this] {
        const int before = m_platform.Sdk.CountOf("switchThirdAccount");
        m_platform.Press("UIPopupAccountSwitch/btnGoogle", "CheckSwitchAccount");
        return m_platform.Sdk.CountOf("switchThirdAccount") - before;
    };
    Me::Instance()->PlayerInfo->FacebookName = "Marlow";
    EXPECT_EQ(0, again()) << "nobody has been asked for";
    m_platform.Tap("UIPopupAccountSwitch/btnGoogle");
    // The tap has asked and no answer has come, so the check asks once more. The answer "0" below
    // ends that wait, and the check is silent again.
    EXPECT_EQ(1, again());
    Answer("OnAccountSwitchCallback", "0");
    EXPECT_EQ(0, again());
    m_platform.Tap("UIPopupAccountSwitch/btnGoogle");
    Me::Instance()->PlayerInfo->FacebookName.clear();
    EXPECT_EQ(0, again()) << "this account would be lost";
}

TEST_F(Accounts, AreChargedOneOrderAtATime) {
    EnterVillage();
    NetManager::Instance()->ShowNetWaiting(true, true);
    InterfaceSDK::paymentWithParameters("second", 2, "", "1", "Second", false);
    // Both callbacks name another order than the one being paid for, so the wait for "second" has
    // to outlast them.
    Answer("didPaymentSuccess", "first");  // long ago
    Answer("didPaymentFail", "first");
    EXPECT_TRUE(UIViewManager::Instance()->IsBlock());
    EXPECT_FALSE(WaitingOverlay::Current().OpenPurchaseOverTimer);
    Answer("didPaymentFail", "second");
    WaitFor("free input", [] { return !UIViewManager::Instance()->IsBlock(); });
}

TEST_F(Accounts, AreLeftAfterAMomentAlone) {
    EnterVillage();
    DialogResult answer = DialogResult::None;
    AskPopup<UIAccountNewViewModel>([](UIAccountNewViewModel& warning) { warning.CountTime = 5; },
                                    [&](DialogResult result) { answer = result; });
    WaitUntilShown("UIPopupAccountNew/btnConfirm");
    const platform::Button& confirm =
        *m_platform.Find("UIPopupAccountNew/btnConfirm")->Get<platform::Button>();
    // With a CountTime of 5 the button stays locked until the five seconds run below are over.
    EXPECT_FALSE(confirm.Interactable());
    m_platform.Run(5);
    EXPECT_TRUE(confirm.Interactable());
    EXPECT_EQ("Confirm", confirm.Text());
    m_platform.Tap("UIPopupAccountNew/btnConfirm");
    m_platform.Run(0.5f);
    EXPECT_EQ(DialogResult::OK, answer);
}

}  // namespace
}  // namespace VelmorGames
