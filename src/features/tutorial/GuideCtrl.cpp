/*
 * Points the player at a place on the screen during a tutorial step, with a rectangular or round
 * hole in the dark, a frame and a finger, or with a drag lesson. Guide takes a step, works out the
 * corners and draws them; a forced step with text waits until TryShowGuideView is called.
 * OnLateUpdate then follows the place while it moves. Clear ends it and forgets the step, so it
 * must come before a new step is set, not after.
 */
#include "features/tutorial/GuideCtrl.h"

#include <algorithm>

#include "battle/IBattlePlayer.h"
#include "battle/level/ZoneManager.h"
#include "features/chapter/UIChapter.h"
#include "features/modes/challenge/UIChallenge.h"
#include "features/modes/tower/UITower.h"
#include "features/tutorial/StoryManager.h"
#include "features/tutorial/UIStoryAnimView.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/AssetManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/graphics/Camera.h"
#include "platform/ui/Image.h"
#include "platform/ui/Layout.h"
#include "ui/core/Links.h"
#include "ui/widgets/LobbyPanelType.h"

namespace VelmorGames {
namespace {

using Action = Template::StoryTemplateExt::ActionTypeEnum;

constexpr const char* DRAG_LESSON = "UI/Story/DargUpAnim";
// The dark over the whole screen, where one can see what somebody speaks of: that around a hole is the hole's own.
constexpr float WHILE_SPEAKING = 0.35f, NOT_DARK = 0, HARDLY_DARK = 0.1f;
constexpr int SEEN_MS = 500, DRAG_SEEN_MS = 2000;
// Point modes from here on name a control; a lobby button's panel type is the mode less this
// number.
constexpr int FIRST_CONTROL = 100;

template <class Controller>
std::shared_ptr<Controller> ControllerOf() {
    return GameKernel::Container().Resolve<Controller>();
}

}  // namespace

void GuideCtrl::Describe(Description& d) {
    VELMOR_LINKS(d, mask, rectHole, circleHole, rectImage, circleImage, rectFinger, animRoot);
    d.Link("circleImage2", circleImage2, Optional).Link("customContent", customContent, Optional);
}

void GuideCtrl::OnCreated() {
    Component::OnCreated();
    Clear();
}

// --- Showing

void GuideCtrl::Guide(const Step& storyTemplate) {
    Clear();
    // Kept as a pointer, so the step must live until the next Clear.
    m_storyTemplateExt = &storyTemplate;
    const Action action = storyTemplate.GetActionType();
    const bool isForced = action == Action::DialogueAndFoce || action == Action::DialogueAndFoceDownUp;
    IsRaycast = isForced || action == Action::Darg;
    // A forced step with text lets the text come first: StoryText 12 waits, StoryText 0 shows at
    // once, and a step that is not forced shows at once either way.
    if (storyTemplate.StoryText < 1 || !isForced) TryShowGuideView();
}

void GuideCtrl::TryShowGuideView(TranslateType translateType, float time) {
    if (!m_storyTemplateExt) return;
    // No clearing here, as that would drop the step whose PointPosition was just read.
    Guide(m_storyTemplateExt->PointPosition, false);
    m_isShown = true;
    if (m_guideType == GuideImageType::DargUp) return LoadAnim();
    Shape().Guide(m_position, translateType, time);
    ShowFrame();
    rectFinger->SetActive(IsRaycast);
    auto* const passthrough = Frame().Object()->Get<GuidePassthroughEvent>();
    if (!passthrough) return;
    passthrough->PassthroughTarget = PassthroughType();
    passthrough->OnFinish = OnFinish;
}

void GuideCtrl::Guide(int point, bool isClear) {
    if (isClear) Clear();
    const GuidePoint place = PointOf(point);
    m_point = point;
    m_guideType = place.GuideType;
    m_position = PlaceOf(place);
    const bool isDrag = m_guideType == GuideImageType::DargUp,
               isRound = m_guideType == GuideImageType::Circle;
    mask->SetAlpha(isDrag ? HARDLY_DARK : NOT_DARK);
    // Both holes, because the new place may have another shape; the caller draws the one that
    // fits.
    rectHole->Clear();
    circleHole->Clear();
    rectImage->Object()->SetActive(m_guideType == GuideImageType::Rect);
    circleImage->Object()->SetActive(isRound);
    m_lockEndTime = TimerUtil::CurDateTimeUnix() + (isDrag ? DRAG_SEEN_MS : SEEN_MS);
}

void GuideCtrl::Guide(int point, float scale, float time, TranslateType translateType, float moveTime) {
    // This form clears, so no step is kept and m_isShown stays false: OnLateUpdate does not follow
    // the place.
    Guide(point, true);
    Shape().Guide(m_position, scale, time, translateType, moveTime);
    ShowFrame();
}

void GuideCtrl::ReGuide(bool isRaycast, TranslateType translateType, float time) {
    Guide(m_point, false);
    IsRaycast = isRaycast;
    if (m_guideType == GuideImageType::DargUp) return ShowAnim();
    Shape().Guide(m_position, translateType, time);
    ShowFrame();
}

void GuideCtrl::Clear() {
    m_isShown = IsRaycast = false;
    m_storyTemplateExt = nullptr;
    mask->SetAlpha(WHILE_SPEAKING);
    rectHole->Clear();
    circleHole->Clear();
    rectImage->Object()->SetActive(false);
    circleImage->Object()->SetActive(false);
    rectFinger->SetActive(false);
    HideGuideAnim();
}

void GuideCtrl::OnLateUpdate() {
    if (!m_isShown) return;
    const Corners position = PlaceOf(PointOf(m_point));
    const bool isDrag = m_guideType == GuideImageType::DargUp;
    // Unmoved corners need no redraw, except in a drag lesson: its target cell can move on the
    // screen while its start stays.
    if (position == m_position && !isDrag) return;
    m_position = position;
    if (isDrag) return ShowAnim();
    Shape().Guide(m_position, TranslateType::Direct, 0);
    ShowFrame();
}

GuideBase& GuideCtrl::Shape() const {
    return m_guideType == GuideImageType::Circle ? static_cast<GuideBase&>(*circleHole) : *rectHole;
}
platform::Image& GuideCtrl::Frame() const {
    return m_guideType == GuideImageType::Circle ? *circleImage : *rectImage;
}

SceneObject* GuideCtrl::PointerObject() const {
    if (m_guideType != GuideImageType::DargUp) return Frame().Object();
    return m_anim ? m_anim->GetRootObj() : nullptr;
}
void GuideCtrl::SetEditor(bool isEditor) {
    if (m_anim) m_anim->SetEditor(isEditor);
    for (const auto& frame : {rectImage, circleImage})
        frame->Object()->Get<GuidePassthroughEvent>()->SetEnabled(!isEditor);
}

void GuideCtrl::ShowFrame() {
    // The size comes from the hole, so Shape().Guide has to run before this.
    const Vec2 size{Shape().Width(), Shape().Height()};
    Frame().GetRect()->SetAnchoredPosition(Center());
    Frame().GetRect()->SetSize(size);
    if (circleImage2) circleImage2->GetRect()->SetSize(size);
    ShowFinger(size);
}

// Beside what stands on the control; from above, at its upper edge, where there is no room below.
void GuideCtrl::ShowFinger(Vec2 size) const {
    constexpr float HAND = 200, EDGE = 30;
    // A share of the control up to a limit: 100 by 80 gives 30 and 20, 400 by 400 gives 60 and 40.
    const Vec2 aside{std::min(size.x * 0.3f, 60.0f), std::min(size.y * 0.25f, 40.0f)};
    // The hand turns over when it would pass the lower edge. In a height of 1280 that edge is at
    // -640; a control 200 wide and high, centred at -450, gives -450 - 40 - 200 = -690, so the
    // hand goes up by 100 - 30 = 70 and is flipped.
    const bool isFromAbove = Center().y - aside.y - HAND < -Object()->Rect()->Size().y / 2;
    const float up = isFromAbove ? std::max(aside.y, size.y / 2 - EDGE) : -aside.y;
    rectFinger->Rect()->SetAnchoredPosition(Center() + Vec2{aside.x, up});
    rectFinger->SetLocalScale({1, isFromAbove ? -1.0f : 1.0f, 1});
}

// --- The drag lesson

void GuideCtrl::HideGuideAnim() {
    // A lesson still loading holds the older number, so LoadAnim's callback destroys it on
    // arrival: started as run 4, it finds 5 after a Clear.
    ++m_animRun;
    m_anim = nullptr;
    animRoot->DestroyChildren();
}

void GuideCtrl::LoadAnim() {
    HideGuideAnim();
    AssetManager::Instance()->InstantiateAsync(
        DRAG_LESSON, animRoot, [self = Ref<GuideCtrl>(this), run = m_animRun](bool, SceneObject* lesson) {
            if (!lesson || !self) return;
            if (run != self->m_animRun) return lesson->Destroy();
            self->m_anim = lesson->Get<UIStoryAnimView>();
            self->ShowAnim();
        });
}

void GuideCtrl::ShowAnim() {
    if (!m_anim) return;
    m_anim->SetOnFinish(OnFinish);
    if (const auto cell = GetBattleZone2LocalPosition()) {
        m_anim->SetPostion(Center(), *cell);
    } else {
        m_anim->SetLocalPostion(Center());
    }
}

// --- Places

bool GuideCtrl::IsLock() const {
    return TimerUtil::CurDateTimeUnix() < m_lockEndTime;
}

GuideCtrl::PassthroughEnum GuideCtrl::PassthroughType() const {
    if (!IsRaycast || !m_storyTemplateExt) return PassthroughEnum::None;
    return m_storyTemplateExt->GetActionType() == Action::DialogueAndFoceDownUp ? PassthroughEnum::DownUp
                                                                                : PassthroughEnum::Click;
}

GuidePoint GuideCtrl::PointOf(int id) const {
    if (const GuidePoint* const point = StoryManager::Instance()->GetGuidePoint(id)) return *point;
    // An unknown id falls back to a circle where circleImage lies now.
    GuidePoint middle;
    middle.GuideType = GuideImageType::Circle;
    middle.Position = LoadPointPosition(*circleImage->GetRect());
    return middle;
}

GuidePoint::Corners GuideCtrl::PlaceOf(const GuidePoint& point) const {
    const Vec2 offset = Offset(point.GuideType == GuideImageType::DargUp);
    Corners corners = point.Position;
    for (Vec2& corner : corners)
        corner = corner + offset;
    return corners;
}

// The reverse of PlaceOf: the offset is taken off here and added there, so corners read from the
// screen come back to the same spot under the same offset.
GuidePoint::Corners GuideCtrl::LoadPointPosition(const UiRect& rect) const {
    const Vec2 offset = Offset(m_guideType == GuideImageType::DargUp);
    const std::array<Vec3, 4> world = rect.WorldCorners();
    Corners corners{};
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = WorldToScreenPoint(world[i]) - offset;
    return corners;
}

Vec2 GuideCtrl::Offset(bool isDrag) const {
    // A cell of the step goes before PointMode. For a drag it is the target, not the start, so it
    // does not shift the corners.
    if (const auto cell = isDrag ? std::nullopt : GetBattleZone2LocalPosition()) return *cell;
    // Half of what this rect lacks against the reference height. With 100 missing, mode 0 moves a
    // point up by 50 and mode 1 down by 50, which keeps its distance from the lower or the upper
    // edge. Modes from 2 to 99 leave it in place.
    const float more = (StoryManager::SCREEN_HEIGHT - Object()->Rect()->Size().y) / 2;
    if (PointMode == 0) return {0, more};
    if (PointMode == 1) return {0, -more};
    return PointMode >= FIRST_CONTROL ? GetUIListLocalPosition() : Vec2{};
}

Vec2 GuideCtrl::WorldToScreenPoint(const Vec3& world) const {
    return platform::ScreenToLocal(Object()->Rect(), {world.x, world.y}).value_or(Vec2{});
}

std::optional<Vec2> GuideCtrl::GetBattleZone2LocalPosition() const {
    auto* const battle = GameManager::GetActivePlayer<IBattlePlayer>();
    const platform::Camera* const camera = platform::Camera::Main();
    // Any of these can be missing, as outside a battle or in a step without a cell; Offset then
    // goes by PointMode.
    if (!battle || !battle->GetZoneManager() || !camera || !m_storyTemplateExt ||
        !m_storyTemplateExt->PullPosition)
        return std::nullopt;
    const auto& cell = *m_storyTemplateExt->PullPosition;
    return WorldToScreenPoint(
        camera->WorldToScreen(battle->GetZoneManager()->ZoneToWorld({cell.Xposition, cell.Yposition})));
}

Vec2 GuideCtrl::GetUIListLocalPosition() const {
    return WorldToScreenPoint(FindControl(PointMode));
}

// Finds the position for a point mode, by ranges that include both ends. 105 asks for lobby panel
// 5 and 203 for chapter 3 of the trials, while the higher ranges pass the mode on whole. A missing
// scene or controller, or a mode between the ranges such as 450, gives zero.
Vec3 GuideCtrl::FindControl(int pointMode) {
    const auto isAmong = [pointMode](int first, int last) { return pointMode >= first && pointMode <= last; };
    const auto* const lobby = GameManager::GetActiveScene<ILobbyPanels>();
    if (isAmong(101, 199)) {
        const SceneObject* const button =
            lobby ? lobby->FindButton(static_cast<LobbyPanelType>(pointMode - FIRST_CONTROL)) : nullptr;
        if (!button) return {};
        const Vec2 middle = button->Rect()->ScreenRect().Centre();
        return {middle.x, middle.y, 0};
    }
    if (isAmong(201, 300)) {
        const auto trials = ControllerOf<UIChallengeController>();
        return trials ? trials->GetChapterWorldPostion(pointMode - 200) : Vec3{};
    }
    if (isAmong(5101, 5199)) return lobby ? lobby->GetChapterWorldPostion(pointMode) : Vec3{};
    if (isAmong(500001, 519999)) {
        const auto chapter = ControllerOf<UIChapterController>();
        return chapter ? chapter->GetDuplicateWorldPosition(pointMode) : Vec3{};
    }
    if (isAmong(570001, 579999)) {
        const auto tower = ControllerOf<UITowerController>();
        return tower ? tower->GetDuplicateWorldPosition(pointMode) : Vec3{};
    }
    return {};
}

}  // namespace VelmorGames
