#pragma once

#include "platform/object/SceneObject.h"
#include "platform/rx/MessageBroker.h"
#include "platform/rx/Property.h"
#include "platform/rx/Timers.h"

// Game code writes the platform layer's names without prefix. Where both have a name, as
// with Scene, the game's own is meant.
namespace VelmorGames {
using namespace platform;
}
