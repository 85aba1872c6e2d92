/*
 * Sets up a wave's monster, places it at its start and reports its arrival at the end of the lane,
 * after which the actor manager is told to delete it. GetLaneDistance() asks the patrol node for
 * the points still ahead to rank the creep as a target. The appearance draws each creep a little
 * off its real position, which spreads out a crowd and lets a creep step aside where it would
 * cover a hero.
 */
#include "battle/behaviours/Creep.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/actors/ActorManager.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/CreepBehavior.h"
#include "battle/behaviours/Hero.h"
#include "battle/behaviours/PatrolNode.h"
#include "battle/level/Spawner.h"
#include "framework/util/MathUtil.h"
#include "platform/graphics/Camera.h"

namespace VelmorGames {

bool Creep::Initialize() {
    // The steps run from left to right and stop at the first that fails; the avatar is restored
    // only when all have succeeded.
    const bool isMade = Actor::Initialize() && InitAbility() && InitStatus() && InitZone() && InitVision() &&
                        InitHud() && InitReport();
    if (isMade) RestoreAvatar();
    return isMade;
}

bool Creep::InitAppearance() {
    return PutAppearance<CreepAppearance>();
}

bool Creep::InitBehavior() {
    return PutBehavior<CreepBehavior>();
}

ActorLayer Creep::GetActorLayer() const {
    return static_cast<ActorLayer>(GetActorTemplate()->Layer);
}

void Creep::SetLevel(int level) {
    // The level is already the new one when the property hears of it, and the old one goes along
    // as an argument: from 1 to 3 it gets (1, 3). An unchanged level isn't reported.
    if (level != m_level) m_actorProperty->OnLevelUp(std::exchange(m_level, level), level);
}

void Creep::SetQuality(int quality) {
    if (quality != m_quality) m_actorProperty->OnQualityUp(std::exchange(m_quality, quality), quality);
}

bool Creep::Start() {
    constexpr float FLYING_HEIGHT = 1;
    if (m_started) return false;
    Vec3 position = OnGround(*this, GetStartPosition());
    if (GetActorLayer() == ActorLayer::Midair) position.y += FLYING_HEIGHT;
    SetPosition(position);
    SetRotation(GetStartRotation());
    SyncAppearance();
    m_actorProperty->SetInCombat(true, 0);
    return Actor::Start();
}

void Creep::OnActorArrived() {
    Actor::OnActorArrived();
    // The spawner and the listeners to the event hear of the arrival before the creep is given up
    // for deletion.
    if (Spawner* const spawner = GetSpawner()) spawner->OnActorArrived(this);
    ActorArrivalTerminalEvent event;
    event.Hurt = GetHurtHealth();
    FireEvent(event);
    GetActorManager()->DeleteActor(this, true);
}

float Creep::GetLaneDistance() const {
    const auto* const behavior = static_cast<const CreepBehavior*>(GetActorBehavior());
    const PatrolNode* const patrol = behavior ? behavior->GetPatrolNode() : nullptr;
    if (!patrol || !GetActorZone()) return -1;
    const std::vector<Int2> left = patrol->GetTrakerLeft();
    if (left.empty()) return -1;

    const auto square = [](const Int2& a, const Int2& b) {
        const int dx = a.x - b.x, dy = a.y - b.y;
        return static_cast<float>(dx * dx + dy * dy);
    };
    // Without the last stretch: rankings rely on that.
    float distance = square(GetZonePosition(), left.front());
    // The squares of the stretches are added, not the lengths. From (0, 0) with (2, 0), (2, 3) and
    // (5, 3) left, the result is 4 + 9 = 13, and the last 9 is left out.
    for (size_t i = 1; i + 1 < left.size(); ++i)
        distance += square(left[i], left[i - 1]);
    return distance;
}

void CreepAppearance::OnPostLoaded() {
    ActorAppearance::OnPostLoaded();
    AddShadow();
    // They go in a loose crowd: of several on one spot all can be seen. Numbers that follow each other get places far
    // from each other, all of them behind the middle, so that whoever holds them stays in sight.
    const auto spread = [id = m_master->GetActorId()](float step, float room) {
        // The fraction of id times step is spread over the room around 0. For x, id 1 gives (0.618
        // - 0.5) * 0.56, about 0.07, and id 2 about -0.15. The modulo keeps the product small
        // enough for a float's fraction to stay exact enough.
        const float at = static_cast<float>(id % 1000) * step;
        return (at - std::floor(at) - 0.5f) * room;
    };
    const platform::Camera* const camera = platform::Camera::Main();
    m_away = camera && camera->Object()->Forward().z < 0 ? -1.0f : 1.0f;
    m_inCrowd = {spread(0.618f, 0.56f), 0, m_away * (0.2f + spread(0.755f, 0.3f))};
    m_aside = m_inCrowd;
    SetPosition(GetPosition());
}

void CreepAppearance::OnUpdate(int time, int delta) {
    ActorAppearance::OnUpdate(time, delta);
    constexpr int TURN = 250;  // ms
    const float sidestep = Approach(m_sidestep, GetObject() && HidesHero(), delta, TURN);
    // An unchanged sidestep means that the creep is at rest, in the crowd or fully aside, and
    // needn't be placed again.
    if (std::exchange(m_sidestep, sidestep) == sidestep) return;
    const Vec3 beside{m_inCrowd.x < 0 ? -0.5f : 0.5f, 0, 0};
    // It goes to the side it already leans to. Halfway from (0.1, 0, 0.2) it is at (0.3, 0, 0.1).
    m_aside = Vec3::Lerp(m_inCrowd, beside, m_sidestep);
    SetPosition(GetPosition());
}
bool CreepAppearance::HidesHero() const {
    constexpr float WIDTH = 0.5f, BEHIND = 0.35f, BEFORE = 0.9f;  // cells; who is held behind him stays there
    const Vec3& here = GetPosition();
    // Whoever comes from the side is behind him all the way.
    if (std::abs(MathUtil::CalcDir(m_master->GetRotation().y).z) < 0.7f) return false;
    return std::ranges::any_of(m_master->GetActorManager()->Heroes(), [&](const Hero* hero) {
        const Vec3 there = hero->GetPosition();
        // Positive when the hero is farther from the viewer than the creep. With m_away at 1 and
        // the hero at z 5, a creep at 4.5 gives 0.5 and may hide him; one at 5.4 gives -0.4 and is
        // far enough behind.
        const float before = (there.z - here.z) * m_away;
        return hero->IsInCombat() && before > -BEHIND && before < BEFORE &&
               std::abs(there.x - here.x) < WIDTH;
    });
}

// --- Creeps of their own kind

bool CreepKongJiangBin::InitAppearance() {
    return PutAppearance<CreepKongJiangBinAppearance>();
}

void CreepKongJiangBinAppearance::Start() {
    CreepAppearance::Start();
    m_master->AppendEffect(EFFECT_1);
    m_master->AppendEffect(EFFECT_2);
}

bool CreepYouLing::InitProperty() {
    if (!Creep::InitProperty()) return false;
    m_actorProperty->SetBlockable(false);
    return true;
}

bool CreepZiBaoJiQiRen::InitBehavior() {
    return PutBehavior<CreepZiBaoJiQiRen_Behavior>();
}

}  // namespace VelmorGames
