/*
 * Takes a hero from its card to the field and off it again. SetSpawnInfo hands the card's values
 * to the components, PutOn deploys the hero where it stands, and OnFixedUpdate counts down until
 * OnActorPutOnCallback marks it as in combat. PutOff undoes this on withdrawal and on death alike.
 * The kinds of hero at the end differ in their behaviour, and one also in how it is deployed.
 */
#include "battle/behaviours/Hero.h"

#include "battle/abilities/Ability.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorItem.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/HeroAppearance.h"
#include "battle/behaviours/HeroBehavior.h"
#include "battle/level/Spawner.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/MathUtil.h"
#include "session/model/Card.h"

namespace VelmorGames {
namespace {

constexpr int DEPLOYING_TIME = 500;  // ms until it fights

}  // namespace

bool Hero::Initialize() {
    // The chain stops at the first part that fails, and the avatar is restored only when all of
    // them have been made.
    const bool isMade = Actor::Initialize() && InitAbility() && InitItem() && InitFetter() && InitStatus() &&
                        InitZone() && InitVision() && InitHud() && InitCollision() && InitReport();
    if (isMade) RestoreAvatar();
    return isMade;
}

bool Hero::InitAppearance() {
    return PutAppearance<HeroAppearance>();
}

bool Hero::InitBehavior() {
    return PutBehavior<HeroBehavior>();
}

ActorLayer Hero::GetActorLayer() const {
    return static_cast<ActorLayer>(GetActorTemplate()->Layer);
}

// Writes to the components without checking them, so they have to exist before a card is given.
// The higher of the two qualities counts: 3 and 5 give 5.
void Hero::SetSpawnInfo(std::shared_ptr<Card> card) {
    m_spawnInfo = std::move(card);
    if (!m_spawnInfo) return;
    m_actorProperty->OnQualityUp(0, std::max(m_spawnInfo->Quality(), m_spawnInfo->MindLinkQuality()));
    m_actorProperty->OnLevelUp(0, m_spawnInfo->ELevel());
    m_actorItem->OnEquipChanged();
    m_actorFetter->InitMateGroup(*m_spawnInfo);
    m_actorAbility->OnSpawnInfoChanged();
}

void Hero::OnPlayReady() {
    Actor::OnPlayReady();
    // m_putting covers the first 500 ms, in which the hero isn't marked as in combat yet.
    if (m_putting > 0 || IsInCombat()) return;  // put down while the battle was about to begin
    SetPosition(OnGround(*this, GetStartPosition()));
    SetRotation(GetStartRotation());
    SyncAppearance();
}

// --- On the field and off it

void Hero::PutOn(int vpos) {
    MoveActor(*this, GetPosition());
    m_actorZone->SetVpos(vpos);
    m_actorCollision->SetVpos(vpos);
    PlayEffectThere(*this, GameDefines::EFFECT_CFGID_BIRTH01);
    m_actorAppearance->PlayBornAnimation(nullptr);
    if (Spawner* const spawner = GetSpawner()) spawner->OnActorPutOn(this);
    ActorPutOnEvent event;
    FireEvent(event);
    m_putting = DEPLOYING_TIME;
}

void Hero::OnFixedUpdate(int time, int delta) {
    // In ticks of 33 ms, 5 ms are left after fifteen and the sixteenth starts the fight. As this
    // comes before the base update, that update already finds the hero in combat.
    if (m_putting >= 1) {
        m_putting -= delta;
        if (m_putting <= 0) {
            m_putting = 0;
            OnActorPutOnCallback();
        }
    }
    Actor::OnFixedUpdate(time, delta);
}

void Hero::OnActorPutOnCallback() {
    m_actorProperty->SetInCombat(true, static_cast<float>(GetActorManager()->GetTime()));
    m_actorAppearance->SetFootEffectEnable(true);
}

void Hero::PutOff(bool isDied) {
    // Drops a deployment that is still counting down, which would otherwise put the hero in combat
    // while it is off the field.
    m_putting = 0;
    m_actorStatus->StopDamageOverTime();
    SetPosition(-100, -2000, -100);
    SetRotation(0, 0, 0);
    SyncAppearance();
    ActorPutDownEvent event;
    event.IsActorDied = isDied;
    // Listeners find the hero already moved away, but its appearance and property not yet told.
    FireEvent(event);
    m_actorAppearance->OnMasterPutDown();
    m_actorProperty->OnMasterPutDown();
}

void Hero::OnActorDied(Actor* killer) {
    // The base runs first, while the hero is still where it died; PutOff moves it away.
    Actor::OnActorDied(killer);
    PutOff(true);
}

void Hero::OnActorRevived() {
    m_actorProperty->OnMasterRevived();
    Actor::OnActorRevived();
}

// --- Heroes of their own kind

bool HeroJiXieWuShi::InitBehavior() {
    return PutBehavior<HeroJiXieWuShiBehavior>();
}

bool HeroJiXieZhaoHuanShi::InitBehavior() {
    return PutBehavior<HeroJiXieZhaoHuanShiBehavior>();
}

bool HeroSunWuKong::InitBehavior() {
    return PutBehavior<HeroSunWuKong_Behavior>();
}

void HeroSunWuKong::PutOn(int vpos) {
    // The hero is deployed first, and the yaw is then taken from where it stands. Without the
    // ability or a target it keeps its rotation; with one, only the yaw changes.
    Hero::PutOn(vpos);
    Ability* const ability = GetAbilityByIndex(AbilityIndex::Passive2);
    const Actor* const target = ability ? ability->FindBestTarget() : nullptr;
    if (!target) return;
    const Vec3 rotation = GetRotation();
    SetRotation(rotation.x, MathUtil::CalcAngleYaw(target->GetPosition() - GetPosition()), rotation.z);
    SyncRotation();
}

}  // namespace VelmorGames
