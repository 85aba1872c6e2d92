#pragma once

#include "framework/util/TypeName.h"
#include "platform/template/Classes.h"

namespace VelmorGames {

// A component that templates name by its class.
template <class T>
void RegisterComponent() {
    platform::Classes::Add<T>(TypeName<T>().data());
}

// The framework's own: the kernel, its services, and what scenes and screens carry.
void RegisterFramework();

}  // namespace VelmorGames
