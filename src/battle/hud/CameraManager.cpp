/*
 * Shakes the battle's camera around a resting place, darkens the field behind actors who are
 * singled out, and outlines an actor by moving him to another layer. Bind() has to come first, as
 * it stores the camera, its resting place and the veil. From then on OnUpdate() takes the steps of
 * a shake that BeginShake() has started, and RefreshCamera() places the camera at rest plus
 * offset.
 */
#include "battle/hud/CameraManager.h"

#include <algorithm>

#include "battle/IBattlePlayer.h"
#include "battle/IBattleScene.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "framework/kernel/GamePlayer.h"
#include "framework/util/Pictures.h"
#include "platform/graphics/Texture.h"

namespace VelmorGames {

namespace {
constexpr int VEIL_QUEUE = 3050, ABOVE_THE_VEIL = 1100;  // the latter is added to whoever is singled out
constexpr Colour VEIL{0, 0, 0, 0.6f};
}  // namespace

void CameraManager::Bind(SceneObject* camera) {
    m_camera = camera ? camera->Get<platform::Camera>() : nullptr;
    if (!m_camera) return;
    m_focus = camera->Position();
    // Without a proxy, or without a veil on it, SetMaskVisible() does nothing and actors are still
    // lifted in the queue.
    const CameraProxy* const proxy = camera->Get<CameraProxy>();
    m_veil = proxy ? proxy->Veil() : nullptr;
    if (m_veil) {
        m_veil->Object()->SetActive(false);
        // One pixel is enough, as the veil has the same colour everywhere.
        m_veil->SetTexture(std::make_shared<platform::Texture>(platform::Bitmap(1, 1, 3)));
        m_veil->SetColour(VEIL);
        Utility::SetRenderQuene(m_veil->Object(), VEIL_QUEUE);
    }
    RefreshCamera();
}
void CameraManager::RefreshCamera() {
    if (m_camera) m_camera->Object()->SetPosition(m_focus + m_shakeExtent);
}

void CameraManager::OnUpdate(int /*time*/, int delta) {
    if (!m_camera || m_shakeTimes == 0) return;
    m_sinceShake += delta;
    const float n = static_cast<float>(m_shakeTimes);
    // Steps come slower and get smaller as the count falls. At 20 a step waits for more than 22.5
    // ms and goes 0.0475 down; at 1 it waits for more than 70 ms and its offset is 0, so a shake
    // that runs out leaves the camera at rest.
    if (static_cast<float>(m_sinceShake) <= static_cast<float>(SHAKE_INTERVAL) / n + 20) return;
    const float way = SHAKE_LENGTH - SHAKE_LENGTH / n;
    m_shakeExtent = {0, m_shakeTimes % 2 == 1 ? way : -way, 0};
    --m_shakeTimes;
    m_sinceShake = 0;
    RefreshCamera();
    OnCameraMove.Raise();
}
void CameraManager::ClearShake() {
    m_shakeTimes = 0;
    m_shakeExtent = {};
}

void CameraManager::ZoomIn() {
    if (m_zoomable) m_userLength = std::max(m_userLength + m_zoomLengthSpeed, m_zoomLengthMin);
}
void CameraManager::ZoomOut() {
    if (m_zoomable) m_userLength = std::min(m_userLength - m_zoomLengthSpeed, m_zoomLengthMax);
}
void CameraManager::SetZoomRange(float min, float max) {
    constexpr float STEPS = 150;  // from one end to the other
    m_zoomLengthMin = min;
    m_zoomLengthMax = max;
    // Has the sign of `min`: -3 gives -0.02, which ZoomIn() adds on the way to -3 and ZoomOut()
    // subtracts on the way back.
    m_zoomLengthSpeed = min / STEPS;
}

void CameraManager::Show(bool isSingledOut, std::initializer_list<Actor*> actors) {
    for (Actor* actor : actors)
        ChangeRenderQuene(actor, isSingledOut ? ABOVE_THE_VEIL : 0);
    SetMaskVisible(isSingledOut);
}
void CameraManager::SetMaskVisible(bool isVisible) {
    if (m_veil) m_veil->Object()->SetActive(isVisible);
}
void CameraManager::ChangeRenderQuene(Actor* actor, int quene) {
    ActorAppearance* const appearance = actor ? actor->GetActorAppearance() : nullptr;
    if (appearance) appearance->ChangeRenderQuene(quene);
}
void CameraManager::Outline(Actor* actor) {
    // The former layer is given back before the next one is read. Otherwise outlining the same
    // actor twice would remember the outline's layer as his own.
    if (m_outlined) m_outlined->SetLayer(m_layerBefore);
    m_outlined = actor ? actor->GetActorObject() : nullptr;
    if (!m_outlined) return;
    m_layerBefore = m_outlined->Layer();
    m_outlined->SetLayer(OUTLINED_LAYER);
}

platform::Ray CameraManager::ScreenPointToRay(Vec2 point) const {
    if (m_camera) return m_camera->ScreenRay(point);
    m_logger.Error("ScreenToRay _cameraObject == null!");
    return {};
}

// False for a player who isn't in a battle or has no scene yet, as well as when the scene refuses
// the camera.
bool CameraProxy::BindToGame(IGamePlayer* player) {
    auto* const battle = dynamic_cast<IBattlePlayer*>(player);
    IBattleScene* const scene = battle ? battle->GetBindScene() : nullptr;
    return scene && scene->BindMainCamera(Object());
}

}  // namespace VelmorGames
