/*
 * Gives the hand of the battle screen its two kinds of card, both built on UIGameActorHeadView. A
 * hero card keeps one actor, listens to his events and turns his energy into a fill and a usable
 * skill; a tap in combat then runs from TryUseAbility through the UseAbility routine to the player
 * as a command. A prop card spawns a new barrier or trap for each drag and hands it over once
 * placed, keeping a count that falls again when the prop leaves. Subscriptions made in Bind end
 * with Bindings(), so their lambdas don't outlast the binding.
 */
#include "battle/hud/UIGameCardViews.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/IBattlePlayer.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/DeathNode.h"
#include "battle/behaviours/Hero.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/UIGame.h"
#include "battle/level/Barrier.h"
#include "battle/level/LevelExtension.h"
#include "battle/level/Trap.h"
#include "battle/level/ZoneManager.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/AudioManager.h"
#include "framework/util/TweenManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Tips.h"

namespace VelmorGames {

namespace {
constexpr const char* ENERGY_PULSE = "AbilityUseable";
}  // namespace

// === Heroes

void UIGameCardView::Describe(Description& d) {
    UIGameActorHeadView::Describe(d);
    // The two Optional links may be missing, so the code tests them before use. The other two are
    // used without a test and have to be present.
    d.Template("onUseAbilityPrefab", onUseAbilityPrefab, Optional).Link("objSkillUsable", objSkillUsable);
    d.Link("dtEnergyFullAnim", dtEnergyFullAnim, Optional).Link("pgrSkillEnergy", pgrSkillEnergy);
}

// The base binds first, as m_actor is read right after it. Without a Hero the method stops here,
// so no events are subscribed and the card gets no energy.
void UIGameCardView::Bind() {
    UIGameActorHeadView::Bind();
    auto* const hero = dynamic_cast<Hero*>(m_actor.Get());
    if (!hero) return m_logger.Error("Create hero faild,");
    hero->GetActorProperty()->SetStartPosition(OFF_THE_FIELD);
    hero->GetActorProperty()->SetStartRotation({});
    // A hero who already fights when the card is bound stays where he is; moving him would take
    // him off the field.
    if (!hero->IsInCombat()) {
        hero->SetPosition(OFF_THE_FIELD);
        hero->SetRotation({});
        hero->SyncAppearance();
    }
    hero->OnRecive<ActorPropertyEpChangedEvent>([this](auto& event) { OnActorPropertyEpChanged(event); })
        .EndWith(Bindings());
    hero->OnRecive<ActorPutOnEvent>([this](auto&) {
            LetGo();
            if (Status() != ActorStatus::InCombat) SetStatus(ActorStatus::InCombat);
        })
        .EndWith(Bindings());
    hero->OnRecive<ActorPutDownEvent>([this](auto&) { SetStatus(ActorStatus::Cooldown); })
        .EndWith(Bindings());
    if (IBattlePlayer* const player = Player()) {
        player->OnEvent<CostChangedEvent>()
            .Subscribe([this](const auto&) { OnCostChanged(); })
            .EndWith(Bindings());
    }
    SetSkillUsable(false);
}

// Without an actor or his numbers the cost is 0.
int UIGameCardView::ActiveCost() const {
    const ActorProperty* const numbers = m_actor ? m_actor->GetActorProperty() : nullptr;
    return numbers ? numbers->ActiveCost : 0;
}
// The time comes from the actor's death node; if a link in that chain is missing, it is 0.
int UIGameCardView::CooldownTime() const {
    const ActorBehavior* const behavior = m_actor ? m_actor->GetActorBehavior() : nullptr;
    const auto* const death = behavior ? behavior->GetDeathNode() : nullptr;
    return death ? death->GetDeathSleep() : 0;
}
bool UIGameCardView::IsRested() const {
    return m_actor && !m_actor->IsActorDied();
}
void UIGameCardView::CheckStatus() {
    if (!m_actor || !m_actor->IsInCombat()) return;
    // OnInCombat clears the usable flag, so it is kept from before SetStatus and put back
    // afterwards. Otherwise a hero with full energy would lose his skill until the next energy
    // event.
    const bool wasUsable = m_epFull;
    SetStatus(ActorStatus::InCombat);
    SetSkillUsable(wasUsable);
}
void UIGameCardView::OnInCombat() {
    UIGameActorHeadView::OnInCombat();
    SetSkillUsable(false);
}

// --- Energy and skill

void UIGameCardView::OnActorPropertyEpChanged(const ActorPropertyEpChangedEvent& event) {
    // Guards the division below. Fill and flag keep their last state then.
    if (event.MaxEP < 1) return;
    pgrSkillEnergy->SetFill(static_cast<float>(event.CurValue) / static_cast<float>(event.MaxEP));
    const Ability* const active = m_actor ? m_actor->GetAbilityByIndex(AbilityIndex::Active) : nullptr;
    // Full energy isn't enough: the active ability must also be one cast by hand. With 20000 of
    // 20000 and another use mode, the bar is full but the card stays unusable.
    SetSkillUsable(event.CurValue >= event.MaxEP && active && active->GetUseMode() == CAST_BY_HAND);
}
// A repeated true is dropped, so energy events at full don't restart the pulse. A repeated false
// goes through, which lets Bind hide the objects although m_epFull starts as false.
void UIGameCardView::SetSkillUsable(bool isUsable) {
    if (isUsable && m_epFull) return;
    m_epFull = isUsable;
    objSkillUsable->SetActive(isUsable);
    if (!dtEnergyFullAnim) return;
    dtEnergyFullAnim->Object()->SetActive(isUsable);
    if (!isUsable) return;
    const float position = GameView() ? GameView()->GetCardEnergyFullTweenPosition() : 0;
    dtEnergyFullAnim->PlayForwardById(ENERGY_PULSE);
    dtEnergyFullAnim->SetFullPosition(position);
}
// 0 stands for no pulse as well as for a pulse at its start, so it doesn't tell whether the energy
// is full; SkillUsable does.
float UIGameCardView::EnergyFullPosition() const {
    return m_epFull && dtEnergyFullAnim ? dtEnergyFullAnim->FullPosition() : 0;
}

void UIGameCardView::OnPointerClick(const platform::PointerEvent& event) {
    if (Status() != ActorStatus::InCombat) return UIGameActorHeadView::OnPointerClick(event);
    TryUseAbility();
}
// Returns true once the routine has been started, not when the skill has taken effect. A cast
// under way, a pause, a drag, a decided battle or a recorded one each refuse it without a word.
bool UIGameCardView::TryUseAbility() {
    const BattleScene* const scene = Scene();
    if (Status() != ActorStatus::InCombat || m_isCasting || GameKernel::IsPaused() || !m_actor) return false;
    if (scene && (scene->IsDragging() || scene->IsDecided())) return false;
    if (GameView() && GameView()->IsLedByRecord()) return false;
    // A tap before the energy is full opens the hero's description instead, by way of the model's
    // property.
    if (!m_epFull) {
        if (GameView()) GameView()->Model()->PickedCardDescriptionProperty.Set(m_actor.Get());
        return false;
    }
    // The command is made before the cut-in and sent after it. Without one, the hint about a
    // missing target appears only if the ability could otherwise be used at this stage.
    const ActorCommandPtr command = OrderActiveAbility(*m_actor);
    if (!command) {
        const Ability* const active = m_actor->GetAbilityByIndex(AbilityIndex::Active);
        if (active && active->CanBeUsed(AbilityStage::Operate)) ShowPrompt("UI_BATTLE_NO_TARGET_HINT");
        return false;
    }
    Start(UseAbility(command));
    return true;
}
Routine UIGameCardView::UseAbility(ActorCommandPtr command) {
    // Whatever ends this, the battle goes on.
    struct CutIn {
        // Sets the casting flag and tells the scene on entry; the destructor undoes both, even if
        // the routine is dropped during its wait. The flag is held by reference to the card's
        // member, so the card must outlive the routine's frame.
        CutIn(BattleScene* scene, Actor* actor, bool& isCasting)
            : m_scene(scene), m_actor(actor), m_isCasting(isCasting) {
            m_isCasting = true;
            if (scene) scene->OnAbilityAnimationBegin(actor);
        }
        ~CutIn() {
            m_isCasting = false;
            if (m_scene) m_scene->OnAbilityAnimationEnd(m_actor.Get());
        }
        Ref<BattleScene> m_scene;
        Ref<Actor> m_actor;
        bool& m_isCasting;
    };
    if (AudioManager* const audio = AudioManager::Instance()) audio->PlaySound("Play_audio_ui_triggerskill");
    {
        // The inner block ends the cut-in before the command goes out, so the scene hears of the
        // end first.
        const CutIn cutIn(Scene(), m_actor.Get(), m_isCasting);
        if (onUseAbilityPrefab) {  // now that the hand stands still
            SceneObject* const effect = platform::Clone(onUseAbilityPrefab.Get(), Object());
            effect->SetActive(true);
            effect->DestroyAfter(CUT_IN);
        }
        // Unscaled, because a wait in battle time would stretch or stall with the battle's speed.
        co_await UnscaledSeconds{CUT_IN};
    }
    // The player is looked up after the wait rather than carried across it.
    if (IBattlePlayer* const player = Player()) player->OnRecvCmd(command);
}

Routine UIGameCardView::ResetHero() {
    co_await Seconds{1};
    if (m_actor) m_actor->StartReviving();
}

// --- Onto the field

void UIGameCardView::OnTaken() {
    ActorAppearance* const appearance = m_actor ? m_actor->GetActorAppearance() : nullptr;
    if (appearance) appearance->SetFootEffectEnable(false);
}
// Places the waiting hero directly on a cell, without a drag. If the cell doesn't take him, he
// goes back and the card isn't locked.
void UIGameCardView::PutOn(Int2 gridPosition) {
    if (!Player()) return;
    if (!PlaceOn(gridPosition)) {
        SendBack();
        return m_logger.Error("Put actor error.");
    }
    SetLock(true);
    ShowRange(false);
    Player()->GetZoneManager()->HideGrid();
    if (BattleScene* const scene = Scene()) scene->RefreshPlaySpeed();
}

// === Props

void UIGamePropView::Describe(Description& d) {
    UIGameActorHeadView::Describe(d);
    d.Link("textLeftCount", textLeftCount);
}
void UIGamePropView::Bind() {
    UIGameActorHeadView::Bind();
    // The first status comes from the starting cost: with 10 at hand, a prop for 8 is deployable
    // and one for 12 isn't.
    SetStatus(InitialCost >= ActiveCost() ? ActorStatus::Deployable : ActorStatus::Undeployable);
    SetCounter(0);
    if (IBattlePlayer* const player = Player()) {
        player->OnEvent<CostChangedEvent>()
            .Subscribe([this](const auto&) { OnCostChanged(); })
            .EndWith(Bindings());
    }
}
// The extension's type decides what the card holds. A missing extension gives false too, so false
// alone doesn't mean a trap.
bool UIGamePropView::IsBarrier() const {
    return dynamic_cast<const LevelExtensionBox*>(Extension.get()) != nullptr;
}

// Sets count, lock and label together. With a Max of 3, a count of 1 shows x2 and 3 shows x0 and
// locks the card; a count above Max still shows x0. Without a model Max is 0, which locks the
// card.
void UIGamePropView::SetCounter(int counter) {
    m_counter = counter;
    const int most = Model() ? Model()->Max : 0;
    SetLock(m_isTableFull || counter >= most);
    textLeftCount->SetText("x" + std::to_string(std::max(most - counter, 0)));
}
void UIGamePropView::SetTableFull(bool isFull) {
    m_isTableFull = isFull;
    // The lock depends on both the full table and the count, so the same count is passed again to
    // work it out anew.
    SetCounter(m_counter);
}
bool UIGamePropView::IsDeployable() const {
    return Model() && m_counter < Model()->Max && UIGameActorHeadView::IsDeployable();
}
// Counts the props anew from the actors on the player's list rather than trusting the running
// count.
void UIGamePropView::CheckStatus() {
    IBattlePlayer* const player = Player();
    if (!player) return;
    // Comes before the loop, since Follow subscribes to each prop again. A prop followed twice
    // would be taken off the count twice when it leaves.
    m_placed.Rearm();
    int count = 0;
    for (Actor* actor : player->GetActorManager()->GetUpdateList()) {
        const bool isOwn =
            IsBarrier() ? dynamic_cast<Barrier*>(actor) != nullptr : dynamic_cast<Trap*>(actor) != nullptr;
        if (!isOwn) continue;
        Follow(*actor);
        ++count;
    }
    SetCounter(count);
}
// One subscription is tied to two ends: the next recount in CheckStatus, and the end of the card's
// binding.
void UIGamePropView::Follow(Actor& prop) {
    const platform::Subscription leaves =
        prop.OnRecive<ActorLeftEvent>([this](auto&) { SetCounter(m_counter - 1); });
    leaves.EndWith(m_placed);
    leaves.EndWith(Bindings());
}

// Spawns, sets up, starts and registers a prop, in that order. Null comes back without a player,
// when spawning fails, or when the extension is neither kind.
Actor* UIGamePropView::SpawnActor() {
    IBattlePlayer* const player = Player();
    if (!player) return nullptr;
    Actor* prop = nullptr;
    if (IsBarrier()) {
        Barrier* const barrier = player->SpawnBarrier();
        if (!barrier) return nullptr;
        barrier->SetActorRace(ActorRace::Red);
        prop = barrier;
    } else if (const auto* extension = dynamic_cast<const LevelExtensionTrap*>(Extension.get())) {
        Trap* const trap = player->SpawnTrap();
        if (!trap) return nullptr;
        const std::optional<TrapParam> param = TrapParam::Of(*extension);
        // The trap has been spawned by now, so it is given back before leaving.
        if (!param) {
            player->RecycleActor(trap);
            return nullptr;
        }
        trap->SetParam(nullptr, *param);
        prop = trap;
    }
    if (!prop) return nullptr;
    prop->GetActorProperty()->ActiveCost = ActiveCost();
    prop->Start();
    player->RegisterActor(prop);
    return prop;
}

const char* UIGamePropView::HowToPlay() const {
    return IsBarrier() ? "UI_BATTLE_BARRIER_HINT" : "UI_BATTLE_TRAP_HINT";
}
void UIGamePropView::OnTaken() {
    m_actor = SpawnActor();
}
// Traps pass here on any cell. A barrier needs the zone manager's path test, and is refused if
// there is no zone manager.
bool UIGamePropView::TestAvailable(Int2 point) {
    if (!IsBarrier()) return true;
    ZoneManager* const zones = Player() ? Player()->GetZoneManager() : nullptr;
    return zones && zones->PathTest(point);
}
void UIGamePropView::OnDragged(bool isPlaced, bool isRefused) {
    if (isPlaced) return OnPlaced();
    if (isRefused) ShowPrompt("UI_BATTLE_LINE_BLOCKED_HINT");
    // The card lets go of the prop before recycling it, so m_actor doesn't point to one that was
    // given back.
    Actor* const prop = m_actor.Get();
    m_actor = nullptr;
    if (prop && Player()) Player()->RecycleActor(prop);
}
// Needs a prop in m_actor. Follow doesn't count the prop itself, hence the step up at the end: a
// count of 1 becomes 2, and 1 again when the prop leaves.
void UIGamePropView::OnPlaced() {
    Follow(*m_actor);
    m_actor = nullptr;
    SetStatus(ActorStatus::Cooldown);
    SetCounter(m_counter + 1);
}
void UIGamePropView::PutOn(Int2 gridPosition) {
    if (!Extension || !Player()) return;
    m_actor = SpawnActor();
    if (!m_actor) return;
    const bool isPlaced = PlaceOn(gridPosition);
    ShowRange(false);
    Player()->GetZoneManager()->HideGrid();
    if (BattleScene* const scene = Scene()) scene->RefreshPlaySpeed();
    // Ends like a drag: a placed prop is counted, one that didn't fit is recycled. Passing false
    // for isRefused leaves out the hint.
    OnDragged(isPlaced, false);
}

}  // namespace VelmorGames
