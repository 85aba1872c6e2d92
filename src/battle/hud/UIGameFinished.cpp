/*
 * Shows how a battle ended and takes the player back to the lobby. Bind fills the reward row and
 * picks the next and retry buttons; DoArrange chooses the victory, survival, arena or defeat parts
 * and starts their animations. The GameFinishedRules functions make the choices that need no view:
 * reward step, coloured changes, screen to return to. Closing, retrying and going on pass through
 * CheckAction, which holds the exit back while announcements are queued until OnActionFinish
 * carries it out. currentLevel, set in Bind, serves the raid marks, the stars and the way to the
 * next level.
 */
#include "battle/hud/UIGameFinished.h"

#include <algorithm>
#include <cmath>

#include "battle/IBattlePlayer.h"
#include "battle/arena/PVPSettings.h"
#include "battle/behaviours/Hero.h"
#include "battle/hud/UIGameFinishedPanels.h"
#include "battle/level/Spawner.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/AudioManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/graphics/Drawable.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalLabel.h"
#include "platform/ui/ScrollView.h"
#include "session/interfaces/RedDots.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Item.h"
#include "session/model/Me.h"
#include "session/model/Player.h"
#include "ui/core/Links.h"
#include "ui/core/UIActionManager.h"

namespace VelmorGames {

namespace {
constexpr const char* GREEN = "#66FF29";
constexpr const char* RED = "#FE686A";
// The first is the least time between two closing taps. The second is added to the time of the
// last tap, so that closing stays blocked while an announcement is shown.
constexpr int64_t TAP_INTERVAL = 500, ANNOUNCING = 6000;  // ms
// Compared with a strict "greater than": a defeat on this very id still gets no advice, the next
// id does.
constexpr int LAST_WITHOUT_ADVICE = 510199;

std::string Coloured(bool isGood, const std::string& text) {
    return std::string("<color=") + (isGood ? GREEN : RED) + ">" + text;
}
void LeaveFor(const std::string& screen) {
    SceneFlow::Current().OpenLobby(screen);
}
// Marks sleep in their tile's template.
void ShowMark(const SceneObject& cell, std::string_view name) {
    for (const auto* const picture : cell.InChildren<platform::Image>(true)) {
        if (picture->Object()->Name() == name) picture->Object()->SetActive(true);
    }
}
}  // namespace

// === Rules

const Template::SurvivalDulicateTaskTemplate* GameFinishedRules::SurvivalReward(int duplicateId,
                                                                                int wipeNumber) {
    // The table need not be sorted, as the largest reached Wipe wins. With steps at 10, 20 and 30,
    // 25 kills give the step of 20. Steps without rewards are passed over, so a lower step that
    // has some can win instead.
    const Template::SurvivalDulicateTaskTemplate* best = nullptr;
    for (const auto* task : ConfigManager::Instance().GetSurvivalDulicateTaskTemplate(duplicateId)) {
        const bool isReached = task->Wipe <= wipeNumber && !task->Rewardss.empty();
        if (isReached && (!best || task->Wipe > best->Wipe)) best = task;
    }
    return best;
}
std::string GameFinishedRules::RankChange(int changed, bool isWin) {
    // A smaller rank is better, so the sign is turned round for display: -3 gives a green "3", 2
    // gives a red "-2". An unchanged rank shows "0", green after a win and red after a defeat.
    return Coloured(changed < 0 || (changed == 0 && isWin), std::to_string(-changed));
}
std::string GameFinishedRules::HonorChange(int changed) {
    // Here more is better and zero counts as good: 12 gives a green "(+12)", 0 a green "(+0)", -5
    // a red "(-5)". The minus comes from to_string, the plus has to be added.
    return Coloured(changed >= 0,
                    changed < 0 ? "(" + std::to_string(changed) + ")" : "(+" + std::to_string(changed) + ")");
}
std::string GameFinishedRules::ScreenAfter(BattleMode mode, bool isChallenge) {
    switch (mode) {
        case BattleMode::PVPNormal:
            return isChallenge ? "UIPVP" : "UIPVPPositionBattle";
        case BattleMode::PVEMaze:
            return "UIMaze";
        case BattleMode::PVETower:
            return "UITower";
        case BattleMode::PVESurvival:
            return "UISurvivalChallenge";
        // Takes in the ordinary stages and Unknow as well, so there is a screen to return to for
        // any mode.
        default:
            return "UIChapter";
    }
}
bool GameFinishedRules::HasOwnLineup(BattleMode mode) {
    return mode == BattleMode::PVEMaze || mode == BattleMode::PVETower || mode == BattleMode::PVESurvival;
}
std::string GameFinishedRules::ScreenForRetry(BattleMode mode) {
    // ScreenAfter reads its second argument for PVPNormal alone, which HasOwnLineup excludes, so
    // false has no effect here.
    return HasOwnLineup(mode) ? ScreenAfter(mode, false) : "UILineup";
}
std::string GameFinishedRules::WayBack(const BattleSettings* settings) {
    // The cast yields null for null settings too; these then count as Unknow below and give "". An
    // arena battle without a PlaceId is treated as a challenge and leads to UIPVP.
    if (const auto* const arena = dynamic_cast<const PVPSettings*>(settings))
        return ScreenAfter(BattleMode::PVPNormal, !arena->PlaceId);
    const BattleMode mode = settings ? settings->BattleMode : BattleMode::Unknow;
    return HasOwnLineup(mode) ? ScreenAfter(mode, false) : "";
}

// === The view

void UIGameFinishedView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, rewards, victoryView, textVictory, defeatView, textStage, rewardBox, rewardRoot,
                 rewawrdEmpty, wells, tray, heroes, ways, objNextButton, objRetryButton, objDefeatTip,
                 objPVENormalRoot, objPVESurvivalVictoryRoot, objPVPNormalRoot, btnTrain, btnAdvance,
                 btnRetry, survivalComponent, rankComponent, player1, player2);
    d.Template("itemCell", itemCell).Template("cardCell", cardCell);
    d.Template("artifactCell", artifactCell).Template("hero", hero);
    d.Field("objStars", objStars);
    d.Handler("OnClick_Close", &UIGameFinishedView::OnClick_Close);
    d.Handler("OnClick_Retry", &UIGameFinishedView::OnClick_Retry);
    d.Handler("OnClick_NextLevel", &UIGameFinishedView::OnClick_NextLevel);
    d.Handler("OnClick_HeroUpgradeLevel", &UIGameFinishedView::OnClick_HeroUpgradeLevel);
    d.Handler("OnClick_HeroUpgradeClass", &UIGameFinishedView::OnClick_HeroUpgradeClass);
}

void UIGameFinishedView::Bind() {
    UIScreenView::Bind();
    UIGameFinishedViewModel& model = *Model();
    const auto me = Me::Instance();
    // Must come before the awards are added, because AddAward reads the level's type to decide on
    // the raid mark.
    currentLevel = me ? me->PVE.GetPVELevel(model.DuplicateId) : nullptr;  // marks what it brings
    for (const auto& item : model.AwardCollection)
        OnAddAward(item);
    for (const auto& item : model.AdditionalAwardCollection)
        OnAddAddition(item);
    // The loops above cover what the model already holds, these subscriptions what arrives while
    // the screen is open. Their lambdas capture this, so they are tied to the view's bindings and
    // must not outlive it.
    model.AwardCollection.Added.Subscribe([this](size_t, const auto& item) { OnAddAward(item); })
        .EndWith(Bindings());
    model.AdditionalAwardCollection.Added.Subscribe([this](size_t, const auto& item) { OnAddAddition(item); })
        .EndWith(Bindings());

    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(model.DuplicateId);
    textStage->SetText(stage ? LanguageManager::GetText(stage->NameText) : "");
    const PVELevel* const next = currentLevel ? currentLevel->GetNext() : nullptr;
    // A next level in another chapter doesn't count, nor does a stage whose NextBottom is 1. Since
    // next comes from currentLevel, the latter can't be null once next is checked.
    const bool leadsOn =
        stage && stage->NextBottom != 1 && next && next->ChapterId == currentLevel->ChapterId;
    const bool isArena = model.BattleMode == BattleMode::PVPNormal;  // its ways on begin at its own screens
    objNextButton->SetActive(leadsOn && model.IsWin() && !isArena);
    objRetryButton->SetActive(!model.IsWin() && !isArena);

    UIActionManager::Instance()->FinishAction.Subscribe([this] { OnActionFinish(); }).EndWith(Bindings());
}
// Where the player goes, other music begins.
void UIGameFinishedView::OnDestroyed() {
    if (AudioManager* const audio = AudioManager::Instance()) audio->StopSound(m_tune);
    UIScreenView::OnDestroyed();
}
void UIGameFinishedView::OnActionFinish() {
    // The callback is emptied before it is called, so a further finish event can't leave a second
    // time. Without a pending exit the event does nothing.
    if (const auto leave = std::exchange(actionFinishCallback, nullptr)) leave();
}

void UIGameFinishedView::DoArrange() {
    UIScreenView::DoArrange();
    const UIGameFinishedViewModel& model = *Model();
    const bool isSurvival = model.BattleMode == BattleMode::PVESurvival;
    // Survival is staged as a victory however it ended, with its tune and view; the title still
    // follows the real result and reads UI_RESULT_OVER unless it was won.
    const bool isVictory = model.IsWin() || isSurvival;
    if (AudioManager* const audio = AudioManager::Instance())
        m_tune = audio->PlaySound(isVictory ? "Play_audio_ui_winbattle" : "Play_audio_ui_losebattle");
    victoryView->SetActive(isVictory);
    textVictory->SetKey(model.IsWin() ? "UI_RESULT_VICTORY" : "UI_RESULT_OVER");
    defeatView->SetActive(!isVictory);
    // Not at once: a tap that was meant for the battle's cards leaves nothing unseen.
    constexpr float LOOK = 1;  // second
    // Until this fires, OnPointerClick finds ways inactive and ignores taps. The decision about
    // advice is made now and carried along by value.
    platform::After(this, LOOK, [this, isAdvised = !isVictory && model.DuplicateId > LAST_WITHOUT_ADVICE] {
        ways->SetActive(true);
        ShowAdvice(isAdvised);
    });
    objPVENormalRoot->SetActive(isVictory && !isSurvival && !model.IsChallenge);
    objPVESurvivalVictoryRoot->SetActive(isSurvival);
    objPVPNormalRoot->SetActive(model.IsChallenge);
    rewardBox->SetActive(isVictory && !isSurvival);
    if (isVictory && !isSurvival) ShowHeroes();
    // The order matters: survival comes before the arena, and the arena before the stars, so a
    // challenge shows its ranks whether won or lost. A plain defeat matches none of the three.
    if (isSurvival) {
        survivalComponent->SetResult(model.DuplicateId, model.SurvivalWipeMonster, model.SurvivalRecord);
    } else if (model.IsChallenge) {
        ShowArena();
    } else if (isVictory) {
        ShowStars();
    }
}

// One after another. The last one belongs to raids, which have no others.
void UIGameFinishedView::ShowStars() {
    constexpr float FIRST = 0.5f, NEXT = 0.2f;
    for (const auto& star : objStars)
        star->SetActive(false);
    // Has to stand before the lines below: back() needs an element, and size() - 1 would wrap
    // round to a huge number.
    if (objStars.empty()) return;
    const bool isRaid = currentLevel && currentLevel->Type() == MissionTypeEnum::Pounce;
    wells->SetActive(!isRaid);
    if (isRaid) return objStars.back()->SetActive(true);
    // Keeps the count between zero and the number of ordinary stars. With four objects, a Star of
    // 5 lights three and one of -1 lights none.
    const size_t count = std::min(static_cast<size_t>(std::max(Model()->Star, 0)), objStars.size() - 1);
    for (size_t i = 0; i < count; ++i) {
        // Three stars appear after 0.5, 0.7 and 0.9 seconds. The star is held by a reference that
        // is tested again on firing, as it may be gone by then.
        platform::After(
            this, FIRST + static_cast<float>(i) * NEXT, [star = Ref<SceneObject>(objStars[i].Get())] {
                if (!star) return;
                star->SetActive(true);
                // It starts oversized and shrinks to its normal scale; OutBack overshoots a little
                // before it settles.
                star->SetLocalScale({1.8f, 1.8f, 1});
                platform::Audio::PlayTouch("show", star->Name());
                platform::Tween::To(star.Get(), platform::TweenProperty::Scale, Vec3{1, 1, 1}, 0.25f)
                    .SetEase(platform::Ease::OutBack);
            });
    }
}

void UIGameFinishedView::ShowHeroes() {
    constexpr float ROOM = 1000, STEP = 200, SIZE = 1.05f;  // of one who stands there, in steps
    constexpr float FIRST = 1.1f, NEXT = 0.09f, HOP = 0.17f, HEIGHT = 0.28f;
    IBattlePlayer* const player = GameManager::GetActivePlayer<IBattlePlayer>();
    Spawner* const spawner = player ? player->GetHeroSpawner() : nullptr;
    std::vector<const Actor*> row;
    // The list is empty without a spawner, and a spawner exists only with a player, so the loop
    // body may use player unchecked. Ids that lead to no hero are skipped, as are heroes no longer
    // in combat.
    for (const uint64_t id : spawner ? spawner->GetSpawnedList() : std::vector<uint64_t>()) {
        const auto* const actor = dynamic_cast<const Hero*>(player->FindActor(id));
        if (actor && actor->IsInCombat()) row.push_back(actor);
    }
    // Up to five heroes stand 200 apart; more of them share the room, so eight stand 125 apart and
    // shrink to match. The lower bound of one avoids dividing by zero when nobody is left.
    const float step = std::min(STEP, ROOM / static_cast<float>(std::max<size_t>(row.size(), 1)));
    for (size_t i = 0; i < row.size(); ++i) {
        SceneObject* const piece = platform::Clone(hero->Object(), heroes);
        piece->SetActive(true);
        piece->Get<platform::MeshRenderer>()->SetModel(row[i]->GetActorTemplate()->AssetPath);
        // Centres the row on zero: four heroes get -1.5, -0.5, 0.5 and 1.5, which at a step of 200
        // puts them at x from -300 to 300. The outer ones are also shifted in depth, here by 75.
        const float fromMiddle = static_cast<float>(i) - static_cast<float>(row.size() - 1) / 2;
        const Vec3 place{fromMiddle * step, -step / 2, std::abs(fromMiddle) * step / 4};
        piece->SetLocalPosition(place);
        piece->SetLocalScale(Vec3{step, step, step} * SIZE);
        // The hop's height grows with the step, 56 for a step of 200. The number of runs is even
        // so that a hero ends where it started.
        platform::Tween::To(piece, platform::TweenProperty::Position, place + Vec3{0, step * HEIGHT, 0}, HOP)
            .SetEase(platform::Ease::OutQuad)
            .SetDelay(FIRST + static_cast<float>(i) * NEXT)
            .SetLoops(4, platform::LoopKind::BackAndForth);
    }
}

void UIGameFinishedView::ShowArena() {
    const UIGameFinishedViewModel& model = *Model();
    rankComponent->SetRank(model.MyRank, model.MyRankChange, model.IsWin());
    if (const auto me = Me::Instance()) {
        player1->SetData(me->RoleName, me->Level(), me->HeadIconId, model.MyScore, model.MyScoreChange,
                         false);
    }
    // The opponent may be unknown; the panel is then hidden rather than left with the template's
    // texts.
    player2->Object()->SetActive(model.TargetPlayer != nullptr);
    if (const Player* const target = model.TargetPlayer.get()) {
        player2->SetData(target->RoleName, target->Level(), target->HeadIconId, model.TargetScore,
                         model.TargetScoreChange, target->IsRobot);
    }
}

void UIGameFinishedView::AddAward(const std::shared_ptr<Item>& item, bool isAdditional) {
    if (!item) return;
    // The first item replaces the notice that nothing was gained; for later ones these calls
    // change nothing.
    rewawrdEmpty->SetActive(false);
    tray->SetActive(true);
    rewards->SetHorizontalPosition(0);
    const bool isCard = item->type == Item::Type::kCard, isArtifact = item->type == Item::Type::kArtifact;
    SceneObject* const cell = platform::Clone((isCard       ? cardCell
                                               : isArtifact ? artifactCell
                                                            : itemCell)
                                                  .Get(),
                                              rewardRoot);
    cell->SetActive(true);
    // Each addition goes to the very front, so two of them, A and then B, stand as B, A before the
    // ordinary awards.
    if (isAdditional) cell->MoveFirst();  // as on the stage's sheet
    if (IItemCell* const shown = cell->FirstInChildren<IItemCell>(true)) shown->ShowItem(item);
    // The marks below are for the plain item tile; cards and artifacts end here.
    if (isCard || isArtifact) return;
    if (isAdditional) ShowMark(*cell, "imgThreeStar");
    if (currentLevel && currentLevel->Type() == MissionTypeEnum::Pounce) ShowMark(*cell, "imgTagRaid");
}

// --- Ways back

void UIGameFinishedView::CheckAction(std::function<void()> leave) {
    if (m_isLeaving) return;
    UIActionManager& announcements = *UIActionManager::Instance();
    if (announcements.GetActionListCount() == 0) {
        // Set before leaving, so that further taps during the change of screens are dropped at the
        // top.
        m_isLeaving = true;
        return leave();
    }
    // The first choice stands: pressing another button while announcements run doesn't replace it.
    // It is stored before PopAction, so a finish event raised from within that call would already
    // find it.
    if (!actionFinishCallback) actionFinishCallback = std::move(leave);
    // Lies in the future on purpose. After a tap at 10000 it is 16000, and OnClick_Close refuses
    // taps until 16500, unless the finish event leaves earlier.
    lastPointTime = TimerUtil::CurDateTimeUnix() + ANNOUNCING;
    announcements.PopAction();
}
void UIGameFinishedView::OnPointerClick(const platform::PointerEvent& /*event*/) {
    if (ways->IsActive()) OnClick_Close();
}
void UIGameFinishedView::OnClick_Close() {
    const int64_t now = TimerUtil::CurDateTimeUnix();
    if (now < lastPointTime + TAP_INTERVAL) return;
    lastPointTime = now;
    // The screen is worked out now and captured by value, as the exit may run only after the
    // announcements.
    CheckAction([screen = GameFinishedRules::ScreenAfter(Model()->BattleMode, Model()->IsChallenge)] {
        LeaveFor(screen);
    });
}
void UIGameFinishedView::OnClick_Retry() {
    CheckAction([screen = GameFinishedRules::ScreenForRetry(Model()->BattleMode)] { LeaveFor(screen); });
}
void UIGameFinishedView::OnClick_NextLevel() {
    CheckAction([next = currentLevel ? currentLevel->GetNext() : nullptr] {
        if (!next) return LeaveFor("");
        // Has to be set before the lobby opens, so that the chapter screen can find the level to
        // go to.
        if (const auto me = Me::Instance()) me->PVE.NextDuplicateId = next->DuplicateId;
        LeaveFor("UIChapter");
    });
}
// What makes the heroes stronger right now is the main thing to do.
void UIGameFinishedView::ShowAdvice(bool isShown) {
    objDefeatTip->SetActive(isShown);
    // Exactly one of the three buttons ends up primary: retry without advice, otherwise advance if
    // a card can break through, and train if none can.
    const bool canAdvance = RedDots::Current().GetNewNoticeCount(NewNoticeType::CardBreakthrough) > 0;
    btnTrain->SetStyle(isShown && !canAdvance ? "button.primary" : "button.secondary");
    btnAdvance->SetStyle(isShown && canAdvance ? "button.primary" : "button.secondary");
    btnRetry->SetStyle(isShown ? "button.secondary" : "button.primary");
}

void UIGameFinishedView::OnClick_HeroUpgradeLevel() {
    LeaveFor("UIPack");
}
void UIGameFinishedView::OnClick_HeroUpgradeClass() {
    LeaveFor("UICardAdvanced");
}

}  // namespace VelmorGames
