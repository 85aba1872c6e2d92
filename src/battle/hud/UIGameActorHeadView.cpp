/*
 * Runs one card of the hand, from its price to the field. SetActor builds the view model and a
 * first status; after that m_curStatus changes through SetStatus, driven by cost changes, by the
 * cooldown running out in OnUpdate and by a successful placement. A drag passes through
 * OnBeginDrag, OnDrag and EndDrag, which share m_finger, m_under and m_target: each step works out
 * the cell anew, and the end tests it again before PlaceOn. InitialCost has to be set before
 * SetActor, which reads it.
 */
#include "battle/hud/UIGameActorHeadView.h"

#include <algorithm>
#include <cmath>

#include "battle/BattleNumbers.h"
#include "battle/IBattlePlayer.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/behaviours/Hero.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/FieldView.h"
#include "battle/hud/UIGame.h"
#include "battle/level/Placement.h"
#include "battle/level/Trap.h"
#include "battle/level/ZoneManager.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/util/TweenManager.h"
#include "platform/input/Input.h"
#include "platform/time/Time.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

namespace {
constexpr float HELD_ABOVE = 0.8f;  // its cell, where the finger doesn't hide it
constexpr const char* PULSE = "Cost";

// False for a touch that was taken away: the player went to another window, or the card is gone.
bool IsLifted(int finger) {
    return std::ranges::any_of(platform::Input::Touches(), [finger](const platform::Touch& touch) {
        return touch.finger == finger && touch.phase == platform::TouchPhase::Ended;
    });
}

// Two grades of the tables share each colour but the first.
look::Quality QualityOf(int quality) {
    // Grades 1 and 2 give colour 1, 3 and 4 give colour 2; 0 keeps colour 0 to itself. The clamp
    // holds grades beyond the table at the last colour.
    constexpr int LAST = static_cast<int>(look::Quality::Count) - 1;
    return static_cast<look::Quality>(std::clamp((quality + 1) / 2, 0, LAST));
}
}  // namespace

// --- The face

void HandCardFace::SetCard(const std::string& icon, int quality, int elemental, int profession) {
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole string is taken as
    // the name.
    m_icon = icon.substr(icon.rfind('/') + 1);
    m_look.quality = QualityOf(quality);
    // The even grade is the upper one of its pair: 3 and 4 share a colour, and 4 gets the plus.
    m_look.isPlus = quality > 0 && quality % 2 == 0;
    // A number outside the enum leaves the element as it was, and so does the profession below;
    // neither is reset when the face gets another card.
    if (elemental >= 0 && elemental < static_cast<int>(look::Element::Count)) {
        m_look.element = static_cast<look::Element>(elemental);
    }
    if (profession >= 0 && profession < static_cast<int>(look::Profession::Count)) {
        m_look.profession = static_cast<look::Profession>(profession);
    }
    MarkChanged();
}
void HandCardFace::SetCost(int cost, bool isTooDear) {
    m_cost = std::to_string(cost);
    m_isTooDear = isTooDear;
    MarkChanged();
}
void HandCardFace::Paint(platform::UiPainter& paint, const Rect& rect) const {
    look::CardLook look = m_look;
    look.icon = m_icon;
    look::PaintHandCard(paint, rect, look, m_cost, m_isTooDear);
}

// --- Whose card it is

IBattlePlayer* UIGameActorHeadView::Player() {
    // Looked up on each call and not kept, as the active player may change or be missing; callers
    // test for null, and the same goes for Scene.
    return GameManager::GetActivePlayer<IBattlePlayer>();
}
BattleScene* UIGameActorHeadView::Scene() {
    return GameManager::GetActiveScene<BattleScene>();
}

void UIGameActorHeadView::Describe(Description& d) {
    VELMOR_LINKS(d, face, objSkill, objCd, objDeployable);
    d.Link("activateCostAnim", activateCostAnim, Optional).Link("cdProgressor", cdProgressor);
    d.Link("cdTimeText", cdTimeText);
}

// A null actor is allowed: the model then keeps its defaults and the card has id 0. The status
// comes last because ActiveCost reads the model that SetViewModelObject has just set.
void UIGameActorHeadView::SetActor(Actor* actor) {
    m_actor = actor;
    const auto model = std::make_shared<UIGameActorHeadViewModel>(GameKernel::EventAggregator());
    if (const auto* const hero = dynamic_cast<const Hero*>(actor); hero && hero->GetSpawnInfo()) {
        model->CardQuality = static_cast<CardQuality>(hero->GetSpawnInfo()->Quality());
    }
    if (const auto* const record = actor ? actor->GetActorTemplate() : nullptr) {
        ThumbPath = record->Icon;
        model->CardProfession = static_cast<CardProfession>(record->Profession);
        // The model holds the element as a bit, so 3 becomes 8; the remainder keeps the shift
        // within the width of an int. Bind gives the face the plain number instead, since SetCard
        // uses it as an index.
        model->CardElemental = static_cast<CardElemental>(1 << (record->Elemental % 32));
    }
    SetViewModelObject(model);
    SetStatus(InitialCost >= ActiveCost() ? ActorStatus::Deployable : ActorStatus::Undeployable);
}
uint64_t UIGameActorHeadView::GetActorId() const {
    return m_actor ? m_actor->GetActorId() : 0;
}

// Needs the model. Three professions stand on placement cells and the rest on terrain;
// m_cardAreaType then decides which cells take the actor and which hints are shown.
void UIGameActorHeadView::Bind() {
    SampleView::Bind();
    switch (Model()->CardProfession) {
        case CardProfession::HuoLi:
        case CardProfession::JuJi:
        case CardProfession::ZhiYuan:
            m_cardAreaType = AreaType::Placement;
            break;
        default:
            m_cardAreaType = AreaType::Terrian;
    }
    m_gameView = Object()->InParents<UIGameView>();
    const auto* const record = m_actor ? m_actor->GetActorTemplate() : nullptr;
    face->SetCard(ThumbPath, static_cast<int>(Model()->CardQuality), record ? record->Elemental : 0,
                  static_cast<int>(Model()->CardProfession));
}

// --- How it stands

void UIGameActorHeadView::SetStatus(ActorStatus newStatus) {
    // The marks are switched and m_curStatus is stored before the cost is shown, so whatever runs
    // from the switch below already sees the new status. Pending and Locked only turn the marks
    // off.
    objSkill->SetActive(newStatus == ActorStatus::InCombat);
    objCd->SetActive(newStatus == ActorStatus::Cooldown);
    objDeployable->SetActive(newStatus == ActorStatus::Deployable && !m_locked);
    m_curStatus = newStatus;
    switch (newStatus) {
        case ActorStatus::Deployable:
            ShowCost(!m_locked);
            break;
        case ActorStatus::Undeployable:
            ShowCost(false);
            break;
        case ActorStatus::InCombat:
            OnInCombat();
            break;
        case ActorStatus::Cooldown:
            OnCooldown();
            break;
        default:
            break;
    }
}
void UIGameActorHeadView::ShowCost(bool isDeployable) {
    face->SetCost(ActiveCost(), !isDeployable);
    objDeployable->SetActive(isDeployable);
    if (!activateCostAnim) return;
    if (!isDeployable) {
        activateCostAnim->Stop(PULSE);
        return activateCostAnim->SetFullPosition(0);
    }
    // A card that becomes playable joins the pulse at the position the game view reports, not at
    // its start, so it beats in step with the others.
    const float position = m_gameView ? m_gameView->GetTweenPosition() : 0;
    activateCostAnim->PlayForwardById(PULSE);
    activateCostAnim->SetFullPosition(position);
}
float UIGameActorHeadView::PulsePosition() const {
    const bool isPulsing = m_curStatus == ActorStatus::Deployable && !m_locked && activateCostAnim;
    return isPulsing ? activateCostAnim->FullPosition() : 0;
}
void UIGameActorHeadView::OnInCombat() {
    objSkill->SetActive(true);
    face->SetCost(ActiveCost(), true);
}

// The lock lies over the status and doesn't replace it: a Deployable card stays Deployable while
// locked and only looks too dear. On unlocking, OnCostChanged catches up with what was spent
// meanwhile and may still turn it Undeployable.
void UIGameActorHeadView::SetLock(bool locked) {
    if (!Model() || locked == m_locked) return;
    m_locked = locked;
    if (m_curStatus == ActorStatus::Deployable) ShowCost(!locked);
    OnCostChanged();  // which a locked card doesn't follow
}

// Starts the wait from CooldownTime, in milliseconds: 15000 gives 15 seconds, the label "15S" and
// a full bar. The cost is drawn as too dear whatever the player owns.
void UIGameActorHeadView::OnCooldown() {
    face->SetCost(ActiveCost(), true);
    m_deathSleepTime = m_deathSleepLeft = static_cast<float>(CooldownTime()) * 0.001f;
    cdTimeText->SetText(std::to_string(static_cast<int>(m_deathSleepLeft)) + "S");
    cdProgressor->SetFill(1);
}
void UIGameActorHeadView::OnUpdate() {
    if (m_curStatus != ActorStatus::Cooldown || GameKernel::IsPaused()) return;
    const UIGameViewModel* const battle = m_gameView ? m_gameView->Model() : nullptr;
    // The wait stands still without a game view or its model, and once the crystal's health is
    // below 1.
    if (!battle || battle->CrystalHealthProperty.Value() < 1) return;
    m_deathSleepLeft -= platform::Time::Delta().Seconds();
    // When IsRested says no, the card stays in Cooldown at 0 with an empty bar and asks again on
    // the next update.
    if (m_deathSleepLeft <= 0 && IsRested()) {
        SetStatus(ActorStatus::Deployable);
        // SetStatus has just made it Deployable without looking at the cost; this puts it back to
        // Undeployable when the player can't pay.
        return OnCostChanged();
    }
    const float left = std::max(m_deathSleepLeft, 0.0f);
    LabelTextX::SetNumber(cdTimeText, static_cast<int>(left));
    // With 4.2 of 15 seconds left the label reads 4 and the bar stands at 0.28. A cooldown of 0
    // would divide by zero, hence the test.
    cdProgressor->SetFill(m_deathSleepTime > 0 ? left / m_deathSleepTime : 0);
}

// Moves only between Undeployable and Deployable, so a card in combat or cooling down isn't
// disturbed by a change of cost.
void UIGameActorHeadView::OnCostChanged() {
    if (m_curStatus == ActorStatus::Undeployable && IsDeployable()) {
        SetStatus(ActorStatus::Deployable);
    } else if (m_curStatus == ActorStatus::Deployable && !m_locked && !IsDeployable()) {
        SetStatus(ActorStatus::Undeployable);
    }
}
bool UIGameActorHeadView::IsDeployable() const {
    const IBattlePlayer* const player = Player();
    // Only whole points count: 9.9 in hand doesn't pay for 10. Without a player the cost counts as
    // paid, but IsActivable still refuses.
    return !m_locked && (!player || std::floor(player->TotalCost()) >= static_cast<float>(ActiveCost()));
}
bool UIGameActorHeadView::IsActivable() const {
    const IBattlePlayer* const player = Player();
    const BattleScene* const scene = Scene();
    return !GameKernel::IsPaused() && !(scene && scene->IsDecided()) &&
           !(m_gameView && m_gameView->IsLedByRecord()) && player && player->IsPutable() && IsDeployable() &&
           m_curStatus == ActorStatus::Deployable;
}
// An empty key means that nothing is said. The order matters, as several reasons may hold at once
// and the first one wins: a cooldown is named before a full field, and a full field before the
// lock.
std::string UIGameActorHeadView::Refusal() const {
    const IBattlePlayer* const player = Player();
    const BattleScene* const scene = Scene();
    if (GameKernel::IsPaused() || (scene && scene->IsDecided())) return {};
    if (!player || m_curStatus == ActorStatus::InCombat) return {};
    if (m_curStatus == ActorStatus::Cooldown) return "UI_BATTLE_CARD_WAITS_HINT";
    if (!player->IsPutable()) {
        const bool isPlayed = !scene || scene->GetBattleState() == BattleState::Playing;
        return isPlayed ? "UI_BATTLE_HERO_LIMIT_HINT" : "UI_BATTLE_NOT_YET_HINT";  // the arena's countdown
    }
    if (m_locked) return "UI_BATTLE_PROP_LIMIT_HINT";
    return "UI_BATTLE_COST_HINT";
}
// Of a cell of the field that doesn't take it.
std::string UIGameActorHeadView::RefusalBy(Int2 cell) const {
    // The cell must lie within the field; OnDrag sees to it by leaving m_under empty when out of
    // bounds. "Taken" is said only where the ground is of the right kind, otherwise the hint names
    // the ground that is needed.
    const PlacementUnit& unit = Player()->GetZoneManager()->UnitAt(cell);
    if (HasFlag(unit.areaType, m_cardAreaType) && unit.IsOccupied) return "UI_BATTLE_CELL_TAKEN_HINT";
    return m_cardAreaType == AreaType::Placement ? "UI_BATTLE_CELL_PLATFORM_HINT"
                                                 : "UI_BATTLE_CELL_LANE_HINT";
}
const char* UIGameActorHeadView::HowToPlay() const {
    return m_cardAreaType == AreaType::Placement ? "UI_BATTLE_DRAG_PLATFORM_HINT"
                                                 : "UI_BATTLE_DRAG_LANE_HINT";
}
void UIGameActorHeadView::OnPointerClick(const platform::PointerEvent& /*event*/) {
    if (m_isPulled || (Scene() && Scene()->IsDragging())) return;
    const std::string hint = IsActivable() ? HowToPlay() : Refusal();
    if (!hint.empty()) ShowPrompt(hint);
}

// --- Its way onto the field

void UIGameActorHeadView::OnBeginDrag(const platform::PointerEvent& event) {
    BattleScene* const scene = Scene();
    // Set before any refusal, so that a click during a pull that was turned down doesn't prompt a
    // second time.
    m_isPulled = true;
    if (scene && scene->IsDragging()) return;
    if (!IsActivable()) {
        if (const std::string hint = Refusal(); !hint.empty()) ShowPrompt(hint);
        return;
    }
    m_isDragged = true;
    m_finger = event.finger;
    m_target.reset();
    if (scene) scene->OnActorDragBegin(m_cardAreaType);
    OnTaken();
}

void UIGameActorHeadView::OnDrag(const platform::PointerEvent& event) {
    BattleScene* const scene = Scene();
    IBattlePlayer* const player = Player();
    const IPlacementArea* const area =
        player && player->GetZoneManager() ? player->GetZoneManager()->Proxy() : nullptr;
    if (!m_isDragged || event.finger != m_finger || !scene || !area || !m_actor) return;
    const auto point = FieldView::PointUnder(scene->GetMainCamera().ScreenPointToRay(event.position));
    // Cleared on each step, so a finger that has left the field can't leave an old cell behind to
    // be used at the end.
    m_target.reset();
    m_under.reset();
    if (point) {
        m_logger.LogFormat("=========={0}, {1}, {2}", platform::Time::Real().Seconds(),
                           scene->Field()->Object()->Name(), platform::PrintField(*point));
        const Int2 cell = area->WorldToZone(*point, ONE_CELL);
        const FitStatus fit = area->Fits(cell, ONE_CELL, m_cardAreaType);
        if (fit != FitStatus::OutOfBounds) m_under = cell;
        if (fit == FitStatus::Fits) m_target = cell;
        // Over a cell that takes it the actor snaps to the cell's place; elsewhere it follows the
        // finger freely.
        const Vec3 place = m_target ? area->GridToWorld(cell, ONE_CELL) : *point;
        MoveTo(place);
        if (ActorAppearance* const picture = m_actor->GetActorAppearance()) {
            picture->SetPosition(place + Vec3{0, HELD_ABOVE, 0});
        }
        m_logger.LogFormat("=========={0}, {1}", platform::Time::Real().Seconds(),
                           platform::PrintField(m_actor->GetPosition()));
    }
    // A cell that fits but fails TestAvailable isn't marked on the field, yet stays in m_target,
    // so that EndDrag can report it as refused.
    scene->Field()->SetTarget(m_target && TestAvailable(*m_target) ? m_target : std::nullopt);
    ShowRange(m_target.has_value());
}

void UIGameActorHeadView::OnEndDrag(const platform::PointerEvent& event) {
    m_isPulled = false;
    if (event.finger == m_finger) EndDrag(IsLifted(m_finger));
}
void UIGameActorHeadView::EndDrag(bool mayPlace) {
    // Clearing the flag first makes a second call do nothing, such as the one from OnDestroyed
    // after a finished drag, or the end of a pull that was refused.
    if (!std::exchange(m_isDragged, false)) return;
    const std::optional<Int2> target = std::exchange(m_target, {}), under = std::exchange(m_under, {});
    // Much may have changed since the last step: the battle runs on, if slowly.
    IBattlePlayer* const player = Player();
    const bool fits = mayPlace && target && player && IsActivable() &&
                      player->GetZoneManager()->Fits(*target, ONE_CELL, m_cardAreaType) == FitStatus::Fits;
    // PlaceOn runs only if the cell fits and TestAvailable agrees; when the battle itself
    // declines, both flags are false and the actor goes back.
    const bool isRefused = fits && !TestAvailable(*target), isPlaced = fits && !isRefused && PlaceOn(*target);
    if (!isPlaced) SendBack();
    ShowRange(false);
    if (BattleScene* const scene = Scene()) scene->OnActorDragEnd();
    if (mayPlace && !target && under) ShowPrompt(RefusalBy(*under));
    OnDragged(isPlaced, isRefused);
}
// Ends the drag without SendBack or OnDragged: the actor already has its place on the field, and
// sending it back would take it away from there.
void UIGameActorHeadView::LetGo() {
    if (!std::exchange(m_isDragged, false)) return;
    m_target.reset();
    m_under.reset();
    ShowRange(false);
    if (BattleScene* const scene = Scene()) scene->OnActorDragEnd();
}
void UIGameActorHeadView::OnDestroyed() {
    // Goes before the base class, so that a card destroyed in mid-drag still sends its actor back
    // and the scene learns that the drag is over.
    EndDrag(false);
    SampleView::OnDestroyed();
}

bool UIGameActorHeadView::PlaceOn(Int2 cell) {
    IBattlePlayer* const player = Player();
    if (!player || !m_actor) return false;
    MoveTo(player->GetZoneManager()->ZoneToWorld(cell));
    // The card turns to InCombat only after the battle has accepted the actor; on false its status
    // is untouched and EndDrag calls SendBack.
    if (!player->PutOn(m_actor.Get(), cell, m_cardAreaType)) return false;
    SetStatus(ActorStatus::InCombat);
    return true;
}
void UIGameActorHeadView::SendBack() {
    if (!m_actor) return;
    m_actor->SetPosition(m_actor->GetStartPosition());
    m_actor->SyncAppearance();
}
void UIGameActorHeadView::MoveTo(const Vec3& worldPosition) {
    if (!m_actor) return;
    m_actor->SetPosition(worldPosition);
    m_actor->SyncPosition();
}
void UIGameActorHeadView::ShowRange(bool isShown) {
    // A trap shows its own range, any other actor does so through its ability. Without an actor
    // nothing happens.
    if (auto* const trap = dynamic_cast<Trap*>(m_actor.Get())) {
        isShown ? trap->ShowAttackRange() : trap->HideAttackRange();
    } else if (ActorAbility* const abilities = m_actor ? m_actor->GetActorAbility() : nullptr) {
        isShown ? abilities->ShowAttackRange() : abilities->HideAttackRange();
    }
}

}  // namespace VelmorGames
