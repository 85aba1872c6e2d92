/*
 * Keeps the reference width in view on tall screens and lays colour fades over the picture. The
 * adapter sets the size of its camera and those below it at start, and again when Resize is
 * called. Each enabled fade stands in a shared list and moves the colour in its own material frame
 * by frame. One screen layer, shared by all fades, reads these materials and draws a full-screen
 * box for each visible one.
 */
#include "framework/util/CameraAdapter.h"

#include <algorithm>

#include "framework/kernel/GameDefines.h"
#include "platform/app/Application.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Material.h"
#include "platform/graphics/Screen.h"
#include "platform/render/Renderer.h"
#include "platform/render/UiPainter.h"
#include "platform/time/Time.h"

namespace VelmorGames {

// --- CameraAdapter

std::vector<Camera*> CameraAdapter::SubCameras() const {
    // The search can return the component's own camera too, so that one is taken out.
    std::vector<Camera*> cameras = Object()->InChildren<Camera>();
    std::erase(cameras, m_camera.Get());
    return cameras;
}

void CameraAdapter::OnStarted() {
    Resize();
    if (!m_camera) return;
    // Resize leaves early on screens that aren't tall, without touching these cameras, so the size
    // is handed on here in any case.
    for (Camera* camera : SubCameras()) {
        camera->Object()->ResetLocal();
        camera->SetOrthographicSize(m_camera->OrthographicSize());
    }
}

void CameraAdapter::Resize() {
    if (!m_camera) {
        m_camera = Object()->Get<Camera>();
        if (!m_camera) return;
        // Taken only once, when the camera is first found. Later calls scale from this size again,
        // so growth doesn't pile up.
        m_startSize = m_camera->OrthographicSize();
    }

    // From VERY_TALL on, the size is 12% smaller than the full reference width would need, so a
    // little is lost at the sides.
    constexpr float VERY_TALL = GameDefines::SCREEN_SAFE_MAX_RATIO, LESS_WHEN_VERY_TALL = 0.88f;
    const Int2 screen = Application::ScreenSize();
    const float width = static_cast<float>(screen.x), height = static_cast<float>(screen.y);
    // Compares height by width with the reference, multiplied out. With 1080x1920 as reference, a
    // 1080x2160 screen goes on: its ratio is 2, and if that is below VERY_TALL the size becomes
    // start * 2 * 0.5625, or 1.125 times the start.
    if (m_referenceResolution.y * width >= m_referenceResolution.x * height) return;
    const float ratio = height / width;
    const float growth = ratio >= VERY_TALL ? ratio * LESS_WHEN_VERY_TALL : ratio;
    const float size = m_startSize * growth * (m_referenceResolution.x / m_referenceResolution.y);
    m_camera->SetOrthographicSize(size);
    for (Camera* camera : SubCameras())
        camera->SetOrthographicSize(size);
}

// --- CameraFade

namespace {

constexpr const char* COLOUR = "_MaskColor";

// Raw pointers, each valid because a fade enters on enabling and leaves on disabling. The order is
// that of enabling, and later ones are painted over earlier ones.
std::vector<CameraFade*> s_fades;

// Over what the cameras see, below the canvases.
void PaintFades(Renderer& renderer) {
    // Recorded anew only for other colours: a picture that stays the same isn't drawn again.
    static UiDrawList list;
    static std::vector<Colour> recorded, present;
    static Int2 size;
    present.clear();
    for (const CameraFade* fade : s_fades) {
        // A fade that is enabled but not yet started has no material.
        if (!fade->IsActiveAndEnabled() || !fade->GetMaterial()) continue;
        const Colour colour = fade->GetMaterial()->GetColour(COLOUR);
        if (colour.a > 0) present.push_back(colour);
    }
    const Int2 screen = Application::ScreenSize();
    // When the last fade reaches alpha 0, `present` is empty and differs from `recorded`: the list
    // is cleared and nothing is drawn below.
    if (!(present == recorded && screen == size)) {
        recorded = present;
        size = screen;
        list.Clear();
        UiPainter paint(list);
        for (const Colour& colour : present) {
            paint.Box({0, 0, static_cast<float>(screen.x), static_cast<float>(screen.y)},
                      BoxLook::Plain(colour));
        }
    }
    if (!list.IsEmpty()) renderer.Draw(list);
}

}  // namespace

void CameraFade::Describe(Description& d) {
    d.Field("from", m_from).Field("to", m_to).Field("delay", m_delay).Field("duration", m_duration);
    d.Field("curve", m_curve);
}

void CameraFade::OnEnabled() {
    // The static's initialiser runs once, so the layer is added with the first fade ever enabled
    // and not again for others.
    static const bool isLayerThere = (Screen::AddLayer(0, PaintFades), true);
    static_cast<void>(isLayerThere);
    s_fades.push_back(this);
}

void CameraFade::OnDisabled() {
    std::erase(s_fades, this);
}

void CameraFade::OnStarted() {
    if (!m_material) m_material = std::make_shared<Material>(Shader::Find("Custom/CameraShow"));
    m_material->SetColour(COLOUR, m_from);
    m_isFading = true;
}

void CameraFade::OnUpdate() {
    if (!m_isFading) return;
    m_timer += Time::Delta().Seconds();
    if (m_timer < m_delay) return;
    const float passed = m_timer - m_delay;
    // With delay 0.5 and duration 1, a timer of 1.0 gives share 0.5. At 1.6 the fade is over and
    // share is 1, so the last update still sets the curve's end colour. A duration of 0 gives
    // share 1 at once, without dividing.
    m_isFading = passed <= m_duration;
    const float share = m_isFading && m_duration > 0 ? passed / m_duration : 1;
    m_material->SetColour(COLOUR, Colour::Lerp(m_from, m_to, m_curve.At(share)));
}

}  // namespace VelmorGames
