/*
 * Answers a click on a player's row with a prompt, unless the row is the player's own or has no
 * player.
 */
#include "ui/widgets/PlayerWidgets.h"

#include "session/model/PlayerSummaryInfo.h"
#include "ui/core/Tips.h"

namespace VelmorGames {

void UIPlayerSummaryInfoComponent::OnPointerClick(const PointerEvent& /*event*/) {
    const std::shared_ptr<ViewModel> row = View() ? View()->ViewModelObject() : nullptr;
    // A cast across to the second base, null for view models without it. `row` keeps the object
    // alive while this points into it.
    auto* const told = dynamic_cast<IPlayerSummaryInfoViewModel*>(row.get());
    const std::shared_ptr<PlayerSummaryInfo> player = told ? told->GetPlayerSummaryInfoProperty().Value() : nullptr;
    if (player && !player->IsMe) ShowPrompt("TEXT_NOT_YET_OPEN");
}

}  // namespace VelmorGames
