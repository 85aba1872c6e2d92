/*
 * Keeps one canvas for popups and puts copies of frames on it. Create and SetVisible both go
 * through Canvas, which makes it if there is none.
 */
#include "platform/ui/PopupLayer.h"

#include "platform/log/Log.h"
#include "platform/object/Scenes.h"
#include "platform/object/UiRect.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/ViewMotion.h"

namespace platform {
namespace {

constexpr const char* CANVAS_NAME = "PopupCanvas";
constexpr int CANVAS_ORDER = 1000;

Ref<SceneObject> s_canvas;

}  // namespace

SceneObject* PopupLayer::Canvas() {
    if (!s_canvas) {
        SceneObject* const canvas = SceneObject::CreateUi(CANVAS_NAME, nullptr);
        Scenes::KeepAcrossScenes(canvas);
        canvas->Add<platform::Canvas>()->SetOrder(CANVAS_ORDER);
        canvas->Add<CanvasScaler>()->SetFits(true);
        s_canvas = canvas;
    }
    return s_canvas.Get();
}

SceneObject* PopupLayer::Create(std::string name, SceneObject* frame) {
    if (!frame) {
        Log::Error("There is no frame for the popup " + name);
        return nullptr;
    }
    SceneObject* const popup = Clone(frame, Canvas());
    popup->SetName(std::move(name));
    // The frame may be an inactive template, but the popup has to be active; ViewMotion keeps it
    // hidden.
    popup->SetActive(true);
    ViewMotion* const motion = popup->GetOrAdd<ViewMotion>();
    motion->SetStartHidden(true);
    motion->DestroyWhenHidden();
    return popup;
}

void PopupLayer::SetVisible(bool isVisible) {
    // Makes the canvas if need be, so that hiding also holds for popups created later.
    Canvas()->SetActive(isVisible);
}

bool PopupLayer::IsVisible() {
    // Without a canvas the answer is true, and none is made for the question.
    return !s_canvas || s_canvas->IsActiveSelf();
}

}  // namespace platform
