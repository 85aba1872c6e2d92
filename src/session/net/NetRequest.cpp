/*
 * Does the part of typed requests that needs no template: it hands a record to the session,
 * applies a reply's item changes to the player model, and logs what fails on the way.
 */
#include "session/net/NetRequest.h"

#include "framework/services/GameSettings.h"
#include "framework/util/DelegateX.h"
#include "framework/util/Format.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"

namespace VelmorGames::Network::detail {

bool SendRequest(const Codec::RecordType& type, const void* message,
                 const std::shared_ptr<PendingRequest>& waiting) {
    // Offline, nothing is sent, yet the result is true, so the caller doesn't take it for a failed
    // send.
    if (GameSettings::IsOffline) return true;
    NetManager* const session = NetManager::Instance();
    return session && session->SendPackage(type, message, waiting);
}

std::string LogSendError(int msgId, int ackId) {
    const std::string text = Format("Send request failed, MessageId: {0}, AckId: {1}!", msgId, ackId);
    DebugLogger("NetRequest2").Error(text);
    return text;
}

void ApplyChangeItems(const std::vector<Protocol::ItemChangeProto>& changes) {
    Me::Instance()->ApplyChangeItems(changes);
}

void LogReplyError(const std::exception_ptr& error) {
    // An exception_ptr can be read only by throwing it again and looking at it in the handler.
    // `error` must not be null; rethrow_exception requires that.
    try {
        std::rethrow_exception(error);
    } catch (...) {
        DebugLogger("NetRequest2")
            .ErrorFormat("Convert or apply response error, {0}",
                         VelmorGames::detail::CurrentExceptionMessage());
    }
}

}  // namespace VelmorGames::Network::detail
