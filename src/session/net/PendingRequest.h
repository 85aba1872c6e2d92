#pragma once

#include <exception>
#include <memory>

#include "codec/RecordType.h"
#include "net/NetDispatcher.h"
#include "platform/rx/Observable.h"

namespace VelmorGames::Network {

// What a request's type knows of itself. The rest is the same for all: there are over a hundred.
struct RequestKind {
    const Codec::RecordType* m_request;
    const Codec::RecordType* m_reply;
    void (*m_applyChanges)(void* request, const void* reply);
    bool m_costs = false;
};

// A request whose reply counts. It belongs to the session's RequestQueue until the reply comes or can't come any
// more, also when its subscriber has left: the player model needs what the reply brings.
class PendingRequest : public INetHandler, public std::enable_shared_from_this<PendingRequest> {
public:
    using Answer = platform::CountedPtr<platform::detail::StreamEnd>;

    // `message` is a part of `request`.
    PendingRequest(const RequestKind& kind, std::shared_ptr<void> request, const void* message, Answer answer)
        : m_kind(kind), m_request(std::move(request)), m_message(message), m_answer(std::move(answer)) {}

    int AckId() const { return m_kind.m_reply->m_messageId; }
    const Codec::RecordType& Type() const { return *m_kind.m_request; }
    const void* Message() const { return m_message; }
    bool Costs() const { return m_kind.m_costs; }
    // Of the connection on which it was asked last; 0 before.
    int ConnectorId() const { return m_connectorId; }
    void SetConnectorId(int id) { m_connectorId = id; }
    bool IsLeft() const { return m_answer->IsEnded(); }

    // Throws std::runtime_error when it can't be sent.
    void Begin();
    // The subscriber doesn't want the reply any more.
    void Abort();
    // The reply will never come.
    void Fail();

    void OnRecvPacket(const NetPacket& packet) override;

private:
    std::exception_ptr SendError() const;

    RequestKind m_kind;
    std::shared_ptr<void> m_request;
    const void* m_message;
    Answer m_answer;
    int m_connectorId = 0;
};

}  // namespace VelmorGames::Network
