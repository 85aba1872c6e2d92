#pragma once

namespace platform {

// Root canvases follow the size of the screen.
void FitCanvases();

}  // namespace platform
