#pragma once

#include <array>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "platform/math/Affine2.h"
#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/render/UiDrawList.h"

namespace platform {

class Sprite;
class TextLayout;
class Texture;
struct CoverPlace;
struct Style;
enum class LookState : uint8_t;

// How a rounded rectangle is filled and bordered. Lengths are in the units of the widget.
struct BoxLook {
    enum class Fill : uint8_t { Vertical, Horizontal, Rainbow };

    Colour top{}, bottom{};  // left and right for Horizontal; Rainbow uses only their alpha
    float radius = 0;        // more than half the height makes a capsule
    float border = 0;        // inside the rectangle
    Colour borderColour{};
    float edge = 0;  // a line of light along the upper edge
    Colour edgeColour{};
    Fill fill = Fill::Vertical;

    static BoxLook Plain(Colour colour, float radius = 0) {
        return {.top = colour, .bottom = colour, .radius = radius};
    }
};

struct ShadowLook {
    float drop = 10;
    float blur = 22;   // 0 draws none
    float spread = 0;  // grows the shape, for glows
    Colour colour{0.016f, 0.039f, 0.055f, 0.5f};
};

struct IconLook {
    Colour top{}, bottom{};
    bool carved = false;  // cut into bone: white below, brown above
    float outline = 0;
    Colour outlineColour{0, 0, 0, 1};
    float turn = 0;  // degrees, anticlockwise
    bool mirrored = false;

    static IconLook Plain(Colour colour) { return {.top = colour, .bottom = colour}; }
};

struct UiVertex {
    Vec2 position;
    Vec2 uv;  // 0..1 from the texture's lower left
    Colour colour;
};

// Fills a UiDrawList. Widgets call it with rectangles in their own units; y points up, like everywhere.
//
//     UiPainter paint(list);
//     paint.SetTransform(widget.ToScreen());
//     paint.Box(rect, {.top = HONEY, .bottom = AMBER, .radius = 34});
//     paint.Text(m_layout, {rect.x, rect.YMax()});
class UiPainter {
public:
    explicit UiPainter(UiDrawList& list);

    // From the units of the calls that follow to screen pixels, counted from the lower left.
    void SetTransform(const Affine2& toScreen) { m_transform = toScreen; }
    const Affine2& Transform() const { return m_transform; }

    // Nothing shows outside of `rect` until PopClip. Clips narrow each other. A turned rectangle clips to the
    // upright one around it.
    void PushClip(const Rect& rect);
    void PopClip();
    // False when nothing inside `rect` could be seen: the widget may be left out.
    bool IsVisible(const Rect& rect) const;

    // All colours until PopTint are multiplied by this one, on top of what is in force.
    void PushTint(Colour tint);
    void PopTint();
    void PushAlpha(float alpha) { PushTint({1, 1, 1, alpha}); }
    void PopAlpha() { PopTint(); }
    // Greys out what follows, for pictures of disabled things. 0 is full colour.
    void SetGrey(float amount) { m_grey = amount; }

    void Box(const Rect& rect, const BoxLook& look);
    void Shadow(const Rect& rect, float radius, const ShadowLook& look);
    // An icon by its name ("two-coins"), as large as fits into `rect`. An unknown name draws nothing.
    void Icon(const Rect& rect, std::string_view name, const IconLook& look);
    void Icon(const Rect& rect, uint32_t icon, const IconLook& look);
    // `origin` is the upper left corner of the layout's box. `page` counts from 0; -1 draws all of them.
    void Text(const TextLayout& text, Vec2 origin, Colour tint = {}, int page = -1);
    // A picture, or a part of it; `uv` counts from its lower left corner.
    void Picture(const Rect& rect, const std::shared_ptr<Texture>& texture, const Rect& uv = {0, 0, 1, 1},
                 Colour tint = {}, float radius = 0);
    // Whatever the sprite is: part of a texture, with its stretchable borders, or one of our own tiles.
    void Picture(const Rect& rect, const Sprite& sprite, Colour tint = {});
    // Every three indices are a triangle.
    void Triangles(std::span<const UiVertex> vertices, std::span<const int> indices,
                   const std::shared_ptr<Texture>& texture = nullptr);
    // All layers of a style, such as the plate, face and edge of a button.
    void Part(const Rect& rect, const Style& style, LookState state);

private:
    struct Clip {
        float x0, y0, x1, y1;
    };
    UiRecord* Begin(const std::shared_ptr<Texture>& texture, const Rect& bounds);
    void Cover(const CoverPlace& place, Vec2 pen, const Affine2* turn, Colour top, Colour bottom);
    uint32_t Pack(Colour colour) const;

    UiDrawList& m_list;
    Affine2 m_transform;
    // A painter is made for each picture: what usually fits asks for no memory.
    template <class T>
    class Stack {
    public:
        void push_back(const T& value) {
            if (m_count < m_first.size()) {
                m_first[m_count] = value;
            } else {
                m_more.push_back(value);
            }
            ++m_count;
        }
        void pop_back() {
            if (m_count > m_first.size()) m_more.pop_back();
            --m_count;
        }
        const T& back() const { return m_count > m_first.size() ? m_more.back() : m_first[m_count - 1]; }
        size_t size() const { return m_count; }
        bool empty() const { return m_count == 0; }

    private:
        std::array<T, 8> m_first;
        std::vector<T> m_more;
        size_t m_count = 0;
    };

    Stack<Clip> m_clips;
    Stack<Colour> m_tints;  // those in force outside of m_tint
    Colour m_tint;
    float m_grey = 0;
};

}  // namespace platform
