/*
 * Turns a host name into a numeric address within a time limit. The system's look-up blocks and
 * can't be cancelled, so ResolveHost leaves it to a detached thread and waits on a future for its
 * answer or its exception.
 */
#include "net/HostResolver.h"

#include <arpa/inet.h>
#include <netdb.h>

#include <chrono>
#include <future>
#include <stdexcept>
#include <thread>

namespace VelmorGames::Network {

bool IsNumericAddress(const std::string& address) {
    // The larger IPv6 structure has room for an IPv4 result as well.
    in6_addr binary;
    return inet_pton(AF_INET, address.c_str(), &binary) == 1 ||
           inet_pton(AF_INET6, address.c_str(), &binary) == 1;
}

std::string LookUpHost(const std::string& host) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (const int error = getaddrinfo(host.c_str(), nullptr, &hints, &found); error != 0) {
        throw std::runtime_error(gai_strerror(error));
    }
    char text[NI_MAXHOST] = "";
    const int error =
        getnameinfo(found->ai_addr, found->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    // The list is freed before the error is checked, so a throw doesn't leak it. Only its first
    // address is used.
    freeaddrinfo(found);
    if (error != 0) throw std::runtime_error(gai_strerror(error));
    return text;
}

HostAddress ResolveHost(const std::string& host, int timeoutMs, const HostLookup& lookUp) {
    std::promise<std::string> promise;
    std::future<std::string> answer = promise.get_future();
    // The thread owns copies of the host and the look-up, and the promise itself, because it may
    // outlive this call.
    std::thread([host, lookUp, promise = std::move(promise)]() mutable {
        try {
            promise.set_value(lookUp(host));
        } catch (...) {
            promise.set_exception(std::current_exception());
        }
    }).detach();

    if (answer.wait_for(std::chrono::milliseconds(timeoutMs)) != std::future_status::ready) {
        return {HostAddress::Outcome::TimedOut, ""};
    }
    try {
        return {HostAddress::Outcome::Found, answer.get()};
    } catch (const std::exception& failure) {
        return {HostAddress::Outcome::Failed, failure.what()};
    }
}

}  // namespace VelmorGames::Network
