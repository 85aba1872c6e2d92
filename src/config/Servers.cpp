/*
 * Keeps the list of game servers, picks one for a player, and asks the host for the local prices
 * of the shop. The progress of the prices lies in the host's CurrencyState: questions go out only
 * while its state isn't above zero, and asking raises it. The next batch therefore waits until the
 * state has been set back elsewhere, and UpdateGoodsLocalInfo then sends it by timer.
 */
#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "base/Utf8.h"
#include "config/ConfigManager.h"

namespace VelmorGames {

using namespace Template;

namespace {

constexpr size_t MOST_ASKED_AT_ONCE = 20;
constexpr float SECONDS_BETWEEN_QUESTIONS = 1;

// What CurrencyState says about the prices.
constexpr int32_t ASKED = 1;
constexpr int32_t SETTLED = 2;

}  // namespace

void ConfigManager::AddServer(ServerInfo item) {
    // Of the same server the newest word counts: one that was closed may be open again.
    const ServerInfo* const known = m_serverInfoMap.Find(item.id);
    // A number that already belongs to another realm stays with it, and the newcomer is dropped.
    if (known && known->realmId != item.realmId) return;
    const auto kept = std::make_shared<ServerInfo>(std::move(item));
    // The map has bare pointers only, so the record needs an owner here. A replaced one stays as
    // well, for those who still point to it.
    m_kept.push_back(kept);
    m_serverInfoMap.Set(kept->id, kept.get());
}

std::vector<const ServerInfo*> ConfigManager::GetServerList() const {
    std::vector<const ServerInfo*> servers;
    for (const auto& [id, server] : m_serverInfoMap)
        servers.push_back(server);
    return servers;
}

const ServerInfo* ConfigManager::GetServerByRealmId(int32_t realmId) const {
    for (const auto& [id, server] : m_serverInfoMap) {
        if (server->realmId == realmId) return server;
    }
    return nullptr;
}

const ServerInfo* ConfigManager::GetCommandServer(int32_t realmId, int32_t userZone) const {
    const ServerInfo* chosen = realmId > 0 ? GetServerByRealmId(realmId) : nullptr;
    if (chosen) return chosen;

    // Nearest zone first (the western one of two equally near), then the busiest server that isn't full,
    // then the newest.
    const auto rank = [userZone](const ServerInfo* server) {
        // Smaller tuples come first and false before true, so status and id are negated: status 3
        // becomes -3 and goes ahead of status 1.
        return std::tuple(std::abs(server->timeZone - userZone), server->timeZone, server->IsFull(),
                          -server->status, -server->id);
    };
    std::vector<const ServerInfo*> servers = GetServerList();
    std::ranges::sort(servers, {}, rank);
    for (const ServerInfo* server : servers) {
        m_host->Log(ConfigHost::LogLevel::Warning, std::to_string(server->timeZone) + ", " +
                                                       std::to_string(server->status) + ", " +
                                                       std::to_string(server->id));
    }
    return servers.empty() ? nullptr : servers.front();
}

void ConfigManager::TryGetGoodsLocalInfo() {
    CurrencyState currency = m_host->GetCurrency();
    if (currency.m_state > 0) return;

    std::string payIds;
    size_t count = 0;
    for (const auto& [id, shop] : m_shopMap) {
        // Shops asked about earlier are passed over, so each call goes on where the last one
        // stopped: 45 shops take batches of 20, 20 and 5, and a fourth call settles the currency.
        if (shop->IsLocallized() || shop->IsLocallizing) continue;
        if (count == MOST_ASKED_AT_ONCE) break;
        payIds += (count++ ? "," : "") + shop->PayId;
        shop->IsLocallizing = true;
    }

    // The timer runs on after the last batch too, because it takes another call to find nothing
    // left and settle.
    m_goodsLocalStart = count > 0;
    m_goodsLocalTimer = count > 0 ? SECONDS_BETWEEN_QUESTIONS : 0;
    if (count > 0) {
        currency.m_state = ASKED;
        m_host->SetCurrency(currency);
        m_host->AskLocalPrices(payIds);
        m_host->Log(ConfigHost::LogLevel::Log, "Get goods local info: " + payIds);
        return;
    }
    currency.m_state = SETTLED;
    currency.m_code = currency.m_localCode;
    // A symbol that is no more than another code, or a long one, would only take room.
    const bool isUseful =
        currency.m_localSymbol != currency.m_localCode &&
        base::CountCharacters(currency.m_localCode) + base::CountCharacters(currency.m_localSymbol) <= 5;
    currency.m_symbol = isUseful ? currency.m_localSymbol : "";
    m_host->SetCurrency(currency);
    m_host->Log(ConfigHost::LogLevel::Log, "All goods localized.");
}

void ConfigManager::GetGoodsLocalInfo() {
    CurrencyState currency = m_host->GetCurrency();
    if (currency.m_state > 0) return;
    std::string payIds;
    // The first shop is known by its id, which is unique in the map. With an empty table the body
    // never runs, so place 0 isn't touched.
    for (const auto& [id, shop] : m_shopMap)
        payIds += (id == m_shopMap[0].m_id ? "" : ",") + shop->PayId;
    currency.m_state = ASKED;
    m_host->SetCurrency(currency);
    m_host->AskLocalPrices(payIds);
}

void ConfigManager::UpdateGoodsLocalInfo(float seconds) {
    if (!m_goodsLocalStart) return;
    m_goodsLocalTimer -= seconds;
    if (m_goodsLocalTimer >= 0) return;
    // Set before the call, which returns early while an answer is pending; the next try then comes
    // a second later, not at every update.
    m_goodsLocalTimer = SECONDS_BETWEEN_QUESTIONS;
    TryGetGoodsLocalInfo();
}

}  // namespace VelmorGames
