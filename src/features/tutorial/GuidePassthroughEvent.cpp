/*
 * Passes touches on the guide's own object to what lies below the story view. A tap is aimed at
 * the centre of this object, and PassEvent looks up the target there anew for each event it sends.
 * A drag looks it up once, at its beginning; m_objTarget then receives the rest until the drag
 * ends or this object is disabled.
 */
#include "features/tutorial/GuidePassthroughEvent.h"

#include "battle/hud/BattleScene.h"
#include "features/tutorial/UIStory.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/InputManager.h"
#include "framework/util/DelegateX.h"
#include "platform/input/Input.h"

namespace VelmorGames {

using platform::PointerEvent;
using platform::PointerKind;

std::span<const platform::EnumName<GuidePassthroughEvent::PassthroughType>> EnumNames(
    GuidePassthroughEvent::PassthroughType) {
    using Type = GuidePassthroughEvent::PassthroughType;
    static constexpr platform::EnumName<Type> NAMES[] = {
        {Type::None, "None"}, {Type::Drag, "Drag"}, {Type::Click, "Click"}, {Type::DownUp, "DownUp"}};
    return NAMES;
}

void GuidePassthroughEvent::Describe(Description& d) {
    d.Field("PassthroughTarget", PassthroughTarget);
}

// --- Taps

void GuidePassthroughEvent::OnPointerClick(const PointerEvent& event) {
    FingerPoint = Object()->Rect()->ScreenRect().Centre();
    // Read before OnFinish runs, because the callback may begin the next step and change
    // PassthroughTarget. DownUp then sends Down, Up and Click; Click sends only the last.
    const PassthroughType type = PassthroughTarget;
    DelegateX::InvokeSafely(std::function(OnFinish));
    if (type == PassthroughType::DownUp) {
        PassEvent(PointerKind::Down, event);
        PassEvent(PointerKind::Up, event);
    }
    if (type == PassthroughType::DownUp || type == PassthroughType::Click)
        PassEvent(PointerKind::Click, event);
}

SceneObject* GuidePassthroughEvent::FindTarget(Vec2 point) const {
    for (SceneObject* const hit : platform::Input::HitTest(point)) {
        if (!hit->InParents<UIStoryView>()) return hit;
    }
    return nullptr;
}

SceneObject* GuidePassthroughEvent::PassEvent(PointerKind kind, PointerEvent event) const {
    SceneObject* const hit = FindTarget(FingerPoint);
    if (!hit) {
        // In a battle the target may be a model in the field instead of a control, so the point
        // goes to InputManager.
        if (!GameManager::GetActiveScene<BattleScene>()) return nullptr;
        m_logger.LogFormat("新手引导--点击模型 Position=[{0}, {1}]", FingerPoint.x, FingerPoint.y);
        InputManager::Instance()->DoButtonClick({FingerPoint.x, FingerPoint.y, 0});
        return nullptr;
    }
    // The handler may be a parent of what was hit, while the event still names the hit object
    // itself.
    SceneObject* const handler = platform::NearestHandler(hit, kind);
    event.position = FingerPoint;
    event.pressed = event.target = hit;
    return platform::SendPointer(handler, kind, event) ? handler : nullptr;
}

// --- Drags

void GuidePassthroughEvent::OnBeginDrag(const PointerEvent& event) {
    if (PassthroughTarget != PassthroughType::Drag) return;
    FingerPoint = Object()->Rect()->ScreenRect().Centre();
    m_lastDrag = event;
    m_objTarget = PassEvent(PointerKind::BeginDrag, event);
    // What is dragged looks for its place below the finger.
    SetStoryCanvasGroup(false);
}

void GuidePassthroughEvent::OnDrag(const PointerEvent& event) {
    m_lastDrag = event;
    // Unlike BeginDrag, this keeps the finger's real position, so what is dragged can follow it.
    platform::SendPointer(m_objTarget.Get(), PointerKind::Drag, event);
}

void GuidePassthroughEvent::OnEndDrag(const PointerEvent& event) {
    if (PassthroughTarget != PassthroughType::Drag) return;
    SetStoryCanvasGroup(true);
    // Emptied before OnFinish: if that disables this object, OnDisabled finds no target left and
    // EndDrag isn't sent to it twice. Without a target the step isn't finished.
    const Ref<SceneObject> target = std::exchange(m_objTarget, {});
    if (!target) return;
    // Before the drop, as with taps: that may begin the next step, which isn't finished by it.
    DelegateX::InvokeSafely(std::function(OnFinish));
    platform::SendPointer(target.Get(), PointerKind::EndDrag, event);
}

// The step is over while something still hangs on the finger.
void GuidePassthroughEvent::OnDisabled() {
    // There is no pointer event here, so the last one seen by OnBeginDrag or OnDrag ends the drag.
    const Ref<SceneObject> target = std::exchange(m_objTarget, {});
    platform::SendPointer(target.Get(), PointerKind::EndDrag, m_lastDrag);
}

void GuidePassthroughEvent::SetStoryCanvasGroup(bool block) const {
    if (UIStoryView* const story = Object()->InParents<UIStoryView>()) {
        story->SetStoryCanvasGroup(block);
    } else {
        m_logger.Error("Story view is null.");
    }
}

}  // namespace VelmorGames
