/*
 * Stretches a strip between two points, turns it towards the second and lets a hand run along it
 * in a tween. The drag itself is noticed by passthroughEvent, which carries the finish callback.
 */
#include "features/tutorial/UIStoryAnimView.h"

#include <cmath>
#include <numbers>

#include "features/tutorial/GuidePassthroughEvent.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Canvas.h"
#include "ui/core/Links.h"

namespace VelmorGames {

void UIStoryAnimView::Describe(Description& d) {
    VELMOR_LINKS(d, m_rt, image, hand, passthroughEvent);
    d.Link("target", target, Optional);
}

void UIStoryAnimView::SetPostion(Vec2 circlePosition, Vec2 pushPosition) {
    // The same two points leave the tween running instead of starting it again with each call.
    if (circlePosition == m_circlePosition && pushPosition == m_pushPosition) return;
    m_circlePosition = circlePosition;
    m_pushPosition = pushPosition;
    const Vec2 way = pushPosition - circlePosition;
    SetLocalPostion(circlePosition);
    // atan2 counts from the right, while the strip points up at 0 degrees, hence the 270. A way of
    // (0, 100) gives 90 + 270 = 360, upright; (100, 0) gives 270, to the right.
    SetAngle(std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float> + 270);
    const float length = Vec2::Distance(circlePosition, pushPosition);
    m_rt->SetSize({m_rt->Size().x, length});
    // The end lies on the strip's own y axis, so the turn above already aims it.
    hand->SetEndValue(Vec3{0, length, 0});
    hand->Restart();
}

void UIStoryAnimView::SetLocalPostion(Vec2 center) {
    m_rt->SetAnchoredPosition(center);
}

void UIStoryAnimView::SetAngle(float angle) {
    m_rt->Object()->SetLocalAngles({0, 0, angle});
    // Card, cell and hand stand upright.
    passthroughEvent->Object()->SetLocalAngles({0, 0, -angle});
    hand->Object()->SetLocalAngles({0, 0, -angle});
    if (target) target->SetLocalAngles({0, 0, -angle});
}

void UIStoryAnimView::SetOnFinish(std::function<void()> finished) {
    passthroughEvent->OnFinish = std::move(finished);
}
void UIStoryAnimView::Stop() {
    Object()->SetActive(false);
}
void UIStoryAnimView::Pause() {
    hand->Pause();
}
void UIStoryAnimView::Continue() {
    hand->PlayForward();
}

void UIStoryAnimView::SetEditor(bool isEditor) {
    auto* const group = Object()->GetOrAdd<platform::CanvasGroup>();
    group->SetIgnoreParents(isEditor);
    group->SetInteractable(isEditor);
    group->SetBlocksTouches(isEditor);
    passthroughEvent->SetEnabled(!isEditor);
}

}  // namespace VelmorGames
