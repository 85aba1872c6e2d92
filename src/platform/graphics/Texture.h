#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/graphics/Bitmap.h"

namespace platform {

class IArt;

// A picture that can be drawn, or drawn into. Shared by all who show it; main thread only.
class Texture {
public:
    explicit Texture(Bitmap image, std::string name = {});
    // Something to draw into, transparent at first.
    static std::shared_ptr<Texture> Target(int width, int height, std::string name = {});
    // The same for what never shows smaller than it is, which takes less each time it changes.
    static std::shared_ptr<Texture> FullSizeTarget(int width, int height, std::string name = {});
    // From the bytes of a PNG or JPEG file; null if they are none.
    static std::shared_ptr<Texture> FromFile(std::span<const uint8_t> bytes, std::string name = {});
    // One of our own tiles in place of a picture that nobody has drawn yet. Screens show it sharp at every
    // size.
    static std::shared_ptr<Texture> FromArt(std::shared_ptr<const IArt> art, std::string name = {});
    // Painted once and kept, for what stands below things that move all the time. It shows in its own size.
    static std::shared_ptr<Texture> KeptArt(std::shared_ptr<const IArt> art, int width, int height,
                                            std::string name = {});
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    const std::string& Name() const { return m_name; }
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    bool IsTarget() const { return m_isTarget; }
    // What is painted in place of its pixels, or null.
    const IArt* GetArt() const { return m_isKept ? nullptr : m_art.get(); }
    // No other texture ever has the same, nor this one after SetPixels.
    uint64_t Look() const { return m_number << 32 | m_revision; }

    // What was put in. A target's pixels stay with the graphics card: see Read.
    void SetPixels(Bitmap image);
    // A target's present content, as RGB. `rect` counts from the lower left and is cut to what exists.
    Bitmap Read(const Rect& rect) const;

private:
    friend class GpuTextures;
    Texture(int width, int height, std::string name);

    static uint64_t NextNumber();

    const uint64_t m_number = NextNumber();
    std::string m_name;
    int m_width, m_height;
    bool m_isTarget = false;
    bool m_showsSmaller = true;
    Bitmap m_image;
    std::shared_ptr<const IArt> m_art;
    bool m_isKept = false;
    uint32_t m_revision = 1;
    // The renderer's side: its texture, and the revision that it holds.
    mutable uint32_t m_gpu = 0;
    mutable uint32_t m_gpuFrame = 0;
    mutable uint32_t m_gpuRevision = 0;
    mutable uint32_t m_gpuChanges = 0;  // of its pixels there, by whatever means
};

// `rect` of `target`, counted from its lower left, gets the whole `source`, stretched.
void Blit(const Texture& source, Texture& target, const Rect& rect);

}  // namespace platform
