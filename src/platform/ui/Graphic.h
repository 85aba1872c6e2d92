#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "platform/math/Affine2.h"
#include "platform/math/Colour.h"
#include "platform/motion/Tween.h"
#include "platform/object/SceneObject.h"
#include "platform/object/UiRect.h"

namespace platform {

class Canvas;
class Material;
class UiPainter;

// Anything on a canvas that can be seen or touched. Game code may draw its own:
//
//     class CardView : public Graphic {
//         void Paint(UiPainter& paint, const Rect& rect) const override { PaintCard(paint, rect, m_look); }
//     };
//
// The canvas keeps what was painted until MarkChanged is called or the object moves.
class Graphic : public Component, public ITinted {
public:
    // Multiplied with what is drawn; of a text its own colour.
    Colour GetColour() const { return m_colour.a < 0 ? StyleColour() : m_colour; }
    void SetColour(const Colour& colour);
    float Alpha() const { return GetColour().a; }
    void SetAlpha(float alpha) { SetColour(GetColour().WithAlpha(alpha)); }
    Colour Tint() const final { return GetColour(); }
    void SetTint(const Colour& tint) final { SetColour(tint); }

    // Null for the usual way of drawing. Call MarkChanged after changing a property of it.
    const std::shared_ptr<Material>& GetMaterial() const { return m_material; }
    void SetMaterial(std::shared_ptr<Material> material);

    // Whether a touch ends here. One that does not passes through to what lies below.
    bool TakesTouches() const { return m_takesTouches; }
    void SetTakesTouches(bool takes) { m_takesTouches = takes; }

    UiRect* GetRect() const;

    // Draws it anew with the next picture.
    void MarkChanged() {
        m_isPainted = false;
        ++s_changes;
    }
    // The same, and what it would like to measure differs too: layouts above follow in the layout phase.
    void MarkResized();

    // What layouts give it; 0 for no wish of its own. `width` is what it will get when its height is asked
    // for, 0 while that is open.
    virtual Vec2 PreferredSize(float /*width*/) const { return {}; }

    // `rect` is the object's rectangle in its own units, which the painter is set to. Colour and material
    // are left to Paint; groups, masks and disabled looks are in force already.
    virtual void Paint(UiPainter&, const Rect& /*rect*/) const {}

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    virtual Colour StyleColour() const { return {}; }

private:
    friend class CanvasGroup;
    friend class CanvasPicture;
    friend class Selectable;
    // How a widget's state shows on a picture that isn't its own.
    enum class Shade : uint8_t { None, Dark, Grey };
    void SetShade(Shade shade);
    static inline uint64_t s_changes = 0;

    Colour m_colour{1, 1, 1, -1};  // alpha below 0: not set
    std::shared_ptr<Material> m_material;
    bool m_takesTouches = true;
    bool m_isPainted = false;
    Shade m_shade = Shade::None;
    // Who drew it last, and its number there.
    uint32_t m_picture = 0, m_item = 0;
};

}  // namespace platform
