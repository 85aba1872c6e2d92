/*
 * Opens an SDL window with an OpenGL 3.3 core context and translates SDL's events into
 * WindowEvents. Window::Open starts SDL's video, chooses size and place, and hands window and
 * context to an SdlWindow, which releases them at its end. SDL counts in desktop units with y
 * down, the rest of the code in pixels with y up, so places are converted on their way in and out.
 * Present swaps the whole picture or, by way of WindowParts, shows a part of it.
 */
#include "platform/window/Window.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <type_traits>

#include "platform/log/Log.h"
#include "platform/render/Renderer.h"
#include "platform/window/GlContext.h"

namespace platform {

namespace {

constexpr int TITLE_BAR = 40;  // room for the highest of the usual desktops
constexpr Int2 SMALLEST_WINDOW{270, 480};

struct KeyRow {
    SDL_Keycode m_code;
    Key m_key;
};
constexpr KeyRow KEYS[] = {
    {SDLK_ESCAPE, Key::Back},    {SDLK_AC_BACK, Key::Back},  {SDLK_RETURN, Key::Enter},
    {SDLK_KP_ENTER, Key::Enter}, {SDLK_TAB, Key::Tab},       {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete},  {SDLK_LEFT, Key::Left},     {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},          {SDLK_DOWN, Key::Down},     {SDLK_HOME, Key::Home},
    {SDLK_END, Key::End},        {SDLK_PAGEUP, Key::PageUp}, {SDLK_PAGEDOWN, Key::PageDown},
};

// Shows a part of the picture alone, where pictures are made by the processor: all of it would be sent to the
// X server else. Graphics cards do that for nothing, and at the right moment.
class WindowParts {
public:
    // Asks the current context, so it has to be built after that was made; as a member of
    // SdlWindow it is. Wherever a condition fails, m_show stays null and CanShow is false.
    WindowParts() {
        const std::string maker = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        // The glX functions work on a context made through GLX, and SDL can use EGL on X11 too.
        const bool isX = std::string_view(SDL_GetCurrentVideoDriver()) == "x11" && !IsEglInUse();
        if (!isX || maker.find("llvmpipe") == std::string::npos) return;
        // Without the headers of the X server, whose macros are called None and Success.
        const auto find = [](const char* name, auto& function) {
            function = reinterpret_cast<std::decay_t<decltype(function)>>(SDL_GL_GetProcAddress(name));
            return function != nullptr;
        };
        void* (*findDisplay)() = nullptr;
        unsigned long (*findDrawable)() = nullptr;
        const char* (*findExtensions)(void*, int) = nullptr;
        if (!find("glXGetCurrentDisplay", findDisplay) || !find("glXGetCurrentDrawable", findDrawable) ||
            !find("glXQueryExtensionsString", findExtensions))
            return;
        m_display = findDisplay();
        m_drawable = findDrawable();
        // An address proves nothing, since GLX may return one for a function that the driver
        // lacks. The extension string decides.
        const char* const extensions = m_display ? findExtensions(m_display, 0) : nullptr;
        if (extensions &&
            std::string_view(extensions).find("GLX_MESA_copy_sub_buffer") != std::string_view::npos)
            find("glXCopySubBufferMESA", m_show);
    }

    bool CanShow() const { return m_show != nullptr; }
    // Needs CanShow, as m_show is called unchecked. The extension counts y from the bottom, and an
    // empty part sends nothing.
    void Show(const PixelArea& part) const {
        if (part.Count() > 0)
            m_show(m_display, m_drawable, part.x0, part.y0, part.x1 - part.x0, part.y1 - part.y0);
    }

private:
    void* m_display = nullptr;
    unsigned long m_drawable = 0;
    void (*m_show)(void*, unsigned long, int, int, int, int) = nullptr;
};

class SdlWindow : public Window {
public:
    // Takes over both the window and the context, which must be current.
    SdlWindow(SDL_Window* window, SDL_GLContext context) : m_window(window), m_context(context) {}
    ~SdlWindow() override {
        // EnsureGl must not go on reporting a context that is about to vanish. The context then
        // goes before its window, and the video subsystem last.
        SetGlReady(false);
        SDL_GL_DeleteContext(m_context);
        SDL_DestroyWindow(m_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    std::vector<WindowEvent> TakeEvents() override {
        std::vector<WindowEvent> events;
        SDL_Event event;
        while (SDL_PollEvent(&event)) {
            WindowEvent translated;
            // Translate refuses what nobody here needs and what would be counted twice; such
            // events are dropped.
            if (Translate(event, translated)) events.push_back(std::move(translated));
        }
        return events;
    }
    Int2 PixelSize() const override {
        Int2 size;
        // On a dense display this is more than the window's size in desktop units.
        SDL_GL_GetDrawableSize(m_window, &size.x, &size.y);
        return size;
    }
    bool IsMinimised() const override {
        return (SDL_GetWindowFlags(m_window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN)) != 0;
    }
    void Present(bool onlyNew) override {
        const Int2 size = PixelSize();
        // A part is asked for when m_parts can show one, since m_show is null otherwise. An area
        // that equals the whole window is swapped.
        const PixelArea part = Renderer::Get().CopyToWindow(size, onlyNew && m_parts.CanShow());
        part == PixelArea::Of(size) ? SDL_GL_SwapWindow(m_window) : m_parts.Show(part);
    }
    void SetTextInput(bool isOn, const Rect& place) override {
        if (!isOn) return SDL_StopTextInput();
        const float scale = PixelsPerUnit();
        const auto unit = [&](float pixels) { return static_cast<int>(pixels / scale); };
        // SDL wants the upper edge, measured from the top: at scale 2 and 1000 pixels of height, a
        // place with y 100 and height 50 begins at (1000 - 150) / 2 = 425.
        SDL_Rect rect{unit(place.x), unit(static_cast<float>(PixelSize().y) - place.YMax()),
                      unit(place.width), unit(place.height)};
        // Set before input starts, so that an input method can open beside the field at once.
        SDL_SetTextInputRect(&rect);
        SDL_StartTextInput();
    }
    void SetTitle(const std::string& title) override { SDL_SetWindowTitle(m_window, title.c_str()); }
    void SetKeepsAwake(bool isAwake) override {
        isAwake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    }

private:
    float PixelsPerUnit() const {
        int width = 0, height = 0;
        SDL_GetWindowSize(m_window, &width, &height);
        // 1080 pixels over 540 units give 2. A window without width gets 1 in place of a division
        // by zero.
        return width > 0 ? static_cast<float>(PixelSize().x) / static_cast<float>(width) : 1;
    }
    // From the desktop's units with y down.
    Vec2 Place(int x, int y) const {
        const float scale = PixelsPerUnit();
        // The half aims at the middle of a unit: at scale 2 and 1000 pixels of height, (10, 20)
        // becomes (21, 959).
        return {(static_cast<float>(x) + 0.5f) * scale,
                static_cast<float>(PixelSize().y) - (static_cast<float>(y) + 0.5f) * scale};
    }
    // Turns SDL's arbitrary ids into small numbers from 1 that hold while the finger is down. If
    // fingers 1 and 2 are down and 1 is lifted, the other stays 2 and the next new one becomes 1.
    // The lifting event itself still gets the finger's old number.
    int FingerOf(SDL_FingerID id, bool isGone) {
        const auto known = std::find(m_fingers.begin(), m_fingers.end(), id);
        const auto free = std::find(m_fingers.begin(), m_fingers.end(), NO_FINGER);
        const auto place = known != m_fingers.end()  ? known
                           : free != m_fingers.end() ? free
                                                     : m_fingers.insert(m_fingers.end(), id);
        *place = isGone ? NO_FINGER : id;
        // When the list has grown, place comes from insert and begin is read after it, so both
        // point into the present storage.
        return static_cast<int>(place - m_fingers.begin()) + 1;
    }

    // Fills `to` and says whether the event counts; after false its contents mean nothing.
    bool Translate(const SDL_Event& from, WindowEvent& to) {
        using Kind = WindowEvent::Kind;
        switch (from.type) {
            case SDL_QUIT:
                to.kind = Kind::CloseAsked;
                return true;
            case SDL_MOUSEMOTION:
                to.position = Place(from.motion.x, from.motion.y);
                // SDL also makes mouse events out of touches. Those are refused here and at the
                // buttons, because the finger events bring the same touch. The kind isn't set, so
                // a motion keeps the one that WindowEvent begins with.
                return from.motion.which != SDL_TOUCH_MOUSEID;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                to.kind = from.type == SDL_MOUSEBUTTONDOWN ? Kind::PointerDown : Kind::PointerUp;
                to.position = Place(from.button.x, from.button.y);
                // Whatever is neither left nor right becomes 2, side buttons included.
                to.button = from.button.button == SDL_BUTTON_LEFT    ? 0
                            : from.button.button == SDL_BUTTON_RIGHT ? 1
                                                                     : 2;
                return from.button.which != SDL_TOUCH_MOUSEID;
            case SDL_MOUSEWHEEL:
                to.kind = Kind::Wheel;
                // Carries how far the wheel turned, fractions included, and not where the pointer
                // is.
                to.position = {from.wheel.preciseX, from.wheel.preciseY};
                return true;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP: {
                to.kind = from.type == SDL_FINGERDOWN ? Kind::TouchDown
                          : from.type == SDL_FINGERUP ? Kind::TouchUp
                                                      : Kind::TouchMoved;
                const Int2 size = PixelSize();
                // SDL gives fingers as shares of the window with y down: (0.25, 0.1) in 1000 by
                // 2000 pixels becomes (250, 1800).
                to.position = {from.tfinger.x * static_cast<float>(size.x),
                               (1 - from.tfinger.y) * static_cast<float>(size.y)};
                to.finger = FingerOf(from.tfinger.fingerId, from.type == SDL_FINGERUP);
                return true;
            }
            case SDL_KEYDOWN:
            case SDL_KEYUP: {
                to.kind = Kind::Key;
                // Stands for a key that isn't in KEYS, until the loop below finds a row for it.
                to.key.key = Key::Character;
                to.key.isDown = from.type == SDL_KEYDOWN;
                to.key.isRepeat = from.key.repeat != 0;
                to.key.withShift = (from.key.keysym.mod & KMOD_SHIFT) != 0;
                to.key.withControl = (from.key.keysym.mod & KMOD_CTRL) != 0;
                const SDL_Keycode code = from.key.keysym.sym;
                for (const KeyRow& row : KEYS) {
                    if (row.m_code == code) to.key.key = row.m_key;
                }
                if (to.key.key != Key::Character) return true;
                // Key codes ignore Shift: Shift and A give 'a' with withShift set, while typed
                // text comes through SDL_TEXTINPUT. Codes outside 32 to 126, such as F1, set no
                // character, and a key without one isn't reported.
                if (code >= 32 && code < 127) to.key.character = static_cast<char>(code);
                return to.key.character != 0;
            }
            case SDL_TEXTINPUT:
                to.kind = Kind::Text;
                to.text = from.text.text;
                return true;
            case SDL_WINDOWEVENT:
                switch (from.window.event) {
                    // Sent for any change of size, also one made by the program, where SDL's
                    // RESIZED tells of outside changes alone.
                    case SDL_WINDOWEVENT_SIZE_CHANGED:
                        to.kind = Kind::Resized;
                        return true;
                    case SDL_WINDOWEVENT_MINIMIZED:
                        to.kind = Kind::Minimised;
                        return true;
                    case SDL_WINDOWEVENT_RESTORED:
                        to.kind = Kind::Restored;
                        return true;
                    case SDL_WINDOWEVENT_FOCUS_LOST:
                        to.kind = Kind::FocusLost;
                        return true;
                    default:
                        return false;
                }
            default:
                return false;
        }
    }

    // Marks a free slot. Slots are reused and not erased, because the numbers of the fingers
    // behind them would shift.
    static constexpr SDL_FingerID NO_FINGER = -1;
    SDL_Window* m_window;
    SDL_GLContext m_context;
    WindowParts m_parts;
    std::vector<SDL_FingerID> m_fingers;
};

// Without a display SDL falls back on drivers that show nothing: the game would run on unseen. Only those who
// name one mean it.
bool HasDisplay() {
    const std::string driver = SDL_GetCurrentVideoDriver();
    if (driver != "offscreen" && driver != "dummy") return true;
    const char* const wanted = std::getenv("SDL_VIDEODRIVER");
    // The variable can list several drivers, as in "x11,dummy", so finding the name within it is
    // enough.
    return wanted && std::string(wanted).find(driver) != std::string::npos;
}

// What the desktop's panels leave of the first screen that has room for the window. They count for all screens: one
// between two of them may leave nothing of the first.
SDL_Rect FindRoom() {
    SDL_Rect room{};
    for (int screen = 0; screen < SDL_GetNumVideoDisplays(); ++screen) {
        // Enough means 520 units of height, 480 for the smallest window and 40 for its title bar.
        // The width isn't looked at.
        if (SDL_GetDisplayUsableBounds(screen, &room) == 0 && room.h >= SMALLEST_WINDOW.y + TITLE_BAR)
            return room;
    }
    // No screen has that much, so the full bounds of the first are taken, panels included.
    SDL_GetDisplayBounds(0, &room);
    return room;
}

}  // namespace

// Returns null after logging the reason when a step fails. With `fits`, a window too high for the
// screen is made smaller; without it, the size is taken as given.
std::unique_ptr<Window> Window::Open(const std::string& title, Int2 size, bool fits) {
    const auto fail = [](const char* what) {
        Log::Error(std::string("window: ") + what + ": " + SDL_GetError());
        return nullptr;
    };
    // SDL reads this hint when video starts, so it has to be set before. "0" keeps the full
    // resolution of dense displays.
    SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // a tap counts also on a window behind others
    SDL_SetMainReady();
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return fail("no display");
    if (!HasDisplay()) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return fail("no display");
    }
    const SDL_Rect room = FindRoom();
    const int height = room.h - TITLE_BAR;
    // Keeps the proportions: 1080 by 1920 with 1040 units of height left becomes 585 by 1040.
    // Width alone doesn't shrink a window.
    if (fits && size.y > height) size = {size.x * height / size.y, height};
    // Panels of the desktop lie over what stands in the middle of the whole screen.
    const Int2 place{room.x + std::max(0, room.w - size.x) / 2, room.y + std::max(0, height - size.y) / 2};
    // These attributes shape the window's pixel format as well as the context, so they must be set
    // before the window is created.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_Window* const window =
        SDL_CreateWindow(title.c_str(), place.x, place.y, size.x, size.y,
                         SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) return fail("can't be opened");
    // Also makes the context current on this thread, which the swap interval and the constructor
    // of WindowParts depend on.
    const SDL_GLContext context = SDL_GL_CreateContext(window);
    if (!context) {
        SDL_DestroyWindow(window);
        return fail("no OpenGL 3.3");
    }
    SDL_SetWindowMinimumSize(window, SMALLEST_WINDOW.x, SMALLEST_WINDOW.y);
    // A swap waits for the screen's next refresh, where the driver allows it.
    SDL_GL_SetSwapInterval(1);
    // SDL may begin with text input switched on; typed text should come after SetTextInput has
    // asked for it.
    SDL_StopTextInput();
    // From here on EnsureGl answers true and makes no context of its own.
    SetGlReady(true);
    return std::make_unique<SdlWindow>(window, context);
}

}  // namespace platform
