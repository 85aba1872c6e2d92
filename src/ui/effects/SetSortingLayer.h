#pragma once

#include <span>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "ui/core/SortingLayers.h"

namespace platform {
class Drawable;
}

namespace VelmorGames {

// A place in the drawing order. See SortingLayers.h.
struct SortingLayerAndOrder {
    int layerID = static_cast<int>(SortingLayer::UI);
    int order = 0;

    void Describe(Description& d) { d.Field("layerID", layerID).Field("order", order); }
    bool operator==(const SortingLayerAndOrder&) const = default;
};

// Puts all that a UI object draws there: it gets a canvas of its own for it.
void SetSorting(SceneObject* object, const SortingLayerAndOrder& sorting);
// That of the canvas on which an object is drawn.
SortingLayerAndOrder SortingOf(const SceneObject* object);

namespace Marble {

// Keeps an effect at its place in the drawing order, also when the view above it is raised.
class SetSortingLayer : public Component, public ISortingOrder {
    VELMOR_CLASS(SetSortingLayer);

    enum class SortingLayerType { Mesh = 0, Particle = 1, Trail = 2, Sprite = 3, Canvas = 4 };
    friend std::span<const EnumName<SortingLayerType>> EnumNames(SortingLayerType);

    const SortingLayerAndOrder& Sorting() const { return m_sorting; }
    int SortingOrder() const { return m_sorting.order; }
    void SetSortingOrder(int order);
    void AddSortingOrder(int order) override { SetSortingOrder(m_sorting.order + order); }
    void Refresh();

    void Describe(Description& d) override { d.Field("type", m_type).Field("sorting", m_sorting); }
    void OnStarted() override { Refresh(); }

private:
    platform::Drawable* RendererInWorld() const;  // the one that it is for, or null

    SortingLayerType m_type = SortingLayerType::Mesh;
    SortingLayerAndOrder m_sorting;
};

}  // namespace Marble
}  // namespace VelmorGames
