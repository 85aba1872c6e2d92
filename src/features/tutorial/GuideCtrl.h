#pragma once

#include <functional>
#include <optional>

#include "config/Templates.h"
#include "features/tutorial/GuidePassthroughEvent.h"
#include "features/tutorial/GuidePoint.h"
#include "features/tutorial/GuideShapes.h"
#include "framework/services/DebugLogger.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
}

namespace VelmorGames {

class UIStoryAnimView;

// Darkens the screen around what a story's step points at, and lets the player's touch on it through. Where a
// hero shall be put on the field, a hand shows the way from his card. The place is looked up anew in every
// frame: screens slide in, maps scroll and windows change their size.
//
// Points are corners from the middle of a screen 1920 high. PointMode says what they keep their distance to:
//   0  the lower edge     1  the upper edge     2  the middle     from 100 on  a control, by its number
class GuideCtrl : public Component {
    VELMOR_CLASS(GuideCtrl);

    using Step = Template::StoryTemplateExt;
    using PassthroughEnum = GuidePassthroughEvent::PassthroughType;

    int PointMode = 0;               // of the step
    float GuideAngle = 0;            // not used
    bool IsRaycast = false;          // the step ends only with a touch there
    std::function<void()> OnFinish;  // somebody has touched it

    // Points at what the step names; with a text only when that has been written.
    void Guide(const Step& storyTemplate);
    void TryShowGuideView(TranslateType translateType = TranslateType::Direct, float time = 1);
    // Places this point, without showing where it is.
    void Guide(int point, bool isClear);
    // The same, with a hole that shrinks.
    void Guide(int point, float scale, float time, TranslateType translateType, float moveTime);
    // After the point has been edited.
    void ReGuide(bool isRaycast, TranslateType translateType, float time);
    void Clear();
    void HideGuideAnim();

    // The player has hardly seen it yet.
    bool IsLock() const;
    PassthroughEnum PassthroughType() const;
    int Point() const { return m_point; }
    GuideImageType GuideType() const { return m_guideType; }
    const GuidePoint::Corners& Position() const { return m_position; }
    Vec2 Center() const { return GuidePoint::CentreOf(m_position); }
    // What shows it: the hole's frame, or the drag lesson; null while that is loaded.
    SceneObject* PointerObject() const;
    // For those who place it: touches on it go nowhere.
    void SetEditor(bool isEditor);

    // A rectangle as the corners of a point, for the present step.
    GuidePoint::Corners LoadPointPosition(const UiRect& rect) const;
    // The cell that the step names, while a battle runs.
    std::optional<Vec2> GetBattleZone2LocalPosition() const;
    // The control that the step names; the lower left corner when it isn't there.
    Vec2 GetUIListLocalPosition() const;

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnLateUpdate() override;

private:
    using Corners = GuidePoint::Corners;

    // A place on the screen as one of this overlay.
    Vec2 WorldToScreenPoint(const Vec3& world) const;
    static Vec3 FindControl(int pointMode);
    Vec2 Offset(bool isDrag) const;
    Corners PlaceOf(const GuidePoint& point) const;
    GuidePoint PointOf(int id) const;
    GuideBase& Shape() const;
    platform::Image& Frame() const;
    void ShowFrame();
    void ShowFinger(Vec2 size) const;
    void ShowAnim();
    void LoadAnim();

    const DebugLogger m_logger{"GuideCtrl"};
    Link<platform::Image> mask;  // over the whole screen: takes all other touches
    Link<RectGuide> rectHole;
    Link<CircleGuide> circleHole;
    Link<platform::Image> rectImage, circleImage;
    Link<platform::Image> circleImage2;  // optional
    Link<SceneObject> rectFinger, animRoot;
    Link<SceneObject> customContent;  // optional, not used

    const Step* m_storyTemplateExt = nullptr;
    int m_point = 0;
    GuideImageType m_guideType = GuideImageType::Rect;
    Corners m_position{};
    int64_t m_lockEndTime = 0;  // by the server's clock
    bool m_isShown = false;
    int m_animRun = 0;  // another one with each step
    Ref<UIStoryAnimView> m_anim;
};

}  // namespace VelmorGames
