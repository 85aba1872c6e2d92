/*
 * Turns the player's progress on a stage into a StageBonus; the third-star and raid marks stay
 * false unless the caller sets them.
 */
#include "ui/widgets/StageBonus.h"

#include "config/Kinds.h"
#include "session/model/Me.h"

namespace VelmorGames {

StageBonus StageBonus::Of(const Template::DuplicateTemplateX& stage) {
    const StageProgress& progress = ProgressOf(stage);
    return {.m_stars = progress.star,
            .m_isPassed = progress.state == StageProgress::State::kOpen,
            .m_comesAgain = stage.Type == MissionTypeEnum::Resource};
}

}  // namespace VelmorGames
