/*
 * Plays the way from the login to the village or the first battle, with a scripted SDK and
 * scripted web documents but a local server that really answers. A test first scripts what the SDK
 * and the publisher will say, then taps and waits for what the player sees. Scripts have to stand
 * before the step that makes the game ask, and a later script for the same call or address takes
 * the place of the earlier one. The outcome is read from the screen, from the saved realm ids and
 * server records, and from what the SDK and the server have counted.
 */
#include "app/Visit.h"

#include "app/start/PlayerPrefsX.h"
#include "app/start/UIServerListView.h"
#include "framework/services/LanguageManager.h"
#include "platform/content/Catalogue.h"
#include "platform/ui/TextInput.h"
#include "protocol/account.h"
#include "protocol/battle.h"
#include "session/interfaces/SceneFlow.h"
#include "session/interfaces/Tutorial.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// Scripted accounts and documents, the real server.
class Entry : public Visit {
protected:
    // Doubled braces come out of Format as single ones, so only {0} is filled in: Account(7) says
    // "gss_uid":7.
    static std::string Account(int id) {
        return Format(R"({{"status":0,"gss_uid":{0},"signature":"s","data":[]}})", id);
    }
    // Nothing is logged in yet here. The answer goes out once the game calls "login", within that
    // very call.
    void LogInAs(int id) {
        m_platform.Sdk.On("login", [this, id] { m_platform.Sdk.Answer("didLoginCallback", Account(id)); });
    }
    // What the publisher says of two servers; the first one is where players arrive.
    void Publish(int status, const std::string& more = "") {
        // The third argument lands right before "servers", so it must be empty or whole JSON
        // members with a comma at the end. The status belongs to Home alone, while Away stays at
        // 1. Both have the port of the same local server, so tests tell them apart by id and name,
        // not by where they connect.
        m_platform.Http.On(
            HOME,
            Format(
                R"({{"data":{{{2}"servers":[{{"id":2,"realmId":2,"realmAlias":"Home","ip":"127.0.0.1","port":{0},"status":{1}}},)"
                R"({{"id":1,"realmId":1,"realmAlias":"Away","ip":"127.0.0.1","port":{0},"status":1,"timeZone":9}}]}}}})",
                m_server->LoginPort(), status, more));
    }
    // The text is read before the tap, which closes the popup. The half second afterwards keeps a
    // second call in a row from finding the notice that was just confirmed.
    void WaitForNotice(const char* text) {
        WaitUntilShown("UIPopupConfirm/btnOK");
        EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr(text));
        m_platform.Tap("UIPopupConfirm/btnOK");
        m_platform.Run(0.5f);
    }
    // An account that nobody has played with begins with its first battle.
    void GiveName(const char* name, bool isNewAccount) {
        WaitUntilShown("pnlCreateRole/btnOK");
        // The first tap comes before anything is written and must bring only a tip. The name is
        // sent with the second one.
        m_platform.Tap("pnlCreateRole/btnOK");
        m_platform.Run(0.2f);
        EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("name"));
        m_platform.Write(name);
        m_platform.Tap("pnlCreateRole/btnOK");
        WaitUntilShown("Entry/btnEnter");
        // The place is taken before the first tap, since the button may be gone by the second,
        // which then hits whatever lies there.
        const Vec2 enter = test::TestPlatform::CentreOf(m_platform.Find("Entry/btnEnter"));
        m_platform.Tap(enter);
        m_platform.Tap(enter);
        isNewAccount ? WaitUntilShown("UIGame/btnPause") : EnterVillage();
        EXPECT_EQ(name, Me::Instance()->RoleName);
    }
};

// Account 7 gets the player that the local server has prepared, so once named it goes to the
// village. Account 8 is unknown there and begins with a battle. When 7 comes back, nothing asks
// for a name again.
TEST_F(Entry, ANewPlayerChoosesANameAndComesBackFromAnotherAccount) {
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_name = ""; });
    LogInAs(7);
    GiveName("Ada", false);
    EXPECT_EQ("Ada", PlayerPrefsX::GetServerRecords().at(0).RoleName);
    // GiveName presses OK twice, but the press without a name must not be reported as a new role.
    EXPECT_EQ(1, m_platform.Sdk.CountOf("createRolePush"));

    // Back at the entry, another account: the SDK's own view is where the player chooses.
    SceneFlow::Current().OpenEntry();
    WaitUntilShown("Entry/btnSwitch");
    m_platform.Sdk.On("pullUpSwitchLoginView",
                      [this] { m_platform.Sdk.Answer("didLoginCallback", Account(8)); });
    m_platform.Tap("pnlEnter/btnSwitch");
    WaitUntilShown("UIPopupAccountSwitch/btnSwitch");
    m_platform.Tap("UIPopupAccountSwitch/btnSwitch");
    GiveName("Ben", true);

    LogInAs(7);
    SceneFlow::Current().OpenEntry();
    WaitUntilShown("Entry/btnEnter");
    m_platform.Tap("Entry/btnEnter");
    EnterVillage();
    EXPECT_EQ("Ada", Me::Instance()->RoleName);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Entry, AServerThatTakesNobodyIsNamedAndAnotherOneOffered) {
    constexpr struct {
        int m_status;
        const char* m_reason;
    } CASES[] = {{-1, "repairs"}, {4, "full"}};
    PlayerPrefsX::SetDefaultRealmId(2);  // where the player was before
    for (const auto& c : CASES) {
        SCOPED_TRACE(c.m_reason);
        Publish(c.m_status);
        if (m_platform.IsShown("Entry/btnStart")) m_platform.Tap("Entry/btnStart");  // looks again
        WaitForNotice(c.m_reason);
        WaitUntilShown("UIPopupServerList/btnOK");
        m_platform.Tap("UIPopupServerList/btnOK");  // the same one again
        WaitForNotice(c.m_reason);
        // After -1 the list is closed, so that the next round finds the start button and reads the
        // new status. After 4 it stays open, because Away is picked from it below.
        if (c.m_status < 0) m_platform.Tap("UIPopupServerList/btnCancel");
        m_platform.Run(0.5f);
    }
    m_platform.Tap("UIPopupServerList/serverRoot/1");
    m_platform.Tap("UIPopupServerList/btnOK");
    m_platform.Run(0.5f);
    EXPECT_EQ("Away", m_platform.TextOf("Entry/textServer"));
    m_platform.Tap("Entry/btnStart");
    EnterVillage();
    EXPECT_EQ(1, PlayerPrefsX::GetDefaultRealmId());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Entry, WhoeverChoosesAnotherServerInTheGameArrivesThere) {
    Publish(1);
    // Here the SDK itself names the server of the last login, which is 2.
    m_platform.Sdk.On("login", [this] {
        m_platform.Sdk.Answer(
            "didLoginCallback",
            R"({"status":0,"data":[{"serverid":2,"last_logintime":"2021-03-01 09:00:00"}]})");
    });
    EnterVillage();
    EXPECT_EQ(2, PlayerPrefsX::GetDefaultRealmId());
    AskPopup<UIServerListViewModel>();
    WaitUntilShown("UIPopupServerList/btnOK");
    m_platform.Tap("UIPopupServerList/serverRoot/1");
    m_platform.Tap("UIPopupServerList/btnOK");
    // Choosing another server ends the running session, and the player is told so before he is
    // back at the entry.
    WaitFor("the session's end", [&] { return m_platform.IsShown("UIPopupConfirm/btnOK"); });
    m_platform.Run(0.5f);
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitUntilShown("Entry/btnEnter");
    EXPECT_EQ("Away", m_platform.TextOf("Entry/textServer"));
    EXPECT_EQ(1, GameSettings::Instance()->GameID);
    // The choice made in the game only has to last until the entry has taken it up. It is 0 again
    // by then, while the server itself stays in GameID.
    EXPECT_EQ(0, PlayerPrefsX::GetChosenRealmId());

    // So does whoever has just lost the connection.
    m_platform.Tap("Entry/btnEnter");
    EnterVillage();
    AskPopup<UIServerListViewModel>();
    WaitUntilShown("UIPopupServerList/btnOK");
    m_platform.Tap("UIPopupServerList/serverRoot/2");
    m_server->DropConnections();
    // The client must have noticed the loss before OK is tapped, or this would only repeat the
    // case above. No notice has to be confirmed this time.
    WaitFor("the loss", [] { return !NetManager::IsConnected(); });
    m_platform.Tap("UIPopupServerList/btnOK");
    WaitUntilShown("Entry/btnEnter");
    EXPECT_EQ("Home", m_platform.TextOf("Entry/textServer"));
}

TEST_F(Entry, WhoeverHasAHeroOnAFullServerGetsIn) {
    Publish(5);
    // This record of a role on server 2 has to be there before the entry looks at the server's
    // status.
    PlayerPrefsX::AddOrUpdate({.ReamlId = 2, .RoleName = "Ada"});
    PlayerPrefsX::SetDefaultRealmId(2);
    EnterVillage();
    EXPECT_EQ(2, GameSettings::Instance()->GameID);
    // Back from another one as well.
    GameSettings::Instance()->GameID = 1;
    // With GameID at 1, server 2 counts as another one, so picking it is a real change.
    AskPopup<UIServerListViewModel>();
    WaitUntilShown("UIPopupServerList/btnOK");
    m_platform.Tap("UIPopupServerList/serverRoot/2");
    m_platform.Tap("UIPopupServerList/btnOK");
    WaitFor("the choice", [&] { return !m_platform.IsShown("UIPopupServerList"); });
    // The session hasn't ended yet, so the choice is still waiting for the entry.
    EXPECT_EQ(2, PlayerPrefsX::GetChosenRealmId());
}

TEST_F(Entry, AnotherAccountIsChosenInTheGame) {
    LogInAs(7);
    EnterVillage();
    // A copy, because Me::Instance() speaks of the other account later on.
    const std::string first = Me::Instance()->ID;
    OpenPopup("UIPopupAccountSwitch");
    WaitUntilShown("UIPopupAccountSwitch/btnSwitch");
    // The login script changes first, so that a login asked for after the switch also gets account
    // 8 and not 7 again.
    m_platform.Sdk.On("switchThirdAccount", [this] {
        LogInAs(8);
        m_platform.Sdk.Answer("didLoginCallback", Account(8));
    });
    m_platform.Tap("UIPopupAccountSwitch/btnFacebook");
    WaitUntilShown("pnlCreateRole/btnOK");
    // This has to be looked at before GiveName, which leaves a record for Ben.
    EXPECT_THAT(PlayerPrefsX::GetServerRecords(), IsEmpty()) << "the first one's";
    GiveName("Ben", true);
    EXPECT_NE(first, Me::Instance()->ID);
}

TEST_F(Entry, EveryFailureEndsWhereThePlayerCanTryAgain) {
    // Nobody knows a server.
    m_platform.Http.Fail(HOME);
    WaitForNotice("reached");
    // The game is down.
    Publish(1, R"("status":-1,"message":"Back at noon.",)");
    // The server's own status is 1 here. It is the -1 beside the list that stops the player, and
    // the publisher's message is what he reads.
    m_platform.Tap("Entry/btnStart");
    WaitForNotice("noon");
    // The game server says nothing.
    Publish(1);
    // The connection is accepted but stays silent, so the game has to give up waiting by itself.
    m_server->Hold();
    m_platform.Tap("Entry/btnStart");
    WaitUntilShown("Entry/btnStart");
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("answer"));
    m_server->Release();
}

TEST_F(Entry, AServerThatHasMovedIsFoundAgain) {
    // One server only, whose id stays 1 while its address changes, as after a move.
    const auto publish = [this](const char* address, int port) {
        m_platform.Http.On(
            HOME, Format(R"({{"data":{{"servers":[{{"id":1,"ip":"{0}","port":{1}}}]}}}})", address, port));
    };
    publish("", 1);
    WaitForNotice("signed in");
    publish("127.0.0.1", 1);  // where nobody listens
    m_platform.Tap("pnlSwitchAccount/btnAgain");
    WaitUntilShown("Entry/btnStart");
    // The start button has to read the list anew. With the address from before, it would go on
    // knocking at port 1.
    publish("127.0.0.1", m_server->LoginPort());
    m_platform.Tap("Entry/btnStart");
    EnterVillage();
}

TEST_F(Entry, ARefusedAccountIsAskedForAgain) {
    // The answer is well formed and its status is 0, so it is the id -1 that gets refused.
    LogInAs(-1);
    WaitUntilShown("Entry/btnStart");
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("account"));
    // Tapping start must ask the SDK again. If the refused account were kept, this new script
    // would never be used.
    LogInAs(7);
    m_platform.Tap("Entry/btnStart");
    EnterVillage();
}

// The session is lost twice, once while the name is asked for and once when only entering is left.
// After the second loss the server knows the name, so the start leads to the village without the
// panel.
TEST_F(Entry, ASessionThatEndsBeforeThePlayerEntersIsBegunAgain) {
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_name = ""; });
    WaitUntilShown("pnlCreateRole/btnOK");
    m_server->DropConnections();
    WaitUntilShown("Entry/btnStart");
    EXPECT_FALSE(m_platform.IsShown("pnlCreateRole"));
    m_platform.Tap("Entry/btnStart");
    WaitUntilShown("pnlCreateRole/btnOK");
    m_platform.Tap("pnlCreateRole/inputAccount");
    m_platform.Write("Ada");
    m_platform.Tap("pnlCreateRole/btnOK");
    WaitUntilShown("Entry/btnEnter");
    m_server->DropConnections();
    WaitUntilShown("Entry/btnStart");
    m_platform.Tap("Entry/btnStart");
    EnterVillage();
}

TEST_F(Entry, NewContentIsFetchedOnceThePlayerAgrees) {
    const std::string news = "The lamp burns again.", more = "And so does the stove.";
    const auto entry = [](const char* file, const std::string& text) {
        // Size and hash come from the same text that is served later, so the download fits its
        // entry. The sizes also show up in the question: 21 bytes for the news, 24 for the table
        // of texts.
        return Format(R"({{"key":"{0}","file":"{0}","size":{1},"sha256":"{2}"}})", file, text.size(),
                      platform::Sha256Hex(text));
    };
    // Each call replaces the whole catalogue. Whatever is left out counts as withdrawn.
    const auto offer = [this](const std::string& entries) {
        m_platform.Http.On("http://cdn/catalogue.json", Format(R"({{"assets":[{0}]}})", entries));
    };
    const auto answer = [this](const char* question) {
        WaitUntilShown("UIPopupConfirm/btnOK");
        EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr(question));
        m_platform.Tap("UIPopupConfirm/btnOK");
        m_platform.Run(0.5f);
    };
    offer(entry("News.txt", news));
    Publish(1, R"("updateURL":"http://cdn/",)");
    // News.txt isn't served yet, so agreeing leads to a download that fails.
    answer("21B");
    // The publisher goes on meanwhile: the second try fetches what is new by then.
    m_platform.Http.On("http://cdn/News.txt", news);
    m_platform.Http.On("http://cdn/More.txt", more);
    offer(entry("News.txt", news) + "," + entry("More.txt", more));
    answer("didn't finish");
    answer("didn't finish");
    EnterVillage();
    // More.txt wasn't in the catalogue that was read first, so finding it shows that the retry has
    // read the catalogue again.
    const auto load = Content::Load<TextAsset>("More");
    m_platform.RunUntil([&] { return load.IsDone(); });
    EXPECT_EQ(more, load.Result()->Text());

    // A new text counts from now on, and what is withdrawn counts no more, though nothing has to be fetched.
    const std::string texts = "BUTTON_CONFIRM,So be it\n";
    m_platform.Http.On("http://cdn/Localized/English.csv", texts);
    offer(entry("Localized/English.csv", texts));
    Restart();
    answer("24B");
    EnterVillage();
    EXPECT_EQ("So be it", LanguageManager::GetText("BUTTON_CONFIRM"));
    // An empty catalogue asks no question. The text falls back to "Confirm", though the fetched
    // table had said "So be it".
    offer("");
    Restart();
    EnterVillage();
    EXPECT_EQ("Confirm", LanguageManager::GetText("BUTTON_CONFIRM"));
    // A catalogue that doesn't answer must not keep the player out.
    m_platform.Http.Silence("http://cdn/catalogue.json");
    Restart();
    EnterVillage();
}

// A story that begins with a battle of which the server knows nothing.
struct LostStory : Story {
    // Returning true claims that the player has been led on, though the battle won't begin. The
    // entry mustn't rely on that alone.
    bool CheckNewPlayer(bool) override {
        StoryBattles::Current().BattleStart({.DuplicateId = 1}, true);
        return true;
    }
};

TEST_F(Entry, AFirstBattleThatCantBeginLeadsToTheVillage) {
    LostStory story;
    Story::Provide(&story);
    EnterVillage();
    // The story lives on this test's stack, so it is taken back before it goes.
    Story::Provide(nullptr);
}

TEST_F(Entry, AnSdkWithoutAnAnswerLeavesTheStartButton) {
    // The call is taken, but no answer follows. The game must offer the button by itself.
    m_platform.Sdk.On("login", [] {});
    WaitUntilShown("Entry/btnStart");
    m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", "not even an answer"); });
    m_platform.Tap("Entry/btnStart");
    // Time passes first, so that the button seen next isn't the one from before the tap.
    m_platform.Run(0.2f);
    WaitUntilShown("Entry/btnStart");

    // It may also come when nobody expects it any more, and twice.
    m_platform.Sdk.On("login", [] {});
    m_platform.Tap("Entry/btnStart");
    WaitUntilShown("Entry/btnStart");
    // No login is waiting for these answers any more. The first may still be used, and the second
    // must not disturb the session that it began.
    for (int i = 0; i < 2; ++i)
        m_platform.Sdk.Answer("didLoginCallback", Account(0));
    EnterVillage();
}

TEST_F(Entry, ASecondTapOnAnyButtonChangesNothing) {
    // Both taps go to the same place without any time between them, so the second may hit what the
    // first has opened.
    const auto twice = [this](const char* button) {
        WaitUntilShown(button);
        const Vec2 place = test::TestPlatform::CentreOf(m_platform.Find(button));
        m_platform.Tap(place);
        m_platform.Tap(place);
    };
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_name = ""; });
    m_platform.Sdk.On("login", [] {});
    WaitUntilShown("Entry/btnStart");
    LogInAs(7);
    m_platform.Sdk.On("pullUpSwitchLoginView",
                      [this] { m_platform.Sdk.Answer("didLoginCallback", Account(8)); });
    twice("Entry/btnStart");
    WaitUntilShown("pnlCreateRole/btnOK");
    m_platform.Tap("pnlCreateRole/inputAccount");
    m_platform.Write("Ada");
    twice("pnlCreateRole/btnOK");
    twice("pnlEnter/btnSwitch");
    twice("UIPopupAccountSwitch/btnSwitch");
    WaitUntilShown("pnlCreateRole/btnOK");
    EXPECT_EQ("", m_platform.Find("pnlCreateRole/inputAccount")->Get<platform::TextInput>()->Text())
        << "the other account's";
    // Only Ada's name has been sent. The other account has just reached its name panel.
    EXPECT_EQ(1, m_server->CountRequests(Protocol::C2SRegNewUserReq::MESSAGE_ID));
    EXPECT_EQ(1, m_platform.Sdk.CountOf("pullUpSwitchLoginView"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Entry, NewsStayUntilTheyAreRead) {
    m_platform.Sdk.On("getBulletinList", [] {});
    WaitFor("the full state", [] { return Me::Exists(); });
    m_platform.Run(1);  // they are waited for
    // The title is what stands before the first "#". A part without "#" and a bulletin without a
    // message must pass without an error, which the last line checks.
    m_platform.Sdk.Answer(
        "onGetBulletinSuccessWithResult",
        R"({"bulletins":[{"message":"Lanterns#They burn all night.&Nothing&Roofs#All mended."},{}]})");
    m_platform.Run(0.5f);
    EXPECT_EQ("Lanterns", m_platform.TextOf("pnlBulletin/lblTitle"));
    m_platform.Tap("pnlBulletin/btnClose");
    WaitUntilShown("Entry/btnEnter");
    m_platform.Tap("Entry/btnEnter");
    EnterVillage();
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Entry, TablesThatFailAreTriedTwiceAndThenToldOf) {
    m_platform.Content.Fail("Tables/TextsConfig.bytes");
    // Confirming the notice is what starts the third try.
    WaitForNotice("missing");
    // Twice by itself, and once more because the player asked for it.
    EXPECT_EQ(3, std::ranges::count_if(m_platform.Sdk.Calls, [](const auto& call) {
                  // The method is compared first, since other calls may have no arguments to look
                  // at.
                  return call.m_method == "uploadLog" &&
                         call.m_arguments.at(0) == platform::SdkValue("40_game_initialize");
              }));
}

}  // namespace
}  // namespace VelmorGames
