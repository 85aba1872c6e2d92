#include "framework/services/InputManager.h"

namespace VelmorGames {

void InputManager::DoButtonClick(const Vec3& position) {
    onLButtonDown.Raise(position);
    AfterFrames(this, 1, [position] { onLButtonUp.Raise(position); });
}

void InputManager::OnUpdate(int /*time*/, int /*delta*/) {}

}  // namespace VelmorGames
