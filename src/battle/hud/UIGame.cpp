/*
 * Runs the battle screen: counters, the hand of cards, the picked actor, pause and automatic play.
 * Bind ties the view model's properties and the player's events to the widgets, so most changes
 * reach the screen as notifications; in the arena OnUpdate reads the cost from the player instead.
 * InitCards has to run before cards react to cost or to a full table, which m_inited guards.
 * Buttons go the other way, from the view to the active player, and the mode in the view model
 * decides which masks and controls are shown.
 */
#include "battle/hud/UIGame.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/IBattlePlayer.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/Hero.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/CostCollector.h"
#include "battle/hud/PromptManager.h"
#include "battle/hud/UIGameCardViews.h"
#include "battle/level/LevelExtension.h"
#include "battle/level/Spawner.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/util/Format.h"
#include "platform/app/Application.h"
#include "platform/graphics/Camera.h"
#include "platform/motion/Tween.h"
#include "platform/store/Store.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Toggle.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {

namespace {
constexpr int PAUSE_TITLE = 101000060, PAUSE_TEXT = 101000061;
constexpr int LAST_THAT_CANT_BE_LEFT = 510001;  // the first battles of a new player

// Asked anew at each use and may be null, so callers check it before they act.
IBattlePlayer* Player() {
    return GameManager::GetActivePlayer<IBattlePlayer>();
}
}  // namespace

UIGameView* UIGameController::GetGameView() const {
    return dynamic_cast<UIGameView*>(GetBindView());
}

void UIGameView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, attachRoot, transCardGrid, tmpMyHealth, missedGroup, textMissed, tmpMonsterDied,
                 tmpMonsterTotal, pgrMonsterDied, tmpTotalCost, pgrTotalCost, objLeftHerosBg, tmpLeftHeros,
                 objAutoFightMask, objReplayMask, objAutoButton, toggleAuto, objStatus, hand, objBloodShank,
                 objCostRoot, tmpTimer, startBanner);
    // The name objCostRoot serves two links: the object itself, which swells when cost arrives,
    // and the collector on it, which sends the flight.
    d.Link("crystal", m_crystal).Link("objCostRoot", m_collector).Link("prompts", m_prompts);
    d.Template("cardPrefab", cardPrefab).Template("propPrefab", propPrefab);
    d.Handler("OnClick_Pause", &UIGameView::OnClick_Pause)
        .Handler("OnClick_TakeOver", &UIGameView::OnClick_TakeOver);
    d.Handler("OnToggle_AutoMode", &UIGameView::OnToggle_AutoMode);
}

void UIGameView::Bind() {
    UIScreenView::Bind();
    UIGameViewModel& model = *Model();
    model.MonsterDiedCountProperty.Subscribe([this](int) { ShowMonsters(); }).EndWith(Bindings());
    model.TotalMonsterProperty.Subscribe([this](int) { ShowMonsters(); }).EndWith(Bindings());
    model.TotalCostProperty.Subscribe([this](float cost) { ShowCost(cost); }).EndWith(Bindings());
    model.CrystalHealthProperty
        .Subscribe([this](int health) { tmpMyHealth->SetText(std::to_string(health)); })
        .EndWith(Bindings());
    model.MonsterMissedCountProperty
        .Subscribe([this](int missed) {
            textMissed->SetText(std::to_string(missed));
            // The count of missed monsters is kept as a negative number: at 0 the group is hidden,
            // and at -2 it shows "-2" and the screen flashes.
            missedGroup->SetActive(missed < 0);
            if (missed < 0) BloodFlash();
        })
        .EndWith(Bindings());
    model.RemainingHeroProperty.Subscribe([this](int remaining) { OnRemainingHeroChanged(remaining); })
        .EndWith(Bindings());
    model.PlayingTimeProperty.Subscribe([this](int time) { OnPlayingTimeChanged(time); }).EndWith(Bindings());
    // Picked and described actors are separate properties, but a change of either renews the watch
    // on both.
    for (Property<Actor*>* const shown : {&model.PickedCardProperty, &model.PickedCardDescriptionProperty})
        shown->Subscribe([this](Actor*) { FollowPicked(); }).EndWith(Bindings());
    // The arena offers the automatic switch and other battles the status; a replay has neither.
    objAutoButton->SetActive(IsArena() && model.AutoMode != AutoMode::Replay);
    objStatus->SetActive(!IsArena() && model.AutoMode != AutoMode::Replay);
    objBloodShank->Object()->SetActive(false);
    startBanner->SetActive(false);
    // Ends with the bindings, so a view that is no longer bound does not touch its cards when the
    // game pauses.
    GameKernel::Instance()
        ->OnPause.Subscribe([this](bool isPaused) { SetHandStill(isPaused); })
        .EndWith(Bindings());
    FollowBattle();
}
void UIGameView::FollowBattle() {
    IBattlePlayer* const player = Player();
    // Without a player there are no events to follow, and the counters live on the view model
    // alone.
    if (!player) return;
    player->OnEvent<CostChangedEvent>()
        .Subscribe([this](const CostChangedEvent& event) { ShowCost(event.CurrentCost); })
        .EndWith(Bindings());
    player->OnEvent<CrystalHealthChangedEvent>()
        .Subscribe([this](const CrystalHealthChangedEvent& event) {
            // Health can be reported below zero after a heavy blow; the player sees 0.
            tmpMyHealth->SetText(std::to_string(std::max(event.Current, 0)));
        })
        .EndWith(Bindings());
}
// Brings masks, hand, crystal and toggle in line with the mode. In a replay the hand and the
// crystal give way to the replay mask; Trusted shows its own mask and leaves both in place.
void UIGameView::DoArrange() {
    UIScreenView::DoArrange();
    objAutoFightMask->SetActive(Model()->AutoMode == AutoMode::Trusted);
    objReplayMask->SetActive(Model()->AutoMode == AutoMode::Replay);
    hand->SetActive(Model()->AutoMode != AutoMode::Replay);
    m_crystal->SetActive(Model()->AutoMode != AutoMode::Replay);
    toggleAuto->SetSilently(Model()->AutoMode == AutoMode::Trusted);
}
// A side of the arena tells of gains alone, and of whole points.
void UIGameView::OnUpdate() {
    UIScreenView::OnUpdate();
    PlaceCrystal();
    const IBattlePlayer* const player = IsArena() ? Player() : nullptr;
    // Outside the arena `player` stays null, so this polling is the arena's alone. Before
    // InitCards there are no cards to tell.
    if (!player || !m_inited) return;
    ShowCost(player->TotalCost());
    for (const auto& card : cardThumbs) {
        if (card) card->OnCostChanged();
    }
}

// On the table's rim, wherever that lies in a window of this shape, but not behind the hand.
void UIGameView::PlaceCrystal() {
    constexpr float MIDDLE = 3.5f, RIM = -0.45f, ABOVE_THE_HAND = 491;
    const Int2 size = platform::Application::ScreenSize();
    // The crystal is placed again just when the window's size changes.
    if (size == m_placedFor) return;
    m_placedFor = size;
    Vec2 place = UIMainCanvas::ScenePointToLocalPointInRectangle({MIDDLE, 0, RIM});
    // Canvas heights count from the middle, hence the half: with a view 1920 high the lowest place
    // is 491 - 960 = -469, and a rim that falls below it is lifted to that.
    place.y = std::max(place.y, ABOVE_THE_HAND - Object()->Rect()->Size().y / 2);
    m_crystal->Rect()->SetAnchoredPosition(place);
}
// A replay is led by the record everywhere, Trusted only outside the arena. With no view model the
// mode counts as Manual, so the answer is no.
bool UIGameView::IsLedByRecord() const {
    const AutoMode mode = Model() ? Model()->AutoMode : AutoMode::Manual;
    return mode == AutoMode::Replay || (mode == AutoMode::Trusted && !IsArena());
}

// --- Counters

void UIGameView::ShowCost(float cost) {
    // The number shows whole points and the bar the part of the next one: 3.75 gives "3" and a bar
    // three quarters full.
    const float whole = std::floor(cost);
    tmpTotalCost->SetText(std::to_string(static_cast<int>(whole)));
    pgrTotalCost->SetFill(cost - whole);
}
void UIGameView::ShowMonsters() {
    const int died = Model()->MonsterDiedCountProperty.Value(), total = Model()->TotalMonsterProperty.Value();
    tmpMonsterDied->SetText(std::to_string(died));
    tmpMonsterTotal->SetText(std::to_string(total));
    // With no monsters known yet the bar keeps its fill, which avoids dividing by zero.
    if (total >= 1) pgrMonsterDied->SetFill(static_cast<float>(died) / static_cast<float>(total));
}
void UIGameView::OnPlayingTimeChanged(int millisecond) {
    // Whole seconds, rounded down: 125900 ms become 125 s and read "02:05". Minutes run on past
    // 59, as there are no hours.
    const int seconds = millisecond / 1000;
    tmpTimer->SetText(Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60));
}
void UIGameView::BloodFlash() {
    objBloodShank->Object()->SetActive(true);
    objBloodShank->SetAlpha(0.5f);
    // Runs on real time, so the flash fades at the same pace whatever the game's speed.
    platform::Tween::To(objBloodShank.Get(), platform::TweenProperty::Alpha, 0, 0.5f).IgnoreTimeScale();
}
void UIGameView::OnRemainingHeroChanged(int remaining) {
    tmpLeftHeros->SetText(std::to_string(remaining));
    objLeftHerosBg->SetActive(remaining > 0);
    // Cards are told of a full table once the hand is dealt. They are full at exactly 0 remaining,
    // and a later rise frees them again.
    if (!m_inited) return;
    for (const auto& card : cardThumbs) {
        if (card) card->SetTableFull(remaining == 0);
    }
}
// Takes a pointer to one of the view model's int properties, so one method serves the different
// counters. The new value goes through Set, the property's own way in; a negative delta counts
// down.
void UIGameView::Change(Property<int> UIGameViewModel::* counter, int delta) {
    if (!Model()) return;
    Property<int>& count = Model()->*counter;
    count.Set(count.Value() + delta);
}

// --- Who is picked

void UIGameView::Pick(Actor* actor) {
    if (!Model()) return;
    Model()->PickedCardProperty.Set(actor);
    Model()->PickedCardDescriptionProperty.Set(actor);
}
// Another one may be described than is picked: the panels close when either leaves.
void UIGameView::FollowPicked() {
    // Watches on the actors picked before are dropped first; otherwise putting down an earlier one
    // would close the panels of the present one.
    m_pickedLeaves.Rearm();
    for (Actor* const actor :
         {Model()->PickedCardProperty.Value(), Model()->PickedCardDescriptionProperty.Value()}) {
        if (!actor) continue;
        actor->OnRecive<ActorPutDownEvent>([this](auto&) { Pick(nullptr); }).EndWith(m_pickedLeaves);
        actor->OnRecive<ActorLeftEvent>([this](auto&) { Pick(nullptr); }).EndWith(m_pickedLeaves);
    }
}

// --- The hand

void UIGameView::InitCards(int initialCost) {
    // From here on OnUpdate and OnRemainingHeroChanged reach the cards.
    m_inited = true;
    IBattlePlayer* const player = Player();
    Spawner* const spawner = player ? player->GetHeroSpawner() : nullptr;
    std::vector<Hero*> heroes;
    for (const uint64_t id : spawner ? spawner->GetSpawnedList() : std::vector<uint64_t>()) {
        // Ids whose actor is gone or is no hero are passed over.
        if (auto* const hero = dynamic_cast<Hero*>(player->FindActor(id))) heroes.push_back(hero);
    }
    // Cheapest first. The sort is stable, so heroes of equal cost stay in the order in which they
    // were spawned.
    std::ranges::stable_sort(heroes, {},
                             [](const Hero* hero) { return hero->GetActorProperty()->ActiveCost; });
    for (Hero* hero : heroes)
        AddNewCard(hero, initialCost);
    for (const auto& extension : Model()->Extensions) {
        // Delayed extensions get no card at the start; AddNewPropView deals with them.
        if (!extension->IsDelay) AddExtensionView(extension, initialCost);
    }
    ShowCost(static_cast<float>(initialCost));
}
UIGameCardView* UIGameView::AddNewCard(Actor* actor, int initialCost) {
    // Returns null for an actor that is not a hero, and the hand stays as it was.
    if (!dynamic_cast<Hero*>(actor)) return nullptr;
    SceneObject* const object = platform::Clone(cardPrefab->Object(), transCardGrid);
    object->SetActive(true);
    auto* const card = object->Get<UIGameCardView>();
    // The starting cost goes in before the actor, so it is there when SetActor does its work.
    card->InitialCost = initialCost;
    card->SetActor(actor);
    TakeIntoHand(card);
    return card;
}
UIGamePropView* UIGameView::AddExtensionView(const std::shared_ptr<LevelExtension>& extension,
                                             int initialCost) {
    const bool isBox = dynamic_cast<const LevelExtensionBox*>(extension.get()) != nullptr;
    // Boxes and traps are the two kinds that have a card; another extension gives null before
    // anything is cloned.
    if (!isBox && !dynamic_cast<const LevelExtensionTrap*>(extension.get())) return nullptr;
    SceneObject* const object = platform::Clone(propPrefab->Object(), transCardGrid);
    object->SetActive(true);
    const auto model = std::make_shared<UIGameActorHeadViewModel>(GameKernel::EventAggregator());
    model->ActiveCost = extension->Cost;
    model->CooldownTime = extension->Cooltime;
    model->Max = extension->Max;
    auto* const card = object->Get<UIGamePropView>();
    // Extension, cost and picture are filled in before SetViewModelObject, so that the card has
    // them when its model arrives.
    card->Extension = extension;
    card->InitialCost = initialCost;
    // The picture comes from the hero template of the barrier or the trap. If there is none,
    // ThumbPath stays as the prefab has it.
    const auto* const record = ConfigManager::Instance().FindHeroTemplate(
        isBox ? ActorManager::ACTOR_CFGID_BARRIER : ActorManager::ACTOR_CFGID_TRAP);
    if (record) card->ThumbPath = record->Icon;
    card->SetViewModelObject(model);
    TakeIntoHand(card);
    return card;
}
// Many cards stand in two rows, where they are larger than in one.
void UIGameView::TakeIntoHand(UIGameActorHeadView* card) {
    constexpr int IN_ONE_ROW = 7;
    cardThumbs.emplace_back(card);
    const int count = static_cast<int>(cardThumbs.size());
    auto& grid = *transCardGrid->Get<platform::LayoutGroup>();
    // Up to seven cards make one row. Beyond that the columns are half the count, rounded up: nine
    // cards make (9 + 1) / 2 = 5, so rows of five and four. This has to be set before ContentSize
    // is read, which depends on it.
    grid.SetColumns(count > IN_ONE_ROW ? (count + 1) / 2 : count);
    const Vec2 room = transCardGrid->Rect()->Size(), wanted = grid.ContentSize();
    // The tighter direction decides, and cards are never enlarged: a room of 1000 by 400 for a
    // content of 1250 by 300 gives min(1, 0.8, 1.33) = 0.8.
    const float scale = std::min({1.0f, room.x / wanted.x, room.y / wanted.y});
    transCardGrid->SetLocalScale({scale, scale, 1});
}
// Deals the first delayed extension that the list holds, or returns null if there is none.
UIGamePropView* UIGameView::AddNewPropView(int initialCost) {
    for (const auto& extension : Model()->Extensions) {
        if (extension->IsDelay) return AddExtensionView(extension, initialCost);
    }
    return nullptr;
}
UIGameActorHeadView* UIGameView::FindCardView(uint64_t actorId, bool isProp) const {
    for (const auto& card : cardThumbs) {
        if (!card) continue;
        // For a prop the actor id is ignored and the first prop card is taken; otherwise the id
        // must match.
        const bool isWanted =
            isProp ? dynamic_cast<UIGamePropView*>(card.Get()) != nullptr : card->GetActorId() == actorId;
        if (isWanted) return card.Get();
    }
    return nullptr;
}
// Nobody can play a card meanwhile, so none of them calls for it.
void UIGameView::SetHandStill(bool isStill) {
    for (const auto& pulse : m_restingPulses) {
        if (pulse && !isStill) pulse->PlayForward();
    }
    // The list holds just the pulses that were stopped here, so going on does not start one that
    // was at rest before.
    m_restingPulses.clear();
    if (!isStill) return;
    for (auto* const pulse : transCardGrid->InChildren<platform::TweenPlayer>(true)) {
        if (!pulse->IsPlaying()) continue;
        pulse->Pause();
        m_restingPulses.emplace_back(pulse);
    }
}
// Gives the position of the first card whose pulse is under way, or 0 if none is.
float UIGameView::GetTweenPosition() const {
    for (const auto& card : cardThumbs) {
        if (const float position = card ? card->PulsePosition() : 0; position > 0) return position;
    }
    return 0;
}
// The same for the sign of full energy, which hero cards alone have; prop cards count as 0.
float UIGameView::GetCardEnergyFullTweenPosition() const {
    for (const auto& card : cardThumbs) {
        const auto* const hero = dynamic_cast<const UIGameCardView*>(card.Get());
        if (const float position = hero ? hero->EnergyFullPosition() : 0; position > 0) return position;
    }
    return 0;
}

// --- Buttons

void UIGameView::OnClick_Pause() {
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    // A pause that is already held means the question is on the screen, so a second one is not
    // asked. Nor is there anything to leave once the battle is decided.
    if (m_pause.IsHeld() || (scene && scene->IsDecided())) return;
    // Held until the popup gives its result, which is the one place here that releases it.
    m_pause = GameKernel::HoldGame();
    Pick(nullptr);
    AskPopup<UIPopupConfirmViewModel>(
        [this](UIPopupConfirmViewModel& popup) {
            popup.TitleTextID = PAUSE_TITLE;
            popup.ConfirmTextKey = "UI_BATTLE_LEAVE";
            popup.CancelTextKey = "UI_BATTLE_PLAY_ON";
            popup.SuggestsCancel = true;
            // Without the OK button the player can just go on. An id of 510001 hides it, 510002
            // does not, and neither does 0.
            popup.HideOKButton = Model()->DuplicateId > 0 && Model()->DuplicateId <= LAST_THAT_CANT_BE_LEFT;
            // The replay is tested first, so its text is used even where the button is hidden.
            if (Model()->AutoMode == AutoMode::Replay) {
                popup.ContentTextKey = "UI_BATTLE_REPLAY_LEAVE";  // nothing is lost with it
            } else if (popup.HideOKButton) {
                popup.ContentTextKey = "UI_BATTLE_STANDS_STILL";
            } else if (Model()->BattleMode == BattleMode::PVESurvival) {
                popup.ContentTextKey = "UI_BATTLE_SURVIVAL_LEAVE";
            } else {
                popup.ContentTextID = PAUSE_TEXT;
            }
        },
        [this](DialogResult result) {
            // The game is let go before the answer is looked at, so it runs again on any result,
            // and QuitBattle is not called with the hold still in place.
            m_pause.Release();
            IBattlePlayer* const player = Player();
            if (result == DialogResult::OK && player) player->QuitBattle();
        })
        .EndWith(Disposer());
}
void UIGameView::OnApplicationPause(bool isPaused) {
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    // Asks just when the application goes to the background in the middle of play. Coming back
    // does not close the question; the player answers it.
    if (isPaused && scene && scene->GetBattleState() == BattleState::Playing) OnClick_Pause();
}
void UIGameView::OnClick_TakeOver() {
    if (IBattlePlayer* const player = Player()) {
        // The player takes over first, then the mask, the toggle and the mode follow, so that
        // IsLedByRecord answers no by the time the cards below check their status.
        player->TakeOver();
        objAutoFightMask->SetActive(false);
        toggleAuto->SetSilently(false);
        Model()->AutoMode = AutoMode::Manual;
    }
    for (const auto& card : cardThumbs) {
        if (card) card->CheckStatus();
    }
}
void UIGameView::OnToggle_AutoMode(bool isAuto) {
    IBattlePlayer* const player = Player();
    // The player may refuse the change; then neither the mask nor the stored preference is
    // touched.
    if (!player || !player->SetAutoMode(isAuto)) return;
    objAutoFightMask->SetActive(isAuto);
    // Stored at once, so the choice outlasts this battle.
    platform::Store::SetInt(GameDefines::PREFS_PLAYER_AUTO_MODE, isAuto ? 1 : 0);
    platform::Store::Save();
}

// --- Effects

void UIGameView::EmitDropCost(const Vec3& position, int value) {
    constexpr float FLIGHT = 0.7f;  // seconds, as its template says
    const platform::Camera* const camera = platform::Camera::Main();
    // Returns before the timer as well, so without a main camera the cost is not added either.
    if (value <= 0 || !camera) return;
    const Vec3 from = camera->WorldToScreen(position);
    // Depth is dropped: the flight starts from a flat point on the screen.
    m_collector->Emit({from.x, from.y, 0});
    // It counts even when nobody sees it arrive, behind another screen.
    After(
        this, FLIGHT,
        [this, value] {
            // The player is looked up on arrival and not captured, as the battle may have ended
            // during the flight.
            if (IBattlePlayer* const player = Player()) player->AddCost(value);
            platform::Tween::Run(this, 0.24f, [this](float share) {
                // Half a sine wave: the size goes from 1 to 1.15 at half time and back to 1, so no
                // later step has to reset it.
                const float size = 1 + 0.15f * std::sin(share * std::numbers::pi_v<float>);
                objCostRoot->SetLocalScale({size, size, 1});
            });
        },
        platform::TimerClock::Scaled);
}
void UIGameView::PlayStartAnimation() {
    using platform::Tween;
    using platform::TweenProperty;
    startBanner->SetActive(true);
    startBanner->SetLocalScale({0.5f, 0.5f, 1});
    Tween::To(startBanner.Get(), TweenProperty::Scale, Vec3{1, 1, 1}, 0.35f).SetEase(platform::Ease::OutBack);
    // The banner stands until 1.8 s, fades for 0.4 s and is switched off at 2.2 s.
    Tween::To(startBanner.Get(), TweenProperty::Alpha, 0, 0.4f).SetDelay(1.8f).OnFinished([this] {
        startBanner->SetActive(false);
    });
}

}  // namespace VelmorGames
