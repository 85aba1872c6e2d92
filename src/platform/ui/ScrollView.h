#pragma once

#include <optional>
#include <span>

#include "platform/input/Pointer.h"
#include "platform/motion/MovingComponent.h"
#include "platform/object/UiRect.h"
#include "platform/rx/Signal.h"
#include "platform/template/FieldType.h"

namespace platform {

class RecyclingList;

enum class ScrollMovement {
    Free,     // wherever it is dragged to
    Elastic,  // beyond the edges too, but it springs back
    Clamped,
};
std::span<const EnumName<ScrollMovement>> EnumNames(ScrollMovement);

// A window onto content that is larger than itself. The user drags it; it runs on for a while.
//
//     <Object name="list" size="900,1200">
//       <ScrollView horizontal="false"/>
//       <Object name="content" anchors="0,1,1,1" pivot="0.5,1" size="0,3000">…</Object>
//     </Object>
//
// It clips what it shows and takes the touches between the widgets inside.
class ScrollView : public MovingComponent, public IBeginDrag, public IDrag, public IEndDrag, public IScroll {
public:
    ScrollView() { m_ignoresTimeScale = true; }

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

    // The layout phase's part of all that are active: positions that waited for measured content, Moved, then
    // the cells of lists. Returns whether anything was to be done.
    static bool UpdateAll();

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void OnScroll(const PointerEvent& event) override;

private:
    friend class RecyclingList;

    void Move(TimeSpan delta) override;
    void Apply(Vec2 position, bool isHorizontal, bool isVertical);
    void Shift(Vec2 by);
    Vec2 BeyondEdges() const;
    bool IsAcross(Vec2 movement) const;

    Link<UiRect> m_viewport, m_content;
    bool m_isHorizontal = true, m_isVertical = true;
    ScrollMovement m_movement = ScrollMovement::Elastic;

    RecyclingList* m_list = nullptr;  // on the same object
    // Set, but not yet applied to measured content.
    std::optional<float> m_wantedX, m_wantedY;
    Vec2 m_toldPosition;

    bool m_isDragged = false;
    Vec2 m_dragStart, m_contentStart;  // in the viewport's units
    Vec2 m_lastPlace, m_speed;
    Ref<SceneObject> m_dragTaker;  // a view further out that scrolls the way of this drag
};

}  // namespace platform
