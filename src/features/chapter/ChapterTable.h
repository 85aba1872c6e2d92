#pragma once

#include <memory>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "look/Pieces.h"
#include "platform/graphics/Drawable.h"
#include "platform/object/UiRect.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// The country that a chapter leads through, below the map's stages. Stands below a ModelView as large as the
// window, in its middle, and follows the map while that is scrolled, so that no more is drawn than can be
// seen.
class ChapterTable : public platform::Drawable {
    VELMOR_CLASS(ChapterTable);

    void Show(const look::ChapterLook& look);
    // Where a stage lies on the map, from the middle of its lower edge.
    static Vec2 PlaceOf(int stage);
    static constexpr float CELL = 180;

    void AddTo(platform::World& world) const override;
    void Describe(Description& d) override;

private:
    Link<platform::UiRect> land;
    look::ChapterLook m_look;
    std::shared_ptr<const platform::Model> m_model;
    Vec3 m_lamp;  // in cells from the first stage
};

}  // namespace VelmorGames
