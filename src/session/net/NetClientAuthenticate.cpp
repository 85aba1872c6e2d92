/*
 * Carries one login attempt to the login server. Connect creates and starts a connector, and once
 * the transport reports it connected, LoginByAccount queues a request whose token ComposeToken
 * packs from the account. The connector's id is the state that ties these steps together, and the
 * destructor gives the connector back.
 */
#include "session/net/NetClientAuthenticate.h"

#include "framework/services/GameSettings.h"
#include "framework/util/Device.h"
#include "platform/data/Records.h"
#include "protocol/login.h"

namespace VelmorGames::Network {
namespace {

// The login server knows the fields by these names.
struct LoginInfo {
    // These member names match the JSON keys given in Describe, so a renamed key changes what the
    // server receives.
    std::string serverid, aid, device_id_sdk, platform_id, language, country, network, device_model_name;
    std::string system_version;

    void Describe(Description& d) {
        d.Field("serverid", serverid).Field("aid", aid).Field("device_id_sdk", device_id_sdk);
        d.Field("platform_id", platform_id).Field("language", language).Field("country", country);
        d.Field("network", network).Field("device_model_name", device_model_name);
        d.Field("system_version", system_version);
    }
};

}  // namespace

NetClientAuthenticate::~NetClientAuthenticate() {
    // Also covers a connector that was created but failed to start, since Connect keeps its id.
    if (m_connectorId != NetSystem::INVALID_CONNECTOR_ID) m_netSystem.DestroyConnector(m_connectorId);
}

bool NetClientAuthenticate::Connect() {
    m_connectorId = m_netSystem.CreateConnector(m_address, m_port);
    return m_connectorId != NetSystem::INVALID_CONNECTOR_ID && m_netSystem.StartConnector(m_connectorId);
}

std::string NetClientAuthenticate::ComposeToken(const LoginAccount& account) {
    // Designated initializers have to follow the order in which the fields are declared.
    const LoginInfo info{.serverid = account.RealmId,
                         .aid = account.ChannelId,
                         .device_id_sdk = account.SdkDeviceId,
                         .platform_id = account.PlatformId,
                         .language = account.Language,
                         .country = account.Country,
                         .network = account.Network,
                         .device_model_name = account.DeviceModelName,
                         .system_version = Utility::GetSystemVersion()};
    // The fifth part is left empty. Token T, device D and realm 7 give 1|T|D|7||{...}, and the
    // realm appears once more in the JSON as serverid.
    return "1|" + account.AuthToken + "|" + account.DeviceId + "|" + account.RealmId + "||" + ToJson(info);
}

bool NetClientAuthenticate::LoginByAccount(const LoginAccount& account) {
    const Protocol::LoginByAuthTokenReq request{.AuthToken = ComposeToken(account),
                                                .ClientVersion = GameSettings::Instance()->UpdateVer};
    // True means the request was queued; the server's verdict arrives later as a message.
    if (!m_netSystem.PushSendQueue(m_connectorId, request)) return false;
    m_logger.Log("Login token sent.");
    return true;
}

}  // namespace VelmorGames::Network
