#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/graphics/Bitmap.h"
#include "platform/math/Colour.h"

namespace platform {

class Renderer;
class Window;

// The present frame as a picture: what the cameras see, and the canvases above.
//
// With a window it is drawn in every frame's render phase; headless only when somebody asks for pixels.
class Screen {
public:
    // Drawn in ascending order; cameras are at 0. `layer` lives until the program ends.
    static void AddLayer(int order, std::function<void(Renderer&)> layer);
    // Called before each picture, for those who draw into targets of their own.
    static void BeforeDrawing(std::function<void()> prepare);
    static void SetBackground(Colour colour);

    // From now on every frame goes to this window, or to none.
    static void UseWindow(std::shared_ptr<Window> window);

    // Draws the present state now, at the size of Application::ScreenSize.
    static void Draw();
    // The same as a window gets it: only what has changed since the last one. False when nothing has.
    static bool DrawWhatChanged();
    // RGB; `rect` counts in pixels from the lower left and is cut to what exists. Whoever wants the whole
    // frame waits for its end.
    static Bitmap Read(const Rect& rect);
    static Bitmap Read();
    // As a PNG. False, with an error line, when nothing can be drawn or written.
    static bool Save(const std::string& file);
};

// The same, by the name that the game's code uses.
inline Bitmap ReadScreen(const Rect& rect) {
    return Screen::Read(rect);
}

}  // namespace platform
