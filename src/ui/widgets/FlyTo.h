#pragma once

namespace platform {
class SceneObject;
}

namespace VelmorGames {

constexpr float FLIGHT_SECONDS = 0.7f;

// The widget leaves for another place in a bend, gets small there and is gone: rewards that fly to a counter.
void FlyTo(platform::SceneObject* widget, const platform::SceneObject* target);

}  // namespace VelmorGames
