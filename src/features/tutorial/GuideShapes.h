#pragma once

#include "features/tutorial/GuidePoint.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

// How a hole gets to its place.
enum class TranslateType { Direct = 0, Slow = 1 };

// The dark around a hole: an image that reaches MARGIN beyond the hole on all sides. It may glide to its
// place, and shrink to its size.
class GuideBase : public Component {
    VELMOR_CLASS(GuideBase);

    static constexpr float MARGIN = 3000;  // of the styles "hole" and "hole.round"

    void Guide(const GuidePoint::Corners& targetCorners, TranslateType translateType, float time);
    // From `scale` times its size, in `time` seconds; it glides for `moveTime`.
    void Guide(const GuidePoint::Corners& targetCorners, float scale, float time, TranslateType translateType,
               float moveTime);
    void Clear();

    const GuidePoint::Corners& TargetCorners() const { return m_targetCorners; }
    float Width() const { return GuidePoint::WidthOf(m_targetCorners); }
    float Height() const { return GuidePoint::HeightOf(m_targetCorners); }
    Vec2 Center() const { return GuidePoint::CentreOf(m_targetCorners); }

    void OnUpdate() override;

protected:
    virtual Vec2 HoleSize() const { return {Width(), Height()}; }

private:
    // From 0 to 1 within so many seconds.
    struct Progress {
        float m_passed = 1, m_seconds = 0;
        void Begin(float seconds) { *this = {seconds > 0 ? 0.0f : 1.0f, seconds}; }
        bool Advance(float seconds);
    };
    void Show();

    GuidePoint::Corners m_targetCorners{};
    Vec2 m_startCenter;
    float m_scale = 1;  // as it begins to shrink
    Progress m_moving, m_shrinking;
};

class RectGuide : public GuideBase {
    VELMOR_CLASS(RectGuide);
};

// As large as the longer side.
class CircleGuide : public GuideBase {
    VELMOR_CLASS(CircleGuide);

protected:
    Vec2 HoleSize() const override;
};

}  // namespace VelmorGames
