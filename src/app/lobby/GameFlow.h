#pragma once

#include "framework/kernel/GameComponent.h"
#include "session/interfaces/SceneFlow.h"

namespace VelmorGames {

// Takes the player from the start through the entry to the lobby, and back to the entry. Stands under the
// kernel.
class GameFlow : public GameComponent, public SceneFlow {
    VELMOR_CLASS(GameFlow);

    bool IsLobbyActive() const override;
    bool IsEntryActive() const override;
    void OpenLobby(const std::string& screen) override;
    void OpenEntry() override;
    void OnGameServerLoginTimeout() override;

    void OnCreated() override;
};

}  // namespace VelmorGames
