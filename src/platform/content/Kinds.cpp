#include "platform/content/Kinds.h"

#include "platform/audio/Audio.h"
#include "platform/content/Content.h"
#include "platform/data/FormatError.h"
#include "platform/graphics/Sprite.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Art.h"

namespace platform {
namespace {

std::shared_ptr<Texture> MakeTexture(const AssetKind::Source& source) {
    const auto* const bytes = reinterpret_cast<const uint8_t*>(source.m_bytes.data());
    std::shared_ptr<Texture> texture = Texture::FromFile({bytes, source.m_bytes.size()}, source.m_name);
    if (!texture) throw FormatError("no picture");
    return texture;
}

// Quiet enough to lie behind anything: the colours of a night sky.
std::shared_ptr<Texture> MakeBackdrop(const std::string& address) {
    constexpr int SIDE = 64;
    Bitmap image(SIDE, SIDE);
    for (int y = 0; y < SIDE; ++y) {
        const Colour colour = Colour::Lerp(palette::FELT, palette::NIGHT, static_cast<float>(y) / (SIDE - 1));
        for (int x = 0; x < SIDE; ++x) {
            uint8_t* const pixel = image.At(x, y);
            pixel[0] = static_cast<uint8_t>(colour.r * 255);
            pixel[1] = static_cast<uint8_t>(colour.g * 255);
            pixel[2] = static_cast<uint8_t>(colour.b * 255);
            pixel[3] = 255;
        }
    }
    return std::make_shared<Texture>(std::move(image), address);
}

// "Atlas/Items.spriteatlas" is "Items" in the table of pictures.
std::string AtlasName(std::string address) {
    address.erase(0, address.rfind('/') + 1);
    return address.substr(0, address.rfind('.'));
}

}  // namespace

void RegisterContentKinds() {
    const std::vector<std::string> pictures = {".png", ".jpg"};
    Content::Define<TextAsset>({"text",
                                {".txt", ".csv", ".json", ".xml", ".bytes"},
                                [](const AssetKind::Source& source) {
                                    return std::make_shared<TextAsset>(source.m_name, source.m_bytes);
                                },
                                nullptr});
    Content::Define<Texture>(
        {"texture", pictures, [](const AssetKind::Source& source) { return MakeTexture(source); }, MakeBackdrop});
    Content::Define<Sprite>(
        {"sprite", pictures,
         [](const AssetKind::Source& source) { return Sprite::FromTexture(MakeTexture(source)); },
         [](const std::string& address) { return Sprite::FromArt(Art::For(address), address); }});
    // Atlases are never packed by hand: each name is drawn as the table of pictures says.
    Content::Define<SpriteAtlas>({"atlas", {}, nullptr, [](const std::string& address) {
                                      return SpriteAtlas::StandIn(AtlasName(address));
                                  }});
    Content::Define<AudioClip>({"sound", {}, nullptr, [](const std::string& address) {
                                    return std::make_shared<AudioClip>(*SynthesiseSound(address));
                                }});
}

}  // namespace platform
