/*
 * Declares the screen on which one hero rises in quality at the cost of others. Its public
 * handlers take taps from tiles, places and buttons to the view model, and the private methods
 * draw the model's state. Refresh calls ShowHero and, if somebody is chosen, ShowPlaces;
 * ControlCommand follows once an advance has been done.
 */
#pragma once

#include <memory>
#include <vector>

#include "features/cards/CardPanels.h"
#include "features/cards/advance/AdvanceViews.h"
#include "features/cards/advance/UICardAdvanced.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
}

namespace VelmorGames {

class UICardModelComponent;
class UIFilterControl;

// First a tap chooses who advances, then others choose who helps him.
class UICardAdvancedView : public UIScreenView<UICardAdvancedViewModel> {
    VELMOR_CLASS(UICardAdvancedView);

    void OnItemClicked(const UICardAdvancedViewModel::Hero& hero);
    void MainItemClicked() { Model()->Clear(); }
    void MaterialItemClicked(const CardAdvancedMaterial& place);

    // --- For the template's buttons
    void GoAdvancedPreviewClick();
    void OnAutoClick();

    void Describe(Description& d) override;
    void OnCreated() override;
    void Refresh() override;

protected:
    void Bind() override;
    void DoOnscreen() override;

private:
    // Runs from the preview's action; this screen's own button only opens the preview.
    void TrueAdvanced() { Model()->CardAdvancedCmd.Execute(); }
    void ControlCommand();
    void ShowHero(const std::shared_ptr<Card>& card);  // null for nobody
    void ShowPlaces();

    Link<UICardAdvanceList> uiCardAdvanceList;
    Link<UIFilterControl> filterControl;
    Link<platform::Button> btnAdvacned, btnAutoAdvacned;
    Link<SceneObject> objRoot, objEmpty, objNobody, effectEmpty, effectHasCharacter;
    Link<UICardModelComponent> cardModel;
    std::vector<Link<CardAdvancedMaterial>> uiCardItemMaterialList;
    Link<TopQualityView> objTitle;
    // Two views of one class, told apart by the State given to SetData.
    Link<CardAdvancedPreview> advancedPreview, advancedSuccessView;
    Link<UIAdvancedCardIcon> iconSelectedTopCard;
    Link<ParticleaCtrl> m_particleaCtrl;
    Link<platform::Label> textTips, textNobody;
    CardSigns m_signs;

    // ControlCommand takes it and OnAutoClick drops it.
    std::shared_ptr<Card> m_advancedPrevCard;  // as he was when the preview opened
};

}  // namespace VelmorGames
