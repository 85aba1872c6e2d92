#pragma once

#include <string>

#include "framework/kernel/SystemService.h"
#include "net/NetDispatcher.h"
#include "session/model/EventInfo.h"

namespace VelmorGames {

namespace Protocol {
struct S2CChargeSuccessNtf;
}

// Takes what the server tells without being asked, and hands it to the player model or to whom it concerns.
class NetNotifyManager : public SystemServiceComponent<NetNotifyManager>, public Network::INetHandler {
    VELMOR_CLASS(NetNotifyManager);

    // A purchase has been credited: its pay id, and whether that took longer than a player waits. The goods
    // are in the player model already.
    Signal<const std::string&, bool> OnCharge;
    // Maze or arena begin anew at that time.
    Signal<RefreshInfo::RefreshTypeEnum, int64_t> OnRefreshTime;

    Routine SetupAsync() override;
    void Shutdown() override;
    void OnRecvPacket(const Network::NetPacket& packet) override;

    // --- For the table of pushes.
    void TakeCharge(const Protocol::S2CChargeSuccessNtf& push);
    void TakeRefreshTime(RefreshInfo::RefreshTypeEnum type, int64_t time);
};

}  // namespace VelmorGames
