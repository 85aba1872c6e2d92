#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace VelmorGames {

// What the login server hands out to reach the game server. Never log it: whoever has
// the text has the session.
//
//     address|port|…|auth id|year-month-day-hour-minute|…|…|…|backup,backup
class SessionToken {
public:
    std::string AuthId;
    std::string ServerAddress;
    int32_t ServerPort = 0;
    // On the server's clock, without a time zone.
    std::chrono::local_seconds TimeStamp = std::chrono::local_days(std::chrono::January / 1 / 1);
    std::string SessionTokenOriginal;
    std::vector<std::string> BackupAddresses;

    // Nothing when the text is no token. Throws std::invalid_argument when its port or a part
    // of its time is no number, or the time is no real one.
    static std::optional<SessionToken> GetSessionObject(std::string_view text);
};

}  // namespace VelmorGames
