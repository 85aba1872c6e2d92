/*
 * Writes the time left until m_end into up to two labels. The end has to be set before
 * BeginUpdate, which starts a tick a second; Update takes the rest from the clock again at each
 * tick, so late ticks don't add up. At zero it stops, empties the labels and calls OnTimerEnd.
 */
#include "ui/widgets/UIUpdateTimerUTC.h"

#include "platform/ui/Label.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

void UIUpdateTimerUTC::Describe(Description& d) {
    d.Link("txtTimer", txtTimer, Optional).Link("txtTimerPro", txtTimerPro, Optional);
}

TimeSpan UIUpdateTimerUTC::GetRestTime() const {
    return TimeSpan::FromMs(m_end - TimerUtil::CurDateTime().ToUnixMs());
}

std::string UIUpdateTimerUTC::DaysAndHours(TimeSpan left) {
    return LabelTextX::Countdown(left);
}

void UIUpdateTimerUTC::BeginUpdate() {
    _timer.End();
    // An end already past leaves the labels as they are; one of exactly now goes on to Update,
    // which empties them.
    if (GetRestTime() < TimeSpan()) return CallEndTime();
    _timer = Every(this, 1, [this] { Update(); });
    Update();
}

void UIUpdateTimerUTC::EndUpdate() {
    _timer.End();
}

void UIUpdateTimerUTC::CallEndTime() {
    if (OnTimerEnd) OnTimerEnd(*this);
}

void UIUpdateTimerUTC::Update() {
    const TimeSpan left = GetRestTime();
    if (left <= TimeSpan()) {
        // First, since the handler may start it again.
        _timer.End();
        SetText("");
        return CallEndTime();
    }
    SetText(OnGetDateString ? OnGetDateString(left)
                            : TimerUtil::FormatHMS(static_cast<int>(left.Us() / 1'000'000)));
}

void UIUpdateTimerUTC::SetText(const std::string& text) const {
    if (txtTimer) txtTimer->SetText(text);
    if (txtTimerPro) txtTimerPro->SetText(text);
}

}  // namespace VelmorGames
