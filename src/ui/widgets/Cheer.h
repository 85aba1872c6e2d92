#pragma once

namespace platform {
class SceneObject;
}

namespace VelmorGames {

// A little moment of joy for a widget: it hops among sparks. Heroes' icons do so by themselves when their
// hero has risen a level.
void Cheer(platform::SceneObject* widget);

}  // namespace VelmorGames
