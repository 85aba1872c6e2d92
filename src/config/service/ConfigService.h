#pragma once

#include "config/ConfigManager.h"
#include "config/service/ConfigEvents.h"
#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "framework/services/LanguageManager.h"

namespace VelmorGames {

// Brings the tables into the game, and the game's services to the tables: loads every asset into
// ConfigManager, gives the localisation the texts that stand in tables, and lets the shops ask the platform
// SDK for local prices.
class ConfigService : public SystemServiceComponent<ConfigService>, public ConfigHost, public ITextTable {
    VELMOR_CLASS(ConfigService);

    // Loads all tables. A LoadingProgressEvent a frame meanwhile, and one ConfigLoadedEvent at the end.
    //     Start(ConfigService::Instance()->LoadAllConfigs());
    Routine LoadAllConfigs();

    // Where to log in unless the player chooses, seen from the device's time zone.
    const ServerInfo* GetCommandServer(int32_t realmId) const;

    void OnCreated() override;
    void OnDestroyed() override;
    // Frames of the platform, not updates of the kernel: prices come in while that is paused too.
    void OnUpdate() override;

private:
    // ConfigHost
    void Log(LogLevel level, const std::string& message) override;
    std::string GetText(int32_t textId) override { return LanguageManager::GetText(textId); }
    CurrencyState GetCurrency() override;
    void SetCurrency(const CurrencyState& currency) override;
    void AskLocalPrices(const std::string& payIds) override;
    void CallSdk(void (*call)(const std::string&), const std::string& argument);

    // ITextTable
    const std::string* FindText(int textId, TextColumn column) const override;
    int FindPropertyNameText(int propertyType) const override;

    DebugLogger m_logger{"ConfigManager"};
};

// The classes of this folder that templates name.
void RegisterConfig();

}  // namespace VelmorGames
