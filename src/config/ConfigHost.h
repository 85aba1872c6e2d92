#pragma once

#include <cstdint>
#include <string>

namespace VelmorGames {

// The currency that prices are shown in. The settings service keeps it.
struct CurrencyState {
    // 0 or below: nothing asked and nothing settled; 1: a question under way; 2: every price settled.
    int32_t m_state = 0;
    std::string m_code{}, m_symbol{};            // shown with prices
    std::string m_localCode{}, m_localSymbol{};  // as the store reported them last
};

// What the registry needs of the services above it. Whoever starts the game plugs one in; without it, as in
// the server, texts read empty, nothing is logged and no price is asked for.
class ConfigHost {
public:
    enum class LogLevel { Log, Warning, Error };

    virtual ~ConfigHost() = default;
    virtual void Log(LogLevel, const std::string& /*message*/) {}
    virtual std::string GetText(int32_t /*textId*/) { return {}; }
    virtual CurrencyState GetCurrency() {
        CurrencyState settled;
        settled.m_state = 2;
        return settled;
    }
    virtual void SetCurrency(const CurrencyState&) {}
    // The answer comes later and sets CurrencyState back to 0.
    virtual void AskLocalPrices(const std::string& /*payIds, with commas*/) {}
};

}  // namespace VelmorGames
