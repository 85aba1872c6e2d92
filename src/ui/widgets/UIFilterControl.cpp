/*
 * Keeps the chosen profession of a filter bar and redraws its buttons. The buttons call
 * FilterProfession, which stores and draws the choice through SetFilterProfession and then runs
 * FilterCallback if the choice is a new one. Code that calls SetFilterProfession directly gets the
 * drawing without the callback.
 */
#include "ui/widgets/UIFilterControl.h"

#include "framework/util/DelegateX.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_ALL = 101000119;
constexpr Colour CHOSEN{1, 1, 1, 1}, OTHERS{1, 1, 1, 0.5294118f};

}  // namespace

void UIFilterControl::FilterItem::Describe(Description& d) {
    d.Link("imgDi", imgDi, Optional).Link("item", item, Optional);
}

void UIFilterControl::Describe(Description& d) {
    d.Field("professionFilterList", professionFilterList)
        .Link("objProfessionBar", objProfessionBar, Optional);
    d.Link("textConstProfessionAll", textConstProfessionAll, Optional);
    d.Field("m_isFilterProfession", m_isFilterProfession);
    d.Handler("FilterProfession", &UIFilterControl::FilterProfession);
}

void UIFilterControl::OnStarted() {
    SetShown(objProfessionBar, m_isFilterProfession);
    // Draws whatever is chosen by now, entry 0 or an earlier SetFilterProfession, and doesn't run
    // the callback.
    ShowSelection();
    LabelTextX::SetLocalText(textConstProfessionAll, TEXT_ALL);
}

void UIFilterControl::FilterProfession(int id) {
    if (SetFilterProfession(id)) DelegateX::InvokeSafely(FilterCallback, false, id);
}

bool UIFilterControl::SetFilterProfession(int id) {
    const bool isNew = id != m_curSelectId;
    m_curSelectId = id;
    ShowSelection();
    return isNew;
}

void UIFilterControl::ShowSelection() const {
    for (size_t i = 0; i < professionFilterList.size(); ++i) {
        const FilterItem& entry = professionFilterList[i];
        // The id is an index into the list, so one outside it leaves every button dimmed and
        // without its backing.
        const bool isChosen = static_cast<int>(i) == m_curSelectId;
        SetShown(entry.imgDi, isChosen);
        if (entry.item) entry.item->SetColour(isChosen ? CHOSEN : OTHERS);
    }
}

}  // namespace VelmorGames
