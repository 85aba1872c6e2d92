/*
 * Checks the limits on a ten-year-old's play time and spending, and the registration that goes
 * with them. The fixture sets the holder's figures on the local server and answers each
 * authRealName call with m_answer, where "1" refuses and "0" accepts. Register and CloseNotice
 * lead through the popups, and m_platform.Run lets minutes pass until the time is used up. Tests
 * that change the holder or the login call Restart, so that the game logs in again under the new
 * conditions.
 */
#include "app/Visit.h"
#include "platform/app/Platform.h"
#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/SceneFlow.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;

constexpr const char* NUMBER = "110101201403070010";  // of somebody who is ten years old

// The rules for minors are in force, and the player is ten, has played for 80 minutes and spent 160.
class YoungPlayer : public Visit {
protected:
    YoungPlayer() {
        m_server->Do([](LocalServer::Game& game) { game.m_holder = LocalServer::Holder{0, 80, 160}; });
        // m_answer is read when the call comes and not when the handler is set, so a test can
        // change it between two taps.
        m_platform.Sdk.On("authRealName",
                          [this] { m_platform.Sdk.Answer("OnAuthRealNameCallback", m_answer); });
    }
    void Type(const char* field, const char* text) {
        m_platform.Tap(field);
        m_platform.Write(text);
    }
    void CloseNotice(const char* text) {
        WaitUntilShown("UIPopupConfirm/btnOK");
        EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr(text));
        m_platform.Tap("UIPopupConfirm/btnOK");
        m_platform.Run(0.5f);
    }
    void Register() {
        m_answer = "0";
        WaitUntilShown("UIPopupRealNameAuth/btnAuth");
        Type("UIPopupRealNameAuth/inputRealName", "Robin");
        Type("UIPopupRealNameAuth/inputIdCard", NUMBER);
        m_platform.Tap("UIPopupRealNameAuth/btnAuth");
        m_platform.Run(0.5f);
    }
    std::string m_answer = "1";
};

TEST_F(YoungPlayer, RegistersPlaysAndGoesToBed) {
    WaitUntilShown("UIPopupRealNameAuth/btnAuth");
    // Three taps meet three refusals in turn: no name, then no number, then a pair that is turned
    // down because m_answer is still "1".
    m_platform.Tap("UIPopupRealNameAuth/btnAuth");
    CloseNotice("real name");
    Type("UIPopupRealNameAuth/inputRealName", "Robin");
    m_platform.Tap("UIPopupRealNameAuth/btnAuth");
    CloseNotice("identity number");
    Type("UIPopupRealNameAuth/inputIdCard", NUMBER);
    m_platform.Tap("UIPopupRealNameAuth/btnAuth");
    CloseNotice("don't match");
    m_answer = "0";
    m_platform.Tap("UIPopupRealNameAuth/btnAuth");
    WaitUntilShown("Entry/btnStart");
    EXPECT_FALSE(m_platform.IsShown("UIPopupRealNameAuth"));
    m_platform.Tap("Entry/btnStart");
    EnterVillage();

    // 160 of the 200 a month are spent, so 40 just fits, and 41 would make 201.
    EXPECT_TRUE(PlayTimeRules::Current().DetectGameCharge("40"));
    EXPECT_FALSE(PlayTimeRules::Current().DetectGameCharge("41"));
    CloseNotice("200 a month");
    // What has just been bought counts at once.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_orders = {{1402, {}, game.Now()}}; });
    m_platform.Run(2);
    CloseRewards();
    EXPECT_FALSE(PlayTimeRules::Current().DetectGameCharge("40"));
    CloseNotice("200 a month");
    // 80 minutes from before and 9 more make 89, when nothing may be said yet. The notice is due
    // soon after that.
    m_platform.Run(9 * 60);
    EXPECT_FALSE(m_platform.IsShown("UIPopupConfirm"));
    WaitFor("the end of the time", [this] { return m_platform.IsShown("UIPopupConfirm/btnOK"); });
    // The notice has been up for less than a second when a tap hits its button. Such a tap mustn't
    // confirm it, and so mustn't quit the game; the later one in CloseNotice must.
    m_platform.Run(0.9f);
    m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find("UIPopupConfirm/btnOK")));
    m_platform.Run(0.5f);
    EXPECT_FALSE(platform::Platform::IsQuitting()) << "that tap was meant for the village";
    CloseNotice("used up");
    EXPECT_TRUE(platform::Platform::IsQuitting());
    // The identity number mustn't turn up in any of the three kinds of log lines.
    for (const LogKind kind : {LogKind::Plain, LogKind::Warning, LogKind::Error})
        EXPECT_THAT(m_platform.Log.Lines(kind), testing::Each(testing::Not(HasSubstr(NUMBER))));
}

TEST_F(YoungPlayer, GoesToBedAlsoWhenRegisteredAfterATrial) {
    // Starts at 50 minutes: 11 more bring the end of the trial at 61, another 28 make 89 without a
    // notice, and the last 2 make 91 and use up the time.
    m_server->Do([](LocalServer::Game& game) { game.m_holder = LocalServer::Holder{0, 50, 0}; });
    m_platform.Sdk.On("login", [this] {
        m_platform.Sdk.Answer("OnRealNameAuthCallback", "guest|Robin|true");
        m_platform.Sdk.Answer("didLoginCallback", R"({"status":0})");
    });
    Restart();
    EnterVillage();
    m_platform.Run(11 * 60);
    CloseNotice("trial");
    Register();
    m_platform.Run(28 * 60);
    EXPECT_FALSE(m_platform.IsShown("UIPopupConfirm"));
    m_platform.Run(2 * 60);
    CloseNotice("used up");
}

TEST_F(YoungPlayer, LeavesNoNameToAnotherAccount) {
    const auto logIn = [this](int account) {
        // Doubled braces come out of Format as single ones, so account 7 gives
        // {"status":0,"gss_uid":7}.
        const std::string answer = Format(R"({{"status":0,"gss_uid":{0}}})", account);
        // The answer is captured by copy, since the handler runs after logIn has returned.
        m_platform.Sdk.On("login", [=, this] { m_platform.Sdk.Answer("didLoginCallback", answer); });
    };
    const auto sent = [this] {
        return m_server->CountRequests(Protocol::C2SRealNameEventBindReq::MESSAGE_ID);
    };
    logIn(7);
    Restart();
    Register();
    m_platform.Tap("Entry/btnStart");
    EnterVillage();
    EXPECT_EQ(1, sent());
    logIn(8);
    SceneFlow::Current().OpenEntry();
    WaitUntilShown("pnlCreateRole/btnOK");
    m_server->Do([](LocalServer::Game& game) { game.m_holder = LocalServer::Holder{}; });
    Type("pnlCreateRole/inputAccount", "Ben");
    m_platform.Tap("pnlCreateRole/btnOK");
    WaitUntilShown("UIPopupRealNameAuth/btnAuth");
    // Still one: what was entered for account 7 mustn't be sent for account 8, which has to
    // register by itself.
    EXPECT_EQ(1, sent());
}

}  // namespace
}  // namespace VelmorGames
