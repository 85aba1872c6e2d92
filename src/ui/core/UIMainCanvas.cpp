/*
 * Keeps one main canvas for the whole program and turns screen and world points into positions on
 * it. Each canvas registers itself when created and withdraws when destroyed, through two
 * variables shared in this file. Widget and scene points both end in
 * ScreenPointToLocalPointInRectangle, so the main canvas's rectangle is the one reference for
 * them.
 */
#include "ui/core/UIMainCanvas.h"

#include <vector>

#include "platform/graphics/Camera.h"
#include "platform/template/Description.h"
#include "platform/ui/Layout.h"

namespace VelmorGames {
namespace {

constexpr float ROLE_DEPTH = 5;

UIMainCanvas* s_mainCanvas = nullptr;
std::vector<UIMainCanvas*> s_canvasStack;  // earlier ones, oldest first

}  // namespace

UIMainCanvas* UIMainCanvas::MainCanvas() {
    return s_mainCanvas;
}

void UIMainCanvas::Describe(Description& d) {
    d.Link("root", root, Optional)
        .Link("canvasCamera", canvasCamera, Optional)
        .Link("roleCamera", roleCamera, Optional);
}

void UIMainCanvas::OnCreated() {
    if (s_mainCanvas) s_canvasStack.push_back(s_mainCanvas);
    s_mainCanvas = this;
}

// With A, B and C created in turn, C is main and the stack holds A, B. Destroying C makes A main
// and leaves B waiting; destroying B instead only drops it from the stack.
void UIMainCanvas::OnDestroyed() {
    std::erase(s_canvasStack, this);
    if (s_mainCanvas != this) return;
    s_mainCanvas = nullptr;
    if (s_canvasStack.empty()) return;
    s_mainCanvas = s_canvasStack.front();
    s_canvasStack.erase(s_canvasStack.begin());
}

void UIMainCanvas::AddScreen(SceneObject* screen) const {
    screen->SetParent(Root(), Keep::Local);
    screen->ResetLocal();
}

Vec2 UIMainCanvas::WorldToLocalPointInRectangle(const Vec3& world) {
    // What lies on a canvas has its place in screen pixels.
    const Vec3 point = ScreenPointToLocalPointInRectangle({world.x, world.y});
    return {point.x, point.y};
}

Vec3 UIMainCanvas::ScreenPointToLocalPointInRectangle(Vec2 point) {
    const UiRect* const rect = s_mainCanvas ? s_mainCanvas->Object()->Rect() : nullptr;
    const std::optional<Vec2> local = rect ? ScreenToLocal(rect, point) : std::nullopt;
    return local ? Vec3{local->x, local->y, 0} : Vec3{};
}

Vec2 UIMainCanvas::ScenePointToLocalPointInRectangle(const Vec3& point) {
    const Camera* const given = s_mainCanvas ? s_mainCanvas->CanvasCamera() : nullptr;
    const Camera* const camera = given ? given : Camera::Main();
    return camera ? WorldToLocalPointInRectangle(camera->WorldToScreen(point)) : Vec2{};
}

Vec3 UIMainCanvas::GetRolePosByUITrsPoint(const Vec3& point, Camera* camera) {
    // A camera given by the caller wins over the canvas's own; with neither, the origin is
    // returned.
    if (!camera && s_mainCanvas) camera = s_mainCanvas->RoleCamera();
    return camera ? camera->ScreenToWorld({point.x, point.y}, ROLE_DEPTH) : Vec3{};
}

}  // namespace VelmorGames
