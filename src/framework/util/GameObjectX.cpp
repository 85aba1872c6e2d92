/*
 * Sets layers through a tree of objects, adds empty children, and works out scroll positions and
 * background sizes from the current layout. The functions keep no state of their own and don't
 * depend on each other.
 */
#include "framework/util/GameObjectX.h"

#include "framework/kernel/GameDefines.h"
#include "framework/util/CanvasAdapter.h"
#include "platform/app/Application.h"
#include "platform/ui/Layout.h"
#include "platform/ui/ScrollView.h"

namespace VelmorGames {

void GameObjectX::SetLayer(SceneObject* object, int layer, std::string_view ignoreChild) {
    object->SetLayer(layer);
    for (SceneObject* child : object->Children()) {
        // Every name starts with an empty text, so without the first test an empty `ignoreChild`
        // would leave out all children.
        const bool isIgnored = !ignoreChild.empty() && child->Name().starts_with(ignoreChild);
        if (!isIgnored) SetLayer(child, layer, ignoreChild);
    }
}

SceneObject* GameObjectX::AddChild(SceneObject* parent, int layer) {
    SceneObject* const child = SceneObject::Create("", parent);
    if (parent && layer == -1) child->SetLayer(parent->Layer());
    if (parent && layer >= 0 && layer <= 31) child->SetLayer(layer);
    return child;
}

float GameObjectX::GetScrollViewNormalizedPosition(const ScrollView& scrollRect, int currentChildIndex,
                                                   bool inverse, float pixelOffset) {
    const float start = inverse ? 1.0f : 0.0f;
    const UiRect* const content = scrollRect.Content();
    const UiRect* const viewport = scrollRect.Viewport();
    if (!content || !viewport) return start;
    const std::vector<SceneObject*>& items = content->Object()->Children();
    if (items.empty() || !items[0]->Rect()) return 0;

    const LayoutGroup* const layout = content->Object()->Get<LayoutGroup>();
    const bool isColumn = scrollRect.Vertical() && !scrollRect.Horizontal();
    const bool isRow = scrollRect.Horizontal() && !scrollRect.Vertical();
    // The layout has to run the way the view scrolls; a view that scrolls both ways or neither
    // gets the start position.
    if (!layout || layout->Kind() != (isColumn ? LayoutKind::Column : LayoutKind::Row)) return start;
    if (!isColumn && !isRow) return start;

    float Vec2::* const axis = isColumn ? &Vec2::y : &Vec2::x;
    const float range = content->Size().*axis - viewport->Size().*axis;
    // Everything is in view.
    if (range <= 0) return start;
    // Takes all children to be as large as the first. With size 100, spacing 10 and index 3 the
    // way is 330; of a range of 660 that is position 0.5.
    const float way =
        (items[0]->Rect()->Size().*axis + layout->Spacing().*axis) * static_cast<float>(currentChildIndex);
    // From the top down, from the left to the right.
    const float offset = isColumn == inverse ? pixelOffset : -pixelOffset;
    const float position = (way + offset) / range;
    return Clamp01(inverse ? 1 - position : position);
}

void GameObjectX::FillRect2Screen(UiRect* rect) {
    using namespace GameDefines;
    const Int2 screen = Application::ScreenSize();
    // Compares width to height by cross-multiplying, without a division. Screens that aren't
    // taller than the minimum shape need no stretching.
    if (!rect || screen.x * SCREEN_MIN_HEIGHT >= screen.y * SCREEN_WIDTH) return;
    const CanvasAdapter* const adapter = rect->Object()->InParents<CanvasAdapter>();
    if (!adapter) return;
    const float ratio =
        std::min(static_cast<float>(screen.y) / static_cast<float>(screen.x), SCREEN_SAFE_MAX_RATIO);
    // Half of the surplus goes to each end. It is added to the present offsets, so another call
    // widens the rect again.
    const float beyond = (ratio * SCREEN_WIDTH - adapter->GetSafeHeight()) / 2;
    if (beyond > 0)
        rect->SetOffsets(rect->OffsetMin() - Vec2{0, beyond}, rect->OffsetMax() + Vec2{0, beyond});
}

}  // namespace VelmorGames
