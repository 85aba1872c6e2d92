#pragma once

#include <cstddef>
#include <memory>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "codec/RecordType.h"
#include "platform/rx/Observable.h"
#include "protocol/records.h"
#include "session/net/PendingRequest.h"

namespace VelmorGames::Network {

namespace detail {
bool SendRequest(const Codec::RecordType& type, const void* message,
                 const std::shared_ptr<PendingRequest>& waiting);
// Logs it, and returns the line.
std::string LogSendError(int msgId, int ackId);
void ApplyChangeItems(const std::vector<Protocol::ItemChangeProto>& changes);
void LogReplyError(const std::exception_ptr& error);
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
    // is blocked meanwhile. After a lost connection the request is sent again by itself. Nothing happens at
    // all while another request waits for the same kind of reply.
    platform::OneShot<TAck> SendAsObservable() const {
        return platform::OneShot<TAck>([request = Self()](const Answer& answer) {
            const auto pending = std::make_shared<Pending>(request, answer);
            answer.OnAbort([weak = std::weak_ptr<Pending>(pending)] {
                if (const auto waiting = weak.lock()) waiting->Abort();
            });
            pending->Begin();
        });
    }
    // Nobody waits for the reply, and it changes nothing here.
    bool Send() const {
        if (detail::SendRequest(TReq::RECORD_TYPE, &m_request, nullptr)) return true;
        detail::LogSendError(TReq::MESSAGE_ID, TAck::MESSAGE_ID);
        return false;
    }

    const TReq& Message() const { return m_request; }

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
    using Answer = typename platform::OneShot<TAck>::Answer;

    class Pending : public PendingRequest {
    public:
        Pending(const Derived& request, const Answer& answer)
            : PendingRequest(TReq::MESSAGE_ID, TAck::MESSAGE_ID), m_request(request), m_answer(answer) {}

    protected:
        bool Send() override {
            return detail::SendRequest(TReq::RECORD_TYPE, &m_request.Message(), shared_from_this());
        }
        void Finish(const NetPacket& packet) override {
            TAck reply;
            try {
                reply = packet.GetLogicContext<TAck>();
                m_request.ApplyChanges(reply);
            } catch (...) {
                detail::LogReplyError(std::current_exception());
                m_answer.Fail(std::current_exception());
                return;
            }
            m_answer.Succeed(reply);
        }
        void Fail(const std::exception_ptr& error) override { m_answer.Fail(error); }

    private:
        Derived m_request;
        Answer m_answer;
    };

    const Derived& Self() const { return static_cast<const Derived&>(*this); }
};

}  // namespace VelmorGames::Network
