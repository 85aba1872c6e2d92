/*
 * Places and sizes the dark image around a hole. Guide starts two independent runs from 0 to 1,
 * one for the place and one for the size; OnUpdate advances them, and Show works out the rect from
 * both.
 */
#include "features/tutorial/GuideShapes.h"

#include <algorithm>

#include "platform/time/Time.h"

namespace VelmorGames {

bool GuideBase::Progress::Advance(float seconds) {
    if (m_passed >= 1) return false;
    // Begin sets m_passed to 1 for a time of 0 or less, so m_seconds is above 0 here.
    m_passed = std::min(m_passed + seconds / m_seconds, 1.0f);
    return true;
}

void GuideBase::Guide(const GuidePoint::Corners& targetCorners, TranslateType translateType, float time) {
    Guide(targetCorners, 1, 0, translateType, time);
}

void GuideBase::Guide(const GuidePoint::Corners& targetCorners, float scale, float time,
                      TranslateType translateType, float moveTime) {
    m_targetCorners = targetCorners;
    m_startCenter = Object()->Rect()->AnchoredPosition();
    m_scale = scale;
    m_moving.Begin(translateType == TranslateType::Slow ? moveTime : 0);
    m_shrinking.Begin(time);
    Object()->SetActive(true);
    Show();
}

void GuideBase::Clear() {
    m_moving = m_shrinking = {};
    Object()->SetActive(false);
}

void GuideBase::OnUpdate() {
    const float seconds = platform::Time::UnscaledDelta().Seconds();
    // Both advance before the test; inside the `||` the shrinking would stand still during the
    // gliding.
    const bool moves = m_moving.Advance(seconds), shrinks = m_shrinking.Advance(seconds);
    if (moves || shrinks) Show();
}

void GuideBase::Show() {
    // From m_scale to 1: with 3, halfway gives 3 + (1 - 3) * 0.5 = 2.
    const float scale = m_scale + (1 - m_scale) * m_shrinking.m_passed;
    UiRect& rect = *Object()->Rect();
    rect.SetAnchoredPosition(m_startCenter + (Center() - m_startCenter) * m_moving.m_passed);
    rect.SetSize(HoleSize() * scale + Vec2{2 * MARGIN, 2 * MARGIN});
}

Vec2 CircleGuide::HoleSize() const {
    const float diameter = std::max(Width(), Height());
    return {diameter, diameter};
}

}  // namespace VelmorGames
