/*
 * Declares the model, controller and view of the screen for raising an artifact's star. The view
 * passes a click to the controller through the model's command, and the controller answers by
 * changing the model's properties, from which the view redraws. The two therefore meet in the
 * model, and a new piece of state that both need belongs there.
 */
#pragma once

#include <memory>
#include <vector>

#include "session/model/Artifact.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Image;
class Label;
class RawImage;
}  // namespace platform

namespace VelmorGames {

class UIArtifactIconComponent;
class UICardIconComponent;

// An artifact gains a star. Its opener sets the artifact.
class UIArtifactEnhanceViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIArtifactEnhanceViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    // Carries the model itself, so the handler takes the artifact from its argument.
    Command<UIArtifactEnhanceViewModel*> EnhanceCmd;
    Property<std::shared_ptr<Artifact>> ItemProperty;
    Property<bool> UpSuccessProperty;  // it has gained one, which is being shown
    // Null until SetItem has been given an artifact; Refresh fills in nothing before that.
    const std::shared_ptr<Artifact>& Item() const { return ItemProperty.Value(); }
    void SetItem(std::shared_ptr<Artifact> item) { ItemProperty.SetAndNotify(std::move(item)); }
};

class UIArtifactEnhanceController : public UIScreenControllerOf<UIArtifactEnhanceViewModel> {
    VELMOR_CLASS(UIArtifactEnhanceController);

    void Wire(UIArtifactEnhanceViewModel& model) override;
    void OnEnhance(const UIArtifactEnhanceViewModel& model);
    // There is a next star, and the player has what it costs.
    static bool CheckEnhanceable(const Artifact& artifact);
};

class UIArtifactEnhanceView : public UIScreenView<UIArtifactEnhanceViewModel> {
    VELMOR_CLASS(UIArtifactEnhanceView);

    void SetData();
    // This and ToSuccessView switch the same five objects in opposite ways. One added to either
    // needs its line in the other, or it keeps the state of the mode just left.
    void ToEnhanceView();
    void ToSuccessView(bool hasRisen);
    void OnEnhanceClick() { Model()->EnhanceCmd.Execute(Model()); }
    // Lowering the flag is enough to leave the success view, since Refresh follows this property
    // and then draws the risen artifact as the current one.
    void OnSuccessViewCloseClick() { Model()->UpSuccessProperty.Set(false); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    struct ItemCost {
        Link<SceneObject> objRoot;
        Link<platform::Image> icon;
        Link<platform::Label> txtValue;
        void Describe(Description& d);
    };
    void ShowNextStar(const Template::ArtifactTemplate* next);
    void ShowNextEffect();

    Link<platform::Label> textName, textCardName, textPropertyName, textPropertyBefore, textPropertyAfter,
        textUnlockDesc, textNextEffect, textClickClose;
    Link<platform::RawImage> arifactIcon;
    Link<SceneObject> objCard, objArrows, objEffectRoot, objButtons, objSuccessView;
    Link<UICardIconComponent> cardIcon;
    // Ordered from the first star up, because they are lit from the front.
    std::vector<Link<SceneObject>> objBeforeStars, objAfterStars;
    std::vector<ItemCost> enhanceCosts;
    Link<platform::Button> btnEnhance;
    // The first is filled with the rest of the data, the second only when the success view opens.
    Link<UIArtifactIconComponent> artifactIconBefore, artifactIconAfter;
};

}  // namespace VelmorGames
