/*
 * Tells Content, kind by kind, which file endings it reads, how bytes become an asset, and what is
 * made for an address that has no file. Texts and pictures have a reader for files; atlases and
 * sounds have none and come from the address alone. Drawn pictures and sounds are fetched through
 * Makers at the moment they are asked for, so a table put in later is still the one used.
 */
#include "platform/content/Kinds.h"

#include "platform/audio/Audio.h"
#include "platform/content/Content.h"
#include "platform/content/Makers.h"
#include "platform/data/FormatError.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Sprite.h"
#include "platform/graphics/Texture.h"
#include "platform/template/Templates.h"

namespace platform {
namespace {

std::shared_ptr<Texture> MakeTexture(const AssetKind::Source& source) {
    const auto* const bytes = reinterpret_cast<const uint8_t*>(source.m_bytes.data());
    std::shared_ptr<Texture> texture = Texture::FromFile({bytes, source.m_bytes.size()}, source.m_name);
    // Sprites pass through here too, so Sprite::FromTexture is not handed a null texture.
    if (!texture) throw FormatError("no picture");
    return texture;
}

// "Atlas/Items.spriteatlas" is "Items" in the table of pictures.
std::string AtlasName(std::string address) {
    // Without a slash, rfind gives npos, and npos + 1 wraps to 0, so nothing is erased. Without a
    // dot, the whole rest is kept.
    address.erase(0, address.rfind('/') + 1);
    return address.substr(0, address.rfind('.'));
}

// Null when nobody draws it.
template <class T>
std::shared_ptr<T> Drawn(const std::string& address) {
    std::shared_ptr<const IArt> art = Makers::Get().m_art(address);
    return art ? T::FromArt(std::move(art), address) : nullptr;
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
    Content::Define<Texture>({"texture", pictures,
                              [](const AssetKind::Source& source) { return MakeTexture(source); },
                              [](const std::string& address) { return Drawn<Texture>(address); }});
    Content::Define<Sprite>(
        {"sprite", pictures,
         [](const AssetKind::Source& source) { return Sprite::FromTexture(MakeTexture(source)); },
         [](const std::string& address) { return Drawn<Sprite>(address); }});
    // Atlases are never packed by hand: each name is drawn as the table of pictures says.
    Content::Define<SpriteAtlas>({"atlas", {}, nullptr, [](const std::string& address) {
                                      return SpriteAtlas::StandIn(AtlasName(address));
                                  }});
    Content::Define<AudioClip>({"sound", {}, nullptr, [](const std::string& address) {
                                    // The maker hands out a shared const clip, so the asset gets a
                                    // copy of its own. The dereference relies on m_sound not
                                    // returning null.
                                    return std::make_shared<AudioClip>(*Makers::Get().m_sound(address));
                                }});
    Templates::Register();
    RegisterGraphics();
    Makers::Get().m_addStandIns();
}

}  // namespace platform
