/*
 * Gives objects their place in the drawing order and reads it back. In the UI that place belongs
 * to a canvas: SetSorting puts one on the object, and SortingOf climbs to the nearest that counts.
 * SetSortingLayer keeps the wanted place in m_sorting, and Refresh applies it to a canvas or, in
 * the world, to a renderer.
 */
#include "ui/effects/SetSortingLayer.h"

#include "platform/graphics/Drawable.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/TrailRenderer.h"

namespace VelmorGames {

void SetSorting(SceneObject* object, const SortingLayerAndOrder& sorting) {
    Canvas* const canvas = object->GetOrAdd<Canvas>();
    // SortingOf skips a canvas below the root without this flag, so the layer and order set here
    // would not be found.
    canvas->SetOwnSorting(true);
    canvas->SetSortingLayer(sorting.layerID);
    canvas->SetOrder(sorting.order);
}

SortingLayerAndOrder SortingOf(const SceneObject* object) {
    for (const SceneObject* above = object; above; above = above->Parent()) {
        const Canvas* const canvas = above->Get<Canvas>();
        if (canvas && (canvas->OwnSorting() || canvas->IsRoot())) {
            return {canvas->SortingLayer(), canvas->Order()};
        }
    }
    // No canvas above: the UI layer with order 0, from the defaults of the struct.
    return {};
}

namespace Marble {

std::span<const EnumName<SetSortingLayer::SortingLayerType>> EnumNames(SetSortingLayer::SortingLayerType) {
    using Type = SetSortingLayer::SortingLayerType;
    // Static, because the returned span only points at the array.
    static constexpr EnumName<Type> NAMES[] = {{Type::Mesh, "mesh"},
                                               {Type::Particle, "particle"},
                                               {Type::Trail, "trail"},
                                               {Type::Sprite, "sprite"},
                                               {Type::Canvas, "canvas"}};
    return NAMES;
}

void SetSortingLayer::SetSortingOrder(int order) {
    m_sorting.order = order;
    Refresh();
}

Drawable* SetSortingLayer::RendererInWorld() const {
    switch (m_type) {
        case SortingLayerType::Mesh:
            return Object()->Get<MeshRenderer>();
        case SortingLayerType::Trail:
            return Object()->Get<TrailRenderer>();
        case SortingLayerType::Sprite:
            return Object()->Get<SpriteRenderer>();
        default:
            return nullptr;  // sparks are light, which covers nothing
    }
}

void SetSortingLayer::Refresh() {
    // In the UI m_type has no say. In the world it picks the renderer, and the types Particle and
    // Canvas change nothing.
    if (Object()->IsInUi()) return SetSorting(Object(), m_sorting);
    if (Drawable* const renderer = RendererInWorld())
        renderer->SetSorting(m_sorting.layerID, m_sorting.order);
}

}  // namespace Marble
}  // namespace VelmorGames
