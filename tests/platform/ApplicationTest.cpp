/*
 * Tests platform parts that need no scene: which addresses may be opened, calendar times, random
 * numbers, command-line options, and a whole program run that is sent a signal. The URL opener and
 * the random seed are shared by the process, so the first is taken back after use and the second
 * is set before numbers are drawn. The program run calls std::exit and therefore happens in a
 * child process.
 */
#include "platform/app/Application.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <limits>
#include <set>
#include <vector>

#include "platform/app/Program.h"
#include "platform/app/Random.h"

using namespace platform;

namespace {
std::string s_opened;
}

TEST(Application, OpensNothingButWebAndMarketAddresses) {
    Application::UseUrlOpener([](const std::string& url) {
        s_opened = url;
        return true;
    });
    struct Case {
        const char* m_url;
        bool m_isOpened;
    };
    // The case of the scheme doesn't matter, but something must follow it, and a blank or a line
    // break refuses the address. A command that opens addresses could take "--help" for an option.
    const Case cases[] = {
        {"https://example.com/?a=$(id)&b='", true},  // no shell will see it
        {"HTTP://example.com", true},
        {"market://details?id=game", true},
        {"file:///etc/passwd", false},
        {"javascript:alert(1)", false},
        {"--help", false},
        {"https://", false},
        {"https://a b", false},
        {"https://a\n", false},
        {"", false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_url);
        // Emptied for each case, else an address opened before would pass for this one.
        s_opened.clear();
        EXPECT_EQ(Application::OpenUrl(c.m_url), c.m_isOpened);
        EXPECT_EQ(s_opened, c.m_isOpened ? c.m_url : "");
    }
    Application::UseUrlOpener(nullptr);
}

TEST(DateTime, IsExactOnBothSidesOf1970) {
    struct Case {
        int64_t m_ms;
        DateTime m_time;
    };
    // The last number is the weekday, with Sunday as 0: 1 January 1970 was a Thursday, so 4. One
    // millisecond earlier has to round down into Wednesday, where plain division would round
    // towards zero.
    const Case cases[] = {
        {0, {1970, 1, 1, 0, 0, 0, 0, 4}},
        {-1, {1969, 12, 31, 23, 59, 59, 999, 3}},
        {1709210096789, {2024, 2, 29, 12, 34, 56, 789, 4}},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(DateTime::FromUnixMs(c.m_ms), c.m_time);
        EXPECT_EQ(c.m_time.ToUnixMs(), c.m_ms);
    }
}

TEST(Random, StaysInRangeAndRepeatsWithItsSeed) {
    Random::SetSeed(1);
    std::set<int> seen;
    for (int i = 0; i < 200; ++i) {
        // For whole numbers the upper bound is left out, so 2 must not turn up in the set; floats
        // may reach theirs.
        seen.insert(Random::Range(-2, 2));
        const float value = Random::Range(0.5f, 0.75f);
        EXPECT_TRUE(value >= 0.5f && value <= 0.75f);
    }
    EXPECT_EQ(seen, (std::set<int>{-2, -1, 0, 1}));
    // An empty range gives its lower end.
    EXPECT_EQ(Random::Range(3, 3), 3);
    bool isNegative = false, isPositive = false;
    // The width of this range doesn't fit into an int, and an overflow could keep the draws on one
    // side of zero.
    for (int i = 0; i < 64; ++i) {
        const int value = Random::Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
        (value < 0 ? isNegative : isPositive) = true;
    }
    EXPECT_TRUE(isNegative && isPositive);

    Random::SetSeed(7);
    const int first = Random::Range(0, 1'000'000), second = Random::Range(0, 1'000'000);
    Random::SetSeed(7);
    EXPECT_EQ(Random::Range(0, 1'000'000), first);
    EXPECT_EQ(Random::Range(0, 1'000'000), second);
    EXPECT_NE(first, second);
}

TEST(ProgramOptions, AreReadOrRefused) {
    // Puts a program name in front, since Parse gets its words the way main does.
    const auto parse = [](std::vector<const char*> words) {
        words.insert(words.begin(), "velmor");
        return ProgramOptions::Parse(static_cast<int>(words.size()), words.data());
    };
    const std::optional<ProgramOptions> all =
        parse({"--headless", "--seconds", "2.5", "--size", "540x960", "--screenshot", "out.png"});
    ASSERT_TRUE(all);
    EXPECT_TRUE(all->m_isHeadless);
    EXPECT_EQ(all->m_seconds, 2.5f);
    EXPECT_EQ(all->m_size, (Int2{540, 960}));
    EXPECT_EQ(all->m_screenshot, "out.png");
    // Each is wrong in one way: half a size, a size too small, a missing value, a negative or
    // unreadable time, an unknown word.
    for (const std::vector<const char*>& wrong : std::vector<std::vector<const char*>>{{"--size", "540"},
                                                                                       {"--size", "1x1"},
                                                                                       {"--size"},
                                                                                       {"--seconds", "-1"},
                                                                                       {"--seconds", "x"},
                                                                                       {"--screenshot"},
                                                                                       {"fast"}}) {
        EXPECT_FALSE(parse(wrong)) << wrong[0];
    }
}

TEST(Program, OutlivesThoseWhoReadItsConsole) {
    // In a process of its own from the start: a fork of this one would lack the threads that draw.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto run = [](int signal) {
        // Keeps what the program stores out of the user's own data folder.
        setenv("XDG_DATA_HOME", testing::TempDir().c_str(), 1);
        ProgramOptions options;
        options.m_isHeadless = true;
        options.m_seconds = 0.1f;
        std::exit(RunProgram("test", options, [signal] { std::raise(signal); }));
    };
    // Either signal ends a process by default, so exit code 0 shows that the program ran on.
    // SIGPIPE comes when the reader of its output is gone, SIGHUP when its terminal closes.
    EXPECT_EXIT(run(SIGPIPE), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(run(SIGHUP), testing::ExitedWithCode(0), "");
}
