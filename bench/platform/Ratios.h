#pragma once

#include "bench/support/RatioBench.h"

void AddUiRatios();
