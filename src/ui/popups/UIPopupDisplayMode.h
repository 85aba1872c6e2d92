/*
 * Declares a popup with three toggles and one answer. Its view model has no fields and
 * OnConfirmClick sets just OK, so the choice made on the toggles doesn't reach the opener.
 */
#pragma once

#include "ui/core/UIPopupView.h"

namespace platform {
class Toggle;
}

namespace VelmorGames {

// The quality of the pictures. It changes no setting.
class UIPopupDisplayModeViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupDisplayModeViewModel);
};

class UIPopupDisplayModeView : public UIPopupViewBase<UIPopupDisplayModeViewModel> {
    VELMOR_CLASS(UIPopupDisplayModeView);

    void Describe(Description& d) override;
    void OnConfirmClick() { SetResult(DialogResult::OK); }

protected:
    void Bind() override;

private:
    Link<platform::Toggle> tglHigh, tglMiddle, tglLow;
};

}  // namespace VelmorGames
