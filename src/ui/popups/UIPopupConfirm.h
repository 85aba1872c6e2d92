#pragma once

#include <string>

#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class Label;
}  // namespace platform

namespace VelmorGames {

// A question or a notice. Of the texts, a ready one goes before one by its number, and that before a key.
class UIPopupConfirmViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupConfirmViewModel);

    int SortingLayer = 0;  // set by some openers, not read
    std::string Title, Content;
    int TitleTextID = 0, ContentTextID = 0;
    std::string ContentTextKey;
    std::string ConfirmTextKey;  // of the OK button
    std::string CancelTextKey;
    bool SuggestsCancel = false;  // it is the golden one then
    bool HideCancelButton = false;
    bool HideOKButton = false;
    std::string StrContentText;  // wins over every other content
};

// Answers OK, Cancel, or Close by the frame.
class UIPopupConfirmView : public UIPopupViewBase<UIPopupConfirmViewModel> {
    VELMOR_CLASS(UIPopupConfirmView);

    void Describe(Description& d) override;
    void OnClickCancel() { SetResult(DialogResult::Cancel); }
    void OnClickConfirm() { SetResult(DialogResult::OK); }
    void Close() { SetResult(DialogResult::Cancel); }

protected:
    void Bind() override;

private:
    Link<platform::Label> txtTitle, txtConent;
    Link<platform::Button> btnCancel, btnOK;
};

}  // namespace VelmorGames
