#pragma once

#include "framework/util/TypeName.h"
#include "platform/ui/Graphic.h"

namespace VelmorGames {

// Light that shines out from behind a prize. A tween of its template turns it.
class LightRays : public platform::Graphic {
    VELMOR_CLASS(LightRays);

    void Paint(platform::UiPainter& paint, const platform::Rect& rect) const override;
};

}  // namespace VelmorGames
