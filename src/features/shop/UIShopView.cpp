/*
 * Runs the shop screen, a row of tabs and the page of the chosen one. The choice lives in the
 * model's ActionSubTypeProperty: a toggle that is switched on only writes it, and the subscription
 * made in Bind marks the tab, scrolls to it and loads its page. Pages load asynchronously into
 * m_page, which is released whenever the tab changes or the screen is unbound. Scrolling waits for
 * the first arrangement, as it compares positions on the screen.
 */
#include "features/shop/UIShopView.h"

#include <algorithm>

#include "framework/util/GameObjectX.h"
#include "platform/ui/Image.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/Toggle.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UINewNotice.h"

namespace VelmorGames {

namespace {

// Tabs that are not listed here get no red dot.
constexpr std::pair<ShopTab, NewNoticeType> RED_DOTS[] = {
    {ShopTab::DailyDeals, NewNoticeType::ShopDaily},     {ShopTab::WeeklyDeals, NewNoticeType::ShopWeekly},
    {ShopTab::MonthlyDeals, NewNoticeType::ShopMonthly}, {ShopTab::GemDeals, NewNoticeType::VipReward},
    {ShopTab::HeroicTour, NewNoticeType::Activity_1011}, {ShopTab::MysteryTour, NewNoticeType::Activity_1012},
};

}  // namespace

// --- A tab

void UIShopToggleItem::Describe(Description& d) {
    VELMOR_LINKS(d, tglItem, lblName, icon, notice);
    d.Field("tglItems", tglItems);
}

void UIShopToggleItem::Show(ShopTab type) {
    subType = type;
    LabelTextX::SetTextValue(lblName, UIShopController::TabName(type));
    // A tab without an entry in tglItems has its icon hidden, so an icon left from the template
    // does not show.
    const auto look = std::ranges::find(tglItems, type, &Icon::typeEnum);
    SetShown(icon, look != tglItems.end());
    if (look != tglItems.end()) icon->SetIcon(look->iconSprite);
    for (const auto& [tab, redDot] : RED_DOTS)
        if (tab == type) notice->AddNoticeType(redDot);
}

// --- The screen

void UIShopView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objViewsRoot, subMenuRoot, srSubsContent);
    d.Template("subMenuItem", subMenuItem).Field("shopTemplates", shopTemplates);
}

void UIShopView::Bind() {
    UIScreenView::Bind();
    m_tabs.Clear();  // their red dots are other ones
    m_tabs.Fill(subMenuItem.Get(), subMenuRoot.Get(), Model()->ShopSubTabCollection,
                [this](UIShopToggleItem& item, ShopTab tab) {
                    item.Show(tab);
                    item.tglItem->SetGroup(subMenuRoot->Get<platform::ToggleGroup>());
                    item.tglItem->Changed
                        .Subscribe([this, tab](bool isOn) {
                            // Switching on one toggle of a group switches off another, which also
                            // reports a change; only the one that is now on may set the tab.
                            if (isOn && Model()) Model()->ActionSubTypeProperty.Set(tab);
                        })
                        .EndWith(Bindings());
                });
    Model()
        ->ActionSubTypeProperty.Subscribe([this](ShopTab tab) { OnSubTypeChanged(tab); })
        .EndWith(Bindings());
    Model()
        ->MoveTab2Right
        .Subscribe([this](bool isRight) {
            if (isRight) srSubsContent->SetHorizontalPosition(1);
        })
        .EndWith(Bindings());
    // Comes after the subscription, so that choosing the first tab goes through OnSubTypeChanged
    // and loads its page. A tab that was chosen before the screen opened is kept.
    if (Model()->ActionSubTypeProperty.Value() == ShopTab::None && !Model()->ShopSubTabCollection.IsEmpty())
        Model()->ActionSubTypeProperty.Set(Model()->ShopSubTabCollection[0]);
}

void UIShopView::AfterBind() {
    UIScreenView::AfterBind();
    Model()->ViewLoaded = true;
}

void UIShopView::Unbind() {
    // The model may already be gone here, unlike in AfterBind.
    if (Model()) Model()->ViewLoaded = false;
    m_page.Release();
    objViewsRoot->DestroyChildren();
    UIScreenView::Unbind();
}

void UIShopView::DoArrange() {
    UIScreenView::DoArrange();
    // MoveTab2Right wins over the chosen tab: while it is set, the row goes to its right end even
    // if that moves the chosen tab out of sight.
    Model()->MoveTab2Right.Value() ? srSubsContent->SetHorizontalPosition(1) : ScrollToTab();
}

// A tab that can be seen stays where it is.
void UIShopView::ScrollToTab() {
    const auto tabs = m_tabs.Views();
    const auto chosen =
        std::ranges::find(tabs, Model()->ActionSubTypeProperty.Value(), &UIShopToggleItem::subType);
    if (chosen == tabs.end()) return;
    const auto edges = [](const SceneObject* object) {
        // Corners 0 and 2 lie diagonally opposite, so their x values are the left and right edges.
        // With the row visible from 0 to 600, a tab from 100 to 250 stays put, while one from 550
        // to 700 is scrolled to.
        const auto corners = object->Rect()->WorldCorners();
        return std::pair(corners[0].x, corners[2].x);
    };
    const auto [left, right] = edges((*chosen)->Object());
    const auto [first, last] = edges(srSubsContent->Object());
    if (first <= left && right <= last) return;
    const auto place = static_cast<int>(chosen - tabs.begin());
    srSubsContent->SetHorizontalPosition(
        GameObjectX::GetScrollViewNormalizedPosition(*srSubsContent, place, false, 0));
}

void UIShopView::OnSubTypeChanged(ShopTab subType) {
    if (subType == ShopTab::None) return;
    // The tab can also be set without a tap, as Bind does for the first one, so the toggle is
    // brought into line here.
    for (UIShopToggleItem* const item : m_tabs.Views())
        if (item->subType == subType) item->tglItem->SetSilently(true);
    // Before the first arrangement the positions mean nothing yet; DoArrange does the scrolling
    // then.
    if (IsDoArrange()) ScrollToTab();
    m_page.Release();  // one that is late has no place any more
    const auto page = std::ranges::find(shopTemplates, subType, &Page::subType);
    // A tab without a template clears the page at once, since no load will follow to replace the
    // old one.
    if (page == shopTemplates.end()) return objViewsRoot->DestroyChildren();
    m_page = platform::Content::Load<SceneObject>(page->assetReference);
    m_page.Then(this, [this](auto& load) { OnPageLoaded(load.Result()); });
}

// The page before stays until this one is there.
void UIShopView::OnPageLoaded(const std::shared_ptr<SceneObject>& page) {
    objViewsRoot->DestroyChildren();
    // A load without a result leaves the page area empty, the old page having been removed above.
    if (!page) return;
    SceneObject* const object = platform::Clone(page, objViewsRoot.Get());
    object->SetActive(true);
    // ShowView is called only once the clone is active and under its root; a page without the
    // component is just displayed.
    if (UIShopComponentBase* const component = object->Get<UIShopComponentBase>()) component->ShowView();
}

}  // namespace VelmorGames
