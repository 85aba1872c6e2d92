/*
 * Holds the game's settings, read from a JSON file shipped with the game and from the options
 * stored on the device. SetupAsync loads them in a fixed order: the platform's stack trace kinds,
 * the file, then the stored options, which are applied even when the file can't be fetched. The
 * option setters write to the store, and the volume setters also raise signals for listeners such
 * as the audio. The trace kinds double as the console's filter. The daily refresh time comes from
 * a replaceable source of text and is cached.
 */
#include "framework/services/GameSettings.h"

#include <charconv>
#include <cstdlib>
#include <stdexcept>

#include "codec/ProtoHelper.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/Files.h"
#include "platform/app/Application.h"
#include "platform/data/Records.h"
#include "platform/http/Http.h"
#include "platform/store/Store.h"

namespace VelmorGames {
namespace {

// "Config.json"
struct GameConfig {
    std::string Identifier, InternalVer, ExternalVer, UpdateVer;
    bool EnableUpdate = false, EnableUpdateTips = false, EnablePayment = false, EnableLog = false;
    std::string ReviewURL, UpdateURL_r0, UpdateURL_r1, UpdateURL_r2, DefaultCDN, CommentURL;
    std::string DefaultCurrencyCode, DefaultCurrencySymbol, DefaultLanguage;
    int DefaultPriceParities = 0;

    // The quoted names are the keys of the JSON and must match it; the members can be renamed
    // freely.
    void Describe(Description& d) {
        d.Field("Identifier", Identifier).Field("InternalVer", InternalVer).Field("ExternalVer", ExternalVer);
        d.Field("UpdateVer", UpdateVer).Field("EnableUpdate", EnableUpdate);
        d.Field("EnableUpdateTips", EnableUpdateTips).Field("EnablePayment", EnablePayment);
        d.Field("EnableLog", EnableLog).Field("ReviewURL", ReviewURL).Field("UpdateURL_r0", UpdateURL_r0);
        d.Field("UpdateURL_r1", UpdateURL_r1).Field("UpdateURL_r2", UpdateURL_r2);
        d.Field("DefaultCDN", DefaultCDN).Field("CommentURL", CommentURL);
        d.Field("DefaultCurrencyCode", DefaultCurrencyCode);
        d.Field("DefaultCurrencySymbol", DefaultCurrencySymbol).Field("DefaultLanguage", DefaultLanguage);
        d.Field("DefaultPriceParities", DefaultPriceParities);
    }
};

// Built at first use, so a source can be set even while other static objects are being
// constructed.
std::function<std::string()>& DailyRefreshSource() {
    static std::function<std::string()> source;
    return source;
}

}  // namespace

// Takes hours and minutes with optional seconds: "05:30" gives (5 * 60 + 30) * 60 * 1000 =
// 19,800,000 ms. "5", "24:00" and "5:30:99" throw std::invalid_argument.
TimeSpan GameSettings::ParseTimeOfDay(std::string_view text) {
    constexpr int LIMITS[] = {24, 60, 60};
    int parts[3] = {};
    const char* at = text.data();
    const char* const end = at + text.size();
    int count = 0;
    while (count < 3) {
        const auto read = std::from_chars(at, end, parts[count]);
        // On a bad or too large number `at` stays before it, so the check after the loop sees text
        // left over.
        if (read.ec != std::errc() || parts[count] < 0 || parts[count] >= LIMITS[count]) break;
        ++count;
        at = read.ptr;
        if (at == end || *at != ':') break;
        ++at;
    }
    // "5:30:" ends with two good parts and nothing left over, so only the test for the last colon
    // rejects it. For an empty text the count fails first and back() isn't called.
    if (count < 2 || at != end || text.back() == ':') {
        throw std::invalid_argument("no time of day: " + std::string(text));
    }
    return TimeSpan::FromMs(((parts[0] * int64_t{60} + parts[1]) * 60 + parts[2]) * 1000);
}

void GameSettings::Describe(Description& d) {
    SystemServiceComponent::Describe(d);
    d.Field("loginAddress", LoginAddress).Field("loginPort", LoginPort).Field("gameId", GameID);
}

// --- Loading

void GameSettings::Setup() {
    // The kind is looked up for each entry, so SetStackTraceLogType takes effect on the console at
    // once.
    DisposeWith(
        ConnectConsole(DebugPublisher::Listener(),
                       [this](LogType type) { return GetStackTraceLogType(type) != StackTraceKind::None; }),
        *this);
}

Routine GameSettings::SetupAsync() {
    co_await LoadConfigs();
    // Comes after the file has been applied, so it overrides the file's EnableLog.
    SetEnableLog(true);
}

Routine GameSettings::LoadConfigs() {
    // Must come before DealCfgSettings, whose SetEnableLog changes the platform's trace for plain
    // messages. Read afterwards with EnableLog off, that kind would be None and the console would
    // drop plain messages.
    DealPrefSettings();
    try {
        const HttpReply reply =
            co_await Http::Get(Utility::FixUrl(Utility::StreamingAssetsPath() + "/" + LOCAL_CONFIG_FILE));
        DealCfgSettings(reply.m_body);
    } catch (const HttpError& error) {
        m_logger.Warning(error.Text());
    }
    // Outside the try block, so the player's options are loaded after a failed request too.
    LoadPrefSettings();
}

void GameSettings::DealPrefSettings() {
    // Filled by the number of LogKind but read by that of LogType, so both enums must number their
    // kinds alike.
    for (int kind = 0; kind < LOG_KIND_COUNT; ++kind)
        m_traceTypes[kind] = platform::Log::StackTrace(static_cast<LogKind>(kind));
}

bool GameSettings::DealCfgSettings(std::string_view json) {
    // Parsed into a local first, so a text that can't be read leaves all settings unchanged.
    GameConfig config;
    try {
        FromJson(json, config);
    } catch (const FormatError& error) {
        m_logger.WarningFormat("{0}: {1}", LOCAL_CONFIG_FILE, error.what());
        return false;
    }
    // Takes the raw text, since GameConfig has no field for it, and is reached only once the JSON
    // has parsed.
    Network::ProtoHelper::SetCipherFromConfig(json);
    Identifier = config.Identifier;
    InternalVer = config.InternalVer;
    ExternalVer = config.ExternalVer;
    UpdateVer = config.UpdateVer;
    EnableUpdate = config.EnableUpdate;
    EnableUpdateTips = config.EnableUpdateTips;
    EnablePayment = config.EnablePayment;
    SetEnableLog(config.EnableLog);
    m_logger.Log("GameSetting: " + UpdateVer);
    // Whoever starts the game beside a server of its own says here where that one is.
    const char* const ownServer = std::getenv("VELMOR_SERVER");
    ReviewURL = ownServer ? ownServer : config.ReviewURL;
    UpdateURL_r0 = config.UpdateURL_r0;
    UpdateURL_r1 = config.UpdateURL_r1;
    UpdateURL_r2 = config.UpdateURL_r2;
    DefaultCDN = config.DefaultCDN;
    CommentURL = config.CommentURL;
    CurrencyCode = LocalCurrencyCode = config.DefaultCurrencyCode;
    CurrencySymbol = LocalCurrencySymbol = config.DefaultCurrencySymbol;
    DefaultLanguage = config.DefaultLanguage;
    const int parities = config.DefaultPriceParities;
    // 100 gives a factor of 0.01. Zero and negative values give 1, which also avoids a division by
    // zero.
    PriceParities = parities >= 1 ? 1.0f / static_cast<float>(parities) : 1.0f;
    return true;
}

void GameSettings::LoadPrefSettings() {
    // Going through the setters raises the signals, so listeners already subscribed get the stored
    // volumes. A volume equal to the current one raises nothing.
    SetSoundEffect(Store::GetFloat(GameDefines::PREFS_SOUND_EFFECT, 1));
    SetSoundMuisc(Store::GetFloat(GameDefines::PREFS_SOUND_MUSIC, 1));
    // Assigned directly, because SetQuality could write the fallback to the store and the check
    // below would take it for the player's choice.
    m_quality = static_cast<VelmorGames::Quality>(Store::GetInt(GameDefines::PREFS_GAME_QUALITY, 4));
    // Without a stored choice the engine keeps its own level.
    if (Store::Has(GameDefines::PREFS_GAME_QUALITY)) SetRuntimeQuality(m_quality);
    m_playerAutoMode = Store::GetInt(GameDefines::PREFS_PLAYER_AUTO_MODE, 0);
    m_playerBattleSpeed = Store::GetInt(GameDefines::PREFS_PLAYER_BATTLE_SPEED, 1);
}

// --- Options

void GameSettings::SetQuality(VelmorGames::Quality quality) {
    if (quality == m_quality) return;
    Store::SetInt(GameDefines::PREFS_GAME_QUALITY, static_cast<int>(quality));
    Store::Save();
    m_quality = quality;
    SetRuntimeQuality(quality);
}

void GameSettings::SetRuntimeQuality(VelmorGames::Quality quality) {
    // Whatever is neither High nor Middle gets 3, including a stored number that matches no
    // enumerator.
    const int level = quality == VelmorGames::Quality::High     ? 5
                      : quality == VelmorGames::Quality::Middle ? 4
                                                                : 3;
    m_logger.WarningFormat("Set quality level: {0}", level);
    Application::SetQualityLevel(level);
}

void GameSettings::SetSoundEffect(float volume) {
    if (volume == m_soundVolume) return;
    Store::SetFloat(GameDefines::PREFS_SOUND_EFFECT, volume);
    Store::Save();
    // Raised before the member is assigned: a handler must use its argument, as the member still
    // holds the old volume. For the same reason a handler must not set this volume again, since
    // the check above wouldn't stop it.
    OnSoundVolumeChanged.Raise(volume);
    m_soundVolume = volume;
}

void GameSettings::SetSoundMuisc(float volume) {
    if (volume == m_muiscVolume) return;
    Store::SetFloat(GameDefines::PREFS_SOUND_MUSIC, volume);
    Store::Save();
    // The same order as in SetSoundEffect, with the same rule for handlers.
    OnMusicVolumeChanged.Raise(volume);
    m_muiscVolume = volume;
}

void GameSettings::SetPlayerAutoMode(int mode) {
    // Unlike the volumes, this is written to the store on each call, even when nothing changed.
    m_playerAutoMode = mode;
    Store::SetInt(GameDefines::PREFS_PLAYER_AUTO_MODE, mode);
    Store::Save();
}

void GameSettings::SetPlayerBattleSpeed(int step) {
    m_playerBattleSpeed = step;
    Store::SetInt(GameDefines::PREFS_PLAYER_BATTLE_SPEED, step);
    Store::Save();
}

std::string GameSettings::CashItemPlatforms() {
    const GameSettings* const settings = Instance();
    // An Identifier ending in "mc" gives "1,3"; any other, or no settings instance yet, gives
    // "1,2".
    return settings && settings->Identifier.ends_with("mc") ? "1,3" : "1,2";
}

// --- Log

void GameSettings::SetEnableLog(bool isEnabled) {
    // Logged before the assignment, because the message shows the old state beside the new.
    m_logger.WarningFormat("Change log status, from {0} to {1}", m_enableLog, isEnabled);
    m_enableLog = isEnabled;
    // What the console lets through was settled at start and stays.
    platform::Log::SetStackTrace(LogKind::Plain, isEnabled ? StackTraceKind::Brief : StackTraceKind::None);
}

StackTraceKind GameSettings::GetStackTraceLogType(LogType type) const {
    // A negative value becomes a huge index, so one comparison covers both ends. Kinds out of
    // range count as Brief, which the console lets through.
    const size_t index = static_cast<size_t>(type);
    return index < std::size(m_traceTypes) ? m_traceTypes[index] : StackTraceKind::Brief;
}

// Changes this table, and with it the console's filter, but not the platform's own trace setting.
void GameSettings::SetStackTraceLogType(LogType type, StackTraceKind trace) {
    const size_t index = static_cast<size_t>(type);
    if (index < std::size(m_traceTypes)) m_traceTypes[index] = trace;
}

// --- Daily refresh

void GameSettings::SetDailyRefreshSource(std::function<std::string()> source) {
    DailyRefreshSource() = std::move(source);
}

TimeSpan GameSettings::GetDaliyRefreshTimeSpan() {
    // Asks the source anew on each call and lets the exception for a malformed text through to the
    // caller.
    return ParseTimeOfDay(DailyRefreshSource() ? DailyRefreshSource()() : "");
}

int64_t GameSettings::GetDaliyRefreshTime() {
    // Negative means not worked out yet; a parsed time lies between 0 and 86,399,000, so midnight
    // is cached as well. A source set later doesn't by itself change the cached time. If parsing
    // throws, nothing is cached and the next call tries again.
    if (m_daliyRefreshTime < 0) m_daliyRefreshTime = GetDaliyRefreshTimeSpan().MsDown();
    return m_daliyRefreshTime;
}

}  // namespace VelmorGames
