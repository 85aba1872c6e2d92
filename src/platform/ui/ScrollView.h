#pragma once

#include <optional>
#include <span>

#include "platform/motion/MovingComponent.h"
#include "platform/object/UiRect.h"
#include "platform/rx/Signal.h"
#include "platform/template/FieldType.h"

namespace platform {

enum class ScrollMovement {
    Free,     // wherever it is dragged to
    Elastic,  // beyond the edges too, but it springs back
    Clamped,
};
std::span<const EnumName<ScrollMovement>> EnumNames(ScrollMovement);

// A window onto content that is larger than itself. The user drags it; it runs on for a while.
class ScrollView : public MovingComponent {
public:
    // Of the visible part, for each axis: 0 at the bottom and left, 1 at the top and right; 0 where there is
    // nothing to scroll. A position set before new content was measured counts once it is.
    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float HorizontalPosition() const { return Position().x; }
    void SetHorizontalPosition(float position);
    float VerticalPosition() const { return Position().y; }
    void SetVerticalPosition(float position);

    bool Horizontal() const { return m_isHorizontal; }
    void SetHorizontal(bool isOn) { m_isHorizontal = isOn; }
    bool Vertical() const { return m_isVertical; }
    void SetVertical(bool isOn) { m_isVertical = isOn; }
    ScrollMovement Movement() const { return m_movement; }
    void SetMovement(ScrollMovement movement) { m_movement = movement; }

    // The part through which the content is seen; its own rectangle when the template names none.
    UiRect* Viewport() const;
    UiRect* Content() const { return m_content; }
    void SetContent(UiRect* content);
    // The content's rectangle in the viewport's units, from the viewport's pivot.
    Rect ContentBounds() const;

    // Ends what is left of a throw or a spring.
    void StopMovement();

    // In the frame's layout phase, once a frame when the position changed, whoever moved it.
    Signal<Vec2> Moved;

    void Describe(Description& d) override;

private:
    void Move(TimeSpan delta) override;

    Link<UiRect> m_viewport, m_content;
    bool m_isHorizontal = true, m_isVertical = true;
    ScrollMovement m_movement = ScrollMovement::Elastic;
};

}  // namespace platform
