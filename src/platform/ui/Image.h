#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/render/UiPainter.h"
#include "platform/template/FieldType.h"
#include "platform/ui/Graphic.h"
#include "platform/ui/RectField.h"

namespace platform {

class Sprite;
class Texture;

// Which part of a picture a fill below 1 shows.
enum class FillFrom { Left, Right, Bottom, Top, Clock, CounterClock };
std::span<const EnumName<FillFrom>> EnumNames(FillFrom);

// What a picture is made of when it isn't a plain rectangle. Positions are in the image's own units, from its
// pivot.
struct UiMesh {
    std::vector<UiVertex> vertices;
    std::vector<int> triangles;  // three indices each

    void Clear() {
        vertices.clear();
        triangles.clear();
    }
    void AddVertex(Vec2 position, Colour colour, Vec2 uv) { vertices.push_back({position, uv, colour}); }
    void AddTriangle(int a, int b, int c) { triangles.insert(triangles.end(), {a, b, c}); }
};

// Pictures go along when their widget is copied; templates name them by their address instead.
inline bool ParseField(std::string_view, std::shared_ptr<Sprite>&) {
    return false;
}
inline bool ParseField(std::string_view, std::shared_ptr<Texture>&) {
    return false;
}
inline std::string PrintField(const std::shared_ptr<Sprite>&) {
    return {};
}
inline std::string PrintField(const std::shared_ptr<Texture>&) {
    return {};
}

// A sprite, or a part of the screens' style such as a panel. Without either it is a plain rectangle of its
// colour.
class Image : public Graphic {
public:
    // Loads a sprite by its address, or from an atlas. Of several requests the newest wins; the old picture
    // stays until then, and after a failed load too.
    void Show(std::string address);
    void Show(std::string atlas, std::string sprite);
    // At once; a load under way is dropped.
    void SetSprite(std::shared_ptr<Sprite> sprite);
    const std::shared_ptr<Sprite>& GetSprite() const { return m_sprite; }
    bool IsLoading() const { return m_isLoading; }

    // A name from Style.h, drawn while there is no sprite.
    const std::string& StyleName() const { return m_style; }
    void SetStyle(std::string name);
    // One of the icons by its name, drawn while there is no sprite.
    void SetIcon(std::string name);

    float Fill() const { return m_fill; }  // 0..1
    void SetFill(float fill);
    void SetFillDirection(FillFrom from);

    // Takes the sprite's own size. Asked for while it loads, it follows the load.
    void SetNativeSize();
    // Greyed out, for what the player lacks.
    void SetGrey(bool isGrey);

    Vec2 PreferredSize(float width) const override;
    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnCreated() override;

protected:
    // Another shape than the rectangle: fills the mesh and returns true. `uv` is the sprite's part of its
    // texture.
    virtual bool BuildMesh(UiMesh& /*mesh*/, const Rect& /*rect*/, const Rect& /*uv*/) const { return false; }

private:
    void Load();
    void Receive(std::shared_ptr<Sprite> sprite);
    void PaintPicture(UiPainter& paint, const Rect& rect) const;

    std::string m_address, m_atlas, m_style, m_icon;
    std::shared_ptr<Sprite> m_sprite;
    uint32_t m_request = 0;
    bool m_isLoading = false;
    float m_fill = 1;
    FillFrom m_fillFrom = FillFrom::Left;
    bool m_keepsAspect = false, m_isGrey = false, m_isNativeSize = false;
};

// A texture, or a part of it. Without one it shows that of its material.
class RawImage : public Graphic {
public:
    void Show(std::string address);
    void SetTexture(std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& GetTexture() const { return m_texture; }
    bool IsLoading() const { return m_isLoading; }
    // 0..1 from the texture's lower left; beyond that it repeats. Nothing shows through an empty one.
    const Rect& Uv() const { return m_uv; }
    void SetUv(const Rect& uv);
    void SetNativeSize();
    // In place of the rectangle; an empty one is the rectangle again.
    void SetMesh(UiMesh mesh);

    Vec2 PreferredSize(float width) const override;
    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnCreated() override;

private:
    void Load();
    static void PaintPart(UiPainter& paint, const Rect& rect, const std::shared_ptr<Texture>& texture,
                          const Rect& uv, const Colour& colour);

    std::string m_address;
    std::shared_ptr<Texture> m_texture;
    uint32_t m_request = 0;
    bool m_isLoading = false;
    Rect m_uv{0, 0, 1, 1};
    UiMesh m_mesh;
    bool m_isNativeSize = false;
};

}  // namespace platform
