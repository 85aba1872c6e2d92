#pragma once

namespace look {

// From now on the platform asks the game's look for whatever no file shows or plays yet. Before its start;
// again is harmless.
void RegisterLook();

}  // namespace look
