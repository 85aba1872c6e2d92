/*
 * Keeps the player's purchase records as the server last sent them and turns config rows into
 * offers for the open shop. Take replaces the records, m_listTime tells until when they hold, and
 * RequestData asks for new ones. Choosing a tab runs OnSubTypeChanged, which builds fresh items
 * through GetGoodsByGroup, and ShowState writes counts, bonuses and month cards into them. Nothing
 * watches the records: after a change ShowState has to be called for the goods, and
 * CalculateHotPoint or AddHotPoint for the red dots. Records and dots are kept without an open
 * shop too; Model() is null then.
 */
#include "features/shop/UIShopController.h"

#include <algorithm>
#include <cctype>
#include <tuple>

#include "config/ConfigManager.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "platform/rx/Timers.h"
#include "session/interfaces/Popups.h"
#include "session/interfaces/RedDots.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/net/NetNotifyManager.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Screens.h"

// What is for sale, and what of it the player has had. The way of a purchase stands in ShopPurchase.cpp.
namespace VelmorGames {

using namespace Protocol;

namespace {

// A tab without a row here stays closed unless GameInReview is set, because IsOpenOrHasPack finds
// no function to ask about.
struct TabRule {
    ShopTab m_tab;
    Template::UnlockFunctionType m_function;
};
constexpr TabRule TABS[] = {
    {ShopTab::DailyDeals, Template::UnlockFunctionType::ShopNormalPack},
    {ShopTab::WeeklyDeals, Template::UnlockFunctionType::ShopNormalPack},
    {ShopTab::MonthlyDeals, Template::UnlockFunctionType::ShopNormalPack},
    {ShopTab::GemDeals, Template::UnlockFunctionType::CrystalPackage},
    {ShopTab::NewPlayerDeals, Template::UnlockFunctionType::GuidePackage},
    {ShopTab::MonthlyCard, Template::UnlockFunctionType::MonthCard},
    {ShopTab::GrowthDeals, Template::UnlockFunctionType::GrowthPlan},
    {ShopTab::HeroicTour, Template::UnlockFunctionType::ShangJinShe1},
    {ShopTab::MysteryTour, Template::UnlockFunctionType::ShangjinShe2},
};

// Found by tab for the red dots and by limit after a refresh, so a tab and its limit may each
// stand in one row only.
struct LimitedTab {
    ShopTab m_tab;
    ShopLimitType m_limit;
    NewNoticeType m_redDot;
};
constexpr LimitedTab LIMITED_TABS[] = {
    {ShopTab::DailyDeals, ShopLimitType::Daily, NewNoticeType::ShopDaily},
    {ShopTab::WeeklyDeals, ShopLimitType::Weekly, NewNoticeType::ShopWeekly},
    {ShopTab::MonthlyDeals, ShopLimitType::Monthly, NewNoticeType::ShopMonthly},
};

constexpr ReplyTip NO_SHOP_REFRESH[] = {
    {2, "TEXT_CRYSTAL_LESS"}, {3, "UI_MSG_LIMIT_SHOP_COUNT_LIMIT"}, {4, "UI_MSG_LIMIT_SHOP_NO_REFRESH"}};

bool IsOpenFor(const Template::ShopTemplateX& row) {
    using Rule = Template::ShopTemplateX::OpenRuleType;
    // An offer without a rule is open to everybody, and so is one whose rule type isn't handled
    // below.
    if (!row.OpenRule) return true;
    const PlayerInfo& player = *Me::Instance()->PlayerInfo;
    switch (static_cast<Rule>(row.OpenRule->Type)) {
        case Rule::CreateRoleTime: {
            const double days =
                static_cast<double>(TimerUtil::CurDateTimeUnix() - player.RoleBuildTime) / TimerUtil::DAY2MS;
            // Days keep their fraction and both ends count: with Min 0 and Max 7, a player of
            // exactly 7 days still gets the offer, one of 7.5 days doesn't.
            return row.OpenRule->Min <= days && days <= row.OpenRule->Max;
        }
        case Rule::Vip:
            // Min is the lowest level; higher ones keep the offer.
            return player.VIPLevel >= row.OpenRule->Min;
        default:
            return true;
    }
}

// A record whose goods are no longer in the config belongs to no tab. Where this is true, the
// template is sure to exist.
bool IsOf(ShopTab tab, const ShopLimitItemProto& record) {
    const auto* const row = ConfigManager::Instance().FindShopTemplate(record.Id);
    return row && row->Group == static_cast<int>(tab);
}

// Midnight brings new deals, the daily refresh new gifts of the month cards.
int64_t NextResetAfter(int64_t time) {
    // With a refresh at 5:00, a list from 3:00 holds until 5:00 the same day, and one from 5:00 or
    // later until the next midnight.
    const int64_t refresh =
        TimerUtil::GetZeroTime(0, time) + GameSettings::GetDaliyRefreshTimeSpan().MsDown();
    return time < refresh ? refresh : TimerUtil::GetZeroTime(1, time);
}

}  // namespace

UIShopController::UIShopController() {
    m_isSlidePanel = true;
}

void UIShopController::Setup() {
    UIScreenControllerOf::Setup();
    ShopPayments::Provide(this);
    // What was credited or given while the connection was away has told nobody.
    NetManager::Instance()->OnRecvReconnectMessage.Subscribe([this] { RequestData(); }).EndWith(Disposer());
    NetNotifyManager::Instance()
        ->OnCharge.Subscribe([this](const std::string& payId, bool isLate) { OnChargeNtf(payId, isLate); })
        .EndWith(Disposer());
    // New gifts have red dots, which the village shows.
    const auto nextReset = [this] { return m_listTime == 0 ? 0 : NextResetAfter(m_listTime); };
    WhenOver(nextReset, [this] {
        // Without a connection nothing is sent; the reconnection subscribed to above asks instead.
        if (NetManager::IsConnected()) RequestData();
    }).EndWith(Disposer());
}

void UIShopController::Wire(UIShopViewModel& model) {
    constexpr int SHOP_HELP = 101000180, SECRET_CLUB_HELP = 101000182;  // titles; their words follow
    UIShopViewModel* const shop = &model;
    // Subscriptions made here end with the model, since some of the lambdas hold a bare pointer to
    // it.
    const auto bind = [&model](const Subscription& subscription) { subscription.EndWith(model.Bindings()); };
    bind(model.ShowGoodsDetailCmd.Subscribe([this](const ShopItem& item) { OnItemClicked(item); }));
    bind(model.PurchaseCmd.Subscribe([this](const ShopItem& item) { OnPurchaseItem(item); }));
    bind(model.RefreshShopCmd.Subscribe([this](UIShopViewModel* asked) { OnRefreshShopClicked(*asked); }));
    bind(model.HelpCmd.Subscribe([](int kind) {
        // Kind 0 shows title 101000180 with words 101000181, any other kind 101000182 with
        // 101000183.
        const int title = kind == 0 ? SHOP_HELP : SECRET_CLUB_HELP;
        ShowPopupHelp(title, title + 1);
    }));
    bind(model.ActionSubTypeProperty.Subscribe([this, shop](ShopTab tab) { OnSubTypeChanged(*shop, tab); }));
    model.ShopSubTabCollection.AddRange(OpenTabs());
    CalculateHotPoint();  // of tabs that have opened since the login, too
    // A higher rank, which a purchase may bring, has better month cards and more of each deal.
    Every(model.weak_from_this(), 1, [this, shop] {
        // Notifying the same tab again rebuilds its goods. OnSubTypeChanged then stores the new
        // level, so a rise leads to one rebuild and not to one at each check.
        if (shop->ShopCollection.IsEmpty() || levelVIP == Me::Instance()->PlayerInfo->VIPLevel) return;
        shop->ActionSubTypeProperty.SetAndNotify(shop->ActionSubTypeProperty.Value());
    }).EndWith(model.Bindings());
}

// --- Tabs

bool UIShopController::IsOpenOrHasPack(ShopTab subType) {
    // In this mode neither the unlocked functions nor the offers are looked at: all tabs but these
    // two are open.
    if (GameSettings::Instance()->GameInReview)
        return subType != ShopTab::Subscription && subType != ShopTab::TimePack;
    const auto* const rule = std::ranges::find(TABS, subType, &TabRule::m_tab);
    if (rule == std::end(TABS) || !Me::Instance()->FunctionIsOpen(rule->m_function)) return false;
    // An unlocked tab still needs at least one offer that this player may see, else it would be
    // empty.
    return std::ranges::any_of(ConfigManager::Instance().GetShopTemplates(static_cast<int>(subType)),
                               [](const auto* row) { return IsOpenFor(*row); });
}

std::vector<ShopTab> UIShopController::OpenTabs() {
    std::vector<ShopTab> tabs;
    for (const auto& [tab, name] : EnumNames(ShopTab{}))
        if (tab != ShopTab::None && IsOpenOrHasPack(tab)) tabs.push_back(tab);
    // Two of the same order stand by their numbers.
    std::ranges::stable_sort(tabs, {}, [](ShopTab tab) {
        return ConfigManager::Instance().GetShopOrderByGroup(static_cast<int>(tab));
    });
    return tabs;
}

void UIShopController::MoveTab2Right() {
    if (const auto model = Model()) model->MoveTab2Right.SetAndNotify(true);
}

std::string UIShopController::TabName(ShopTab subType) {
    std::string key = "UI_SHOP_TAB_" + platform::FieldTypeOf<ShopTab>().m_print(&subType);
    // The key is in capitals, so a tab printed as DailyDeals reads UI_SHOP_TAB_DAILYDEALS. The
    // lambda takes an unsigned char because toupper isn't defined for negative values.
    std::ranges::transform(key, key.begin(),
                           [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
    return LanguageManager::GetText(key);
}

int64_t UIShopController::NextDeals(ShopTab subType, int64_t time) {
    switch (subType) {
        case ShopTab::DailyDeals:
            return TimerUtil::GetZeroTime(1, time);
        case ShopTab::WeeklyDeals:
            return TimerUtil::GetWeekendZeroTime2(time);
        case ShopTab::MonthlyDeals:
            return TimerUtil::GetNextMonth4LocalTime(time).ToUnixMs();
        default:
            return 0;
    }
}

void UIShopController::OnSubTypeChanged(UIShopViewModel& model, ShopTab subType) {
    if (subType == ShopTab::None) return;
    // The goods below are built from the records at hand without waiting; the reply brings them up
    // to date through Take.
    if (IsOutdated() && NetManager::IsConnected()) RequestData();
    model.CurrentShopName = TabName(subType);
    levelVIP = Me::Instance()->PlayerInfo->VIPLevel;
    // Copied before Clear, because GetGoodsByGroup makes new items and a choice of contents that
    // wasn't bought yet is in no record.
    const std::vector<ShopItem> before = model.ShopCollection.Items();
    model.ShopCollection.Clear();
    for (const ShopItem& item : GetGoodsByGroup(static_cast<int>(subType))) {
        if (!item->IsOpen) continue;
        const auto same = std::ranges::find(before, item->Id, [](const ShopItem& one) { return one->Id; });
        // Matches turn up when the same tab is built again. The choice made on screen then
        // replaces the one that ShowState took from the record.
        if (same != before.end()) item->CustomItemsProperty.Set((*same)->CustomItemsProperty.Value());
        model.ShopCollection.Add(item);
    }
}

// --- Goods

std::vector<ShopItem> UIShopController::GetGoodsByGroup(int group) const {
    std::vector<ShopItem> goods;
    for (const auto* const row : ConfigManager::Instance().GetShopTemplates(group)) {
        // The reference is good for this round only: the next emplace_back may move the vector's
        // elements.
        const ShopItem& item = goods.emplace_back(std::make_shared<UIShopItemViewModel>(*row));
        // Given before the sort, so it is the place in the config and not the one in the strip of
        // goods.
        item->Index = static_cast<int>(goods.size()) - 1;
        ShowState(*item);
    }
    std::ranges::sort(goods, {}, [](const ShopItem& item) {
        // False sorts before true, so offers with contents to choose come first, then the cheaper,
        // then the lower Id: one at 10 with a choice stands before one at 5 without.
        return std::tuple(item->CustomItems.empty(), item->Price, item->Id);
    });
    return goods;
}

// The pointer leads into m_limitList and is void as soon as records are added, erased or replaced,
// so it mustn't be kept.
const UIShopController::LimitRecord* UIShopController::FindRecord(int shopId) const {
    const auto record = std::ranges::find(m_limitList, shopId, &LimitRecord::Id);
    return record == m_limitList.end() ? nullptr : &*record;
}

// The server names only what was bought.
void UIShopController::ShowState(UIShopItemViewModel& item) const {
    // No record means nothing bought, which gives a count of 0 below.
    const LimitRecord* const record = FindRecord(item.Id);
    item.BuyCountProperty.Set(record ? record->BuyNum : 0);
    // With a limit, bought means that the limit is used up, so an item bought once of three can
    // still be had. Without one, the record's AlreadyOrder decides.
    item.IsAlreadyBuyProperty.Set(item.LimitCount > 0 ? item.IsOverBuyLimit()
                                                      : record && record->AlreadyOrder);
    item.IsFirstBuyProperty.Set(!std::ranges::count(m_purchaseBonused, item.Id));
    // What the player has chosen since stays.
    if (record && item.CustomItemsProperty.Value().empty())
        item.CustomItemsProperty.Set(record->OptionalContents);
    const auto card = std::ranges::find(monthCards, item.Id, &MonthCardProto::ShopId);
    const bool hasCard = card != monthCards.end();
    item.MonthCardDaysProperty.Set(hasCard ? card->RemainDays : 0);
    item.MonthCardPickDailyRewardTimeProperty.Set(hasCard ? card->LastPickedTime : 0);
}

void UIShopController::ShowState() const {
    const auto model = Model();
    if (!model) return;
    // Walks over a copy, since setting a property tells its observers, and one that changes the
    // collection would break the loop.
    for (const ShopItem& item : std::vector(model->ShopCollection.Items()))
        ShowState(*item);
}

// Counts a purchase here without asking the server for the list. The next Take overwrites all of
// it with the server's own numbers.
void UIShopController::UpdateLocalCacheData(UIShopItemViewModel& item) {
    auto record = std::ranges::find(m_limitList, item.Id, &LimitRecord::Id);
    // Insert may move the records, so its result replaces the iterator.
    if (record == m_limitList.end()) record = m_limitList.insert(record, {.Id = item.Id});
    ++record->BuyNum;
    record->AlreadyOrder = false;
    record->OptionalContents = item.CustomItemsProperty.Value();
    if (!std::ranges::count(m_purchaseBonused, item.Id)) m_purchaseBonused.push_back(item.Id);
    // The item is updated by itself as well, because the shop may be closed or show another object
    // with the same Id.
    ShowState(item);
    ShowState();
}

void UIShopController::SetMonthCardInfo(int id, int64_t pickTime, int days) {
    auto card = std::ranges::find(monthCards, id, &MonthCardProto::ShopId);
    // A card that isn't known yet gets an entry first, so a first purchase and a renewal take the
    // same way.
    if (card == monthCards.end()) card = monthCards.insert(card, {.ShopId = id});
    if (pickTime >= 0) card->LastPickedTime = pickTime;
    // The time is replaced but days add up: 12 left and 30 bought make 42.
    if (days >= 0) card->RemainDays += days;
    ShowState();
}

// --- What the server tells

void UIShopController::RequestData() {
    // The records belong to an account.
    if (const std::string& player = Me::Instance()->ID; m_player != player) {
        // All is dropped before the request goes out, so nothing of the former account can mix
        // with the new one. Take brings back the limits, bonuses and cards, but not the three
        // collections about payments.
        m_player = player;
        m_limitList.clear();
        m_purchaseBonused.clear();
        monthCards.clear();
        _mPurchasingDict.clear();
        m_paid.clear();
        m_oldOrders.clear();
    }
    Network::ShopList().Send();
}

void UIShopController::Take(const S2CShopListAck& list) {
    // One that has met a reset on its way may be from before.
    constexpr int64_t MOMENT = 2000;  // ms
    // A list that comes 1 second after midnight is stamped 23:59:59 and is outdated at once, so it
    // is asked for again. One that comes 3 seconds after is stamped 0:00:01 and stands.
    m_listTime = TimerUtil::CurDateTimeUnix() - MOMENT;
    m_limitList = list.LimitItems;
    m_purchaseBonused = list.FristPurchased;
    monthCards = list.MonthCards;
    dailyRefreshedCount = list.DailyRefreshedCount;
    // The exchange stores the new index and returns the old one for the comparison.
    const bool isOtherProfession =
        std::exchange(m_dailyProfessionIndex, list.DailyProfessionIndex) != list.DailyProfessionIndex;
    const auto model = Model();
    if (isOtherProfession && model && model->ActionSubTypeProperty.Value() == ShopTab::DailyDeals) {
        // ShowState only updates the items on show. Another profession's deals need the tab to be
        // built anew, which the notification brings about.
        model->ActionSubTypeProperty.SetAndNotify(ShopTab::DailyDeals);
    } else {
        ShowState();
    }
    CalculateHotPoint();
}

bool UIShopController::IsOutdated() const {
    // Zero means that no list has come yet. The moment of the reset itself already counts as over.
    return m_listTime == 0 || TimerUtil::CurDateTimeUnix() >= NextResetAfter(m_listTime);
}

// --- Red dots

void UIShopController::CalculateHotPoint() {
    // Counts from the records and the config each time, so it may be called after any change,
    // however often.
    for (const LimitedTab& tab : LIMITED_TABS)
        RedDots::Current().SetNewNotice(tab.m_redDot, LeftForFree(tab.m_tab));
}

int UIShopController::LeftForFree(ShopTab subType) const {
    int left = 0;
    if (!IsOpenOrHasPack(subType)) return left;
    for (const ShopItem& item : GetGoodsByGroup(static_cast<int>(subType)))
        if (item->IsOpen && item->IsFree())
            left += std::max(0, std::max(1, item->LimitCount) - item->BuyCountProperty.Value());
    return left;
}

void UIShopController::AddHotPoint(ShopTab subType, int num) {
    const auto* const tab = std::ranges::find(LIMITED_TABS, subType, &LimitedTab::m_tab);
    // Tabs without a limit of their own have no red dot here, and the call does nothing.
    if (tab != std::end(LIMITED_TABS)) RedDots::Current().AddNewNotice(tab->m_redDot, num);
}

// --- New goods before their time, or when it has come

void UIShopController::OnRefreshShopClicked(UIShopViewModel& model) {
    // The server changes its goods by itself. What the player does in the first moments of a new day would make
    // a refresh cost something.
    if (model.IsCountDownRefresh) return RequestData();
    if (model.RefreshShopLimitType != ShopLimitType::Daily) return;
    // The free gift alone isn't worth the price.
    const auto isBought = [](const LimitRecord& record) {
        const auto* const row = ConfigManager::Instance().FindShopTemplate(record.Id);
        // The price stands last because row may be null, which IsOf has ruled out by then.
        return record.BuyNum > 0 && IsOf(ShopTab::DailyDeals, record) && row->Price > 0;
    };
    if (std::ranges::none_of(m_limitList, isBought)) return ShowPrompt("UI_MSG_LIMIT_SHOP_NO_REFRESH");

    const auto* const global = ConfigManager::Global();
    // Begins as if no refresh were allowed. The entry for Vip 0 sets the number: 3 allowed and 1
    // used leave 2, and without such an entry the player is turned down below.
    int left = -dailyRefreshedCount;
    for (const auto& limit : global->DailyPackageRefreshCounts)
        if (limit.Vip == 0) left = limit.Count - dailyRefreshedCount;
    if (left < 1) return ShowPrompt("UI_MSG_LIMIT_SHOP_REFRESH_COUNT_NOT_ENOUGH");
    Popups::Current()
        .ShowConfirm(LanguageManager::GetText(LanguageManager::TITLE_REMINDER),
                     LanguageManager::GetText("UI_MSG_PACKAGE_VIP_REFRESH", global->DailyPackageRefreshCost,
                                              model.CurrentShopName, left),
                     false)
        .Subscribe([this](DialogResult result) {
            // Any other answer changes nothing, and one that comes after the shop's model has gone
            // isn't heard.
            if (result == DialogResult::OK) RefreshLimitShop(ShopLimitType::Daily);
        })
        .EndWith(model.Bindings());
}

void UIShopController::RefreshLimitShop(ShopLimitType type) {
    Ask(
        Network::ShopLimitRefresh(type), NO_SHOP_REFRESH,
        [this, type](const S2CShopLimitRefreshAck& reply) { TakeRefresh(type, reply.RefreshedCount); },
        [this](const auto&) { RequestData(); });
}

void UIShopController::TakeRefresh(ShopLimitType type, int refreshedCount) {
    const auto* const tab = std::ranges::find(LIMITED_TABS, type, &LimitedTab::m_limit);
    // Goods without a record count as not bought, so erasing the records puts them on sale again.
    // This has to come before ShowState and CalculateHotPoint, which read them.
    std::erase_if(m_limitList, [tab](const LimitRecord& record) { return IsOf(tab->m_tab, record); });
    dailyRefreshedCount = refreshedCount;
    ShowState();
    CalculateHotPoint();
    ShowPrompt("UI_MSG_LIMIT_SHOP_REFRESHED");
    // A new day has more that is new.
    if (IsOutdated()) RequestData();
}

void OpenShop(ShopTab tab) {
    const auto shop = GameKernel::Container().Resolve<UIShopController>();
    if (shop && HasScreen<UIShopController>()) {
        // The tab is set before the screens above are closed, so the shop comes back with the
        // right one.
        if (const auto model = shop->Model()) model->ActionSubTypeProperty.Set(tab);
        return RevokeToTargetScreen<UIShopController>();
    }
    // It lies behind the lobby's bar, which any other screen would cover.
    RevokeToBottom(
        [tab] {
            // The tab is captured by value because this may run after OpenShop has returned.
            OpenScreen<UIShopViewModel>(
                [tab](UIShopViewModel& model) { model.ActionSubTypeProperty.Set(tab); });
        },
        {.PlayEnterEffects = false, .PlayExitEffects = false});
}

}  // namespace VelmorGames
