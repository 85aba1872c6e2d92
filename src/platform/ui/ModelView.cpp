#include "platform/ui/ModelView.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/graphics/Drawable.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Renderer.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"

namespace platform {

namespace {

std::vector<ModelView*> s_modelViews;

}  // namespace

void ModelView::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("fieldOfView", m_fieldOfView).Field("tilt", m_tilt);
}

void ModelView::OnEnabled() {
    Graphic::OnEnabled();
    s_modelViews.push_back(this);
}

void ModelView::OnDisabled() {
    std::erase(s_modelViews, this);
    Graphic::OnDisabled();
}

World ModelView::See() const {
    World world;
    world.showsAllSides = true;
    // One pixel of the screen is one unit at the depth of the object.
    constexpr float RADIANS = 3.14159265f / 180;
    const Rect area = GetRect()->ScreenRect();
    const Vec3 centre{area.Centre().x, area.Centre().y, Object()->Position().z};
    const float distance = area.height / 2 / std::tan(m_fieldOfView * RADIANS / 2);
    const Vec3 forward{0, -std::sin(m_tilt * RADIANS), std::cos(m_tilt * RADIANS)};
    world.camera.eye = centre - forward * distance;
    world.camera.turn = Quaternion::Look(forward);
    world.camera.fieldOfView = m_fieldOfView;
    world.camera.nearest = distance / 10;
    world.camera.farthest = distance * 4;
    world.light.lamp = centre + Vec3{0.3f, 0.35f, -0.7f} * area.height;
    world.light.lampReach = area.height * 0.8f;
    world.light.fogNear = world.light.fogFar = distance * 8;
    world.light.fogFar += 1;
    // Who stands there may bring a light of their own.
    for (const Drawable* drawable : Object()->InChildren<Drawable>()) {
        if (drawable->IsActiveAndEnabled()) drawable->AddTo(world);
    }
    return world;
}

void ModelView::Draw() {
    const Rect area = GetRect()->ScreenRect();
    constexpr float LARGEST = 2048;
    const float scale = std::min(1.0f, LARGEST / std::max({area.width, area.height, 1.0f}));
    const auto side = [&](float length) { return std::max(static_cast<int>(std::ceil(length * scale)), 1); };
    const Int2 size{side(area.width), side(area.height)};
    World world = See();
    const uint64_t present = world.solids.empty() && world.decals.empty() ? 0 : world.Fingerprint();
    if (present == m_drawn && (size == m_size || !present)) return;
    m_drawn = present;
    const PixelArea content = present ? world.Extent(size) : PixelArea();
    if (size != m_size || !m_picture || content != content.Within(m_part)) Fit(size, content);
    if (!m_picture) return;
    const Vec2 whole{static_cast<float>(size.x), static_cast<float>(size.y)};
    world.camera.part = {static_cast<float>(m_part.x0) / whole.x, static_cast<float>(m_part.y0) / whole.y,
                         static_cast<float>(m_part.x1 - m_part.x0) / whole.x,
                         static_cast<float>(m_part.y1 - m_part.y0) / whole.y};
    Renderer& renderer = Renderer::Get();
    renderer.Begin(*m_picture, {0, 0, 0, 0});
    renderer.Draw(world);
    renderer.End();
}

// With room for what moves a little.
void ModelView::Fit(Int2 size, const PixelArea& content) {
    constexpr int ROOM = 40;
    m_size = size;
    m_part = content.Count() == 0 ? PixelArea()
                                  : PixelArea{content.x0 - ROOM, content.y0 - ROOM, content.x1 + ROOM,
                                              content.y1 + ROOM}
                                        .Within(PixelArea::Of(size));
    m_picture = m_part.Count() == 0
                    ? nullptr
                    : Texture::Target(m_part.x1 - m_part.x0, m_part.y1 - m_part.y0, "models");
    MarkChanged();
}

void ModelView::DrawAll() {
    for (ModelView* view : std::vector<ModelView*>(s_modelViews)) {
        if (view->IsActiveAndEnabled()) view->Draw();
    }
}

void ModelView::Paint(UiPainter& paint, const Rect& rect) const {
    if (!m_picture) return;
    const float x = rect.width / static_cast<float>(m_size.x), y = rect.height / static_cast<float>(m_size.y);
    paint.Picture({rect.x + static_cast<float>(m_part.x0) * x, rect.y + static_cast<float>(m_part.y0) * y,
                   static_cast<float>(m_part.x1 - m_part.x0) * x, static_cast<float>(m_part.y1 - m_part.y0) * y},
                  m_picture, {0, 0, 1, 1}, GetColour());
}

}  // namespace platform
