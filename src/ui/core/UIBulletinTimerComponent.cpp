/*
 * Receives bulletins from the server and plays them in one label. OnRecvPacket puts each text into
 * a queue through Add, and OnUpdate works as a small state machine over it: turn the pages of the
 * present text, take the next one, or hide the line when none is left.
 */
#include "ui/core/UIBulletinTimerComponent.h"

#include "platform/template/Description.h"
#include "platform/time/Time.h"
#include "platform/ui/Label.h"
#include "protocol/profile.h"
#include "session/net/NetManager.h"
#include "ui/core/Links.h"

namespace VelmorGames {

using Bulletins = Protocol::S2CBulletinNtf;

void UIBulletinTimerComponent::Describe(Description& d) {
    VELMOR_LINKS(d, root, txtMessage);
}

void UIBulletinTimerComponent::KernelLoading() {
    root->SetActive(false);
}

void UIBulletinTimerComponent::KernelLoaded() {
    // The session may be absent, both here and on destruction; then no bulletins arrive from the
    // server, but Add still works.
    if (NetManager* const session = NetManager::Instance())
        session->RegisterHandler(Bulletins::MESSAGE_ID, this);
}

void UIBulletinTimerComponent::OnDestroyed() {
    if (NetManager* const session = NetManager::Instance())
        session->UnregisterHandler(Bulletins::MESSAGE_ID, this);
}

void UIBulletinTimerComponent::OnRecvPacket(const Network::NetPacket& packet) {
    if (packet.GetLogicMsgId() != Bulletins::MESSAGE_ID) return;
    for (const Protocol::BulletinInfoProto& info : packet.GetLogicContext<Bulletins>().Infos)
        Add(info.Content);
}

void UIBulletinTimerComponent::Add(const std::string& message) {
    messages.push_back(message);
    running = true;
}

void UIBulletinTimerComponent::OnUpdate() {
    if (m_isShowing) {
        // Unscaled time keeps the pages turning at the same pace when the game's time is slowed or
        // stopped. A text of three pages stays for about 18 seconds.
        time += Time::UnscaledDelta().Seconds();
        if (time < WAITE_NEXT_TIME) return;
        time = 0;
        if (txtMessage->Page() + 1 < txtMessage->PageCount()) {
            txtMessage->SetPage(txtMessage->Page() + 1);
        } else {
            // The root stays visible for now: the next update either takes another text or hides
            // it.
            m_isShowing = false;
            txtMessage->SetText("");
        }
    } else if (!messages.empty()) {
        txtMessage->SetText(messages.front());
        txtMessage->SetPage(0);
        messages.pop_front();
        time = 0;
        m_isShowing = true;
        root->SetActive(true);
    } else if (std::exchange(running, false)) {
        // Exchanging the flag makes this run once after the queue drains, not on every idle
        // update.
        root->SetActive(false);
    }
}

}  // namespace VelmorGames
