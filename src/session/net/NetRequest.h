#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "codec/RecordType.h"
#include "platform/rx/Observable.h"
#include "protocol/records.h"
#include "session/net/PendingRequest.h"

namespace VelmorGames::Network {

namespace detail {
// Nobody waits for the reply.
bool SendAlone(const RequestKind& kind, const void* message);
// For each subscriber: sends the request, whose part `message` is, and passes the reply on.
platform::detail::StreamEnd::Start Exchange(const RequestKind& kind, std::shared_ptr<void> request,
                                            const void* message);
void ApplyChangeItems(const std::vector<Protocol::ItemChangeProto>& changes);
}  // namespace detail

// Base of everything that the client asks of the server:
//
//     struct MailPick : NetRequest<MailPick, C2SMailPickReq, S2CMailPickAck, &S2CMailPickAck::Changes> { ...
//     };
//
//     MailPick().SetPickAll(true).SendAsObservable().Subscribe([this](const S2CMailPickAck& reply) {
//         ...  // the player model has the changes already
//     }).EndWith(Disposer());
//
// The last argument is the reply's list of changes, applied by itself when the reply's code says success.
// A request that changes more than that has an OnSuccess(reply) of its own. Codes from 2 on are the
// operation's own refusals, for the subscriber.
template <class Derived, Codec::IsRecord TReq, Codec::IsRecord TAck, auto CHANGES = nullptr>
class NetRequest {
public:
    using Request = TReq;
    using Reply = TAck;

    NetRequest() = default;
    explicit NetRequest(TReq request) : m_request(std::move(request)) {}

    // Sends it once for each subscriber, who gets the reply, or at once an error when it can't be sent. Input
    // is blocked meanwhile. While another request waits for the same kind of reply, it stands in line. After
    // a lost connection the latest request is sent again by itself unless it Costs(), and the others fail.
    // When the subscriber leaves, the player model still gets the reply's changes.
    platform::OneShot<TAck> SendAsObservable() const {
        const auto request = std::make_shared<Derived>(static_cast<const Derived&>(*this));
        RequestKind kind = KIND;
        kind.m_costs = request->Costs();
        return platform::OneShot<TAck>(detail::Exchange(kind, request, &request->m_request));
    }
    // Nobody waits for the reply, and it changes nothing here.
    bool Send() const { return detail::SendAlone(KIND, &m_request); }

    const TReq& Message() const { return m_request; }
    // Whether it is paid for each time. Sent again, it could be paid for twice.
    bool Costs() const { return false; }

    static bool IsSuccess(const TAck& reply) {
        if constexpr (requires { reply.Code; }) {
            return static_cast<int>(reply.Code) == 1;
        } else {
            return true;
        }
    }
    // What the reply means for the player model.
    void ApplyChanges(const TAck& reply) {
        if (IsSuccess(reply)) static_cast<Derived*>(this)->OnSuccess(reply);
    }

protected:
    void OnSuccess(const TAck& reply) {
        if constexpr (!std::is_null_pointer_v<decltype(CHANGES)>) detail::ApplyChangeItems(reply.*CHANGES);
    }
    // For setters: MailPick& SetMailId(const std::string& id) { return Set(m_request.MailId, id); }
    template <class Field, class Value>
    Derived& Set(Field& field, Value&& value) {
        field = std::forward<Value>(value);
        return static_cast<Derived&>(*this);
    }
    template <class List>
    Derived& Append(List& list, const List& values) {
        list.insert(list.end(), values.begin(), values.end());
        return static_cast<Derived&>(*this);
    }

    TReq m_request;

private:
    static constexpr RequestKind KIND{
        &TReq::RECORD_TYPE, &TAck::RECORD_TYPE, [](void* request, const void* reply) {
            static_cast<Derived*>(request)->ApplyChanges(*static_cast<const TAck*>(reply));
        }};
};

}  // namespace VelmorGames::Network
