/*
 * Turns numbers, prices, colours and times into the texts of labels. A price by kind of resource
 * first looks up what the player owns, then goes through CostText, which shortens numbers by
 * Format and marks what is too dear. Colours become tags inside the text, so one label can show
 * several. Units and the longer time texts come from the player's language. Nothing is stored here
 * between calls.
 */
#include "ui/widgets/LabelTextX.h"

#include <algorithm>
#include <cmath>

#include "base/Utf8.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/Split.h"
#include "platform/ui/LocalLabel.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

constexpr const char* TOO_DEAR = "<color=#FE5F60>{0}</color>";

std::string Digits(int64_t number, bool format) {
    return format ? LabelTextX::Format(number) : std::to_string(number);
}

// Rounds instead of cutting off: 0.5 gives 128. Values outside 0 to 1 are clamped, which keeps
// each channel at two hex digits.
int Channel(float part) {
    return std::clamp(static_cast<int>(std::lround(part * 255)), 0, 255);
}

std::string Hex(const Colour& colour) {
    return Format("{0:X2}{1:X2}{2:X2}", Channel(colour.r), Channel(colour.g), Channel(colour.b));
}

}  // namespace

// Shortens from 10,000 in thousands and from 10,000,000 in millions, and the division drops the
// rest: 9,999 stays, 19,999 becomes 19 with the unit, 9,999,999 becomes 9999 with it. Negative
// numbers are never shortened.
std::string LabelTextX::Format(int64_t source) {
    if (source >= 10'000'000) {
        return std::to_string(source / 1'000'000) + LanguageManager::GetText("COMMON_COST_UNIT_M");
    }
    if (source >= 10'000)
        return std::to_string(source / 1000) + LanguageManager::GetText("COMMON_COST_UNIT_K");
    return std::to_string(source);
}

void LabelTextX::SetLocalText(Label* label, int textId) {
    // A label with a LocalLabel is left alone.
    if (label && !label->Object()->Get<platform::LocalLabel>()) SetLanguageText(label, textId);
}

// --- Prices

std::string LabelTextX::CostText(int64_t owned, double cost, const CostLook& look) {
    // Rounded up, so a cost of 2.5 is shown as 3 and not as less than is asked.
    const auto price = static_cast<int64_t>(std::ceil(cost));
    std::string text =
        std::string(look.m_symbol) + Digits(look.m_showOriginalCost ? owned : price, look.m_format);
    // Must come before the slash is added: only the symbol and the first number get the colour,
    // and the price after the slash keeps the label's own.
    if (cost > static_cast<double>(owned)) text = VelmorGames::Format(TOO_DEAR, text);
    // Here the first number was what the player owns, giving "owned/price". Without m_format the
    // cost after the slash is not rounded up.
    if (look.m_showOriginalCost)
        text += "/" + (look.m_format ? Format(price) : VelmorGames::Format("{0}", cost));
    return text;
}

void LabelTextX::SetCost(Label* label, int64_t owned, double cost, const CostLook& look) {
    if (label) label->SetText(CostText(owned, cost, look));
}

void LabelTextX::SetCost(Label* label, ResourceKind kind, double cost, const CostLook& look) {
    SetCost(label, HaveResourceCount(kind), cost, look);
}

int64_t LabelTextX::HaveResourceCount(ResourceKind kind) {
    // The player's data must be loaded, since it is dereferenced for every kind.
    const PlayerInfo& info = *Me::Instance()->PlayerInfo;
    switch (kind) {
        case ResourceKind::Gold:
            return info.Gold();
        case ResourceKind::Crystal:
            return info.Crystal();
        case ResourceKind::Energy:
            return info.Energy();
        case ResourceKind::Wing:
            return info.ArenaInvitation();
        case ResourceKind::MindCrystal:
            return info.MindCrystal();
        case ResourceKind::SkinChip:
            return info.SkinChipCount();
        case ResourceKind::TechPoint:
            return info.TechPointCount();
        case ResourceKind::PeakWing:
            return info.ArenaPeakInvitation();
        case ResourceKind::WashingPoint:
            return info.RuneWashingPoint();
        case ResourceKind::WashingLock:
            return info.RuneWashingLock();
        case ResourceKind::WorldHeart:
            return info.WorldHeart();
        case ResourceKind::CommemorativeBadges:
            return info.CommemorativeBadges();
        case ResourceKind::CorePower:
            return info.CorePower();
        case ResourceKind::ResetCrystal:
            return info.ResetCrystal();
        default:
            // A kind without a count here looks like owning nothing, so any cost above 0 is marked
            // as too dear.
            return 0;
    }
}

// --- Long texts, colours, time

std::string LabelTextX::GetTextTruncateResult(std::string_view text, int maxLength, std::string_view endWith,
                                              bool countByByteLength) {
    std::string result(text);
    if (text.empty()) return result.append(endWith);
    size_t end = 0;
    int length = 0;
    size_t wanted = 0;  // bytes of the first `maxLength` characters
    while (end < text.size()) {
        // Moves `end` past one whole character, so the cut never falls inside one of several
        // bytes. With a maxLength of 0 `wanted` stays 0 and only endWith is left.
        base::NextCharacter(text, end);
        if (++length <= maxLength) wanted = end;
    }
    if (maxLength >= (countByByteLength ? static_cast<int>(text.size()) : length)) return result;
    result.resize(std::min(wanted, text.size()));
    // Drops blanks before the ending. If nothing else is left, the search gives npos, and adding 1
    // wraps to 0, which erases everything.
    result.erase(result.find_last_not_of(" \t\r\n") + 1);
    return result.append(endWith);
}

void LabelTextX::SetTextColor(Label* label, uint8_t r, uint8_t g, uint8_t b, uint8_t a) {
    if (!label) return;
    const auto part = [](uint8_t channel) { return static_cast<float>(channel) / 255; };
    label->SetColour({part(r), part(g), part(b), part(a)});
}

// Carries the alpha as a fourth pair of digits: opaque red gives "FF0000FF". GetString leaves it
// out.
std::string LabelTextX::ToColor(std::string_view msg, const Colour& colour) {
    return VelmorGames::Format("<color=#{0}{1:X2}>{2}</color>", Hex(colour), Channel(colour.a), msg);
}

std::string LabelTextX::GetString(std::string_view str, const Colour& colour) {
    return VelmorGames::Format("<color=#{0}>{1}</color>", Hex(colour), str);
}

std::string LabelTextX::RemainingTime(int64_t milliseconds) {
    if (milliseconds <= 0) return "";
    // Each unit is what the next larger one leaves over: 125,000 milliseconds give 5 seconds and 2
    // minutes. Less than a second still shows as zeros; only 0 and below give an empty text.
    const auto seconds = static_cast<int>(milliseconds / 1000 % 60);
    const auto minutes = static_cast<int>(milliseconds / 60'000 % 60);
    const auto hours = static_cast<int>(milliseconds / GameDefines::HOUR_OF_MILLISECONDS % 24);
    const int64_t days = milliseconds / GameDefines::DAY_OF_MS;
    return days > 0 ? LanguageManager::GetText("TEXT_DAY_TIME_MSG", days, hours, minutes, seconds)
                    : TimerUtil::FormatHMS(hours, minutes, seconds);
}

std::string LabelTextX::Countdown(TimeSpan left, int daysFrom) {
    const int seconds = static_cast<int>(left.Us() / 1'000'000), hours = seconds / 3600;
    // Hours are not wrapped at 24 here: with a daysFrom of 2, 47 hours still show as 47. From 48
    // on the text has days and hours, so 50 hours become 2 days and 2 hours.
    if (hours < 24 * daysFrom) return TimerUtil::FormatHMS(hours, seconds / 60 % 60, seconds % 60);
    constexpr size_t DAYS = 1, HOURS = 2;
    const std::vector<std::string> units = Split(LanguageManager::GetText("COMMON_TIME_UNIT"), '|');
    // A translation with fewer units gives an empty one instead of reading past the end.
    const auto unit = [&units](size_t i) { return i < units.size() ? units[i] : ""; };
    // Chinese is written without gaps.
    return VelmorGames::Format(LanguageManager::IsEnglish() ? "{0} {1} {2} {3}" : "{0}{1}{2}{3}", hours / 24,
                               unit(DAYS), hours % 24, unit(HOURS));
}

}  // namespace VelmorGames
