/*
 * Moves a view in and out by changing its position, or its scale and alpha, over a short time.
 * Show and Hide meet in Begin, which completes a running motion, notes the new goal and either
 * finishes at once or leaves the rest to Move. Move turns the time passed into a share for Pose,
 * and Finish puts the view's own values back, sets the group's flag and raises the event. The goal
 * stands in m_isShown from the call on, so the later steps read their direction there.
 */
#include "platform/ui/ViewMotion.h"

#include <algorithm>

#include "platform/audio/Audio.h"
#include "platform/log/Log.h"
#include "platform/motion/Tween.h"
#include "platform/object/SceneObject.h"
#include "platform/object/UiRect.h"
#include "platform/template/Description.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"

namespace platform {
namespace {

constexpr EnumName<MotionWay> WAYS[] = {
    {MotionWay::Grow, "grow"}, {MotionWay::Left, "left"}, {MotionWay::Right, "right"}};

constexpr TimeSpan SHOW_TIME = TimeSpan::FromMs(260), HIDE_TIME = TimeSpan::FromMs(180);
constexpr float SMALLEST = 0.86f;       // size from which a view grows
constexpr float SMALLEST_SOLID = 0.6f;  // the same for one that doesn't fade

struct Preset {
    std::string_view m_name;
    bool m_isForShowing;
    MotionWay m_way;
};
constexpr Preset SLIDES[] = {{"FromLeft", true, MotionWay::Left},
                             {"FromRight", true, MotionWay::Right},
                             {"ToLeft", false, MotionWay::Left},
                             {"ToRight", false, MotionWay::Right}};

// What fades shows what lies behind it, so a view that brings a veil of its own doesn't: the veil alone
// fades, over the whole screen, and all else grows as solid as it is.
SceneObject* FindVeil(const SceneObject* view) {
    // Direct children alone are looked at, and the first with the style wins.
    for (SceneObject* const child : view->Children()) {
        const Image* const image = child->Get<Image>();
        if (image && image->StyleName() == "veil") return child;
    }
    return nullptr;
}

}  // namespace

std::span<const EnumName<MotionWay>> EnumNames(MotionWay) {
    return WAYS;
}

void ViewMotion::Describe(Description& d) {
    d.Field("startHidden", m_startsHidden);
    d.Field("showAnimated", m_isShowAnimated).Field("hideAnimated", m_isHideAnimated);
    d.Field("show", m_showWay).Field("hide", m_hideWay);
}

bool ViewMotion::LoadPreset(std::string_view category, std::string_view name) {
    // A preset sets one direction: "FromLeft" changes m_showWay and leaves m_hideWay as it was.
    const auto preset = std::find_if(std::begin(SLIDES), std::end(SLIDES),
                                     [&](const Preset& slide) { return slide.m_name == name; });
    if (category != "Slide" || preset == std::end(SLIDES)) {
        Log::Warning("There is no motion " + std::string(category) + "/" + std::string(name), Object());
        return false;
    }
    (preset->m_isForShowing ? m_showWay : m_hideWay) = preset->m_way;
    return true;
}

void ViewMotion::OnCreated() {
    // The copy of a hidden view brings its group's flag along, but begins anew.
    m_startsHidden ? SetStartHidden(true) : SetHidden(false);
}

void ViewMotion::SetStartHidden(bool isHidden) {
    m_startsHidden = isHidden;
    if (!isHidden) return;
    // A motion under way still gets its own event here, and its borrowed position, scale and alpha
    // are given back.
    if (m_isMoving) Finish();
    m_isShown = false;
    SetHidden(true);
}

void ViewMotion::SetHidden(bool isHidden) {
    CanvasGroup* const group = Object()->Get<CanvasGroup>();
    // A view without a group can be seen already, so one is added for hiding alone.
    if (group || isHidden) (group ? group : Object()->Add<CanvasGroup>())->SetHidden(isHidden);
}

void ViewMotion::Show(bool isInstant) {
    Begin(true, isInstant || !m_isShowAnimated);
}

void ViewMotion::Hide(bool isInstant) {
    Begin(false, isInstant || !m_isHideAnimated);
}

void ViewMotion::Begin(bool isShowing, bool isInstant) {
    // Whoever hears of the end may at once begin anew, but not for ever.
    for (int i = 0; m_isMoving && i < 8; ++i)
        Finish();
    // Finish may have destroyed the object, by itself after DestroyWhenHidden or through a
    // listener.
    if (IsDestroyed()) return;
    // Hiding a hidden view is still. The first Show of a view that counts as shown isn't, because
    // m_hasEntered is false, so it comes in with its motion.
    m_isStill = isShowing == m_isShown && (m_hasEntered || !isShowing);
    m_isShown = isShowing;
    m_isMoving = true;
    m_passed = {};
    // Move skips the frame of the call, so the event of an animated call can't come before the
    // next one.
    m_calledIn = Time::Frame();
    StartTime();
    if (isInstant || !Enabled() || !Object()->IsActive()) {
        Finish();
    } else if (!m_isStill) {
        Audio::PlayTouch(isShowing ? "show" : "hide", Object()->Name());
        SetHidden(false);
        // The first pose is taken within the call, or a coming view would be seen whole until Move
        // begins.
        Pose(isShowing ? 0 : 1);
    }
}

void ViewMotion::Move(TimeSpan delta) {
    if (!m_isMoving || m_calledIn == Time::Frame()) return;
    m_passed += delta;
    const TimeSpan length = m_isShown ? SHOW_TIME : HIDE_TIME;
    if (m_isStill || m_passed >= length) return Finish();
    const float share = m_passed.Seconds() / length.Seconds();
    const Ease coming = FindVeil(Object()) ? Ease::OutBack : Ease::OutCubic;
    // Hiding runs backwards: after 90 of 180 ms the share is 0.5, InQuad makes it 0.25, and the
    // pose is 0.75.
    Pose(m_isShown ? Eased(coming, share) : 1 - Eased(Ease::InQuad, share));
}

void ViewMotion::Finish() {
    Pose(1);  // a hidden view rests in its own place too
    m_place.m_isBorrowed = m_scale.m_isBorrowed = m_alpha.m_isBorrowed = false;
    SetHidden(!m_isShown);
    // Cleared before the event, so that a listener may call Show or Hide and Begin doesn't finish
    // this motion a second time.
    m_isMoving = false;
    m_hasEntered = true;
    (m_isShown ? ShowFinished : HideFinished).Raise();
    // Both flags are read after the event: a listener that showed the view again has changed them,
    // and the object stays.
    if (m_goesWhenHidden && !m_isShown && !m_isMoving) Object()->Destroy();
}

void ViewMotion::Pose(float share) {
    const MotionWay way = m_isShown ? m_showWay : m_hideWay;
    const bool grows = way == MotionWay::Grow;
    // What an earlier pose changed is put back even if the way is another one by now.
    UiRect* const rect = Object()->Rect();
    if (rect && (m_place.m_isBorrowed || (share < 1 && !grows))) {
        const UiRect* const parent = Object()->Parent() ? Object()->Parent()->Rect() : nullptr;
        const float width = std::max(parent ? parent->Size().x : 0, rect->Size().x);
        // With a parent 400 wide, a view 300 wide and a share of 0.25, the view stands 300 off its
        // place.
        const float gone = grows ? 0 : (1 - share) * width;
        // Own takes a position that differs from the last written one as the view's new resting
        // place, so a change from outside in mid-motion isn't lost.
        m_place.m_written =
            m_place.Own(rect->AnchoredPosition()) + Vec2{way == MotionWay::Left ? -gone : gone, 0};
        rect->SetAnchoredPosition(m_place.m_written);
    }
    if (m_scale.m_isBorrowed || (share < 1 && grows)) {
        SceneObject* const veil = FindVeil(Object());
        const float smallest = veil ? SMALLEST_SOLID : SMALLEST;
        // Without a veil, a share of 0.5 gives 0.86 + 0.14 * 0.5 = 0.93.
        const float size = grows ? smallest + (1 - smallest) * share : 1;
        m_scale.m_written = m_scale.Own(Object()->LocalScale()) * size;
        Object()->SetLocalScale(m_scale.m_written);
        if (veil) {
            // The veil is a child and would shrink along, baring the edges of the screen. At a
            // size of 0.8 it gets 1.25, which cancels out.
            veil->SetLocalScale(Vec3{1, 1, 1} * (1 / size));
            // OutBack overshoots, so the share can pass 1, which suits a size but not an alpha.
            veil->GetOrAdd<CanvasGroup>()->SetAlpha(grows ? Clamp01(share) : 1);
            return;
        }
        CanvasGroup* const group = Object()->GetOrAdd<CanvasGroup>();
        m_alpha.m_written = m_alpha.Own(group->Alpha()) * (grows ? share : 1);
        group->SetAlpha(m_alpha.m_written);
    }
}

}  // namespace platform
