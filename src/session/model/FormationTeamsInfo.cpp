/*
 * Keeps saved lineups as local ids and looks the cards up only when asked, so a team doesn't keep
 * a hero alive. The constructor makes the regular slots, and each update replaces a team's whole
 * list before it raises the signal.
 */
#include "session/model/FormationTeamsInfo.h"

#include <algorithm>

#include "session/model/Me.h"

namespace VelmorGames {

namespace {

int32_t IdOf(const std::shared_ptr<Card>& card) {
    return card ? card->LocalId : 0;
}

}  // namespace

std::vector<std::shared_ptr<Card>> FormationTeamsInfo::FormationTeam::Cards() const {
    const std::shared_ptr<Me> owner = Me::Present();
    std::vector<std::shared_ptr<Card>> cards;
    // Empty places stay in the result as null, so a card's index is still its place in the lineup.
    for (const int32_t localId : Formation)
        cards.push_back(owner && localId > 0 ? owner->GetCardByLocalId(localId) : nullptr);
    return cards;
}

FormationTeamsInfo::FormationTeamsInfo() {
    for (int slot = 0; slot < MAX_COUNT; ++slot) {
        FormationTeams.push_back(std::make_shared<FormationTeam>());
        FormationTeams.back()->Slot = slot;
    }
}

bool FormationTeamsInfo::IsFull() const {
    return std::ranges::count_if(FormationTeams, [](const auto& team) { return !team->Formation.empty(); }) >=
           MAX_COUNT;
}

bool FormationTeamsInfo::IsSame(const std::vector<std::shared_ptr<Card>>& cards) const {
    return std::ranges::any_of(FormationTeams, [&](const auto& team) {
        return team->Formation.size() == cards.size() &&
               std::ranges::all_of(team->Cards(), [&](const std::shared_ptr<Card>& card) {
                   // Empty places count as id 0 and match each other: {5, 0, 9} is the same as {9,
                   // 5, 0}, while {5, 9} already fails by its size.
                   return std::ranges::find(cards, IdOf(card), IdOf) != cards.end();
               });
    });
}

void FormationTeamsInfo::UpdateFormation(int32_t slot, const std::vector<int32_t>& heroIndexs) {
    const auto it = std::ranges::find(FormationTeams, slot, &FormationTeam::Slot);
    // A slot outside 0 to 7 isn't refused: it gets a team of its own at the end of the list.
    const auto team = it == FormationTeams.end() ? std::make_shared<FormationTeam>() : *it;
    if (it == FormationTeams.end()) {
        team->Slot = slot;
        FormationTeams.push_back(team);
    }
    team->Formation = heroIndexs;
    OnChanged.Raise(team);
}

}  // namespace VelmorGames
