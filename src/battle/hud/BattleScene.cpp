/*
 * Joins a running battle to what the player sees, hears and touches. The player's start subscribes
 * to input, pause and summoning, all tied to m_battle, and its stop ends them and clears the state
 * of the round. A cut-in, a drag, a pick and an open description each have a claim on the pace,
 * and ApplyTimeScale turns them into one time scale. A tap takes two steps: an actor is found when
 * the finger goes down and checked again when it goes up. Boss warnings wait in a list until play
 * allows one to be shown.
 */
#include "battle/hud/BattleScene.h"

#include "battle/IBattlePlayer.h"
#include "battle/actors/ActorProxy.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleSettings.h"
#include "battle/hud/BattleStage.h"
#include "battle/hud/FieldView.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameExtras.h"
#include "battle/hud/UIGameFinished.h"
#include "battle/level/Barrier.h"
#include "battle/level/Spawner.h"
#include "battle/level/Trap.h"
#include "battle/level/Treasure.h"
#include "battle/level/ZoneManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/AudioManager.h"
#include "framework/services/InputManager.h"
#include "platform/physics/Physics.h"
#include "platform/store/Store.h"
#include "platform/time/Time.h"
#include "platform/ui/Canvas.h"
#include "session/interfaces/SceneFlow.h"
#include "session/net/NetManager.h"
#include "session/net/NetStateChangedEvent.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/Tips.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {

namespace {
constexpr int CRYSTAL_SHAKES = 4;
constexpr int SINGLED_OUT_EFFECT = 100003;
constexpr float SLOW_MOTION = 0.1f;
// Speed 1 runs at 1.2, each further one half faster.
constexpr float NORMAL = 1.2f, FASTER = 0.5f;
// Pieces stand at the front of their cells, what a ray meets of them in the middle.
constexpr Vec3 FROM_THE_FRONT{0, 0, 0.25f};
}  // namespace

IBattlePlayer* BattleScene::Player() const {
    return dynamic_cast<IBattlePlayer*>(GamePlayerObject());
}
BattleSettings* BattleScene::Settings() const {
    const IGamePlayer* const player = GamePlayerObject();
    return player ? dynamic_cast<BattleSettings*>(player->Settings().get()) : nullptr;
}

void BattleScene::Describe(Description& d) {
    Scene::Describe(d);
    VELMOR_LINKS(d, masterCanvas, objectRoot);
    d.Link("stage", m_stage).Link("field", m_field);
}

// --- From the scene's beginning to its end

void BattleScene::KernelLoaded() {
    Scene::KernelLoaded();
    // Tied to the scene and not to m_battle, so it outlives a single round.
    OnEvent<NetStateChangedEvent>()
        .Subscribe([](const NetStateChangedEvent& event) {
            // At an Error a fresh login follows by itself, and the battle still counts.
            if (event.ServerType != ServerType::Login || event.ServerState != ServerState::Blocked) return;
            ShowPrompt(HintSign::Offline, "UI_BATTLE_SESSION_LOST");
            NetManager::Instance()->Logout(false);
            SceneFlow::Current().OpenEntry();
        })
        .EndWith(Disposer());
}

void BattleScene::OnGamePostLoad() {
    Scene::OnGamePostLoad();
    const BattleSettings* const settings = Settings();
    if (m_gameView && settings) m_gameView->InitCards(settings->CostInitial);
    ApplyTimeScale();
}

void BattleScene::OnGamePlayerStart() {
    Scene::OnGamePlayerStart();
    // OnGamePlayerStop disposes of m_battle, so it is made ready again before the subscriptions
    // below are tied to it.
    m_battle.Rearm();
    InputManager::onLButtonDown.Subscribe([this](const Vec3& point) { OnLButtonDown(point); })
        .EndWith(m_battle);
    InputManager::onLButtonUp.Subscribe([this](const Vec3& point) { OnLButtonUp(point); }).EndWith(m_battle);
    // A cut-in holds the game as well, but the caster has to move on the stage, so that pause
    // doesn't still it.
    GameKernel::Instance()
        ->OnPause.Subscribe([this](bool isPaused) { m_stage->SetStill(isPaused && !m_cutIn.IsHeld()); })
        .EndWith(m_battle);
    // A tap that takes its time is a tap all the same.
    InputManager::onMultiTouchEnd.Subscribe([this](int) { OnLButtonUp({}); }).EndWith(m_battle);
    IBattlePlayer* const player = Player();
    if (MonsterSpawner* const monsters = player ? player->GetMonsterSpawner() : nullptr) {
        // OnActorDied counts summoned monsters too; without one more in the total for each, the
        // dead could outnumber it.
        monsters
            ->OnRecive<ActorSummonEvent>([this](ActorSummonEvent&) {
                if (m_gameView) m_gameView->Change(&UIGameViewModel::TotalMonsterProperty, 1);
            })
            .EndWith(m_battle);
    }
    if (AudioManager* const audio = AudioManager::Instance()) audio->PlayMusic(GameDefines::COMBAT_BGM);
    if (m_gameView) m_gameView->PlayStartAnimation();
}

void BattleScene::OnGamePlayerPlaying(int time, int delta) {
    Scene::OnGamePlayerPlaying(time, delta);
    m_cameraMgr.OnUpdate(time, delta);
    OnBattlePlaying.Raise(time, delta);
    const IBattlePlayer* const player = Player();
    if (player && m_gameView && m_gameView->Model())
        m_gameView->Model()->PlayingTimeProperty.Set(player->GameTime());
    ShowBossWarning();
}

void BattleScene::OnGamePlayerStop() {
    Scene::OnGamePlayerStop();
    // Comes first, so that the releases below no longer reach the pause handler.
    m_battle.Dispose();
    m_cutIn.Release();
    m_question.Release();
    m_waitsSince = 0;
    m_bossWarnings.clear();
    m_nextWarning = 0;
    m_isDragging = m_isSlow = false;
    m_field->Clear();
    // The scale belongs to the whole application and would go on into the next scene.
    platform::Time::SetScale(1);
    AudioManager* const audio = AudioManager::Instance();
    if (audio && !KeepsMusic()) audio->StopMusic(GameDefines::COMBAT_BGM);
}
bool BattleScene::KeepsMusic() const {
    const BattleSettings* const settings = Settings();
    // The one duplicate whose music is left playing at the result and at the stop.
    return settings && settings->DuplicateId == SILENT_DUPLICATE;
}
void BattleScene::OnShowGameResult() {
    AudioManager* const audio = AudioManager::Instance();
    if (audio && !KeepsMusic()) audio->StopMusic(GameDefines::COMBAT_BGM);
}

void BattleScene::SetGameView(UIGameView* view) {
    m_gameView = view;
    m_stage->SetGameView(view);
    if (!view || !view->Model()) return;
    view->Model()
        ->PickedCardProperty
        .Subscribe([this](Actor* picked) {
            // Null when nobody is picked any more; SlowDown then looks whether a drag or a
            // description still wants slow motion.
            m_cameraMgr.Outline(picked);
            SlowDown();
        })
        .EndWith(view->Disposer());
    view->Model()
        ->PickedCardDescriptionProperty.Subscribe([this](Actor*) { SlowDown(); })
        .EndWith(view->Disposer());
}

SceneObject* BattleScene::GetAttachRoot() {
    if (m_gameView) return m_gameView->AttachRoot();
    return masterCanvas ? masterCanvas->Object() : Object();
}
bool BattleScene::BindMainCamera(SceneObject* object) {
    m_cameraMgr.Bind(object);
    return true;
}

// --- Time

void BattleScene::ApplyTimeScale() {
    // A cut-in goes before everything else and runs at 1.2, whatever the chosen speed and even
    // with slow motion asked for. Otherwise speed 3 gives 1.2 + 2 * 0.5 = 2.2, and slow motion 0.1
    // at whatever speed.
    if (m_cutIn.IsHeld()) return platform::Time::SetScale(NORMAL);
    platform::Time::SetScale(m_isSlow ? SLOW_MOTION : NORMAL + static_cast<float>(m_gameSpeed - 1) * FASTER);
}
// While somebody is dragged, picked or described.
void BattleScene::SlowDown() {
    const UIGameViewModel* const game = m_gameView ? m_gameView->Model() : nullptr;
    // Worked out from all three each time, so that letting go of one doesn't end the slow motion
    // another still needs.
    m_isSlow = m_isDragging ||
               (game && (game->PickedCardProperty.Value() || game->PickedCardDescriptionProperty.Value()));
    ApplyTimeScale();
}
void BattleScene::RefreshPlaySpeed() {
    // Unlike SlowDown this doesn't ask for picks and descriptions: slow motion ends even if one is
    // open.
    m_isSlow = false;
    ApplyTimeScale();
}
void BattleScene::SetPlaySpeed(int speed) {
    m_gameSpeed = speed;
    // Dropping the pick can run SlowDown through its subscription, so the new speed is set before
    // it. The scale is applied again below for the case that nobody was picked.
    OnPickNoActor();
    platform::Store::SetInt(GameDefines::PREFS_PLAYER_BATTLE_SPEED, speed);
    m_isSlow = m_isDragging;  // by another finger
    ApplyTimeScale();
}

void BattleScene::OnActorDragBegin(AreaType areaType) {
    m_isDragging = m_isSlow = true;
    platform::Audio::PlayTouch("lift", "hero");
    ApplyTimeScale();
    IBattlePlayer* const player = Player();
    if (ZoneManager* const zones = player ? player->GetZoneManager() : nullptr)
        zones->ShowValidGrid(areaType);
}
void BattleScene::OnActorDragEnd() {
    IBattlePlayer* const player = Player();
    if (ZoneManager* const zones = player ? player->GetZoneManager() : nullptr) zones->HideGrid();
    m_field->SetTarget({});
    platform::Audio::PlayTouch("drop", "hero");
    m_isDragging = false;
    RefreshPlaySpeed();
}

void BattleScene::OnAbilityAnimationBegin(Actor* actor) {
    m_cameraMgr.Show(true, {actor});
    if (actor) actor->AppendEffect(SINGLED_OUT_EFFECT);
    OnPickNoActor();
    // Should the pause be told from within HoldGame, m_cutIn isn't held yet and the pause handler
    // stills the stage. The next line undoes that, and the time scale follows once the hold is in
    // place.
    m_cutIn = GameKernel::HoldGame();
    m_stage->SetStill(false);  // whoever casts shows it
    ApplyTimeScale();
}
void BattleScene::OnAbilityAnimationEnd(Actor* actor) {
    // Released before the scale is applied, which would otherwise stay at the cut-in's 1.2.
    m_cutIn.Release();
    m_cameraMgr.Show(false, {actor});
    ApplyTimeScale();
}

// --- What happens on the field

void BattleScene::OnBattleStateChanged(BattleState /*prevState*/, BattleState nextState) {
    m_battleState = nextState;
    if (nextState == BattleState::Resettlement) return TellWhyItWaits();
    if (nextState != BattleState::Settlement) return;
    // Set directly and not by SetPlaySpeed, which would store it in place of the speed the player
    // chose.
    m_gameSpeed = 1;
    OnPickNoActor();
    RefreshPlaySpeed();
}
// The result is sent again and again, until nobody looks for the server any more or the player has had enough.
// Whoever is asked while the server comes back needs no answer: the result is sent.
void BattleScene::TellWhyItWaits() {
    constexpr float PATIENCE = 20;  // seconds: more than one answer may get lost
    const NetManager* const net = NetManager::Instance();
    const bool isOver = net && net->State() == NetManager::NetState::Pending;
    const float now = platform::Time::Real().Seconds();
    // Zero means that no wait has begun, so the first failure starts the clock. If that is at 100
    // s, one at 110 s shows the hint, and one at 120 s asks the player.
    if (m_waitsSince <= 0) m_waitsSince = now;
    if (!isOver && now - m_waitsSince < PATIENCE) return ShowPrompt(HintSign::Offline, "NETWORK_LOST");
    // Attempts may go on failing behind an open popup; they must not pile up more of them.
    if (HasPopup()) return;
    if (isOver) return ShowNotice("NETWORK_UNREACHABLE", [] { SceneFlow::Current().OpenEntry(); });
    // The game stands while the question is open; the answer releases it, and OnGamePlayerStop
    // does if no answer comes.
    m_question = GameKernel::HoldGame();
    AskPopup<UIPopupConfirmViewModel>(
        [net](UIPopupConfirmViewModel& popup) {
            popup.TitleTextID = LanguageManager::TITLE_REMINDER;
            popup.ContentTextKey = "UI_BATTLE_RESULT_WAITS";
            popup.ComesUnasked = true;
            // Coming back online answers Cancel, which goes the same way as the player's own: the
            // hold is released and the battle stays open.
            if (net) WhenReconnected(popup, [&popup] { AnswerPopup(popup, DialogResult::Cancel); });
        },
        [this](DialogResult result) {
            m_question.Release();
            // A player who wants to go on waiting is spared the question for another 20 seconds.
            m_waitsSince = 0;
            if (result == DialogResult::OK)
                SceneFlow::Current().OpenLobby(GameFinishedRules::WayBack(Settings()));
        })
        .EndWith(m_battle);
}
void BattleScene::OnCrystalHurt() {
    m_cameraMgr.BeginShake(CRYSTAL_SHAKES);
    platform::Audio::PlayTouch("crystal", "hurt");
    if (!m_gameView) return;
    // A monster that got through is done with like a dead one, so it counts toward the total; the
    // other number goes down by one.
    m_gameView->Change(&UIGameViewModel::MonsterDiedCountProperty, 1);
    m_gameView->Change(&UIGameViewModel::MonsterMissedCountProperty, -1);
}
void BattleScene::OnActorDied(Actor* died, Actor* /*killer*/) {
    if (!m_gameView) return;
    // Also one that was summoned: it has been added to the total.
    if (dynamic_cast<const Creep*>(died)) m_gameView->Change(&UIGameViewModel::MonsterDiedCountProperty, 1);
    if (const auto* const treasure = dynamic_cast<const Treasure*>(died)) {
        EmitDropCost(treasure->GetPosition(), treasure->RewardCost());
    }
}
void BattleScene::OnRemainingHeroCountChanged(int remaining) {
    if (m_gameView && m_gameView->Model()) m_gameView->Model()->RemainingHeroProperty.SetAndNotify(remaining);
}
void BattleScene::EmitDropCost(const Vec3& position, int value) {
    if (m_gameView) m_gameView->EmitDropCost(position, value);
}

void BattleScene::AddBossWarning(int time, int configId) {
    m_bossWarnings.push_back({time, configId});
}
void BattleScene::ShowBossWarning() {
    constexpr int BREATH = 500;  // ms of play between two of them: the first one's screen has gone by then
    const IBattlePlayer* const player = Player();
    const int time = player ? player->GameTime() : 0;
    // Slow motion at 0.1 holds a warning back, while speed 1 with its 1.2 lets it through. The
    // warning isn't lost: it stays in the list for a later frame.
    if (time <= 0 || m_battleState != BattleState::Playing || platform::Time::Scale() < 1) return;
    const auto due = std::find_if(m_bossWarnings.begin(), m_bossWarnings.end(),
                                  [&](const BossWarning& warning) { return warning.m_time <= time; });
    if (due == m_bossWarnings.end() || time < m_nextWarning) return;
    // Set even if the screen doesn't open: a try at 30'000 is followed by the next at 30'500 at
    // the earliest, for the same warning or another.
    m_nextWarning = time + BREATH;
    const bool isOpening = OpenScreen<UIGameBossWarningViewModel>([&](UIGameBossWarningViewModel& model) {
        model.ShowTime = due->m_time;
        model.CardConfigId = due->m_configId;
    });
    // One that couldn't be shown stays and is tried again.
    if (isOpening) m_bossWarnings.erase(due);
}

// --- Who is tapped

Actor* BattleScene::PickupActor(const Vec3& point) const {
    if (!m_cameraMgr.IsValid()) return nullptr;
    const platform::Ray ray = m_cameraMgr.ScreenPointToRay({point.x, point.y});
    const auto hit = platform::Physics::RayCast(ray.m_origin + FROM_THE_FRONT, ray.m_direction,
                                                PICKUP_RAY_LENGTH, PICK_LAYERS);
    if (!hit || !hit->m_object) {
        m_logger.Log(hit ? "==BattleScene PickupActor hitInfo.collider is null"
                         : "==BattleScene PickupActor not Raycast");
        return nullptr;
    }
    // What is hit may be a part below the actor's object, so the proxy is looked for upwards.
    const auto* const proxy = hit->m_object->InParents<ActorProxy>();
    if (!proxy) m_logger.Log("==BattleScene PickupActor proxy is null");
    Actor* const actor = proxy ? proxy->GetActor() : nullptr;
    if (actor) m_logger.LogFormat("==BattleScene PickupActor [{0}]", actor->GetActorId());
    return actor && IsOnField(*actor) ? actor : nullptr;
}
bool BattleScene::IsOnField(const Actor& actor) const {
    const bool isProp = dynamic_cast<const Barrier*>(&actor) || dynamic_cast<const Trap*>(&actor);
    if (!isProp) return actor.IsInCombat();
    // They never enter combat, which would make them targets.
    const ZoneManager* const zones = Player() ? Player()->GetZoneManager() : nullptr;
    const Int2 cell = actor.GetZonePosition();
    // IsValidZone has to come before UnitAt, so that no cell outside the grid is looked up. A
    // piece whose cell is free, or that has died, doesn't count as on the field.
    return zones && zones->IsValidZone(cell) && zones->UnitAt(cell).IsOccupied && !actor.IsActorDied();
}
void BattleScene::OnLButtonDown(const Vec3& point) {
    // Lifting the finger needs no such check: without an actor from here it just drops the current
    // pick.
    if (m_battleState == BattleState::Playing) m_picked = PickupActor(point);
}
void BattleScene::OnLButtonUp(const Vec3& /*point*/) {
    if (!m_gameView) return;
    // He may have fallen under the finger.
    Actor* const picked = m_picked && IsOnField(*m_picked) ? m_picked.Get() : nullptr;
    m_picked = nullptr;
    // A tap on nothing clears the pick. One on an actor without panels, such as a monster, leaves
    // the pick as it was.
    if (!picked || HasPanels(*picked)) m_gameView->Pick(picked);
}
bool BattleScene::HasPanels(Actor& actor) const {
    return dynamic_cast<Hero*>(&actor) || dynamic_cast<Barrier*>(&actor) || dynamic_cast<Trap*>(&actor);
}
void BattleScene::OnPickNoActor() {
    // A finger still down would otherwise pick its actor when it is lifted.
    m_picked = nullptr;
    if (m_gameView) m_gameView->Pick(nullptr);
}

}  // namespace VelmorGames
