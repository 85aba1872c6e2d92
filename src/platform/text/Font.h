#pragma once

#include <cstdint>

#include "platform/text/Coverage.h"
#include "platform/text/TextLayout.h"

// The fonts installed with the game. Main thread only.
namespace platform {

// A letter of one of our font files.
struct FontGlyph {
    uint8_t face = 0;
    uint32_t index = 0;
    float advance = 0;  // in ems
};

struct FontMetrics {
    float ascent = 0.95f, descent = 0.25f, lineHeight = 1.2f;  // in ems, all positive
};

// The letter in the wanted font, else in the first fallback that has it, else a box.
FontGlyph FindGlyph(FontFace font, char32_t character);
// How much nearer (below 0) or farther the second letter stands than the first one's advance says, in ems.
float Kerning(FontFace font, char32_t first, char32_t second);
const FontMetrics& MetricsOf(FontFace font);
// `size` in pixels per em; `shift` moves it right by a part of a pixel; a `stroke` grows it.
CoverageBitmap DrawGlyph(uint8_t face, uint32_t index, float size, float shift = 0, float stroke = 0);

}  // namespace platform
