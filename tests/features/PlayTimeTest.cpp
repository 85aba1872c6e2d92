/*
 * Runs the play time rules inside a booted game and checks who may enter, play on or pay, and
 * which popup says so. A test sets the clock and the period in which the rules apply, names a
 * holder, sends age, spending and played time as the server would, and then asks
 * AntiAddictionManager. Message() reads the open popups and disposes of them, so each call reports
 * only what came up since the one before. The last part tests the reading of identity numbers
 * without any game.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/playtime/AntiAddictionManager.h"
#include "framework/KernelFixture.h"
#include "framework/services/TimerUtil.h"
#include "platform/store/Store.h"
#include "session/model/Me.h"
#include "ui/RegisterScreens.h"
#include "ui/core/Screens.h"
#include "ui/core/UIViewManager.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {
namespace {

using Range = AuthAgeRangeEnum;
using testing::HasSubstr;
using testing::Not;

constexpr const char* IDENTITY = "110101200603070010";  // of somebody born on the seventh of March 2006
constexpr int MS_A_MINUTE = 60'000;

// The rules are in force, and it is a Thursday in March 2024, three in the afternoon.
class PlayTime : public RegistryTest {
protected:
    PlayTime() {
        RegisterScreenFramework();
        RegisterScreenControllers(GameKernel::Container());
        m_game.Add<AssetManager>();
        m_game.Add<UIViewManager>();
        m_rules = m_game.Add<AntiAddictionManager>();
        m_game.Boot();
        Me::Create();
        Me::Instance()->ID = "robin";
        // SetOpen reckons from the current server time, so the hour has to be set first. Whoever
        // moves the clock later must call it again if the rules are still to apply.
        SetHour(15, 0);
        SetOpen(true);
    }
    ~PlayTime() override {
        Me::Destroy();
        TimerUtil::Reset();
    }

    static void SetHour(int hour, int minute) {
        const platform::DateTime time{2024, 3, 14, hour, minute};
        // The hour is meant as local time, so the offset is taken off to get the same hour on a
        // machine in any time zone.
        TimerUtil::SetServerTimeInfo(time.ToUnixMs() - platform::Application::UtcOffsetMs(), 0);
    }
    static void SetOpen(bool isOpen) {
        Me::Instance()->Events.OpenInfos = {
            {.Type = Protocol::OperateTypeEnum::RealNameAuth,
             .OverTime = TimerUtil::CurDateTimeUnix() + (isOpen ? MS_A_MINUTE : -1)}};
    }
    void Identify(int age, int month = 0, int minutes = 0) {
        // Reset drops the holder before, along with the note that something has been said already.
        // The number alone would make an adult, yet with false as the third argument the age sent
        // by Count decides.
        m_rules->Reset();
        m_rules->UpdateAuthData(IDENTITY, "罗宾", false);
        Count(age, month, minutes);
    }
    void Count(int age, int month, int minutes, bool isHoliday = false) {
        m_rules->UpdateAuthData(Protocol::S2CPlayerRealNameAuthNtf{
            .DaliyTime = minutes * MS_A_MINUTE, .IsHoliday = isHoliday, .Age = age, .MonthCharge = month});
    }
    // What the player has been told since the last time; "" for nothing.
    static std::string Message() {
        std::string text;
        // The list is copied, so the loop can dispose of popups whatever that does to the
        // controller's own list.
        const auto popups = UIMessageBoxController::Current().MessageBoxViewModels();
        for (const auto& popup : popups) {
            const auto* const notice =
                dynamic_cast<const UIPopupConfirmViewModel*>(popup->ContentViewModel.get());
            // A notice tells its content key followed by its confirm key, any other popup its
            // name. The expected texts rely on one of the two keys being empty.
            text += notice ? notice->ContentTextKey + notice->ConfirmTextKey : popup->PopupName;
            popup->Dispose();
        }
        return text;
    }

    KernelFixture m_game;
    AntiAddictionManager* m_rules = nullptr;
};

TEST_F(PlayTime, LimitsWhatTheYoungSpend) {
    // Under 8 nothing may be bought. From 8 to 15 the limits are 50 at once and 200 a month, so
    // 150 + 50 passes and 151 + 50 does not. At 16 and 17 they are 100 and 400: 300 + 100 passes,
    // 350 + 60 does not. From 18 there is no limit, and a price that is no number is let through.
    constexpr struct {
        int m_age, m_month;
        const char* m_price;
        const char* m_message;  // null: it may be bought
    } CASES[] = {
        {7, 0, "1", "UNDER_AGE"},
        {8, 150, "50", nullptr},
        {15, 150, "50.5", "OVER_RECHARGE_PER"},
        {15, 151, "50", "OVER_RECHARGE_MONTH"},
        {16, 300, "100", nullptr},
        {17, 0, "100.01", "OVER_RECHARGE_PER1"},
        {17, 350, "60", "OVER_RECHARGE_MONTH1"},
        {18, 100'000, "648", nullptr},
        {8, 0, "free", nullptr},
    };
    for (const auto& c : CASES) {
        SCOPED_TRACE(Format("{0} years, {1} this month, {2}", c.m_age, c.m_month, c.m_price));
        Identify(c.m_age, c.m_month);
        // True means that the purchase may go on.
        EXPECT_EQ(!c.m_message, m_rules->DetectGameCharge(c.m_price));
        EXPECT_EQ(c.m_message ? std::string("UI_REALNAME_AUTH_MSG_") + c.m_message : "", Message());
    }
    // Outside of that time nobody is told why.
    SetOpen(false);
    Identify(7);
    EXPECT_FALSE(m_rules->DetectGameCharge("1"));
    EXPECT_EQ("", Message());
}

TEST_F(PlayTime, SendsTheYoungToBed) {
    // Twelve-year-olds are kept out from 22:00 until 8:00, and both edges are tested to the
    // minute. An age of 0 means that none is known, and that doesn't send anybody to bed.
    constexpr struct {
        int m_age, m_hour, m_minute;
        bool m_mayPlay;
    } CASES[] = {{12, 21, 59, true}, {12, 22, 0, false}, {12, 7, 59, false},
                 {12, 8, 0, true},   {18, 23, 0, true},  {0, 23, 0, true}};
    for (const auto& c : CASES) {
        SCOPED_TRACE(Format("{0} years at {1}:{2}", c.m_age, c.m_hour, c.m_minute));
        SetHour(c.m_hour, c.m_minute);
        // The period ends a minute after it was set, so it has to move along with the clock.
        SetOpen(true);
        Identify(c.m_age);
        EXPECT_EQ(c.m_mayPlay, m_rules->EnterCheck());
        EXPECT_EQ(c.m_mayPlay ? "" : "UI_ANTI_ADDICTION_MSG_UNDER_AGE_ATNIGHT_CONTROL_TIME", Message());
        EXPECT_EQ(c.m_mayPlay, m_rules->EnterCheck()) << "whoever has been told may not come in for that";
        // Its scene goes, and the message with it.
        const auto popups = UIMessageBoxController::Current().MessageBoxViewModels();
        // After this the refusal can't rest on a popup that is still open; CheckGameTime has to
        // find the reason anew.
        for (const auto& popup : popups) {
            popup->DialogResultProperty.Set(DialogResult::Close);
            popup->CloseCmd.Execute(popup.get());
            popup->Dispose();
        }
        EXPECT_EQ(c.m_mayPlay, m_rules->CheckGameTime());
        // Throws away what CheckGameTime has just said, so that the next row starts without
        // popups.
        Message();
    }
}

TEST_F(PlayTime, EndsWhenTheDaysTimeIsUsedUp) {
    // The limit is 90 minutes on a normal day and 180 on a holiday, and reaching it exactly is
    // already too much. Unlike at night, an unknown age of 0 counts as young here.
    constexpr struct {
        int m_age, m_minutes;
        bool m_isHoliday, m_mayPlay;
    } CASES[] = {{12, 89, false, true},  {12, 90, false, false}, {12, 90, true, true},
                 {12, 180, true, false}, {18, 900, false, true}, {0, 90, false, false}};
    for (const auto& c : CASES) {
        SCOPED_TRACE(Format("{0} years, {1} minutes", c.m_age, c.m_minutes));
        Identify(c.m_age);
        // A second report, because Identify can't say that it is a holiday.
        Count(c.m_age, 0, c.m_minutes, c.m_isHoliday);
        EXPECT_EQ(c.m_mayPlay, m_rules->CheckGameTime());
        EXPECT_EQ(c.m_mayPlay ? "" : "UI_ANTI_ADDICTION_MSG_UNDER_AGE_IN_CONTROL_TIME", Message());
        // True here doesn't mean that there is time left: after the one refusal later calls pass
        // in silence.
        EXPECT_TRUE(m_rules->CheckGameTime()) << "is said once";
        EXPECT_EQ("", Message());
    }
    // A guest may try the game for an hour.
    m_rules->Reset();
    // Without name and number, and with true as the third argument, the player counts as a guest.
    // The message then offers the way to identify oneself.
    m_rules->UpdateAuthData("", "", true);
    Count(0, 0, 59);
    EXPECT_TRUE(m_rules->CheckGameTime());
    Count(0, 0, 60);
    EXPECT_FALSE(m_rules->CheckGameTime());
    EXPECT_EQ("UI_REALNAME_AUTH_BUTTON_TEXT_GO_AUTH", Message());
}

TEST_F(PlayTime, AsksWhoSaysNothingAndBelievesACheckedNumber) {
    // The age of 40 doesn't help: as long as no holder is named, entering brings up the form.
    Count(40, 0, 0);  // whose they are nobody knows
    EXPECT_FALSE(m_rules->EnterCheck());
    EXPECT_EQ("UIPopupRealNameAuth", Message());
    m_rules->UpdateAuthData(IDENTITY, "罗宾");
    EXPECT_EQ(Range::Adult, m_rules->AuthInfo->AgeRange) << "eighteen last week";
    // An age of 0 leaves the range found from the number alone, while the month's spending is
    // still taken over. As an adult the player may then spend 648 on top of 500.
    Count(0, 500, 10);
    EXPECT_EQ(Range::Adult, m_rules->AuthInfo->AgeRange);
    EXPECT_EQ(500, m_rules->AuthInfo->MonthCharge);
    EXPECT_TRUE(m_rules->EnterCheck());
    EXPECT_TRUE(m_rules->DetectGameCharge("648"));
    // Outside the period even a player without a holder may enter.
    SetOpen(false);
    m_rules->Reset();
    EXPECT_TRUE(m_rules->EnterCheck());
}

TEST_F(PlayTime, KeepsTheHolderInTheStoreAndOutOfTheLog) {
    using Type = AntiAddictionManager::AuthTypeEnum;
    // -98 turns down the name, which is in Latin letters, and -99 the number, whose last digit
    // doesn't fit. 0 means that both were accepted.
    EXPECT_EQ(-98, m_rules->SetAuthInfo("Robin", IDENTITY));
    EXPECT_EQ(-99, m_rules->SetAuthInfo("罗宾", "110101200603070019"));
    EXPECT_EQ(0, m_rules->SetAuthInfo("罗宾", IDENTITY));
    // The key ends in the player's ID. A comma would show that the fields were stored in plain
    // text, as they are in the older form used further down.
    const std::string stored = platform::Store::GetText("RealNameAuth_robin");
    EXPECT_THAT(stored, Not(testing::AnyOf(testing::IsEmpty(), HasSubstr(","), HasSubstr(IDENTITY))));

    // Where the game counts by itself, it goes on from there.
    m_rules->Reset();
    m_rules->AuthType = Type::InGameWithoutRealName;
    // In this mode the result is 1 and the holder counts as identified at once, without a reply
    // from the server.
    EXPECT_EQ(1, m_rules->SetAuthInfo("罗宾", IDENTITY));
    EXPECT_TRUE(m_rules->IsAuthAccount());
    EXPECT_EQ("罗宾", m_rules->AuthInfo->Name);
    EXPECT_EQ(IDENTITY, m_rules->AuthInfo->IdCard);
    EXPECT_EQ(Range::Adult, m_rules->AuthInfo->AgeRange);

    // One from before it was enciphered; then a damaged one.
    platform::Store::SetText("RealNameAuth_robin", Format("罗宾,110101201403070014,70,{0},x,Adult,True",
                                                          TimerUtil::CurDateTimeUnix()));
    // Clears the memory but not the store, so the next question has to read the entry again.
    m_rules->Reset();
    EXPECT_TRUE(m_rules->IsAuthAccount());
    EXPECT_EQ(70, m_rules->AuthInfo->GameTime);
    // The entry says Adult, but the number belongs to somebody born in March 2014, who is ten. The
    // number wins.
    EXPECT_EQ(Range::Junior, m_rules->AuthInfo->AgeRange);
    EXPECT_TRUE(m_rules->EnterCheck());
    SetHour(15, 6);
    // Play began at 15:00 and it is now 15:06. Moving the start back by four minutes makes ten,
    // which added to the stored 70 gives 80.
    m_rules->EnterGameTime -= 4 * MS_A_MINUTE;
    m_rules->CheckGameTime(false);
    EXPECT_THAT(platform::Store::GetText("RealNameAuth_robin"), Not(HasSubstr(",")))
        << "the next minute enciphers it";
    EXPECT_EQ(80, m_rules->AuthInfo->GameTime);
    platform::Store::SetText("RealNameAuth_robin", "bm9uc2Vuc2U=");
    m_rules->Reset();
    // An entry that can't be read counts as no holder and must not stop the game.
    EXPECT_FALSE(m_rules->IsAuthAccount());
    // Comes last, to cover the lines logged by all the steps above. Both numbers used here begin
    // with the digits searched for.
    for (const platform::LogKind kind :
         {platform::LogKind::Plain, platform::LogKind::Warning, platform::LogKind::Error}) {
        for (const std::string& line : m_game.m_platform.Log.Lines(kind)) {
            EXPECT_THAT(line, Not(HasSubstr("罗宾")));
            EXPECT_THAT(line, Not(HasSubstr("1101012")));
        }
    }
}

TEST(IdentityRules, ReadNumbers) {
    // The two answers are independent: a wrong last digit fails CheckId but still gives an age
    // range, because that needs only the date of birth. One day short of eighteen is still Nonage.
    // Numbers of 15 digits have a two-digit year, here 1990, and no check digit; a month 13 or a
    // length of 17 gives None.
    constexpr struct {
        const char* m_id;
        bool m_isRight;
        Range m_range;
    } CASES[] = {
        {"110101200603070010", true, Range::Adult},   // eighteen last week
        {"110101200603070019", false, Range::Adult},  // another last digit
        {"11010120060307007X", true, Range::Adult},
        {"110101200603150018", false, Range::Nonage},  // tomorrow
        {"990101200603070018", false, Range::Adult},   // no such province
        {"11010120060230001X", false, Range::None},    // no such day
        {"110101900307001", true, Range::Adult},
        {"110101901307001", false, Range::None},
        {"", false, Range::None},
        {"11010120060307001", false, Range::None},
    };
    for (const auto& c : CASES) {
        EXPECT_EQ(c.m_isRight, IdentityRules::CheckId(c.m_id)) << c.m_id;
        // The day is handed in, so this test needs neither the fixture nor the server clock.
        EXPECT_EQ(c.m_range, IdentityRules::AgeRangeOf(c.m_id, platform::DateTime{2024, 3, 14})) << c.m_id;
    }
}

}  // namespace
}  // namespace VelmorGames
