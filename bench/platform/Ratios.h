/*
 * Declares the functions by which each group registers its measurements.
 */
#pragma once

#include "bench/support/Allocations.h"
#include "bench/support/RatioBench.h"

void AddObjectRatios();
void AddPictureRatios();
void AddUiRatios();
void AddWidgetRatios();
