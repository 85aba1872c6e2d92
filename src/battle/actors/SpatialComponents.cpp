/*
 * Places an actor in the battle grid, finds whom it notices and whom it holds, and puts a bar
 * above its head. Changes of the master's position drive the cell registration and the bar. Vision
 * and blocking run on their own countdowns in OnUpdate and search the ZoneManager around the
 * master. A held enemy gets a status and is knocked to a spot near its holder, whose behaviour
 * then aims at it.
 */
#include "battle/actors/SpatialComponents.h"

#include <algorithm>

#include "battle/abilities/Ability.h"
#include "battle/abilities/AbilityUseRange.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/level/ZoneManager.h"
#include "platform/graphics/Camera.h"
#include "platform/object/SceneObject.h"
#include "platform/object/UiRect.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Slider.h"

namespace VelmorGames {

// --- Where it stands

bool ActorZone::Init() {
    Reset();
    return true;
}
void ActorZone::Reset() {
    ActorComponent::Reset();
    ReleaseZone();
}
void ActorZone::Start() {
    m_moving = m_master->onActorPositionChanged.Subscribe(
        [this](float x, float y, float z) { RefreshZone({x, y, z}); });
    m_moving.EndWith(Disposer());
    RefreshZone(m_master->GetPosition());
}
void ActorZone::Stop() {
    m_moving.End();
}
void ActorZone::OnObjectBind(SceneObject* object) {
    if (object) RefreshZone(object->Position());
}
// Does nothing while the cell stays the same, so every small move may call it. Both members are
// set before AddToZone: GetZonePos already gives the new cell to whatever runs inside that call.
void ActorZone::RefreshZone(const Vec3& position) {
    ZoneManager* const zones = GetZoneManager();
    if (!zones) return;
    const Int2 cell = zones->WorldToZone(position);
    if (cell == m_zonePos) return;
    if (m_addedToZone) zones->RemoveFromZone(m_zonePos, m_master);
    m_addedToZone = true;
    m_zonePos = cell;
    zones->AddToZone(cell, m_master);
}
// May be called repeatedly: the flag lets only the first call take the actor out. With (-1, -1)
// back in place, RefreshZone registers it again even in the cell it just left.
void ActorZone::ReleaseZone() {
    if (m_addedToZone && GetZoneManager()) GetZoneManager()->RemoveFromZone(m_zonePos, m_master);
    m_addedToZone = false;
    m_zonePos = {-1, -1};
}

// --- Whom it sees

void ActorVision::OnUpdate(int /*time*/, int delta) {
    m_checkTime -= delta;
    if (m_checkTime >= 1) return;
    // Set anew, so the overrun is dropped: at 33 ms a frame the seventh frame brings 200 down to
    // -31, a check every 231 ms.
    m_checkTime = CHECK_INTERVAL;
    CheckVision();
}
void ActorVision::CheckVision() {
    Ability* const attack = m_master->GetAbilityByIndex(AbilityIndex::Attack);
    ZoneManager* const zones = GetZoneManager();
    if (!attack || !zones) return;
    const std::vector<Actor*> seen =
        zones->FindInZone(m_master->GetZonePosition(), attack->GetUseRange().Slots,
                          [this](Int2, const Actor& actor) { return &actor != m_master; });
    // Sorted, to look them up: a crowd sees all of itself.
    std::vector<const Actor*> present(seen.begin(), seen.end()), before;
    for (const Ref<Actor>& known : m_vision)
        before.push_back(known.Get());
    std::ranges::sort(present);
    std::ranges::sort(before);
    const auto isSeen = [&](const Ref<Actor>& actor) {
        return std::ranges::binary_search(present, actor.Get());
    };

    // Whoever hears of one may end another: each is looked at again when its turn comes.
    std::vector<Ref<Actor>> left, entered;
    for (const Ref<Actor>& known : m_vision) {
        if (!isSeen(known)) left.push_back(known);
    }
    for (Actor* actor : seen) {
        if (!std::ranges::binary_search(before, actor)) entered.push_back(actor);
    }
    // The list is brought up to date before anyone is told. Refs whose actor is gone count as
    // unseen, so they drop out here too, without a leave call.
    std::erase_if(m_vision, [&](const Ref<Actor>& known) { return !isSeen(known); });
    for (const Ref<Actor>& actor : left) {
        if (actor) m_master->OnActorLeaveVision(actor.Get());
    }
    for (const Ref<Actor>& actor : entered) {
        if (!actor) continue;
        m_vision.push_back(actor);
        m_master->OnActorEnterVision(actor.Get());
    }
}

// --- Whom it holds

namespace {
constexpr float SEARCH_RADIUS = 1.4f;   // of cells looked at, ignoring height
constexpr float FRONT_DISTANCE = 0.5f;  // where the first one is set, and how much farther each next one
constexpr float SIDE_STEP = 0.1f;
}  // namespace

bool ActorCollision::Init() {
    m_blocked.clear();
    return true;
}
void ActorCollision::OnUpdate(int /*time*/, int delta) {
    m_checkBlockTime -= delta;
    if (m_checkBlockTime >= 0) return;
    m_checkBlockTime = BLOCK_CHECK_INTERVAL;
    CheckBlock();
}
// The limit is read from BlockCount here and kept. Until the first call it is 0, and CheckBlock
// holds nobody.
void ActorCollision::SetVpos(int vpos) {
    m_vPos = vpos;
    m_blockCount = m_master->GetActorProperty()->BlockCount;
    ReleaseBlock();
}
std::vector<Actor*> ActorCollision::GetBlocked() const {
    std::vector<Actor*> blocked;
    for (const Ref<Actor>& actor : m_blocked) {
        if (actor) blocked.push_back(actor.Get());
    }
    return blocked;
}
void ActorCollision::OnBlockedChanged() {
    m_master->OnPropertyBlockedChanged(static_cast<int>(m_blocked.size()));
}

bool ActorCollision::Reaches(const Actor& target, bool isHeld) const {
    const float distance = Vec3::Distance(m_master->GetPosition(), target.GetPosition());
    const float reach = target.GetBlockRadius() + BLOCK_CHECK_RADIUS;
    return isHeld ? distance < reach : distance <= reach;
}

// Who holds somebody looks for no target, and a blow that began before may have left him a dead one, or none.
void ActorCollision::StrikeWhoIsHeld() {
    ActorBehavior* const behavior = m_master->GetActorBehavior();
    if (!behavior || m_blocked.empty()) return;
    const Actor* const target = m_master->GetActorManager()->FindActor(behavior->GetTargetId());
    // front() is followed unchecked: CheckBlock calls this right after TryReleaseBlcok, which
    // drops refs whose actor is gone.
    if (!target || target->IsActorDied()) behavior->SetTargetId(m_blocked.front()->GetActorId());
}

// Frees those that got away first, so that others can have their places in the same check. With
// room left it takes candidates up to the limit, then aims at the one held longest.
void ActorCollision::CheckBlock() {
    ZoneManager* const zones = GetZoneManager();
    if (!m_master->IsInCombat() || !zones) return;
    TryReleaseBlcok();
    if (static_cast<int>(m_blocked.size()) >= m_blockCount) return StrikeWhoIsHeld();

    const ActorRace race = m_master->GetActorRace();
    std::vector<Ref<Actor>> candidates;
    for (Actor* actor :
         zones->FindInZone(m_master->GetPosition(), SEARCH_RADIUS, true,
                           [=](const Vec3&, const Actor& one) { return one.GetActorRace() != race; })) {
        candidates.push_back(actor);
    }
    for (const Ref<Actor>& candidate : candidates) {
        if (!candidate) continue;
        Actor& target = *candidate;
        const IActorLayer* const layered = target.GetLayered();
        // AddStatus must stay last: it changes the target, so whatever else could refuse is asked
        // before it. An enemy that already carries the status is passed over, and one that doesn't
        // accept it is not held either.
        if (std::find(m_blocked.begin(), m_blocked.end(), candidate) != m_blocked.end() ||
            target.IsActorDied() || !target.IsInCombat() || !target.IsBlockable() ||
            !Reaches(target, false) || (layered && layered->GetActorLayer() != ActorLayer::Aground) ||
            target.HasStatus(StatusManager::COMMON_STATUS_ID_PROVOCATIVE) ||
            target.AddStatus(StatusManager::COMMON_STATUS_ID_PROVOCATIVE, m_master) == 0) {
            continue;
        }
        // Added before OnBlockActor, which reads the enemy's place in the row from
        // m_blocked.size().
        m_blocked.push_back(candidate);
        OnBlockedChanged();
        OnBlockActor(&target);
        if (static_cast<int>(m_blocked.size()) >= m_blockCount) break;
    }

    ActorProperty* const numbers = m_master->GetActorProperty();
    numbers->SetChangeTarget(m_blocked.empty());
    if (ActorBehavior* const behavior = m_master->GetActorBehavior()) {
        const Actor* const first = m_blocked.empty() ? nullptr : m_blocked.front().Get();
        behavior->SetTargetId(first ? first->GetActorId() : 0);
    }
}

// Touches only a target that aims at this holder; one that has turned to somebody else keeps its
// aim.
void ActorCollision::Forget(Actor& target) {
    ActorBehavior* const behavior = target.GetActorBehavior();
    if (!behavior || behavior->GetTargetId() != m_master->GetActorId()) return;
    behavior->SetTargetId(0);
    target.GetActorProperty()->SetChangeTarget(true);
}
void ActorCollision::TryReleaseBlcok() {
    for (size_t i = 0; i < m_blocked.size();) {
        // A copy, since the erase destroys the element and Forget still needs the actor. After an
        // erase i stays: the next one has moved there.
        const Ref<Actor> held = m_blocked[i];
        if (held && !held->IsActorDied() && held->IsBlockable() && Reaches(*held, true)) {
            ++i;
            continue;
        }
        m_blocked.erase(m_blocked.begin() + static_cast<std::ptrdiff_t>(i));
        OnBlockedChanged();
        if (held) Forget(*held);
    }
}
void ActorCollision::ReleaseBlock() {
    for (Actor* held : GetBlocked()) {
        if (!held->IsActorDied()) Forget(*held);
    }
    m_blocked.clear();
    OnBlockedChanged();
}
void ActorCollision::OnBlockedDied(Actor* target) {
    const auto it = std::find(m_blocked.begin(), m_blocked.end(), target);
    if (it == m_blocked.end()) return;
    m_blocked.erase(it);
    OnBlockedChanged();
    // Fills the free place at once instead of waiting for the countdown; an actor that wasn't held
    // causes no check.
    CheckBlock();
}

// Moves the enemy along the ground line between the two until it stands 0.5 from the holder. At
// equal height and 0.9 apart that is 0.9 + (0.5 - 0.9) = 0.5; from 0.2 it is pushed out instead.
void ActorCollision::OnBlockActor(Actor* target) {
    if (m_master->GetZonePosition() != target->GetZonePosition() || !target->GetActorBehavior()) return;
    const Vec3 here = m_master->GetPosition(), there = target->GetPosition();
    const Vec3 away = Vec3{there.x - here.x, 0, there.z - here.z}.Normalised();
    const float distance = Vec3::Distance(here, there);
    Vec3 goal = there + away * (FRONT_DISTANCE - distance);
    // The first one has size 1 and no shift, the third is shifted by 0.2, along world x.
    goal.x += SIDE_STEP * static_cast<float>(m_blocked.size() - 1);
    // Not so far that it would be free again.
    const float reach = target->GetBlockRadius() + BLOCK_CHECK_RADIUS - 0.01f;
    if (const Vec3 out = goal - here; out.Length() > reach) goal = here + out.Normalised() * reach;
    target->GetActorBehavior()->StartBeKnockback(goal);
}

// --- How far it is

void ActorAtb::SetBar(platform::ProgressBar* bar, platform::UiRect* canvas) {
    m_progressor = bar;
    m_canvasRect = canvas;
}
void ActorAtb::Start() {
    m_moving = m_master->onActorPositionChanged.Subscribe(
        [this](float x, float y, float z) { OnPositionChanged(x, y, z); });
    m_moving.EndWith(Disposer());
}
void ActorAtb::Stop() {
    m_moving.End();
}
void ActorAtb::OnRecycle() {
    if (m_progressor) m_progressor->Object()->Destroy();
    SetBar(nullptr, nullptr);
}
void ActorAtb::OnMasterDied(Actor* /*killer*/) {
    SetVisible(false);
}
void ActorAtb::OnObjectLoaded(SceneObject* /*object*/) {
    constexpr float ABOVE_THE_HEAD = 0.3f;
    m_hudHeight.y = m_master->GetCapsuleHeight() + ABOVE_THE_HEAD;
}
void ActorAtb::SetVisible(bool isVisible) {
    if (m_progressor) m_progressor->Object()->SetActive(isVisible);
}
void ActorAtb::SetProgressor(float value) {
    if (m_progressor) m_progressor->SetValue(value);
}
// Projects the point above the head to the screen, then into the canvas. Without a canvas or main
// camera the bar is hidden; when the conversion yields nothing it stays where it was.
void ActorAtb::OnPositionChanged(float x, float y, float z) {
    if (!m_progressor) return;
    const platform::Camera* const camera = platform::Camera::Main();
    if (!m_canvasRect || !camera) return SetVisible(false);
    const Vec3 point = camera->WorldToScreen(Vec3{x, y, z} + m_hudHeight);
    const auto place = platform::ScreenToLocal(m_canvasRect.Get(), {point.x, point.y});
    if (place) m_progressor->Object()->Rect()->SetAnchoredPosition(*place);
}

}  // namespace VelmorGames
