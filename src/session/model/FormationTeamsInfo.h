#pragma once

#include <memory>
#include <vector>

#include "platform/rx/Signal.h"
#include "protocol/formation.h"
#include "session/model/ModelBase.h"

namespace VelmorGames {

class Card;

// The lineups that the player has saved. Belongs to Me.
class FormationTeamsInfo : public ModelBase {
public:
    static constexpr int MAX_COUNT = 8;

    struct FormationTeam {
        int32_t Slot = 0;
        std::vector<int32_t> Formation;  // local ids in lineup order; below 1 where nobody stands

        // The player's cards as they are now. Null where nobody stands or the hero is gone.
        std::vector<std::shared_ptr<Card>> Cards() const;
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
