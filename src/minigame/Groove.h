#pragma once

#include <memory>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "platform/ui/Graphic.h"

namespace platform {
class Texture;
}

namespace VelmorGames::Marble {

// The groove in which marbles roll. They do so all the time, so it is painted once for each size and kept.
class Groove : public platform::Graphic {
    VELMOR_CLASS(Groove);

    // Its wall has several shades: each layer lies on the one before it.
    struct Layer {
        float width = 0, down = 0;
        Colour colour;
        void Describe(Description& d) { d.Field("width", width).Field("down", down).Field("colour", colour); }
    };

    void Describe(Description& d) override;
    void Paint(platform::UiPainter& paint, const Rect& rect) const override;

private:
    std::vector<Vec2> m_line;  // along its middle, from the middle of the object
    std::vector<Layer> m_layers;
    mutable std::shared_ptr<platform::Texture> m_picture;
};

}  // namespace VelmorGames::Marble
