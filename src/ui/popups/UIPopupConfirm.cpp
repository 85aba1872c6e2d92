/*
 * Shows a question or a notice and answers with the button pressed. Bind does all the work: it
 * chooses the texts from the model, hides what isn't wanted, may trade the looks of the two
 * buttons, and subscribes to their clicks. The clicks and the frame's Close end in SetResult,
 * where Close counts as Cancel.
 */
#include "ui/popups/UIPopupConfirm.h"

#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"

namespace VelmorGames {
namespace {

// A number counts from 1 on, so the model's default of 0 falls through to the key; with no key
// either, the text is empty and Bind hides an empty title.
std::string ChooseText(const std::string& ready, int textId, const std::string& key) {
    if (!ready.empty()) return ready;
    if (textId >= 1) return LanguageManager::GetText(textId);
    return key.empty() ? "" : LanguageManager::GetText(key);
}

}  // namespace

void UIPopupConfirmView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, txtTitle, txtConent, btnCancel, btnOK);
    VELMOR_HANDLERS(d, Close);
}

void UIPopupConfirmView::Bind() {
    UIPopupViewBase::Bind();
    const UIPopupConfirmViewModel& model = *Model();
    txtTitle->SetText(ChooseText(model.Title, model.TitleTextID, ""));
    txtTitle->Object()->SetActive(!txtTitle->Text().empty());
    txtConent->SetText(!model.StrContentText.empty()
                           ? model.StrContentText
                           : ChooseText(model.Content, model.ContentTextID, model.ContentTextKey));
    btnOK->SetText(
        LanguageManager::GetText(model.ConfirmTextKey.empty() ? "BUTTON_CONFIRM" : model.ConfirmTextKey));
    btnCancel->SetText(
        LanguageManager::GetText(model.CancelTextKey.empty() ? "BUTTON_CANCEL" : model.CancelTextKey));
    btnCancel->Object()->SetActive(!model.HideCancelButton);
    btnOK->Object()->SetActive(!model.HideOKButton);
    btnOK->SetBack(model.HideCancelButton);  // a notice has one way out
    if (model.SuggestsCancel) {
        // OK's size is kept first, because the next line overwrites it before Cancel can take it
        // over.
        const Vec2 wide = btnOK->GetRect()->Size();
        btnOK->GetRect()->SetSize(btnCancel->GetRect()->Size());
        btnCancel->GetRect()->SetSize(wide);
        btnOK->SetStyle("button.secondary");
        btnCancel->SetStyle("button.primary");
        btnOK->Object()->SetSiblingIndex(btnCancel->Object()->SiblingIndex());
    }

    btnCancel->Clicked.Subscribe([this] { OnClickCancel(); }).EndWith(Bindings());
    btnOK->Clicked.Subscribe([this] { OnClickConfirm(); }).EndWith(Bindings());
}

}  // namespace VelmorGames
