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

namespace detail {

void ShowAsPrompt(const ReplyTip& tip);  // floats by
void ShowAsNotice(const ReplyTip& tip);  // waits for OK

// What the player hears of a request that fails.
class Complaints {
public:
    using Show = void (*)(const ReplyTip& tip);

    explicit Complaints(std::span<const ReplyTip> tips, Show show = ShowAsPrompt)
        : m_tips(tips.begin(), tips.end()), m_show(show) {}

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
    bool AcceptCode(int code) const;
    void TellLost() const;

private:
    std::vector<ReplyTip> m_tips;
    Show m_show;
};

template <class Request, class Done>
void Ask(const Request& request, Complaints complaints, Done done,
         std::function<void(const typename Request::Reply&)> refused) {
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

using Failed = std::function<void(std::exception_ptr)>;
// `send` sends once. It is called again after each reconnection until it hasn't failed.
void Look(ViewModel& model, std::function<Subscription(Failed)> send);
void Poll(ViewModel& model, float seconds, std::function<Subscription()> send);

}  // namespace detail

// For what changes something. It lives on when the screen has closed: `done` captures ids and at most its
// controller, never a view or a view model. `refused` is for those codes that ask for more than a tip.
template <class Request, class Done = std::nullptr_t>
void Ask(const Request& request, std::span<const ReplyTip> tips = {}, Done done = nullptr,
         std::function<void(const typename Request::Reply&)> refused = nullptr) {
    detail::Ask(request, detail::Complaints(tips), std::move(done), std::move(refused));
}
template <class Request, std::invocable<const typename Request::Reply&> Done>
void Ask(const Request& request, Done done) {
    detail::Ask(request, detail::Complaints({}), std::move(done), nullptr);
}

// For what is only shown: ends with its view model. After a lost connection it is asked again.
template <class Request, std::invocable<const typename Request::Reply&> Shown>
void Look(ViewModel& model, const Request& request, std::span<const ReplyTip> tips, Shown shown) {
    detail::Look(model, [request, complaints = detail::Complaints(tips),
                         shown = std::move(shown)](detail::Failed failed) {
        return request.SendAsObservable().Subscribe(
            [complaints, shown](const auto& reply) {
                if (complaints.Accept(reply)) shown(reply);
            },
            std::move(failed));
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
