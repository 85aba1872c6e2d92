#include "ui/popups/UIPopupDisplayMode.h"

#include "platform/ui/Toggle.h"

namespace VelmorGames {

void UIPopupDisplayModeView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    d.Link("tglHigh", tglHigh)
        .Link("tglMiddle", tglMiddle)
        .Link("tglLow", tglLow)
        .Handler("OnConfirmClick", &UIPopupDisplayModeView::OnConfirmClick);
}

void UIPopupDisplayModeView::Bind() {
    UIPopupViewBase::Bind();
    tglHigh->SetOn(true);
}

}  // namespace VelmorGames
