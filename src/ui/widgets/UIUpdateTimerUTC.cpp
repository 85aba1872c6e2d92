#include "ui/widgets/UIUpdateTimerUTC.h"

#include "framework/services/LanguageManager.h"
#include "framework/util/Format.h"
#include "framework/util/Split.h"
#include "platform/ui/Label.h"

namespace VelmorGames {

void UIUpdateTimerUTC::Describe(Description& d) {
    d.Link("txtTimer", txtTimer, Optional).Link("txtTimerPro", txtTimerPro, Optional);
}

TimeSpan UIUpdateTimerUTC::GetRestTime() const {
    return TimeSpan::FromMs(m_end - TimerUtil::CurDateTime().ToUnixMs());
}

std::string UIUpdateTimerUTC::DaysAndHours(TimeSpan left) {
    const int seconds = static_cast<int>(left.Us() / 1'000'000), hours = seconds / 3600;
    if (hours < 24) return TimerUtil::FormatHMS(hours, seconds / 60 % 60, seconds % 60);
    constexpr size_t DAYS = 1, HOURS = 2;
    const std::vector<std::string> units = Split(LanguageManager::GetText("COMMON_TIME_UNIT"), '|');
    const auto unit = [&units](size_t i) { return i < units.size() ? units[i] : ""; };
    return Format("{0} {1} {2} {3}", hours / 24, unit(DAYS), hours % 24, unit(HOURS));
}

void UIUpdateTimerUTC::BeginUpdate() {
    _timer.End();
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
        Show("");
        return CallEndTime();
    }
    const int64_t seconds = left.Us() / 1'000'000;
    Show(OnGetDateString
             ? OnGetDateString(left)
             : TimerUtil::FormatHMS(static_cast<int>(seconds / 3600), static_cast<int>(seconds / 60 % 60),
                                    static_cast<int>(seconds % 60)));
}

void UIUpdateTimerUTC::Show(const std::string& text) const {
    if (txtTimer) txtTimer->SetText(text);
    if (txtTimerPro) txtTimerPro->SetText(text);
}

}  // namespace VelmorGames
