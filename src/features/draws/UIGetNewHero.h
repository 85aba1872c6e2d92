#pragma once

#include <memory>

#include "ui/core/GainScreens.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class UICardModelComponent;
class UIShareComponent;

// Presents heroes that the player gets for the first time, one for each tap. The reward queue opens it.
class UIGetNewHeroController : public UIScreenControllerOf<UIGetNewHeroViewModel> {
    VELMOR_CLASS(UIGetNewHeroController);
    UIGetNewHeroController() { m_isFullScreen = false; }
    void Wire(UIGetNewHeroViewModel& model) override;
    void DoRevoke(UIScreenViewModel* viewModel) override;
};

class UIGetNewHeroView : public UIScreenView<UIGetNewHeroViewModel> {
    VELMOR_CLASS(UIGetNewHeroView);

    // The next hero, or on.
    void Close();
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoOnscreen() override;
    void DoArrange() override;

private:
    // Takes the next one from the list; false when there is none left.
    bool ShowCard();
    void SetData(const std::shared_ptr<Card>& shown);

    Link<platform::Label> textName, textProfression, textQuality, textConstClickSpace;
    Link<platform::Image> imgProfession, imgQuality;
    Link<UICardModelComponent> cardModel;
    Link<UIShareComponent> componentShare;  // optional
    std::shared_ptr<Card> card;
};

}  // namespace VelmorGames
