#pragma once

#include <memory>
#include <string>

#include "platform/ui/Label.h"
#include "session/model/Artifact.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace VelmorGames {

class UIArtifactIconComponent;

// One artifact, and what can be done about it.
class UIPopupArtifactDetailViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupArtifactDetailViewModel);

    std::shared_ptr<Artifact> Item;
    bool OnlyShow = false;  // without buttons
};

// What it does, to be read only.
void ShowArtifact(const std::shared_ptr<Artifact>& artifact);

// What an artifact does, now or from a later star on.
struct ArtifactEffectLine {
    const Template::ArtifactEffectTemplate* m_effect;
    int m_star;  // that brings it
    bool m_isActive;
};
std::vector<ArtifactEffectLine> EffectsOf(const Artifact& artifact);

class UIPopupArtifactDetailView : public UIPopupViewBase<UIPopupArtifactDetailViewModel> {
    VELMOR_CLASS(UIPopupArtifactDetailView);

    void BindData();
    void OnRemoveClick();
    void OnEnhanceClick();
    void OnReplaceClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowEffect(platform::Label& row, const ArtifactEffectLine& line) const;

    Link<platform::Label> txtName, txtDesc, txtPropertyName, txtPropertyValue;
    Link<UIArtifactIconComponent> arifactIcon;
    Link<SceneObject> effectRoot, objButtons, objBtnRemove, objBtnEnhance, objBtnReplace;
    Link<platform::Label> txtEffect;
    Colour activeColor, normalColor, unlockColor;
    RowList<platform::Label> m_effects;
};

}  // namespace VelmorGames
