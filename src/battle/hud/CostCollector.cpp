/*
 * Sends an effect flying from a point of the screen to this object and flashes when it arrives. A
 * tap picks a random hero in combat and lets one fly from where he is seen.
 */
#include "battle/hud/CostCollector.h"

#include "battle/IBattlePlayer.h"
#include "battle/behaviours/Hero.h"
#include "framework/kernel/GameManager.h"
#include "platform/app/Random.h"
#include "platform/graphics/Camera.h"

namespace VelmorGames {

void CostCollector::Describe(Description& d) {
    d.Template("flashEffect", flashEffect).Template("nodeEffect", nodeEffect);
}
CollectionEffect* CostCollector::Emit(const Vec3& pos) {
    constexpr float FLASH = 1;  // second
    CollectionEffect* const flight = platform::Clone(nodeEffect.Get(), Object());
    flight->Object()->SetActive(true);
    flight->Object()->SetPosition(pos);
    flight->SetTarget(Object());
    // Subscribed before Play(), so that an early arrival isn't missed. The handler uses this
    // collector, so it ends with the collector's disposer.
    flight->OnReach
        .Subscribe([this](SceneObject*) {
            SceneObject* const flash = platform::Clone(flashEffect.Get(), Object());
            flash->SetActive(true);
            flash->DestroyAfter(FLASH);
        })
        .EndWith(Disposer());
    Marble::ILiveContent::Add(flight);
    flight->Play();
    return flight;
}
void CostCollector::OnPointerClick(const platform::PointerEvent& /*event*/) {
    auto* const player = GameManager::GetActivePlayer<IBattlePlayer>();
    std::vector<Hero*> heroes = player ? player->GetHeroList() : std::vector<Hero*>();
    // The list is a copy, so the player keeps his heroes.
    std::erase_if(heroes, [](const Hero* hero) { return !hero->IsInCombat(); });  // who waits can't be seen
    const platform::Camera* const camera = platform::Camera::Main();
    if (heroes.empty() || !camera) return;
    const auto chosen = static_cast<size_t>(platform::Random::Range(0, static_cast<int>(heroes.size())));
    const Vec3 place = camera->WorldToScreen(heroes[chosen]->GetPosition());
    // The depth that comes with the screen point is dropped; the flight stays in the plane of the
    // screen.
    Emit({place.x, place.y, 0});
}

}  // namespace VelmorGames
