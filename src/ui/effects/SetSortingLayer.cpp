#include "ui/effects/SetSortingLayer.h"

#include "platform/graphics/Drawable.h"
#include "platform/ui/Canvas.h"

namespace VelmorGames {

void SetSorting(SceneObject* object, const SortingLayerAndOrder& sorting) {
    for (Drawable* const drawable : object->GetAll<Drawable>())
        drawable->SetSorting(sorting.layerID, sorting.order);
    if (!object->Rect()) return;
    Canvas* const canvas = object->GetOrAdd<Canvas>();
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
    const Drawable* const drawable = object->Get<Drawable>();
    return drawable ? SortingLayerAndOrder{drawable->SortingLayer(), drawable->Order()}
                    : SortingLayerAndOrder{};
}

namespace Marble {

std::span<const EnumName<SetSortingLayer::SortingLayerType>> EnumNames(SetSortingLayer::SortingLayerType) {
    using Type = SetSortingLayer::SortingLayerType;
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

void SetSortingLayer::Refresh() {
    SetSorting(Object(), m_sorting);
}

}  // namespace Marble
}  // namespace VelmorGames
