/*
 * Holds the smaller pieces around the battle screen: the panel beside a picked actor, a hero's
 * description, the boss warning and the speed button. The panel and the description each subscribe
 * to a property of the game's view model and rebuild themselves when it changes. Their clicks go
 * the other way, through UIGameView's Pick and, for a skill, through the hero's card. The warning
 * holds the game while it is shown, and the speed button reads and sets the speed of the active
 * scene.
 */
#include "battle/hud/UIGameExtras.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battle/IBattlePlayer.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/AbilityUseRange.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/behaviours/Hero.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameCardViews.h"
#include "battle/level/Trap.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/LanguageManager.h"
#include "platform/graphics/Drawable.h"
#include "platform/input/Input.h"
#include "platform/motion/Clips.h"
#include "platform/time/Time.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

namespace {
// Null if the view has no model or one of another type; the components then leave Bind without
// subscribing.
UIGameViewModel* GameModel(const IViewBase& view) {
    return dynamic_cast<UIGameViewModel*>(view.ViewModelObject().get());
}
// Cuts off the fraction: 9999 gives 9, so a whole point shows once it is really reached.
std::string Whole(int thousandths) {
    return std::to_string(thousandths / 1000);
}
}  // namespace

// === The picked one's panel

void UIGameCardDashboardComponent::Describe(Description& d) {
    VELMOR_LINKS(d, btnPutOff, objSkillThumb, imgSkillThumb);
    VELMOR_LINKS(d, skillCDProgressor, tmpEP, tmpMax);
    d.Handler("OnClickPutOff", &UIGameCardDashboardComponent::OnClickPutOff);
    d.Handler("OnClickSkill", &UIGameCardDashboardComponent::OnClickSkill);
}
void UIGameCardDashboardComponent::Bind(IViewBase& view) {
    m_model = GameModel(view);
    if (!m_model) return;
    const auto* const global = ConfigManager::Global();
    // Withdrawing is barred in duplicates on the config's list. Without a duplicate id or a global
    // config, m_mayWithdraw keeps its value, which starts as true.
    if (m_model->DuplicateId > 0 && global) {
        const auto& forbidden = global->OutBattleForbidenDuplicates;
        m_mayWithdraw = std::ranges::find(forbidden, m_model->DuplicateId) == forbidden.end();
    }
    m_model->PickedCardProperty.Subscribe([this](Actor* actor) { OnPickedCardChanged(actor); })
        .EndWith(m_model->Bindings());
}
// The energy subscription belongs to the picked hero and not to the model's bindings, so it is
// ended here.
void UIGameCardDashboardComponent::OnDestroyed() {
    m_energy.End();
}

// Works on m_picked. Traps and heroes keep their range in different places; for other actors, or
// for nobody, nothing happens.
void UIGameCardDashboardComponent::ShowRange(bool isShown) const {
    if (auto* const trap = dynamic_cast<Trap*>(m_picked.Get())) {
        isShown ? trap->ShowAttackRange() : trap->HideAttackRange();
    } else if (auto* const hero = dynamic_cast<Hero*>(m_picked.Get())) {
        if (!hero->GetActorAbility()) return;
        isShown ? hero->GetActorAbility()->ShowAttackRange() : hero->GetActorAbility()->HideAttackRange();
    }
}
void UIGameCardDashboardComponent::OnPickedCardChanged(Actor* actor) {
    // Has to run while m_picked is still the former actor, or his range would stay on the field.
    // Ending m_energy likewise keeps his events from writing into the next one's panel.
    ShowRange(false);
    m_energy.End();
    m_picked = actor;
    Object()->SetActive(actor != nullptr);
    if (!actor) return;
    ShowRange(true);
    PlaceBeside(*actor);
    auto* const hero = dynamic_cast<Hero*>(actor);
    const Ability* const active = hero ? hero->GetAbilityByIndex(AbilityIndex::Active) : nullptr;
    const auto* const view = dynamic_cast<const UIGameView*>(View());
    // While the battle is led by a record, both buttons are hidden and the panel just shows the
    // range.
    const bool mayOrder = !view || !view->IsLedByRecord();
    btnPutOff->SetActive(m_mayWithdraw && mayOrder);
    objSkillThumb->SetActive(active && mayOrder);
    if (!active) return;
    const ActorProperty& numbers = *hero->GetActorProperty();
    // Shown at once from the current numbers, since the event comes with the next change.
    ShowEnergy(static_cast<int>(numbers.GetFinalEP()), static_cast<int>(numbers.GetFinalMaxEP()));
    ShowTexture(imgSkillThumb, std::string(active->GetIconPath()));
    m_energy = hero->OnRecive<ActorPropertyEpChangedEvent>(
        [this](auto& event) { ShowEnergy(event.CurValue, event.MaxEP); });
}
void UIGameCardDashboardComponent::ShowEnergy(int current, int max) {
    if (max < 1) return;
    // The fill covers what is still missing: 5000 of 20000 gives 0.75, and full energy gives 0.
    // The clamp keeps energy above the maximum from going below 0.
    skillCDProgressor->SetFill(1 -
                               std::clamp(static_cast<float>(current) / static_cast<float>(max), 0.0f, 1.0f));
    tmpEP->SetText(Whole(current));
    tmpMax->SetText(Whole(max));
}
// Where the buttons cover the fewest others, preferably on the side where there is room.
void UIGameCardDashboardComponent::PlaceBeside(const Actor& actor) {
    // Offsets from the actor to the panel's centre, in order of preference. A positive x points to
    // the side with more room.
    constexpr Vec2 PLACES[] = {{160, 60},  {-160, 60},  {160, -120}, {-160, -120},
                               {160, 230}, {-160, 230}, {290, 60},   {-290, 60}};
    constexpr float COUNTERS = 190, DESCRIPTION = 400;  // at the screen's upper and lower end
    const Vec2 size = Object()->Rect()->Size(), screen = Object()->Parent()->Rect()->Size();
    const Vec2 from = UIMainCanvas::ScenePointToLocalPointInRectangle(actor.GetPosition());
    // An actor right of the middle gets the panel on his left: with from.x at 200, the first place
    // is centred at 200 - 160 = 40.
    const float side = from.x > 0 ? -1.0f : 1.0f;
    // The fallback if no place fits on the screen; it isn't tested against the edges.
    Vec2 best = from + Vec2{side * PLACES[0].x, PLACES[0].y};
    int fewest = std::numeric_limits<int>::max();
    for (const Vec2& place : PLACES) {
        const Vec2 centre = from + Vec2{side * place.x, place.y};
        const Rect buttons{centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y};
        if (buttons.x < -screen.x / 2 || buttons.XMax() > screen.x / 2) continue;
        // The origin is the screen's middle. At a height of 1080 the panel must stay between 400 -
        // 540 = -140 and 540 - 190 = 350.
        if (buttons.y < DESCRIPTION - screen.y / 2 || buttons.YMax() > screen.y / 2 - COUNTERS) continue;
        const int covered = CountOthersUnder(buttons);
        // On a tie the earlier place stays, so the order of PLACES decides.
        if (covered >= fewest) continue;
        fewest = covered;
        best = centre;
    }
    Object()->Rect()->SetAnchoredPosition(best);
}
// Counts the other actors on the field whose box the panel would overlap. Without a scene or
// player it is 0 for each place, and the first one that fits wins.
int UIGameCardDashboardComponent::CountOthersUnder(const Rect& buttons) const {
    constexpr float HALF_WIDTH = 50, HEIGHT = 80;  // of a piece
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    if (!scene || !scene->Player()) return 0;
    return static_cast<int>(
        std::ranges::count_if(scene->Player()->GetActorManager()->GetUpdateList(), [&](Actor* other) {
            if (other == m_picked.Get() || !scene->IsOnField(*other)) return false;
            const Vec2 foot = UIMainCanvas::ScenePointToLocalPointInRectangle(other->GetPosition());
            // The box stands on the actor's foot point: a foot at (100, 40) gives x from 50 to 150
            // and y from 40 to 120.
            return buttons.Overlaps({foot.x - HALF_WIDTH, foot.y, 2 * HALF_WIDTH, HEIGHT});
        }));
}

void UIGameCardDashboardComponent::OnClickPutOff() {
    // Kept in a local, because clearing the pick below can empty m_picked through
    // OnPickedCardChanged.
    Actor* const actor = m_picked.Get();
    auto* const view = dynamic_cast<UIGameView*>(View());
    if (!actor || !view) return;
    view->Pick(nullptr);
    IBattlePlayer* const player = GameManager::GetActivePlayer<IBattlePlayer>();
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    // Asked at the moment of the click, as the picked one may no longer be on the field.
    if (player && scene && scene->IsOnField(*actor)) player->PutOff(actor, false);
}
// Goes through the hero's card, so the same conditions hold as for a tap on it. If the cast is
// refused, the pick stays.
void UIGameCardDashboardComponent::OnClickSkill() {
    auto* const view = dynamic_cast<UIGameView*>(View());
    if (!m_picked || !view) return;
    auto* const card = dynamic_cast<UIGameCardView*>(view->FindCardView(m_picked->GetActorId(), false));
    if (card && card->TryUseAbility()) view->Pick(nullptr);
}

// === The description

void UIGameCardDescriptionComponent::Describe(Description& d) {
    VELMOR_LINKS(d, objRoot, objSkillRoot, objBlockRoot);
    VELMOR_LINKS(d, rangeGrid, imgSkillTag1);
    d.Template("rangeCell", rangeCell);
    VELMOR_LINKS(d, imgSkillThumb, tmpName, tmpSkillName);
    VELMOR_LINKS(d, tmpSkillDescription, tmpSkillTag1);
    VELMOR_LINKS(d, tmpSkillTag2, tmpSkillDuration);
    d.Link("tmpBlockCount", tmpBlockCount);
}
void UIGameCardDescriptionComponent::Bind(IViewBase& view) {
    UIGameViewModel* const model = GameModel(view);
    if (!model) return;
    // Not the property the dashboard follows. UIGameCardView sets this one too, when a card is
    // tapped before its energy is full.
    model->PickedCardDescriptionProperty.Subscribe([this](Actor* actor) { OnPickedCardChanged(actor); })
        .EndWith(model->Bindings());
}
void UIGameCardDescriptionComponent::OnPointerDown(const platform::PointerEvent& /*event*/) {
    if (auto* const view = dynamic_cast<UIGameView*>(View())) view->Pick(nullptr);
}
void UIGameCardDescriptionComponent::OnBeginDrag(const platform::PointerEvent& event) {
    // Looks where the pointer was pressed, not where it has moved since. The drag goes to the card
    // found there; if there is none, m_below is null and the later drag events are dropped.
    const SceneObject* const below = platform::Input::TopmostAt(event.pressedAt);
    m_below = below ? below->InParents<UIGameActorHeadView>() : nullptr;
    if (m_below) m_below->OnBeginDrag(event);
}
void UIGameCardDescriptionComponent::OnDrag(const platform::PointerEvent& event) {
    if (m_below) m_below->OnDrag(event);
}
void UIGameCardDescriptionComponent::OnEndDrag(const platform::PointerEvent& event) {
    if (m_below) m_below->OnEndDrag(event);
}
void UIGameCardDescriptionComponent::OnPickedCardChanged(Actor* actor) {
    auto* const hero = dynamic_cast<Hero*>(actor);
    // Only heroes of the Red race are described; null, props and other heroes hide the panel.
    const bool isShown = hero && hero->GetActorRace() == ActorRace::Red;
    objRoot->SetActive(isShown);
    if (!isShown) return;
    tmpName->SetText(LanguageManager::GetText(hero->GetActorTemplate()->NameText));

    // The cells are clones made for each hero, so the last one's must go first.
    rangeGrid->DestroyChildren();
    constexpr float STEP = 30;
    if (const Ability* const attack = hero->GetAbilityByIndex(AbilityIndex::Attack)) {
        const auto add = [&](Int2 cell, bool isOwn) {
            SceneObject* const mark = platform::Clone(rangeCell.Get(), rangeGrid);
            mark->SetActive(true);
            // Cells are 30 apart around the hero: cell (2, 1) lands at (60, 30).
            mark->Rect()->SetAnchoredPosition(
                {static_cast<float>(cell.x) * STEP, static_cast<float>(cell.y) * STEP});
            if (isOwn) mark->Get<platform::Image>()->SetColour(Colour::Hex(0xFFE39A));
        };
        for (const Int2& cell : attack->GetUseRange().Slots) {
            // The hero's own cell is left out here and added once after the loop, in its own
            // colour, whether or not the range contains it.
            if (cell != Int2{}) add(cell, false);
        }
        add({}, true);
    }

    const Ability* const active = hero->GetAbilityByIndex(AbilityIndex::Active);
    objSkillRoot->SetActive(active != nullptr);
    if (active) {
        const int recovery = active->GetEnergyRecover();
        // A recovery of 0 hides the tag; otherwise the number picks the text, so 2 asks for
        // TEXT_ENERGY_RECOVERY_2.
        imgSkillTag1->SetActive(recovery != 0);
        if (recovery != 0) {
            LabelTextX::SetTextKey(tmpSkillTag1, "TEXT_ENERGY_RECOVERY_" + std::to_string(recovery));
        }
        LabelTextX::SetTextKey(tmpSkillTag2, "ABILITY_USE_MODE_" + std::to_string(active->GetUseMode()));
        tmpSkillName->SetText(LanguageManager::GetText(active->GetNameTextId()));
        tmpSkillDescription->SetText(LanguageManager::GetText(active->GetDescriptionTextId()));
        const int seconds = active->GetLastTime();
        // A skill without a duration leaves the label empty; 15 shows as 15 S.
        tmpSkillDuration->SetText(seconds > 0 ? std::to_string(seconds) + " S" : "");
        ShowTexture(imgSkillThumb, std::string(active->GetIconPath()));
    }
    const int blocks = hero->GetActorProperty()->BlockCount;
    objBlockRoot->SetActive(blocks > 0);
    LabelTextX::SetNumber(tmpBlockCount, blocks);
}

// === Boss warning

void UIGameBossWarningView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, modelRoot, tmpName, tmpDescription);
    d.Link("textConstClickSpace", textConstClickSpace);
    d.Handler("OnClick_Close", &UIGameBossWarningView::OnClick_Close);
}
void UIGameBossWarningView::Bind() {
    UIScreenView::Bind();
    // Kept in a member, so the hold lasts beyond Bind.
    m_pause = GameKernel::HoldGame();
    // An unknown id leaves both texts empty and shows no model, but the warning can still be
    // closed.
    const auto* const record = ConfigManager::Instance().FindHeroTemplate(Model()->CardConfigId);
    tmpName->SetText(record ? LanguageManager::GetText(record->NameText) : "");
    tmpDescription->SetText(record ? LanguageManager::GetText(record->BriefText) : "");
    if (record) ShowModel(record->AssetPath);
    // Real time, since the game is held meanwhile. OnClick_Close must compare with the same clock.
    m_shownAt = platform::Time::Real().Seconds();
    LabelTextX::SetLocalText(textConstClickSpace, GameDefines::TEXT_CLICK_CLOSE);
}
void UIGameBossWarningView::ShowModel(const std::string& address) {
    constexpr float SIZE = 360;
    SceneObject* const model = SceneObject::Create("Model", modelRoot);
    // Lowered by half its scaled height: a capsule height of 2 gives -360 * 2 / 2 = -360.
    model->SetLocalPosition({0, -SIZE * MeasuresOf(address).m_capsuleHeight / 2, 0});
    model->SetLocalAngles({0, 210, 0});
    model->SetLocalScale({SIZE, SIZE, SIZE});
    model->Add<platform::Animator>()->Trigger("Show_Trigger");
    model->Add<platform::MeshRenderer>()->SetModel(address);
}
void UIGameBossWarningView::OnClick_Close() {
    constexpr float LEAST = 0.5f;  // seconds: the tap may have been meant for a card
    // A warning shown at 12.0 can be closed from 12.5 on. Earlier taps are dropped, not kept for
    // later.
    if (platform::Time::Real().Seconds() >= m_shownAt + LEAST) Model()->RevokeCmd.Execute(Model());
}

// === Speed

void UIBattleSpeedButton::Describe(Description& d) {
    d.Link("image", image).Field("speeds", speeds);
}
// Also when the battle slows down by itself, at its end.
void UIBattleSpeedButton::OnUpdate() {
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    // Read on each update because the speed also changes elsewhere. Without a scene, or at a speed
    // above the highest choice, it shows x1: with speeds at 3, a play speed of 4 does so.
    image->SetText("x" + std::to_string(!scene || scene->PlaySpeed() > speeds ? 1 : scene->PlaySpeed()));
}
void UIBattleSpeedButton::OnPointerClick(const platform::PointerEvent& /*event*/) {
    auto* const scene = GameManager::GetActiveScene<BattleScene>();
    if (!scene || scene->IsDecided()) return;
    // Goes round: with speeds at 3, taps lead from 1 to 2 to 3 and back to 1. A speed above the
    // limit also returns to 1.
    scene->SetPlaySpeed(scene->PlaySpeed() >= speeds ? 1 : scene->PlaySpeed() + 1);
}

}  // namespace VelmorGames
