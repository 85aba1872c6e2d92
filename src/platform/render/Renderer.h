#pragma once

#include <memory>

#include "platform/graphics/Bitmap.h"
#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/render/PixelArea.h"

namespace platform {

class Texture;
class UiDrawList;
class World;

// Turns worlds and draw lists into pixels. The picture is made off screen, so that a window, a screenshot and
// a target are the same thing. Makes its own OpenGL context when there is no window.
//
//     Renderer& renderer = Renderer::Get();
//     renderer.Begin({1080, 1920}, NIGHT);
//     renderer.Draw(world);
//     renderer.Draw(canvasList);
//     renderer.End();
class Renderer {
public:
    static Renderer& Get();

    // False when this machine can't draw at all; all other calls do nothing then.
    bool IsUsable() const;

    // Starts a picture of the screen, or one in `target`.
    void Begin(Int2 size, Colour background);
    void Begin(Texture& target, Colour background);
    // In the order of the calls, each over what is there. A world starts with a fresh depth.
    void Draw(const World& world);
    void Draw(const UiDrawList& list);
    void End();

    // Whether the last picture of the screen would come out again: Draw only compares from BeginComparing
    // until EndComparing, which tells. If it wouldn't, draw the very same things next: then only what changed
    // is drawn.
    void BeginComparing(Int2 size, Colour background);
    bool EndComparing();

    // The last finished picture of the screen, as RGB; `rect` counts from the lower left and is cut to what
    // exists.
    Bitmap ReadScreen(const Rect& rect) const;
    Int2 ScreenSize() const;
    // Copies it to the window's own framebuffer, which is `size` pixels large: all of it, or `onlyNew` what has
    // been drawn since the last copy. Tells which part of the window that is.
    PixelArea CopyToWindow(Int2 size, bool onlyNew);

    static Bitmap Read(const Texture& target, const Rect& rect);
    static void Blit(const Texture& source, Texture& target, const Rect& rect);
    // At once, also while another picture is being drawn. Not mixed, shapes replace what lies below, holes
    // too.
    static void PaintInto(const Texture& target, const UiDrawList& list, bool isMixed);

private:
    Renderer();
    ~Renderer();
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

}  // namespace platform
