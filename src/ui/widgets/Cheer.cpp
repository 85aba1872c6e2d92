#include "ui/widgets/Cheer.h"

#include <cmath>
#include <numbers>

#include "framework/services/AssetManager.h"
#include "platform/audio/Audio.h"
#include "platform/motion/Tween.h"
#include "platform/object/UiRect.h"
#include "ui/core/OneShotEffect.h"

namespace VelmorGames {
namespace {

constexpr float HOP_HEIGHT = 36, HOP_SECONDS = 0.3f;
constexpr const char* SPARKS = "Effect/prefab/CheerEffect.prefab";

}  // namespace

void Cheer(platform::SceneObject* widget) {
    platform::Audio::PlayTouch("hero", "rises");
    AssetManager::Instance()->InstantiateAsync(SPARKS, widget, [](bool, platform::SceneObject* sparks) {
        if (!sparks) return;
        sparks->MoveFirst();  // the light comes from behind, and the hero can be seen
        if (IOneShotEffect* const effect = sparks->Get<IOneShotEffect>()) effect->PlayOnce();
    });
    // On top of wherever it is put meanwhile, by another hop too.
    platform::UiRect* const rect = widget->Rect();
    platform::Tween::Run(widget, HOP_SECONDS, [rect, before = 0.0f](float share) mutable {
        const float height = HOP_HEIGHT * std::sin(share * std::numbers::pi_v<float>);
        rect->SetAnchoredPosition(rect->AnchoredPosition() + Vec2{0, height - before});
        before = height;
    }).SetEase(platform::Ease::Linear);
}

}  // namespace VelmorGames
