/*
 * Reads a small table of keys and texts, then checks which lines survive, how lookups depend on
 * the current language, and what a second parse replaces. The tables are shared by the whole
 * process, so the test clears them before it registers anything.
 */
#include "platform/local/Localisation.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Localisation, ReadsTheFormatAndSkipsBadLines) {
    Localisation::Clear();
    Localisation::Register("Chinese");
    Localisation::Parse("English",
                        "\xEF\xBB\xBFPLAIN,Play\r\n"
                        "\r\n"
                        "QUOTED,\"Yes, \"\"you\"\"\r\ncan\"\n"
                        "NO_TEXT\n"
                        "TOO_MANY,a,b\n"
                        "EMPTY,\n"
                        "OPEN,\"never closed\n"
                        "AFTER,still read");
    EXPECT_EQ(Localisation::Current(), "Chinese");
    // English is loaded but Chinese is current, and a lookup does not fall back to another
    // language.
    EXPECT_EQ(Localisation::Find("PLAIN"), nullptr);
    Localisation::SetCurrent("English");

    // A null text means the key must not be found, which differs from EMPTY, found with an empty
    // text. The unclosed quote costs its own line alone, so AFTER is still read.
    struct Case {
        const char* m_key;
        const char* m_text;
    };
    const Case cases[] = {{"PLAIN", "Play"},      {"QUOTED", "Yes, \"you\"\r\ncan"},
                          {"NO_TEXT", nullptr},   {"TOO_MANY", nullptr},
                          {"EMPTY", ""},          {"OPEN", nullptr},
                          {"AFTER", "still read"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_key);
        const std::string* const text = Localisation::Find(c.m_key);
        ASSERT_EQ(text != nullptr, c.m_text != nullptr);
        if (text) {
            EXPECT_EQ(*text, c.m_text);
        }
    }

    int changes = 0;
    Subscription listening = Localisation::Changed().Subscribe([&] { ++changes; });
    Localisation::Add("English", "PHRASE", "kept");
    Localisation::Parse("English", "PLAIN,Start");
    EXPECT_EQ(*Localisation::Find("PLAIN"), "Start");
    EXPECT_EQ(Localisation::Find("AFTER"), nullptr) << "replaced as a whole";
    EXPECT_EQ(*Localisation::Find("PHRASE"), "kept");
    // One change for Add and one for Parse. Parsing again drops the keys parsed before, but not
    // the phrase that was added singly.
    EXPECT_EQ(changes, 2);
    listening.End();
    EXPECT_EQ(Localisation::Languages(), (std::vector<std::string>{"Chinese", "English"}));
}
