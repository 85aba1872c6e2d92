/*
 * Moves scroll content to a chosen place: one view jumps until a child is in the middle, the other
 * settles on pages. For the pager, LayOut turns the number of children into positions from 0 to 1,
 * the end of a drag picks the nearest as target, and OnUpdate glides there. Until LayOut has run
 * there are no positions, and neither a drag nor pageTo leads to a page.
 */
#include "ui/lists/ScrollViews.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/Toggle.h"

namespace VelmorGames {
namespace {

// How far the content must still go so that no edge of it is inside the view; what is smaller than the view
// stands at its lower edge, `isFromTop` at its upper one.
float BeyondEdge(float low, float high, float viewLow, float viewHigh, bool isFromTop) {
    // With a view from 0 to 100 and content from -150 to 90, taken from the top, toHigh is 10 and
    // the content goes up by 10 to close the gap.
    const float toLow = viewLow - low, toHigh = viewHigh - high;
    if (isFromTop) return toHigh > 0 ? toHigh : std::min(toLow, 0.0f);
    return toLow < 0 ? toLow : std::max(toHigh, 0.0f);
}

}  // namespace

// --- UIScrollRect

void UIScrollRect::CenterOnChild(SceneObject* child) {
    if (!child || !child->Rect() || !Content()) return;
    StopMovement();
    const Rect view = Viewport()->LocalRect();
    const Vec2 middle = child->Rect()->LocalRect().Centre();
    // Through world space, as the child may sit deeper than directly in the content.
    const Vec2 place = Viewport()->Object()->ToLocal(child->ToWorld({middle.x, middle.y, 0})).Xy();
    Vec2 by = view.Centre() - place;
    if (Horizontal()) {
        by.y = 0;
    } else {
        by.x = 0;
    }
    if (Movement() != ScrollMovement::Free) {
        const Rect content = ContentBounds();
        if (Horizontal()) {
            by.x += BeyondEdge(content.x + by.x, content.XMax() + by.x, view.x, view.XMax(), false);
        } else {
            by.y += BeyondEdge(content.y + by.y, content.YMax() + by.y, view.y, view.YMax(), true);
        }
    }
    Content()->SetAnchoredPosition(Content()->AnchoredPosition() + by);
}

// --- PageScrollView

void PageScrollView::Describe(Description& d) {
    d.Link("content", content).Link("toggleList", toggleList, Optional);
    d.Field("smooting", smooting).Field("sensitivity", sensitivity);
}

void PageScrollView::OnStarted() {
    ScrollView* const scroll = Object()->GetOrAdd<ScrollView>();
    if (!scroll->Content()) scroll->SetContent(content);
    LayOut();
}

void PageScrollView::LayOut() {
    const int count = content->Object()->ChildCount();
    const Vec2 page = Object()->Rect()->Size();
    content->SetSize({page.x * static_cast<float>(count), page.y});
    posList.clear();
    // Three pages get 0, 0.5 and 1; a single one gets 0, which avoids a division by zero.
    for (int i = 0; i < count; ++i)
        posList.push_back(count > 1 ? static_cast<float>(i) / static_cast<float>(count - 1) : 0);
}

void PageScrollView::OnUpdate() {
    if (isDrag || stopMove) return;
    startTime += Time::Delta().Seconds();
    ScrollView* const scroll = Object()->Get<ScrollView>();
    // Counted from the end of the drag: with smooting at 4 it reaches 1 after a quarter of a
    // second, and the glide ends.
    const float share = startTime * smooting;
    scroll->SetHorizontalPosition(Lerp(scroll->HorizontalPosition(), targethorizontal, share));
    stopMove = share >= 1;
}

void PageScrollView::pageTo(int index) {
    if (index < 0 || index >= PageCount()) return;
    // Ends a running glide, which would pull the content away again.
    stopMove = true;
    Object()->Get<ScrollView>()->SetHorizontalPosition(posList[static_cast<size_t>(index)]);
    SetPageIndex(index);
    GetIndex(index);
}

void PageScrollView::SetPageIndex(int index) {
    if (index == m_currentPageIndex) return;
    m_currentPageIndex = index;
    if (OnPageChanged) OnPageChanged(index);
}

void PageScrollView::GetIndex(int index) {
    if (!toggleList || index >= toggleList->ChildCount()) return;
    if (Toggle* const toggle = toggleList->Child(index)->Get<Toggle>()) toggle->SetOn(true);
}

void PageScrollView::OnBeginDrag(const PointerEvent& /*event*/) {
    isDrag = true;
    startDragHorizontal = Object()->Get<ScrollView>()->HorizontalPosition();
}

void PageScrollView::OnEndDrag(const PointerEvent& /*event*/) {
    isDrag = false;
    if (posList.empty()) return;
    const float position = Object()->Get<ScrollView>()->HorizontalPosition();
    // Carries the drag on: one from 0.2 to 0.4 with a sensitivity of 0.5 aims at 0.5. With 0 the
    // place of release alone counts.
    const float aim = Clamp01(position + (position - startDragHorizontal) * sensitivity);
    const auto nearest = std::min_element(posList.begin(), posList.end(), [aim](float a, float b) {
        return std::fabs(a - aim) < std::fabs(b - aim);
    });
    const int index = static_cast<int>(nearest - posList.begin());
    // With the time of the last glide still in it, the share would be large at once and the glide
    // a jump.
    startTime = 0;
    stopMove = false;
    targethorizontal = *nearest;
    SetPageIndex(index);
    GetIndex(index);
}

}  // namespace VelmorGames
