#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "platform/time/Time.h"

namespace VelmorGames {

// Graphics quality as the player chooses it.
enum class Quality { Unknow, Low, Middle, High };

// Settings of all kinds in one place: the shipped file "Config.json", the player's options in the
// store, and what the start-up flow learns later (members without comment are its own).
class GameSettings : public SystemServiceComponent<GameSettings> {
    VELMOR_CLASS(GameSettings);

    static constexpr int COMBAT_SPEED_STEP = 3;
    static constexpr float COMBAT_SPEED_DEFAULT = 2.0f;
    static constexpr float COMBAT_SPEED_INTERVAL = 0.5f;
    static constexpr float PURCHASE_OVERTIME = 10.0f;  // seconds
    static constexpr const char* LOCAL_CONFIG_FILE = "Config.json";

    enum StateBool { Disabled, Enabled, Development };

    // --- The player's options. Each change is stored at once.
    VelmorGames::Quality Quality() const { return m_quality; }
    void SetQuality(VelmorGames::Quality quality);
    void SetRuntimeQuality(VelmorGames::Quality quality);
    float SoundEffect() const { return m_soundVolume; }
    void SetSoundEffect(float volume);
    float SoundMuisc() const { return m_muiscVolume; }
    void SetSoundMuisc(float volume);
    int PlayerAutoMode() const { return m_playerAutoMode; }
    void SetPlayerAutoMode(int mode);
    int PlayerBattleSpeed() const { return m_playerBattleSpeed; }
    void SetPlayerBattleSpeed(int step);
    // Raised with the new volume while the members still hold the old one.
    Signal<float> OnMusicVolumeChanged;
    Signal<float> OnSoundVolumeChanged;

    // --- From "Config.json"; the start-up flow may replace them.
    std::string Identifier, InternalVer, ExternalVer, UpdateVer;
    bool EnableUpdate = false, EnableUpdateTips = false, EnablePayment = false;
    std::string ReviewURL, UpdateURL_r0, UpdateURL_r1, UpdateURL_r2, DefaultCDN, CommentURL, AppStoreURL;
    std::string CurrencyCode, CurrencySymbol;            // shown with prices
    std::string LocalCurrencyCode, LocalCurrencySymbol;  // as the store last reported them
    std::string DefaultLanguage;
    float PriceParities = 0;

    // --- Of the chosen server and the application-info document.
    std::string LoginAddress;
    int LoginPort = 0;
    int GameID = 0;
    int GameStatus = 0;
    std::string GameMessage;
    bool GameInReview = false;
    float OrderRate = 0, OrderAmount = 0;
    // Local prices: 0 not asked yet, 1 asked, 2 all settled.
    int CurrencyState = 0;

    // When true, requests report success without being sent.
    static inline bool IsOffline = false;
    // "1,3" for an application identifier that ends with "mc", else "1,2".
    static std::string CashItemPlatforms();

    bool EnableLog() const { return m_enableLog; }
    void SetEnableLog(bool isEnabled);
    // Which kinds of the log's stream reach the program's log: all but those set to None.
    StackTraceKind GetStackTraceLogType(LogType type) const;
    void SetStackTraceLogType(LogType type, StackTraceKind trace);

    // Time of day at which the game's day begins, from the global settings record. A text that is no
    // time throws std::invalid_argument.
    static TimeSpan GetDaliyRefreshTimeSpan();
    int64_t GetDaliyRefreshTime();  // milliseconds, read once
    // Gives that record's text. Set by whoever loads the tables.
    static void SetDailyRefreshSource(std::function<std::string()> source);
    // "5:00" or "05:00:00"; throws std::invalid_argument for anything else.
    static TimeSpan ParseTimeOfDay(std::string_view text);

    void Setup() override;
    Routine SetupAsync() override;
    void Describe(Description& d) override;

    // The steps of loading. False, with nothing changed, for a text that is no such file.
    bool DealCfgSettings(std::string_view json);
    void LoadPrefSettings();
    void DealPrefSettings();

private:
    Routine LoadConfigs();

    DebugLogger m_logger{"GameSettings"};
    VelmorGames::Quality m_quality = VelmorGames::Quality::Unknow;
    float m_soundVolume = -1;
    float m_muiscVolume = -1;
    int m_playerAutoMode = 0;
    int m_playerBattleSpeed = 1;
    bool m_enableLog = true;
    int64_t m_daliyRefreshTime = -1;
    StackTraceKind m_traceTypes[5] = {StackTraceKind::Brief, StackTraceKind::Brief, StackTraceKind::Brief,
                                      StackTraceKind::Brief, StackTraceKind::Brief};
};

}  // namespace VelmorGames
