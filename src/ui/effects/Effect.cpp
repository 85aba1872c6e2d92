/*
 * Plays an effect once. Play makes up for the scale of the canvas above it, switches the object on
 * and leaves the rest to the subclass in Launch. OnUpdate then waits for IsComplete and removes
 * the object, if m_killAfterLifetime allows it; before Play has run, m_isStarted holds that back.
 */
#include "ui/effects/Effect.h"

#include <utility>

#include "platform/ui/Canvas.h"
#include "platform/ui/TrailRenderer.h"
#include "ui/effects/ColoredSprite.h"

namespace VelmorGames::Marble {

void Effect::Describe(Description& d) {
    d.Link("sound", m_sound, Optional).Link("animator", m_animator, Optional);
    d.Field("killAfterLifetime", m_killAfterLifetime);
}

void Effect::Play() {
    if (std::exchange(m_isStarted, true)) return;
    // A root canvas fits everything to the window, effects as well.
    const Canvas* const canvas = Object()->InParents<Canvas>();
    if (canvas && !canvas->IsRoot()) {
        // A canvas scaled to 0.5 gives a local scale of 2, so their product is 1 again. An axis of
        // zero gets 1 to avoid the division.
        const auto inverse = [](float scale) { return scale != 0 ? 1 / scale : 1; };
        const Vec3& scale = canvas->Object()->LocalScale();
        Object()->SetLocalScale({inverse(scale.x), inverse(scale.y), inverse(scale.z)});
    }
    Object()->SetActive(true);
    if (TrailRenderer* const trail = Object()->Get<TrailRenderer>()) trail->Clear();
    Launch();
}

void Effect::OnUpdate() {
    if (m_isStarted && m_killAfterLifetime && IsComplete()) Kill();
}

void Effect::Repaint(ItemColor color) {
    for (ColoredSprite* const sprite : Object()->InChildren<ColoredSprite>(true))
        sprite->SetColor(color, false);
}

void Effect::PlayNamed(std::string_view name) {
    if (m_sound) m_sound->Play(name);
    if (m_animator) m_animator->Play(name);
}

}  // namespace VelmorGames::Marble
