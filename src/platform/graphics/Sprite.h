#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/math/Vec.h"

namespace platform {

class Texture;
class IArt;

// A picture for the screens: a piece of a texture, or one of our own tiles, drawn afresh at every size.
class Sprite {
public:
    // `rect` in pixels from the texture's lower left; `border`: left, bottom, right, top keep their width
    // when the sprite is stretched.
    static std::shared_ptr<Sprite> FromTexture(std::shared_ptr<Texture> texture, const Rect& rect,
                                               std::string name = {}, const Rect& border = {});
    static std::shared_ptr<Sprite> FromTexture(std::shared_ptr<Texture> texture, std::string name = {});
    static std::shared_ptr<Sprite> FromArt(std::shared_ptr<const IArt> art, std::string name);

    const std::string& Name() const { return m_name; }
    // Its native size.
    Vec2 Size() const { return m_size; }
    const std::shared_ptr<Texture>& GetTexture() const { return m_texture; }
    const Rect& TextureRect() const { return m_rect; }
    // The same, or for one of our own tiles a picture of it: for shapes that need texture coordinates.
    std::shared_ptr<Texture> AnyTexture() const;
    // 0..1 of AnyTexture.
    Rect Uv() const;
    // x, y, width, height: left, bottom, right, top.
    const Rect& Border() const { return m_border; }
    const IArt* GetArt() const { return m_art.get(); }

private:
    std::string m_name;
    Vec2 m_size;
    std::shared_ptr<Texture> m_texture;
    Rect m_rect, m_border;
    std::shared_ptr<const IArt> m_art;
    mutable std::shared_ptr<Texture> m_artTexture;
};

// Sprites by name.
class SpriteAtlas {
public:
    explicit SpriteAtlas(std::string tag) : m_tag(std::move(tag)) {}
    // One that has every name: the art table says what it shows, else the icon whose name comes closest.
    static std::shared_ptr<SpriteAtlas> StandIn(std::string tag);

    const std::string& Tag() const { return m_tag; }
    void Add(std::shared_ptr<Sprite> sprite);
    // Null for a name that it lacks.
    std::shared_ptr<Sprite> Find(std::string_view name) const;

private:
    std::string m_tag;
    bool m_isStandIn = false;
    struct NameHash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    mutable std::unordered_map<std::string, std::shared_ptr<Sprite>, NameHash, std::equal_to<>> m_sprites;
};

}  // namespace platform
