#pragma once

#include "framework/kernel/GameComponent.h"
#include "session/interfaces/SceneFlow.h"

namespace VelmorGames {

class EnterScene;
class EnterSettings;
struct GameLoadFailedEvent;

// Takes the player from the start through the entry to the lobby, and back to the entry. Stands under the
// kernel.
class GameFlow : public GameComponent, public SceneFlow {
    VELMOR_CLASS(GameFlow);

    bool IsLobbyActive() const override;
    bool IsEntryActive() const override { return Entry() != nullptr; }
    void OpenLobby(const std::string& screen) override;
    void OpenEntry() override;
    void Begin() override;
    void OpenEntryAsNewGuest() override;
    void OnGameServerLoginTimeout() override;

    void OnCreated() override;

private:
    void OnGameLoadFailed(const GameLoadFailedEvent& event);
    static EnterScene* Entry();  // null once the player is on the way out of it
};

}  // namespace VelmorGames
