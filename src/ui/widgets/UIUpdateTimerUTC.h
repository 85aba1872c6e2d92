#pragma once

#include <functional>
#include <string>

#include "framework/PlatformNames.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// A label that counts down to a moment of the server's time, once a second: "26:03:04". Start it again with
// another end as often as you like.
class UIUpdateTimerUTC : public Component {
    VELMOR_CLASS(UIUpdateTimerUTC);

    using GetDateString = std::function<std::string(TimeSpan left)>;
    GetDateString OnGetDateString;                      // writes the time in another way
    static std::string DaysAndHours(TimeSpan left);     // "1 d 3 h", from the last day on "02:05:09"
    std::function<void(UIUpdateTimerUTC&)> OnTimerEnd;  // may start it again

    void SetEndTimeFromUTC(int64_t tick) { m_end = tick; }  // Unix milliseconds
    void SetEndTimeFromServerUTC(const DateTime& d) { m_end = d.ToUnixMs(); }
    int64_t EndUTCTime() const { return m_end; }
    // Less than nothing once it is over.
    TimeSpan GetRestTime() const;

    // Calls OnTimerEnd at once when the end is past.
    void BeginUpdate();
    // The labels keep what they show, and no end is reported.
    void EndUpdate();
    // Other words in place of the time, until the next second that is counted.
    void SetText(const std::string& text) const;
    void CallEndTime();

    void Describe(Description& d) override;

private:
    void Update();

    Link<platform::Label> txtTimer, txtTimerPro;  // both optional
    int64_t m_end = 0;
    Subscription _timer;
};

}  // namespace VelmorGames
