/*
 * Creates textures that either hold a Bitmap in memory or are targets, whose pixels are read
 * through Renderer. The special kinds start as a target and then get their art or flags. A number
 * given at construction and a revision raised by SetPixels together form Look, by which a change
 * can be noticed.
 */
#include "platform/graphics/Texture.h"

#include <algorithm>

#include "platform/content/Makers.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/Renderer.h"

namespace platform {

uint64_t Texture::NextNumber() {
    // A plain counter without a lock, which relies on textures being made on one thread.
    static uint64_t last = 0;
    return ++last;
}

Texture::Texture(Bitmap image, std::string name)
    : m_name(std::move(name)), m_width(image.width), m_height(image.height), m_image(std::move(image)) {}

// Sizes are forced into 1 to 8192: 0 becomes 1 and 10000 becomes 8192, so Width and Height can
// differ from what was asked for.
Texture::Texture(int width, int height, std::string name)
    : m_name(std::move(name)),
      m_width(std::clamp(width, 1, 8192)),
      m_height(std::clamp(height, 1, 8192)),
      m_isTarget(true) {}

Texture::~Texture() {
    GpuTextures::Forget(*this);
}

std::shared_ptr<Texture> Texture::Target(int width, int height, std::string name) {
    // The constructor is private, out of reach for make_shared.
    return std::shared_ptr<Texture>(new Texture(width, height, std::move(name)));
}

std::shared_ptr<Texture> Texture::FullSizeTarget(int width, int height, std::string name) {
    std::shared_ptr<Texture> target = Target(width, height, std::move(name));
    target->m_showsSmaller = false;
    return target;
}

std::shared_ptr<Texture> Texture::FromFile(std::span<const uint8_t> bytes, std::string name) {
    std::optional<Bitmap> image = DecodeImage(bytes);
    return image ? std::make_shared<Texture>(std::move(*image), std::move(name)) : nullptr;
}

std::shared_ptr<Texture> Texture::FromArt(std::shared_ptr<const IArt> art, std::string name) {
    // Twice as fine as its usual size, for those who need pixels of it.
    const auto side = [](float length) { return static_cast<int>(length * 2); };
    // The size is read before the art is moved. A tile of 100 by 50 gives 200 by 100; fractions
    // are cut, so 10.3 gives 20.
    std::shared_ptr<Texture> texture = Target(side(art->Size().x), side(art->Size().y), std::move(name));
    texture->m_art = std::move(art);
    return texture;
}

std::shared_ptr<Texture> Texture::KeptArt(std::shared_ptr<const IArt> art, int width, int height,
                                          std::string name) {
    std::shared_ptr<Texture> texture = FullSizeTarget(width, height, std::move(name));
    texture->m_art = std::move(art);
    // From here on GetArt returns null, though m_art still holds the tile.
    texture->m_isKept = true;
    return texture;
}

void Texture::SetPixels(Bitmap image) {
    m_width = image.width;
    m_height = image.height;
    m_image = std::move(image);
    // Gives Look a new value, so that whoever remembers the old one can tell that the pixels
    // differ.
    ++m_revision;
}

Bitmap Texture::Read(const Rect& rect) const {
    if (!m_isTarget) return m_image.Cut(rect);
    return Renderer::Read(*this, rect);
}

void Blit(const Texture& source, Texture& target, const Rect& rect) {
    Renderer::Blit(source, target, rect);
}

}  // namespace platform
