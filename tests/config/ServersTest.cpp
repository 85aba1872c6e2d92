/*
 * Checks where the registry works with its host: choosing a server, asking for local prices and
 * settling the currency. Services plays the host, storing log lines and price requests and holding
 * the currency state that both sides write. A test plays the answer to a request by setting that
 * state to 0, after which UpdateGoodsLocalInfo goes on once enough time has passed.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Services : public ConfigHost {
public:
    void Log(LogLevel, const std::string& message) override { m_lines.push_back(message); }
    CurrencyState GetCurrency() override { return m_currency; }
    void SetCurrency(const CurrencyState& currency) override { m_currency = currency; }
    void AskLocalPrices(const std::string& payIds) override { m_asked.push_back(payIds); }

    std::vector<std::string> m_lines, m_asked;
    CurrencyState m_currency{.m_code = "USD", .m_symbol = "$", .m_localCode = "EUR", .m_localSymbol = "€"};
};

class ServersTest : public RegistryTest {
protected:
    ServersTest() { Config().SetHost(&m_services); }
    // The registry was given the address of m_services, which dies with the fixture, so it must be
    // withdrawn first.
    ~ServersTest() override { Config().SetHost(nullptr); }
    Services m_services;
};

TEST_F(ServersTest, AreChosenByRealmOrNearness) {
    EXPECT_EQ(Config().GetCommandServer(0, 8), nullptr);
    const struct {
        int m_id, m_realm, m_zone, m_status;
    } servers[] = {{1, 5, 8, 2},  {9, 6, 8, 4}, {3, 7, 8, 1}, {4, 8, 6, 2},
                   {5, 9, 10, 3}, {6, 7, 8, 1}, {1, 4, 8, 3}};
    // The last entry repeats id 1 and is turned away, so its realm 4 stays unknown. Realm 7 has
    // servers 3 and 6, and the first one added answers.
    for (const auto& s : servers)
        Config().AddServer({.timeZone = s.m_zone, .id = s.m_id, .realmId = s.m_realm, .status = s.m_status});

    EXPECT_EQ(Config().GetServerList().size(), 6u) << "the first of an id stays";
    EXPECT_EQ(Config().GetCommandServer(7, 8)->id, 3);
    EXPECT_THAT(m_services.m_lines, IsEmpty());
    EXPECT_EQ(Config().GetCommandServer(4, 8)->id, 1) << "no such realm";
    // The lines give zone, status and id, nearest first: zone 8 itself, then 6 and 10, which are
    // both two away.
    EXPECT_THAT(m_services.m_lines,
                ElementsAre("8, 2, 1", "8, 1, 6", "8, 1, 3", "8, 4, 9", "6, 2, 4", "10, 3, 5"));
    EXPECT_EQ(Config().GetCommandServer(0, 11)->id, 5);
}

TEST_F(ServersTest, PricesAreAskedForInBatches) {
    for (int id = 1; id <= 45; ++id) {
        Load<Template::ShopTemplate>("ShopsConfig", {{.Id = id}});
        Load<Template::GoodsTemplate>("GoodssConfig", {{.GoodsId = id, .ShopId = id}});
        Load<Template::GoodsPayIdTemplate>(
            "GoodsPayIdsConfig",
            {{.ShopId = id, .PayID = "p" + std::to_string(id), .Channel = "Official_iOS"}});
    }
    ASSERT_TRUE(Config().EndLoad(true));
    const auto countOfAsked = [&] { return std::ranges::count(m_services.m_asked.back(), ',') + 1; };

    Config().UpdateGoodsLocalInfo(5);
    EXPECT_THAT(m_services.m_asked, IsEmpty()) << "nobody has begun";
    Config().TryGetGoodsLocalInfo();
    EXPECT_THAT(m_services.m_asked.back(), testing::StartsWith("p1,p2,"));
    EXPECT_EQ(countOfAsked(), 20);
    Config().UpdateGoodsLocalInfo(1.5f);
    Config().TryGetGoodsLocalInfo();
    EXPECT_EQ(m_services.m_asked.size(), 1u) << "no answer yet";

    m_services.m_currency.m_state = 0;
    Config().UpdateGoodsLocalInfo(0.9f);
    EXPECT_EQ(m_services.m_asked.size(), 1u) << "a second must pass";
    // Shop 45 now has its price, so the last batch ends at p44.
    Config().FindShopTemplate(45)->SetDisplayCash(2);
    // 0.9 + 0.2 passes the second; the 1.5 spent waiting for the answer did not count.
    Config().UpdateGoodsLocalInfo(0.2f);
    EXPECT_EQ(countOfAsked(), 20);
    m_services.m_currency.m_state = 0;
    Config().UpdateGoodsLocalInfo(1.1f);
    EXPECT_EQ(m_services.m_asked.back(), "p41,p42,p43,p44");

    // No shop is left to ask for, so the local currency takes the place of USD.
    m_services.m_currency.m_state = 0;
    Config().UpdateGoodsLocalInfo(1.1f);
    EXPECT_EQ(m_services.m_asked.size(), 3u);
    EXPECT_EQ(m_services.m_currency.m_state, 2);
    EXPECT_EQ(m_services.m_currency.m_code, "EUR");
    EXPECT_EQ(m_services.m_currency.m_symbol, "€");
    Config().GetGoodsLocalInfo();
    EXPECT_EQ(m_services.m_asked.size(), 3u) << "settled";
}

TEST_F(ServersTest, CurrencySymbolsStayShort) {
    // This test loads no goods, and one call settles the symbol. In UTF-8 "€" takes three bytes,
    // as "Fr." does, yet it stays: characters count, not bytes.
    for (const auto& [code, symbol, expected] :
         {std::tuple("EUR", "€", "€"), {"CHF", "Fr.", ""}, {"CNY", "CNY", ""}, {"SEK", "kr", "kr"}}) {
        m_services.m_currency = {.m_localCode = code, .m_localSymbol = symbol};
        Config().TryGetGoodsLocalInfo();
        EXPECT_EQ(m_services.m_currency.m_symbol, expected) << code;
    }
}

}  // namespace
}  // namespace VelmorGames
