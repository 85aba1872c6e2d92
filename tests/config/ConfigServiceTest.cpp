/*
 * Boots a game with the config service and checks what one load brings about: tables that can be
 * looked up, a progress message, one line sent to the statistics, and a failure that a later load
 * can make good. The fixture subscribes to the load event and keeps each outcome in m_results, and
 * Load() starts the loading and waits there for an answer. The last test plays the store's part by
 * writing the currency into the settings itself.
 */
#include "config/service/ConfigService.h"

#include <gmock/gmock.h>

#include "config/Tables.h"
#include "framework/KernelFixture.h"
#include "framework/services/GameSettings.h"

namespace VelmorGames {
namespace {

using testing::Contains;

class ConfigServiceTest : public RegistryTest {
protected:
    // The members' initialisers run before this body, so the settings and the service are already
    // added here. Boot comes last, when the listeners are in place.
    ConfigServiceTest() {
        m_game.Add<LanguageManager>();
        GameKernel::EventAggregator().Receive<ConfigLoadedEvent>().Subscribe(
            [this](const ConfigLoadedEvent& loaded) { m_results.push_back(!loaded.HasError); });
        GameKernel::EventAggregator().Receive<LoadingProgressEvent>().Subscribe(
            [this](const LoadingProgressEvent& progress) { m_progress.push_back(progress.Message); });
        m_game.Boot();
    }

    // Whether the tables could be loaded.
    bool Load() {
        m_results.clear();
        m_service->Start(m_service->LoadAllConfigs());
        m_game.RunUntil([this] { return !m_results.empty(); });
        // Exactly one successful event counts; a second one in the same wait would make this
        // false.
        return m_results == std::vector<bool>{true};
    }

    // Must stay above m_settings and m_service, whose initialisers call it.
    KernelFixture m_game;
    GameSettings* m_settings = m_game.Add<GameSettings>();
    ConfigService* m_service = m_game.Add<ConfigService>();
    std::vector<bool> m_results;
    std::vector<std::string> m_progress;
};

TEST_F(ConfigServiceTest, BringsTheTablesIntoTheGame) {
    ASSERT_TRUE(Load());
    EXPECT_THAT(m_progress, Contains("Config Loaded."));
    EXPECT_EQ(m_game.m_platform.Sdk.CountOf("uploadLog"), 1);

    const Template::TextTemplate* text = Config().FindTextTemplate(LanguageManager::BUTTON_OK);
    ASSERT_NE(text, nullptr);
    EXPECT_EQ(LanguageManager::GetText(LanguageManager::BUTTON_OK), text->English);
    EXPECT_FALSE(LanguageManager::GetPropertyName(1).empty());
    EXPECT_EQ(m_settings->GetDaliyRefreshTimeSpan().MsDown(), 5 * 3'600'000);
}

TEST_F(ConfigServiceTest, TriesAgainAfterAFailure) {
    m_game.m_platform.Content.Fail("Tables/ItemsConfig.bytes");
    EXPECT_FALSE(Load());
    EXPECT_EQ(m_game.m_platform.Sdk.CountOf("uploadLog"), 0);

    m_game.m_platform.Content.Add("Tables/ItemsConfig.bytes", "\n\x7F");
    EXPECT_FALSE(Load()) << "damaged";

    m_game.m_platform.Content.Add("Tables/ItemsConfig.bytes", "");
    m_game.m_platform.Sdk.Refuse("uploadLog");
    EXPECT_TRUE(Load()) << "a line less in the statistics is no failure";
    m_game.m_platform.Log.Lines(LogKind::Error);
    m_game.m_platform.Log.Lines(LogKind::Exception);
}

TEST_F(ConfigServiceTest, AsksTheStoreForLocalPrices) {
    ASSERT_TRUE(Load());
    Config().TryGetGoodsLocalInfo();
    EXPECT_EQ(m_settings->CurrencyState, 1);
    // Nine calls to the store end the loop if the state does not get to 2, and the check below
    // then fails.
    while (m_settings->CurrencyState != 2 && m_game.m_platform.Sdk.CountOf("getGoodsLocalInfo") < 9) {
        m_settings->CurrencyState = 0;  // as the answer does
        m_settings->LocalCurrencyCode = "EUR";
        m_game.m_platform.Run(1.1f);
    }
    EXPECT_EQ(m_settings->CurrencyState, 2);
    EXPECT_EQ(m_settings->CurrencyCode, "EUR");
}

}  // namespace
}  // namespace VelmorGames
