/*
 * Checks the services that a running game leans on: server time, logging, assets, settings,
 * languages, sound, vibration and the calls to the publisher's SDK. Tests of services under a
 * kernel add them to a KernelFixture and call Boot when the files or stored values they need are
 * in place; the others make do with a TestPlatform. That platform stands in for the device:
 * content can be held back and let go, the clock is moved by hand, and sounds, SDK calls and log
 * lines are recorded for comparison. Much of what is tested is static, so tests put tables,
 * sources and server time back when they are done.
 */
#include <gmock/gmock.h>

#include "KernelFixture.h"
#include "framework/services/AudioManager.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "framework/services/VibrationManager.h"
#include "framework/util/Files.h"
#include "framework/util/Utils.h"
#include "platform/local/Localisation.h"
#include "platform/store/Store.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// --- Server time

constexpr int HOUR = 3'600'000;
// The server is eight hours ahead of universal time in these tests.
constexpr int ZONE = 8 * HOUR;

// Milliseconds of a date read as universal time. For a date on the server's clock, the tests
// subtract ZONE to get the moment it stands for.
int64_t At(int year, int month, int day, int hour = 0, int minute = 0) {
    return DateTime{.m_year = year, .m_month = month, .m_day = day, .m_hour = hour, .m_minute = minute}
        .ToUnixMs();
}

// Server time is static and would leak from one test into the next, so it is reset on both sides.
// The platform is a member and therefore exists during both calls.
class ServerTime : public testing::Test {
protected:
    ServerTime() { TimerUtil::Reset(); }
    ~ServerTime() override { TimerUtil::Reset(); }
    test::TestPlatform m_platform;
};

TEST_F(ServerTime, RunsOnTheTickCounter) {
    // A date can't be had before a server has told the time.
    EXPECT_THROW(TimerUtil::CurDateTime(), std::logic_error);
    TimerUtil::SetServerTimeInfo(1'700'000'000'000, ZONE);
    // The device's clock goes back by decades, yet the time goes on by exactly the 1.5 seconds
    // that were run.
    m_platform.SetLocalTime({.m_year = 1999}, 0);  // the player sets the clock back
    m_platform.Run(1.5f);
    EXPECT_EQ(TimerUtil::CurDateTimeUnix(), 1'700'000'001'500);
    // CurDateTime is in universal time: 22:13, not the 06:13 of the server's zone.
    EXPECT_EQ(TimerUtil::CurDateTime().m_hour, 22);

    // 2023-11-14 22:13:20 there is 06:13:20 on the 15th here.
    EXPECT_EQ(TimerUtil::GetZeroTime(0, 1'700'000'000'000), 1'699'977'600'000);
    // A day of 86,400,000 ms after the zero time above.
    EXPECT_EQ(TimerUtil::GetTomorrowZeroTime(), 1'700'064'000'000);
}

TEST_F(ServerTime, GoesOnInAGameThatIsOpenForMonths) {
    platform::Time::SetScale(0);  // else weeks are full of fixed steps
    // The four weeks below come to 2,419,200,000 ms, more than a signed 32-bit number holds. With
    // the nine that follow, the run also passes 2^32 ms, about 49.7 days, where a 32-bit tick
    // count begins again at 0.
    constexpr int64_t WEEK = 7 * TimerUtil::DAY_MS;
    m_platform.Step(4 * WEEK);
    EXPECT_GT(TimerUtil::CurDateTimeUnix(), 0) << "a machine that has been on for a month, without a server";
    TimerUtil::SetServerTimeInfo(At(2024, 1, 1), ZONE);
    for (int week = 1; week <= 9; ++week) {
        m_platform.Step(WEEK);
        // The day may run past the end of the month: week 9 asks for January 64th, which is March
        // 4th. Asking once a week shows in which week a wrap would go wrong.
        EXPECT_EQ(TimerUtil::CurDateTimeUnix(), At(2024, 1, 1 + 7 * week)) << week;
    }
}

TEST_F(ServerTime, KnowsTheDailyRefresh) {
    TimerUtil::SetServerTimeInfo(At(2024, 1, 1), ZONE);
    const TimeSpan five = TimeSpan::FromMs(5 * HOUR);
    // The time passed in is universal and the answer is on the server's clock. 03:00 is 11:00
    // there, after the refresh at five, so that day's refresh is given.
    EXPECT_EQ(TimerUtil::GetDayRefreshDateTime(At(2024, 1, 2, 3), five, 0), At(2024, 1, 2, 5));
    // 20:00 is 04:00 on the 2nd there. Five o'clock is still to come, so the game's day is the one
    // that began on the 1st.
    EXPECT_EQ(TimerUtil::GetDayRefreshDateTime(At(2024, 1, 1, 20), five, 0), At(2024, 1, 1, 5));
    // 21:00 is exactly 05:00 on the 2nd, which already belongs to the new day; one day further is
    // the 3rd.
    EXPECT_EQ(TimerUtil::GetDayRefreshDateTime(At(2024, 1, 1, 21), five, 1), At(2024, 1, 3, 5))
        << "on the dot";
    // This one looks ahead: at 04:00 on the 2nd the next refresh is an hour away.
    EXPECT_EQ(TimerUtil::GetRefreshDateTime(At(2024, 1, 1, 20), five), At(2024, 1, 2, 5));
}

TEST_F(ServerTime, KnowsTheNextWeekdayAndMonth) {
    const struct {
        const char* m_what;
        int64_t m_now;  // server-local; 2024-01-01 is a Monday
        Weekday m_week;
        int64_t m_expected;
    } cases[] = {
        {"Friday asked on a Saturday", At(2024, 1, 6, 12), Weekday::Friday, At(2024, 1, 12, 5)},
        {"today, still to come", At(2024, 1, 5, 4, 59), Weekday::Friday, At(2024, 1, 5, 5)},
        {"today, over", At(2024, 1, 5, 5), Weekday::Friday, At(2024, 1, 12, 5)},
        {"Sunday asked on a Monday", At(2024, 1, 1, 12), Weekday::Sunday, At(2024, 1, 7, 5)},
        {"Monday asked on a Sunday", At(2024, 1, 7, 12), Weekday::Monday, At(2024, 1, 8, 5)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_what);
        // The table is written in the server's hours. ZONE is taken off to get the universal
        // moment, and added again to the result below.
        TimerUtil::SetServerTimeInfo(c.m_now - ZONE, ZONE);
        const DateTime refresh = TimerUtil::GetWeekendRefreshTime(c.m_week, TimeSpan::FromMs(5 * HOUR));
        EXPECT_EQ(refresh.ToUnixMs() + ZONE, c.m_expected);
    }
    // Monday 03:00 there is still Sunday in universal time.
    TimerUtil::SetServerTimeInfo(At(2024, 1, 8, 3) - ZONE, ZONE);
    // For the same moment the two methods differ: this one gives the next Monday on the server's
    // calendar, GetWeekendZeroTime the 9th. One can't take the place of the other.
    EXPECT_EQ(TimerUtil::GetWeekendZeroTime2() + ZONE, At(2024, 1, 15));
    EXPECT_EQ(TimerUtil::GetWeekendZeroTime() + ZONE, At(2024, 1, 9));

    // An hour before the new year, so that both the month and the year have to roll over.
    TimerUtil::SetServerTimeInfo(At(2023, 12, 31, 23) - ZONE, ZONE);
    EXPECT_EQ(TimerUtil::GetNextMonth4LocalTime().ToUnixMs() + ZONE, At(2024, 1, 1));
    EXPECT_EQ(TimerUtil::GetHalfMonth4LocalTime().ToUnixMs() + ZONE, At(2024, 1, 1));
    TimerUtil::SetServerTimeInfo(At(2024, 2, 15, 23) - ZONE, ZONE);
    // Half months begin on the 1st and the 16th, so late on the 15th the next one is an hour away.
    EXPECT_EQ(TimerUtil::GetHalfMonth4LocalTime().ToUnixMs() + ZONE, At(2024, 2, 16));
}

TEST_F(ServerTime, WritesDurations) {
    // 3725 seconds are 3600 + 120 + 5. Negative durations are shown as zero, and hours aren't cut
    // off at two digits.
    EXPECT_EQ(TimerUtil::FormatHMS(3725), "01:02:05");
    EXPECT_EQ(TimerUtil::FormatHMS(-5), "00:00:00");
    EXPECT_EQ(TimerUtil::FormatHMS(360'000), "100:00:00");
    // The first argument selects the unit: 1 counts in days, 0 in hours.
    EXPECT_EQ(TimerUtil::GetTimeOfDuration(1, 2), 172'800'000);
    EXPECT_EQ(TimerUtil::GetTimeOfDuration(0, 2), 7'200'000);
    // Night lasts from 18:00 to 05:59. The minute 59 shows that the hour alone decides. The
    // device's own clock is used, as no server time is set here.
    const std::pair<int, bool> nights[] = {{5, true}, {6, false}, {17, false}, {18, true}};
    for (const auto& [hour, isNight] : nights) {
        m_platform.SetLocalTime({.m_year = 2024, .m_hour = hour, .m_minute = 59}, 0);
        EXPECT_EQ(TimerUtil::IsNight(), isNight) << hour;
    }
}

// --- Log

TEST(DebugLogger, FillsOneStream) {
    test::TestPlatform platform;
    std::vector<std::string> heard;
    // Writes an entry as type, logger and message, so that one string shows all three. Types are 1
    // for an assert, 2 for a warning, 3 for a plain line and 4 for an exception.
    Subscription listener = DebugPublisher::Listener().Subscribe([&](const LoggerEntry& entry) {
        heard.push_back(std::to_string(static_cast<int>(entry.Type)) + std::string(entry.LoggerName) + ":" +
                        std::string(entry.Message));
    });
    // The console is one more subscriber to the same stream. Its filter holds back warnings, which
    // the listener above still hears.
    Subscription console =
        ConnectConsole(DebugPublisher::Listener(), [](LogType type) { return type != LogType::Warning; });
    const DebugLogger logger("Net");
    // Neither of the two debug calls leaves an entry in the stream.
    logger.Debug("x");
    logger.DebugFormat("{0}", 1);
    logger.LogFormat("Connector[{0:d}] is connected.", 3);
    logger.Warning("slow");
    // An exception without content is still reported, with an empty message, and counts as one of
    // the two on the console.
    logger.Exception(nullptr);
    logger.Raw({"Net", LogType::Assert, "never", {}, nullptr, nullptr});
    logger.Exception(std::make_exception_ptr(std::runtime_error("boom")));
    listener.End();
    console.End();
    EXPECT_THAT(heard, ElementsAre("3Net:Connector[3] is connected.", "2Net:slow", "4Net:", "1Net:never",
                                   testing::HasSubstr("boom")));
    EXPECT_THAT(platform.Log.Lines(LogKind::Plain), ElementsAre("Connector[3] is connected."));
    EXPECT_THAT(platform.Log.Lines(LogKind::Warning), testing::IsEmpty());
    // The assert was let through by the filter and heard by the listener, but doesn't get onto the
    // console.
    EXPECT_THAT(platform.Log.Lines(LogKind::Assert), testing::IsEmpty());
    EXPECT_EQ(platform.Log.Lines(LogKind::Exception).size(), 2u);
}

// --- Assets

class Assets : public testing::Test {
protected:
    // Both files are held, so a load stays under way until a test calls Let. That leaves time to
    // join it or to release it.
    Assets() {
        m_assets = m_game.Add<AssetManager>();
        for (const char* name : {"Data/a.txt", "Data/b.txt"}) {
            m_game.m_platform.Content.Add(name, name);
            m_game.m_platform.Content.Hold(name);
        }
        m_game.Boot();
    }
    // Notes which request got what.
    LoadObjectHandler<TextAsset> Noting(const std::string& who) {
        // The handler keeps a weak pointer only. A strong one would keep the asset alive and spoil
        // the tests of its release.
        return [this, who](bool success, const std::string& path, const std::shared_ptr<TextAsset>& asset) {
            EXPECT_EQ(success, asset != nullptr);
            m_journal.push_back(who + " " + path + (success ? "" : " failed"));
            m_last = asset;
        };
    }
    // Lets the content arrive and then runs a little time, in which the handlers are called.
    void Let(const char* name) {
        m_game.m_platform.Content.Let(name);
        m_game.m_platform.Run(0.1f);
    }
    KernelFixture m_game;
    AssetManager* m_assets;
    std::vector<std::string> m_journal;
    std::weak_ptr<TextAsset> m_last;
};

TEST_F(Assets, ShareOneLoad) {
    m_assets->LoadObjectAsync<TextAsset>("Data/a.txt", Noting("first"));
    // Throws in the middle of the queue, to show that the handler after it is still served and
    // that the exception ends up in the log.
    m_assets->LoadObjectAsync<TextAsset>("Data/a.txt", [](bool, const auto&, const auto&) { throw 1; });
    bool hasEnded = false;
    // The captures live in the lambda and not in the coroutine, so join has to last as long as the
    // routine runs.
    const auto join = [&](AssetManager& assets) -> Routine {
        co_await assets.LoadAssetAsync<TextAsset>("Data/a.txt", Noting("third"));
        hasEnded = true;
    };
    m_assets->Start(join(*m_assets));
    EXPECT_TRUE(hasEnded) << "who joins doesn't wait";
    // Three requests for one path make one load, but each counts as a user and needs a Release of
    // its own.
    EXPECT_EQ(m_assets->GetTaskCount(), 1);
    EXPECT_EQ(m_assets->Collector().RefCount("Data/a.txt"), 3);
    Let("Data/a.txt");
    EXPECT_THAT(m_journal, ElementsAre("first Data/a.txt", "third Data/a.txt"));
    EXPECT_EQ(m_assets->GetTaskCount(), 0);
    EXPECT_EQ(m_game.m_platform.Log.Lines(LogKind::Exception).size(), 1u);
}

TEST_F(Assets, MayBeReleasedBeforeTheyCome) {
    m_assets->LoadObjectAsync<TextAsset>("Data/a.txt", Noting("a"));
    // The count is back at zero while the load is still under way. The handler is answered with
    // success all the same.
    m_assets->Release("Data/a.txt");
    m_assets->LoadObjectAsync<TextAsset>("Data/none.txt", Noting("none"));
    Let("Data/a.txt");
    EXPECT_THAT(m_journal, testing::UnorderedElementsAre("a Data/a.txt", "none Data/none.txt failed"));
    Content::Trim();
    // Nobody counts on the text any more, so nothing holds it once Trim has run.
    EXPECT_TRUE(m_last.expired());
}

// Two loads, two releases and the content's arrival, in every order that makes sense.
TEST_F(Assets, AnswerWhenTheParentHasGone) {
    // Requests leave out the ending: "UI/Row" asks for this file.
    m_game.m_platform.Content.Add("UI/Row.xml", "<Object name=\"Row\"/>");
    m_game.m_platform.Content.Hold("UI/Row.xml");
    SceneObject* const leaving = SceneObject::Create("Leaving");
    std::vector<bool> answers;
    const auto note = [&](bool success, const SceneObject* row) {
        EXPECT_EQ(success, row != nullptr);
        answers.push_back(success);
    };
    m_assets->InstantiateAsync("UI/Row", leaving, note);
    m_assets->InstantiateAsync("UI/Row", nullptr, note);
    // The parent goes while the row is still loading. That request is answered with false and no
    // object, whereas the one that named no parent succeeds.
    leaving->Destroy();
    Let("UI/Row.xml");
    EXPECT_THAT(answers, ElementsAre(false, true));
}

TEST(AssetManager, KeepsContentForAsLongAsSomebodyCountsOnIt) {
    // In ascending order, which next_permutation needs to reach all 30 different orders. A is the
    // arrival, L a load and R a release.
    std::string order = "ALLRR";
    do {
        SCOPED_TRACE(order);
        // An order that doesn't begin with a load is passed over, which leaves 12. In a do loop,
        // continue goes to the condition, so the next order still comes up.
        if (order[0] != 'L') continue;
        KernelFixture game;
        AssetManager* const assets = game.Add<AssetManager>();
        game.m_platform.Content.Add("Data/a.txt", "a");
        game.m_platform.Content.Hold("Data/a.txt");
        game.Boot();
        std::weak_ptr<TextAsset> asset;
        // users goes down with a release and says whether the content must live; loads doesn't,
        // and says how many answers are due.
        int users = 0, loads = 0, calls = 0;
        bool hasArrived = false;
        for (const char step : order) {
            // LRRAL, for instance, ends at its second R. The content hasn't arrived by then, and
            // no answer is expected.
            if (step == 'R' && users == 0) break;  // nothing to give back
            if (step == 'R') assets->Release("Data/a.txt"), --users;
            if (step == 'A') game.m_platform.Content.Let("Data/a.txt"), hasArrived = true;
            if (step == 'L') {
                ++users, ++loads;
                assets->LoadObjectAsync<TextAsset>(
                    "Data/a.txt", [&](bool success, const auto&, const std::shared_ptr<TextAsset>& loaded) {
                        EXPECT_TRUE(success);
                        asset = loaded;
                        ++calls;
                    });
            }
            game.m_platform.Run(0.1f);
            Content::Trim();
            // Checked after every step: the text is there exactly while it has arrived and
            // somebody uses it, also when it is loaded again after a release.
            EXPECT_EQ(!asset.expired(), hasArrived && users > 0) << "after " << step;
        }
        // A load is answered even if it was given back before the content came.
        EXPECT_EQ(calls, hasArrived ? loads : 0);
    } while (std::next_permutation(order.begin(), order.end()));
}

// --- Settings

constexpr const char* CONFIG = R"({"Identifier": "com.velmor.mc", "UpdateVer": "1.0.3.0", "EnableLog": false,
    "DefaultCurrencySymbol": "$", "DefaultPriceParities": 4, "DefaultLanguage": "Chinese", "Unknown": [1]})";

class Settings : public testing::Test {
protected:
    // Not booted here, as some tests have to fill the store or parse a file first.
    Settings() { m_settings = m_game.Add<GameSettings>(); }
    KernelFixture m_game;
    GameSettings* m_settings;
};

TEST_F(Settings, ComeFromFileAndStore) {
    // Written before Boot, so that the service finds these values when it reads the store.
    Store::SetFloat("PrefsSoundEffect", 0.25f);
    Store::SetInt("PrefsPlaySpeed", 3);
    std::vector<float> volumes;
    m_settings->OnSoundVolumeChanged.Subscribe([&](float volume) { volumes.push_back(volume); });
    m_game.Boot();
    EXPECT_EQ(Utils::Int2Ver(Utils::Ver2Int(m_settings->UpdateVer)), m_settings->UpdateVer) << "as shipped";
    EXPECT_NE(m_settings->UpdateVer, "");
    m_settings->SetSoundEffect(0.25f);
    m_settings->SetSoundEffect(0.5f);
    // Loading the stored volume at the start tells nobody, but setting the same value again does.
    // Otherwise there would be three entries, or one.
    EXPECT_THAT(volumes, ElementsAre(0.25f, 0.5f));
    EXPECT_EQ(Store::GetFloat("PrefsSoundEffect"), 0.5f);
    EXPECT_EQ(m_settings->PlayerBattleSpeed(), 3);
    EXPECT_EQ(static_cast<int>(m_settings->Quality()), 4) << "none chosen yet";
    const int level = Application::QualityLevel();
    // The value that stands for no choice leaves the device's level alone.
    m_settings->SetQuality(static_cast<Quality>(4));
    EXPECT_EQ(Application::QualityLevel(), level);
    m_settings->SetQuality(Quality::Low);
    EXPECT_EQ(Application::QualityLevel(), 3);
    // Puts the device back to its old level, so that the 3 below can only come from the stored
    // choice.
    Application::SetQualityLevel(level);  // as the next start finds it
    m_settings->LoadPrefSettings();
    EXPECT_EQ(Application::QualityLevel(), 3);
}

TEST_F(Settings, OfTheFileAreTakenWholeOrNotAtAll) {
    // Unknown keys are skipped, so a file may hold more than this class reads.
    EXPECT_TRUE(m_settings->DealCfgSettings(CONFIG));
    EXPECT_EQ(m_settings->UpdateVer, "1.0.3.0");
    EXPECT_EQ(m_settings->LocalCurrencySymbol, "$");
    // The file gives how many units go into one, and the field keeps the inverse: 1 / 4.
    EXPECT_EQ(m_settings->PriceParities, 0.25f);
    EXPECT_EQ(GameSettings::CashItemPlatforms(), "1,3");
    EXPECT_FALSE(m_settings->EnableLog());
    // The last text is the telling one. Its version is fine and comes before the bad value, but
    // the version must stay as it was.
    for (const char* damaged : {"", "{", "[]", R"({"UpdateVer": "2", "EnableUpdate": "perhaps"})"})
        EXPECT_FALSE(m_settings->DealCfgSettings(damaged)) << damaged;
    EXPECT_EQ(m_settings->UpdateVer, "1.0.3.0");

    const std::string shipped = Application::DataFolder() + "/shipped";
    // Takes the path of the file and sees to the folder it lies in.
    Utility::EnsureDir(shipped + "/Config.json");
    Utility::WriteData(std::vector<uint8_t>{'{'}, shipped + "/Config.json");
    Application::Device().m_shippedFolder = shipped;
    m_game.Boot();
    // Booting with a damaged file keeps the values that were read before.
    EXPECT_EQ(m_settings->UpdateVer, "1.0.3.0");
    EXPECT_TRUE(m_settings->EnableLog()) << "on again after every start";
}

TEST_F(Settings, KnowWhenTheGamesDayBegins) {
    std::string text = "05:00";
    // The source is static and refers to the local text, so it has to be taken away before the
    // test ends.
    GameSettings::SetDailyRefreshSource([&] { return text; });
    EXPECT_EQ(m_settings->GetDaliyRefreshTime(), 18'000'000);
    text = "6:30:15";
    // The number is kept from the first call, while GetDaliyRefreshTimeSpan asks the source each
    // time: 6:30:15 is 23,415 seconds.
    EXPECT_EQ(m_settings->GetDaliyRefreshTime(), 18'000'000) << "read once";
    EXPECT_EQ(m_settings->GetDaliyRefreshTimeSpan().MsDown(), 23'415'000);
    // Hours go to 23 and minutes to 59. Minutes are required, seconds may be left out, and nothing
    // may follow.
    for (const char* wrong : {"", "5", "5:", "24:00", "5:60", "05:00x", "-1:00", "1:2:3:4"}) {
        text = wrong;
        EXPECT_THROW(m_settings->GetDaliyRefreshTimeSpan(), std::invalid_argument) << wrong;
    }
    GameSettings::SetDailyRefreshSource(nullptr);
}

// --- Languages

struct TwoTexts : ITextTable {
    // The column is used as an index, so the texts must stand in the order of TextColumn. An
    // unknown id gives null.
    const std::string* FindText(int textId, TextColumn column) const override {
        static const std::string texts[] = {"确定", "OK", "確定"};
        return textId == LanguageManager::BUTTON_OK ? &texts[static_cast<int>(column)] : nullptr;
    }
    int FindPropertyNameText(int propertyType) const override {
        return propertyType == 3 ? LanguageManager::BUTTON_OK : 0;
    }
};

TEST(LanguageManager, KeepsTheOldLanguageWithoutANewFile) {
    KernelFixture game;
    // The localisation is static; what an earlier test loaded would hide a file that doesn't
    // arrive.
    Localisation::Clear();
    game.m_platform.Content.Add("Localized/English.csv", "UI_HI,Hello {0}\n");
    game.m_platform.Content.Add("Localized/Chinese.csv", "UI_HI,你好 {0}\n");
    LanguageManager* const languages = game.Add<LanguageManager>();
    const TwoTexts table;
    LanguageManager::SetTextTable(&table);
    game.Boot();
    EXPECT_TRUE(LanguageManager::IsEnglish());
    // Without arguments the placeholder stays in the text as it is.
    EXPECT_EQ(LanguageManager::GetText("UI_HI"), "Hello {0}");
    EXPECT_EQ(LanguageManager::GetText("UI_HI", "Ada"), "Hello Ada");
    EXPECT_EQ(LanguageManager::GetText(LanguageManager::BUTTON_OK), "OK");

    // There is no file for this language, so the old one must stay with all its texts.
    languages->SetLanguage("Klingon");
    game.m_platform.Run(0.2f);
    EXPECT_EQ(LanguageManager::GetText("UI_HI", "Ada"), "Hello Ada");
    languages->SetLanguage("Chinese");
    EXPECT_TRUE(LanguageManager::IsEnglish()) << "until its file is there";
    game.m_platform.Run(0.2f);
    EXPECT_EQ(LanguageManager::GetText("UI_HI", "Ada"), "你好 Ada");
    // Goes the long way round: property 3 gives the id of a text, and the table gives that text in
    // the current language.
    EXPECT_EQ(LanguageManager::GetPropertyName(3), "确定");
    EXPECT_EQ(LanguageManager::GetPropertyName(4), "");
    EXPECT_EQ(LanguageManager::GetText("UI_NONE"), "");

    Localisation::SetCurrent("Japanese");
    EXPECT_EQ(LanguageManager::GetText(LanguageManager::BUTTON_OK), "") << "the tables have no such column";
    // The table is a local of this test, so the static pointer to it has to go first.
    LanguageManager::SetTextTable(nullptr);
    Localisation::Clear();
}

// --- Sound

TEST(AudioManager, PlaysMusicOnceAndFollowsTheVolume) {
    KernelFixture game;
    GameSettings* const settings = game.Add<GameSettings>();
    AudioManager* const audio = game.Add<AudioManager>();
    game.Boot();
    const uint32_t lobby = audio->PlayMusic("Play_Lobby");
    EXPECT_NE(lobby, 0u);
    // Music that is already playing isn't started again; the caller gets the id it has.
    EXPECT_EQ(audio->PlayMusic("Play_Lobby"), lobby);
    // An unknown name gives 0 and starts nothing, which is why one sound is expected below.
    EXPECT_EQ(audio->PlayMusic("Play_Nothing"), 0u);
    // The new volume has to reach the music while it plays, not just the next piece.
    settings->SetSoundMuisc(0.5f);
    ASSERT_EQ(game.m_platform.Audio.Played.size(), 1u);
    EXPECT_EQ(game.m_platform.Audio.Played[0].m_volume, 0.5f);
    audio->StopMusic("Play_Lobby");
    EXPECT_TRUE(game.m_platform.Audio.Played[0].m_isStopped);
    // After a stop the same name starts anew, with a new id.
    EXPECT_NE(audio->PlayMusic("Play_Lobby"), lobby);
    settings->SetSoundEffect(0.25f);
    Audio::PlayTouch("tap", "btnBack");
    EXPECT_EQ(game.m_platform.Audio.Played.back().m_volume, 0.25f) << "touches are sounds, too";
    EXPECT_FALSE(audio->DeserializeBank("<damaged"));
}

TEST(AudioManager, PlaysARecordingOnceInAMoment) {
    KernelFixture game;
    AudioManager* const audio = game.Add<AudioManager>();
    // "battle/hit" is the key that Shot looks for; one empty clip is enough to be played.
    audio->sounds.push_back({1, "hit", "", "battle/hit", {std::make_shared<AudioClip>()}, {}});
    game.Boot();
    // The second call comes in the same moment and is dropped, and the third has no recording.
    // After a tenth of a second the first sounds again.
    AudioManager::Shot("battle/hit");
    AudioManager::Shot("battle/hit");
    AudioManager::Shot("battle/miss");
    EXPECT_EQ(game.m_platform.Audio.Played.size(), 1u);
    game.m_platform.Run(0.1f);
    AudioManager::Shot("battle/hit");
    EXPECT_EQ(game.m_platform.Audio.Played.size(), 2u);
}

TEST(VibrationManager, TakesTheLongestOfAFrame) {
    KernelFixture game;
    VibrationManager* const vibration = game.Add<VibrationManager>();
    game.Boot();
    // The longer one comes first in one pair and last in the other, so neither the first nor the
    // last call can be what decides.
    for (const auto& [first, second] : {std::pair(50, 30), std::pair(30, 50)}) {
        vibration->Vibrate(first);
        vibration->Vibrate(second);
        // The frames between the pairs keep them apart. Each pair has to end in one vibration of
        // 50.
        game.Step();
        game.Step();
    }
    EXPECT_THAT(game.m_platform.Audio.Vibrations, ElementsAre(50, 50));
}

// --- Publisher

TEST(InterfaceSDK, PassesValuesInOrder) {
    test::TestPlatform platform;
    InterfaceSDK::onLoginWithServer("1", "s", "2", "u", 30, true, "key", "role");
    InterfaceSDK::paymentWithParameters("p", 2, "secret", "9.99", "gems", false);
    InterfaceSDK::createRole("nick", "7");
    InterfaceSDK::showRealNameAuth();
    const auto& calls = platform.Sdk.Calls;
    ASSERT_EQ(calls.size(), 4u);
    // The arguments are compared with order and type, so 30 has to arrive as a number and true as
    // a truth value.
    EXPECT_EQ(calls[0].m_arguments, (SdkArguments{"1", "s", "2", "u", 30, true, "key", "role"}));
    EXPECT_EQ(calls[1].m_arguments, (SdkArguments{"p", 2, "secret", "9.99", "gems", false}));
    // The SDK knows these calls by other names than the ones they have here.
    EXPECT_EQ(calls[2].m_method, "createRolePush");
    EXPECT_EQ(calls[3].m_method, "bindRealName");
    // The third argument of the payment must not turn up in the log.
    for (const std::string& line : platform.Log.Lines(LogKind::Plain))
        EXPECT_THAT(line, testing::Not(testing::HasSubstr("secret")));
    EXPECT_EQ(InterfaceSDK::getInviteCode(), "");
    // A call that the SDK refuses reaches the caller as an exception instead of being lost.
    platform.Sdk.Refuse("login");
    EXPECT_THROW(InterfaceSDK::login(), SdkError);
}

}  // namespace
}  // namespace VelmorGames
