#pragma once

#include "bench/support/RatioBench.h"

void AddObjectRatios();
void AddUiRatios();
