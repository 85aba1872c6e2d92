#include "app/Visit.h"
#include "features/shop/UIShopController.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/TimerUtil.h"
#include "server/Game.h"

namespace VelmorGames {
namespace {

using namespace Protocol;
using testing::HasSubstr;
using testing::IsEmpty;
using Tab = UIShopSubTypeEnum;

class ShopVisit : public Visit {
protected:
    static constexpr int GIFT = 1101, COINS = 1102, GEMS = 1401;

    static UIShopController& Shop() { return *GameKernel::Container().Resolve<UIShopController>(); }
    static int64_t Gems() { return Me::Instance()->PlayerInfo->Crystal(); }
    static ShopItem Offer(int id) {
        for (const ShopItem& item : Shop().GetGoodsByGroup(id / 100))
            if (item->Id == id) return item;
        return nullptr;
    }
    // The server takes its time with orders: now it doesn't.
    void Credit() {
        m_server->Do([](LocalServer::Game& game) {
            for (auto& order : game.m_player.m_orders) order.m_time = 0;
        });
    }
    void ForgetOrders() {
        m_server->Do([](LocalServer::Game& game) { game.m_player.m_orders.clear(); });
    }
    int CountPayments() const { return m_platform.Sdk.CountOf("paymentWithParameters"); }
    void AnswerPayment(const char* answer, int id) { m_platform.Sdk.Answer(answer, Offer(id)->PayId); }

    void ClosePopups() {
        const auto popups = GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
        for (const auto& popup : popups) popup->DialogResultProperty.Set(DialogResult::Close);
    }
    bool IsSaid(const char* where, const std::string& words) const {
        return m_platform.IsShown(where) && m_platform.TextOf(where).find(words) != std::string::npos;
    }
    void WaitForPayment() {
        WaitFor("the payment", [this, before = m_payments] { return CountPayments() > before; });
        m_payments = CountPayments();
    }
    int m_payments = 0;

    void Answer(const char* button) {
        WaitUntilShown(button);
        m_platform.Tap(button);
        m_platform.Run(0.5f);
    }
};

// Every way that a purchase can take: what the player gets, once, and what he is told. He can go on after each.
TEST_F(ShopVisit, EachPurchaseEndsWithItsGoodsOrAReason) {
    using Code = S2CShopBuyAck::ResultCode;
    const auto refuse = [this](Code code) {
        return [this, code] { m_server->AnswerNext<C2SShopBuyReq>(S2CShopBuyAck{.Code = code}); };
    };
    // The platform answers at once, or not at all.
    const auto pay = [this](const char* answer) {
        return [this, answer] { m_platform.Sdk.On("paymentWithParameters", [this, answer] { if (*answer) AnswerPayment(answer, GEMS); }); };
    };
    const auto credit = [this] {
        WaitForPayment();
        Credit();
    };
    // As if the payment had come to the server a while ago.
    const auto creditLate = [this] {
        WaitForPayment();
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
    struct Case {
        const char* m_what;
        int m_id;
        std::function<void()> m_before;  // what the server and the platform will do
        std::function<void()> m_then;    // after the tap
        int m_gems;
        const char* m_said;
    };
    const Case cases[] = {
        {"free", GIFT, {}, {}, 20, ""},
        {"free, but sold out", GIFT, {}, {}, 0, "any more"},
        {"refused", COINS, refuse(Code::Error), {}, 0, "didn't work"},
        {"not open", COINS, refuse(Code::FunctionNotOpen), {}, 0, "yet"},
        {"unknown", COINS, refuse(Code::ItemNotFound), {}, 0, "aren't sold"},
        {"over the limit", COINS, refuse(Code::BuyLimit), {}, 0, "any more"},
        {"wrong choice", COINS, refuse(Code::OptionalError), {}, 0, "didn't work"},
        {"paid, the first time", GEMS, pay("didPaymentSuccess"), credit, 120, "Thank you"},
        {"paid, credited late", GEMS, pay("didPaymentSuccess"), creditLate, 60, "has arrived"},
        {"paid, never credited", GEMS, pay("didPaymentSuccess"), never, 0, "longer than usual"},
        {"not paid", GEMS, pay("didPaymentFail"), [this] { WaitForPayment(); }, 0, ""},
        {"no answer from the platform, but credited", GEMS, pay(""), credit, 60, "Thank you"},
        {"no answer at all", GEMS, pay(""), never, 0, "longer than usual"},
        {"the platform refuses", GEMS, [this] { m_platform.Sdk.Refuse("paymentWithParameters"); }, [this] { WaitForPayment(); }, 0, "didn't work"},
    };
    EnterVillage();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const int64_t gems = Gems();
        if (c.m_before) c.m_before();
        Shop().OnPurchaseItem(Offer(c.m_id));
        if (c.m_then) c.m_then();
        if (c.m_gems > 0) WaitFor(c.m_what, [&] { return Gems() > gems; });
        if (*c.m_said) WaitFor(c.m_said, [&] { return IsSaid("UITips", c.m_said) || IsSaid("UIPopupConfirm/txtConent", c.m_said); });
        WaitFor("the end", [&] { ClosePopups(); return !UIViewManager::Instance()->IsBlock() && !m_platform.IsShown("UITips") && !UIViewManager::Instance()->HasPopup(); });
        EXPECT_EQ(gems + c.m_gems, Gems());
    }
}

}  // namespace
}  // namespace VelmorGames
