/*
 * Gives shop pages two clocks: a countdown to the end of an offer, and a queue that spaces out
 * calls so that rows come in one by one. The help button is hidden on binding and stays so until a
 * page shows it.
 */
#include "features/shop/UIShopComponentBase.h"

#include <algorithm>

#include "platform/time/Time.h"
#include "platform/ui/Button.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

void UIShopComponentBase::Describe(Description& d) {
    d.Link("btnHelp", btnHelp, Optional).Handler("ShowHelp", &UIShopComponentBase::ShowHelp);
}

void UIShopComponentBase::Bind() {
    SetShown(btnHelp, false);
}

void UIShopComponentBase::CountDown(UIUpdateTimerUTC& timer, int64_t end, std::function<void()> ended) {
    constexpr int DAYS_FROM = 2, ENDLESS = 365;
    SceneObject* const words = timer.Object()->Parent()->FindPath("label");
    timer.OnGetDateString = [words = Ref<SceneObject>(words)](TimeSpan left) {
        // Worked out anew for each text: above 365 days the label is hidden and no end is named,
        // at 365 or less the time counts down.
        const bool isEndless = left > TimeSpan::FromMs(ENDLESS * TimerUtil::DAY_MS);
        SetShown(words.Get(), !isEndless);  // "ends in"
        return isEndless ? LanguageManager::GetText("TEXT_NO_EVENT_LIMIT")
                         : LabelTextX::Countdown(left, DAYS_FROM);
    };
    timer.OnTimerEnd = [ended = std::move(ended)](UIUpdateTimerUTC&) { ended(); };
    timer.SetEndTimeFromUTC(end);
    timer.Object()->Parent()->SetActive(true);
    timer.BeginUpdate();
}

void UIShopComponentBase::OneAfterAnother(std::function<void()> make) {
    constexpr auto INTERVAL = platform::TimeSpan::FromMs(30);
    const platform::TimeSpan now = Time::Real();
    // Three calls at one moment wait 0, 30 and 60 ms; after a pause the next one goes at once.
    m_lastTime = std::max(now, m_lastTime + INTERVAL);
    After(this, (m_lastTime - now).Seconds(), std::move(make)).EndWith(Bindings());
}

}  // namespace VelmorGames
