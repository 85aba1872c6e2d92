/*
 * Plays whole visits to the hero calls and to the mind link through simulated taps, against a
 * local server whose state and answers the tests arrange. A visit starts by writing the player's
 * stock or heroes into the server's game, and only then enters the village, so that the client
 * loads them on the way in. Taps on named screen paths send requests. Held, replaced or dropped
 * answers must be arranged before the tap that asks for them. WaitFor lets the game go on until a
 * condition holds, after which labels, the client's own player data and the logged errors are
 * compared with what was set up.
 */
#include "app/Visit.h"
#include "features/draws/UICardDrawShow.h"
#include "features/draws/UICardShow.h"
#include "features/draws/UIDrawCard.h"
#include "features/shop/UIShopController.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Label.h"
#include "platform/ui/RecyclingList.h"
#include "protocol/formation.h"
#include "server/Game.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using ViewState = UICardDrawShowView::ViewState;

class Calls : public Visit {
protected:
    // Item ids, used both as keys of the server's item map and for asking the client how many the
    // player owns.
    static constexpr int SCROLL = 602004, LETTER = 602006, FREE_CALL = 606001;

    // Stock is written before EnterVillage(), so the first screen shown already has it. The number
    // of scrolls decides how a call is paid: with 15, ten go on the first call of ten and the 5
    // left can't pay for another, which then asks for gems.
    void GoToTheBags(int scrolls = 100) {
        m_server->Do([scrolls](LocalServer::Game& game) {
            game.m_player.m_items[SCROLL] = scrolls;
            game.m_player.m_items[LETTER] = 20;
            game.m_player.m_items[LocalServer::GEMS] = 20'000;
        });
        EnterVillage();
        OpenScreen("UIDrawCard");
        WaitUntilShown("UIDrawCard/btnTen");
    }
    // Null as long as the controller has no view of this type. WaitForState() checks for that, so
    // use the result directly only after such a wait has succeeded.
    static const UICardDrawShowView* Reveal() {
        return dynamic_cast<UICardDrawShowView*>(
            GameKernel::Container().Resolve<UICardDrawShowController>()->GetBindView());
    }
    void WaitForState(ViewState state) {
        WaitFor("the reveal", [&] { return Reveal() && Reveal()->State() == state; });
    }
    // The reveal being gone is not enough: an answer may still be on its way, and counters read or
    // buttons tapped before it arrives would belong to an unsettled state.
    bool IsAtTheBags() {
        return !m_platform.IsShown("UICardDrawShow") && m_platform.IsShown("UIDrawCard/btnTen") &&
               !IsServerAwaited();
    }
    // Joins the day's label and the chest label into one string, such as "Today: 0/200, 0/200", so
    // one comparison covers both.
    std::string Counters() {
        return m_platform.TextOf("UIDrawCard/textDailyDrawCount") + ", " +
               m_platform.TextOf("UIDrawCard/textCurDrawPhaseCount");
    }
    // Empty while no tip is on screen, so the same helper serves to wait for a message and to wait
    // for its end.
    std::string Told() { return m_platform.IsShown("UITips") ? m_platform.TextOf("UITips") : ""; }
};

TEST_F(Calls, EndWhereThePlayerCanCallAgain) {
    GoToTheBags();
    const std::string before = Counters();
    EXPECT_EQ("Today: 0/200, 0/200", before);
    using Reply = Protocol::S2CHeroLotteryAck;
    // The text is either a number or a key. atoi turns "101000129" into a nonzero number, which
    // picks the lookup by number, and "UI_SUMMON_NOT_ENOUGH" into 0, which picks the lookup by
    // key.
    struct Case {
        int m_code;
        const char* m_text;
    };
    // Codes 0 and 5 share the numbered text and must also log an error. Codes 2 to 4 are plain
    // refusals with a text of their own and must log none.
    const Case cases[] = {{0, "101000129"},
                          {2, "UI_SUMMON_NOT_ENOUGH"},
                          {3, "UI_SUMMON_HERO_BAG_FULL"},
                          {4, "UI_SUMMON_DALIY_COUNT_LIMIT"},
                          {5, "101000129"}};
    // Each code is tried twice: answered at once, and held back while the game runs on, so that
    // the answer finds the client in a later stage of the call.
    for (const bool isLate : {false, true}) {
        for (const Case& c : cases) {
            SCOPED_TRACE(Format("{0} {1}", c.m_code, isLate ? "late" : "early"));
            m_server->AnswerNext<Protocol::C2SHeroLotteryReq>(
                Reply{.Code = static_cast<Reply::ResultCode>(c.m_code)});
            // Holding has to begin before the tap, or the answer would be out already and the late
            // case would equal the early one.
            if (isLate) m_server->Hold();
            m_platform.Tap("UIDrawCard/btnOne");
            if (isLate) m_platform.Run(3);
            if (isLate) m_server->Release();
            const int number = std::atoi(c.m_text);
            const std::string text =
                number ? LanguageManager::GetText(number) : LanguageManager::GetText(c.m_text);
            WaitFor(c.m_text, [&] { return Told().find(text) != std::string::npos; });
            WaitFor("the bags", [&] { return IsAtTheBags(); });
            EXPECT_FALSE(m_platform.IsShown("UIDrawCard/objBg3"));
            // A call that failed must not move either counter, whichever code came back.
            EXPECT_EQ(before, Counters());
            // The tip has to vanish before the next case. The last early case (5) and the first
            // late one (0) expect the same text, so a tip left over from one would satisfy the
            // wait of the other.
            WaitFor("its end", [&] { return Told().empty(); });
            // The log is cleared after this check, so an error found here belongs to the current
            // case alone.
            EXPECT_EQ(number != 0, !m_platform.Log.Lines(LogKind::Error).empty()) << "a fault, or none";
            m_platform.Log.Clear();
        }
    }

    // The call counts, its answer never comes, and nobody pays twice.
    m_server->DropReplyTo(Protocol::C2SHeroLotteryReq::MESSAGE_ID);
    m_platform.Tap("UIDrawCard/btnOne");
    // The reveal must be seen first, because what IsAtTheBags() looks for also describes the
    // screen as it was before the call.
    WaitFor("the loss", [&] { return m_platform.IsShown("UICardDrawShow"); });
    WaitFor("the bags", [&] { return IsAtTheBags(); });
    WaitFor("the new count", [&] { return Counters() == "Today: 1/200, 1/200"; });
    // Two rounds of five cases have sent 10 requests before, so a difference of 1 means that the
    // lost call was not sent a second time.
    EXPECT_EQ(1, m_server->CountRequests(Protocol::C2SHeroLotteryReq::MESSAGE_ID) - 10);
    // One scroll of the 100 is gone: the arranged answers cost nothing, and the lost call was paid
    // once.
    EXPECT_EQ(99, Me::Instance()->GetItemCount(SCROLL));
    // The lost answer must not leave the screen stuck: the next call runs through to its end.
    m_platform.Tap("UIDrawCard/btnOne");
    WaitForState(ViewState::Finished);
}

TEST_F(Calls, TapsTurnTilesAndLeaveOnlyAtTheEnd) {
    GoToTheBags();
    // With the answer held, the reveal stays in PreShow for as long as the test likes, which gives
    // the Back key something to be ignored in.
    m_server->Hold();
    m_platform.Tap("UIDrawCard/btnTen");
    WaitForState(ViewState::PreShow);
    m_platform.Run(2);
    m_platform.Key(Key::Back);
    EXPECT_EQ(ViewState::PreShow, Reveal()->State());
    m_server->Release();

    WaitForState(ViewState::Showing);
    // Input is still blocked when Showing begins. The state is checked again after the wait, since
    // Back only proves something if the tiles have not finished turning by themselves.
    WaitFor("free input", [&] { return !UIViewManager::Instance()->IsBlock(); });
    EXPECT_EQ(ViewState::Showing, Reveal()->State());
    // Back means something different in each state: in Showing it turns all remaining tiles, in
    // PreFinish it does nothing, and only in Finished does it leave.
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
    // Two calls of ten, one turned with Back and one with the skip button, count the same: 2 x 10
    // = 20.
    EXPECT_EQ("Today: 20/200, 20/200", Counters());
    // The position is taken while the tile is on screen, because the later tap must land there
    // after the next call has begun, when the path may no longer lead to a visible tile.
    const Vec2 tile = test::TestPlatform::CentreOf(m_platform.Find("UICardDrawShow/row2/btnClick"));
    // A tap right after the skip is swallowed: the state is still Finished once the game has run
    // on. Only the next tap on the same button starts a call.
    m_platform.Tap("UICardDrawShow/btnSummon");
    m_platform.Run(0.5f);
    EXPECT_EQ(ViewState::Finished, Reveal()->State()) << "one tap too many calls nobody";
    m_platform.Tap("UICardDrawShow/btnSummon");
    m_platform.Tap(tile);
    // PreShow is awaited before Finished because the state was Finished already. Waiting for
    // Finished alone could succeed before the new call had started.
    WaitForState(ViewState::PreShow);
    WaitForState(ViewState::Finished);
    EXPECT_FALSE(HasScreen<UICardShowController>()) << "ten more were on their way already";
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// A new hero brings an offer that speaks of them. The server tells of it before it answers the call.
TEST_F(Calls, AnOfferTellsNothingBeforeTheTiles) {
    GoToTheBags();
    m_platform.Tap("UIDrawCard/btnTen");
    WaitForState(ViewState::PreShow);
    // The offer is put straight into the client's data in the middle of a call, with its end still
    // ahead, so that it is running when the player gets back to the village.
    Me::Instance()->UpdateEventsTimeLimitPackage(
        {{.ShopId = 4102, .EndTime = TimerUtil::CurDateTimeUnix() + 60'000}});
    WaitForState(ViewState::Finished);
    EXPECT_FALSE(UIViewManager::Instance()->HasPopup());
    // Time passes with the tiles turned and the offer known, so a popup that was merely slow would
    // be on screen and get in the way of Back.
    m_platform.Run(1);
    m_platform.Key(Key::Back);
    WaitFor("the bags", [&] { return IsAtTheBags(); });
    CloseRewards();  // of the first chest
    // The bags don't show the offer either. It comes once the screens above the village are
    // closed.
    RevokeToBottom();
    WaitFor("the offer", [&] { return m_platform.IsShown("UIPopupActivityBoard"); });
    EXPECT_TRUE(UIViewManager::Instance()->IsBlock()) << "a tap that was meant for the village would buy it";
}

TEST_F(Calls, WhoWaitsForNothingCanLeave) {
    GoToTheBags();
    m_server->DropReplyTo(Protocol::C2SHeroLotteryReq::MESSAGE_ID);
    m_platform.Tap("UIDrawCard/btnOne");
    WaitForState(ViewState::PreShow);
    Ask(Network::GetCardPackageInfo());  // what is asked later is the one that the game waits for
    WaitFor("free input", [] { return !UIViewManager::Instance()->IsBlock(); });
    // Here Back leaves although no tile was shown, unlike in TapsTurnTilesAndLeaveOnlyAtTheEnd,
    // where the answer was still awaited. What makes the difference is that input is free again.
    m_platform.Key(Key::Back);
    WaitFor("the bags", [&] { return IsAtTheBags(); });
}

TEST_F(Calls, LeadFromTheVillageToTheFourthChest) {
    // Stage 3 with 75 calls reads as 175/200 on the screen, so the number counts from the start of
    // the stage, here at 100. It must be set before GoToTheBags(), which enters the village.
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_callStage = 3;
        game.m_player.m_callNumber = 75;
    });
    GoToTheBags(15);
    m_platform.Tap("UIDrawCard/btnBack");
    WaitUntilShown("Signs/lamp");
    m_platform.Tap("Signs/lamp");
    WaitUntilShown("UIDrawCard/btnTen");
    EXPECT_EQ("Today: 0/200, 175/200", Counters());
    m_platform.Tap("UIDrawCard/btnTen");
    WaitForState(ViewState::Showing);
    WaitFor("free input", [&] { return !UIViewManager::Instance()->IsBlock(); });
    m_platform.Key(Key::Back);
    WaitUntilShown("UICardDrawShow/btnSummon");
    m_platform.Tap("UICardDrawShow/row3/btnClick");
    WaitUntilShown("UICardShow/btnBack");
    m_platform.Tap("UICardShow/btnBack");
    WaitFor("the tiles", [&] { return !m_platform.IsShown("UICardShow") && !IsServerAwaited(); });
    m_platform.Run(0.5f);

    // Ten more for gems, when asked. What the first ten have brought waits for the end.
    const int gems = Me::Instance()->PlayerInfo->Crystal();
    // Only 5 of the 15 scrolls are left, so the button names a price in gems, and tapping it asks
    // first.
    EXPECT_EQ("2700", m_platform.TextOf("UICardDrawShow/textTenDrawCost"));
    m_platform.Tap("UICardDrawShow/btnSummon");
    WaitUntilShown("UIPopupConfirm/btnOK");
    EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr("2700"));
    EXPECT_FALSE(m_platform.IsShown("UIPopupReward"));
    m_platform.Tap("UIPopupConfirm/btnOK");
    // The reveal is still Finished from the first ten, so Showing has to come by before the end of
    // the second ten can be told from the end of the first.
    WaitForState(ViewState::Showing);
    WaitForState(ViewState::Finished);
    EXPECT_EQ(gems - 2700, Me::Instance()->PlayerInfo->Crystal());
    EXPECT_FALSE(m_platform.IsShown("UIPopupReward"));
    // One call short of the fourth chest: the next single call makes 100 + 99 + 1 = 200, and the
    // chest adds the free call. The day's counter is not touched and reaches 10 + 10 + 1 = 21.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_callNumber = 99; });
    m_platform.Key(Key::Back);
    WaitFor("the bags", [&] { return IsAtTheBags(); });
    m_platform.Tap("UIDrawCard/btnOne");
    WaitForState(ViewState::Finished);
    EXPECT_EQ(1, Me::Instance()->GetItemCount(FREE_CALL));
    m_platform.Key(Key::Back);
    // What the chests gave during all three calls is shown only now, after the reveal has been
    // left.
    CloseRewards();
    EXPECT_EQ("Today: 21/200, 200/200", Counters());

    // A wish, which is refused once.
    m_platform.Tap("UIDrawCard/btnWish");
    WaitUntilShown("UIPopupHeroWishList/rows/btnClick");
    const auto isWished = [&] { return m_platform.IsShown("UIPopupHeroWishList/toggle1/face"); };
    EXPECT_FALSE(isWished());
    using Refused = Protocol::S2CHeroLotteryWishSetAck;
    // The tick appears at once, before the server has answered, and has to be taken back when the
    // answer is an error. The second tap gets the server's real answer and must keep it.
    m_server->AnswerNext<Protocol::C2SHeroLotteryWishSetReq>(Refused{.Code = Refused::ResultCode::Error});
    m_platform.Tap("UIPopupHeroWishList/rows/btnClick");
    EXPECT_TRUE(isWished());
    WaitFor("the old wishes", [&] { return !isWished() && !IsServerAwaited(); });
    m_platform.Tap("UIPopupHeroWishList/rows/btnClick");
    WaitFor("the server", [&] { return !IsServerAwaited(); });
    EXPECT_TRUE(isWished());
    // The screen could show a tick that the server never stored, so the server's own list is
    // compared too.
    m_server->Do(
        [](LocalServer::Game& game) { EXPECT_EQ(std::vector<int32_t>{101001}, game.m_player.m_wishes); });
    m_platform.Tap("UIPopupHeroWishList/btnClose");
    m_platform.Run(0.7f);

    // Other professions.
    m_platform.Tap("UIDrawCard/tabProfession");
    m_platform.Run(0.3f);
    m_platform.Tap("UIDrawCard/btnRefresh");
    WaitUntilShown("UIPopupSwitchProfessionCardPackage/normal3");
    m_platform.Tap("UIPopupSwitchProfessionCardPackage/normal3");
    WaitUntilShown("UIPopupCrystalCost/btnConfirm");
    m_platform.Tap("UIPopupCrystalCost/btnConfirm");
    WaitUntilShown("UIPopupSwitchProfessionCardPackage/active3");
    m_platform.Tap("UIPopupSwitchProfessionCardPackage/btnClose");
    m_platform.Run(0.7f);
    // The index counts from 0, so the third entry, normal3 and then active3 above, is 2 here.
    EXPECT_EQ(2, GameKernel::Container().Resolve<UIShopController>()->DailyProfessionIndex())
        << "the shop's letter is for the same ones";
    m_platform.Tap("UIDrawCard/btnInfo");
    m_platform.Run(0.3f);
    EXPECT_EQ(LanguageManager::GetText("UI_SUMMON_ELEMENT_3"),
              m_platform.TextOf("UIDrawCard/txtCurentProfession"));
    m_platform.Tap("UIDrawCard/professionHelpView/btnClose");
    m_platform.Run(0.3f);

    // A free call out of the fourth chest.
    const int heroes = Me::Instance()->CardList().Count();
    m_platform.Tap("UIDrawCard/chest4/btnClick");
    WaitUntilShown("UIPopupFreeProfessionDraw/profession4");
    m_platform.Tap("UIPopupFreeProfessionDraw/profession4");
    m_platform.Tap("UIPopupFreeProfessionDraw/btnUsed");
    CloseRewards();
    // New heroes are added at the end of the list, so back() is the one just called. He must be of
    // the chosen profession 4, and the one free call is used up.
    EXPECT_EQ(heroes + 1, Me::Instance()->CardList().Count());
    EXPECT_EQ(4, Me::Instance()->CardList().Items().back()->Profession());
    EXPECT_EQ(0, Me::Instance()->GetItemCount(FREE_CALL));
    // ElementsAre demands exactly one error for the whole visit, and that is the wish refused
    // above.
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), testing::ElementsAre(HasSubstr("OnWishListCmd")));
}

// How often the bag has done that since the log was cleared.
int CountSteps(const std::vector<std::string>& log, int step) {
    // Whole lines are compared, so counting step 1 does not pick up a line for step 10.
    return static_cast<int>(std::ranges::count(log, Format("OnPlayAnim {0}", step)));
}

TEST_F(Calls, TheFirstTileComesSoonAndEachBagActsOnce) {
    GoToTheBags();
    // No time passes between these taps, so a bag may still be on its way when the next tab is
    // chosen. The single child below shows that none of the earlier ones stayed.
    for (const char* const tab : {"tabProfession", "tabFriends", "tabProfession", "tabOrdinary"})
        m_platform.Tap(Format("UIDrawCard/{0}", tab));
    m_platform.Run(0.5f);
    EXPECT_EQ(1u, m_platform.Find("UIDrawCard/objBoxRoot")->Children().size());
    m_platform.Log.Clear();
    m_platform.Tap("UIDrawCard/btnTen");
    int frames = 0;  // of 20 ms
    // The condition is asked once per frame and counts as it goes. At 20 ms each, the limit of 100
    // frames allows 2 seconds from the tap to the first tile.
    WaitFor("a tile", [&] { return ++frames, m_platform.IsShown("UICardDrawShow/row1/tweenRoot"); });
    EXPECT_LE(frames, 100);
    WaitForState(ViewState::Finished);
    m_platform.Key(Key::Back);
    const std::vector<std::string> log = m_platform.Log.Lines(LogKind::Warning);
    // Expected counts for steps 0 to 4. Step 2 is played nine times in a call of ten, steps 0, 1
    // and 3 once, and step 4 not at all. A second bag acting along would raise these numbers.
    EXPECT_EQ((std::vector{1, 1, 9, 1, 0}),
              (std::vector{CountSteps(log, 0), CountSteps(log, 1), CountSteps(log, 2), CountSteps(log, 3),
                           CountSteps(log, 4)}));
}

TEST_F(Calls, HeroesAndRewardsThatNobodyKnowsAreLeftOut) {
    GoToTheBags();
    using Reply = Protocol::S2CHeroLotteryAck;
    // The first hero has a known HeroId but an index that the player doesn't own, the second an
    // unknown HeroId, and the reward an unknown item. The reveal must still reach its end with
    // nothing to show for any of them.
    m_server->AnswerNext<Protocol::C2SHeroLotteryReq>(Reply{
        .Code = Reply::ResultCode::Success,
        .DrawHeros = {{.HeroIndex = 77777, .HeroId = 101001, .Quality = 5}, {.HeroId = 999999, .Quality = 1}},
        .LotteryReward = {{.Type = Protocol::ItemChangeProto::ItemType::Item, .Id = 999999, .Count = 5}}});
    m_platform.Tap("UIDrawCard/btnTen");
    WaitForState(ViewState::Finished);
    m_platform.Key(Key::Back);
    WaitFor("the bags", [&] { return IsAtTheBags(); });
    // Gives a reward popup time to appear, without which its absence would prove little.
    m_platform.Run(1);
    EXPECT_FALSE(m_platform.IsShown("UIPopupReward"));
}

TEST_F(Calls, OtherProfessionsComeWithTheDay) {
    const int64_t day = platform::DateTime{2024, 3, 13, 5}.ToUnixMs();
    // The clock starts 30 seconds before five in the morning of the server's zone, when its day
    // changes. The offset is subtracted because the date was turned into milliseconds as if it
    // were UTC. Everything up to the open list of professions has to fit into these 30 seconds.
    m_platform.SetLocalTime(platform::DateTime::FromUnixMs(day - LocalServer::ZoneOffset(day) - 30'000));
    GoToTheBags();
    WaitFor("the day's offer", [&] { return m_platform.IsShown("UIPopupActivityBoard"); });
    m_platform.Run(0.5f);
    m_platform.Key(Key::Back);
    m_platform.Run(0.7f);
    const auto pair = [] {
        return GameKernel::Container().Resolve<UIDrawCardController>()->Model()->CurProfessionCardPackageId;
    };
    EXPECT_EQ(1, pair());
    m_platform.Tap("UIDrawCard/tabProfession");
    m_platform.Run(0.5f);
    EXPECT_THAT(m_platform.TextOf("UIDrawCard/timer"), testing::StartsWith("00:00:"));
    m_platform.Tap("UIDrawCard/btnRefresh");
    WaitUntilShown("UIPopupSwitchProfessionCardPackage/active1");
    // The day changes while the list is open, so the list has to follow: entry 2 becomes the
    // active one and can no longer be bought.
    WaitFor("the next pair", [&] { return pair() == 2; });
    m_platform.Run(0.1f);
    EXPECT_FALSE(m_platform.IsShown("UIPopupSwitchProfessionCardPackage/normal2")) << "nobody pays for them";
    m_platform.Tap("UIPopupSwitchProfessionCardPackage/btnClose");
    m_platform.Run(0.7f);
    // The timer has started over with almost a full day, where it showed less than a minute
    // before.
    EXPECT_THAT(m_platform.TextOf("UIDrawCard/timer"), testing::StartsWith("23:59:"));
    m_platform.Tap("UIDrawCard/btnOne");
    WaitForState(ViewState::Finished);
    // The second pair consists of professions 2 and 4, so the call after the change must bring one
    // of these.
    const int profession = Me::Instance()->CardList().Items().back()->Profession();
    EXPECT_TRUE(profession == 2 || profession == 4) << profession;
}

TEST_F(Calls, FreeOnesCanBeMadeOutOfTheBag) {
    // Replaces all items instead of adding to them, so the free calls are sure to lie in the first
    // cell of the bag, which is tapped below.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_items = {{FREE_CALL, 3}}; });
    EnterVillage();
    const int heroes = Me::Instance()->CardList().Count();
    m_platform.Tap("toolbox/pack");
    WaitUntilShown("UIItemPack/list");
    m_platform.Tap(m_platform.Find("UIItemPack/list")->FirstInChildren<platform::RecyclingList>()->CellOf(0));
    WaitUntilShown("UIPopupItemProfessionDraw/row2/btnAdd");
    for (const char* const row : {"row2", "row5", "row2"})
        m_platform.Tap(Format("UIPopupItemProfessionDraw/{0}/btnAdd", row));
    m_platform.Tap("UIPopupItemProfessionDraw/btnUsed");
    CloseRewards();
    const auto& cards = Me::Instance()->CardList().Items();
    // Has to stop the test on failure: with fewer than three cards, size() - 3 would wrap around
    // to a huge index.
    ASSERT_EQ(heroes + 3, static_cast<int>(cards.size()));
    std::vector<int> professions;
    for (size_t i = cards.size() - 3; i < cards.size(); ++i)
        professions.push_back(cards[i]->Profession());
    // The new heroes come grouped by row, not in the order of the taps, which was 2, 5, 2.
    EXPECT_EQ((std::vector{2, 2, 5}), professions);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// --- The mind link

class MindLinkVisit : public Visit {
protected:
    void Enter() {
        m_server->Do([](LocalServer::Game& game) {
            game.m_player.m_items[LocalServer::MIND_CRYSTALS] = 10;
            game.m_player.m_items[LocalServer::GEMS] = 5000;
            LocalServer::Changes changes;
            for (const int hero : {101002, 102001, 103001, 104001, 105009})
                game.AddHero(hero, changes);
            // Levels fall in steps of four, 56, 52, 48 and so on down to 1 at the lowest. The
            // sixth hero therefore gets 60 - 6 x 4 = 36, and no two share a rank above the floor.
            int level = 60;
            for (LocalServer::Hero& hero : game.m_player.m_heroes)
                hero.m_level = level = std::max(level - 4, 1);
        });
        EnterVillage();
    }
    // Takes the name of the popup, not of its button. It returns only when the popup is gone, the
    // server has answered and a moment has passed, so callers can check the result at once.
    void Confirm(const char* popup) {
        const std::string button = Format("{0}/btnOK", popup);
        WaitUntilShown(button.c_str());
        m_platform.Tap(button);
        WaitFor("its end", [&] { return !m_platform.IsShown(popup) && !IsServerAwaited(); });
        m_platform.Run(0.6f);
    }
    // The level he fights at, which the link can raise above his own Level(). The hero must exist,
    // as the result of the lookup is used unchecked.
    int LevelOf(int localId) const { return Me::Instance()->GetCardByLocalId(localId)->ELevel(); }
    // What his icon says; empty while there is none.
    static std::string LevelInSight(int localId) {
        // Searches all icons on the canvas, whatever screen they belong to. Icons without a card
        // or without a level label are passed over, and the first one that shows this hero
        // decides.
        for (const UICardIconComponent* const icon :
             UIMainCanvas::MainCanvas()->Object()->InChildren<UICardIconComponent>()) {
            const std::shared_ptr<Card> card = icon->GetData();
            const platform::SceneObject* const level = icon->Object()->FindDeep("textLevel");
            if (card && card->LocalId == localId && level) return level->Get<platform::Label>()->Text();
        }
        return "";
    }
};

TEST_F(MindLinkVisit, AHeroWhoSitsDownFightsAtHisNewLevel) {
    Enter();
    // The sixth highest own level is what a seat lends, 36 after Enter().
    const int lent = Me::Instance()->GetDescendCardListByRealLevel()[5]->Level();
    OpenScreen("UISpiritualLink");
    WaitUntilShown("UISpiritualLink/objRoot/objItem");
    const auto seats = [&] {
        return m_platform.TextOf("UISpiritualLink/textNum") + "/" +
               m_platform.TextOf("UISpiritualLink/textSlot");
    };
    EXPECT_EQ("0/2", seats());
    const std::vector<platform::SceneObject*> rows = m_platform.Find("UISpiritualLink/objRoot")->Children();
    // Two seats are owned, so the third row is the first that has to be bought. The same row is
    // tapped again later with other results: choosing a hero, taking him out, or paying for the
    // rest, depending on its state.
    m_platform.Tap(rows[2]);
    WaitUntilShown("UIPopupMindlinkUnlock/btnOK");
    EXPECT_THAT(m_platform.TextOf("UIPopupMindlinkUnlock/textCost"), HasSubstr("300 gems"));
    Confirm("UIPopupMindlinkUnlock");
    EXPECT_EQ("0/3", seats());
    EXPECT_EQ(3, Me::Instance()->UnlockMindlinkCount);

    m_platform.Tap(rows[2]);
    WaitUntilShown("UIPopupSelectCard/rows/0");
    m_platform.Tap("UIPopupSelectCard/rows/0");
    Confirm("UIPopupSelectCard");
    EXPECT_EQ("1/3", seats());
    // One seat is taken, so the first linked card is the pupil. His id is kept because LevelOf()
    // looks the card up afresh each time, which still works after the restart.
    const std::shared_ptr<Card> pupil = *std::ranges::find_if(
        Me::Instance()->CardList(), [](const auto& card) { return card->MindLinkLevel() > 0; });
    const int id = pupil->LocalId;
    EXPECT_EQ(lent, LevelOf(id));
    EXPECT_LT(pupil->Level(), lent);
    // One of those who lift him begins anew, or has to go: he follows at once.
    const auto setSixth = [&](int level) {
        m_server->Do(
            [level](LocalServer::Game& game) { game.FindHero(game.Ranked()[5]->m_index)->m_level = level; });
        m_platform.Run(0.3f);
    };
    // 35 still lies above the next own level, 32, so the same hero stays sixth and the second call
    // can restore him. The later checks rely on the lent level being 36 again.
    setSixth(lent - 1);
    EXPECT_EQ(lent - 1, LevelOf(id));
    setSixth(lent);
    const auto gems = [] { return Me::Instance()->PlayerInfo->Crystal(); };

    // He stands up, and the rest of the seat is paid.
    m_platform.Tap(rows[2]);
    Confirm("UIPopupMindlinkPutOut");
    // Only the loan ends. The seat stays bought, so the count reads 0/3 and not 0/2.
    EXPECT_GT(lent, LevelOf(id));
    EXPECT_EQ("0/3", seats());
    const int before = gems();
    m_platform.Tap(rows[2]);
    Confirm("UIPopupMindLinkRefreshCoolDown");
    EXPECT_GT(before, gems());
    m_platform.Tap(rows[2]);
    WaitUntilShown("UIPopupSelectCard/rows/0");
    m_platform.Tap("UIPopupSelectCard/rows/0");
    Confirm("UIPopupSelectCard");

    // All still there when the program begins anew; the lineup shows him so.
    Restart();
    EnterVillage();
    EXPECT_EQ(lent, LevelOf(id));
    m_platform.Tap("Lobby/lineup");
    // The lineup needs time to build its icons, and the helper gives an empty text until the
    // hero's own is there.
    WaitFor("his icon", [&] { return !LevelInSight(id).empty(); });
    EXPECT_THAT(LevelInSight(id), HasSubstr(LanguageManager::GetText("UI_LEVEL", lent)));
    m_platform.Key(Key::Back);
    m_platform.Run(0.7f);

    // From the manor he is taken out, the rest of the seat is paid, and another one sits down.
    OpenScreen("UIManor");
    WaitFor("the manor", [&] { return m_platform.IsShown("UIManor") && !IsServerAwaited(); });
    m_platform.Press("UIManor", "GoMindLinkView");
    WaitUntilShown("UICardMindLink/rows/0");
    // The manor takes him out on this tap alone, with no popup to confirm, unlike the link's own
    // screen.
    m_platform.Tap("UICardMindLink/rows/0");
    WaitFor("the rest", [&] { return m_platform.IsShown("UICardMindLink/textTime") && !IsServerAwaited(); });
    EXPECT_GT(lent, LevelOf(id));
    const int later = gems();
    m_platform.Tap(m_platform.Find("UICardMindLink/textTime")->Parent());
    Confirm("UIPopupMindLinkRefreshCoolDown");
    EXPECT_GT(later, gems());
    EXPECT_FALSE(m_platform.IsShown("UICardMindLink/textTime"));
    m_platform.Tap("UICardMindLink/rows/3");
    // Spelled with a capital L, this is the manor's popup. The link's own screen uses
    // UIPopupMindlinkUnlock, and the names can't be swapped. The fourth seat costs 400 gems, after
    // 300 for the third.
    WaitUntilShown("UIPopupMindLinkUnlock/btnOK");
    EXPECT_THAT(m_platform.TextOf("UIPopupMindLinkUnlock/textCost"), HasSubstr("400 gems"));
    Confirm("UIPopupMindLinkUnlock");
    EXPECT_EQ(4, Me::Instance()->UnlockMindlinkCount);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(MindLinkVisit, ALostAnswerLeavesNoSeatThatLooksFree) {
    Enter();
    OpenScreen("UISpiritualLink");
    WaitUntilShown("UISpiritualLink/objRoot/objItem");
    m_server->DropReplyTo(Protocol::C2SPlayerMindlinkPutHeroReq::MESSAGE_ID);
    m_platform.Tap("UISpiritualLink/objRoot/objItem");
    WaitUntilShown("UIPopupSelectCard/rows/0");
    m_platform.Tap("UIPopupSelectCard/rows/0");
    m_platform.Tap("UIPopupSelectCard/btnOK");
    // Unlike a hero call, this request is sent again when its answer is lost. The count of 1
    // afterwards shows that the repeat did not fill a second seat.
    WaitFor("it again", [&] {
        return m_server->CountRequests(Protocol::C2SPlayerMindlinkPutHeroReq::MESSAGE_ID) == 2 &&
               !IsServerAwaited();
    });
    m_platform.Run(1);
    EXPECT_EQ("1", m_platform.TextOf("UISpiritualLink/textNum"));
    EXPECT_TRUE(m_platform.IsShown("UISpiritualLink/objRoot/objItem/cardIcon"));

    // The player's own counts don't wait for an answer.
    RevokeToBottom();
    // The screen must be gone before it is opened again, or the wait for it below would be met by
    // the old one.
    WaitFor("the village", [&] { return !m_platform.IsShown("UISpiritualLink"); });
    m_server->DropReplyTo(Protocol::C2SPlayerMindlinkInfoReq::MESSAGE_ID);
    OpenScreen("UISpiritualLink");
    WaitFor("the screen", [&] { return m_platform.IsShown("UISpiritualLink/textNum"); });
    // The rows need the lost answer and stay away, while both counts come from data that the
    // client already has.
    EXPECT_FALSE(m_platform.IsShown("UISpiritualLink/objRoot/objItem"));
    EXPECT_EQ("1", m_platform.TextOf("UISpiritualLink/textNum"));
    EXPECT_EQ("2", m_platform.TextOf("UISpiritualLink/textSlot"));
}

TEST_F(MindLinkVisit, TheServerMaySellFewerSeatsThanWereWanted) {
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_items[LocalServer::MIND_CRYSTALS] = 250; });
    EnterVillage();
    using Reply = Protocol::S2CPlayerMindlinkUnlockAck;
    // The answer grants a total of 3, one more than the two seats a player starts with, whatever
    // the request asked for.
    m_server->AnswerNext<Protocol::C2SPlayerMindlinkUnlockReq>(
        Reply{.Code = Reply::ResultCode::Success, .MindLinkCount = 3});
    OpenScreen("UISpiritualLink");
    WaitUntilShown("UIPopupMindlinkUnlock/btnOK");
    // 240 fits into the 250 crystals and is three times the 80 asked for later. The screen has to
    // go by the count in the answer and not by this offer.
    EXPECT_THAT(m_platform.TextOf("UIPopupMindlinkUnlock/textCost"), HasSubstr("240"));
    Confirm("UIPopupMindlinkUnlock");
    EXPECT_EQ("3", m_platform.TextOf("UISpiritualLink/textSlot"));
    EXPECT_EQ(3, Me::Instance()->UnlockMindlinkCount);
    // The fourth row, the first one beyond the three seats that were granted.
    m_platform.Tap(m_platform.Find("UISpiritualLink/objRoot")->Children()[3]);
    WaitUntilShown("UIPopupMindlinkUnlock/btnOK");
    EXPECT_THAT(m_platform.TextOf("UIPopupMindlinkUnlock/textCost"), HasSubstr("80 mind"))
        << "the second purchase";
}

}  // namespace
}  // namespace VelmorGames
