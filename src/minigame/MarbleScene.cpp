/*
 * Starts the board, then drives one frame of it at a time in one of two ways. With a player
 * linked, taps and frames go to the player, and the camera is fitted to the screen; without one,
 * the board gets the frames itself.
 */
#include "minigame/MarbleScene.h"

#include "framework/services/AudioManager.h"
#include "framework/services/InputManager.h"
#include "platform/app/Application.h"
#include "platform/graphics/Camera.h"
#include "platform/time/Time.h"

namespace VelmorGames::Marble {

void MarbleScene::Describe(Description& d) {
    d.Link("board", board).Link("player", player, Optional);
}

void MarbleScene::OnStarted() {
    board->Init();
    if (!player) return;
    InputManager::onLButtonDown.Subscribe([this](const Vec3& position) { player->OnLButtonDown(position); })
        .EndWith(Disposer());
}

void MarbleScene::OnUpdate() {
    const int delta = static_cast<int>(platform::Time::Delta().MsDown());
    if (!player) {
        board->OnUpdate(0, delta);
        return;
    }
    player->OnUpdate(0, delta);
    // One pixel is one unit of the world, as on the canvas where the marbles lie.
    platform::Camera* const camera = platform::Camera::Main();
    if (!camera) return;
    const Int2 screen = platform::Application::ScreenSize();
    // On a screen of 1080 by 1920 this gives (540, 960): half the height becomes the camera's
    // size, and the world's origin falls on a corner of the view.
    const Vec2 middle{static_cast<float>(screen.x) / 2, static_cast<float>(screen.y) / 2};
    camera->SetOrthographicSize(middle.y);
    camera->Object()->SetPosition({middle.x, middle.y, camera->Object()->Position().z});
}

}  // namespace VelmorGames::Marble
