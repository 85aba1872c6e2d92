#pragma once

namespace VelmorGames {

// Effects, shaped images and those of the dynamic atlas, for templates. With each start of the platform.
void RegisterEffects();

}  // namespace VelmorGames
