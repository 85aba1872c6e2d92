#pragma once

#include <array>

#include "platform/math/Vec.h"
#include "platform/object/Component.h"

namespace platform {

// The rectangle of a UI object, held by anchors (0..1 of the parent's rectangle) and
// offsets from them. Local units are the canvas's; the object's position is the pivot's.
class UiRect final : public Component {
public:
    Vec2 Size() const;
    void SetSize(Vec2 size);
    Vec2 Pivot() const { return m_pivot; }
    void SetPivot(Vec2 pivot);
    Vec2 AnchorMin() const { return m_anchorMin; }
    Vec2 AnchorMax() const { return m_anchorMax; }
    // Position and size offsets stay as they are.
    void SetAnchors(Vec2 min, Vec2 max);
    // The pivot's place from that of the anchors.
    Vec2 AnchoredPosition() const { return m_position; }
    void SetAnchoredPosition(Vec2 position);
    // Lower left and upper right corner from their anchors.
    Vec2 OffsetMin() const { return m_position - m_sizeDelta * m_pivot; }
    Vec2 OffsetMax() const { return m_position + m_sizeDelta * (Vec2{1, 1} - m_pivot); }
    void SetOffsets(Vec2 min, Vec2 max);
    // Fills the parent.
    void Stretch() {
        SetAnchors({0, 0}, {1, 1});
        SetOffsets({0, 0}, {0, 0});
    }
    // What the size has beyond the distance of the anchors.
    Vec2 SizeDelta() const { return m_sizeDelta; }
    void SetSizeDelta(Vec2 delta);

    // Takes no room in the layout group above; IgnoreLayout sets it.
    bool IgnoresLayout() const { return m_ignoresLayout; }
    void SetIgnoresLayout(bool ignores);

    // In local units, from the pivot.
    platform::Rect LocalRect() const;
    // Bottom left, top left, top right, bottom right, in screen pixels from the bottom left.
    std::array<Vec3, 4> WorldCorners() const;
    platform::Rect ScreenRect() const;

    void Describe(Description& d) override;

private:
    friend class SceneObject;
    UiRect* ParentRect() const;
    void MarkSized() const;
    Vec2 AnchorPoint() const;  // the pivot's place when AnchoredPosition is 0

    Vec2 m_anchorMin{0.5f, 0.5f}, m_anchorMax{0.5f, 0.5f}, m_pivot{0.5f, 0.5f};
    Vec2 m_position, m_sizeDelta{100, 100};
    bool m_ignoresLayout = false;
};

}  // namespace platform
