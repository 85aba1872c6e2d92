#include "platform/graphics/Sprite.h"

#include "platform/content/Makers.h"
#include "platform/graphics/Texture.h"

namespace platform {

std::shared_ptr<Sprite> Sprite::FromTexture(std::shared_ptr<Texture> texture, const Rect& rect,
                                            std::string name, const Rect& border) {
    auto sprite = std::make_shared<Sprite>();
    sprite->m_name = std::move(name);
    sprite->m_size = rect.Size();
    sprite->m_texture = std::move(texture);
    sprite->m_rect = rect;
    sprite->m_border = border;
    return sprite;
}

std::shared_ptr<Sprite> Sprite::FromTexture(std::shared_ptr<Texture> texture, std::string name) {
    // Size and name are read here because the last line moves the texture away. The texture must
    // not be null.
    const Rect whole{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    if (name.empty()) name = texture->Name();
    return FromTexture(std::move(texture), whole, std::move(name));
}

std::shared_ptr<Sprite> Sprite::FromArt(std::shared_ptr<const IArt> art, std::string name) {
    auto sprite = std::make_shared<Sprite>();
    sprite->m_name = std::move(name);
    sprite->m_size = art->Size();
    sprite->m_art = std::move(art);
    return sprite;
}

std::shared_ptr<Texture> Sprite::AnyTexture() const {
    if (!m_art) return m_texture;
    // Made at the first call and kept, so later calls return the same texture.
    if (!m_artTexture) m_artTexture = Texture::FromArt(m_art, m_name);
    return m_artTexture;
}

Rect Sprite::Uv() const {
    // A tile's picture fills its texture. For a piece, pixels are divided by the texture's size: x
    // 64 and width 32 in a texture 256 wide give 0.25 and 0.125.
    if (!m_texture) return {0, 0, 1, 1};
    const auto width = static_cast<float>(m_texture->Width()),
               height = static_cast<float>(m_texture->Height());
    return {m_rect.x / width, m_rect.y / height, m_rect.width / width, m_rect.height / height};
}

std::shared_ptr<SpriteAtlas> SpriteAtlas::StandIn(std::string tag) {
    auto atlas = std::make_shared<SpriteAtlas>(std::move(tag));
    atlas->m_isStandIn = true;
    return atlas;
}

void SpriteAtlas::Add(std::shared_ptr<Sprite> sprite) {
    const std::string name = sprite->Name();
    // Replaces a sprite already kept under this name.
    m_sprites[name] = std::move(sprite);
}

std::shared_ptr<Sprite> SpriteAtlas::Find(std::string_view name) const {
    const auto known = m_sprites.find(name);
    if (known != m_sprites.end()) return known->second;
    if (!m_isStandIn || name.empty()) return nullptr;
    // With the tag "ui", the name "star" is asked for as "ui/star".
    std::shared_ptr<const IArt> art = Makers::Get().m_art(m_tag + "/" + std::string(name));
    if (!art) return nullptr;
    auto made = Sprite::FromArt(std::move(art), std::string(name));
    // Kept under the bare name, so the next Find ends at the first lookup. A name without art
    // isn't remembered and is asked for again.
    m_sprites.emplace(name, made);
    return made;
}

}  // namespace platform
