#pragma once

namespace platform {

// OpenGL 3.3 for this thread. A window brings its own; without one, a context that needs no display is made
// at the first call. False, logged once, where the machine has no OpenGL at all.
bool EnsureGl();

// Told by the window that its context is now this thread's.
void SetGlReady(bool isReady);

// Whether this thread's context came by EGL, not by the X server.
bool IsEglInUse();

}  // namespace platform
