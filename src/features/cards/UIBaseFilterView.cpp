/*
 * Lets the player narrow a list of heroes by element or profession and marks the chosen button. A
 * tap goes first to the host view, which rebuilds its list, and then to Mark, which restores the
 * whole row before tinting one entry. The bar holds no chosen id; only the marks and the host know
 * it. ShowAll resets the marks without telling the host.
 */
#include "features/cards/UIBaseFilterView.h"

#include "platform/ui/Image.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_PROFESSION = 101000117, TEXT_ELEMENT = 101000118, TEXT_ALL = 101000119;
constexpr Colour BRIGHT{1, 1, 1, 1}, PALE{1, 1, 1, 135 / 255.0f};

void Mark(std::vector<UIBaseFilterView::FilterItem>& row, int chosen, const Colour& tint) {
    // All faces must be restored before one is tinted, since SetItemColor remembers the colour it
    // finds; a second tap on the same button would otherwise remember the tint as its own.
    for (UIBaseFilterView::FilterItem& entry : row) {
        SetShown(entry.imgDi, false);
        entry.ResetItemColor();
    }
    // The sign is tested before the cast, which would turn -1 into a huge index. Such an id leaves
    // the row unmarked.
    if (chosen < 0 || static_cast<size_t>(chosen) >= row.size()) return;
    UIBaseFilterView::FilterItem& entry = row[static_cast<size_t>(chosen)];
    entry.SetItemColor(tint);
    SetShown(entry.imgDi, true);
}

}  // namespace

void UIBaseFilterView::FilterItem::SetItemColor(const Colour& colour) {
    if (!item) return;
    m_preColor = item->GetColour();
    item->SetColour(colour);
}
void UIBaseFilterView::FilterItem::ResetItemColor() {
    // An alpha of 0 means that the face was never tinted and there is nothing to restore.
    if (item && m_preColor.a != 0) item->SetColour(m_preColor);
}
void UIBaseFilterView::FilterItem::Describe(Description& d) {
    d.Link("imgDi", imgDi, Optional).Link("item", item, Optional);
}

void UIBaseFilterView::Describe(Description& d) {
    d.Field("factionFilterList", factionFilterList).Field("professionFilterList", professionFilterList);
    d.Link("objFactionBar", objFactionBar, Optional).Link("objProfessionBar", objProfessionBar, Optional);
    d.Link("textConstFaction", textConstFaction, Optional)
        .Link("textConstPorfession", textConstPorfession, Optional);
    d.Link("textConstFactionAll", textConstFactionAll, Optional)
        .Link("textConstProfessionAll", textConstProfessionAll, Optional);
    VELMOR_HANDLERS(d, FilterFaction, FilterProfession, SwitchFilterMode);
}

void UIBaseFilterView::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    // Null when the view is no ICardFilterHost; taps then only move the mark.
    m_host = dynamic_cast<ICardFilterHost*>(&view);
    ShowRow();
    ShowAll();
    LabelTextX::SetLocalText(textConstFaction, TEXT_ELEMENT);
    LabelTextX::SetLocalText(textConstPorfession, TEXT_PROFESSION);
    LabelTextX::SetLocalText(textConstFactionAll, TEXT_ALL);
    LabelTextX::SetLocalText(textConstProfessionAll, TEXT_ALL);
}

void UIBaseFilterView::FilterFaction(int factionID) {
    Filter(true, factionID);
    Mark(factionFilterList, factionID, factionID == 0 ? PALE : BRIGHT);
}
void UIBaseFilterView::FilterProfession(int professionID) {
    Filter(false, professionID);
    Mark(professionFilterList, professionID, PALE);
}
void UIBaseFilterView::Filter(bool isFaction, int id) const {
    if (m_host) m_host->RefreshLoopScrollView(isFaction, id);
}

void UIBaseFilterView::SwitchFilterMode() {
    if (!objFactionBar || !objProfessionBar) return;
    // Runs before the flag turns, so the row being left goes back to 0 and the host lists all
    // heroes again. When that row returns, its mark stands on 0 too.
    m_isFilterProfession ? FilterProfession(0) : FilterFaction(0);
    m_isFilterProfession = !m_isFilterProfession;
    ShowRow();
}
void UIBaseFilterView::ShowRow() const {
    SetShown(objFactionBar, !m_isFilterProfession);
    SetShown(objProfessionBar, m_isFilterProfession);
}

void UIBaseFilterView::ShowAll() {
    Mark(factionFilterList, 0, PALE);
    Mark(professionFilterList, 0, PALE);
}

}  // namespace VelmorGames
