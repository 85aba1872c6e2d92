#include "codec/SessionToken.h"

#include <gtest/gtest.h>

using VelmorGames::SessionToken;

namespace {

TEST(SessionToken, ReadsTheServerAndItsBackups) {
    const std::string text = "game.example|7001||auth|2021-2-28-23-5||x||a.example,b.example|more||";
    const auto token = SessionToken::GetSessionObject(text);
    ASSERT_TRUE(token);
    EXPECT_EQ(token->ServerAddress, "game.example");
    EXPECT_EQ(token->ServerPort, 7001);
    EXPECT_EQ(token->AuthId, "auth");
    EXPECT_EQ(token->TimeStamp.time_since_epoch(), std::chrono::seconds(1614553500));
    EXPECT_EQ(token->SessionTokenOriginal, text);
    EXPECT_EQ(token->BackupAddresses, (std::vector<std::string>{"a.example", "b.example"}));

    EXPECT_TRUE(SessionToken::GetSessionObject("a|1||b|2021-1-1-0-0||||")->BackupAddresses.empty());
    EXPECT_TRUE(SessionToken::GetSessionObject("a|65535||b|2021-1-1-0-0"));
}

TEST(SessionToken, TellsNoTokenFromADamagedOne) {
    for (const char* text :
         {"", "a|1||b", "a|0||b|2021-1-1-0-0", "a|65536||b|2021-1-1-0-0", "a|1||b|2021-1-1-0"}) {
        EXPECT_FALSE(SessionToken::GetSessionObject(text)) << text;
    }
    for (const char* text : {"a|x||b|2021-1-1-0-0", "a|||b|2021-1-1-0-0", "a|1||b|2021-1-1-0-y",
                             "a|1||b|2021-13-1-0-0", "a|1||b|2021-2-29-0-0", "a|1||b|2021-1-1-24-0"}) {
        EXPECT_THROW(SessionToken::GetSessionObject(text), std::invalid_argument) << text;
    }
}

}  // namespace
