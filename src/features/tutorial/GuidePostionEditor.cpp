/*
 * Lets somebody drag, size and reshape the pointer of the present story step. A drag, a reset or a
 * new size first changes the pointer's rect; Read then turns that rect into corners, and Store
 * puts them into StoryManager and has the guide drawn again. The points reach the file when the
 * edit button ends the editing.
 */
#include "features/tutorial/GuidePostionEditor.h"

#include <cstdlib>

#include "features/tutorial/GuideCtrl.h"
#include "features/tutorial/StoryManager.h"
#include "features/tutorial/UIStoryAnimView.h"
#include "framework/util/DelegateX.h"
#include "platform/ui/Layout.h"
#include "platform/ui/TextInput.h"
#include "ui/core/Links.h"

namespace VelmorGames {

// === Dragging

Vec2 GuideDargEditor::ToParent(Vec2 screenPoint) const {
    return platform::ScreenToLocal(Object()->Parent()->Rect(), screenPoint).value_or(Vec2{});
}
void GuideDargEditor::OnBeginDrag(const platform::PointerEvent& event) {
    // Keeps the distance between finger and object, so that the object doesn't jump under the
    // finger. Pressed at x 130 with the object at 100, it keeps 30; a finger at 180 then puts the
    // object at 150.
    m_grabbedAt = ToParent(event.pressedAt) - Object()->Rect()->AnchoredPosition();
}
void GuideDargEditor::OnDrag(const platform::PointerEvent& event) {
    // Moved before the call, since the listener reads the new place from the rect.
    Object()->Rect()->SetAnchoredPosition(ToParent(event.position) - m_grabbedAt);
    DelegateX::InvokeSafely(OnDragged);
}

// === The panel

void GuidePostionEditor::Describe(Description& d) {
    d.Link("guideCtrl", guideCtrl, Optional);  // of the story around it
    VELMOR_LINKS(d, btnEdit, inputWidth, inputHeight, inputAngle);
    VELMOR_HANDLERS(d, OnEditClick, OnShapeClick, OnResetClick, OnSizeChanged);
}

void GuidePostionEditor::OnCreated() {
    GameComponent::OnCreated();
    Object()->SetActive(false);
}

SceneObject* GuidePostionEditor::Pointer() const {
    return guideCtrl->PointerObject();
}

void GuidePostionEditor::OnEditClick() {
    SetEditing(!m_isEditing);
    if (!m_isEditing) StoryManager::Instance()->SaveGuide();
}

// Also runs while editing is on already, after a change of shape. GetOrAdd keeps a pointer from
// getting a second drag component; at the end the component is disabled, not removed.
void GuidePostionEditor::SetEditing(bool isEditing) {
    m_isEditing = isEditing;
    guideCtrl->SetEditor(isEditing);
    if (SceneObject* const pointer = Pointer()) {
        GuideDargEditor* const drag = pointer->GetOrAdd<GuideDargEditor>();
        drag->SetEnabled(isEditing);
        drag->OnDragged = [this] { Read(); };
    }
    ShowState();
    DelegateX::InvokeSafely(EditStatus, isEditing);
}

void GuidePostionEditor::ShowState() {
    btnEdit->SetText(Format(m_isEditing ? "完成({0})" : "编辑({0})", guideCtrl->Point()));
    const GuidePoint::Corners corners = guideCtrl->Position();
    // The cast cuts off decimals: a width of 120.7 is shown as "120".
    inputWidth->SetText(std::to_string(static_cast<int>(GuidePoint::WidthOf(corners))));
    inputHeight->SetText(std::to_string(static_cast<int>(GuidePoint::HeightOf(corners))));
}

float GuidePostionEditor::AngleTyped() const {
    // strtof gives 0 for text that doesn't begin with a number.
    return std::strtof(inputAngle->Text().c_str(), nullptr);
}

void GuidePostionEditor::Read() {
    if (const SceneObject* const pointer = Pointer())
        Store(guideCtrl->LoadPointPosition(*pointer->Rect()), guideCtrl->GuideType());
}

void GuidePostionEditor::Store(const GuidePoint::Corners& corners, GuideImageType type) {
    StoryManager::Instance()->UpdateGuidePoint(guideCtrl->Point(), corners, type, AngleTyped());
    guideCtrl->ReGuide(guideCtrl->IsRaycast, TranslateType::Direct, 0);
}

void GuidePostionEditor::OnShapeClick() {
    const bool isRound = guideCtrl->GuideType() == GuideImageType::Circle;
    const GuidePoint* const point = StoryManager::Instance()->GetGuidePoint(guideCtrl->Point());
    // A DargUp point is left as it is: it is neither of the two shapes that this switches between.
    if (!m_isEditing || !point || guideCtrl->GuideType() == GuideImageType::DargUp) return;
    Store(point->Position, isRound ? GuideImageType::Rect : GuideImageType::Circle);
    SetEditing(true);  // the other shape is dragged now
}

void GuidePostionEditor::OnResetClick() {
    SceneObject* const pointer = Pointer();
    if (!m_isEditing || !pointer) return;
    pointer->Rect()->SetAnchoredPosition({});
    Read();
}

void GuidePostionEditor::OnSizeChanged() {
    SceneObject* const pointer = Pointer();
    const Vec2 size{std::strtof(inputWidth->Text().c_str(), nullptr),
                    std::strtof(inputHeight->Text().c_str(), nullptr)};
    // Text without a number is read as 0 and refused here, so a field that is still empty doesn't
    // shrink the pointer to nothing.
    if (!m_isEditing || !pointer || size.x <= 0 || size.y <= 0) return;
    pointer->Rect()->SetSize(size);
    Read();
}

}  // namespace VelmorGames
