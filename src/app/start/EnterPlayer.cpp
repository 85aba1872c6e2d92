/*
 * Keeps the entry mode running, takes the loading screen away one frame after its scene is loaded,
 * and trims the content when the scene is left.
 */
#include "app/start/EnterPlayer.h"

#include "app/start/EnterScene.h"
#include "platform/content/Content.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {

bool EnterPlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    // The base's own answer is dropped: false is returned in each call.
    return false;
}

Routine EnterLoader::LoadScene(EnterScene*, EnterPlayer*, ProgressDelegate) {
    co_await NextFrame();
    UIViewManager::Instance()->HideLoading();
}

Routine EnterLoader::UnloadScene(EnterScene*, EnterPlayer*, ProgressDelegate) {
    platform::Content::Trim();
    co_await NextFrame();
}

}  // namespace VelmorGames
