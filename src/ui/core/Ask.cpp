/*
 * Tells the player why a request failed and repeats requests for as long as a view model lives.
 * Look waits for a reconnection only after a failure and then starts over, while Poll sends by
 * timer and doesn't watch the connection. The subscriptions made here end with the view model's
 * bindings, which keeps the captured references to it valid.
 */
#include "ui/core/Ask.h"

#include "framework/mvvm/ViewModel.h"
#include "platform/rx/Timers.h"
#include "session/net/NetManager.h"
#include "ui/core/Screens.h"
#include "ui/core/Tips.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip LOST{0, "NETWORK_LOST"}, WAS_LOST{0, "NETWORK_WAS_LOST"};

}  // namespace

Complaints InNotices(std::span<const ReplyTip> tips) {
    Complaints complaints(tips);
    complaints.m_areNotices = true;
    return complaints;
}

void Complaints::Tell(const ReplyTip& tip) const {
    if (m_areNotices) {
        tip.m_key ? ShowNotice(tip.m_key) : ShowNotice(tip.m_textId);
    } else {
        tip.m_key ? ShowPrompt(tip.m_key) : ShowPrompt(tip.m_textId);
    }
}

// The tip is sought before the code is judged, so a line for the success code 1 would be told too.
// With {2, "UI_MSG_NOT_ENOUGH"}, code 2 is told and gives false.
bool Complaints::AcceptCode(int code) const {
    if (const ReplyTip* const tip = ReplyTip::Find(code, m_tips)) Tell(*tip);
    return code == 1;
}

void Complaints::TellLost() const {
    Tell(NetManager::IsConnected() ? WAS_LOST : LOST);
}

namespace detail {

void Look(ViewModel& model, std::function<Subscription(Failed)> send) {
    const Failed askLater = [&model, send](const std::exception_ptr&) {
        NetManager& session = *NetManager::Instance();
        // What was under way when the connection broke fails when it is back already.
        if (session.State() != NetManager::NetState::GameServerEstablished) ShowPrompt(LOST.m_key);
        const auto reconnection = std::make_shared<Subscription>();
        *reconnection = session.OnRecvReconnectMessage.Subscribe([&model, send, reconnection] {
            // Ended before the new attempt, so that one failure leads to one repeat; a further
            // failure subscribes afresh.
            reconnection->End();
            Look(model, send);
        });
        reconnection->EndWith(model.Bindings());
    };
    send(askLater).EndWith(model.Bindings());
}

void Poll(ViewModel& model, float seconds, std::function<Subscription()> send) {
    const auto look = [&model, send = std::move(send)] { send().EndWith(model.Bindings()); };
    look();
    Every(model.weak_from_this(), seconds, look).EndWith(model.Bindings());
}

}  // namespace detail

void WhenReconnected(ViewModel& model, std::function<void()> refresh) {
    NetManager::Instance()->OnRecvReconnectMessage.Subscribe(std::move(refresh)).EndWith(model.Bindings());
}

}  // namespace VelmorGames
