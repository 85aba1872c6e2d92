#pragma once

#include "platform/app/Application.h"

namespace platform {

// What the quality level makes of worlds. The shapes and texts of lists are the same at every level.
struct Fineness {
    int samples;       // of each pixel
    int figurePixels;  // in a moving thing's own picture, along each pixel of the screen

    static Fineness Now() {
        const int level = Application::QualityLevel();
        return {.samples = level >= 4 ? 4 : 1, .figurePixels = level >= 5 ? 2 : 1};
    }
};

}  // namespace platform
