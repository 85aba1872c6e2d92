/*
 * Shows the chosen package and what is in it, both drawn from the same kind of view model. A
 * change of the row, and for the panel also of crystals or items, runs Refresh, which writes
 * everything anew. The bag on the table is loaded asynchronously by type and then acts out the
 * steps that come through PlayAnimCmd. Clicks go the other way, as commands that carry the view
 * model itself, so whoever listens knows which package was meant.
 */
#include "features/draws/CardPackageViews.h"

#include <array>
#include <string>

#include "features/draws/SummonView.h"
#include "framework/services/AssetManager.h"
#include "framework/util/DelegateX.h"
#include "platform/ui/Image.h"
#include "session/model/DailyRefresh.h"
#include "ui/core/Links.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

// Pairs are numbered from 1 up to this. It bounds the lookup in ShowProfessions and tells SetData
// where to start over.
constexpr int PAIRS = 3;
// The two professions of each pair.
constexpr std::array<std::array<int, 2>, PAIRS> PROFESSIONS{{{1, 6}, {4, 2}, {3, 5}}};

// Ties a draw type to the object that stands for it on the table. LoadSummon ignores a type that
// has no entry here.
struct Bag {
    int m_type;  // OneDrawTypeId
    const char* m_template;
};
constexpr Bag BAGS[] = {
    {1, "Summon/SummonNormal"}, {3, "Summon/SummonFriend"}, {5, "Summon/SummonProfession"}};

// On a screen of usual height, and how it grows with higher ones.
constexpr float PANEL_WIDTH = 1080, PANEL_HEIGHT = 1292, SCREEN_HEIGHT = 1920, GROWTH = 0.5f;

}  // namespace

// --- The panel

void UICardPackageAdvertisementView::Describe(Description& d) {
    VELMOR_LINKS(d, imgOneDrawMaterial, imgTenDrawMaterial, textOneDrawCost, textTenDrawCost,
                 objProfessionState, imgTopProfessionState, imgBottomProfessionState, objBoxRoot, objBg3,
                 anchoredRect, m_rect);
    d.Link("timer", timer, Optional).Link("summonView", summonView, Optional);
    VELMOR_HANDLERS(d, OneDrawClick, TenDrawClick, RefreshClick, InfoClick);
}

void UICardPackageAdvertisementView::Bind() {
    SampleView::Bind();
    // Crystals and items are watched too, because either can change which of the two prices
    // counts.
    RefreshOn(Model()->PackageTemplateProperty, Me::Instance()->PlayerInfo->OnCrystalChanged,
              Me::Instance()->OnItemChanged);
    Model()->PlayAnimCmd.Subscribe([this](SummonStep step) { OnPlayAnim(step); }).EndWith(Bindings());
    // What follows is for the timer alone; a binding that every panel needs has to go above this
    // line.
    if (!timer) return;
    // Each end starts the wait for the next refresh, so the countdown goes on while the panel
    // stays open. It is set before the timer is started.
    timer->OnTimerEnd = [](UIUpdateTimerUTC& ended) {
        ended.SetEndTimeFromUTC(NextDailyRefresh());
        ended.BeginUpdate();
    };
    timer->SetEndTimeFromUTC(NextDailyRefresh());
    timer->BeginUpdate();
}
void UICardPackageAdvertisementView::OnLateUpdate() {
    SampleView::OnLateUpdate();
    // Half of the height beyond 1920 goes to the panel: at 2340 it is (2340 - 1920) * 0.5 + 1292 =
    // 1502. Lower screens shrink it in the same way.
    const Vec2 size{PANEL_WIDTH, (anchoredRect->Size().y - SCREEN_HEIGHT) * GROWTH + PANEL_HEIGHT};
    if (m_rect->Size() != size) m_rect->SetSize(size);
}

void UICardPackageAdvertisementView::Resorting() {
    if (summonView) summonView->Resorting();
}

void UICardPackageAdvertisementView::Refresh() {
    const Template::CardPackageTemplate* const row = Model()->PackageTemplate();
    if (!row) return;
    ShowCost(false, imgOneDrawMaterial, textOneDrawCost);
    ShowCost(true, imgTenDrawMaterial, textTenDrawCost);
    ShowProfessions(row->ProfessionId);
    LoadSummon(row->OneDrawTypeId);
}

void UICardPackageAdvertisementView::ShowCost(bool isTen, Image* icon, Label* label) const {
    const CallPurse purse = UICardpackageViewModel::Purse(*Model());
    const UICardpackageViewModel::CostItem& cost = Model()->CostOf(isTen, purse);
    ShowSprite(icon, cost.CostAtlasName, cost.CostSpriteName);
    // An ItemId of 0 marks a price in crystals, so the amount owned must come from the crystals as
    // well.
    LabelTextX::SetCost(label, cost.ItemId ? purse.m_items : purse.m_crystals, cost.PriceOf(isTen));
}

void UICardPackageAdvertisementView::ShowProfessions(int pair) const {
    objProfessionState->SetActive(pair > 0);
    // A pair beyond the table still shows the state object but leaves its pictures as they were.
    if (pair < 1 || pair > PAIRS) return;
    // Pair 2 is entry 1, with profession 4 on top and 2 below.
    const auto& [top, bottom] = PROFESSIONS[static_cast<size_t>(pair - 1)];
    ShowSprite(imgTopProfessionState, ATLAS_NAME_CARD, ProfessionSprite(top));
    ShowSprite(imgBottomProfessionState, ATLAS_NAME_CARD, ProfessionSprite(bottom));
}

// Refresh comes here on every change of crystals or items, so a bag that already stands, or is on
// its way, must not be loaded again. The standing one is known by its object's name, which
// PlaceSummon sets to the type.
void UICardPackageAdvertisementView::LoadSummon(int type) {
    const Bag* const bag = std::ranges::find(BAGS, type, &Bag::m_type);
    if (bag == std::end(BAGS)) return;
    if (summonView && summonView->Object()->Name() == std::to_string(type)) {
        m_loading = 0;
        return;
    }
    // The old bag goes before the new one is asked for, so until the load ends there is none and
    // summonView is null.
    if (summonView) summonView->Object()->DestroyNow();
    summonView.Set(nullptr);
    if (m_loading == type) return;
    m_loading = type;
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(
        bag->m_template, [self = Ref<UICardPackageAdvertisementView>(this), type](
                             bool, const std::string& address, const std::shared_ptr<SceneObject>& original) {
            // The player may have gone on to another bag.
            if (self && original && self->m_loading == type) self->PlaceSummon(original.get(), type);
            // Done for every answer, used or not; what stays on the table is a clone.
            AssetManager::Instance()->Release(address);
        });
}

void UICardPackageAdvertisementView::PlaceSummon(SceneObject* original, int type) {
    m_loading = 0;
    SceneObject* const bag = Clone(original, objBoxRoot.Get());
    bag->SetName(std::to_string(type));
    bag->SetActive(true);
    bag->ResetLocal();
    summonView.Set(bag->Get<SummonView>());
    // The screen may have been sorted while no bag was there, so the new one is sorted now.
    if (summonView) summonView->Resorting();
}

void UICardPackageAdvertisementView::OnPlayAnim(SummonStep step) {
    const DebugLogger logger("UICardPackageAdvertisementView");
    if (!summonView) return logger.Error("SummonView can not be null.");
    logger.WarningFormat("OnPlayAnim {0}", static_cast<int>(step));
    const bool isOver = step == SummonStep::Closed || step == SummonStep::Failed;
    // Only the start and the two endings touch the background; the steps between leave it as it
    // is.
    if (step == SummonStep::Opened || isOver) objBg3->SetActive(!isOver);
    SceneObject& bag = *summonView->Object();
    // Only x goes back to the middle; height and depth are kept.
    if (isOver) bag.SetLocalPosition({0, bag.LocalPosition().y, bag.LocalPosition().z});
    if (step == SummonStep::Failed) bag.SetLocalScale({1, 1, 1});
    summonView->Play(step);
}

void UICardPackageAdvertisementView::OneDrawClick() {
    if (Model()) Model()->OneDrawCmd.Execute(Model());
}
void UICardPackageAdvertisementView::TenDrawClick() {
    if (Model()) Model()->TenDrawCmd.Execute(Model());
}
void UICardPackageAdvertisementView::RefreshClick() {
    if (Model()) Model()->RefreshCmd.Execute(Model());
}
void UICardPackageAdvertisementView::InfoClick() {
    if (Model()) Model()->InfoCmd.Execute(Model());
}

// --- What is in it

void UICardpackageView::Describe(Description& d) {
    VELMOR_LINKS(d, txtOrdinary, txtRare, txtElite);
    d.Link("txtCurentProfession", txtCurentProfession, Optional)
        .Link("txtNextProfession", txtNextProfession, Optional);
    d.Link("timer", timer, Optional).Field("objProfessionActives", objProfessionActives);
    VELMOR_HANDLERS(d, OnHideClick);
}

void UICardpackageView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->PackageTemplateProperty);
}
void UICardpackageView::Refresh() {
    // Without a row the last texts stay.
    if (const Template::CardPackageTemplate* const row = Model()->PackageTemplate()) SetData(*row);
}

void UICardpackageView::SetData(const Template::CardPackageTemplate& row) {
    LabelTextX::SetTextValue(txtOrdinary, std::string(row.GreenRate));
    LabelTextX::SetTextValue(txtRare, std::string(row.BlueRate));
    LabelTextX::SetTextValue(txtElite, std::string(row.PurpleRate));
    const int pair = row.ProfessionId;
    // The odds are shown for every package, the rest only for one with a pair.
    if (pair < 1) return;
    if (timer) {
        timer->SetEndTimeFromUTC(NextDailyRefresh());
        timer->BeginUpdate();
    }
    for (size_t i = 0; i < objProfessionActives.size(); ++i)
        SetShown(objProfessionActives[i], static_cast<int>(i) + 1 == pair);
    const auto nameOf = [](int of) { return LanguageManager::GetText(Format("UI_SUMMON_ELEMENT_{0}", of)); };
    LabelTextX::SetTextValue(txtCurentProfession, nameOf(pair));
    // After the last pair comes the first: 1 leads to 2, 2 to 3 and 3 back to 1.
    LabelTextX::SetTextKey(txtNextProfession, "UI_SUMMON_ELEMENT_SWITH_TO",
                           nameOf(pair < PAIRS ? pair + 1 : 1));
}

void UICardpackageView::OnPointerClick(const PointerEvent&) {
    if (Model()) Model()->PointCmd.Execute(Model());
}

// --- Drags

void UICardpackageDragView::OnBeginDrag(const PointerEvent& event) {
    DelegateX::InvokeSafely(delOnBeginDrag, event);
}
void UICardpackageDragView::OnEndDrag(const PointerEvent& event) {
    DelegateX::InvokeSafely(delOnEndDrag, event);
}

}  // namespace VelmorGames
