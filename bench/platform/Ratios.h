#pragma once

#include <cstddef>

#include "bench/support/RatioBench.h"

size_t AllocationsSoFar();

void AddObjectRatios();
void AddUiRatios();
void AddWidgetRatios();
