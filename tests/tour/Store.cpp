/*
 * Buys one thing in the market, then looks at two more tabs and a refresh, in one walk where each
 * tap needs the screen that the last one left.
 */
#include "features/shop/UIVarietyStore.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

TEST_F(Tour, Store) {
    Strong();
    m_server->Do([](LocalServer::Game& game) {
        // Both amounts are set before the client enters.
        game.m_player.m_items[LocalServer::CORE_POWER] = 42;
        game.m_player.m_items[LocalServer::FAREWELL_BADGES] = 60;
    });
    EnterVillage();
    m_platform.Tap("Signs/market");
    WaitUntilShown("UIVarietyStore/itemRoot/thumb");
    Shot("store");
    m_platform.Tap("UIVarietyStore/itemRoot/itemPrefab");
    WaitUntilShown("UIPopupVarietyStoreItemInfos/btnPurchase");
    Shot("store-thing");
    m_platform.Tap("UIPopupVarietyStoreItemInfos/btnPurchase");
    // The rewards have to go before the picture of the shop.
    CloseRewards();
    Shot("store-sold");
    for (const char* const tab : {"tabMaze", "tabSeverance"}) {
        m_platform.Tap(std::string("UIVarietyStore/") + tab);
        m_platform.Run(0.6f);
        Shot(std::string("store-") + tab);
    }
    m_platform.Tap("UIVarietyStore/btnRefresh");
    m_platform.Run(0.6f);
    Shot("store-refresh");
}

}  // namespace
}  // namespace VelmorGames
