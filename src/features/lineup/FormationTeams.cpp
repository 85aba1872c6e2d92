/*
 * Lists the player's saved teams and treats a tap in one of two ways: with OnSelectClick set it
 * hands the team's heroes to the caller, without it the team opens in the editor screen. Nothing
 * is drawn until BindDatas has run once; from then on each change of the teams in the player model
 * fills the list again. OnlyHave and LineupNumber are read while filling, so they should be set
 * before. A lineup can also be sent to the server as a new team, in the first free slot.
 */
#include "features/lineup/FormationTeams.h"

#include <algorithm>

#include "features/lineup/UIFormationSet.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {
// --- A row

void UIFormationTeamItem::Describe(Description& d) {
    VELMOR_LINKS(d, textTeamId, textNumber, objGrid, objLocked, objOut, objSelected);
    VELMOR_HANDLERS(d, OnRowClick);
    d.Link("imgTeamId", imgTeamId, Optional)
        .Template("cardIcon", cardIcon)
        .Link("objEmpty", objEmpty, Optional)
        .Field("numberOutColor", numberOutColor);
}

// Slots count from 0 but are shown from 1: team 0 gets the picture "formation_1". Empty places in
// the list are null and don't count as heroes.
void UIFormationTeamItem::SetData(Cards cards, int teamId) {
    m_data = std::move(cards);
    m_teamId = teamId;
    LabelTextX::SetTextKey(textTeamId, "UI_FORMATION_TEAM_ID", teamId + 1);
    ShowSprite(imgTeamId, "pack_atlas", Format("formation_{0}", teamId + 1));
    LabelTextX::SetTextKey(textNumber, "TEXT_NUMBE_OF_HEROES",
                           std::ranges::count_if(m_data, [](const auto& card) { return card != nullptr; }));
    cardIcons.Fill(cardIcon.Get(), objGrid.Get(), m_data,
                   [this](UICardIconComponent& icon, const std::shared_ptr<Card>& card) {
                       icon.SetData(card);
                       // A tap on an icon counts as a tap on its row.
                       icon.OnIconClicked = [this](UICardIconComponent&) { OnRowClick(); };
                   });
    SetShown(objEmpty.Get(), m_data.empty());
}
// Has to follow SetData, which may have shown the sign for an empty team; a locked row hides it
// again.
void UIFormationTeamItem::SetLocked(bool isLocked) {
    objLocked->SetActive(isLocked);
    textNumber->Object()->SetActive(!isLocked);
    if (isLocked) SetShown(objEmpty.Get(), false);  // it isn't free
    Object()->Get<platform::Button>()->SetInteractable(!isLocked, "UI_FORMATION_TEAM_LOCKED");
}
void UIFormationTeamItem::SetChecked(bool isChecked) {
    objSelected->SetActive(isChecked);
}
// A number of 0 means no limit. With 3 allowed, a team of 5 is marked as too large and a team of 3
// isn't.
void UIFormationTeamItem::CheckLineup(int number) {
    const bool isOut = number > 0 && static_cast<int>(m_data.size()) > number;
    objOut->SetActive(isOut);
    textNumber->SetColour(isOut ? numberOutColor : Colour::Hex(0xFFFFFF));
}
void UIFormationTeamItem::OnRowClick() {
    if (OnClick) OnClick(*this);
}

// --- The list

void UIFormationTeamComponent::Describe(Description& d) {
    VELMOR_LINKS(d, scroll, objRoot);
    d.Template("objItem", objItem);
}

// May run again for the same component: ending the old subscription first keeps one change from
// filling the list twice. Changes before the first BindDatas are ignored.
void UIFormationTeamComponent::Bind(IViewBase& /*view*/) {
    m_changed.End();
    m_isFilled = false;
    m_changed = Me::Instance()->FormationTeamsInfo.OnChanged.Subscribe([this](const auto&) {
        if (m_isFilled) BindDatas();
    });
    m_changed.EndWith(Disposer());
}

// With `onlyHave`, the filled teams come first in their order, then the first empty one as a place
// for a new team. Slots 0 and 2 filled, 1 and 3 empty give 0, 2, 1; if all are filled, no empty
// row follows.
std::vector<UIFormationTeamComponent::Team> UIFormationTeamComponent::TeamsToShow(
    const FormationTeamsInfo& teams, bool onlyHave) {
    if (!onlyHave) return teams.FormationTeams;
    std::vector<Team> shown;
    for (const Team& team : teams.FormationTeams) {
        if (!team->Formation.empty()) shown.push_back(team);
    }
    for (const Team& team : teams.FormationTeams) {
        if (!team->Formation.empty()) continue;
        shown.push_back(team);
        break;
    }
    return shown;
}

void UIFormationTeamComponent::BindDatas() {
    m_isFilled = true;
    // Carried from row to row, so the rows have to be filled in order. The first is open, and each
    // later one is locked if the team before it is empty: with only slot 0 filled, 0 and 1 are
    // open and 2 is locked.
    bool isLocked = false;
    views.Fill(objItem.Get(), objRoot.Get(), TeamsToShow(Me::Instance()->FormationTeamsInfo, OnlyHave),
               [&](UIFormationTeamItem& row, const Team& team) {
                   row.SetData(team->Cards(), team->Slot);
                   row.SetLocked(isLocked);
                   row.SetChecked(team->Slot == m_checkedTeam);
                   row.CheckLineup(LineupNumber);
                   // A row that is filled again may still hold its former handler, which a locked
                   // one must not keep.
                   row.OnClick = nullptr;
                   if (!isLocked)
                       row.OnClick = [this](UIFormationTeamItem& clicked) { OnItemClick(clicked); };
                   isLocked = team->Formation.empty();  // teams are filled one after another
               });
}

void UIFormationTeamComponent::OnItemClick(UIFormationTeamItem& row) {
    if (!OnSelectClick) {
        OpenScreen<UIFormationSetViewModel>([&row](UIFormationSetViewModel& editor) {
            editor.TeamId = row.TeamId();
            editor.Team = row.Data();
        });
        return;
    }
    // The same rule as in CheckLineup: a team marked as too large can't be chosen.
    if (LineupNumber > 0 && static_cast<int>(row.Data().size()) > LineupNumber) return;
    if (OnlyHave) {
        // Remembered by slot, so that the mark survives the next filling of the list.
        m_checkedTeam = row.TeamId();
        for (UIFormationTeamItem* const other : views.Views())
            other->SetChecked(other == &row);
    }
    // Hands over a copy, so the row's own list stays as it is whatever the receiver does with it.
    OnSelectClick(Cards(row.Data()));
}

// The list shows it once the server has it. Borrowed heroes go home again: they are in no team.
void UIFormationTeamComponent::TryAddNewFormation(Cards cards) {
    // Reads every card, so the list must hold no null. It came by value, and the caller's own list
    // keeps its borrowed heroes.
    std::erase_if(cards, [](const std::shared_ptr<Card>& card) { return !card->FriendPlayerId.empty(); });
    const FormationTeamsInfo& teams = Me::Instance()->FormationTeamsInfo;
    const auto free =
        std::ranges::find_if(teams.FormationTeams, [](const Team& team) { return team->Formation.empty(); });
    // Ends without a message if nobody is left, no slot is free or this team is already saved.
    // Checked after the removal, so a lineup of borrowed heroes alone counts as empty.
    if (cards.empty() || free == teams.FormationTeams.end() || teams.IsSame(cards)) return;
    std::vector<int32_t> ids;
    for (const std::shared_ptr<Card>& card : cards)
        ids.push_back(card->LocalId);
    Network::NetFormationSetReq request;
    request.AddFormation((*free)->Slot, ids);
    Ask(request);
}

void UIFormationTeamComponent::ResetView() {
    // No slot is -1, so a later filling doesn't bring the old mark back.
    m_checkedTeam = -1;
    for (UIFormationTeamItem* const row : views.Views())
        row->SetChecked(false);
    scroll->SetPosition({0, 1});
}

}  // namespace VelmorGames
