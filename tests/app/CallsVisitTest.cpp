#include "app/Visit.h"
#include "features/draws/UICardDrawShow.h"
#include "features/draws/UIDrawCard.h"
#include "framework/services/LanguageManager.h"
#include "server/Game.h"
#include "session/requests/HeroRequests.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using ViewState = UICardDrawShowView::ViewState;

class Calls : public Visit {
protected:
    static constexpr int SCROLL = 602004, LETTER = 602006, FREE_CALL = 606001;

    void GoToTheBags(int scrolls = 100) {
        m_server->Do([scrolls](LocalServer::Game& game) {
            game.m_player.m_items[SCROLL] = scrolls;
            game.m_player.m_items[LETTER] = 20;
            game.m_player.m_items[LocalServer::GEMS] = 20'000;
        });
        EnterVillage();
        m_platform.Tap("Signs/lamp");
        WaitUntilShown("UIDrawCard/btnTen");
    }
    static const UICardDrawShowView* Reveal() {
        return dynamic_cast<UICardDrawShowView*>(GameKernel::Container().Resolve<UICardDrawShowController>()->GetBindView());
    }
    void WaitForState(ViewState state) {
        WaitFor("the reveal", [&] { return Reveal() && Reveal()->State() == state; });
    }
    bool IsAtTheBags() {
        return !m_platform.IsShown("UICardDrawShow") && m_platform.IsShown("UIDrawCard/btnTen") && !IsServerAwaited();
    }
    std::string Counters() {
        return m_platform.TextOf("UIDrawCard/textDailyDrawCount") + ", " + m_platform.TextOf("UIDrawCard/textCurDrawPhaseCount");
    }
    std::string Told() { return m_platform.IsShown("UITips") ? m_platform.TextOf("UITips") : ""; }
};

TEST_F(Calls, EndWhereThePlayerCanCallAgain) {
    GoToTheBags();
    const std::string before = Counters();
    EXPECT_EQ("Today: 0/200, 0/200", before);
    using Reply = Protocol::S2CHeroLotteryAck;
    struct Case {
        int m_code;
        const char* m_text;
    };
    const Case cases[] = {{0, "101000129"}, {2, "UI_SUMMON_NOT_ENOUGH"}, {3, "UI_SUMMON_HERO_BAG_FULL"},
                          {4, "UI_SUMMON_DALIY_COUNT_LIMIT"}, {5, "101000129"}};
    for (const bool isLate : {false, true}) {
        for (const Case& c : cases) {
            SCOPED_TRACE(Format("{0} {1}", c.m_code, isLate ? "late" : "early"));
            m_server->AnswerNext<Protocol::C2SHeroLotteryReq>(Reply{.Code = static_cast<Reply::ResultCode>(c.m_code)});
            if (isLate) m_server->Hold();
            m_platform.Tap("UIDrawCard/btnOne");
            if (isLate) m_platform.Run(3);
            if (isLate) m_server->Release();
            const int number = std::atoi(c.m_text);
            const std::string text = number ? LanguageManager::GetText(number) : LanguageManager::GetText(c.m_text);
            WaitFor(c.m_text, [&] { return Told().find(text) != std::string::npos; });
            WaitFor("the bags", [&] { return IsAtTheBags(); });
            EXPECT_FALSE(m_platform.IsShown("UIDrawCard/objBg3"));
            EXPECT_EQ(before, Counters());
            WaitFor("its end", [&] { return Told().empty(); });
        }
    }
    m_platform.Log.Clear();  // refusals of the server are told there, too

    // The call counts, its answer never comes, and nobody pays twice.
    m_server->DropReplyTo(Protocol::C2SHeroLotteryReq::MESSAGE_ID);
    m_platform.Tap("UIDrawCard/btnOne");
    WaitFor("the loss", [&] { return m_platform.IsShown("UICardDrawShow"); });
    WaitFor("the bags", [&] { return IsAtTheBags(); });
    WaitFor("the new count", [&] { return Counters() == "Today: 1/200, 1/200"; });
    EXPECT_EQ(1, m_server->CountRequests(Protocol::C2SHeroLotteryReq::MESSAGE_ID) - 10);
    EXPECT_EQ(99, Me::Instance()->GetItemCount(SCROLL));
    m_platform.Tap("UIDrawCard/btnOne");
    WaitForState(ViewState::Finished);
}

TEST_F(Calls, TapsTurnTilesAndLeaveOnlyAtTheEnd) {
    GoToTheBags();
    m_server->Hold();
    m_platform.Tap("UIDrawCard/btnTen");
    WaitForState(ViewState::PreShow);
    m_platform.Run(2);
    m_platform.Key(Key::Back);
    EXPECT_EQ(ViewState::PreShow, Reveal()->State());
    m_server->Release();

    WaitForState(ViewState::Showing);
    WaitFor("free input", [&] { return !UIViewManager::Instance()->IsBlock(); });
    EXPECT_EQ(ViewState::Showing, Reveal()->State());
    m_platform.Key(Key::Back);
    EXPECT_EQ(ViewState::PreFinish, Reveal()->State()) << "all of them are turned";
    m_platform.Key(Key::Back);
    EXPECT_EQ(ViewState::PreFinish, Reveal()->State());
    WaitForState(ViewState::Finished);
    m_platform.Tap("UICardDrawShow/row2/btnClick");
    WaitUntilShown("UICardShow/btnBack");
    m_platform.Tap("UICardShow/btnBack");
    WaitFor("the tiles", [&] { return !m_platform.IsShown("UICardShow") && !IsServerAwaited(); });
    m_platform.Run(0.5f);
    m_platform.Key(Key::Back);
    WaitFor("the bags", [&] { return IsAtTheBags(); });
    CloseRewards();  // of the first chest

    m_platform.Tap("UIDrawCard/btnTen");
    WaitForState(ViewState::Showing);
    WaitFor("free input", [&] { return !UIViewManager::Instance()->IsBlock(); });
    m_platform.Tap("UICardDrawShow/btnSkip");
    WaitForState(ViewState::Finished);
    EXPECT_EQ("Today: 20/200, 20/200", Counters());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
