#pragma once

#include <memory>
#include <vector>

namespace platform {
class Texture;
struct Bitmap;
}  // namespace platform

// Pictures of which each user takes a part.
namespace look {

// The digits and signs of numbers on the table, white with a dark edge, side by side in one picture.
struct DigitSheet {
    struct Digit {
        char character;
        int x, width;  // pixels; each as high as the sheet
    };
    std::shared_ptr<platform::Texture> texture;
    std::vector<Digit> digits;
};
const DigitSheet& Digits();

// The line around a range, in pieces: those of outer corners above, of inner ones below them, then the straight ones.
// Each for four sides, to the right or up right first, then counter-clockwise.
const platform::Bitmap& RangeLine();

}  // namespace look
