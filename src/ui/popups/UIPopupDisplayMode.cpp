/*
 * Offers three toggles and turns tglHigh on at each Bind; confirming answers OK without reading
 * which one is on.
 */
#include "ui/popups/UIPopupDisplayMode.h"

#include "platform/ui/Toggle.h"
#include "ui/core/Links.h"

namespace VelmorGames {

void UIPopupDisplayModeView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, tglHigh, tglMiddle, tglLow);
    VELMOR_HANDLERS(d, OnConfirmClick);
}

void UIPopupDisplayModeView::Bind() {
    UIPopupViewBase::Bind();
    tglHigh->SetOn(true);
}

}  // namespace VelmorGames
