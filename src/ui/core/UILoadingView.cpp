#include "ui/core/UILoadingView.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "platform/app/Random.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

namespace VelmorGames {

void UILoadingView::Describe(Description& d) {
    d.Link("textTips", textTips).Link("textProgress", textProgress).Link("progressor", progressor);
}

void UILoadingView::Show() {
    Object()->SetActive(true);
    const Template::TipTemplate* const tip =
        ConfigManager::Instance().GetRandomTipTemplate([](int32_t count) { return Random::Range(0, count); });
    if (tip) {
        textTips->SetText(LanguageManager::GetText(tip->TextId));
    } else {
        m_logger.Warning("TipTemplate is null");
    }
}

void UILoadingView::Hide() {
    Object()->SetActive(false);
}

void UILoadingView::SetProgress(float value) {
    textProgress->SetText(Format("{0:N1}%", value * 100));
    progressor->SetFill(value);
}

}  // namespace VelmorGames
