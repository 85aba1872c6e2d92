#include "ui/popups/UIPopupHelp.h"

#include "framework/services/LanguageManager.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"

namespace VelmorGames {

void UIPopupHelpView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    d.Link("textTitle", textTitle).Link("textDescription", textDescription).Link("srContent", srContent);
}

void UIPopupHelpView::Bind() {
    UIPopupViewBase::Bind();
    textTitle->SetText(LanguageManager::GetText(Model()->TitleId));
    textDescription->SetText(LanguageManager::GetText(Model()->DescriptionId) + Model()->Ext);
}

void UIPopupHelpView::DoArrange() {
    UIPopupViewBase::DoArrange();
    srContent->SetVerticalPosition(1);
}

}  // namespace VelmorGames
