#pragma once

#include <memory>
#include <vector>

#include "platform/rx/Signal.h"
#include "protocol/formation.h"

namespace VelmorGames {

class Card;

// The lineups that the player has saved. Belongs to Me.
class FormationTeamsInfo {
public:
    static constexpr int MAX_COUNT = 8;

    struct FormationTeam {
        int32_t Slot = 0;
        // In lineup order, null where nobody stands. The cards as they were when the team was saved or told.
        std::vector<std::shared_ptr<Card>> Formation;
    };

    FormationTeamsInfo();

    // More than seven teams have something in them.
    bool IsFull() const;
    // One of the teams has these heroes, in whatever order.
    bool IsSame(const std::vector<std::shared_ptr<Card>>& cards) const;
    // Heroes by their local ids; below 1 for an empty place.
    void UpdateFormation(const Protocol::FormationInfoProto& info) {
        UpdateFormation(info.Slot, info.HeroIndexs);
    }
    void UpdateFormation(int32_t slot, const std::vector<int32_t>& heroIndexs);

    std::vector<std::shared_ptr<FormationTeam>> FormationTeams;
    platform::Signal<const std::shared_ptr<FormationTeam>&> OnChanged;
};

}  // namespace VelmorGames
