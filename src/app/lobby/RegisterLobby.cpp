/*
 * Registers the lobby's components and pairs its screen controllers with their views. Controllers
 * go into the container, where LobbyScene finds them by name, so this has to happen before a
 * screen is first looked up. Components and popups are registered without the container.
 */
#include "app/lobby/RegisterLobby.h"

#include "app/lobby/ConnectionWatch.h"
#include "app/lobby/EventBox.h"
#include "app/lobby/GainCounter.h"
#include "app/lobby/Lobby.h"
#include "app/lobby/SideBox.h"
#include "app/lobby/UIDebug.h"
#include "app/lobby/UILobby.h"
#include "app/lobby/UIManor.h"
#include "app/lobby/account/AccountPopups.h"
#include "app/lobby/mail/UIMail.h"
#include "app/lobby/mail/UIMailBox.h"
#include "app/lobby/map/UIMap.h"
#include "app/lobby/profile/UIProfile.h"
#include "app/lobby/village/Village.h"
#include "features/tasks/TaskJumps.h"
#include "framework/RegisterFramework.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterLobby() {
    RegisterComponent<LobbyScene>();
    RegisterComponent<LobbyPlayerLoader>();
    // LobbyScene adds this one itself when the player starts; it need not stand in a template.
    RegisterComponent<ConnectionWatch>();
    RegisterComponent<SideBox>();
    RegisterComponent<EventBox>();
    RegisterComponent<GainCounter>();
    RegisterComponent<IdleChest>();
    RegisterComponent<NoticeHint>();
    RegisterComponent<VillageGround>();
    RegisterComponent<VillageView>();
    RegisterComponent<VillagePlace>();
    RegisterComponent<VillageSign>();
}

void RegisterLobbyControllers(GameContainer& container) {
    RegisterScreen<UIMapController, UIMapView>(container);
    RegisterComponent<UIMapChapterComponent>();
    RegisterScreen<UILobbyController, UILobbyView>(container);
    RegisterScreen<UIManorController, UIManorView>(container);
    RegisterScreen<UIProfileController, UIProfileView>(container);
    // This name has no screen registered here: the jump turns the profile's model to its settings
    // page. The cast is to a reference, so a model of another type would throw instead of being
    // passed over.
    PrepareTaskJump("UIProfileSetting", [](UIScreenViewModel& screen) {
        dynamic_cast<UIProfileViewModel&>(screen).PageType = UIProfileViewModel::TypeEnum::setting;
    });
    RegisterScreen<UIMailBoxController, UIMailBoxView>(container);
    // Popups are registered by their view alone, with no controller to look up.
    RegisterPopup<UIMailView>();
    RegisterComponent<UIPopupMailView>();
    RegisterComponent<UIMailBoxItemView>();
    RegisterComponent<MailList>();
    RegisterPopup<UIAccountLinkView>();
    RegisterPopup<UIAccountSwitchView>();
    RegisterPopup<UIAccountNewView>();
    RegisterComponent<AccountRow>();
    RegisterComponent<UIDebugView>();
    RegisterComponent<UIDebugItemView>();
}

}  // namespace VelmorGames
