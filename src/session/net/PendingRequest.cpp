/*
 * Sends requests, either alone through SendAlone or as a PendingRequest that waits for its reply.
 * Exchange makes one for a subscriber, and Begin hands it to the session's RequestQueue. From
 * there it ends in OnRecvPacket or Fail, which both take it out of the queue before they tell the
 * subscriber anything.
 */
#include "session/net/PendingRequest.h"

#include <stdexcept>

#include "framework/services/GameSettings.h"
#include "framework/util/DelegateX.h"
#include "framework/util/Format.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/net/NetRequest.h"

namespace VelmorGames::Network {
namespace {

constexpr const char* LOGGER = "NetRequest2";

// Logs it, and returns the line.
std::string LogSendError(const RequestKind& kind) {
    const std::string text = Format("Send request failed, MessageId: {0}, AckId: {1}!",
                                    kind.m_request->m_messageId, kind.m_reply->m_messageId);
    DebugLogger(LOGGER).Error(text);
    return text;
}

}  // namespace

// --- What all types of requests share

bool detail::SendAlone(const RequestKind& kind, const void* message) {
    NetManager* const session = NetManager::Instance();
    // Offline counts as sent, though nothing goes out.
    if (GameSettings::IsOffline || (session && session->SendPackage(*kind.m_request, message))) return true;
    LogSendError(kind);
    return false;
}

platform::detail::StreamEnd::Start detail::Exchange(const RequestKind& kind, std::shared_ptr<void> request,
                                                    const void* message) {
    return [kind, request = std::move(request), message](const PendingRequest::Answer& answer) {
        const auto pending = std::make_shared<PendingRequest>(kind, request, message, answer);
        // Weak, because the pending request holds the answer: a strong pointer here would close a
        // circle that keeps both alive.
        answer->OnAbort([weak = std::weak_ptr(pending)] {
            if (const auto waiting = weak.lock()) waiting->Abort();
        });
        pending->Begin();
    };
}

void detail::ApplyChangeItems(const std::vector<Protocol::ItemChangeProto>& changes) {
    Me::Instance()->ApplyChangeItems(changes);
}

// --- One that waits

std::exception_ptr PendingRequest::SendError() const {
    return std::make_exception_ptr(std::runtime_error(LogSendError(m_kind)));
}

void PendingRequest::Begin() {
    // Offline nothing is queued, and no reply or error comes from here.
    if (GameSettings::IsOffline) return;
    NetManager* const session = NetManager::Instance();
    // A request that Ask turns down stands in no line, so the error is all that remains to be
    // done.
    if (!session || !session->Requests().Ask(shared_from_this())) std::rethrow_exception(SendError());
}

void PendingRequest::Abort() {
    DebugLogger(LOGGER).ErrorFormat("Abort {0}", AckId());
    if (NetManager* const session = NetManager::Instance()) session->Requests().Leave(shared_from_this());
}

void PendingRequest::Fail() {
    // Forget may drop the queue's pointer, perhaps the last one, while this method still runs.
    const std::shared_ptr<PendingRequest> self = shared_from_this();
    NetManager::Instance()->Requests().Forget(self);
    if (!IsLeft()) m_answer->Error(SendError());
}

void PendingRequest::OnRecvPacket(const NetPacket& packet) {
    const std::shared_ptr<PendingRequest> self = shared_from_this();
    // First of all: the next in line goes out, and the subscriber may ask again.
    NetManager::Instance()->Requests().Forget(self);
    NetMessage reply;
    try {
        reply = packet.GetLogicContext();
        // m_applyChanges gets a bare void pointer and couldn't tell a wrong type itself.
        if (reply.m_type != m_kind.m_reply) throw std::runtime_error("Not a " + m_kind.m_reply->FullName());
        m_kind.m_applyChanges(m_request.get(), reply.m_record.get());
    } catch (...) {
        DebugLogger(LOGGER).ErrorFormat("Convert or apply response error, {0}",
                                        VelmorGames::detail::CurrentExceptionMessage());
        return m_answer->Error(std::current_exception());
    }
    // The changes are applied by now, so the subscriber finds the player model as the reply left
    // it.
    m_answer->Next(reply.m_record.get());
    m_answer->Complete();
}

}  // namespace VelmorGames::Network
