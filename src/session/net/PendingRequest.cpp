#include "session/net/PendingRequest.h"

#include <stdexcept>

#include "session/net/NetManager.h"
#include "session/net/NetRequest.h"

namespace VelmorGames::Network {

std::exception_ptr PendingRequest::SendError() const {
    return std::make_exception_ptr(std::runtime_error(detail::LogSendError(m_msgId, m_ackId)));
}

void PendingRequest::Begin() {
    NetManager* const session = NetManager::Instance();
    if (!session) std::rethrow_exception(SendError());
    if (!session->RegisterRequest(shared_from_this())) return;
    if (Send()) return;
    session->UnregisterHandler(m_ackId, this);
    std::rethrow_exception(SendError());
}

void PendingRequest::Repeat() {
    if (!Send()) Fail();
}

void PendingRequest::Abort() {
    DebugLogger("NetRequest2").ErrorFormat("Abort {0}", m_ackId);
    if (NetManager* const session = NetManager::Instance()) session->UnregisterHandler(m_ackId, this);
}

void PendingRequest::Fail() {
    const std::shared_ptr<PendingRequest> self = shared_from_this();
    NetManager::Instance()->UnregisterHandler(m_ackId, this);
    Fail(SendError());
}

void PendingRequest::OnRecvPacket(const NetPacket& packet) {
    const std::shared_ptr<PendingRequest> self = shared_from_this();
    // First of all: the subscriber may send the same request again.
    NetManager::Instance()->UnregisterHandler(m_ackId, this);
    Finish(packet);
}

}  // namespace VelmorGames::Network
