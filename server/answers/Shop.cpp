/*
 * Sells the shop's goods, hands out month card and VIP rewards, runs the traders and makes timed
 * offers. Buy checks a request and delivers free goods at once, while goods with a price wait in
 * m_orders until DeliverOrders finds them due. Both ways end in Deliver, which gives the contents
 * and updates purchase counts, first purchases, month cards and offers. Purchases are counted per
 * Period, and an order remembers the period it was made in. Traders keep their shelves in
 * m_stores, and Visit must come before these are used, because it renews outdated ones.
 */
#include "server/answers/Shop.h"

#include <algorithm>
#include <cmath>

#include "protocol/shop.h"
#include "server/Answers.h"
#include "server/Records.h"
#include "server/answers/Bounties.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

using Goods = Template::GoodsTemplate;
using Content = Template::GoodsContentTemplate;

// Groups of the shop's rows.
constexpr int32_t DAILY = 11, WEEKLY = 12, MONTHLY = 13, MONTH_CARD = 21, OFFERS = 41;
// A content slot with this value is left open for the player, who names the content in his order.
constexpr int32_t CHOSEN_SLOT = -1;  // as a content
// Marks a content that may be put into such an open slot.
constexpr int32_t CHOICE = 9;        // as a content's order
constexpr int32_t CARD_DAYS = 30;
// An order with a price rests this long before it counts as paid. Until then it can be cancelled.
constexpr int64_t PAYMENT_MS = 1500;
constexpr double POINTS_PER_COIN = 60;

// The result refers to the player's own state, so changes to it last. Groups without a day, week
// or month of their own, such as month cards and offers, share m_ever. RefreshShop compares
// addresses to learn which period it got.
Period& PeriodOf(Game& game, int32_t group) {
    switch (group) {
        case DAILY:
            return game.m_player.m_shopDay;
        case WEEKLY:
            return game.m_player.m_shopWeek;
        case MONTHLY:
            return game.m_player.m_shopMonth;
        default:
            return game.m_player.m_ever;
    }
}

// Looks the id up without adding it. An added zero would make m_counts seem used, and RefreshShop
// takes an empty m_counts as a sign that nothing was bought.
int32_t CountOf(const Period& period, int32_t shopId) {
    const auto count = period.m_counts.find(shopId);
    return count == period.m_counts.end() ? 0 : count->second;
}

// Null if the shop has no such row or no goods at the level sought. For month cards that level
// comes from the VIP level, and the last digit of the id tells the two kinds apart: 211 would be a
// normal card, 212 a luxury one. Other groups use level 0. The same id can therefore lead to
// different goods once the VIP level rises.
const Goods* FindGoods(const Game& game, int32_t shopId) {
    const auto* const row = game.m_tables.m_shops.Find(shopId);
    if (!row) return nullptr;
    // Month cards get better with the VIP level.
    const int32_t cardLevel =
        shopId % 10 == 1 ? game.Vip().NormalMonthlyCardLevel : game.Vip().LuxuryMonthlyCardLevel;
    const int32_t level = row->Group == MONTH_CARD ? cardLevel : 0;
    for (const Goods& goods : game.m_tables.m_goods) {
        if (goods.ShopId == shopId && goods.Level == level) return &goods;
    }
    return nullptr;
}

bool IsForSale(const Game& game, const Template::ShopTemplate& row) {
    // Offers also need an entry in m_offers that has not ended. The end itself is already too
    // late, which is why Deliver can close an offer by setting its end to now.
    return row.Group != OFFERS || std::ranges::any_of(game.m_player.m_offers, [&](const auto& offer) {
               return offer.ShopId == row.Id && offer.EndTime > game.Now();
           });
}

// 0: none.
int32_t LimitOf(const Game& game, const Template::ShopTemplate& row, const Goods& goods) {
    // For deals with a price the VIP level sets the limit and the row's own BuyLimit is passed
    // over. Free goods in the same groups still go by the row.
    if (goods.Price > 0) {
        if (row.Group == DAILY) return game.Vip().DailyDealLimit;
        if (row.Group == WEEKLY) return game.Vip().WeeklyDealLimit;
        if (row.Group == MONTHLY) return game.Vip().MonthlylyDealLimit;
    }
    return row.BuyLimit ? row.BuyLimit->Count : 0;
}

std::vector<int32_t> ContentsOf(const Goods& goods) {
    return {goods.Content1, goods.Content2, goods.Content3, goods.Content4, goods.Content5};
}

// Each free slot takes one of the goods' own choices.
bool AreChoicesRight(const Game& game, const Goods& goods, const std::vector<int32_t>& chosen) {
    // The number of choices must match the open slots exactly: contents of 501, -1, -1, 0, 0 call
    // for two. Goods without open slots therefore accept only an empty list. The same choice may
    // be named twice.
    const std::vector<int32_t> contents = ContentsOf(goods);
    const auto isChoice = [&](int32_t id) {
        const Content* const content = game.m_tables.m_goodsContents.Find(id);
        return content && content->GoodsId == goods.GoodsId && content->Order == CHOICE;
    };
    return std::ranges::count(contents, CHOSEN_SLOT) == ptrdiff_t(chosen.size()) &&
           std::ranges::all_of(chosen, isChoice);
}

void GiveContent(Game& game, int32_t id, Changes& changes) {
    // An id without a row gives nothing. Deliver relies on this, as it passes on all five slots,
    // open ones included.
    if (const Content* const content = game.m_tables.m_goodsContents.Find(id)) {
        game.Give(content->Type, content->ItemId, content->Num, changes);
    }
}

// A bonus names a content by its id in Param, so it is given the same way as the goods themselves.
void GiveBonus(Game& game, const Goods& goods, int32_t type, Changes& changes) {
    for (const auto& bonus : goods.Bonuss)
        if (bonus.Type == type) GiveContent(game, bonus.Param, changes);
}

// The pointer leads into m_monthCards and must be fetched again after a card has been added.
MonthCardProto* FindCard(Game& game, int32_t shopId) {
    auto& cards = game.m_player.m_monthCards;
    const auto card = std::ranges::find(cards, shopId, &MonthCardProto::ShopId);
    return card == cards.end() ? nullptr : &*card;
}

void Deliver(Game& game, const Order& order, Changes& changes) {
    PlayerState& player = game.m_player;
    const int32_t shopId = order.m_shopId;
    const Goods* const goods = FindGoods(game, shopId);
    // After this check the row is known to exist, since FindGoods finds nothing without it. The
    // next line depends on that.
    if (!goods) return;
    const int32_t group = game.m_tables.m_shops.Find(shopId)->Group;
    for (const auto& event : game.m_tables.m_activityChapters)
        if (event.ShopId == shopId) GiveClubPass(game, event.ChapterId);
    for (const int32_t content : ContentsOf(*goods))
        GiveContent(game, content, changes);
    for (const int32_t content : order.m_chosen)
        GiveContent(game, content, changes);
    // What was ordered yesterday leaves today's deal for sale.
    if (Period& period = PeriodOf(game, group); period.m_number == order.m_period) {
        // The count goes up on delivery, not when the order is made. An order from day 7 that is
        // delivered on day 8 still gives its goods but is not counted in either.
        ++period.m_counts[shopId];
        // Only the last choice is told again.
        std::erase_if(period.m_fetched, [&](int32_t id) {
            const Content* const content = game.m_tables.m_goodsContents.Find(id);
            return content && content->GoodsId == goods->GoodsId;
        });
        period.m_fetched.insert(period.m_fetched.end(), order.m_chosen.begin(), order.m_chosen.end());
    }
    // Each shop id has one first purchase for good, whatever period it falls in. Free goods count
    // as well.
    if (!std::ranges::count(player.m_firstPurchases, shopId)) {
        player.m_firstPurchases.push_back(shopId);
        GiveBonus(game, *goods, GoodsBonusType::FirstPurchase, changes);
    }
    if (group == MONTH_CARD) {
        // The card is looked up again below because adding one may move the others in memory.
        if (!FindCard(game, shopId)) player.m_monthCards.push_back({.ShopId = shopId});
        int32_t& days = FindCard(game, shopId)->RemainDays;
        // A card that has run out may stand below 0, and those days must not be taken from the new
        // ones: -4 becomes 30, while 12 becomes 42.
        days = std::max(0, days) + CARD_DAYS;
    }
    // The offer is ended but stays in the list, because MakeOffers would make it anew if its entry
    // were gone.
    for (auto& offer : player.m_offers)
        if (offer.ShopId == shopId) offer.EndTime = game.Now();
}

// --- The shop

S2CShopListAck TellShop(Game& game, const C2SShopListReq&) {
    const PlayerState& player = game.m_player;
    S2CShopListAck reply{.FristPurchased = player.m_firstPurchases,
                         .DailyRefreshedCount = game.DeedsToday(Deed::ShopRefresh),
                         .MonthCards = player.m_monthCards,
                         .DailyProfessionIndex = player.m_callProfession - 1};
    // Only the copy in the reply is raised to 0. The stored number may be negative, and
    // CountMonthCards needs it as it is.
    for (MonthCardProto& card : reply.MonthCards)
        card.RemainDays = std::max(0, card.RemainDays);
    for (const auto& row : game.m_tables.m_shops) {
        const Goods* const goods = FindGoods(game, row.Id);
        const Period& period = PeriodOf(game, row.Group);
        const int32_t count = CountOf(period, row.Id);
        const bool isOrdered = std::ranges::count(player.m_orders, row.Id, &Order::m_shopId) > 0;
        // Rows with neither a purchase in their period nor an open order are left out of the
        // reply.
        if (!goods || (!count && !isOrdered)) continue;
        ShopLimitItemProto& item = reply.LimitItems.emplace_back();
        item.Id = row.Id;
        item.BuyNum = count;
        item.AlreadyOrder = isOrdered;
        // The list holds the choices for all goods of the period, so those of other goods are
        // sorted out here.
        for (const int32_t id : period.m_fetched) {
            const Content* const content = game.m_tables.m_goodsContents.Find(id);
            if (content && content->GoodsId == goods->GoodsId) item.OptionalContents.push_back(id);
        }
    }
    return reply;
}

// Goods come whether or not they have been paid for. A player who never heard the answer to his order asks again
// right after his reconnection, and has them already.
bool IsAskedAgain(const Game& game, int32_t shopId) {
    constexpr int64_t RIGHT_AFTER = 5000;  // ms
    const auto isMeant = [&](const Order& order) {
        return order.m_shopId == shopId && order.m_time < game.m_enteredAt;
    };
    // Three things must come together: the player entered less than five seconds ago, the same id
    // is in m_delivered, and that order was placed before he entered. Later the same request is
    // taken as a new purchase.
    return game.Now() < game.m_enteredAt + RIGHT_AFTER &&
           std::ranges::any_of(game.m_player.m_delivered, isMeant);
}

// What costs nothing comes at once, all else when it has been paid.
S2CShopBuyAck Buy(Game& game, const C2SShopBuyReq& request) {
    using Code = S2CShopBuyAck::ResultCode;
    PlayerState& player = game.m_player;
    const auto* const row = game.m_tables.m_shops.Find(request.Id);
    const Goods* const goods = FindGoods(game, request.Id);
    if (!row || !goods || !IsForSale(game, *row)) return {.Code = Code::ItemNotFound};
    // One open order for each id is enough for the limit below to hold, since an order is not
    // counted before its delivery. Two at once could both pass with one purchase left.
    if (std::ranges::count(player.m_orders, request.Id, &Order::m_shopId)) return {.Code = Code::HasOldOrder};
    if (IsAskedAgain(game, request.Id)) {
        // This order carries no goods. It only makes DeliverOrders send the notice of success once
        // more, without charging or giving anything again.
        player.m_orders.push_back(
            {.m_shopId = request.Id, .m_chosen = {}, .m_time = game.Now(), .m_hasGoods = true});
        return {.Code = Code::HasOldOrder};
    }
    const int32_t limit = LimitOf(game, *row, *goods);
    if (limit > 0 && CountOf(PeriodOf(game, row->Group), row->Id) >= limit) return {.Code = Code::BuyLimit};
    if (!AreChoicesRight(game, *goods, request.OpContentIds)) return {.Code = Code::OptionalError};
    S2CShopBuyAck reply{.Code = Code::Success};
    // The period's number is noted now, so that Deliver can tell whether a new period has begun in
    // the meantime.
    const Order order{.m_shopId = row->Id,
                      .m_chosen = request.OpContentIds,
                      .m_time = game.Now(),
                      .m_period = PeriodOf(game, row->Group).m_number};
    // Paid orders go to the end of the list, and DeliverOrders works from the front.
    goods->Price > 0 ? player.m_orders.push_back(order) : Deliver(game, order, reply.Itmes);
    return reply;
}

S2CShopBuyCancelAck Cancel(Game& game, const C2SShopBuyCancelReq& request) {
    using Code = S2CShopBuyCancelAck::ResultCode;
    // Works only while the order waits. Once it has been delivered it is gone from m_orders, and
    // the answer is ShopIdError.
    const auto isMeant = [&request](const Order& order) { return order.m_shopId == request.Id; };
    return {.Code = std::erase_if(game.m_player.m_orders, isMeant) ? Code::Success : Code::ShopIdError};
}

// A shop that nothing was bought in since it last changed is new anyway.
S2CShopLimitRefreshAck RefreshShop(Game& game, const C2SShopLimitRefreshReq& request) {
    using Code = S2CShopLimitRefreshAck::ResultCode;
    S2CShopLimitRefreshAck reply{.RefreshedCount = game.DeedsToday(Deed::ShopRefresh)};
    // LimitType 1, 2 and 3 lead to groups 11, 12 and 13. Other values end up at m_ever, which is
    // never refreshed and is turned away by the next line.
    Period& period = PeriodOf(game, DAILY - 1 + int32_t(request.LimitType));
    if (&period == &game.m_player.m_ever) return reply;
    if (!period.m_counts.empty()) {
        // Once something was bought in them, the week and the month can't be started over; only
        // the day can.
        if (&period != &game.m_player.m_shopDay) {
            reply.Code = Code::NoRefresh;
            return reply;
        }
        // Only the row for VIP 0 counts, whatever the player's level. If there is none, the limit
        // is 0 and each paid refresh is refused.
        int32_t most = 0;
        for (const auto& row : game.m_tables.m_global.DailyPackageRefreshCounts)
            if (row.Vip == 0) most = row.Count;
        if (reply.RefreshedCount >= most) {
            reply.Code = Code::CountLimit;
            return reply;
        }
        if (!game.Pay(GEMS, game.m_tables.m_global.DailyPackageRefreshCost, reply.Changes)) {
            reply.Code = Code::NotEnough;
            return reply;
        }
        period.m_counts.clear();
        // Ids that have no row among the goods' contents stay in the list.
        std::erase_if(period.m_fetched,
                      [&game](int32_t id) { return game.m_tables.m_goodsContents.Find(id); });
        game.CountDeed(Deed::ShopRefresh);
        // The reply was filled before this refresh was counted, so it is raised by hand.
        ++reply.RefreshedCount;
    }
    reply.Code = Code::Success;
    return reply;
}

S2CMonthCardPickAck FetchCardGift(Game& game, const C2SMonthCardPickReq& request) {
    using Code = S2CMonthCardPickAck::ResultCode;
    MonthCardProto* const card = FindCard(game, request.ShopId);
    const Goods* const goods = FindGoods(game, request.ShopId);
    if (!card || !goods) return {.Code = Code::NotMonthCard};
    if (card->RemainDays <= 0) return {.Code = Code::NotTime};
    // One day before the next refresh is the start of the current day. If the next refresh is at
    // 5:00 tomorrow, a gift fetched since 5:00 today rules out another.
    if (card->LastPickedTime >= game.NextRefresh() - DAY_MS) return {.Code = Code::Already};
    card->LastPickedTime = game.Now();
    S2CMonthCardPickAck reply{.Code = Code::Success};
    // The goods were looked up just now, so the gift follows the VIP level of today and not that
    // of the day of purchase.
    GiveBonus(game, *goods, GoodsBonusType::EveryDay, reply.Changes);
    return reply;
}

// --- Rewards for each VIP level

S2CVipRewardInfoAck TellVipRewards(Game& game, const C2SVipRewardInfoReq&) {
    return {.PickedIds = game.m_player.m_vipRewards};
}

S2CVipRewardPickAck FetchVipReward(Game& game, const C2SVipRewardPickReq& request) {
    using Code = S2CVipRewardPickAck::ResultCode;
    const auto* const level = game.m_tables.m_vipLevels.Find(request.Level);
    // A level without rewards is treated like one that doesn't exist, so it is never noted as
    // fetched.
    if (!level || request.Level > game.Vip().Level || level->Rewardss.empty())
        return {.Code = Code::NotExists};
    std::vector<int32_t>& fetched = game.m_player.m_vipRewards;
    if (std::ranges::count(fetched, request.Level)) return {.Code = Code::IsPicked};
    // Lower levels are not included: each reached level has to be fetched by itself.
    fetched.push_back(request.Level);
    S2CVipRewardPickAck reply{.Code = Code::Success};
    game.GiveAll(level->Rewardss, reply.Changes);
    return reply;
}

// --- Traders, who change their goods every day

using Trader = C2SExchangeStoreListReq::ShopType;
using Shelf = S2CExchangeStoreListAck::ExchangeStoreItem;

const Template::ExchangeStoreTemplate* FindStore(const Game& game, Trader trader) {
    // The first store of this type is taken even if its stage has not been won. Each later one
    // replaces it if its own stage has been won, so among the open ones the last in the table
    // counts.
    const Template::ExchangeStoreTemplate* found = nullptr;
    for (const auto& store : game.m_tables.m_stores)
        if (store.Type == int32_t(trader) && (!found || game.HasWon(store.OpenStage))) found = &store;
    return found;
}

std::vector<Shelf> FillShelves(Game& game, const Template::ExchangeStoreTemplate& store) {
    std::vector<Shelf> shelves;
    // Goods are drawn by weight for each position, and a weight of 0 keeps out those that don't
    // belong there or lie on a shelf already. The first position for which nothing is drawn ends
    // the filling, so there may be fewer shelves than store.Num.
    for (int32_t position = 1; position <= store.Num; ++position) {
        const auto* const goods = game.Draw(game.m_tables.m_storeGoods, [&](const auto& row) {
            const bool fits = row.Store == store.Id && row.Goods &&
                              std::ranges::count(row.Positions, position) &&
                              !std::ranges::count(shelves, row.Id, &Shelf::Id);
            return fits ? row.Weight : 0;
        });
        if (!goods) break;
        shelves.push_back({.Id = goods->Id, .Thing = ThingRecord(*goods->Goods)});
    }
    return shelves;
}

// Null for a trader that there isn't.
S2CExchangeStoreListAck* Visit(Game& game, Trader trader) {
    const auto* const store = FindStore(game, trader);
    if (!store) return nullptr;
    S2CExchangeStoreListAck& kept = game.m_player.m_stores[int32_t(trader)];
    kept.NextRefreshTime = std::min(kept.NextRefreshTime, game.NextRefresh());  // by a clock that was ahead
    // The shelves are also renewed before their time when a won stage has opened another store for
    // this trader.
    if (kept.NextRefreshTime <= game.Now() || kept.StoreId != store->Id) {
        // The whole record is replaced, which also sets DailyRefreshCount back to its default.
        kept = {
            .Items = FillShelves(game, *store), .NextRefreshTime = game.NextRefresh(), .StoreId = store->Id};
    }
    // This points to the player's own record, so what RefreshStore and BuyFromStore change through
    // it is kept.
    return &kept;
}

S2CExchangeStoreListAck TellStore(Game& game, const C2SExchangeStoreListReq& request) {
    const S2CExchangeStoreListAck* const store = Visit(game, request.Type);
    return store ? *store : S2CExchangeStoreListAck{};
}

S2CExchangeStoreRefreshAck RefreshStore(Game& game, const C2SExchangeStoreRefreshReq& request) {
    using Code = S2CExchangeStoreRefreshAck::ResultCode;
    S2CExchangeStoreListAck* const store = Visit(game, request.Type);
    if (!store) return {.Code = Code::Error};
    // The store is sure to be found, because Visit has just matched StoreId with a row of this
    // table.
    const auto& rules = *game.m_tables.m_stores.Find(store->StoreId);
    // The price rises by the table: after 2 refreshes today, row 3 tells what the next one costs.
    // Where the table ends, refreshing ends too, even below RefreshLimit.
    const auto* const price = game.m_tables.m_countPrices.Find(store->DailyRefreshCount + 1);
    S2CExchangeStoreRefreshAck reply;
    if (!price || store->DailyRefreshCount >= rules.RefreshLimit) {
        reply.Code = Code::Limit;
    } else if (!game.Pay(GEMS, price->RefreshExchangeNormalStore, reply.Changes)) {
        reply.Code = Code::NotEnough;
    } else {
        store->Items = FillShelves(game, rules);
        ++store->DailyRefreshCount;
        reply.Code = Code::Success;
    }
    // The shelves are told after a refusal as well, in the state Visit left them in.
    reply.Items = store->Items;
    reply.DailyRefreshCount = store->DailyRefreshCount;
    reply.StoreId = store->StoreId;
    return reply;
}

S2CExchangeStorePickAck BuyFromStore(Game& game, const C2SExchangeStorePickReq& request) {
    using Code = S2CExchangeStorePickAck::ResultCode;
    S2CExchangeStoreListAck* const store = Visit(game, request.Type);
    if (!store || request.Index < 0 || request.Index >= int32_t(store->Items.size()))
        return {.Code = Code::Error};
    // A reference, so that marking the shelf as picked below changes the kept record.
    Shelf& shelf = store->Items[size_t(request.Index)];
    const auto* const goods = game.m_tables.m_storeGoods.Find(shelf.Id);
    if (!goods) return {.Code = Code::Error};
    if (shelf.IsPicked) return {.Code = Code::Already};
    S2CExchangeStorePickAck reply;
    if (!game.Pay(goods->ExchangeItem, goods->Price, reply.Changes)) return {.Code = Code::NotEnough};
    shelf.IsPicked = true;
    // What is given comes from the shelf as it was filled, while the price is read from the table
    // at the moment of purchase.
    game.Give(int32_t(shelf.Thing->Type), shelf.Thing->Id, shelf.Thing->Count, reply.Changes);
    reply.Code = Code::Success;
    return reply;
}

}  // namespace

void MakeOffers(Game& game) {
    constexpr int32_t STAGE_WON = 1, QUALITY_REACHED = 2;  // triggers
    auto& offers = game.m_player.m_offers;
    S2CTimeLimitPackageNtf notice;
    for (const auto& trigger : game.m_tables.m_offers) {
        // Each trigger makes one offer ever, since offers that have ended remain in the list.
        if (std::ranges::count(offers, trigger.Id, &S2CTimeLimitPackageNtf::TimeLimitPackagItem::TimeLimitId))
            continue;
        const auto isGood = [&](const Hero& hero) { return hero.m_quality >= trigger.Param; };
        const bool isDue = trigger.Type == STAGE_WON ? game.HasWon(trigger.Param)
                           : trigger.Type == QUALITY_REACHED
                               ? std::ranges::any_of(game.m_player.m_heroes, isGood)
                               : false;
        if (!isDue) continue;
        // Only the first deal of a trigger is offered. If it has no goods, nothing is noted, and
        // the trigger is tried again at the next call.
        const int32_t shopId = trigger.DealClasss.empty() ? 0 : trigger.DealClasss.front();
        const Goods* const goods = FindGoods(game, shopId);
        if (!goods) continue;
        // The game tells offers apart by their ends.
        auto& offer = notice.Items.emplace_back();
        // The trigger's id is added in milliseconds. Offers 7 and 8, made at the same moment, thus
        // end one millisecond apart.
        offer = {.ShopId = shopId, .EndTime = game.Now() + DAY_MS + trigger.Id, .TimeLimitId = trigger.Id};
        for (const int32_t id : ContentsOf(*goods)) {
            const Content* const content = game.m_tables.m_goodsContents.Find(id);
            if (content)
                offer.Goodss.push_back(
                    {.Type = ItemType(content->Type), .Id = content->ItemId, .Count = content->Num});
        }
        offers.push_back(offer);
    }
    // All new offers go out in one notice, and none is sent when there are none.
    if (!notice.Items.empty()) game.Push(notice);
}

void DeliverOrders(Game& game) {
    constexpr int64_t KEPT_MS = 60'000;
    PlayerState& player = game.m_player;
    // IsAskedAgain needs these only for seconds after a reconnection. The minute is counted from
    // the order, not from its delivery.
    std::erase_if(player.m_delivered,
                  [&game](const Order& order) { return order.m_time + KEPT_MS < game.Now(); });
    // Stops at the first order that is not due yet, so later ones wait behind it.
    while (!player.m_orders.empty() && player.m_orders.front().m_time + PAYMENT_MS <= game.Now()) {
        // Copied before it is erased, as a reference into the list would no longer hold. An order
        // whose goods can't be found is dropped without being charged.
        const Order order = player.m_orders.front();
        player.m_orders.erase(player.m_orders.begin());
        const Goods* const goods = FindGoods(game, order.m_shopId);
        const auto* const payId = game.m_tables.m_payIds.Find(order.m_shopId);
        if (!goods) continue;
        // IsFirstCharge has to be read before the price is added to m_spent below.
        S2CChargeSuccessNtf notice{
            .PayId = payId ? payId->PayID : "", .IsFirstCharge = player.m_spent == 0, .PayTime = game.Now()};
        if (!order.m_hasGoods) {
            player.m_spent += goods->Price;
            Deliver(game, order, notice.Changes);
            // Points are rounded up: a price of 4.99 makes 299.4 and gives 300.
            game.GiveItem(VIP_POINTS, std::lround(std::ceil(goods->Price * POINTS_PER_COIN)), notice.Changes);
            // On that connection nobody may have heard that the order was taken.
            if (order.m_time < game.m_enteredAt) player.m_delivered.push_back(order);
        }
        game.Push(notice);
        if (game.m_holder) game.Push(HolderRecord(game));  // the next purchase may be too much
    }
}

void CountMonthCards(Game& game, int days) {
    for (MonthCardProto& card : game.m_player.m_monthCards) {
        // The number may be negative, and then days are given back. A card with 30 days goes to
        // -10 when the clock jumps 40 days ahead and returns to 30 when it is set right; stopping
        // at 0 would have made that 40.
        card.RemainDays -= days;  // also below 0: after a clock that was ahead they are what they were
        // A time in the future would make FetchCardGift answer Already until the clock had caught
        // up with it.
        if (card.LastPickedTime > game.Now()) card.LastPickedTime = 0;
    }
}

std::vector<Answer> ShopAnswers() {
    return {TellShop,
            Buy,
            Cancel,
            RefreshShop,
            Collects(FetchCardGift),
            TellVipRewards,
            Collects(FetchVipReward),
            TellStore,
            RefreshStore,
            Collects(BuyFromStore)};
}

}  // namespace VelmorGames::LocalServer
