#pragma once

#include <string>

#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class Label;
}  // namespace platform

namespace VelmorGames {

// Whether the player will pay so many crystals.
class UIPopupCrystalCostViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupCrystalCostViewModel);

    int CostCrystal = 0;
    int ContentTextID = 0;  // else the key's text; both get the cost as {0}
    std::string ContentTextKey;
    std::string ExtText;  // {1}, unless empty
    bool HideConfirmButton = false;
};

class UIPopupCrystalCostView : public UIPopupViewBase<UIPopupCrystalCostViewModel> {
    VELMOR_CLASS(UIPopupCrystalCostView);

    void Describe(Description& d) override;
    void OnClickConfirm() { SetResult(DialogResult::OK); }
    void OnClickCancel() { SetResult(DialogResult::Cancel); }

protected:
    void Bind() override;
    void DoArrange() override;

private:
    Link<platform::Label> txtConent, txtCurrentCrystal;
    Link<platform::Button> btnConfirm, btnCancel;
};

}  // namespace VelmorGames
