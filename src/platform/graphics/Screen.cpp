/*
 * Draws a frame in layers and shows it in a window, reads it back or saves it. Each drawing first
 * renders the cameras with targets, then runs the preparations, then calls the layers in ascending
 * order. For a window the layers are first only compared with the last picture and drawn just when
 * something differs. All functions share one State.
 */
#include "platform/graphics/Screen.h"

#include <algorithm>
#include <fstream>
#include <vector>

#include "platform/app/Application.h"
#include "platform/app/Frame.h"
#include "platform/graphics/Camera.h"
#include "platform/log/Log.h"
#include "platform/render/Palette.h"
#include "platform/render/Renderer.h"
#include "platform/time/Time.h"
#include "platform/window/Window.h"

namespace platform {

namespace {

// The window system may have lost the last picture: after so many frames it gets all of it again.
constexpr int FRAMES_BETWEEN_WHOLE_PICTURES = 30;

struct Layer {
    int m_order;
    std::function<void(Renderer&)> m_draw;
};

struct State {
    // The cameras are a layer of order 0, so layers with a negative order are drawn before them.
    std::vector<Layer> m_layers{{0, DrawCameras}};
    std::vector<std::function<void()>> m_preparations;
    Colour m_background = palette::NIGHT_LOW;
    std::shared_ptr<Window> m_window;
    int64_t m_drawnFrame = -1;

    static void DrawCameras(Renderer& renderer) {
        // Loops over a copy, so a camera that is enabled or disabled meanwhile can't upset the
        // loop.
        for (const Camera* camera : std::vector<Camera*>(Camera::All())) {
            if (camera->Target() || !camera->IsActiveAndEnabled()) continue;
            renderer.Draw(camera->See());
        }
    }
};

// Made at the first call, so layers can be added whatever the order in which globals are
// initialised.
State& Now() {
    static State state;
    return state;
}

// Targets first: the screen may show them.
void DrawTargets() {
    for (const Camera* camera : std::vector<Camera*>(Camera::All())) {
        if (camera->Target() && camera->IsActiveAndEnabled()) camera->RenderOnce(camera->Target());
    }
}

void Prepare() {
    DrawTargets();
    for (const std::function<void()>& prepare : Now().m_preparations)
        prepare();
}

void DrawLayers(Renderer& renderer) {
    for (const Layer& layer : Now().m_layers)
        layer.m_draw(renderer);
}

void DrawPrepared(Renderer& renderer) {
    renderer.Begin(Application::ScreenSize(), Now().m_background);
    DrawLayers(renderer);
    renderer.End();
    // Tells Read that this frame's picture is already there.
    Now().m_drawnFrame = Time::Frame();
}

// Most frames of a game that is being looked at are the same as the one before.
void ShowInWindow() {
    if (!Renderer::Get().IsUsable()) return;
    static int frames = 0;
    if (Now().m_window->IsMinimised()) {
        frames = FRAMES_BETWEEN_WHOLE_PICTURES;  // it gets a picture as soon as it is back
        return;
    }
    // The drawing comes first and happens on every call; only the presenting may be left out.
    // After 30 calls the 31st is whole, and so is the first one after being minimised.
    const bool hasChanged = Screen::DrawWhatChanged(), isWhole = ++frames > FRAMES_BETWEEN_WHOLE_PICTURES;
    if (isWhole) frames = 0;
    if (hasChanged || isWhole) Now().m_window->Present(!isWhole);
}

}  // namespace

// Among equal orders the newcomer goes last, so a layer of order 0 is drawn after the cameras.
void Screen::AddLayer(int order, std::function<void(Renderer&)> layer) {
    std::vector<Layer>& layers = Now().m_layers;
    const auto place =
        std::upper_bound(layers.begin(), layers.end(), order,
                         [](int value, const Layer& present) { return value < present.m_order; });
    layers.insert(place, {order, std::move(layer)});
}

// Preparations run in the order they were added, once per drawing, even when the picture turns out
// unchanged.
void Screen::BeforeDrawing(std::function<void()> prepare) {
    Now().m_preparations.push_back(std::move(prepare));
}

void Screen::SetBackground(Colour colour) {
    Now().m_background = colour;
}

// The step is added once and looks up the window each time, so a later call can replace the window
// or take it away with null.
void Screen::UseWindow(std::shared_ptr<Window> window) {
    static bool isListed = false;
    Now().m_window = std::move(window);
    if (isListed) return;
    isListed = true;
    Frame::AddStep(Phase::Render, [] {
        if (Now().m_window) ShowInWindow();
    });
}

void Screen::Draw() {
    Renderer& renderer = Renderer::Get();
    if (!renderer.IsUsable()) return;
    Prepare();
    DrawPrepared(renderer);
}

// In a changed frame the layers run twice, once to compare and once to draw, so both runs must
// draw the same. The preparations run once, before both.
bool Screen::DrawWhatChanged() {
    Renderer& renderer = Renderer::Get();
    if (!renderer.IsUsable()) return false;
    Prepare();
    renderer.BeginComparing(Application::ScreenSize(), Now().m_background);
    DrawLayers(renderer);
    if (renderer.EndComparing()) return false;
    DrawPrepared(renderer);
    return true;
}

// With a window, a picture drawn in this frame is used again. If the frame was found unchanged it
// has no mark, so it is drawn here.
Bitmap Screen::Read(const Rect& rect) {
    if (!Now().m_window || Now().m_drawnFrame != Time::Frame()) Draw();
    return Renderer::Get().ReadScreen(rect);
}

Bitmap Screen::Read() {
    const Int2 size = Application::ScreenSize();
    return Read({0, 0, static_cast<float>(size.x), static_cast<float>(size.y)});
}

bool Screen::Save(const std::string& file) {
    const Bitmap picture = Read();
    if (picture.IsEmpty()) {
        Log::Error("There is nothing to draw a picture with.");
        return false;
    }
    const std::vector<uint8_t> png = EncodePng(picture);
    std::ofstream out(file, std::ios::binary);
    out.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    // Flushing brings out errors of buffered writing before the result is read; a file that
    // couldn't be opened shows up here too.
    if (!out.flush()) Log::Error("The picture can't be written to " + file);
    return out.good();
}

}  // namespace platform
