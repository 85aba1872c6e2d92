#pragma once

#include <functional>
#include <string>

namespace VelmorGames::Network {

// True for a numeric IPv4 or IPv6 address.
bool IsNumericAddress(const std::string& address);

struct HostAddress {
    enum class Outcome { Found, TimedOut, Failed };
    Outcome m_outcome;
    std::string m_text;  // the numeric address, or why there is none
};

// Looks up one host name; may take as long as it likes. Throws std::exception when there is no address.
using HostLookup = std::function<std::string(const std::string& host)>;

std::string LookUpHost(const std::string& host);

// Runs the look-up on a thread of its own and waits for it at most `timeoutMs`.
// A look-up that is late goes on alone and its answer is dropped.
HostAddress ResolveHost(const std::string& host, int timeoutMs, const HostLookup& lookUp = LookUpHost);

}  // namespace VelmorGames::Network
