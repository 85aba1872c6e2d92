#pragma once

#include "framework/util/TypeName.h"
#include "platform/ui/Graphic.h"

namespace VelmorGames {

// What a player sees on the way into the game: a lamp, its light, and the heroes' signs around it. Moves with the
// program's time, so that it goes on from one scene to the next. Nothing once the player is in.
class TitleView : public platform::Graphic {
    VELMOR_CLASS(TitleView);

    void Paint(platform::UiPainter& paint, const platform::Rect& rect) const override;
    void OnUpdate() override;

private:
    bool m_isShown = true;
};

}  // namespace VelmorGames
