/*
 * Asks whether to pay a number of crystals, and shows how many the player has. Bind sets up the
 * buttons, while DoArrange writes the balance and the question. Nothing is spent or compared here:
 * the popup only answers OK or Cancel, and the opener acts on that.
 */
#include "ui/popups/UIPopupCrystalCost.h"

#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"

namespace VelmorGames {

void UIPopupCrystalCostView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, txtConent, txtCurrentCrystal, btnConfirm, btnCancel);
    VELMOR_HANDLERS(d, OnClickConfirm, OnClickCancel);
}

void UIPopupCrystalCostView::Bind() {
    UIPopupViewBase::Bind();
    btnConfirm->SetText(LanguageManager::GetText(LanguageManager::BUTTON_CONFIM));
    btnCancel->SetText(LanguageManager::GetText(LanguageManager::BUTTON_CANCEL));
    btnConfirm->Object()->SetActive(!Model()->HideConfirmButton);
    if (!Model()->HideConfirmButton) return;
    // Cancel stands alone now, so it moves to the middle and keeps its height.
    Vec3 middle = btnCancel->Object()->LocalPosition();
    middle.x = 0;
    btnCancel->Object()->SetLocalPosition(middle);
}

void UIPopupCrystalCostView::DoArrange() {
    UIPopupViewBase::DoArrange();
    const UIPopupCrystalCostViewModel& model = *Model();
    const Me* const me = Me::Instance();
    txtCurrentCrystal->SetText(std::to_string(me ? me->PlayerInfo->Crystal() : 0));
    const std::string pattern = model.ContentTextID >= 1 ? LanguageManager::GetText(model.ContentTextID)
                                                         : LanguageManager::GetText(model.ContentTextKey);
    // A pattern "{0} for {1}?" with a cost of 50 and the extra text "a key" becomes "50 for a
    // key?".
    txtConent->SetText(model.ExtText.empty() ? Format(pattern, model.CostCrystal)
                                             : Format(pattern, model.CostCrystal, model.ExtText));
}

}  // namespace VelmorGames
