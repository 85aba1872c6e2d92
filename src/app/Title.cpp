/*
 * Paints the title picture: a background over the whole screen, six signs circling, and the game's
 * name. Positions are given on a 1080 by 1920 sheet that is scaled to fit and centred.
 */
#include "app/Title.h"

#include <algorithm>
#include <cmath>

#include "app/lobby/Entry.h"
#include "framework/PlatformNames.h"
#include "framework/kernel/GameManager.h"
#include "platform/app/Application.h"
#include "platform/render/Look.h"
#include "platform/render/Renderer.h"
#include "platform/render/Style.h"
#include "platform/time/Time.h"

namespace VelmorGames {
namespace {

constexpr Vec2 REFERENCE{1080, 1920};

void PaintWords(UiPainter& paint, std::string_view text, const char* style, float size, float y) {
    TextStyle words = Style::Find(style).In(LookState::Normal).text;
    words.size = size;
    words.align = TextAlign::Centre;
    paint.Text(TextLayout(text, words, {REFERENCE.x, 0}), {0, y});
}

}  // namespace

void PaintTitle(Renderer& renderer) {
    // Once a player other than EnterPlayer is active, the screen belongs to it.
    if (GameManager::GetActivePlayer<IGamePlayer>() && !GameManager::GetActivePlayer<EnterPlayer>()) return;
    static UiDrawList list;
    list.Clear();
    UiPainter paint(list);
    const Int2 size = Application::ScreenSize();
    const Vec2 screen{static_cast<float>(size.x), static_cast<float>(size.y)};
    // The smaller ratio keeps the whole sheet visible: 1080 by 2400 gives scale 1 and a corner at
    // (0, 240).
    const float scale = std::min(screen.x / REFERENCE.x, screen.y / REFERENCE.y);
    const Vec2 corner = (screen - REFERENCE * scale) * 0.5f;

    // The background is painted in screen pixels, so it also covers the strips beside the sheet.
    paint.SetTransform(Affine2::Scaling({1, 1}));
    paint.Box({0, 0, screen.x, screen.y}, {.top = palette::FELT, .bottom = palette::NIGHT_LOW});
    Affine2 place = Affine2::Scaling({scale, scale});
    place.origin = corner;
    paint.SetTransform(place);

    constexpr const char* SIGNS[] = {"lion", "owl", "badger", "fox-head", "turtle", "hedgehog"};
    const float time = Time::Unscaled().Seconds();
    for (int i = 0; i < 6; ++i) {
        // The signs stand a sixth of a circle apart, and a full turn takes about 42 seconds.
        const float turn = time * 0.15f + static_cast<float>(i) * 3.14159f / 3;
        const Vec2 at{540 + 330 * std::cos(turn), 1080 + 330 * std::sin(turn)};
        // Elements run from 1 to 5, so the sixth sign takes the first one's again.
        PaintDisc(paint, {at.x - 75, at.y - 75, 150, 150}, SIGNS[i],
                  ColoursOf(static_cast<Element>(i % 5 + 1)), Colour::Hex(0xFFF6E0), Colour::Hex(0xFBF3E2));
    }
    PaintWords(paint, "Velmor", "text.title", 150, 1170);
    renderer.Draw(list);
}

}  // namespace VelmorGames
