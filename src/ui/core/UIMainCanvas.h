#pragma once

#include "framework/mvvm/ViewBase.h"

namespace platform {
class Camera;
}

namespace VelmorGames {

// Marks the canvas of a scene under which the screens are placed. The newest one counts; when it goes, the
// one that has waited longest takes its place.
class UIMainCanvas : public Component {
    VELMOR_CLASS(UIMainCanvas);

    // Null when no scene has one.
    static UIMainCanvas* MainCanvas();

    SceneObject* Root() const { return root ? root.Get() : Object(); }
    platform::Camera* CanvasCamera() const { return canvasCamera; }
    platform::Camera* RoleCamera() const { return roleCamera; }

    // Under the root, at its centre, unturned and in its own size.
    void AddScreen(SceneObject* screen) const;

    // In the units of the main canvas's rectangle, from its pivot; (0, 0) without one. The world position of
    // a widget, of a point of the screen, and of something in the scene, such as a hero on the field.
    static Vec2 WorldToLocalPointInRectangle(const Vec3& world);
    static Vec3 ScreenPointToLocalPointInRectangle(Vec2 point);
    static Vec2 ScenePointToLocalPointInRectangle(const Vec3& point);
    // Where a hero stands who shall be seen at that point of the screen: 5 in front of his camera.
    static Vec3 GetRolePosByUITrsPoint(const Vec3& point, platform::Camera* camera = nullptr);

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnDestroyed() override;

private:
    Link<SceneObject> root;
    Link<platform::Camera> canvasCamera, roleCamera;  // optional
};

}  // namespace VelmorGames
