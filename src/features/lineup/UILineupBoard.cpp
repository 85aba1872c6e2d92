/*
 * Joins the seats, the list of heroes and the filter to one lineup view model. SetLineup has to
 * come first: it connects the callbacks, through which clicks and filter choices reach the model.
 * Refresh then draws the model's seats, and does nothing without a model. The board holds the
 * model weakly, so each callback locks it before use and a late click on a closed lineup has no
 * effect.
 */
#include "features/lineup/UILineupBoard.h"

#include <algorithm>

#include "features/lineup/UILineupCardList.h"
#include "features/lineup/UILineupViewModel.h"
#include "platform/ui/Label.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UICardIconComponent.h"
#include "ui/widgets/UIFilterControl.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_SEATS = 101000111;

// Six seats stand in rows of three, seven of three and four, eight of four, ten of five.
size_t PlaceOf(size_t seat, size_t seats, size_t places) {
    // The first row takes half the seats, rounded down, and the second starts at the middle of the
    // places. For seven seats in ten places, seats 0 to 2 keep their numbers and seat 3 goes to 5
    // + 3 - 3 = 5, so the last one stands at 8.
    const size_t first = seats / 2;
    return seat < first ? seat : places / 2 + seat - first;
}

}  // namespace

void UILineupBoard::Describe(Description& d) {
    d.Field("formationSlotViewList", formationSlotViewList)
        .Link("listCards", listCards)
        .Link("filterControl", filterControl)
        .Link("objSelectedTexts", objSelectedTexts)
        .Link("textCombatSquadLimit", textCombatSquadLimit)
        .Link("textSelectedNum", textSelectedNum);
}

void UILineupBoard::SetLineup(UILineupViewModel& lineup) {
    m_lineup = std::static_pointer_cast<UILineupViewModel>(lineup.shared_from_this());
    // Makes the next Refresh arrange the seats anew, even if the new lineup has as many as the
    // former.
    dictFormation.clear();
    // The callbacks are set before the list is bound, as its cells ask CheckCostUp while they are
    // filled.
    listCards->CheckCostUp = [this](const Card& card) {
        const auto model = m_lineup.lock();
        return model && model->CheckCostUp(card);
    };
    listCards->OnItemClicked = [this](UICardIconComponent& icon) {
        if (const auto model = m_lineup.lock()) model->OnItemClicked(icon.GetData());
    };
    listCards->Bind(lineup.CardCollection);
    filterControl->FilterCallback = [this](bool isFaction, int id) {
        const auto model = m_lineup.lock();
        if (!model) return;
        model->IsFilterFaction = isFaction;
        model->FilterID = id;
        model->GetFilterCards();
    };
    filterControl->SetFilterProfession(lineup.FilterID);
}

void UILineupBoard::Refresh() {
    const auto lineup = m_lineup.lock();
    if (!lineup) return;
    // Seats beyond the views that the template offers aren't drawn, and the number shown below is
    // this smaller one.
    const size_t seats = std::min(lineup->Seats.size(), formationSlotViewList.size());
    // Views are assigned again only when the number of seats changes; otherwise just their data is
    // renewed.
    if (dictFormation.size() != seats) ArrangeSeats(seats);
    for (size_t seat = 0; seat < seats; ++seat)
        dictFormation[seat]->SetData(lineup->Seats[seat]);
    LabelTextX::SetLanguageText(textCombatSquadLimit, TEXT_SEATS);
    LabelTextX::SetTextValue(textSelectedNum, "{0}/{1}", lineup->LineupCards.size(), seats);
    objSelectedTexts->SetActive(!lineup->IsArena());
}

void UILineupBoard::ArrangeSeats(size_t seats) {
    // All views go off first, since with fewer seats than before some places are no longer used.
    for (const auto& view : formationSlotViewList)
        view->Object()->SetActive(false);
    dictFormation.resize(seats);
    for (size_t seat = 0; seat < seats; ++seat) {
        FormationSlotView* const view =
            formationSlotViewList[PlaceOf(seat, seats, formationSlotViewList.size())].Get();
        dictFormation[seat] = view;
        view->Object()->SetActive(true);
        view->Init(static_cast<int>(seat), [this](FormationSlotView& slot) {
            if (const auto model = m_lineup.lock()) model->SelectedOnClick(slot.Index());
        });
    }
}

}  // namespace VelmorGames
