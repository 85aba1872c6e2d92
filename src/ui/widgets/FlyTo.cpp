/*
 * Sends a widget along a bent path to where the target stands at the start, shrinks it and
 * destroys it on arrival.
 */
#include "ui/widgets/FlyTo.h"

#include <cmath>
#include <numbers>

#include "platform/motion/Tween.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {
namespace {

constexpr float BEND = 0.18f;  // of the way, to its side
constexpr float LAST_SCALE = 0.3f;

}  // namespace

void FlyTo(platform::SceneObject* widget, const platform::SceneObject* target) {
    using platform::Vec3;
    // Read once, so the flight doesn't follow a target that moves or need it to stay alive.
    const Vec3 from = widget->Position(), way = target->Position() - from, scale = widget->LocalScale();
    platform::Tween::Run(widget, FLIGHT_SECONDS,
                         [widget, from, way, scale](float share) {
                             // Zero at both ends and greatest halfway, so the path still starts
                             // and ends exactly on the two places.
                             const float side = BEND * std::sin(share * std::numbers::pi_v<float>);
                             // The way turned by a quarter gives the side: for a way of (100, 0)
                             // the widget is at (50, 18) when share is 0.5.
                             widget->SetPosition(from + way * share + Vec3{-way.y, way.x, 0} * side);
                             widget->SetLocalScale(scale * (1 + (LAST_SCALE - 1) * share));
                         })
        .SetEase(platform::Ease::InQuad)
        .OnFinished([widget] { widget->Destroy(); });
}

}  // namespace VelmorGames
