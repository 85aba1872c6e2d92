/*
 * Shows a help text in a panel that shrinks to fit it. Bind writes the texts and sizes the panel,
 * and DoArrange sets the scroll position afterwards.
 */
#include "ui/popups/UIPopupHelp.h"

#include <algorithm>

#include "framework/services/LanguageManager.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "ui/core/Links.h"

namespace VelmorGames {

void UIPopupHelpView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textTitle, textDescription, srContent);
}

void UIPopupHelpView::Bind() {
    UIPopupViewBase::Bind();
    const auto& model = *Model();
    const bool hasKey = !model.TitleKey.empty();
    textTitle->SetText(hasKey ? LanguageManager::GetText(model.TitleKey)
                              : LanguageManager::GetText(model.TitleId));
    const std::string text =
        model.DescriptionId ? LanguageManager::GetText(model.DescriptionId) : std::string();
    textDescription->SetText(text + model.Ext);
    // The template's height is the greatest; what is longer scrolls.
    UiRect* const panel = Object()->Rect();
    const Vec2 window = srContent->Object()->Rect()->Size();
    // Must follow SetText, as it measures the new text. In a window 800 high, a text of 500 takes
    // 300 off the panel; one of 1000 gives -200, which counts as 0.
    const float unused = window.y - textDescription->PreferredSize(window.x).y;
    panel->SetSize({panel->Size().x, panel->Size().y - std::max(unused, 0.0f)});
}

void UIPopupHelpView::DoArrange() {
    UIPopupViewBase::DoArrange();
    srContent->SetVerticalPosition(1);
}

}  // namespace VelmorGames
