#pragma once

#include <string>

#include "framework/services/DebugLogger.h"
#include "net/NetSystem.h"

namespace VelmorGames::Network {

// Who logs in, and on what. The token is a secret: never log it.
struct LoginAccount {
    std::string AuthToken = {};  // as the platform SDK gave it
    std::string DeviceId = {};
    std::string RealmId = {};
    std::string ChannelId = {};
    std::string SdkDeviceId = {};
    std::string PlatformId = {};
    std::string Language = {};
    std::string Country = {};
    std::string Network = {};
    std::string DeviceModelName = {};
};

// One connection to the login server. It ends with this object.
class NetClientAuthenticate {
public:
    NetClientAuthenticate(NetSystem& netSystem, std::string address, int port)
        : m_netSystem(netSystem), m_address(std::move(address)), m_port(port) {}
    ~NetClientAuthenticate();
    NetClientAuthenticate(const NetClientAuthenticate&) = delete;
    NetClientAuthenticate& operator=(const NetClientAuthenticate&) = delete;

    // False when no connection could be begun. How it ends is told by connection events.
    bool Connect();
    int GetConnectorId() const { return m_connectorId; }

    // Once connected.
    bool LoginByAccount(const LoginAccount& account);

    // token: 1|SDK token|device|realm||{what else the login server wants to know, as JSON}
    static std::string ComposeToken(const LoginAccount& account);

private:
    NetSystem& m_netSystem;
    std::string m_address;
    int m_port;
    int m_connectorId = NetSystem::INVALID_CONNECTOR_ID;
    DebugLogger m_logger{"NetClientAuthenticate"};
};

}  // namespace VelmorGames::Network
