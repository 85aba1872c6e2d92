#include "session/net/RequestQueue.h"

#include <utility>

#include "session/interfaces/WaitingOverlay.h"
#include "session/net/NetManager.h"
#include "session/net/PendingRequest.h"

namespace VelmorGames::Network {
namespace {

constexpr float REPEAT_DELAY = 3;  // seconds
constexpr int REPEATS_UNTIL_FREE = 2;

}  // namespace

bool RequestQueue::Ask(const RequestPtr& request) {
    if (!NetManager::IsConnected()) {
        m_logger.Log("Net session is invalid.");
        return false;
    }
    const int id = request->AckId();
    const bool isFirst = !m_lines.contains(id);
    // Whoever takes all such messages would take the reply as well.
    if (isFirst && !m_session.RegisterHandler(id, request.get())) return true;
    m_lines[id].push_back(request);
    request->SetConnectorId(m_session.ConnectorId());
    if (isFirst && !m_session.SendPackage(request->Type(), request->Message())) {
        Forget(request);
        return false;
    }
    Await(request);
    return true;
}

void RequestQueue::Leave(const RequestPtr& request) {
    if (request == m_awaited) PassWaitOn();
    // On the present connection its reply still comes, and the player model needs it.
    if (IsOld(*request)) Forget(request);
}

void RequestQueue::Forget(const RequestPtr& request) {
    if (request == m_awaited) PassWaitOn();
    const int id = request->AckId();
    const auto line = m_lines.find(id);
    if (line == m_lines.end()) return;
    std::erase(line->second, request);
    if (line->second.empty()) m_lines.erase(line);
    m_session.UnregisterHandler(id, request.get());
    // None is under way either while the first of them waits to be repeated.
    if (!m_session.HasHandler(id)) SendNext(id);
}

void RequestQueue::SendNext(int id) {
    const auto line = m_lines.find(id);
    if (line == m_lines.end()) return;
    const RequestPtr next = line->second.front();
    // Asked on a connection that is gone: the next full state decides what becomes of it.
    if (!IsOld(*next)) Send(next);
}

void RequestQueue::Send(const RequestPtr& request) {
    const int id = request->AckId();
    if (!m_session.HasHandler(id)) m_session.RegisterHandler(id, request.get());
    if (!m_session.SendPackage(request->Type(), request->Message())) return request->Fail();
    const bool isWaitedFor = m_awaited ? m_awaited == request : !request->IsLeft();
    if (isWaitedFor) Await(request);
}

bool RequestQueue::IsOld(const PendingRequest& request) const {
    return request.ConnectorId() != m_session.ConnectorId();
}

std::vector<RequestQueue::RequestPtr> RequestQueue::All() const {
    std::vector<RequestPtr> all;
    for (const auto& [id, line] : m_lines)
        all.insert(all.end(), line.begin(), line.end());
    return all;
}

// --- The awaited one

void RequestQueue::Await(const RequestPtr& request) {
    if (m_awaited && m_awaited != request) {
        m_logger.LogFormat("Message[{0}] is no longer the awaited one.", m_awaited->AckId());
    }
    m_awaited = request;
    m_waitingACKTime = NetManager::NET_WAIT_ACK_TIMEOUT;
    // One that is never answered would hold the player for ever: it goes on without blocking input.
    const bool isInVain = m_repeats >= REPEATS_UNTIL_FREE && m_repeated.lock() == request;
    ShowWaiting(!isInVain);
}

RequestQueue::RequestPtr RequestQueue::CountWait(int delta) {
    if (m_waitingACKTime <= 0 || (m_waitingACKTime -= delta) >= 1) return nullptr;
    m_waitingACKTime = 0;
    return m_awaited;
}

// A quick answer frees nobody while an earlier one is still to come.
void RequestQueue::PassWaitOn() {
    const RequestPtr done = std::exchange(m_awaited, nullptr);
    for (const RequestPtr& request : All()) {
        if (request != done && !request->IsLeft() && !IsOld(*request)) return Await(request);
    }
    EndWait();
}

void RequestQueue::EndWait() {
    m_awaited = nullptr;
    m_waitingACKTime = 0;
    ShowWaiting(false);
}

// Purchases count their own time, whatever is asked meanwhile.
void RequestQueue::ShowWaiting(bool show) {
    if (show == std::exchange(m_isWaitingShown, show)) return;
    WaitingOverlay& overlay = WaitingOverlay::Current();
    show ? overlay.ShowWaiting(false) : overlay.HideWaiting(true);
}

// --- When the connection changes

// Replies to what the old connection carried don't come any more. Only the request that the player waits for is
// sent again, and only once the others have had time to take in the new state.
void RequestQueue::RepeatAwaited() {
    // What costs something may have been done already: the full state shows it.
    const RequestPtr awaited = m_awaited && m_awaited->Costs() ? nullptr : m_awaited;
    m_repeat.End();
    if (awaited && IsOld(*awaited)) {
        m_waitingACKTime = 0;
        m_logger.Log("Retry callback after 3 second.");
        const auto repeat = [this, weak = std::weak_ptr<PendingRequest>(awaited)] {
            const RequestPtr request = weak.lock();
            // Lost again meanwhile: the next full state brings it back here.
            if (!request || !NetManager::IsConnected()) return;
            m_logger.Warning("Call retry callback.");
            request->SetConnectorId(m_session.ConnectorId());
            m_repeats = m_repeated.lock() == request ? m_repeats + 1 : 1;
            m_repeated = request;
            Await(request);
            Send(request);
        };
        m_repeat = After(&m_session, REPEAT_DELAY, repeat, TimerClock::Scaled);
    }
    // Whoever hears of it may ask again at once, and is then the one that the player waits for.
    for (const RequestPtr& request : All()) {
        if (request != awaited && IsOld(*request)) request->Fail();
    }
}

void RequestQueue::FailAll() {
    m_repeat.End();
    for (const RequestPtr& request : All())
        request->Fail();
}

void RequestQueue::Drop() {
    m_repeat.End();
    const std::vector<RequestPtr> dropped = All();
    m_lines.clear();
    for (const RequestPtr& request : dropped)
        m_session.UnregisterHandler(request->AckId(), request.get());
    if (m_awaited) EndWait();
}

}  // namespace VelmorGames::Network
