/*
 * Tells the rest of the UI what has changed about a graphic. Colour, material and shade mark it
 * for repainting, MarkResized counts a layout wish as well, and being enabled or disabled counts a
 * new structure, on which canvases gather their items again.
 */
#include "platform/ui/Graphic.h"

#include "platform/object/UiChanges.h"
#include "platform/template/Description.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/WidgetKinds.h"

namespace platform {

void Graphic::SetColour(const Colour& colour) {
    if (colour == m_colour) return;
    m_colour = colour;
    MarkChanged();
}

void Graphic::SetMaterial(std::shared_ptr<Material> material) {
    // Not compared with the old one, so setting the same material again also repaints.
    m_material = std::move(material);
    MarkChanged();
}

void Graphic::SetShade(Shade shade) {
    if (shade == m_shade) return;
    m_shade = shade;
    MarkChanged();
}

UiRect* Graphic::GetRect() const {
    return Object()->Rect();
}

void Graphic::MarkResized() {
    ++detail::g_uiChanges.m_wishes;
    MarkChanged();
}

void Graphic::Describe(Description& d) {
    d.Field("colour", m_colour).Field("touch", m_takesTouches);
}

void Graphic::OnEnabled() {
    // CanvasPicture passes over graphics whose object has no rectangle.
    if (!Object()->Rect()) Object()->Add<UiRect>();
    ++detail::g_uiChanges.m_structure;
}

void Graphic::OnDisabled() {
    ++detail::g_uiChanges.m_structure;
}

}  // namespace platform
