/*
 * Makes the components of the start-up scenes and the rows of their lists known to the framework
 * by type. The server list alone goes through RegisterPopup, as it opens as a popup; a new
 * component of the start belongs in this one function too.
 */
#include "app/start/RegisterStart.h"

#include "app/start/Bulletins.h"
#include "app/start/EnterScene.h"
#include "app/start/GameFlow.h"
#include "app/start/LocalServices.h"
#include "app/start/SDKManager.h"
#include "app/start/StartScene.h"
#include "app/start/Title.h"
#include "app/start/UIServerListView.h"
#include "app/start/VersionManager.h"
#include "framework/RegisterFramework.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterStart() {
    RegisterComponent<StartScene>();
    RegisterComponent<TitleView>();
    RegisterComponent<GameFlow>();
    RegisterComponent<EnterScene>();
    RegisterComponent<EnterLoader>();
    RegisterComponent<SDKManager>();
    RegisterComponent<VersionManager>();
    RegisterComponent<LocalNotificationManager>();
    RegisterComponent<LocalCountdownManager>();
    RegisterComponent<UIServerItemView>();
    RegisterComponent<UIBulletinItemView>();
    RegisterPopup<UIServerListView>();
}

}  // namespace VelmorGames
