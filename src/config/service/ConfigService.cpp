/*
 * Connects the table registry with the running game. On creation the service makes itself the
 * registry's host and the localisation's text table, and on destruction it takes both back.
 * LoadAllConfigs feeds each asset to ConfigManager between BeginLoad and EndLoad and reports by
 * events. Afterwards calls go both ways: the registry asks here for texts, currency and prices,
 * and the localisation looks up its texts in the registry through FindText.
 */
#include "config/service/ConfigService.h"

#include "framework/RegisterFramework.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/content/Content.h"

namespace VelmorGames {
namespace {

constexpr const char* TABLES = "ProtoData";
constexpr int64_t HOUR_MS = 3'600'000;

// Borrows the asset's memory without copying; the view is good only while the asset is loaded.
Codec::ByteView BytesOf(const TextAsset& asset) {
    return {reinterpret_cast<const uint8_t*>(asset.Bytes().data()), asset.Bytes().size()};
}

}  // namespace

void ConfigService::OnCreated() {
    SystemServiceComponent::OnCreated();
    // A second instance must not take over the links of the first. OnDestroyed makes the same
    // check, so it can't cut them either.
    if (Instance() != this) return;
    ConfigManager::Instance().SetHost(this);
    LanguageManager::SetTextTable(this);
    // Looks the constants up at each call instead of once, because this runs before LoadAllConfigs
    // can have filled them. Until then the answer is an empty string.
    GameSettings::SetDailyRefreshSource([] {
        const Template::GlobalConfigTemplate* const global = ConfigManager::Global();
        return global ? std::string(global->DailyRefreshTime) : std::string();
    });
}

void ConfigService::OnDestroyed() {
    if (Instance() == this) {
        ConfigManager::Instance().SetHost(nullptr);
        LanguageManager::SetTextTable(nullptr);
        GameSettings::SetDailyRefreshSource(nullptr);
    }
    SystemServiceComponent::OnDestroyed();
}

void ConfigService::OnUpdate() {
    ConfigManager::Instance().UpdateGoodsLocalInfo(Time::Delta().Seconds());
}

Routine ConfigService::LoadAllConfigs() {
    ConfigManager& config = ConfigManager::Instance();
    config.BeginLoad();
    // Shared, since both the asset callback and this coroutine hold it across frames.
    const auto hasConstants = std::make_shared<bool>(false);  // without them there were no tables at all
    LoadAllHandle<TextAsset> tables =
        Content::LoadAll<TextAsset>(TABLES, [&config, hasConstants](const AssetPointer<TextAsset>& asset) {
            if (asset->Name() == "GlobalConfig") *hasConstants = true;
            config.LoadAsset(asset->Name(), BytesOf(*asset));
        });
    while (!tables.IsDone()) {
        Publish(LoadingProgressEvent{.Message = "Config Loaded.", .Progress = tables.Progress()});
        co_await NextFrame{};
    }
    // EndLoad is told of a failure if the loading failed or GlobalConfig never came, and its
    // answer alone decides what the event says.
    const bool isLoaded = config.EndLoad(tables.Succeeded() && *hasConstants);
    // The registry was given views into these assets, so they are kept until EndLoad is through.
    tables.Release();
    if (isLoaded) CallSdk(InterfaceSDK::uploadLog, "41_config_loaded");
    Publish(ConfigLoadedEvent{.HasError = !isLoaded});
}

const ServerInfo* ConfigService::GetCommandServer(int32_t realmId) const {
    // Whole hours, cut towards zero: an offset of 5:30 is 19,800,000 ms and gives 5, and -3:30
    // gives -3.
    const auto userZone = static_cast<int32_t>(Application::UtcOffsetMs() / HOUR_MS);
    return ConfigManager::Instance().GetCommandServer(realmId, userZone);
}

void ConfigService::Log(LogLevel level, const std::string& message) {
    switch (level) {
        case LogLevel::Log:
            return m_logger.Log(message);
        case LogLevel::Warning:
            return m_logger.Warning(message);
        case LogLevel::Error:
            return m_logger.Error(message);
    }
}

CurrencyState ConfigService::GetCurrency() {
    const GameSettings* const settings = GameSettings::Instance();
    if (!settings) return ConfigHost::GetCurrency();
    return {.m_state = settings->CurrencyState,
            .m_code = settings->CurrencyCode,
            .m_symbol = settings->CurrencySymbol,
            .m_localCode = settings->LocalCurrencyCode,
            .m_localSymbol = settings->LocalCurrencySymbol};
}

// Writes back three of the five values that GetCurrency reads; the local code and symbol stay as
// the settings have them.
void ConfigService::SetCurrency(const CurrencyState& currency) {
    GameSettings* const settings = GameSettings::Instance();
    if (!settings) return;
    settings->CurrencyState = currency.m_state;
    settings->CurrencyCode = currency.m_code;
    settings->CurrencySymbol = currency.m_symbol;
}

void ConfigService::AskLocalPrices(const std::string& payIds) {
    CallSdk(InterfaceSDK::getGoodsLocalInfo, payIds);
}

// Neither statistics nor local prices are worth stopping the game's start for.
void ConfigService::CallSdk(void (*call)(const std::string&), const std::string& argument) {
    // A std::exception from the SDK is logged and ends here, so in LoadAllConfigs the
    // ConfigLoadedEvent still goes out after a failed upload.
    try {
        call(argument);
    } catch (const std::exception&) {
        m_logger.Exception(std::current_exception());
    }
}

// Points into the table record itself, so the result lives no longer than that record. Null means
// there is no such text; a column without a case of its own falls back to simplified Chinese.
const std::string* ConfigService::FindText(int textId, TextColumn column) const {
    const Template::TextTemplate* const text = ConfigManager::Instance().FindTextTemplate(textId);
    if (!text) return nullptr;
    switch (column) {
        case TextColumn::English:
            return &text->English;
        case TextColumn::ChineseTraditional:
            return &text->ChineseTraditional;
        case TextColumn::ChineseSimplified:
            break;
    }
    return &text->ChineseSimplified;
}

int ConfigService::FindPropertyNameText(int propertyType) const {
    const Template::AttributeTemplate* const attribute =
        ConfigManager::Instance().FindAttributeTemplate(propertyType);
    // Zero stands for a property without a record.
    return attribute ? attribute->NameText : 0;
}

void RegisterConfig() {
    RegisterComponent<ConfigService>();
}

}  // namespace VelmorGames
