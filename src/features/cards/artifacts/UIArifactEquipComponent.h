#pragma once

#include <memory>

#include "framework/mvvm/ViewComponentOf.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/widgets/ICardViewModel.h"

namespace VelmorGames {

class Artifact;
class Card;
class UIArtifactIconComponent;

// A hero's place for an artifact. It follows the card of the view's model, and tells that when the artifact
// has changed.
class UIArifactEquipComponent : public ViewComponentOf<ICardViewModel>, public IPointerClick {
    VELMOR_CLASS(UIArifactEquipComponent);

    void BindData(const std::shared_ptr<Card>& card);
    // The artifact that is there, or those that could be; while it is locked, why.
    void OnClick();

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void OnAnswer(DialogResult result);

    Link<UIArtifactIconComponent> icon;
    Link<SceneObject> objAdd, objLock, objHot;
    std::shared_ptr<Artifact> mArtifact;
};

}  // namespace VelmorGames
