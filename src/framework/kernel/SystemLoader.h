#pragma once

#include "framework/kernel/GameComponent.h"
#include "framework/kernel/GameContainer.h"

namespace VelmorGames {

// Registers the objects of one part of the game in the container, before any service is set up.
// Stands under the kernel.
class SystemLoader : public Component {
public:
    virtual void Load() {}

    GameContainer* Container = nullptr;  // both are set when Load is called
    MessageBroker* EventAggregator = nullptr;
};

enum class SystemState { Loading, Loaded, Unloaded };

// Before and after each loader's Load.
struct SystemLoaderEvent {
    SystemState State = SystemState::Loading;
    SystemLoader* Loader = nullptr;
};

}  // namespace VelmorGames
