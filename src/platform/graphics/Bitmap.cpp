/*
 * Decodes PNG and JPEG into plain pixel rows, encodes such rows again, and cuts and scales them.
 * DecodeImage picks the decoder by the first bytes; PNG comes out with four channels, JPEG with
 * three. Rows lie one after the other without padding, so the libraries can write straight into
 * `pixels`. Failed decoding gives no bitmap, and an empty bitmap encodes to no bytes.
 */
#include "platform/graphics/Bitmap.h"

#include <cstdio>  // jpeglib.h needs it

#include <jpeglib.h>
#include <png.h>

#include <algorithm>
#include <cmath>
#include <csetjmp>
#include <cstdlib>
#include <cstring>

namespace platform {

namespace {

// Checked after the header and before the pixels get memory, so a tiny file cannot claim a huge
// image. At the limit, RGBA takes 8192 * 8192 * 4 bytes, or 256 MiB.
constexpr int LARGEST_SIDE = 8192;

struct JpegErrors {
    // Must stay first: libjpeg knows just this part, and LeaveJpeg casts its address back to the
    // whole struct.
    jpeg_error_mgr m_base;
    std::jmp_buf m_back;
};
// libjpeg requires that error_exit does not return, so this jumps back to the setjmp in ReadJpeg.
void LeaveJpeg(j_common_ptr info) {
    std::longjmp(reinterpret_cast<JpegErrors*>(info->err)->m_back, 1);
}

std::optional<Bitmap> DecodePng(std::span<const uint8_t> bytes) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return std::nullopt;
    std::optional<Bitmap> image;
    if (png.width <= LARGEST_SIDE && png.height <= LARGEST_SIDE) {
        // Grey and palette images are converted too, which is why four channels fit whatever the
        // file holds.
        png.format = PNG_FORMAT_RGBA;
        image.emplace(static_cast<int>(png.width), static_cast<int>(png.height), 4);
        // A row stride of 0 means rows without padding. When the pixel data is damaged, the
        // half-filled bitmap is dropped.
        if (!png_image_finish_read(&png, nullptr, image->pixels.data(), 0, nullptr)) image.reset();
    }
    // Needed when the size was refused, as libpng's reading state is then still open.
    png_image_free(&png);
    return image;
}

// No object with a destructor may be made between setjmp and the jump back: the caller owns them all.
bool ReadJpeg(std::span<const uint8_t> bytes, Bitmap& image) {
    jpeg_decompress_struct info;
    JpegErrors errors;
    info.err = jpeg_std_error(&errors.m_base);
    errors.m_base.error_exit = LeaveJpeg;
    errors.m_base.output_message = [](j_common_ptr) {};
    // Gives 0 at first and 1 after LeaveJpeg, so a libjpeg error at any later step ends here. The
    // image may be partly filled by then; the caller discards it.
    if (setjmp(errors.m_back)) {
        jpeg_destroy_decompress(&info);
        return false;
    }
    jpeg_create_decompress(&info);
    jpeg_mem_src(&info, bytes.data(), bytes.size());
    jpeg_read_header(&info, TRUE);
    // Has to stand between reading the header, which sets a default, and the start of
    // decompression. CMYK files cannot be converted to RGB by libjpeg and end as an error.
    info.out_color_space = JCS_RGB;
    const bool isSane = info.image_width <= LARGEST_SIDE && info.image_height <= LARGEST_SIDE;
    if (isSane) {
        jpeg_start_decompress(&info);
        image.width = static_cast<int>(info.output_width);
        image.height = static_cast<int>(info.output_height);
        image.channels = 3;
        image.pixels.resize(size_t(image.width) * image.height * 3);
        // jpeg_read_scanlines moves output_scanline on itself, so the loop needs no counter.
        while (info.output_scanline < info.output_height) {
            JSAMPROW row = image.At(0, static_cast<int>(info.output_scanline));
            jpeg_read_scanlines(&info, &row, 1);
        }
        jpeg_finish_decompress(&info);
    }
    jpeg_destroy_decompress(&info);
    return isSane;
}

}  // namespace

Bitmap Bitmap::Cut(const Rect& rect) const {
    const auto bounded = [](float v, int most) {
        return static_cast<int>(std::clamp(std::round(v), 0.0f, static_cast<float>(most)));
    };
    const int x0 = bounded(rect.x, width), x1 = bounded(rect.XMax(), width);
    // Turns the rectangle over, as rows count from the top: at height 100, y from 10 to 30 becomes
    // rows 70 to 90.
    const int y0 = bounded(static_cast<float>(height) - rect.YMax(), height);
    const int y1 = bounded(static_cast<float>(height) - rect.y, height);
    Bitmap part(std::max(0, x1 - x0), std::max(0, y1 - y0), channels);
    // A rectangle wholly outside has both edges clamped to the same value, so nothing is left to
    // copy.
    if (part.IsEmpty()) return part;
    for (int y = y0; y < y1; ++y)
        std::memcpy(part.At(0, y - y0), At(x0, y), size_t(part.width) * channels);
    return part;
}

Bitmap Bitmap::Resized(int newWidth, int newHeight) const {
    Bitmap out(std::max(1, newWidth), std::max(1, newHeight), channels);
    if (IsEmpty()) return out;
    const float stepX = static_cast<float>(width) / static_cast<float>(out.width);
    const float stepY = static_cast<float>(height) / static_cast<float>(out.height);
    // The average of all that a new pixel covers; when growing, the mix of its neighbours.
    const auto weights = [](float from, float step, int count, int& first, std::vector<float>& parts) {
        // The window spans at least one old pixel. From 4 to 2 pixels, the first new one covers 0
        // to 2 with weights 1 and 1. From 2 to 4, the second covers 0.25 to 1.25 with weights 0.75
        // and 0.25.
        const float reach = std::max(step, 1.0f), centre = from + step / 2;
        const float low = centre - reach / 2, high = centre + reach / 2;
        first = std::max(0, static_cast<int>(std::floor(low)));
        parts.clear();
        for (int i = first; i < count && static_cast<float>(i) < high; ++i) {
            const auto at = static_cast<float>(i);
            parts.push_back(std::max(0.0f, std::min(high, at + 1) - std::max(low, at)));
        }
    };
    std::vector<float> across, down;
    for (int y = 0; y < out.height; ++y) {
        int firstY = 0, firstX = 0;
        weights(static_cast<float>(y) * stepY, stepY, height, firstY, down);
        for (int x = 0; x < out.width; ++x) {
            weights(static_cast<float>(x) * stepX, stepX, width, firstX, across);
            float sum[4] = {}, total = 0;
            for (size_t j = 0; j < down.size(); ++j) {
                for (size_t i = 0; i < across.size(); ++i) {
                    const float weight = down[j] * across[i];
                    const uint8_t* const pixel =
                        At(firstX + static_cast<int>(i), firstY + static_cast<int>(j));
                    for (int c = 0; c < channels; ++c)
                        sum[c] += weight * static_cast<float>(pixel[c]);
                    total += weight;
                }
            }
            for (int c = 0; c < channels; ++c) {
                // At an edge the window can reach outside, and the weights then add up to less
                // than 1, such as 0.75. Dividing by their sum keeps the edge from darkening.
                out.At(x, y)[c] = static_cast<uint8_t>(std::lround(sum[c] / std::max(total, 1e-6f)));
            }
        }
    }
    return out;
}

std::vector<uint8_t> EncodeJpeg(const Bitmap& image, int quality) {
    if (image.IsEmpty()) return {};
    jpeg_compress_struct info;
    jpeg_error_mgr errors;
    info.err = jpeg_std_error(&errors);
    jpeg_create_compress(&info);
    unsigned char* memory = nullptr;
    unsigned long size = 0;
    // libjpeg allocates this buffer with malloc and may replace it while it grows. Pointer and
    // size are final after jpeg_finish_compress, and the caller must free the buffer.
    jpeg_mem_dest(&info, &memory, &size);
    info.image_width = static_cast<JDIMENSION>(image.width);
    info.image_height = static_cast<JDIMENSION>(image.height);
    info.input_components = 3;
    info.in_color_space = JCS_RGB;
    // Needs the input colour space set before it, and would overwrite a quality set earlier.
    jpeg_set_defaults(&info);
    jpeg_set_quality(&info, std::clamp(quality, 1, 100), TRUE);
    jpeg_start_compress(&info, TRUE);
    std::vector<uint8_t> row(size_t(image.width) * 3);
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x)
            std::memcpy(&row[size_t(x) * 3], image.At(x, y), 3);
        JSAMPROW line = row.data();
        jpeg_write_scanlines(&info, &line, 1);
    }
    jpeg_finish_compress(&info);
    jpeg_destroy_compress(&info);
    std::vector<uint8_t> bytes(memory, memory + size);
    std::free(memory);
    return bytes;
}

std::vector<uint8_t> EncodePng(const Bitmap& image) {
    if (image.IsEmpty()) return {};
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = static_cast<png_uint_32>(image.width);
    png.height = static_cast<png_uint_32>(image.height);
    png.format = image.channels == 4 ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    png.flags = PNG_IMAGE_FLAG_FAST;
    // An upper bound, worked out from the width, height and format set above. Writing takes `size`
    // as the room there is and returns the length used.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::vector<uint8_t> bytes(size);
    if (!png_image_write_to_memory(&png, bytes.data(), &size, 0, image.pixels.data(), 0, nullptr)) return {};
    bytes.resize(size);
    return bytes;
}

std::optional<Bitmap> DecodeImage(std::span<const uint8_t> bytes) {
    // The length is checked before the bytes are read. Four bytes are enough to choose; libpng
    // checks the rest of the signature.
    if (bytes.size() > 8 && std::memcmp(bytes.data(), "\x89PNG", 4) == 0) return DecodePng(bytes);
    if (bytes.size() > 3 && bytes[0] == 0xFF && bytes[1] == 0xD8) {
        Bitmap image;
        if (ReadJpeg(bytes, image)) return image;
    }
    return std::nullopt;
}

}  // namespace platform
