/*
 * Shows and hides the mark on one cell as the battle's clock runs and heroes come and go, and
 * draws its light. SetContent gives the waiting time, and Bind then finds the cell and subscribes
 * to the scene. While m_showTime is above zero only the clock counts; once it has run out, the
 * heroes decide.
 */
#include "battle/level/Hint.h"

#include <algorithm>
#include <cmath>

#include "battle/IBattlePlayer.h"
#include "battle/IBattleScene.h"
#include "battle/actors/Actor.h"
#include "battle/level/LevelDesign.h"
#include "battle/level/ZoneManager.h"
#include "framework/kernel/GameManager.h"
#include "platform/time/Time.h"

namespace VelmorGames {

void Hint::SetContent(const SlotContentSetting& content) {
    const auto it = std::ranges::find(content.parameters, "showTime", &LevelParameter::name);
    m_showTime = it == content.parameters.end() ? 0 : it->Int();
}

void Hint::Bind(IBattleScene& scene, const ZoneManager& zones) {
    m_cell = zones.WorldToZone(Object()->Position());
    // The handlers hold a bare this, so each subscription ends with the Disposer.
    scene.OnActorPutOn.Subscribe([this](Actor* hero, Int2 cell) { OnActorPutOn(hero, cell); })
        .EndWith(Disposer());
    scene.OnActorPutOff.Subscribe([this](Actor* hero, Int2) { OnActorPutOff(hero); }).EndWith(Disposer());
    scene.OnBattlePlaying.Subscribe([this](int, int delta) { OnBattlePlaying(delta); }).EndWith(Disposer());
    Object()->SetActive(false);
}
void Hint::OnStarted() {
    auto* const scene = GameManager::GetActiveScene<IBattleScene>();
    auto* const player = GameManager::GetActivePlayer<IBattlePlayer>();
    if (scene && player && player->GetZoneManager()) Bind(*scene, *player->GetZoneManager());
    // Hidden even when there is no battle to bind to.
    Object()->SetActive(false);
}

void Hint::OnBattlePlaying(int delta) {
    // Once run out, the clock does nothing more. With 1000 ms and steps of 300 the rest goes 700,
    // 400, 100, -200, and the fourth step shows the mark; a start of 0 leaves it to OnActorPutOff.
    if (m_showTime < 1) return;
    m_showTime -= delta;
    if (m_showTime <= 0 && !m_actor) Object()->SetActive(true);
}
void Hint::OnActorPutOn(Actor* hero, Int2 cell) {
    if (m_showTime > 0 || cell != m_cell) return;
    m_actor = hero;
    Object()->SetActive(false);
}
void Hint::OnActorPutOff(const Actor* hero) {
    // No cell is needed here: m_actor was remembered for standing on this one.
    if (m_showTime <= 0 && hero && m_actor.Get() == hero) Object()->SetActive(true);
}

void HintLight::AddTo(platform::World& world) const {
    constexpr Colour LIGHT = Colour::Hex(0xFFC46A);
    constexpr double BREATH = 4;  // radians a second
    constexpr float HALF = 0.46f;
    // In order round the square, so that joining each corner to the next draws its sides and not
    // its diagonals.
    constexpr Vec3 CORNERS[] = {{-HALF, 0, -HALF}, {HALF, 0, -HALF}, {HALF, 0, HALF}, {-HALF, 0, HALF}};
    const Vec3 place = Object()->Position() + Vec3{0, 0.05f, 0};
    // Swings between 0.2 and 1, about once in 1.6 seconds.
    const float strength =
        0.6f + 0.4f * static_cast<float>(std::sin(platform::Time::Now().ExactSeconds() * BREATH));
    for (size_t i = 0; i < 4; ++i) {
        world.ribbons.push_back({place + CORNERS[i], place + CORNERS[(i + 1) % 4], 0.03f, LIGHT, LIGHT});
    }
    world.glows.push_back({place, {1.4f, 1.4f}, LIGHT.WithAlpha(strength), true});
}

}  // namespace VelmorGames
