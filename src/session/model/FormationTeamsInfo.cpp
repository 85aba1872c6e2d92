#include "session/model/FormationTeamsInfo.h"

#include <algorithm>

#include "session/model/Me.h"

namespace VelmorGames {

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
               std::ranges::all_of(team->Formation, [&](const std::shared_ptr<Card>& card) {
                   // Replies replace cards, so it may be another object by now.
                   return card && std::ranges::any_of(cards, [&](const std::shared_ptr<Card>& other) {
                              return other && other->LocalId == card->LocalId;
                          });
               });
    });
}

void FormationTeamsInfo::UpdateFormation(int32_t slot, const std::vector<int32_t>& heroIndexs) {
    const auto it = std::ranges::find(FormationTeams, slot, &FormationTeam::Slot);
    const auto team = it == FormationTeams.end() ? std::make_shared<FormationTeam>() : *it;
    if (it == FormationTeams.end()) {
        team->Slot = slot;
        FormationTeams.push_back(team);
    }
    team->Formation.clear();
    for (const int32_t index : heroIndexs)
        team->Formation.push_back(index < 1 ? nullptr : Me::Instance()->GetCardByLocalId(index));
    OnChanged.Raise(team);
}

}  // namespace VelmorGames
