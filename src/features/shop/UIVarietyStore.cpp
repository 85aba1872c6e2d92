/*
 * Runs the screen of the traders: it fetches what each has on the shelf, draws it and sells single
 * goods through a popup. Replies are written into the model's Stores under the type they were
 * asked for, and SetDirty then has the view drawn anew. A tap travels from the cell through the
 * view's ShowGoodsDetailCmd to the controller, which opens the popup; only its OK leads to a
 * purchase. Goods are bought by their place, so the controller compares the shelf with what the
 * popup showed before it asks the server.
 */
#include "features/shop/UIVarietyStore.h"

#include <algorithm>
#include <cstdlib>

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Image.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/TabRow.h"

namespace VelmorGames {
namespace {

// Code 3 has a different text for each of the two requests, so they can't share a table.
constexpr ReplyTip NO_TRADER_REFRESH[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MSG_REFRESH_LIMIT"}};
constexpr ReplyTip NO_PURCHASE[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MSG_ALREADY_PICKED"}};

bool IsWon(int stageId) {
    // A stage id without a template counts as not won, which keeps whatever hangs on it closed.
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(stageId);
    return stage && ProgressOf(*stage).state == Template::DuplicateTemplateX::State::kOpen;
}

// Of a trader's places that fit, or null.
template <class Fits>
const Template::ExchangeStoreTemplate* FindFurthest(int type, Fits fits) {
    const Template::ExchangeStoreTemplate* furthest = nullptr;
    for (const auto* const place : ConfigManager::Instance().FindExchangeStoreTemplatesByType(type)) {
        // The strict comparison keeps the first of two equal places. If places with open stages
        // 10, 30 and 20 all fit, furthest moves from 10 to 30 and stays there.
        if (fits(*place) && (!furthest || place->OpenStage > furthest->OpenStage)) furthest = place;
    }
    return furthest;
}

// What the server has drawn; else as the table has it.
Goods GoodsOf(const ExchangeStoreItemExt& entry, const Template::ExchangeStoreDrawTemplate& price) {
    // The drawn thing goes before the table's goods. With neither, the caller gets a default Goods
    // and has nothing to check for null.
    if (entry.Item.Thing) return Goods(*entry.Item.Thing);
    Goods goods;
    if (price.Goods) goods.SetGoods(*price.Goods);
    return goods;
}

}  // namespace

bool StoreModel::IsOver() const {
    // A store that was never loaded still has the time 0 and so counts as over; the first visit to
    // a trader therefore loads him by the same test as an expired shelf. The very moment of the
    // refresh counts as over too.
    return NextRefreshTime <= TimerUtil::CurDateTimeUnix();
}

// --- Controller

void UIVarietyStoreController::Wire(UIVarietyStoreViewModel& model) {
    model.ShowGoodsDetailCmd.Subscribe([this](int index) { OnItemClicked(index); }).EndWith(model.Bindings());
    model.RefreshCmd.Subscribe([this] { OnRefreshClicked(); }).EndWith(model.Bindings());
    // LoadStoreList is static and takes the model, so this closure needs nothing of the
    // controller.
    const auto load = [&model] { LoadStoreList(model); };
    WhenReconnected(model, load);  // a lost answer may have changed the shelf
    // The time is handed over as a function, since both the chosen store and its refresh time
    // change while the screen is open.
    WhenOver(model, [&model] { return model.Store().NextRefreshTime; }, load);
}
void UIVarietyStoreController::SetData(ViewModel* viewModel) {
    // Has to come first: the next line already works on Model().
    UIScreenController::SetData(viewModel);
    m_storeChange = Model()->StoreTypeProperty.Subscribe([this](ShopType) { OnStoreChange(); });
}

void UIVarietyStoreController::OnStoreChange() {
    // A shelf whose time is still running is shown from Stores without a new request.
    if (Model()->Store().IsOver()) LoadStoreList(*Model());
}

void UIVarietyStoreController::LoadStoreList(UIVarietyStoreViewModel& model) {
    // Read before the request and captured: if the player changes tabs while it is under way, the
    // reply still lands in the store it was asked for.
    const ShopType type = model.StoreTypeProperty.Value();
    Look(model, Network::NetVarietyStoreList(type), [&model, type](const auto& reply) {
        model.Stores[type].Set(reply);
        model.SetDirty();
    });
}

void UIVarietyStoreController::OnRefreshClicked() {
    // The price is that of the next refresh: after 2 refreshes row 3 is looked up. A missing row
    // means that no more can be had today.
    const int count = Model()->Store().DailyRefreshCount + 1;
    if (const auto* const price = ConfigManager::Instance().FindCountPriceTemplate(count)) {
        const int gems = price->RefreshExchangeNormalStore;
        // A price of 0 is still asked about, only with the text for a free refresh. The type is
        // captured now, so the refresh goes to the trader the question was about.
        AskToPay(gems, gems > 0 ? "UI_TEXT_CONTENT_VARIETYSTORE_REFRESH" : "UI_STORE_FREE_REFRESH",
                 [this, type = Model()->StoreTypeProperty.Value()] { RefreshExchangeStore(type); })
            .EndWith(Disposer());
    } else {
        ShowNotice("UI_TEXT_CONTENT_VARIETYSTORE_REFRESH_RUNOUT");
    }
}
void UIVarietyStoreController::RefreshExchangeStore(ShopType type) {
    Ask(Network::NetVarietyStoreRefresh(type), NO_TRADER_REFRESH, [this, type](const auto& reply) {
        // This closure holds the controller and not the model, which may be gone when the reply
        // comes.
        if (const auto model = Model()) {
            model->Stores[type].Set(reply);
            model->SetDirty();
        }
    });
}

void UIVarietyStoreController::OnItemClicked(int index) {
    AskPopup<UIPopupVarietyStoreItemInfosViewModel>(
        [this, index](UIPopupVarietyStoreItemInfosViewModel& popup) {
            // Copied into the popup, so it goes on showing the goods that were tapped even if the
            // shelf is loaded again behind it. OnPurchaseItem gets this copy and finds out whether
            // it still holds.
            popup.StoreGoods = Model()->Store().Items[static_cast<size_t>(index)];
            popup.NextRefreshTime = Model()->Store().NextRefreshTime;
        },
        [this](DialogResult result, UIPopupVarietyStoreItemInfosViewModel& popup) {
            if (result == DialogResult::OK) OnPurchaseItem(popup.StoreGoods);
        })
        .EndWith(Disposer());
}
// The server knows goods by their place alone: it would sell the new ones there.
void UIVarietyStoreController::OnPurchaseItem(const ExchangeStoreItemExt& wanted) {
    const auto model = Model();
    if (!model) return;
    const int index = wanted.Index;
    const std::vector<ExchangeStoreItemExt>& shelf = model->Store().Items;
    // The length is tested before the place is read, as a new shelf may be shorter. If the player
    // wanted id 7 at place 2 and id 9 lies there now, isThere is false.
    const bool isThere =
        index < std::ssize(shelf) && shelf[static_cast<size_t>(index)].Item.Id == wanted.Item.Id;
    // Nothing is bought in this case; the player gets the present shelf and has to choose again.
    if (!isThere || model->Store().IsOver()) return LoadStoreList(*model);
    const ShopType type = model->StoreTypeProperty.Value();
    Ask(
        Network::NetVarietyStorePick(index, type), NO_PURCHASE,
        [this, type, index](const auto& reply) {
            // The store is found by the captured type, not by the tab that is chosen now, and the
            // place is tested again because the shelf may have been replaced since the request.
            if (const auto open = Model(); open && index < std::ssize(open->Stores[type].Items)) {
                open->Stores[type].Items[static_cast<size_t>(index)].Item.IsPicked = true;
                open->SetDirty();
            }
            // Outside the test above: what was bought is shown even if the screen has been closed.
            ShowPopupBonus(Item::CreateAll(reply.Changes));
        },
        [this](const auto&) {
            // After a refusal the shelf shown here may be out of date, so it is loaded anew.
            if (const auto open = Model()) LoadStoreList(*open);
        });
}

// --- One thing on the shelf

void UIVarietyStoreItem::Describe(Description& d) {
    VELMOR_LINKS(d, thumb, currency, objDiscount, objSoldout, textDiscount);
}

void UIVarietyStoreItem::SetData(const ExchangeStoreItemExt& entry) {
    m_index = entry.Index;
    m_isSoldOut = entry.Item.IsPicked;
    const auto* const price = ConfigManager::Instance().FindExchangeStoreDrawTemplate(entry.Item.Id);
    // Called with either value, so that a cell hidden for want of a price appears again once it is
    // filled with an entry that has one.
    Object()->SetActive(price != nullptr);
    if (!price) return;
    // A tap on the thumb goes through OnPointerClick as well, so the test for sold goods stands in
    // one place.
    thumb->OnItemClicked = [this](SceneObject*) { OnPointerClick({}); };
    thumb->Bind(GoodsOf(entry, *price));
    currency->SetData(price->ExchangeItem, price->Price);
    SetShown(objSoldout, m_isSoldOut);
    // The sold sign takes precedence; a discount shows only on what can still be bought.
    SetShown(objDiscount, !m_isSoldOut && !price->Tip.empty());
    // The tip is a fraction in text form: "0.3" becomes 30%. Rounding matters, since 0.29 * 100
    // comes out just below 29 and would be cut to 28. An empty tip gives 0, but then objDiscount
    // is hidden.
    LabelTextX::SetTextValue(textDiscount, "{0}%",
                             std::lround(std::atof(std::string(price->Tip).c_str()) * 100));
}

void UIVarietyStoreItem::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0 && !m_isSoldOut && OnItemClicked) OnItemClicked(m_index);
}

// --- View

void UIVarietyStoreView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, tabs, textTips, timerRefresh, itemRoot, shelfRoot, ObjCurrencyGold, ObjCurrencyDiamond,
                 ObjCurrencyCorePower, ObjCurrencyCommemorativeBadges);
    VELMOR_HANDLERS(d, OnRefreshClick);
    // SetTips is overloaded, so the cast has to pick the one without arguments.
    d.Handler("SetTips", static_cast<void (UIVarietyStoreView::*)()>(&UIVarietyStoreView::SetTips));
    d.Template("itemPrefab", itemPrefab).Template("itemShelf", itemShelf);
}

void UIVarietyStoreView::Bind() {
    UIScreenView::Bind();
    tabs->Bind<ShopType>(
        {{ShopType::Normal, "tabNormal"}, {ShopType::Maze, "tabMaze"}, {ShopType::Severance, "tabSeverance"}},
        [this](ShopType type) { Model()->StoreTypeProperty.Set(type); });
    // Needs the tabs that have just been bound. It runs only here, so the choice of visible
    // traders stands until the next Bind.
    CheckOpenStores();
    timerRefresh->OnGetDateString = [](TimeSpan left) { return LabelTextX::Countdown(left, 2); };
    const PlayerInfo& purse = *Me::Instance()->PlayerInfo;
    // The purse is listened to as well, because costs on the shelf depend on what the player owns.
    RefreshOn(Model()->StoreTypeProperty, purse.OnGoldChanged, purse.OnCrystalChanged,
              purse.OnCorePowerChanged, purse.OnCommemorativeBadgesChanged);
}

// A trader comes once the first of his places has been won.
void UIVarietyStoreView::CheckOpenStores() {
    for (const ShopType type : {ShopType::Normal, ShopType::Maze, ShopType::Severance}) {
        const auto stores =
            ConfigManager::Instance().FindExchangeStoreTemplatesByType(static_cast<int>(type));
        // Only the lowest open stage decides: with 12, 5 and 30 it is stage 5. An empty list gives
        // end(), which is tested before it is read, and the tab stays hidden.
        const auto first =
            std::ranges::min_element(stores, {}, [](const auto* store) { return store->OpenStage; });
        tabs->SetShown(type, first != stores.end() && IsWon((*first)->OpenStage));
    }
}

void UIVarietyStoreView::Refresh() {
    UIScreenView::Refresh();
    const ShopType type = Model()->StoreTypeProperty.Value();
    // Store() adds an empty entry for a type that has none, so a trader can be drawn before his
    // first reply. The reference stays good when others are added, as std::map doesn't move its
    // entries.
    const StoreModel& store = Model()->Store();
    tabs->Choose(type);
    SetShown(ObjCurrencyGold, type == ShopType::Normal);
    SetShown(ObjCurrencyDiamond, type == ShopType::Normal);
    SetShown(ObjCurrencyCorePower, type == ShopType::Maze);
    SetShown(ObjCurrencyCommemorativeBadges, type == ShopType::Severance);
    SetTips(store.StoreId);
    // The end has to be set before the timer is started on the next line.
    timerRefresh->SetEndTimeFromUTC(store.NextRefreshTime);
    timerRefresh->BeginUpdate();

    m_items.Fill(itemPrefab.Get(), itemRoot.Get(), store.Items,
                 [this](UIVarietyStoreItem& cell, const auto& entry) {
                     cell.SetData(entry);
                     cell.OnItemClicked = [this](int index) { Model()->ShowGoodsDetailCmd.Execute(index); };
                 });
    SetShelfLayout(static_cast<int>(store.Items.size()));
}

// The first boards are part of the picture.
void UIVarietyStoreView::SetShelfLayout(int count) {
    constexpr int IN_ROW = 4, DRAWN = 3;
    // Rows are rounded up and the drawn ones taken off: 13 goods need (13 + 3) / 4 = 4 rows, hence
    // 1 more board, while 12 need 3 and hence none. Without the max, a short shelf would give a
    // negative number that turns huge as a size_t.
    const int more = std::max((count + IN_ROW - 1) / IN_ROW - DRAWN, 0);
    // The vector's values mean nothing; only its length counts, one board for each element.
    m_shelves.Fill(itemShelf.Get(), shelfRoot.Get(), std::vector<int>(static_cast<size_t>(more)),
                   [](UiRect&, int) {});
}

// The trader talks of the furthest of his places that the player has won.
void UIVarietyStoreView::SetTips(int storeId) {
    const auto* store = ConfigManager::Instance().FindExchangeStoreTemplate(storeId);
    const auto* const furthest =
        store ? FindFurthest(store->Type, [](const auto& place) { return IsWon(place.OpenStage); }) : nullptr;
    // If none of his places has been won, the store that was asked for speaks for itself. An id
    // without a template empties the text.
    if (furthest) store = furthest;
    store ? LabelTextX::SetLanguageText(textTips, store->TalkText) : LabelTextX::SetTextValue(textTips, "");
}
// For templates: of the furthest one on the road behind the player.
void UIVarietyStoreView::SetTips() {
    const Template::ChapterTemplateX* present = nullptr;
    // Relies on the order of the chapters: the walk ends at the first locked one, and present is
    // the last before it.
    for (const auto& [id, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        if (ProgressOf(*chapter).state == Template::ChapterTemplateX::State::kLock) break;
        present = chapter;
    }
    const auto* const last = present ? Me::Instance()->Progress.GetLastOpenedDuplicate(*present) : nullptr;
    // Unlike the other SetTips, this one leaves the text as it is when it finds nothing.
    if (!last) return;
    // Places are measured by comparing stage ids here, not by asking IsWon for each.
    const auto* const store = FindFurthest(static_cast<int>(Model()->StoreTypeProperty.Value()),
                                           [last](const auto& place) { return place.OpenStage <= last->ID; });
    if (store) LabelTextX::SetLanguageText(textTips, store->TalkText);
}

// --- One of the goods, close by

void UIPopupVarietyStoreItemInfosView::Describe(Description& d) {
    VELMOR_LINKS(d, textItemName, textItemDesc, textOwnNum, textCost, thumb, imgCostRes);
    VELMOR_HANDLERS(d, OnPurchaseClick);
}

const Template::ExchangeStoreDrawTemplate* UIPopupVarietyStoreItemInfosView::Price() const {
    return ConfigManager::Instance().FindExchangeStoreDrawTemplate(Model()->StoreGoods.Item.Id);
}

void UIPopupVarietyStoreItemInfosView::Bind() {
    UIPopupViewBase::Bind();
    // Comes before the test of the price, so the popup closes in time even when there is no price
    // to show.
    CloseAfter(Model()->NextRefreshTime, "UI_MSG_LIMIT_SHOP_REFRESHED");
    const auto* const price = Price();
    if (!price) return;
    const Goods goods = GoodsOf(Model()->StoreGoods, *price);
    thumb->Bind(goods);
    LabelTextX::SetTextValue(textItemName, goods.Title);
    LabelTextX::SetTextValue(textItemDesc,
                             goods.EquipHolder ? goods.EquipHolder->Description() : goods.Description);
    LabelTextX::SetShortNumber(textOwnNum, goods.CountOwned());
    LabelTextX::SetCost(textCost, Me::Instance()->GetItemCount(price->ExchangeItem), price->Price,
                        {.m_format = true, .m_showOriginalCost = true});
    if (const auto* const item = ConfigManager::Instance().FindItemTemplate(price->ExchangeItem))
        ShowTexture(imgCostRes, item->ItemIcon);
}

void UIPopupVarietyStoreItemInfosView::OnPurchaseClick() {
    const auto* const price = Price();
    if (!price) return;
    // Nothing is paid here. OK closes the matter for the popup, and the controller then sends the
    // purchase; too small a purse leaves the popup open with a hint.
    if (Me::Instance()->ItemIsEnough(price->ExchangeItem, price->Price)) return SetResult(DialogResult::OK);
    const auto* const item = ConfigManager::Instance().FindItemTemplate(price->ExchangeItem);
    VelmorGames::ShowPrompt(HintSign::Coins, "TEXT_COST_LESS",
                            item ? LanguageManager::GetText(item->NameText) : "");
}

}  // namespace VelmorGames
