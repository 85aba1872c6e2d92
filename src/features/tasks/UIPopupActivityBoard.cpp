/*
 * Hosts activity pages in a popup and makes their server requests. The view loads the page that
 * belongs to the activity type, and the two work together through commands of the shared view
 * model: PickCmd collects a reward, PurchaseCmd buys, and NetRespCmd or HasOldOrderCmd carries the
 * outcome back. CloseCmd closes the popup if it is active; after some rewards, one that wasn't
 * closes when it is enabled again. HeroSign shows a hero's name, stars and faction.
 */
#include "features/tasks/UIPopupActivityBoard.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "session/interfaces/RedDots.h"
#include "session/model/Card.h"
#include "session/model/Item.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Links.h"
#include "ui/core/UIScreenController.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

using namespace Protocol;

namespace {

using PickCode = S2CActivityRewardPickAck::ResultCode;
using BuyCode = S2CShopBuyAck::ResultCode;

constexpr ReplyTip NO_EVENT_REWARD[] = {{int(PickCode::NotEnough), "UI_MSG_NO_COMPLETE"},
                                        {int(PickCode::Already), "UI_MSG_ALREADY_PICKED"}};
// HasOldOrder is also handled in OnShopBuy, which passes it to the page through HasOldOrderCmd.
constexpr ReplyTip NO_EVENT_PURCHASE[] = {{int(BuyCode::FunctionNotOpen), "UI_PURCHASE_MSG_NOT_OPEN"},
                                          {int(BuyCode::ItemNotFound), "UI_PURCHASE_MSG_ITEM_NOT_FOUND"},
                                          {int(BuyCode::BuyLimit), "UI_PURCHASE_MSG_OVER_LIMIT"},
                                          {int(BuyCode::HasOldOrder), ""}};

}  // namespace

void UIPopupActivityBoardView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    d.Link("objOverlay", objOverlay, Optional).Link("objViewRoot", objViewRoot).Field("templates", templates);
}

void UIPopupActivityBoardView::Bind() {
    UIPopupViewBase::Bind();
    // Left over from an earlier binding, a true here would close the popup the next time it is
    // enabled.
    isNeedToClose = false;
    UIPopupActivityBoardViewModel& board = *Model();
    CloseAfter(board.EndTime, "UI_MSG_ACTIVITY_END");
    board.CloseCmd.Subscribe([this](DialogResult result) { ClosePopupView(result); }).EndWith(Bindings());
    board.OverlayCmd.Subscribe([this](bool isShown) { SetShown(objOverlay, isShown); }).EndWith(Bindings());
    board.PickCmd.Subscribe([this](OperateTypeEnum type) { OnTaskItemPickClick(type); }).EndWith(Bindings());
    board.PurchaseCmd.Subscribe([this] { OnShopBuy(); }).EndWith(Bindings());
    board.PopupCacheRewardsCmd.Subscribe([this] { OnPopupRewards(); }).EndWith(Bindings());
    board.ActionTypeProperty.Subscribe([this](UIActivityTypeEnum type) { LoadActivity(type); })
        .EndWith(Bindings());
}

// The page binds itself to the board.
void UIPopupActivityBoardView::LoadActivity(UIActivityTypeEnum type) {
    // The earlier load is let go first, so that its page doesn't turn up beside the new one; then
    // the page on show is removed. A type without a template leaves the board empty.
    m_page.Release();
    objViewRoot->DestroyChildren();
    const auto page = std::ranges::find(templates, type, &ActivityTemplate::activityType);
    if (page == templates.end()) return;
    m_page = platform::Content::Load<SceneObject>(page->assetReference);
    m_page.Then(this, [this](auto& load) {
        const std::shared_ptr<SceneObject> original = load.Result();
        if (!original) return;
        SceneObject* const object = platform::Clone(original, objViewRoot.Get());
        object->SetActive(true);
        if (UIShopComponentBase* const component = object->Get<UIShopComponentBase>()) component->ShowView();
    });
}

// --- Closing

void UIPopupActivityBoardView::ClosePopupView(DialogResult result) {
    // An inactive popup takes no result here. If isNeedToClose is set, OnEnabled makes up for it.
    if (Object()->IsActive()) SetResult(result);
}
void UIPopupActivityBoardView::OnEnabled() {
    UIPopupViewBase::OnEnabled();
    if (isNeedToClose && Model()) SetResult(DialogResult::Close);
}

// --- Rewards

void UIPopupActivityBoardView::OnTaskItemPickClick(OperateTypeEnum type) {
    // The page has to set TaskItemId before it executes PickCmd, as it tells the server which
    // reward is meant. Already runs NetRespCmd just as a success does, but shows no rewards.
    Ask(
        Network::NetActivityRewardPick(Model()->TaskItemId, type), NO_EVENT_REWARD,
        [this, type](const auto& reply) { OnPicked(type, reply); },
        [this](const auto& reply) {
            // The answer that brought it was lost.
            if (reply.Code == PickCode::Already) Model()->NetRespCmd.Execute();
        });
}
void UIPopupActivityBoardView::OnPicked(OperateTypeEnum type, const S2CActivityRewardPickAck& reply) {
    // Set before NetRespCmd, on which a page may ask for closing: if the popup is inactive then,
    // OnEnabled still knows that it has to close.
    isNeedToClose = type == OperateTypeEnum::FirstChargePackage || type == OperateTypeEnum::ShareEvent;
    if (type == OperateTypeEnum::ShareEvent)
        RedDots::Current().AddNewNotice(NewNoticeType::Activity_1030, -1);
    Model()->NetRespCmd.Execute();
    UIScreenController::ShowPopupBonus(Item::CreateAll(reply.Changes));
}

// --- Purchases

void UIPopupActivityBoardView::OnShopBuy() {
    // Kept for the answer, which is then judged by the goods that were asked for, even if the
    // board's ShopTemplate has changed meanwhile.
    const Template::ShopTemplateX* const goods = Model()->ShopTemplate;
    if (!goods) return;
    Ask(
        Network::ShopBuy(goods->Id, {}).SetPaid(goods->Price > 0), NO_EVENT_PURCHASE,
        [this, goods](const auto& reply) { OnBought(*goods, reply); },
        [this](const auto& reply) {
            if (reply.Code == BuyCode::HasOldOrder) Model()->HasOldOrderCmd.Execute();
        });
}
void UIPopupActivityBoardView::OnBought(const Template::ShopTemplateX& goods, const S2CShopBuyAck& reply) {
    const std::vector<std::shared_ptr<Item>> items = Item::CreateAll(reply.Itmes);
    // Free goods are shown at once, and the page isn't told. With a price, the items wait under
    // their PayId until PopupCacheRewardsCmd asks for them, and NetRespCmd lets the page go on to
    // the payment.
    if (goods.Price <= 0) return UIScreenController::ShowPopupBonus(items);
    // Stored before NetRespCmd, so they are found however soon the page asks for them.
    if (!items.empty()) Model()->PurchaseRewards[goods.PayId] = items;
    Model()->NetRespCmd.Execute();
}
void UIPopupActivityBoardView::OnPopupRewards() {
    if (!Model()->ShopTemplate) return;
    // Goes by the goods now on the board; without an entry for them nothing pops up.
    const auto rewards = Model()->PurchaseRewards.find(Model()->ShopTemplate->PayId);
    if (rewards != Model()->PurchaseRewards.end()) UIScreenController::ShowPopupBonus(rewards->second);
}

// --- Pages

void ActivityPage::Describe(Description& d) {
    UIShopComponentBase::Describe(d);
    VELMOR_HANDLERS(d, OnCloseClick);
}

UIPopupActivityBoardViewModel* ActivityPage::Board() const {
    // A page's model is either the board's own or a message box that has the board's as its
    // content. In other cases the result is null, which callers have to check.
    ViewModel* const model = Model();
    const auto* const frame = dynamic_cast<UIMessageBoxViewModel*>(model);
    return dynamic_cast<UIPopupActivityBoardViewModel*>(frame ? frame->ContentViewModel.get() : model);
}

void HeroSign::Describe(Description& d) {
    VELMOR_LINKS(d, textName);
    d.Link("textFaction", textFaction, Optional).Field("stars", stars);
}
void HeroSign::Show(const Card* card) {
    const auto* const hero = card ? card->Template() : nullptr;
    // Type 1 gives six stars, type 2 five, other types four, and no hero none. With six star
    // objects and type 2, indices 0 to 4 are shown and 5 is hidden.
    const size_t count = !hero ? 0 : hero->Type == 1 ? 6 : hero->Type == 2 ? 5 : 4;
    for (size_t i = 0; i < stars.size(); ++i)
        SetShown(stars[i], i < count);
    // Without a hero the texts are emptied too, so nothing of the one shown before is left.
    LabelTextX::SetTextValue(textName, hero ? LanguageManager::GetText(hero->NameText) : "");
    const auto* const faction =
        hero ? ConfigManager::Instance().FindFactionTemplate(hero->Elemental) : nullptr;
    LabelTextX::SetTextValue(textFaction, faction ? LanguageManager::GetText(faction->NameText) : "");
}

}  // namespace VelmorGames
