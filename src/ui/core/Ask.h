#pragma once

#include <concepts>
#include <exception>
#include <functional>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/PlatformNames.h"
#include "ui/core/ReplyTips.h"

// How screens speak with the server. The player model has a reply's changes before any handler runs. The
// player hears of refusals, by the tips of their codes, and of a lost connection; handlers get successes
// only.
//
//     constexpr ReplyTip TIPS[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, 101000131}};
//
//     Ask(Network::CardIntensify().SetLocalId(id), TIPS, [id](const auto& reply) { … });
//     Look(model, Network::MailList(), [&model](const auto& reply) { model.Show(reply.Mails); });
//     Poll(model, 60, Network::PlayerHangUpDrop(), [&model](const auto& reply) { … });
namespace VelmorGames {

class ViewModel;

// What the player hears of a request that fails: of refusals by the tips of their codes, and of a lost
// connection. A table of tips is one by itself, and its lines float by.
class Complaints {
public:
    Complaints() = default;
    Complaints(std::span<const ReplyTip> tips) : m_tips(tips.begin(), tips.end()) {}
    template <size_t COUNT>
    Complaints(const ReplyTip (&tips)[COUNT]) : Complaints(std::span(tips)) {}

    // False for a refusal, which is told.
    template <class Reply>
    bool Accept(const Reply& reply) const {
        if constexpr (requires { reply.Code; }) {
            return AcceptCode(static_cast<int>(reply.Code));
        } else if constexpr (requires { reply.Result; }) {
            return AcceptCode(static_cast<int>(reply.Result));
        } else {
            return true;
        }
    }
    void TellLost() const;

private:
    friend Complaints InNotices(std::span<const ReplyTip> tips);
    bool AcceptCode(int code) const;
    void Tell(const ReplyTip& tip) const;

    std::vector<ReplyTip> m_tips;
    bool m_areNotices = false;
};
// The same, but each waits for the player's OK.
Complaints InNotices(std::span<const ReplyTip> tips);

// For what changes something. It lives on when the screen has closed: `done` captures ids and at most its
// controller, never a view or a view model. `refused` is for those codes that ask for more than a tip.
template <class Request, class Done = std::nullptr_t>
void Ask(const Request& request, Complaints complaints = {}, Done done = nullptr,
         std::function<void(const typename Request::Reply&)> refused = nullptr) {
    request.SendAsObservable()
        .Subscribe(
            [complaints, done = std::move(done), refused = std::move(refused)](const auto& reply) {
                if (!complaints.Accept(reply)) {
                    if (refused) refused(reply);
                } else if constexpr (!std::is_null_pointer_v<Done>) {
                    done(reply);
                }
            },
            [complaints](const std::exception_ptr&) { complaints.TellLost(); })
        .ForGood();
}
template <class Request, std::invocable<const typename Request::Reply&> Done>
void Ask(const Request& request, Done done) {
    Ask(request, {}, std::move(done));
}

namespace detail {
using Failed = std::function<void(std::exception_ptr)>;
// `send` sends once. It is called again after each reconnection until it hasn't failed.
void Look(ViewModel& model, std::function<Subscription(Failed)> send);
void Poll(ViewModel& model, float seconds, std::function<Subscription()> send);
}  // namespace detail

// For what is only shown: ends with its view model. After a lost connection it is asked again. This one shows
// replies of any code.
template <class Request, std::invocable<const typename Request::Reply&> Shown>
void LookAnyway(ViewModel& model, const Request& request, Shown shown) {
    detail::Look(model, [request, shown = std::move(shown)](detail::Failed failed) {
        return request.SendAsObservable().Subscribe(shown, std::move(failed));
    });
}
// Successes only.
template <class Request, std::invocable<const typename Request::Reply&> Shown>
void Look(ViewModel& model, const Request& request, Complaints complaints, Shown shown) {
    LookAnyway(model, request,
               [complaints = std::move(complaints), shown = std::move(shown)](const auto& reply) {
                   if (complaints.Accept(reply)) shown(reply);
               });
}
template <class Request, std::invocable<const typename Request::Reply&> Shown>
void Look(ViewModel& model, const Request& request, Shown shown) {
    Look(model, request, {}, std::move(shown));
}

// After each reconnection, with the player model up to date, as long as the view model lives.
void WhenReconnected(ViewModel& model, std::function<void()> refresh);

// Looks now and every so many seconds, as long as the view model lives. What fails is passed over.
template <class Request, std::invocable<const typename Request::Reply&> Shown>
void Poll(ViewModel& model, float seconds, const Request& request, Shown shown) {
    detail::Poll(model, seconds, [request, shown = std::move(shown)] {
        return request.SendAsObservable().Subscribe(
            [shown](const auto& reply) {
                if (Request::IsSuccess(reply)) shown(reply);
            },
            [](const std::exception_ptr&) {});
    });
}

}  // namespace VelmorGames
