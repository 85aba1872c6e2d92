#include "session/net/PendingRequest.h"

#include <stdexcept>

#include "session/net/NetManager.h"

namespace VelmorGames::Network {
namespace {
const DebugLogger& Logger() {
    static const DebugLogger s_logger("NetRequest2");
    return s_logger;
}
}  // namespace

std::exception_ptr PendingRequest::SendError() const {
    const std::string text = Format("Send request failed, MessageId: {0}, AckId: {1}!", m_msgId, m_ackId);
    Logger().Error(text);
    return std::make_exception_ptr(std::runtime_error(text));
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
    Logger().ErrorFormat("Abort {0}", m_ackId);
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
