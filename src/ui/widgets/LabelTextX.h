#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

#include "framework/PlatformNames.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/Format.h"
#include "platform/ui/Label.h"
#include "ui/widgets/ResourceKind.h"

namespace VelmorGames {

// How a price is written.
struct CostLook {
    bool m_format = false;            // 12K in place of 12000
    bool m_showOriginalCost = false;  // "what is owned/the price" in place of the price alone
    std::string_view m_symbol{};      // before the number
};

// How texts and numbers come onto the labels of the screens. A label that isn't there is passed over.
//
//     LabelTextX::SetTextValue(m_name, hero.Name());
//     LabelTextX::SetTextKey(m_level, "UI_LEVEL", card.Level());
//     LabelTextX::SetCost(m_price, ResourceKind::Gold, 12'000, {.m_format = true});
struct LabelTextX {
    // 9999, 12K, 34M: cut, not rounded.
    static std::string Format(int64_t source);

    // --- The text as it is; with values, its placeholders filled.
    template <class... Args>
    static void SetTextValue(Label* label, std::string_view text, const Args&... args) {
        if (!label) return;
        if constexpr (sizeof...(Args) == 0) {
            label->SetText(std::string(text));
        } else {
            label->SetText(VelmorGames::Format(text, args...));
        }
    }
    // A number is either an id of the text tables (SetLanguageText) or meant itself (SetNumber).
    template <class Number>
        requires std::is_arithmetic_v<Number>
    static void SetTextValue(Label* label, Number number) = delete;

    // --- What a player wrote: other people's names and words bring no tags with them.
    static void SetPlayerText(Label* label, std::string_view text) {
        if (label) label->SetText(Label::Escape(text));
    }

    // --- The language's text of a key of its file, or of an id of the text tables.
    template <class... Args>
    static void SetTextKey(Label* label, std::string_view key, const Args&... args) {
        if (label) label->SetText(LanguageManager::GetText(key, args...));
    }
    template <class... Args>
    static void SetLanguageText(Label* label, int textId, const Args&... args) {
        if (label) label->SetText(LanguageManager::GetText(textId, args...));
    }

    // The same, but a label that follows the language by itself keeps its own text.
    static void SetLocalText(Label* label, int textId);

    // --- Plain digits, or as Format writes them.
    static void SetNumber(Label* label, int64_t number) {
        if (label) label->SetText(std::to_string(number));
    }
    static void SetShortNumber(Label* label, int64_t number) {
        if (label) label->SetText(Format(number));
    }

    // --- A price, red when the player has less. `owned` is what counts in place of the player's own.
    static void SetCost(Label* label, ResourceKind kind, double cost, const CostLook& look = {});
    static void SetCost(Label* label, int64_t owned, double cost, const CostLook& look = {});
    static std::string CostText(int64_t owned, double cost, const CostLook& look = {});
    // 0 for kinds that nothing is priced in.
    static int64_t HaveResourceCount(ResourceKind kind);

    // --- At most `maxLength` characters, and `endWith` where some were left out. An empty text is that
    // alone.
    static std::string GetTextTruncateResult(std::string_view text, int maxLength, std::string_view endWith,
                                             bool countByByteLength = false);
    static void SetTextTruncate(Label* label, std::string_view text, int maxLength,
                                std::string_view endWith = "...") {
        SetTextValue(label, GetTextTruncateResult(text, maxLength, endWith));
    }

    // --- Colours: of the whole label in 0 to 255, or of a part of a text, with and without its alpha.
    static void SetTextColor(Label* label, uint8_t r, uint8_t g, uint8_t b, uint8_t a);
    static std::string ToColor(std::string_view msg, const Colour& colour);
    static std::string GetString(std::string_view str, const Colour& colour);

    // What is left until something happens: "26:03:04" or, from a day on, "1d 2h 3m 4s". Nothing for 0 and
    // less.
    static std::string RemainingTime(int64_t milliseconds);
    // The same for what is far off: "02:05:09" or, from so many days on, "2 days 3 hours".
    static std::string Countdown(TimeSpan left, int daysFrom = 1);

    // The label follows the value. Whoever owns the label ends the subscription.
    template <class Source>
    static Subscription SubscribeToText(const Source& source, Label* text) {
        return source.Subscribe([text = Ref<Label>(text)](const auto& value) {
            if (text) text->SetText(VelmorGames::Format("{0}", value));
        });
    }
};

}  // namespace VelmorGames
