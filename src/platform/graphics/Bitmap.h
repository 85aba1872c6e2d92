#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "platform/math/Vec.h"

namespace platform {

// Pixels in memory: 8 bits a channel, RGB or RGBA, the top row first.
struct Bitmap {
    int width = 0, height = 0;
    int channels = 4;
    std::vector<uint8_t> pixels;

    Bitmap() = default;
    Bitmap(int w, int h, int c = 4) : width(w), height(h), channels(c), pixels(size_t(w) * h * c) {}
    bool IsEmpty() const { return pixels.empty(); }
    uint8_t* At(int x, int y) { return pixels.data() + (size_t(y) * width + x) * channels; }
    const uint8_t* At(int x, int y) const { return pixels.data() + (size_t(y) * width + x) * channels; }
    // The part inside `rect`, which counts from the lower left and is cut to what exists.
    Bitmap Cut(const Rect& rect) const;
    // Another size, smoothly.
    Bitmap Resized(int newWidth, int newHeight) const;
};

// Quality from 1 to 100; alpha is dropped.
std::vector<uint8_t> EncodeJpeg(const Bitmap& image, int quality);
std::vector<uint8_t> EncodePng(const Bitmap& image);
// PNG or JPEG, told apart by their first bytes. Nothing for damaged files or ones of absurd size.
std::optional<Bitmap> DecodeImage(std::span<const uint8_t> bytes);

}  // namespace platform
