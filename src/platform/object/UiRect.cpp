/*
 * Works out the sizes and places of UI rectangles from anchors, offsets and pivot. A size is
 * reckoned on demand from the parent's, not stored. Setters record their values and report the
 * change: through MarkSized where the size may differ, straight to the object's MarkMoved where
 * only the place does. Corners come from the local rectangle, taken through the object's World.
 */
#include "platform/object/UiRect.h"

#include <algorithm>
#include <cmath>

#include "platform/object/SceneObject.h"
#include "platform/object/UiChanges.h"
#include "platform/template/Description.h"

namespace platform {

UiRect* UiRect::ParentRect() const {
    const SceneObject* const parent = Object()->Parent();
    return parent ? parent->Rect() : nullptr;
}

// With anchors 0 and 1, a delta of -20 in a parent 300 wide gives 280. Without a parent rectangle
// the anchors add nothing.
Vec2 UiRect::Size() const {
    const Vec2 span = m_anchorMax - m_anchorMin;
    if (span == Vec2{}) return m_sizeDelta;
    const UiRect* const parent = ParentRect();
    return parent ? m_sizeDelta + parent->Size() * span : m_sizeDelta;
}

void UiRect::SetSize(Vec2 size) {
    if (m_anchorMin == m_anchorMax) return SetSizeDelta(size);
    // What goes with its parent would never settle if the rounding of its size counted as a change.
    const auto fit = [](float delta, float present, float wanted) {
        // Shifts the delta by what is missing: at 280 with a delta of -20, a wanted 250 gives -50.
        const float change = wanted - present;
        return std::abs(change) <= 1e-6f * std::abs(wanted) ? delta : delta + change;
    };
    const Vec2 present = Size();
    SetSizeDelta({fit(m_sizeDelta.x, present.x, size.x), fit(m_sizeDelta.y, present.y, size.y)});
}

void UiRect::SetSizeDelta(Vec2 delta) {
    // Writing the same value again counts as no change, so repeated layout passes can come to
    // rest.
    if (delta == m_sizeDelta) return;
    m_sizeDelta = delta;
    MarkSized();
}

void UiRect::MarkSized() const {
    ++detail::g_uiChanges.m_sizes;
    Object()->MarkMoved();
}

void UiRect::SetPivot(Vec2 pivot) {
    if (pivot == m_pivot) return;
    // Size doesn't depend on the pivot, so only a move is reported.
    m_pivot = pivot;
    Object()->MarkMoved();
}

void UiRect::SetAnchors(Vec2 min, Vec2 max) {
    if (min == m_anchorMin && max == m_anchorMax) return;
    m_anchorMin = min;
    m_anchorMax = max;
    MarkSized();
}

void UiRect::SetAnchoredPosition(Vec2 position) {
    if (position == m_position) return;
    m_position = position;
    Object()->MarkMoved();
}

void UiRect::SetOffsets(Vec2 min, Vec2 max) {
    // The inverse of OffsetMin and OffsetMax: from 10 to 110 with pivot 0.5 gives size 100 and
    // position 60.
    const Vec2 size = max - min, position = min + size * m_pivot;
    if (size == m_sizeDelta && position == m_position) return;
    m_sizeDelta = size;
    m_position = position;
    MarkSized();
}

void UiRect::SetIgnoresLayout(bool ignores) {
    m_ignoresLayout = ignores;
    ++detail::g_uiChanges.m_structure;
}

Vec2 UiRect::AnchorPoint() const {
    const UiRect* const parent = ParentRect();
    if (!parent) return {};
    const Vec2 anchor = m_anchorMin + (m_anchorMax - m_anchorMin) * m_pivot;
    // Measured from the parent's pivot, its local origin: anchor 1 in a parent 300 wide with pivot
    // 0.5 lies at 150.
    return (anchor - parent->m_pivot) * parent->Size();
}

Rect UiRect::LocalRect() const {
    const Vec2 size = Size();
    return {-size.x * m_pivot.x, -size.y * m_pivot.y, size.x, size.y};
}

std::array<Vec3, 4> UiRect::WorldCorners() const {
    const platform::Rect r = LocalRect();
    const Affine& world = Object()->World();
    return {world.Point({r.x, r.y, 0}), world.Point({r.x, r.YMax(), 0}), world.Point({r.XMax(), r.YMax(), 0}),
            world.Point({r.XMax(), r.y, 0})};
}

Rect UiRect::ScreenRect() const {
    const std::array<Vec3, 4> corners = WorldCorners();
    // The upright box about the corners, so a turned rectangle gives a larger one.
    Vec2 low = corners[0].Xy(), high = low;
    for (const Vec3& corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void UiRect::Describe(Description& d) {
    d.Field("anchorMin", m_anchorMin).Field("anchorMax", m_anchorMax).Field("pivot", m_pivot);
    d.Field("position", m_position).Field("sizeDelta", m_sizeDelta);
}

}  // namespace platform
