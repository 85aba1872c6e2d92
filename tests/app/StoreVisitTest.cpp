/*
 * Plays a visit to the store through taps and then compares three sides: what is shown, what the
 * client's model holds and how many requests reached the local server. The fixture prepares the
 * player, opens the store and offers a short text of the goods, by which tests notice whether a
 * shelf has changed. Most of the trouble is made on purpose, by dropping replies or connections
 * and by moving the clock while a popup is open. A purchase or refresh must then neither be paid
 * twice nor hit the wrong goods.
 */
#include "app/Visit.h"
#include "features/shop/UIVarietyStore.h"
#include "protocol/shop.h"
#include "server/Game.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// At the traders: goods are bought, shelves filled anew, days begin and answers get lost.
class Store : public Visit {
protected:
    // These numbers serve both to count the requests that arrived and to choose the reply that
    // gets lost.
    static constexpr int32_t LIST = Protocol::C2SExchangeStoreListReq::MESSAGE_ID,
                             PICK = Protocol::C2SExchangeStorePickReq::MESSAGE_ID,
                             REFRESH = Protocol::C2SExchangeStoreRefreshReq::MESSAGE_ID;

    // The stages and the 500 of core power are given to the player on the server before the
    // village is entered, so the client starts out with them.
    void Enter(ShopType type = ShopType::Normal) {
        m_server->Do([](LocalServer::Game& game) {
            for (int stage = 510101; stage <= 510112; ++stage)
                game.m_player.m_stages[stage] = {3, 1};
            game.m_player.m_items[LocalServer::CORE_POWER] = 500;
        });
        EnterVillage();
        OpenScreen<UIVarietyStoreViewModel>(
            [type](UIVarietyStoreViewModel& store) { store.StoreTypeProperty.Set(type); });
        WaitUntilShown("UIVarietyStore/itemRoot/thumb");
    }
    // The model is dereferenced unchecked, so call this after Enter has opened the store. The
    // controller may have no model while its screen is closed.
    static UIVarietyStoreViewModel& Model() {
        return *GameKernel::Container().Resolve<UIVarietyStoreController>()->Model();
    }
    // Gives the ids in shelf order, with an x behind what is sold: goods 7 and 9 with the first
    // one bought read "7x 9 ". Comparing two such texts shows a new shelf, a new order and a sale
    // alike.
    static std::string Wares() {
        std::string all;
        for (const auto& entry : Model().Store().Items)
            all += Format("{0}{1} ", entry.Item.Id, entry.Item.IsPicked ? "x" : "");
        return all;
    }
    // Cells stand in the order of the model's items, so one index serves for both. An index past
    // the end throws.
    SceneObject* Cell(size_t index) const {
        return m_platform.Find("UIVarietyStore/itemRoot")->Children().at(index);
    }
    // Returns right after the tap on the purchase button. The caller has to wait for the outcome,
    // be it a reward or a lost answer.
    void Buy(size_t index) {
        m_platform.Tap(Cell(index));
        WaitUntilShown("UIPopupVarietyStoreItemInfos/btnPurchase");
        m_platform.Tap("UIPopupVarietyStoreItemInfos/btnPurchase");
    }
};

TEST_F(Store, SellsEachThingOnceAndForgetsNothing) {
    Enter(ShopType::Maze);
    EXPECT_EQ(1, m_server->CountRequests(LIST));
    EXPECT_TRUE(m_platform.IsShown("ObjCurrencyCorePower"));
    EXPECT_FALSE(m_platform.IsShown("UIVarietyStore/ObjCurrencyGold"));
    const int sparks = Me::Instance()->PlayerInfo->CorePower();
    const auto& bought = Model().Store().Items[0].Item;
    // The price is read before buying, while the reference into the model's list still means the
    // goods on show.
    const int price = ConfigManager::Instance().FindExchangeStoreDrawTemplate(bought.Id)->Price;
    Buy(0);
    CloseRewards();
    EXPECT_EQ(sparks - price, Me::Instance()->PlayerInfo->CorePower());
    EXPECT_TRUE(m_platform.IsShown("UIVarietyStore/itemRoot/objSoldout"));
    // A sold thing must not open its popup again. The half second gives it time to appear if it
    // wrongly would.
    m_platform.Tap(Cell(0));
    m_platform.Run(0.5f);
    EXPECT_FALSE(m_platform.IsShown("UIPopupVarietyStoreItemInfos"));

    // Another trader and back: his list is still good.
    const std::string wares = Wares();
    // The first visit to the normal trader costs the second list request. Going back to the maze
    // must not cost a third.
    m_platform.Tap("UIVarietyStore/tabNormal");
    WaitFor("his goods", [] { return !Model().Store().Items.empty(); });
    m_platform.Tap("UIVarietyStore/tabMaze");
    m_platform.Run(0.2f);
    EXPECT_EQ(wares, Wares());
    EXPECT_EQ(2, m_server->CountRequests(LIST));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Store, FillsItsShelvesAnewForAPrice) {
    Enter();
    const auto gems = [] { return Me::Instance()->PlayerInfo->Crystal(); };
    const auto refresh = [&] {
        m_platform.Tap("UIVarietyStore/btnRefresh");
        WaitUntilShown("UIPopupCrystalCost/btnConfirm");
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
        m_platform.Run(0.6f);
    };
    // Both values are taken before any refresh, since the checks below measure against them.
    const int64_t end = Model().Store().NextRefreshTime, before = gems();
    refresh();  // the first one is free
    EXPECT_EQ(before, gems());
    const std::string wares = Wares();
    // The server carries out the second refresh and takes its price, but the client doesn't hear
    // of it and has to learn the result from the new session.
    m_server->DropReplyTo(REFRESH);
    refresh();
    WaitFor("the loss", [] { return IsServerAwaited(); });
    WaitFor("the session", [] { return !IsServerAwaited(); });
    m_platform.Run(1);
    // The free refresh and the paid one make two requests and cost 20 together. A repeated request
    // after the loss would show up in both checks.
    EXPECT_EQ(before - 20, gems());
    EXPECT_EQ(2, m_server->CountRequests(REFRESH)) << "who pays twice for one?";
    EXPECT_NE(wares, Wares());
    EXPECT_EQ(2, Model().Store().DailyRefreshCount);
    // Refreshing by hand leaves the time of the regular refresh where it was.
    EXPECT_EQ(end, Model().Store().NextRefreshTime);

    // With the day's limit reached in the client's model, the button must lead to a message
    // instead of the question about the price.
    Model().Store().DailyRefreshCount = ConfigManager::Instance().GetCountPriceMax();
    m_platform.Tap("UIVarietyStore/btnRefresh");
    WaitUntilShown("UIPopupConfirm/btnOK");
    EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr("today"));
}

// For the sanitised build: the question outlives whoever shows it.
TEST_F(Store, MayBeLeftWithTheProgramWhileItAsks) {
    Enter();
    m_platform.Tap("UIVarietyStore/btnRefresh");
    // The test ends with the question still open, so what is put to the test is the teardown that
    // follows.
    WaitUntilShown("UIPopupCrystalCost/btnConfirm");
}

// The server knows goods by their places only.
TEST_F(Store, NeverSellsWhatIsNotOnShow) {
    Enter();
    const std::string wares = Wares();
    m_platform.Tap(Cell(0));
    WaitUntilShown("UIPopupVarietyStoreItemInfos/btnPurchase");
    const int64_t end = Model().Store().NextRefreshTime;
    // The clock stands one second before the regular refresh and 1.5 seconds pass, so the shelf is
    // renewed behind the open popup. The purchase tapped afterwards belongs to goods that are gone
    // and must not be sent.
    SetTime(end - 1000);
    m_platform.Run(1.5f);
    m_platform.Tap("UIPopupVarietyStoreItemInfos/btnPurchase");
    m_platform.Run(2);
    EXPECT_EQ(0, m_server->CountRequests(PICK));
    EXPECT_NE(wares, Wares());

    // The shelf changes while its thing is looked at.
    const std::string before = Wares();
    m_platform.Tap(Cell(0));
    WaitUntilShown("UIPopupVarietyStoreItemInfos/btnPurchase");
    // Reversing keeps the same goods but moves them, so the place remembered by the popup now
    // holds something else. The client learns of it through the new session that follows the
    // dropped connection.
    m_server->Do([](LocalServer::Game& game) {
        std::ranges::reverse(game.m_player.m_stores.at(int32_t(ShopType::Normal)).Items);
    });
    m_server->DropConnections();
    WaitFor("the new shelf", [&] { return Wares() != before && !IsServerAwaited(); });
    m_platform.Tap("UIPopupVarietyStoreItemInfos/btnPurchase");
    m_platform.Run(2);
    EXPECT_EQ(0, m_server->CountRequests(PICK));

    m_platform.Tap(Cell(0));
    WaitUntilShown("UIPopupVarietyStoreItemInfos/btnPurchase");
    // This time nobody taps. The popup has to close by itself when the refresh falls due, and ten
    // seconds must bring one new list, not a request repeated over and over.
    SetTime(Model().Store().NextRefreshTime);
    const int lists = m_server->CountRequests(LIST);
    m_platform.Run(10);
    EXPECT_FALSE(m_platform.IsShown("UIPopupVarietyStoreItemInfos"));
    EXPECT_EQ(lists + 1, m_server->CountRequests(LIST));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Store, ShowsWhatWasBoughtWhenTheAnswerIsLost) {
    Enter();
    // Has to come before Buy, which sends the request whose answer is to be lost.
    m_server->DropReplyTo(PICK);
    Buy(1);
    WaitFor("the loss", [] { return IsServerAwaited(); });
    WaitFor("the session", [] { return !IsServerAwaited(); });
    m_platform.Run(1);
    EXPECT_TRUE(Model().Store().Items[1].Item.IsPicked);
}

}  // namespace
}  // namespace VelmorGames
