#include "battle/hud/CameraManager.h"

#include "battle/IBattlePlayer.h"
#include "battle/IBattleScene.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "framework/kernel/GamePlayer.h"

namespace VelmorGames {

namespace {
constexpr int ABOVE_THE_MASK = 1100;  // added to the drawing order of whoever is singled out
constexpr float DIMMED = 0.35f;
}  // namespace

void CameraManager::Bind(SceneObject* camera) {
    m_camera = camera ? camera->Get<platform::Camera>() : nullptr;
    if (!m_camera) return;
    m_focus = camera->Position();
    m_light = m_camera->Light();
    RefreshCamera();
}
void CameraManager::RefreshCamera() {
    if (m_camera) m_camera->Object()->SetPosition(m_focus + m_shakeExtent);
}

void CameraManager::OnUpdate(int /*time*/, int delta) {
    if (!m_camera || m_shakeTimes == 0) return;
    m_sinceShake += delta;
    const float n = static_cast<float>(m_shakeTimes);
    if (static_cast<float>(m_sinceShake) <= static_cast<float>(SHAKE_INTERVAL) / n + 20) return;
    const float way = SHAKE_LENGTH - SHAKE_LENGTH / n;
    m_shakeExtent = {0, m_shakeTimes % 2 == 1 ? way : -way, 0};
    --m_shakeTimes;
    m_sinceShake = 0;
    RefreshCamera();
}
void CameraManager::ClearShake() {
    m_shakeTimes = 0;
    m_shakeExtent = {};
}

void CameraManager::Show(bool isSingledOut, std::initializer_list<Actor*> actors) {
    for (Actor* actor : actors) {
        ActorAppearance* const appearance = actor ? actor->GetActorAppearance() : nullptr;
        if (appearance) appearance->ChangeRenderQuene(isSingledOut ? ABOVE_THE_MASK : 0);
    }
    if (!m_camera || isSingledOut == m_isDimmed) return;
    m_isDimmed = isSingledOut;
    platform::WorldLight& light = m_camera->Light();
    light = m_light;
    if (!isSingledOut) return;
    light.ambient *= DIMMED;
    light.keyPower *= DIMMED;
}

platform::Ray CameraManager::ScreenPointToRay(Vec2 point) const {
    if (m_camera) return m_camera->ScreenRay(point);
    m_logger.Error("ScreenToRay _cameraObject == null!");
    return {};
}

bool CameraProxy::BindToGame(IGamePlayer* player) {
    auto* const battle = dynamic_cast<IBattlePlayer*>(player);
    IBattleScene* const scene = battle ? battle->GetBindScene() : nullptr;
    return scene && scene->BindMainCamera(Object());
}

}  // namespace VelmorGames
