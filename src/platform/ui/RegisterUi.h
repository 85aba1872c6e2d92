#pragma once

namespace platform {

// Class names of all widgets for templates, drawing of the canvases, layout and input phases. Called with the
// platform's start.
void RegisterUi();

}  // namespace platform
