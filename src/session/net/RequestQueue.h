#pragma once

#include <deque>
#include <map>
#include <memory>
#include <vector>

#include "framework/services/DebugLogger.h"

namespace VelmorGames {
class NetManager;
}

namespace VelmorGames::Network {

class PendingRequest;

// The requests whose replies are still to come. Of each kind one is under way, and the others follow in line.
// Input is blocked while the player waits for one of them, the latest. A part of the session, which says when
// its connection changes.
class RequestQueue {
public:
    using RequestPtr = std::shared_ptr<PendingRequest>;

    explicit RequestQueue(NetManager& session) : m_session(session) {}

    // False when there is no established session. Nothing is sent when the reply's id has a handler.
    bool Ask(const RequestPtr& request);
    // Its subscriber is gone: nobody waits any more, but what the reply changes still counts.
    void Leave(const RequestPtr& request);
    // Has had its reply, or won't have one.
    void Forget(const RequestPtr& request);

    // The awaited request when its time runs out with these milliseconds, else null.
    RequestPtr CountWait(int delta);
    // A lost connection brings no reply: the awaited one is asked for again after the full state.
    void StopWaitTime() { m_waitingACKTime = 0; }
    // After a reconnection, with the full state.
    void RepeatAwaited();
    // There is a new session, which knows nothing of them.
    void FailAll();
    // The session ends, and with it all hope for these replies.
    void Drop();

    // Lets the player go on, though the awaited reply may still come.
    void HideWaiting() { ShowWaiting(false); }

private:
    void SendNext(int id);
    void Send(const RequestPtr& request);
    void Await(const RequestPtr& request);
    void PassWaitOn();
    void EndWait();
    void ShowWaiting(bool show);
    bool IsOld(const PendingRequest& request) const;
    std::vector<RequestPtr> All() const;

    NetManager& m_session;
    DebugLogger m_logger{"NetManager"};
    std::map<int, std::deque<RequestPtr>> m_lines;  // by reply id; the first of each is under way
    RequestPtr m_awaited;
    std::weak_ptr<PendingRequest> m_repeated;  // the last one to be sent again
    int m_repeats = 0;                         // of that one
    int m_waitingACKTime = 0;                  // ms; 0 while it isn't counted
    bool m_isWaitingShown = false;
    Subscription m_repeat;
};

}  // namespace VelmorGames::Network
