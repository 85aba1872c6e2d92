/*
 * Turns the identity record into text and back, derives age ranges from identity numbers, and
 * keeps the text enciphered in the store. Saving runs from ToString to SaveLocalData; loading runs
 * from LoadLocalData to FromString, which works out the age range again through AgeRangeOf.
 * BirthdayIn serves both that calculation and CheckId, so a number that passes the check also
 * yields a birthday. Commas matter throughout: they separate the fields, and they tell a plain
 * record from an enciphered one.
 */
#include "features/playtime/RealAuthInfo.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <vector>

#include "base/Utf8.h"
#include "codec/Base64.h"
#include "codec/Cipher.h"
#include "framework/services/DebugLogger.h"
#include "framework/services/GameSettings.h"
#include "platform/store/Store.h"

namespace VelmorGames {
namespace {

using platform::DateTime;
using Range = AuthAgeRangeEnum;

// m_name goes into the stored record, m_label into the log.
constexpr struct {
    Range m_range;
    const char* m_name;
    const char* m_label;
} RANGES[] = {
    {Range::None, "None", "空"},
    {Range::Infant, "Infant", "幼儿，未满8周岁"},
    {Range::Junior, "Junior", "少年，8~16周岁"},
    {Range::Nonage, "Nonage", "未成年，未满18，大于16岁"},
    {Range::Adult, "Adult", "成年"},
};

// Dereferences the search result unchecked, so each range needs a row.
const auto& RowOf(Range range) {
    return *std::ranges::find(RANGES, range, [](const auto& row) { return row.m_range; });
}

// The whole text has to be the number: "12" gives 12, while "12a", an empty text or a value too
// large for the type gives 0.
template <class Number>
Number NumberOrZero(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : Number{};
}

// A comma inside a name would shift all the fields after it when the record is read.
std::string WithoutCommas(std::string text) {
    std::erase(text, ',');
    return text;
}

bool AreDigits(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

// None for a day that no calendar has.
std::optional<DateTime> BirthdayIn(std::string_view id) {
    constexpr size_t ADDRESS = 6, OLD_FORM = 15, NEW_FORM = 18;
    if (id.size() != OLD_FORM && id.size() != NEW_FORM) return std::nullopt;
    // The old form has a two-digit year, always taken as 19xx: 800229 becomes 19800229. The new
    // form carries all eight digits.
    const std::string day = id.size() == OLD_FORM ? "19" + std::string(id.substr(ADDRESS, 6))
                                                  : std::string(id.substr(ADDRESS, 8));
    if (!AreDigits(day)) return std::nullopt;
    DateTime birthday;
    birthday.m_year = NumberOrZero<int>(std::string_view(day).substr(0, 4));
    birthday.m_month = NumberOrZero<int>(std::string_view(day).substr(4, 2));
    birthday.m_day = NumberOrZero<int>(std::string_view(day).substr(6, 2));
    // A time stamp converts back only to a day that exists, so 30 February can't return unchanged
    // and is refused.
    const DateTime real = DateTime::FromUnixMs(birthday.ToUnixMs());
    const bool isReal =
        real.m_year == birthday.m_year && real.m_month == birthday.m_month && real.m_day == birthday.m_day;
    return isReal && birthday.m_year > 0 ? std::optional(birthday) : std::nullopt;
}

}  // namespace

// --- The record

std::string RealAuthInfo::ToString() const {
    // The order must match the indexes in FromString. The server's age, charges and daily time are
    // not kept.
    return Format("{0},{1},{2},{3},{4},{5},{6}", WithoutCommas(Name), WithoutCommas(IdCard), GameTime,
                  LastEnterGameTime, UnVerificationEnterGameTime, RowOf(AgeRange).m_name,
                  IsGuestAccount ? "True" : "False");
}

RealAuthInfo RealAuthInfo::FromString(std::string_view text, const DateTime& today) {
    // Starts with seven empty fields, so a short record leaves the missing ones empty and their
    // numbers 0. The min calls cover the last field, which has no comma after it.
    std::vector<std::string_view> fields(7);
    for (size_t i = 0; i < fields.size(); ++i) {
        const size_t end = std::min(text.find(','), text.size());
        fields[i] = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    RealAuthInfo info;
    info.Name = fields[0];
    info.IdCard = fields[1];
    info.GameTime = NumberOrZero<int>(fields[2]);
    info.LastEnterGameTime = NumberOrZero<int64_t>(fields[3]);
    info.UnVerificationEnterGameTime = NumberOrZero<int64_t>(fields[4]);
    // The stored range name is passed over: the player may have had a birthday since it was
    // written.
    info.AgeRange = IdentityRules::AgeRangeOf(info.IdCard, today);
    return info;
}

std::string RealAuthInfo::FormatOutput() const {
    constexpr float MS_TO_SECONDS = 0.001f;
    return Format(
        "今日游戏时长：{0}分钟\n年龄段：{1}\n{2}\n今日限时：{3}分钟\n今日充值：{4}\n本月充值：{5}\n游客：{6}",
        static_cast<float>(DaliyTime) * MS_TO_SECONDS / 60, RowOf(AgeRange).m_label,
        IsHoliday ? "节假日" : "工作日", GetUnderAgeOnlineBaseHours(IsHoliday, false) * 60, DaliyCharge,
        MonthCharge, IsGuestAccount);
}

float RealAuthInfo::GetUnderAgeOnlineBaseHours(bool isHoliday, bool enableDebugMode) {
    // The short test limits, 6 and 12 minutes, need both the argument and logging switched on.
    if (enableDebugMode && GameSettings::Instance()->EnableLog()) return isHoliday ? 0.2f : 0.1f;
    return isHoliday ? 3.0f : 1.5f;
}

// --- What a number tells

Range IdentityRules::AgeRangeOf(int age) {
    // Zero and below mean unknown, and so does an age under one year. The upper bounds are
    // exclusive: 7 is Infant, 8 Junior, 16 Nonage and 18 Adult.
    if (age < 1) return Range::None;
    if (age < 8) return Range::Infant;
    if (age < 16) return Range::Junior;
    return age < 18 ? Range::Nonage : Range::Adult;
}

Range IdentityRules::AgeRangeOf(std::string_view id, const DateTime& today) {
    const std::optional<DateTime> birthday = BirthdayIn(id);
    if (!birthday) return Range::None;
    // Takes a year off until this year's birthday. Born on 15 September 2010, a player is 15 and
    // Junior on 14 September 2026, and 16 and Nonage a day later.
    const bool isBefore =
        std::pair(today.m_month, today.m_day) < std::pair(birthday->m_month, birthday->m_day);
    return AgeRangeOf(today.m_year - birthday->m_year - (isBefore ? 1 : 0));
}

bool IdentityRules::IsChinese(std::string_view name) {
    for (size_t at = 0; at < name.size();) {
        const char32_t character = base::NextCharacter(name, at);
        // Spaces, Latin letters and the middle dot fall outside this range, so a name containing
        // one is refused.
        if (character < 0x4E00 || character > 0x9FA5) return false;
    }
    return !name.empty();
}

bool IdentityRules::CheckId(std::string_view id) {
    // The x between the codes keeps neighbours apart. Without it, 11 and 22 side by side would
    // also contain 12.
    constexpr std::string_view PROVINCES =
        "11x22x35x44x53x12x23x36x45x54x13x31x37x46x61x14x32x41x50x62x15x33x42x51x63x21x34x43x52x64x65x71x81x8"
        "2x91";
    constexpr size_t OLD_FORM = 15, NEW_FORM = 18;
    if (id.size() != OLD_FORM && id.size() != NEW_FORM) return false;
    // The last character of the new form is left out because it may be an x. Checking the length
    // first makes the cuts below valid.
    const std::string_view digits = id.substr(0, id.size() == NEW_FORM ? NEW_FORM - 1 : OLD_FORM);
    if (!AreDigits(digits) || digits.front() == '0') return false;
    if (PROVINCES.find(id.substr(0, 2)) == std::string_view::npos || !BirthdayIn(id)) return false;
    // The old form has no check character, so nothing more can be tested.
    if (id.size() == OLD_FORM) return true;

    constexpr int WEIGHTS[] = {7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2};
    constexpr std::string_view CHECKS = "10x98765432";
    int sum = 0;
    for (size_t i = 0; i < digits.size(); ++i)
        sum += (digits[i] - '0') * WEIGHTS[i];
    const char last = id.back() == 'X' ? 'x' : id.back();
    // The weighted sum modulo 11 picks the expected character: a sum of 167 leaves 2, and
    // CHECKS[2] is x. A capital X was folded to lower case above to match.
    return last == CHECKS[static_cast<size_t>(sum) % CHECKS.size()];
}

// --- In the store: Base64 of [random:16][enciphered text]. Base64 has no commas, a plain record has six.

namespace {

constexpr size_t RANDOM = 16;

// Reading needs both parts: the secret from the platform's store and the random bytes at the front
// of the record.
Codec::CipherKey KeyFor(const std::vector<uint8_t>& random) {
    const std::vector<uint8_t>& secret = platform::Store::SecretKey("real-name");
    const auto text = [](const std::vector<uint8_t>& bytes) {
        return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    };
    return {text(secret), text(random)};
}

}  // namespace

void SaveLocalData(const std::string& key, const std::string& text) {
    const std::vector<uint8_t> random = platform::SecureRandom(RANDOM);
    Codec::Bytes record = Codec::Encipher({{reinterpret_cast<const uint8_t*>(text.data()), text.size()}},
                                          KeyFor(random), RANDOM);
    // Fills the first RANDOM bytes of the record, where LoadLocalData looks for them. Without them
    // the key couldn't be formed again.
    std::ranges::copy(random, record.begin());
    platform::Store::Delete(key);
    platform::Store::SetText(key, Codec::ToBase64(record));
    platform::Store::Save();
}

std::string LoadLocalData(const std::string& key) {
    const std::string stored = platform::Store::GetText(key);
    // A comma can't occur in Base64, so it marks a plain record, which is handed back unchanged.
    if (stored.empty() || stored.find(',') != std::string::npos) return stored;
    try {
        const Codec::Bytes record = Codec::FromBase64(stored);
        // With 16 bytes or fewer there is no text behind the random part.
        if (record.size() <= RANDOM) return {};
        const Codec::Bytes text = Codec::Decipher(Codec::ByteView(record).subspan(RANDOM),
                                                  KeyFor({record.begin(), record.begin() + RANDOM}));
        return {text.begin(), text.end()};
    } catch (const Codec::CodecError&) {
        DebugLogger("AntiAddictionManager").Error("The stored identity can't be read.");
        // Empty reads as no record, so IsAuthAccount answers false and the player counts as
        // unknown.
        return {};
    }
}

}  // namespace VelmorGames
