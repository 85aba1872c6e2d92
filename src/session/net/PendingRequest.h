#pragma once

#include <exception>
#include <memory>

#include "net/NetDispatcher.h"

namespace VelmorGames::Network {

// A request whose reply somebody waits for. It holds the reply's message id from its sending until the
// reply comes, the subscriber leaves or the session ends; so long it belongs to NetManager.
class PendingRequest : public INetHandler, public std::enable_shared_from_this<PendingRequest> {
public:
    PendingRequest(int msgId, int ackId) : m_msgId(msgId), m_ackId(ackId) {}

    int AckId() const { return m_ackId; }
    // Of the connection that carried it last; 0 before it was sent.
    int ConnectorId() const { return m_connectorId; }
    void SetConnectorId(int id) { m_connectorId = id; }

    // Sends nothing, and nothing will come, while another request waits for the same reply. Throws
    // std::runtime_error when it can't be sent.
    void Begin();
    // Once more, after a reconnection. The subscriber hears if that fails.
    void Repeat();
    // The subscriber doesn't want the reply any more.
    void Abort();
    // The reply will never come.
    void Fail();

    void OnRecvPacket(const NetPacket& packet) override;

protected:
    virtual bool Send() = 0;
    virtual void Finish(const NetPacket& reply) = 0;
    virtual void Fail(const std::exception_ptr& error) = 0;

private:
    std::exception_ptr SendError() const;

    int m_msgId;
    int m_ackId;
    int m_connectorId = 0;
};

}  // namespace VelmorGames::Network
