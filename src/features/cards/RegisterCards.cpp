/*
 * Makes the hero bag, the detail and advance screens and their popups and parts known to the UI
 * framework, in one call. Screens are registered as a controller with its view and are given the
 * container; popups and components need only their view type.
 */
#include "features/cards/RegisterCards.h"

#include "features/cards/BetterGear.h"
#include "features/cards/CardDetailComponent.h"
#include "features/cards/IntensifySkillSuccess.h"
#include "features/cards/UIBaseFilterView.h"
#include "features/cards/UICardDetailsView.h"
#include "features/cards/UIPack.h"
#include "features/cards/advance/UICardAdvancedView.h"
#include "features/cards/advance/UIPopupCardAutoAdvanced.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterCards(GameContainer& container) {
    // Registered under its interface, so whoever asks the container for ICardAdvice needn't know
    // CardAdvice.
    container.RegisterInstance<ICardAdvice>(std::make_shared<CardAdvice>());
    RegisterScreen<UIPackController, UIPackView>(container);
    RegisterPopup<UIPopupPackAddView>();
    RegisterComponent<UIPackItemView>();
    RegisterComponent<UIBaseFilterView>();
    RegisterScreen<UICardDetailsController, UICardDetailsView>(container);
    RegisterComponent<CardDetailComponent>();
    // A new part of these screens needs its own line here; the lines for the screens name only
    // their controller and view.
    RegisterComponent<TopQualityView>();
    RegisterComponent<UICardMaterialView>();
    RegisterComponent<UICardAttrView>();
    RegisterComponent<UICardAttrItemView>();
    RegisterComponent<IntensifyAttrItemsView>();
    RegisterComponent<IntensifySkillSuccess>();
    RegisterComponent<SkillItemView>();
    RegisterComponent<TooltipView>();
    RegisterComponent<SkillUpgradeView>();
    RegisterPopup<UIPopupSkillUpgradeDetailView>();
    RegisterScreen<UICardAdvancedController, UICardAdvancedView>(container);
    RegisterComponent<UICardAdvanceList>();
    RegisterComponent<UIAdvancedCardIcon>();
    RegisterComponent<CardAdvancedMaterial>();
    RegisterComponent<CardAdvancedPreview>();
    RegisterPopup<UIPopupCardAutoAdvancedView>();
    RegisterComponent<UICardAdvancedItem>();
}

}  // namespace VelmorGames
