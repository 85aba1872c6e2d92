#pragma once

#include <deque>
#include <string>

#include "framework/kernel/GameComponent.h"
#include "framework/util/TypeName.h"
#include "net/NetDispatcher.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// The line in which the operator's bulletins pass, one after another and page by page. The server's pushes
// have one handler, so one such line listens at a time.
class UIBulletinTimerComponent : public GameComponent, public Network::INetHandler {
    VELMOR_CLASS(UIBulletinTimerComponent);

    static constexpr float WAITE_NEXT_TIME = 6;  // seconds for each page

    void Add(const std::string& message);

    void OnRecvPacket(const Network::NetPacket& packet) override;
    void Describe(Description& d) override;
    void KernelLoading() override;
    void KernelLoaded() override;
    void OnUpdate() override;
    void OnDestroyed() override;

private:
    Link<SceneObject> root;
    Link<platform::Label> txtMessage;
    std::deque<std::string> messages;
    bool running = false;
    bool m_isShowing = false;
    float time = 0;
};

}  // namespace VelmorGames
