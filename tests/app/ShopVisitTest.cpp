/*
 * Plays the shop of a running game against a local server and a scripted platform, and compares
 * what the player is promised, told and charged with what he then owns. A purchase starts at the
 * controller or by touch, becomes an order on the server, passes through the platform's payment
 * and returns as goods when the order is credited. The tests step in through Do, scripted answers
 * and the clock. Scripts must be in place before the purchase that meets them, and an order must
 * exist before it can be credited or dropped.
 */
#include "app/Visit.h"
#include "features/shop/UIShopView.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Toggle.h"
#include "protocol/bounty.h"
#include "protocol/heroes.h"
#include "server/Game.h"
#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/RedDots.h"

namespace VelmorGames {
namespace {

using namespace Protocol;
using testing::HasSubstr;
using testing::IsEmpty;
using Tab = UIShopSubTypeEnum;

// The first helpers go straight to the controller, the server or the view models; those under "By
// touch" go through the screen, so they also notice a button that can't be reached.
class ShopVisit : public Visit {
protected:
    // The leading digits are the group that Offer searches: 1101 / 100 = 11, so GIFT and COINS
    // share group 11, while GEMS is in 14 and CARD in 21.
    static constexpr int GIFT = 1101, COINS = 1102, GEMS = 1401, CARD = 2101;

    static UIShopController& Shop() { return *GameKernel::Container().Resolve<UIShopController>(); }
    static int64_t Gems() { return Me::Instance()->PlayerInfo->Crystal(); }
    // Searches again on each call, so a test sees the current item after a restart, a new day or a
    // new rank. An unknown id gives nullptr, which the callers here dereference without asking.
    static ShopItem Offer(int id) {
        for (const ShopItem& item : Shop().GetGoodsByGroup(id / 100))
            if (item->Id == id) return item;
        return nullptr;
    }
    // The server takes its time with orders: now it doesn't.
    void Credit() {
        // Reaches just the orders that exist at this moment. One that arrives later keeps its own
        // time, which is why some tests call this again and again inside WaitFor.
        m_server->Do([](LocalServer::Game& game) {
            for (auto& order : game.m_player.m_orders)
                order.m_time = 0;
        });
    }
    // Nothing is credited for another second.
    void Postpone() {
        // The delay starts anew from the server's present time, so the call has to be repeated for
        // as long as the goods are to stay away.
        m_server->Do([](LocalServer::Game& game) {
            for (auto& order : game.m_player.m_orders)
                order.m_time = game.Now();
        });
    }
    // With its order gone, a payment has nothing left to be credited by, however long the game
    // waits.
    void ForgetOrders() {
        m_server->Do([](LocalServer::Game& game) { game.m_player.m_orders.clear(); });
    }
    void Give(int32_t item, int64_t count) {
        // GiveItem notes what it changed in the notice, and Push sends that to the game. Without
        // the push only the server would know of the items.
        m_server->Do([item, count](LocalServer::Game& game) {
            S2CItemsChangeNtf notice;
            game.GiveItem(item, count, notice.Changes);
            game.Push(notice);
        });
    }
    int CountPayments() const { return m_platform.Sdk.CountOf("paymentWithParameters"); }
    // The platform knows an offer by its PayId, not by the shop's id, so the id is translated
    // first.
    void AnswerPayment(const char* answer, int id) { m_platform.Sdk.Answer(answer, Offer(id)->PayId); }

    void ClosePopups() {
        const auto popups = GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
        // Works on the view models, so no button has to be in sight. With nothing open it does
        // nothing, and so it can be repeated in a wait.
        for (const auto& popup : popups)
            popup->DialogResultProperty.Set(DialogResult::Close);
    }
    bool IsSaid(const char* where, const std::string& words) const {
        // The text is read only if the object is shown, so words left in a hidden popup don't
        // count. Part of the text is enough.
        return m_platform.IsShown(where) && m_platform.TextOf(where).find(words) != std::string::npos;
    }
    void WaitForPayment() {
        // Compares with the count at the previous wait, not with the count now. If that was 3 and
        // the purchase has already made it 4 before this call, the wait ends at once instead of
        // missing the payment.
        WaitFor("the payment", [this, before = m_payments] { return CountPayments() > before; });
        m_payments = CountPayments();
    }
    // The number of payments at the end of the last WaitForPayment. Tests also compare it with
    // CountPayments to show that no further payment was started.
    int m_payments = 0;

    // --- By touch
    void PayAtOnce() {
        // The answer comes from inside the payment call itself. The last entry in Calls is then
        // the call being made, and its first argument is the id that the answer must repeat.
        m_platform.Sdk.On("paymentWithParameters", [this] {
            m_platform.Sdk.Answer("didPaymentSuccess",
                                  std::get<std::string>(m_platform.Sdk.Calls.back().m_arguments[0]));
        });
    }
    // Scrolls the strip if needed, taps the tab and returns when its page is there. The shop must
    // already be open.
    void Choose(Tab tab) {
        for (const auto* const item : m_platform.Find("UIShop/tabs")->InChildren<UIShopToggleItem>()) {
            if (item->subType != tab) continue;
            const SceneObject* const toggle = item->tglItem->Object();
            // The strip's centre is both the place where the finger goes down and the place to
            // which the tab is brought.
            const Vec2 strip = test::TestPlatform::CentreOf(m_platform.Find("UIShop/srSubsContent"));
            // Farther tabs are dragged into sight.
            const float way = strip.x - test::TestPlatform::CentreOf(toggle).x;
            // With the centre at 540 and a tab at 1100, way is -560, so the finger drags 560 to
            // the left. A tab at 900 is 360 away and is tapped where it is. The last point is
            // given twice so that the finger is at rest when it lifts.
            if (std::abs(way) > 400)
                m_platform.Touch()
                    .Down(strip)
                    .MoveTo(strip + Vec2{way / 2, 0})
                    .MoveTo(strip + Vec2{way, 0})
                    .MoveTo(strip + Vec2{way, 0})
                    .Up();
            // The strip has to come to rest first, because the tap goes to where the tab is by
            // then.
            m_platform.Run(1);
            m_platform.Tap(toggle);
        }
        WaitFor("the page", [&] {
            // There may be no page at all while the new one loads, or still the old one, so both
            // its presence and its type are checked.
            const auto* const page =
                m_platform.Find("UIShop/objViewsRoot")->FirstInChildren<UIShopComponentBase>();
            return page && page->Type == tab;
        });
        m_platform.Run(0.6f);  // its rows
    }
    // On its price: in the middle there are its contents.
    void TapCard(const std::string& card) {
        m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find(card + "/tag")));
    }
    void Buy() {
        // Expects that the caller has just tapped something that opens this popup. For goods that
        // cost money, the platform's answer must already be scripted, as PayAtOnce does.
        WaitUntilShown("UIPopupShopItemShow/btnPurchase");
        m_platform.Tap("UIPopupShopItemShow/btnPurchase");
        CloseGains();
    }
    void GoToTrader() {
        WaitUntilShown("Signs/market");
        m_platform.Tap("Signs/market");
        WaitUntilShown("UIVarietyStore/itemRoot/thumb");
    }
    // Also a new VIP level.
    void CloseGains() {
        CloseRewards();
        // Asks again after each tap, as one popup may be followed by another. The half second
        // gives the tapped one time to go.
        while (m_platform.IsShown("UIPopupVipLevelup")) {
            m_platform.Tap({540, 300});
            m_platform.Run(0.5f);
        }
    }
};

// Every way that a purchase can take: what the player gets, once, and what he is told. He can go on after
// each.
TEST_F(ShopVisit, EachPurchaseEndsWithItsGoodsOrAReason) {
    using Code = S2CShopBuyAck::ResultCode;
    // Nothing is sent yet: the returned function, run before the purchase, sets the server's
    // answer to the next order.
    const auto refuse = [this](Code code) {
        return [this, code] { m_server->AnswerNext<C2SShopBuyReq>(S2CShopBuyAck{.Code = code}); };
    };
    // The platform answers at once, or not at all.
    const auto pay = [this](const char* answer) {
        // The hook answers with the PayId of GEMS, so it suits the cases that buy GEMS and no
        // others.
        return [this, answer] {
            m_platform.Sdk.On("paymentWithParameters", [this, answer] {
                if (*answer) AnswerPayment(answer, GEMS);
            });
        };
    };
    // The wait comes first because an order that isn't there yet can't be made due.
    const auto credit = [this] {
        WaitForPayment();
        Credit();
    };
    // As if the payment had come to the server a while ago.
    const auto creditLate = [this] {
        WaitForPayment();
        // The order has to go before the gems are given by hand, or the server could credit it as
        // well and the player would get them twice.
        ForgetOrders();
        m_server->Do([payId = Offer(GEMS)->PayId](LocalServer::Game& game) {
            S2CChargeSuccessNtf notice{.PayId = payId, .PayTime = game.Now() - 11'000};
            game.GiveItem(LocalServer::GEMS, 60, notice.Changes);
            game.Push(notice);
        });
    };
    const auto never = [this] {
        WaitForPayment();
        ForgetOrders();
    };
    // For a payment that the platform has reported as failed: one second later the screen must be
    // free again, with no wait for goods that won't come.
    const auto goOn = [this] {
        WaitForPayment();
        m_platform.Run(1);
        EXPECT_FALSE(UIViewManager::Instance()->IsBlock()) << "there is nothing to wait for";
    };
    struct Case {
        const char* m_what;
        int m_id;
        std::function<void()> m_before;  // what the server and the platform will do
        std::function<void()> m_then;    // after the tap
        // The exact gain, counted from before the case. With 0 nothing is awaited, but the balance
        // is still compared at the end.
        int m_gems;
        // A part of the tip or popup that must appear.
        const char* m_said;
    };
    // Turns down the price 0.99 and lets other prices pass. The cases hand out a pointer to it, so
    // it is declared before them and taken back with Provide(nullptr).
    struct : PlayTimeRules {
        bool DetectGameCharge(const std::string& price) override { return price != "0.99"; }
    } rules;
    // The order matters, since one player goes through them all. The first case uses up the gift
    // that the second finds sold out. The first paid GEMS bring 120, the later ones 60, because
    // the bonus for a first purchase is gone by then. Cases that change the rules or the settings
    // put them back in m_then, or the next ones would fail too.
    const Case cases[] = {
        {"free", GIFT, {}, {}, 20, ""},
        {"free, but sold out", GIFT, {}, {}, 0, "any more"},
        {"refused", COINS, refuse(Code::Error), {}, 0, "didn't work"},
        {"not open", COINS, refuse(Code::FunctionNotOpen), {}, 0, "yet"},
        {"unknown", COINS, refuse(Code::ItemNotFound), {}, 0, "aren't sold"},
        {"by the rules for minors", COINS, [&rules] { PlayTimeRules::Provide(&rules); },
         [] { PlayTimeRules::Provide(nullptr); }, 0, ""},
        {"while nothing is sold", COINS, [] { GameSettings::Instance()->EnablePayment = false; },
         [] { GameSettings::Instance()->EnablePayment = true; }, 0, "aren't available"},
        {"over the limit", COINS, refuse(Code::BuyLimit), {}, 0, "any more"},
        {"wrong choice", COINS, refuse(Code::OptionalError), {}, 0, "didn't work"},
        {"paid, the first time", GEMS, pay("didPaymentSuccess"), credit, 120, "Thank you"},
        {"paid, credited late", GEMS, pay("didPaymentSuccess"), creditLate, 60, "has arrived"},
        {"paid, never credited", GEMS, pay("didPaymentSuccess"), never, 0, "longer than usual"},
        {"not paid", GEMS, pay("didPaymentFail"), goOn, 0, ""},
        {"no answer from the platform, but credited", GEMS, pay(""), credit, 60, "Thank you"},
        {"no answer at all", GEMS, pay(""), never, 0, "longer than usual"},
        {"the platform refuses", GEMS, [this] { m_platform.Sdk.Refuse("paymentWithParameters"); },
         [this] { WaitForPayment(); }, 0, "didn't work"},
    };
    EnterVillage();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // Taken before anything is prepared, so whatever the case adds counts towards m_gems.
        const int64_t gems = Gems();
        if (c.m_before) c.m_before();
        Shop().OnPurchaseItem(Offer(c.m_id));
        if (c.m_then) c.m_then();
        // Any gain ends this wait; whether it is the right one is decided by the comparison at the
        // end of the case.
        if (c.m_gems > 0) WaitFor(c.m_what, [&] { return Gems() > gems; });
        if (*c.m_said)
            WaitFor(c.m_said, [&] {
                // The reason may come as a passing tip or as a popup, depending on the case, so
                // both are looked at.
                if (IsSaid("UITips", c.m_said) || IsSaid("UIPopupConfirm/txtConent", c.m_said)) return true;
                // Thanks come after the goods.
                if (m_platform.IsShown("UIPopupReward") || m_platform.IsShown("UIPopupVipLevelup"))
                    ClosePopups();
                return false;
            });
        // Also waits for the tip to fade. Otherwise the words of this case could be taken for
        // those of the next one.
        WaitFor("the end", [&] {
            ClosePopups();
            return !UIViewManager::Instance()->IsBlock() && !m_platform.IsShown("UITips") &&
                   !UIViewManager::Instance()->HasPopup();
        });
        EXPECT_EQ(gems + c.m_gems, Gems());
    }
}

// Each row of the shop's tables, at the rank that the player has by then.
TEST_F(ShopVisit, WhatAnOfferPromisesIsWhatComes) {
    // Items and heroes go into one map by id, an item with its count and a hero with one for each
    // copy. Two equal heroes therefore count as 2, and one comparison covers everything.
    const auto owned = [this] {
        std::map<int32_t, int64_t> things;
        m_server->Do([&things](const LocalServer::Game& game) {
            for (const auto& [id, count] : game.m_player.m_items)
                things[id] = count;
            for (const auto& hero : game.m_player.m_heroes)
                ++things[hero.m_id];
        });
        things.erase(LocalServer::VIP_POINTS);  // come with all that is paid for
        return things;
    };
    PayAtOnce();
    EnterVillage();
    for (const ShopItem& row : Shop().GetGoodsByGroup(0)) {
        if (row->ShowType() == Tab::TimePack) continue;  // sold only while the server offers it
        SCOPED_TRACE(row->Name());
        // The list in the loop was fetched once, at the start. The purchases since then may have
        // raised the player's rank, so the current item is looked up by its id.
        const ShopItem item = Offer(row->Id);
        auto promised = owned();
        std::vector<int32_t> chosen;
        // An entry without goods is a place that the player fills himself. The first such place
        // gets CustomItems[0], the second CustomItems[1], because chosen grows by one for each. At
        // least as many options as free places are needed, or at() throws.
        for (const std::optional<Goods>& one : item->Items) {
            const Goods goods = one ? *one : GoodsOf(*item->CustomItems.at(chosen.size()));
            if (!one) chosen.push_back(item->CustomItems.at(chosen.size())->ContentId);
            promised[goods.Id] += goods.Count;
        }
        // Has to be asked before the purchase, which uses up the bonus.
        if (item->HasFirstPurchaseBonus()) promised[LocalServer::GEMS] += item->DiscountValue;
        // The order takes the choice from the item, so it must be set before the purchase.
        item->CustomItemsProperty.Set(chosen);
        const auto before = owned();
        Shop().OnPurchaseItem(item);
        // The order reaches the server some time after the purchase begins, so Credit is repeated
        // until something has changed. For free goods it simply finds no order.
        WaitFor("the goods", [&] {
            Credit();
            return owned() != before;
        });
        // Compares everything owned, so goods that come twice, or that nobody promised, fail as
        // well as missing ones.
        EXPECT_EQ(promised, owned());
        WaitFor("the end", [&] {
            ClosePopups();
            return !UIViewManager::Instance()->IsBlock() && !UIViewManager::Instance()->HasPopup();
        });
    }
}

// By touch alone: everything is bought once, and still counted after a restart.
TEST_F(ShopVisit, ThePlayerShopsAndFindsAllOfItAgain) {
    PayAtOnce();
    // Set before the player enters, so the game starts with this level, rank and gold.
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_level = 10;
        game.m_player.m_items[LocalServer::VIP_POINTS] = 300;
        game.m_player.m_items[LocalServer::GOLD] = 100'000;
    });
    EnterVillage();
    m_platform.Tap("Lobby/objCrystalAdd");
    WaitUntilShown("UIShop/btnVip");
    m_platform.Tap("UIShop/btnVip");
    WaitUntilShown("UIPopupVipInfo/btnGet");
    m_platform.Tap("UIPopupVipInfo/btnGet");
    CloseGains();
    EXPECT_EQ("Collected", m_platform.TextOf("UIPopupVipInfo/btnGet"));
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);

    Choose(Tab::DailyDeals);
    EXPECT_EQ(1, RedDots::Current().GetNewNoticeCount(NewNoticeType::ShopDaily));
    TapCard("UIShop/cardRoot/itemCard");
    CloseGains();
    EXPECT_EQ(0, RedDots::Current().GetNewNoticeCount(NewNoticeType::ShopDaily));

    Choose(Tab::WeeklyDeals);
    // The first round has to choose the contents. The second goes straight to the purchase, which
    // shows that the choice was kept, and after it the chest is sold out.
    for (int i = 0; i < 2; ++i) {
        SCOPED_TRACE(i);
        if (i == 0) {
            m_platform.Tap("UIShop/taskRoot/itemTask/button");
            WaitUntilShown("UIPopupSelectionCustomItems/btnConfirm");
            m_platform.Tap("UIPopupSelectionCustomItems/itemRoot/objItem");
            // With one choice made there is still an empty place, so this must bring the hint and
            // leave the popup open.
            m_platform.Tap("UIPopupSelectionCustomItems/btnConfirm");
            WaitFor("the hint", [&] { return IsSaid("UITips", "every place"); });
            // The last place is picked first and then an option for it. The options are looked up
            // after that tap, in case it has changed them.
            const SceneObject* const places = m_platform.Find("UIPopupSelectionCustomItems/customRoot");
            m_platform.Tap(test::TestPlatform::CentreOf(places->Child(places->ChildCount() - 1)));
            const SceneObject* const options = m_platform.Find("UIPopupSelectionCustomItems/itemRoot");
            m_platform.Tap(test::TestPlatform::CentreOf(options->Child(options->ChildCount() - 1)));
            m_platform.Tap("UIPopupSelectionCustomItems/btnConfirm");
            m_platform.Run(1);
        }
        m_platform.Tap("UIShop/taskRoot/itemTask/button");
        CloseGains();
    }
    m_platform.Run(1);
    EXPECT_TRUE(m_platform.IsShown("UIShop/taskRoot/itemTask/objSoldout"));

    Choose(Tab::MonthlyCard);
    m_platform.Tap("UIShop/cardRoot/itemCard/btnPurchase");
    Buy();
    // Takes the card's gift for today, after which its notice must be gone.
    m_platform.Tap("UIShop/cardRoot/itemCard/objSubIcon");
    CloseGains();
    EXPECT_FALSE(m_platform.IsShown("UIShop/cardRoot/itemCard/animNotice"));

    Choose(Tab::GrowthDeals);
    EXPECT_EQ("(3/3)", m_platform.TextOf("UIShop/taskRoot/itemTask/txtProgressPercent")) << "of stage 1-3";
    // The stage is already reached, but the reward is collected only after the fund has been
    // bought.
    m_platform.Tap("UIShop/viewPurchase/btnPurchase");
    Buy();
    m_platform.Tap("UIShop/taskRoot/itemTask/btnGet");
    CloseGains();
    EXPECT_TRUE(m_platform.IsShown("UIShop/taskRoot/itemTask/objDisableMask"));

    // New goods from the trader, the second time for gems, and one of them.
    m_platform.Tap("Lobby/bar/lobby");
    GoToTrader();
    // Compared before the purchase from the trader, so that only the two refreshes count: the
    // first costs nothing, the second 20.
    const int64_t gems = Gems();
    for (int i = 0; i < 2; ++i) {
        m_platform.Tap("UIVarietyStore/btnRefresh");
        WaitUntilShown("UIPopupCrystalCost/btnConfirm");
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
        m_platform.Run(1);
    }
    EXPECT_EQ(gems - 20, Gems());
    m_platform.Tap("UIVarietyStore/itemRoot/itemPrefab");
    WaitUntilShown("UIPopupVarietyStoreItemInfos/btnPurchase");
    m_platform.Tap("UIPopupVarietyStoreItemInfos/btnPurchase");
    CloseGains();
    EXPECT_TRUE(m_platform.IsShown("UIVarietyStore/itemRoot/objSoldout"));

    // From here on, what the screens show must come from what was saved.
    Restart();
    EnterVillage();
    GoToTrader();
    EXPECT_TRUE(m_platform.IsShown("UIVarietyStore/itemRoot/objSoldout"));
    m_platform.Tap("UIVarietyStore/btnRefresh");
    WaitUntilShown("UIPopupCrystalCost/btnCancel");
    // The third refresh costs 50, after nothing and 20, so the two from before the restart still
    // count. It is cancelled, as only the price is of interest.
    EXPECT_TRUE(IsSaid("UIPopupCrystalCost/txtConent", "50 gems"));
    m_platform.Tap("UIPopupCrystalCost/btnCancel");
    m_platform.Run(0.5f);
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    m_platform.Tap("Lobby/bar/shop");
    WaitUntilShown("UIShop/cardRoot/itemCard/objSoldout");
    Choose(Tab::WeeklyDeals);
    EXPECT_EQ("1", m_platform.TextOf("UIShop/taskRoot/itemTask/txtSubNum"))
        << "his purchases have brought him a higher rank";
    Choose(Tab::MonthlyCard);
    EXPECT_EQ("30 d left", m_platform.TextOf("UIShop/cardRoot/itemCard/textMonthCardDays"));
    EXPECT_FALSE(m_platform.IsShown("UIShop/cardRoot/itemCard/animNotice"));
    Choose(Tab::GrowthDeals);
    EXPECT_EQ("Bought", m_platform.TextOf("UIShop/viewPurchase/lblPrice"));
    EXPECT_TRUE(m_platform.IsShown("UIShop/taskRoot/itemTask/objDisableMask"));
    // Comes last so that it covers the whole visit.
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// Pages that look again after a lost connection may be on their way out by then.
TEST_F(ShopVisit, ClosesInTheFrameInWhichTheConnectionIsBack) {
    EnterVillage();
    for (const Tab tab : {Tab::GrowthDeals, Tab::HeroicTour}) {
        OpenShop(tab);
        m_platform.Run(1);
        m_server->DropConnections();
        // The game is left waiting for five seconds with its connection gone and the server held
        // back.
        m_server->Hold();
        m_platform.Run(5);
        m_server->Release();
        // No time runs between Release and this key, so the page is closed while it is also due to
        // ask the server again.
        m_platform.Key(Key::Back);
        WaitFor("the village", [] { return !IsServerAwaited(); });
        EXPECT_FALSE(HasScreen<UIShopController>());
    }
}

// A midnight on which day, week and month begin. Whatever is open then, the gifts are back afterwards, for
// nothing.
TEST_F(ShopVisit, MidnightBringsTheGiftsBack) {
    struct Case {
        const char* m_what;
        std::function<void()> m_wait;  // where the player is at that time
    };
    const Case cases[] = {
        {"a tab that changes", [] { OpenShop(Tab::DailyDeals); }},
        {"another tab", [] { OpenShop(Tab::GemDeals); }},
        {"no shop", [] {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // The date is turned into a time as if there were no time zone, so the zone's offset is
        // taken off below to get the real moment. Another 20 seconds less leaves time to enter and
        // take the gifts before midnight.
        const int64_t midnight = DateTime(2027, 3, 1).ToUnixMs();  // a Monday
        m_platform.SetLocalTime(DateTime::FromUnixMs(midnight - LocalServer::ZoneOffset(midnight) - 20'000));
        Restart();
        EnterVillage();
        for (const int gift : {1101, 1201, 1301}) {
            Shop().OnPurchaseItem(Offer(gift));
            CloseRewards();
            EXPECT_TRUE(Offer(gift)->IsOverBuyLimit());
        }
        c.m_wait();
        // Read after the gifts, since they bring gems themselves.
        const int64_t gems = Gems();
        // Longer than the 20 seconds that were left at the start, so midnight has passed whatever
        // entering has taken.
        m_platform.Run(25);
        EXPECT_EQ(1, RedDots::Current().GetNewNoticeCount(NewNoticeType::ShopDaily));
        EXPECT_EQ(1, RedDots::Current().GetNewNoticeCount(NewNoticeType::ShopWeekly));
        EXPECT_EQ(1, RedDots::Current().GetNewNoticeCount(NewNoticeType::ShopMonthly));
        for (const Tab tab : {Tab::DailyDeals, Tab::WeeklyDeals, Tab::MonthlyDeals}) {
            OpenShop(tab);
            m_platform.Run(1);
            EXPECT_FALSE(m_platform.IsShown("UIShop/objSoldout"));
        }
        EXPECT_EQ(gems, Gems());
        // The goods that midnight brings must not use up one of the day's refreshes either.
        m_server->Do(
            [](LocalServer::Game& game) { EXPECT_EQ(0, game.DeedsToday(LocalServer::Deed::ShopRefresh)); });
    }
}

// Twice a day, once something has been paid for; the server counts.
TEST_F(ShopVisit, TheDaysDealsComeBackForGems) {
    // Buys one free and one paid offer, as a refresh is open only to those who have paid for
    // something. Both counts must be 0 before, so it works on a fresh day or after a refresh.
    const auto buy = [this] {
        for (const int id : {GIFT, COINS}) {
            Shop().OnPurchaseItem(Offer(id));
            WaitFor("the goods", [&] {
                Credit();
                return Offer(id)->BuyCountProperty.Value() == 1;
            });
            WaitFor("the end", [&] {
                ClosePopups();
                return !UIViewManager::Instance()->IsBlock() && !UIViewManager::Instance()->HasPopup();
            });
        }
    };
    const auto refresh = [this] {
        OpenShop(Tab::DailyDeals);
        WaitUntilShown("UIShop/btnRefresh");
        m_platform.Tap("UIShop/btnRefresh");
    };
    PayAtOnce();
    EnterVillage();
    refresh();
    WaitFor("the reason", [&] { return IsSaid("UITips", "nothing to refresh"); });
    // The popup names what is left before this refresh, so 2 comes first and then 1. After both
    // rounds the limit is reached.
    for (const char* const left : {"today: 2", "today: 1"}) {
        SCOPED_TRACE(left);
        buy();
        // Read after buy, because the gift adds gems: from 500 the refresh must leave exactly 400.
        const int64_t gems = Gems();
        refresh();
        WaitUntilShown("UIPopupConfirm/btnOK");
        EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr(left));
        m_platform.Tap("UIPopupConfirm/btnOK");
        WaitFor("new goods", [&] { return Offer(GIFT)->BuyCountProperty.Value() == 0; });
        m_platform.Run(0.5f);
        EXPECT_EQ(gems - 100, Gems());
        // The next round then starts from what the server has kept, including the number of
        // refreshes left.
        Restart();
        EnterVillage();
        EXPECT_FALSE(Offer(GIFT)->IsOverBuyLimit());
    }
    // Without new purchases the game would answer that there is nothing to refresh, and the limit
    // wouldn't be tested.
    buy();
    refresh();
    WaitFor("the limit", [&] { return IsSaid("UITips", "No more refreshes"); });
}

TEST_F(ShopVisit, ANewLevelShowsTheGiftsThatItOpens) {
    // The old experience is removed too, so that the 300 given later count from nothing.
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_level = 1;
        game.m_player.m_items.erase(LocalServer::PLAYER_EXP);
    });
    EnterVillage();
    EXPECT_EQ(0, RedDots::Current().GetNewNoticeCount(NewNoticeType::ShopDaily));
    // Comes by notice while the player is in the village, so the red dot has to follow without a
    // restart or a visit to the shop.
    Give(LocalServer::PLAYER_EXP, 300);
    m_platform.Run(1);
    EXPECT_EQ(1, RedDots::Current().GetNewNoticeCount(NewNoticeType::ShopDaily));
}

TEST_F(ShopVisit, AChoiceOutlivesANewRank) {
    EnterVillage();
    OpenShop(Tab::WeeklyDeals);
    m_platform.Run(1);
    // Asks the model each time, because a new rank may put another object in this place. A kept
    // pointer would show the old item's choice and prove nothing.
    const auto chest = [] { return Shop().Model()->ShopCollection[0]; };
    chest()->CustomItemsProperty.Set({chest()->CustomItems.at(0)->ContentId});
    Give(LocalServer::VIP_POINTS, 5000);
    m_platform.Run(2);
    EXPECT_EQ(1u, chest()->CustomItemsProperty.Value().size());
}

// A gift of the day's first moment is there before the countdown has asked for the new goods.
TEST_F(ShopVisit, TheNewDayTakesNoGems) {
    // A Wednesday in the middle of a week and a month, so only the day's goods change.
    const int64_t midnight = DateTime(2027, 3, 3).ToUnixMs();
    m_platform.SetLocalTime(DateTime::FromUnixMs(midnight - LocalServer::ZoneOffset(midnight) - 20'000));
    Restart();
    EnterVillage();
    OpenShop(Tab::DailyDeals);
    // Must be read before midnight; afterwards tomorrow would be a day later and the wait would
    // miss the moment.
    const int64_t newDay = TimerUtil::GetTomorrowZeroTime(), gems = Gems();
    WaitFor("midnight", [newDay] { return TimerUtil::CurDateTimeUnix() > newDay + 300; });
    Shop().OnPurchaseItem(Offer(GIFT));
    m_platform.Run(5);
    // The gift's 20 gems and no deduction: the new goods that the countdown asks for afterwards
    // must be free.
    EXPECT_EQ(gems + 20, Gems());
}

TEST_F(ShopVisit, AtMidnightTheSoldOutAreBackInAMoment) {
    const int64_t midnight = DateTime(2027, 3, 3).ToUnixMs();
    m_platform.SetLocalTime(DateTime::FromUnixMs(midnight - LocalServer::ZoneOffset(midnight) - 20'000));
    Restart();
    EnterVillage();
    Shop().OnPurchaseItem(Offer(GIFT));
    CloseRewards();
    OpenShop(Tab::DailyDeals);
    const int64_t newDay = TimerUtil::GetTomorrowZeroTime();
    // Returns the whole tip, so that the caller can check when the goods are said to be back.
    const auto tapSoldOut = [this] {
        m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find("UIShop/objSoldout")));
        WaitFor("a word", [this] { return IsSaid("UITips", "Sold out"); });
        return m_platform.TextOf("UITips");
    };
    m_platform.Run(1);
    // Less than a minute is left. The seconds aren't compared, as they depend on how long entering
    // took.
    EXPECT_THAT(tapSoldOut(), HasSubstr("Back in 00:00:"));
    WaitFor("midnight", [newDay] { return TimerUtil::CurDateTimeUnix() > newDay + 300; });
    // Midnight is over but the new goods aren't here yet, so the tip must not start counting down
    // to the next midnight.
    EXPECT_THAT(tapSoldOut(), HasSubstr("in a moment"));
}

// The connection breaks before the answer to an order: the game asks again, and the order is paid for once.
TEST_F(ShopVisit, ALostOrderIsPaidForOnce) {
    PayAtOnce();
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_level = 10; });
    EnterVillage();
    OpenShop(Tab::MonthlyCard);
    m_platform.Run(1);
    struct Case {
        const char* m_button;
        // m_payments is what this round adds, m_days is the card's total after it. The second
        // round goes from 30 to 60, so goods credited twice would show as 90.
        int m_payments, m_days;
    };
    for (const auto& [button, payments, days] :
         {Case{"UIPopupConfirm/btnCancel", 0, 30}, Case{"UIPopupConfirm/btnOK", 1, 60}}) {
        SCOPED_TRACE(button);
        const int before = CountPayments(), orders = m_server->CountRequests(C2SShopBuyReq::MESSAGE_ID);
        // The server still receives the order and only its reply is lost, so it knows of an order
        // that the game has no answer to.
        m_server->DropReplyTo(C2SShopBuyReq::MESSAGE_ID);
        Shop().OnPurchaseItem(Offer(CARD));
        // The connection may break only after the order has arrived; earlier there would be
        // nothing on the server to ask about.
        WaitFor("the order", [&] { return m_server->CountRequests(C2SShopBuyReq::MESSAGE_ID) > orders; });
        m_server->DropConnections();
        WaitUntilShown(button);
        EXPECT_TRUE(IsSaid("UIPopupConfirm/txtConent", "Pay for it now"));
        m_platform.Tap(button);
        m_platform.Run(5);
        ClosePopups();
        // More time after the popups are closed, so that a second payment or credit would have
        // happened before the counts are compared.
        m_platform.Run(5);
        EXPECT_EQ(before + payments, CountPayments());
        EXPECT_EQ(days, Offer(CARD)->MonthCardDaysProperty.Value()) << "once";
        EXPECT_FALSE(UIViewManager::Instance()->IsBlock());
    }
}

// The money has gone, the goods are late: whoever asks again neither pays again nor cancels it.
TEST_F(ShopVisit, WhatIsPaidForIsNotPaidForAgain) {
    PayAtOnce();
    EnterVillage();
    Shop().OnPurchaseItem(Offer(GEMS));
    WaitForPayment();
    for (int time = 0; time < 2; ++time) {
        WaitFor("the news", [this] {
            // Repeated at each step of the wait, so that the order doesn't become due before the
            // game gives up waiting.
            Postpone();
            return IsSaid("UIPopupConfirm/txtConent", "longer than usual");
        });
        EXPECT_FALSE(m_platform.IsShown("UITips")) << "nothing has failed";
        ClosePopups();
        m_platform.Run(1);
        // Only the first round asks again. The second then expects the same news for that request,
        // not another payment.
        if (time == 0) Shop().OnPurchaseItem(Offer(GEMS));
    }
    EXPECT_EQ(m_payments, CountPayments());
    EXPECT_EQ(0, m_server->CountRequests(C2SShopBuyCancelReq::MESSAGE_ID));
    const int64_t gems = Gems();
    // Works only because the first order is still on the server, neither cancelled nor replaced.
    Credit();
    WaitFor("the gems", [&] { return Gems() > gems; });
    ClosePopups();
    Shop().OnPurchaseItem(Offer(GEMS));
    // Once the goods have come, the same offer can be paid for again: this wait ends only with a
    // new payment.
    WaitForPayment();
}

// Credited while another tab is on show, and while the next payment is under way.
TEST_F(ShopVisit, APaymentFindsItsGoodsWhereverThePlayerIs) {
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_level = 10; });
    EnterVillage();
    OpenShop(Tab::GrowthDeals);
    m_platform.Run(1);
    // No answer from the platform is scripted, so this payment stays open until the server credits
    // it.
    Shop().OnPurchaseItem(Offer(4201));
    WaitForPayment();
    Shop().Purchase(Offer(4201));
    EXPECT_EQ(m_payments, CountPayments()) << "it is being paid for";
    OpenShop(Tab::DailyDeals);
    // It carries the PayId of another offer, so it must neither end the wait for the fund nor
    // count as its failure.
    AnswerPayment("didPaymentFail", GEMS);  // an old one
    m_platform.Run(1);
    EXPECT_TRUE(UIViewManager::Instance()->IsBlock()) << "the fund is still being paid for";
    Credit();
    WaitFor("the fund", [this] { return Offer(4201)->IsAlreadyBuyProperty.Value(); });
    WaitFor("the end", [this] {
        ClosePopups();
        return !UIViewManager::Instance()->IsBlock();
    });
}

TEST_F(ShopVisit, APageThatComesLateHasNoPlaceAnyMore) {
    EnterVillage();
    OpenShop(Tab::DailyDeals);
    m_platform.Run(1);
    // Holds back the content of the weekly page, so it is still loading when the player moves on.
    m_platform.Content.Hold("UI/Shop/Weekly");
    OpenShop(Tab::WeeklyDeals);
    m_platform.Run(0.5f);
    EXPECT_TRUE(m_platform.IsShown("UIShop/objViewsRoot/Daily")) << "no empty moment";
    OpenShop(Tab::GemDeals);
    m_platform.Run(0.5f);
    // The weekly page is ready only now, with the gems on show. It must be dropped: one child is
    // left, and it is the gems page.
    m_platform.Content.Let("UI/Shop/Weekly");
    m_platform.Run(0.5f);
    EXPECT_EQ(1, m_platform.Find("UIShop/objViewsRoot")->ChildCount());
    EXPECT_TRUE(m_platform.IsShown("UIShop/objViewsRoot/Gems"));

    m_platform.Content.Fail("UI/Shop/Monthly");
    OpenShop(Tab::MonthlyDeals);
    m_platform.Run(0.5f);
    // The old page doesn't stay under the wrong tab when the new one can't be loaded, and the tabs
    // remain for going elsewhere.
    EXPECT_EQ(0, m_platform.Find("UIShop/objViewsRoot")->ChildCount());
    EXPECT_TRUE(m_platform.IsShown("UIShop/tabs/subMenuItem"));
}

// A season that the server says has ended is asked about once more, not for ever.
TEST_F(ShopVisit, AnEndedSeasonIsAskedAboutOnceMore) {
    const auto asked = [this] { return m_server->CountRequests(C2SBountyClubInfoReq::MESSAGE_ID); };
    const auto endItAgain = [this] {
        // A reset time of 1 is long past, so the season counts as over. This covers a single
        // request and has to be set again for each one.
        m_server->AnswerNext<C2SBountyClubInfoReq>(S2CBountyClubInfoAck{.Level = 1, .ResetTime = 1});
    };
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_level = 35; });
    EnterVillage();
    endItAgain();
    OpenShop(Tab::HeroicTour);
    WaitFor("the first answer", [&] { return asked() == 1; });
    endItAgain();
    WaitFor("the second one", [&] { return asked() == 2; });
    // Set although no request should follow. If the game did ask a third time, it would hear the
    // same again and the count would be 3.
    endItAgain();
    m_platform.Run(20);
    EXPECT_EQ(2, asked());
    EXPECT_EQ("This event is over.", m_platform.TextOf("UIShop/timerRow/timer"));
}

// They name what the player has reached by now.
TEST_F(ShopVisit, ASeasonsOffersCloseWithIt) {
    struct Case {
        const char *m_button, *m_popup;
    };
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_level = 35; });
    EnterVillage();
    for (const auto& [button, popup] : {Case{"UIShop/viewPurchase/btnPurchase", "UIPopupAdvancedRewards"},
                                        Case{"UIShop/btnAccelerate", "UIPopupAccelerateRewards"}}) {
        SCOPED_TRACE(popup);
        // Each round gets a season of its own with 10 seconds to go, as the one before has run out
        // by then.
        m_server->Do([](LocalServer::Game& game) {
            game.m_player.m_clubs[1011] = {.m_score = 250, .m_resetTime = game.Now() + 10'000};
        });
        // Leaving for another tab makes the next visit open the page anew, with the season just
        // set.
        OpenShop(Tab::GemDeals);
        m_platform.Run(1);
        OpenShop(Tab::HeroicTour);
        m_platform.Run(2);
        m_platform.Tap(button);
        WaitUntilShown(popup);
        // About 3 seconds have gone before the popup opens, so it appears within the season, and
        // 10 more lead past its end.
        m_platform.Run(10);
        EXPECT_FALSE(m_platform.IsShown(popup));
    }
}

TEST_F(ShopVisit, ANewSeasonSellsItsOwnPass) {
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_level = 35;
        // The earlier purchase stays on record beyond the season. It must not make the next
        // season's pass look bought.
        game.m_player.m_ever.m_counts[5101] = 1;
        game.m_player.m_clubs[1011] = {.m_resetTime = game.Now() + 20'000, .m_hasPass = true};
    });
    EnterVillage();
    OpenShop(Tab::HeroicTour);
    WaitFor("the pass", [this] { return IsSaid("UIShop/viewPurchase/lblPrice", "Bought"); });
    // The page stays open while the 20 seconds run out, so it has to change from "Bought" to the
    // price by itself.
    WaitFor("the next one", [this] { return IsSaid("UIShop/viewPurchase/lblPrice", "9.99"); });
}

}  // namespace
}  // namespace VelmorGames
