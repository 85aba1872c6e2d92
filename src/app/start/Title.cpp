#include "app/start/Title.h"

#include <cmath>
#include <iterator>

#include "app/start/EnterPlayer.h"
#include "framework/PlatformNames.h"
#include "framework/kernel/GameManager.h"
#include "look/Cards.h"
#include "platform/render/Style.h"
#include "platform/text/TextLayout.h"
#include "platform/time/Time.h"

namespace VelmorGames {

using namespace platform;

namespace {

constexpr float CIRCLE = 6.28318f;

Vec2 OnCircle(Vec2 centre, float radius, float turn) {
    return centre + Vec2{std::cos(turn), std::sin(turn)} * radius;
}

Rect Around(Vec2 centre, float size) {
    return {centre.x - size / 2, centre.y - size / 2, size, size};
}

void PaintLight(UiPainter& paint, Vec2 lamp, float time) {
    const float flicker = 0.03f * std::sin(time * 2.3f) + 0.02f * std::sin(time * 5.1f);
    paint.Shadow(Around(lamp, 260), 130, {.drop = 0, .blur = 420, .spread = 120, .colour = Colour::Hex(0xFFB94F, 0.30f + flicker)});
    paint.Shadow(Around(lamp, 260), 130, {.drop = 0, .blur = 120, .spread = 20, .colour = Colour::Hex(0xFFD27A, 0.45f + flicker)});
}

void PaintSparks(UiPainter& paint, Vec2 lamp, float time) {
    constexpr int COUNT = 14;
    for (int i = 0; i < COUNT; ++i) {
        const float seed = static_cast<float>(i) * 0.618f;
        const float life = std::fmod(time * (0.11f + 0.05f * std::fmod(seed, 1.0f)) + seed, 1.0f);
        const float sway = std::sin(time * 0.8f + seed * 9) * 30;
        const Vec2 at = lamp + Vec2{std::sin(seed * 11) * 330 + sway, -180 + life * 760};
        const float size = 6 + 5 * std::fmod(seed * 3, 1.0f);
        paint.Box(Around(at, size), BoxLook::Plain(Colour::Hex(0xFFD98A, 0.8f * std::sin(life * CIRCLE / 2)), size / 2));
    }
}

void PaintSigns(UiPainter& paint, Vec2 lamp, float time) {
    constexpr const char* SIGNS[] = {"lion", "owl", "badger", "fox-head", "turtle", "hedgehog"};
    constexpr float COUNT = std::size(SIGNS);
    for (size_t i = 0; i < std::size(SIGNS); ++i) {
        const float place = static_cast<float>(i);
        const float bob = std::sin(time * 1.4f + place * 1.7f) * 8;
        const Vec2 at = OnCircle(lamp, 350, time * 0.12f + place * CIRCLE / COUNT) + Vec2{0, bob};
        const Rect disc = Around(at, 156);
        paint.Shadow(disc, 78, {.drop = 12, .blur = 26});
        look::PaintDisc(paint, disc, SIGNS[i], look::ColoursOf(static_cast<look::Element>(i % 5 + 1)), Colour::Hex(0xFFF6E0), Colour::Hex(0xFBF3E2));
    }
}

void PaintLamp(UiPainter& paint, Vec2 lamp) {
    const Rect coin = Around(lamp, 300);
    paint.Part(coin, Style::Find("coin.honey"), LookState::Normal);
    paint.Icon(Around(lamp, 180), "lantern-flame", IconLook::Plain(Colour::Hex(0x4A2A0E)));
}

void PaintName(UiPainter& paint, Vec2 at) {
    constexpr float WIDTH = 1080;
    TextStyle words = Style::Find("text.title").In(LookState::Normal).text;
    words.size = 190;
    words.align = TextAlign::Centre;
    paint.Text(TextLayout("Velmor", words, {WIDTH, 0}), {at.x - WIDTH / 2, at.y});
}

}  // namespace

void TitleView::OnUpdate() {
    const bool isShown = !GameManager::GetActivePlayer<IGamePlayer>() || GameManager::GetActivePlayer<EnterPlayer>();
    if (isShown || m_isShown) MarkChanged();
    m_isShown = isShown;
}

void TitleView::Paint(UiPainter& paint, const Rect& rect) const {
    if (!m_isShown) return;
    const float time = Time::Unscaled().Seconds();
    const Vec2 lamp{rect.Centre().x, rect.y + rect.height * 0.56f};
    paint.Box(rect, {.top = palette::NIGHT_LOW, .bottom = palette::FELT});
    PaintLight(paint, lamp, time);
    PaintSigns(paint, lamp, time);
    PaintLamp(paint, lamp);
    PaintSparks(paint, lamp, time);
    PaintName(paint, {lamp.x, rect.y + rect.height * 0.95f});
}

}  // namespace VelmorGames
