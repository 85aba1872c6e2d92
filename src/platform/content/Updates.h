#pragma once

#include "platform/content/Catalogue.h"

namespace platform::detail {

const Catalogue& CatalogueInForce();
void StartUpdates();
void StopUpdates();

// What was loaded may have a newer version now. Those who show it keep what they have.
void ForgetLoadedContent();

}  // namespace platform::detail
