#pragma once

namespace VelmorGames {

// What the classes of the player's model have in common.
class ModelBase {
public:
    // Nothing is kept back: whoever changes a model raises its callbacks at once.
    void SetDirty() {}
};

}  // namespace VelmorGames
