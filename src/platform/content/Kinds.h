#pragma once

namespace platform {

// Declares how texts, pictures and sounds load, and what stands in for missing ones. Called with the
// platform's start.
void RegisterContentKinds();

}  // namespace platform
