#pragma once

#include <functional>

#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "platform/input/Pointer.h"
#include "platform/template/FieldType.h"

namespace VelmorGames {

// What a guide shows to the player. A touch on it goes on to the control below its middle, whatever the story
// has put above that.
class GuidePassthroughEvent : public Component,
                              public platform::IPointerClick,
                              public platform::IBeginDrag,
                              public platform::IDrag,
                              public platform::IEndDrag {
    VELMOR_CLASS(GuidePassthroughEvent);

    enum class PassthroughType { None = 0, Drag = 1, Click = 2, DownUp = 3 };

    PassthroughType PassthroughTarget = PassthroughType::None;
    std::function<void()> OnFinish;  // the player has used it; before the touch goes on
    Vec2 FingerPoint;                // where on the screen touches go on

    void OnPointerClick(const platform::PointerEvent& event) override;
    void OnBeginDrag(const platform::PointerEvent& event) override;
    void OnDrag(const platform::PointerEvent& event) override;
    void OnEndDrag(const platform::PointerEvent& event) override;

    void Describe(Description& d) override;
    void OnDisabled() override;

private:
    // To whom it went, or null.
    SceneObject* PassEvent(platform::PointerKind kind, platform::PointerEvent event) const;
    SceneObject* FindTarget(Vec2 point) const;
    void SetStoryCanvasGroup(bool block) const;

    const DebugLogger m_logger{"GuidePassthroughEvent"};
    Ref<SceneObject> m_objTarget;  // what is dragged
    platform::PointerEvent m_lastDrag;
};
std::span<const platform::EnumName<GuidePassthroughEvent::PassthroughType>> EnumNames(
    GuidePassthroughEvent::PassthroughType);

}  // namespace VelmorGames
