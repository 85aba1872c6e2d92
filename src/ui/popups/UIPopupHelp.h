#pragma once

#include <string>

#include "ui/core/UIPopupView.h"

namespace platform {
class Label;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

// How a screen works, in texts of the tables.
class UIPopupHelpViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupHelpViewModel);

    int TitleId = 0, DescriptionId = 0;
    std::string TitleKey;  // in place of the title's number
    std::string Ext;       // follows the description
};

class UIPopupHelpView : public UIPopupViewBase<UIPopupHelpViewModel> {
    VELMOR_CLASS(UIPopupHelpView);

    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    Link<platform::Label> textTitle, textDescription;
    Link<platform::ScrollView> srContent;
};

}  // namespace VelmorGames
