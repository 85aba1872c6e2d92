/*
 * Registers the session's three manager components with the framework, one after another and
 * NetManager first; nothing else happens here.
 */
#include "session/RegisterSession.h"

#include "framework/RegisterFramework.h"
#include "session/net/NetManager.h"
#include "session/net/NetNotifyManager.h"
#include "session/net/NewNoticeManager.h"

namespace VelmorGames {

void RegisterSession() {
    RegisterComponent<NetManager>();
    RegisterComponent<NetNotifyManager>();
    RegisterComponent<NewNoticeManager>();
}

}  // namespace VelmorGames
