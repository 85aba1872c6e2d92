/*
 * Cuts a token text at its bars and fills a SessionToken from the parts. A wrong count of parts or
 * a port out of range gives nullopt, while a malformed number or an impossible time throws, so
 * callers meet both.
 */
#include "codec/SessionToken.h"

#include <charconv>
#include <stdexcept>

namespace VelmorGames {
namespace {

// Empty parts are kept: "a||b" gives three, and an empty text gives one empty part. The parts are
// views, so the text must outlive them.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1)) {
        parts.push_back(text.substr(0, end));
    }
    parts.push_back(text);
    return parts;
}

int32_t ParseNumber(std::string_view text) {
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Checking the end refuses "80x", which from_chars alone would read as 80.
    if (error != std::errc() || end != text.data() + text.size()) {
        throw std::invalid_argument("session token: a number is none");
    }
    return number;
}

std::chrono::local_seconds ParseTime(const std::vector<std::string_view>& parts) {
    const auto part = [&parts](size_t i) { return ParseNumber(parts[i]); };
    const int year = part(0), month = part(1), day = part(2), hour = part(3), minute = part(4);
    const auto isWithin = [](int value, int low, int high) { return value >= low && value <= high; };
    // The ranges come first because chrono's month and day can't hold every int; date.ok() then
    // refuses days such as 30 February.
    if (isWithin(year, 1, 9999) && isWithin(month, 1, 12) && isWithin(day, 1, 31) && isWithin(hour, 0, 23) &&
        isWithin(minute, 0, 59)) {
        const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month),
                                               std::chrono::day(day)};
        if (date.ok()) {
            return std::chrono::local_days(date) + std::chrono::hours(hour) + std::chrono::minutes(minute);
        }
    }
    throw std::invalid_argument("session token: no such time");
}

}  // namespace

std::optional<SessionToken> SessionToken::GetSessionObject(std::string_view text) {
    const std::vector<std::string_view> fields = Split(text, '|');
    if (fields.size() < 5) return std::nullopt;

    SessionToken token;
    token.AuthId = fields[3];
    token.ServerAddress = fields[0];
    token.ServerPort = ParseNumber(fields[1]);
    if (token.ServerPort < 1 || token.ServerPort > 65535) return std::nullopt;

    const std::vector<std::string_view> time = Split(fields[4], '-');
    if (time.size() != 5) return std::nullopt;
    token.TimeStamp = ParseTime(time);

    token.SessionTokenOriginal = text;
    // Splitting an empty field would add one empty address.
    if (fields.size() > 8 && !fields[8].empty()) {
        for (const std::string_view address : Split(fields[8], ','))
            token.BackupAddresses.emplace_back(address);
    }
    return token;
}

}  // namespace VelmorGames
