#pragma once

#include <string>
#include <string_view>

#include "framework/kernel/SceneLoader.h"
#include "framework/services/DebugLogger.h"
#include "platform/template/Description.h"
#include "session/net/NetStateChangedEvent.h"

namespace platform {
class Button;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// The way into the game: the tables are loaded and the player logs in. Until the server has sent the player's
// state, which opens the lobby.
class EnterPlayer : public GamePlayer {
    VELMOR_CLASS(EnterPlayer);
    bool OnGamePlaying(int time, int delta) override;
};

class EnterSettings : public SceneSettings<EnterPlayer> {};

class EnterScene : public Scene {
    VELMOR_CLASS(EnterScene);

    // Ends the attempt, says why, and offers another one.
    void ShowTrouble(std::string_view textKey);

    void OnGamePlayerStart() override;
    void Describe(Description& d) override;

private:
    void Begin();
    void FindServer();
    void LogIn();
    void ShowStep(std::string_view textKey, float progress);
    void OnNetStateChanged(const NetStateChangedEvent& event);

    // What the platform SDK answers.
    void didLoginCallback(std::string account);
    void didLoginFailed();

    DebugLogger m_logger{"EnterScene"};
    Link<platform::Label> m_message;
    Link<platform::Image> m_progress;
    Link<SceneObject> m_bar;
    Link<platform::Button> m_retry;
};

class EnterLoader : public SceneLoader<EnterScene, EnterPlayer> {
    VELMOR_CLASS(EnterLoader);

protected:
    Routine LoadScene(EnterScene* scene, EnterPlayer* player, ProgressDelegate progress) override;
    Routine UnloadScene(EnterScene*, EnterPlayer*, ProgressDelegate) override { return {}; }
};

}  // namespace VelmorGames
