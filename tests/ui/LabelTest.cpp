/*
 * Tests how label texts are formed from numbers, prices, long strings, times and colours, and how
 * a countdown writes its label. The text functions are static and checked by tables of input and
 * result. The countdown tests drive the platform's clock and count how often the end is reported.
 */
#include <gmock/gmock.h>

#include "ui/WidgetFixture.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

using Labels = WidgetTest;

TEST_F(Labels, ShortenNumbersAndWarnOfPrices) {
    // Numbers are shortened from 10'000 on, to K below 10'000'000 and to M from there. The rest is
    // cut, not rounded, so 15'999 gives 15K; the negative number stays as it is.
    const std::pair<int64_t, const char*> numbers[] = {
        {9'999, "9999"},      {10'000, "10K"},     {15'999, "15K"},
        {9'999'999, "9999K"}, {10'000'000, "10M"}, {-20'000, "-20000"},
    };
    for (const auto& [number, text] : numbers)
        EXPECT_EQ(LabelTextX::Format(number), text);

    struct Case {
        int64_t m_owned;
        double m_cost;
        CostLook m_look;
        const char* m_text;
    };
    // A price above what is owned turns red. Alone it is rounded up, 99.5 to 100; beside the owned
    // amount it keeps its fraction, and the red falls on the amount. The last row needs more
    // precision than float has, which would round 30'000'001 to 30'000'000 and make it look
    // affordable.
    const Case cases[] = {
        {100, 120, {}, "<color=#FE5F60>120</color>"},
        {150, 120, {}, "120"},
        {99, 99.5, {}, "<color=#FE5F60>100</color>"},
        {100, 99.5, {}, "100"},
        {100, 120, {.m_showOriginalCost = true}, "<color=#FE5F60>100</color>/120"},
        {100, 1.5, {.m_showOriginalCost = true}, "100/1.5"},
        {25'000, 12'000, {.m_format = true, .m_showOriginalCost = true}, "25K/12K"},
        {5, 7, {.m_symbol = "$"}, "<color=#FE5F60>$7</color>"},
        {30'000'000, 30'000'001, {}, "<color=#FE5F60>30000001</color>"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(LabelTextX::CostText(c.m_owned, c.m_cost, c.m_look), c.m_text);
}

TEST_F(Labels, CutTextsByCharacters) {
    struct Case {
        const char* m_text;
        int m_length;
        const char* m_result;
    };
    // Spaces left at the cut are dropped: four characters of the first text are "ab" and two
    // spaces, giving "ab...". Empty text and lengths of 0 or below give the mark alone.
    const Case cases[] = {
        {"ab  efgh", 4, "ab..."},    {"abc", 4, "abc"},          {"abcd", 4, "abcd"}, {"", 4, "..."},
        {"勇者之家", 4, "勇者之家"}, {"勇者之家", 2, "勇者..."}, {"abc", 0, "..."},   {"abc", -1, "..."},
    };
    for (const Case& c : cases)
        EXPECT_EQ(LabelTextX::GetTextTruncateResult(c.m_text, c.m_length, "..."), c.m_result) << c.m_text;
    EXPECT_EQ(LabelTextX::GetTextTruncateResult("勇者之家", 8, "~", true), "勇者之家~") << "12 bytes";
}

TEST_F(Labels, TellTimeAndColours) {
    EXPECT_EQ(LabelTextX::RemainingTime(7'200'000), "02:00:00");
    EXPECT_EQ(LabelTextX::RemainingTime(((26 * 60 + 3) * 60 + 4) * 1000), "1d 2h 3m 4s");
    EXPECT_EQ(LabelTextX::RemainingTime(0), "");
    const TimeSpan day = TimeSpan::FromSeconds(26 * 3600 + 3 * 60 + 4);
    EXPECT_EQ(LabelTextX::Countdown(day), "1 d 2 h");
    EXPECT_EQ(LabelTextX::Countdown(day, 2), "26:03:04");
    // Channels are limited to 0..1 and rounded: 0.5 gives 127.5, written as 80, and 2 gives FF.
    // GetString writes no alpha.
    EXPECT_EQ(LabelTextX::ToColor("a", {1, 0.5f, 0, 2}), "<color=#FF8000FF>a</color>");
    EXPECT_EQ(LabelTextX::GetString("a", {0, 0, 1, 0}), "<color=#0000FF>a</color>");
}

class Countdown : public WidgetTest {
protected:
    Countdown() {
        SceneObject* const object = SceneObject::CreateUi("timer", m_canvas);
        m_label = SceneObject::CreateUi("txtTimer", object)->Add<Label>();
        m_timer = object->Add<UIUpdateTimerUTC>();
        Templates::FillLinks(m_timer);
        m_timer->OnTimerEnd = [this](UIUpdateTimerUTC&) { ++m_ends; };
        // A marker text, so a test can tell whether the timer has written to the label.
        m_label->SetText("before");
    }
    void Begin(int64_t seconds) {
        // The end is given in milliseconds and must be set before BeginUpdate; negative seconds
        // put it in the past.
        m_timer->SetEndTimeFromUTC(TimerUtil::CurDateTimeUnix() + seconds * 1000);
        m_timer->BeginUpdate();
    }

    Label* m_label;
    UIUpdateTimerUTC* m_timer;
    int m_ends = 0;
};

TEST_F(Countdown, CountsDownToItsEndOnce) {
    Begin((26 * 60 + 3) * 60 + 4);
    EXPECT_EQ(m_label->Text(), "26:03:04");
    Begin(2);  // another end takes the place of the first
    // With 0.9 s left the label says 1: seconds are rounded up.
    m_game.m_platform.Run(1.1f);
    EXPECT_EQ(m_label->Text(), "00:00:01");
    m_game.m_platform.Run(3);
    EXPECT_EQ(m_label->Text(), "");
    EXPECT_EQ(m_ends, 1);
    m_label->SetText("before");
    // An end already past is reported at once but leaves the label's text alone.
    Begin(-5);
    EXPECT_EQ(m_label->Text(), "before");
    EXPECT_EQ(m_ends, 2);
}

TEST_F(Countdown, MayBeStoppedOrStartedAgainFromItsEnd) {
    m_timer->OnGetDateString = [](TimeSpan left) { return std::to_string(left.MsUp()); };
    Begin(2);
    EXPECT_EQ(m_label->Text(), "2000");
    m_timer->EndUpdate();
    m_game.m_platform.Run(3);
    EXPECT_EQ(m_label->Text(), "2000");
    EXPECT_EQ(m_ends, 0);

    m_timer->OnTimerEnd = [this](UIUpdateTimerUTC&) {
        // The handler starts the timer again from inside its own call, twice; the third end starts
        // nothing, so ten seconds yield exactly three.
        if (++m_ends < 3) Begin(1);
    };
    Begin(1);
    m_game.m_platform.Run(10);
    EXPECT_EQ(m_ends, 3);
}

}  // namespace
}  // namespace VelmorGames
