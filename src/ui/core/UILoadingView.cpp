/*
 * Drives the loading screen: shows or hides it, picks a random tip and displays the progress. Time
 * accumulates in OnUpdate, and Show uses it to decide whether the present tip has been up long
 * enough to be replaced.
 */
#include "ui/core/UILoadingView.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "platform/app/Random.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"

namespace VelmorGames {
namespace {

constexpr float SECONDS_TO_READ = 4;

}  // namespace

void UILoadingView::Describe(Description& d) {
    VELMOR_LINKS(d, textTips, textProgress, progressor);
}

void UILoadingView::Show() {
    Object()->SetActive(true);
    // Most loads are shorter than that: the next one goes on with the same tip, perhaps in another language.
    if (m_tipSeconds >= SECONDS_TO_READ) ShowAnotherTip();
    // Fetches the text anew on each Show, even for an unchanged tip; an id of zero means none has
    // been picked.
    if (m_tipText) textTips->SetText(LanguageManager::GetText(m_tipText));
}

void UILoadingView::OnUpdate() {
    m_tipSeconds += Time::UnscaledDelta().Seconds();
}

void UILoadingView::ShowAnotherTip() {
    const Template::TipTemplate* const tip =
        ConfigManager::Instance().GetRandomTipTemplate([](int32_t count) { return Random::Range(0, count); });
    if (tip) {
        m_tipText = tip->TextId;
        m_tipSeconds = 0;
    } else {
        // The elapsed time isn't reset here, so the next Show tries again to find a tip.
        m_logger.Warning("TipTemplate is null");
    }
}

void UILoadingView::Hide() {
    Object()->SetActive(false);
}

void UILoadingView::SetProgress(float value) {
    // Takes a fraction, not a percentage: 0.5 reads as 50.0% and fills half the bar.
    textProgress->SetText(Format("{0:N1}%", value * 100));
    progressor->SetFill(value);
}

}  // namespace VelmorGames
