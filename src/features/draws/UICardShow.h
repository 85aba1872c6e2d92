#pragma once

#include "ui/core/GainScreens.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class CardDetailComponent;

// One hero in full over whatever the player came from. ShowCard of Screens.h opens it.
class UICardShowController : public UIScreenControllerOf<UICardShowViewModel> {
    VELMOR_CLASS(UICardShowController);
    void Wire(UICardShowViewModel& model) override;
};

class UICardShowView : public UIScreenView<UICardShowViewModel> {
    VELMOR_CLASS(UICardShowView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowOwner();

    Link<CardDetailComponent> cardDetailComponent;
    Link<SceneObject> objHeader;  // whose hero it is, unless it is the player's own
    Link<platform::Image> imgHead;
    Link<platform::Label> textPlayerName, textPlayerLevel;
};

}  // namespace VelmorGames
