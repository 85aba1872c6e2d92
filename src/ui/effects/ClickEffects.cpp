/*
 * Turns taps and clicks into short effects on a canvas of their own. A tap is converted to a place
 * on that canvas, then gets a spare object from the pool or a fresh clone of the loaded template.
 * A timer puts the object back after LIFE, so the pool grows only as far as effects overlap.
 */
#include "ui/effects/ClickEffects.h"

#include "framework/services/InputManager.h"
#include "platform/motion/Tween.h"
#include "platform/object/SceneObject.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Layout.h"

namespace VelmorGames {

namespace {
constexpr const char* ADDRESS = "Effect/prefab/ClickEffect.prefab";
constexpr int ABOVE_ALL = 30000;
}  // namespace

Routine ClickEffects::SetupAsync() {
    InputManager::onClickUI.Subscribe([this](Vec2 point) { OnClickUI(point); }).EndWith(m_taps);
    InputManager::onLButtonDown.Subscribe([this](const Vec3& point) { PlayFX(point.Xy()); }).EndWith(m_taps);
    CreateClickEffectRoot();
    m_objClickEffect = Content::Load<SceneObject>(ADDRESS);
    co_return;  // nobody waits for it
}
void ClickEffects::Shutdown() {
    m_taps.Dispose();
    m_objClickEffect = {};
}

void ClickEffects::CreateClickEffectRoot() {
    SceneObject* const root = SceneObject::Create("ClickEffectRoot", Object());
    auto* const canvas = root->Add<platform::Canvas>();
    canvas->SetOrder(ABOVE_ALL);
    // This canvas lies over the others, so touches have to pass through it to reach what is below.
    canvas->SetTakesTouches(false);
    root->Add<platform::CanvasScaler>()->SetFits(true);
    m_clickEffectRoot = root;
}

void ClickEffects::PlayFX(Vec2 tapPos) {
    SceneObject* const root = m_clickEffectRoot.Get();
    // The place is worked out before an effect is fetched, so a tap that has none takes nothing
    // from the pool.
    const std::optional<Vec2> place = root ? platform::ScreenToLocal(root->Rect(), tapPos) : std::nullopt;
    SceneObject* const effect = place ? CreateFX() : nullptr;
    if (!effect) return;
    ++m_shown;
    effect->Rect()->SetAnchoredPosition(*place);
    effect->SetActive(true);
    // A pooled effect has already played its tweens, so they are started from the beginning.
    for (auto* motion : effect->InChildren<platform::TweenPlayer>(true))
        motion->Restart();
    // The effect is held by a Ref because it may be destroyed before the time is up; the count
    // goes down in either case.
    platform::After(this, LIFE, [this, effect = Ref<SceneObject>(effect)] {
        --m_shown;
        if (effect) RecycleFX(effect.Get());
    });
}
SceneObject* ClickEffects::CreateFX() {
    if (!m_pool.empty()) {
        SceneObject* const spare = m_pool.back().Get();
        m_pool.pop_back();
        return spare;
    }
    // The load is not awaited, so taps can come before it ends; these, and all taps after a failed
    // load, get null and show nothing.
    const bool isThere = m_objClickEffect.IsValid() && m_objClickEffect.Succeeded();
    return isThere ? platform::Clone(m_objClickEffect.Result().get(), m_clickEffectRoot.Get()) : nullptr;
}
void ClickEffects::RecycleFX(SceneObject* effect) {
    // Spares stay inactive in the pool until PlayFX has moved them and switches them on again.
    effect->SetActive(false);
    m_pool.push_back(effect);
}

}  // namespace VelmorGames
