#pragma once

#include <functional>

#include "features/tutorial/GuidePoint.h"
#include "framework/kernel/GameComponent.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"

namespace platform {
class Button;
class TextInput;
}  // namespace platform

namespace VelmorGames {

class GuideCtrl;

// Moves its object with the finger.
class GuideDargEditor : public Component, public platform::IBeginDrag, public platform::IDrag {
    VELMOR_CLASS(GuideDargEditor);

    std::function<void()> OnDragged;

    void OnBeginDrag(const platform::PointerEvent& event) override;
    void OnDrag(const platform::PointerEvent& event) override;

private:
    Vec2 ToParent(Vec2 screenPoint) const;

    Vec2 m_grabbedAt;  // from its own place
};

// For those who place what stories point at; the game never shows it. While it edits, the present pointer can
// be dragged and sized. When that ends, all are written to a file (StoryManager::SaveGuide), to be taken over
// into the content.
class GuidePostionEditor : public GameComponent {
    VELMOR_CLASS(GuidePostionEditor);

    std::function<void(bool isEditing)> EditStatus;

    void OnEditClick();
    void OnShapeClick();  // round or square
    void OnResetClick();  // to the middle
    void OnSizeChanged();

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    SceneObject* Pointer() const;  // what can be dragged
    void SetEditing(bool isEditing);
    void Read();
    void Store(const GuidePoint::Corners& corners, GuideImageType type);
    void ShowState();
    float AngleTyped() const;

    Link<GuideCtrl> guideCtrl;
    Link<platform::Button> btnEdit;
    Link<platform::TextInput> inputWidth, inputHeight, inputAngle;
    bool m_isEditing = false;
};

}  // namespace VelmorGames
