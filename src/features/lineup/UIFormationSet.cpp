/*
 * Edits one saved team and sends it to the server. Open seats the heroes who are still there, and
 * from then on Changed keeps Team in step with LineupCards, so that the order of the slots
 * survives each change. Saving sends the ids in that order, and the reply closes the screen. The
 * view draws nothing of the seats itself but passes each refresh on to the board.
 */
#include "features/lineup/UIFormationSet.h"

#include <algorithm>

#include "features/lineup/UILineupBoard.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
// --- View model

void UIFormationSetViewModel::Open() {
    // Copied because Changed rewrites Team in place, while the lineup needs the saved slots as
    // they were.
    const std::vector<CardPtr> team = Team;
    InitData();
    Team = team;  // with the places of those who are gone
    OnSetFormation(team);
    GetFilterCards();
}

// Whoever left gives up his place; whoever is new takes that of a lost hero, or the last one.
void UIFormationSetViewModel::Changed() {
    // Nulls stay, as they mark the gaps to be filled. With a Team of A, null, B and a lineup of A,
    // C, B is erased here and C then takes the gap, which leaves A, C.
    std::erase_if(Team, [this](const CardPtr& card) { return card && !IsInLineup(*card); });
    for (const CardPtr& card : LineupCards) {
        const auto isIt = [&card](const CardPtr& other) { return other && other->LocalId == card->LocalId; };
        if (std::ranges::any_of(Team, isIt)) continue;
        const auto gap = std::ranges::find(Team, nullptr);
        gap == Team.end() ? Team.push_back(card) : void(*gap = card);
    }
    UILineupViewModel::Changed();
}

std::vector<int32_t> UIFormationSetViewModel::HeroIndexs() const {
    // Gaps are sent as 0 rather than skipped, so that the heroes behind them keep their slots: ids
    // 5, null, 9 become 5, 0, 9.
    std::vector<int32_t> ids;
    for (const CardPtr& card : Team)
        ids.push_back(card ? card->LocalId : 0);
    return ids;
}

// --- Controller

void UIFormationSetController::Wire(UIFormationSetViewModel& model) {
    model.SaveCmd.Subscribe([this] { DoSetCmd(); }).EndWith(model.Bindings());
    WhenReconnected(model, [&model] { model.RenewCards(); });
}
void UIFormationSetController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    Model()->Open();
}
void UIFormationSetController::DoSetCmd() {
    Network::NetFormationSetReq request;
    request.AddFormation(Model()->TeamId, Model()->HeroIndexs());
    Ask(request, [this, asked = std::weak_ptr(Model())](const auto&) {
        // The screen may have been given another team while the request was under way; that one
        // must stay open.
        const auto editor = asked.lock();
        if (editor && editor == Model()) DoRevoke(editor.get());
    });
}

// --- View

void UIFormationSetView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, board, textTeamId);
    VELMOR_HANDLERS(d, SaveClick);
    d.Link("imgTeamId", imgTeamId, Optional);
}
void UIFormationSetView::Bind() {
    UIScreenView::Bind();
    board->SetLineup(*Model());
    // TeamId counts from 0 but is shown from 1, so team 0 uses the sprite formation_1.
    LabelTextX::SetTextKey(textTeamId, "UI_FORMATION_TEAM_ID", Model()->TeamId + 1);
    ShowSprite(imgTeamId, "pack_atlas", Format("formation_{0}", Model()->TeamId + 1));
    RefreshOn(Model()->OnLineupChanged);
}
void UIFormationSetView::Refresh() {
    UIScreenView::Refresh();
    board->Refresh();
}

}  // namespace VelmorGames
