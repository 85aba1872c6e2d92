#include "app/lobby/RegisterLobby.h"

#include "app/lobby/Entry.h"
#include "app/lobby/GameFlow.h"
#include "app/lobby/Lobby.h"
#include "app/lobby/UIHeroHall.h"
#include "framework/RegisterFramework.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterLobby() {
    RegisterComponent<GameFlow>();
    RegisterComponent<EnterScene>();
    RegisterComponent<EnterLoader>();
    RegisterComponent<LobbyScene>();
    RegisterComponent<LobbyPlayerLoader>();
}

void RegisterLobbyControllers(GameContainer& container) {
    RegisterScreen<UIHeroHallController, UIHeroHallView>(container);
}

}  // namespace VelmorGames
