#pragma once

#include <memory>
#include <vector>

#include "framework/util/TypeName.h"
#include "platform/graphics/Drawable.h"
#include "platform/math/Matrix4.h"
#include "platform/ui/Graphic.h"

namespace VelmorGames {

// The table at night, as the player finds it before the village wakes: the crystal is its only light, and six
// heroes wait around it. One unit is one cell; the crystal stands in the middle. Stands below a ModelView.
class LampTable : public platform::Drawable {
    VELMOR_CLASS(LampTable);

    void OnCreated() override;
    void AddTo(platform::World& world) const override;

private:
    struct Piece {
        std::shared_ptr<const platform::Model> m_model;
        platform::Matrix4 m_place;
    };
    std::vector<Piece> m_pieces;
};

// The light in the air around that crystal, with sparks that rise. Moves with the program's time, so that it
// goes on from one scene to the next.
class LampLight : public platform::Graphic {
    VELMOR_CLASS(LampLight);
    LampLight() { SetTakesTouches(false); }

    void OnUpdate() override;
    void Paint(platform::UiPainter& paint, const platform::Rect& rect) const override;

private:
    int64_t m_step = 0;  // of its sparks
};

}  // namespace VelmorGames
