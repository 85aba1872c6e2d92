/*
 * Takes a single-player battle from loading to its result. The loader fills the level, the HUD and
 * the heroes, and files a training stage's lent heroes in the scene's StoryTrainningActorIn, keyed
 * by story. The scene empties its hands from there: key 0 when play begins, another key on playing
 * ticks while its story is the current one. Once the end of the battle is acknowledged, the scene
 * returns to the lobby or opens the result screen, and may keep the battle report for its chapter.
 * The map is cleared when the player stops, so no entry reaches the next battle.
 */
#include "battle/hud/PVEScene.h"

#include <algorithm>

#include "battle/actors/ActorManager.h"
#include "battle/actors/Effect.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/LevelBuilder.h"
#include "battle/hud/FieldView.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameCardViews.h"
#include "battle/hud/UIGameFinished.h"
#include "battle/level/Hint.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "battle/report/BattleReport.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "net/NetPacket.h"
#include "session/interfaces/SceneFlow.h"
#include "session/interfaces/Tutorial.h"
#include "session/model/Card.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Screens.h"
#include "ui/core/Tips.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {

namespace {
constexpr int USUAL_HEROES = 6;
constexpr int THREE_STARS = 3;
constexpr size_t MAX_REPORT =
    Network::NetPacket::MAX_BUILT_LEN - 1024;  // with room for the rest of the request

// Traps and barriers come as cards like heroes, but PutStoryActor gives them only a view in the
// HUD and spawns no actor. A card without a template counts as no prop and so takes the hero's
// way.
bool IsProp(const Card& card) {
    return card.Template() && (card.Template()->Id == ActorManager::ACTOR_CFGID_TRAP ||
                               card.Template()->Id == ActorManager::ACTOR_CFGID_BARRIER);
}
}  // namespace

// === The scene

void PVEScene::KernelLoaded() {
    BattleScene::KernelLoaded();
    OnEvent<TakeOverWarnning>()
        .Subscribe([](const auto&) { ShowPrompt("TEXT_TAKE_OVER_WARNNING"); })
        .EndWith(Disposer());
}
void PVEScene::OnGamePlayerStart() {
    BattleScene::OnGamePlayerStart();
    const PVEPlayer* const player = GetPlayer();
    const PVESettings* const settings = player ? player->GetPVESettings() : nullptr;
    // The counter starts at the stage's own limit, or at six where there are no settings or no
    // stage.
    OnRemainingHeroCountChanged(settings && settings->Template ? settings->Template->BattleHero
                                                               : USUAL_HEROES);
    // Nobody would give orders, and the player waits for them.
    if (settings && settings->IsAutoFight && !player->IsAutoFight()) ShowPrompt("UI_LINEUP_NO_REPORT");
}
void PVEScene::OnGamePlayerPlaying(int time, int delta) {
    BattleScene::OnGamePlayerPlaying(time, delta);
    const auto* const story = Story::Current().CurStoryTemplate();
    // This comes again on each playing tick while the story lasts, so PutStoryActor has to skip
    // what it has already brought. The test for an empty map spares stages without lent heroes the
    // look-up.
    if (story && !StoryTrainningActorIn.empty()) PutStoryActor(story->ID);
}
void PVEScene::OnGamePlayerStop() {
    BattleScene::OnGamePlayerStop();
    StoryTrainningActorIn.clear();
}
void PVEScene::OnBattleStateChanged(BattleState prevState, BattleState nextState) {
    BattleScene::OnBattleStateChanged(prevState, nextState);
    // The loader has already spawned the heroes under key 0, so here they are only put on their
    // places. An entry already put is skipped if this state comes again.
    if (nextState == BattleState::Playing) PutStoryActor(0);
}

void PVEScene::PutStoryActor(int id) {
    const auto list = StoryTrainningActorIn.find(id);
    IBattlePlayer* const player = Player();
    if (list == StoryTrainningActorIn.end() || !player) return;
    UIGameView* const hud = GameView();
    // By reference, because IsPuted and ActorId must still be there on the next call.
    for (TrainningPut& put : list->second) {
        if (put.IsPuted) continue;
        const bool isProp = put.Card && IsProp(*put.Card);
        const int cost = static_cast<int>(player->TotalCost());
        UIGameActorHeadView* card = nullptr;
        if (id == 0) {
            // The card should be in the HUD already. IsPuted stays false until the card is found
            // and put, so a card that is missing now leaves the entry open for a later call.
            card = hud ? hud->FindCardView(put.ActorId, isProp) : nullptr;
        } else if (isProp) {
            put.IsPuted = true;
            card = hud ? hud->AddNewPropView(cost) : nullptr;
        } else {
            // Marked before the spawn, or the next tick would bring the same hero again. It also
            // means that a failed spawn is not repeated.
            put.IsPuted = true;
            Spawner* const spawner = player->GetHeroSpawner();
            Hero* const hero =
                spawner ? spawner->SpawnHero(put.Card, ActorRace::Red, put.Modifiers) : nullptr;
            if (!hero) continue;
            // This hero enters a battle that is under way, so he is registered and gets his ready
            // and begin calls here, in this order, before the HUD makes his card.
            put.ActorId = hero->GetActorId();
            player->RegisterActor(hero);
            hero->OnPlayReady();
            hero->OnPlayBegin();
            card = hud ? hud->AddNewCard(hero, cost) : nullptr;
        }
        // Without a given place he stays a card in the HUD, for the player to use.
        if (!put.IsPosition || !card) continue;
        put.IsPuted = true;
        card->PutOn(put.Pos);
    }
}

// --- After the battle

void PVEScene::ShowGameResult(const Protocol::S2CDuplicateBattleEndAck& ack) {
    OnShowGameResult();
    const PVEPlayer* const player = GetPlayer();
    const PVESettings* const settings = player ? player->GetPVESettings() : nullptr;
    // A stage that the story forces shows no result screen: both of its ways out below lead to the
    // lobby.
    const bool isLed = settings && Story::Current().IsForceDuplicate(settings->Template);
    if (!Network::MissionBattleEnd::IsSuccess(ack)) {
        ShowPrompt("UI_BATTLE_RESULT_REFUSED");
        const BattleMode mode = settings ? settings->BattleMode : BattleMode::Unknow;
        return SceneFlow::Current().OpenLobby(isLed ? "" : GameFinishedRules::ScreenAfter(mode, false));
    }
    // The order counts. If this returns true, neither the lobby nor the result is opened from
    // here, not even for a stage that the story forces.
    if (Story::Current().CheckNewPlayer(false)) return;
    if (isLed) return SceneFlow::Current().OpenLobby();
    OpenResult(ack);
    // KeepReport uses the player and the settings without testing them, so the test of `settings`
    // here has to stay in front of it.
    if (ack.Star == THREE_STARS && settings && settings->BattleMode == BattleMode::PVEResource) KeepReport();
}

void PVEScene::OpenResult(const Protocol::S2CDuplicateBattleEndAck& ack) {
    const PVEPlayer& player = *GetPlayer();
    const PVESettings& settings = *player.GetPVESettings();
    const Template::DuplicateTemplateX* const stage = settings.Template;
    // Gains of this battle, those of the third star apart.
    std::vector<std::shared_ptr<Item>> awards, additional;
    for (const auto& change : ack.Changes) {
        // A change below zero is a loss and no award. A count of 0 still passes.
        if (change.Count < 0) continue;
        const std::shared_ptr<Item> item = Item::Create(change);
        // Decided by id, and only with three stars. If the stage's bonus has id 7, a change of id
        // 7 goes to the additional awards and one of id 8 to the usual ones; with two stars both
        // are usual.
        const bool isAdditional = ack.Star == THREE_STARS && stage &&
                                  std::ranges::any_of(stage->AdditionalBonuss, [&](const auto& bonus) {
                                      return bonus.Id == change.Id;
                                  });
        if (item) (isAdditional ? additional : awards).push_back(item);
    }
    OpenScreen<UIGameFinishedViewModel>([&](UIGameFinishedViewModel& model) {
        model.BattleMode = settings.BattleMode;
        model.DuplicateId = settings.DuplicateId;
        model.BattleResult = player.BattleResult();
        model.IsBossLevel = stage && stage->Type == MissionTypeEnum::Boss;
        model.Star = ack.Star;
        model.SurvivalWipeMonster = player.KilledMonsterCount();
        model.SurvivalRecord = settings.SurvivalRecord;
        model.AwardCollection.AddRange(awards);
        model.AdditionalAwardCollection.AddRange(additional);
    });
    m_logger.Log("Bingo!");
}

// Compresses the report and saves it under the stage's chapter. It gives up without a word if the
// stage is unknown, if there is no report, or if compressing for MAX_REPORT yields nothing.
void PVEScene::KeepReport() {
    PVEPlayer* const player = GetPlayer();
    const PVESettings& settings = *player->GetPVESettings();
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(settings.DuplicateId);
    if (!stage || !player->GetBattleReport()) return;
    const auto compressed = player->GetBattleReport()->CompressForUpload(MAX_REPORT);
    if (!compressed) return;
    const Codec::Bytes report = *compressed;
    const int chapter = stage->Chapter;
    if (!player->IsTakenOver()) return SaveBattleReport(chapter, report);
    // The answer comes after this function has returned, so the callback holds its own copies of
    // the chapter and the report. It also holds a bare `this`, which is why the wait is tied to
    // the Disposer. Any answer but OK keeps nothing.
    AskPopup<UIPopupConfirmViewModel>(
        [](UIPopupConfirmViewModel& popup) {
            popup.Title = LanguageManager::GetText("TEXT_TAKE_OVER_PROMPT_TITLE");
            popup.ContentTextKey = "TEXT_TAKE_OVER_PROMPT_MESSAGE";
            popup.ComesUnasked = true;
        },
        [this, chapter, report](DialogResult result) {
            if (result == DialogResult::OK) SaveBattleReport(chapter, report);
        })
        .EndWith(Disposer());
}
// Stores the report twice: at once in Me, then by a request to the server. The formation lists the
// heroes' Index values in the order of HeroInfos; a hero without PropertyBaseInfo is left out, so
// it can be shorter than that list.
void PVEScene::SaveBattleReport(int chapterId, const Codec::Bytes& reportData) {
    std::vector<int32_t> formation;
    const PVEPlayer* const player = GetPlayer();
    if (const PVESettings* const settings = player ? player->GetPVESettings() : nullptr) {
        for (const auto& hero : settings->HeroInfos) {
            if (hero.PropertyBaseInfo) formation.push_back(hero.PropertyBaseInfo->Index);
        }
    }
    if (const auto me = Me::Instance()) {
        me->PVE.SetChapterReport(chapterId, {.Report = reportData, .Formation = formation});
    }
    // Nobody waits for the reply, and an error is swallowed, so the copy in Me stays even if the
    // request fails. Unlike the popup, the request is not tied to the scene's Disposer.
    Network::SetResDuplicateReport()
        .SetChapterId(chapterId)
        .SetReportData(reportData)
        .SetFormation(formation)
        .SendAsObservable()
        .Subscribe([](const auto&) {}, [](const std::exception_ptr&) {})
        .ForGood();
}

// === The loader

PVESettings* PVELoader::Settings() const {
    // Null for settings of another kind. The methods below use the result without a test, so this
    // loader has to be given PVESettings.
    return dynamic_cast<PVESettings*>(m_settings);
}
bool PVELoader::IsTraining() const {
    const auto* const stage = Settings()->Template;
    return stage && (stage->Type == MissionTypeEnum::Teach || stage->Type == MissionTypeEnum::Constraint);
}
// Null, too, if a training stage has no entry in the configuration. SpawnHero goes by IsTraining
// and not by this, so such a stage gets no heroes at all rather than the player's own.
const Template::TrainningDuplicateTemplate* PVELoader::Training() const {
    return IsTraining() ? ConfigManager::Instance().FindTrainningDuplicateTemplate(Settings()->Template->ID)
                        : nullptr;
}

Routine PVELoader::LoadLevel() {
    co_await BattleLoading::LoadLevel();
    if (!m_design || !m_theme) co_return;
    for (const SlotSetting& slot : m_design->SlotSettings) {
        const SlotContentSetting* const content = slot.Current();
        if (!content || content->ContentType != SlotContentSetting::Type::Modifier) continue;
        // The piece is found by its name alone, so PieceName must give the same name here as when
        // the piece was put below the prop root. A piece that is not found, or has no Hint, is
        // passed over.
        const SceneObject* const piece =
            m_scene->GetPropRoot()->FindPath(FieldView::PieceName(*content, slot.Position));
        if (Hint* const hint = piece ? piece->Get<Hint>() : nullptr) hint->SetContent(*content);
    }
    if (const auto* const trap = m_design->FindExtension<LevelExtensionTrap>()) {
        m_settings->TrapId = trap->Id;
        m_settings->TrapCost = trap->Cost;
    }
}

// Marks the trap and the box as delayed if a story brings them; PutStoryActor adds their views
// later. The marks go into the design before BattleLoading::FillHud runs, so whatever it reads
// there already has them.
void PVELoader::FillHud(UIGameViewModel& model) {
    // What a story brings comes with it.
    if (const auto* const training = Training()) {
        for (const auto& entry : training->CombatHeros) {
            const auto* const hero = ConfigManager::Instance().FindTrainningHeroTemplate(entry.Id);
            // Story 0 means there from the beginning, so nothing is delayed for it.
            if (!hero || entry.Story == 0) continue;
            if (hero->CombatHero == ActorManager::ACTOR_CFGID_TRAP) {
                if (auto* const trap = m_design->FindExtension<LevelExtensionTrap>()) trap->IsDelay = true;
            } else if (hero->CombatHero == ActorManager::ACTOR_CFGID_BARRIER) {
                if (auto* const box = m_design->FindExtension<LevelExtensionBox>()) box->IsDelay = true;
            }
        }
    }
    BattleLoading::FillHud(model);
    model.DuplicateId = Settings()->Template ? Settings()->Template->ID : 0;
    // Its record may have been damaged.
    const auto* const player = dynamic_cast<const PVEPlayer*>(m_player);
    model.AutoMode = player && player->IsAutoFight() ? AutoMode::Trusted : AutoMode::Manual;
}

// Makes a TrainningPut of each lent hero and files it under its story. Heroes of story 0 are
// spawned now, the others only when PutStoryActor reaches their story.
void PVELoader::SpawnTrainingHeroes() {
    const auto* const training = Training();
    auto* const scene = dynamic_cast<PVEScene*>(m_scene);
    if (!training || !scene) return;
    for (const auto& entry : training->CombatHeros) {
        const auto* const record = ConfigManager::Instance().FindTrainningHeroTemplate(entry.Id);
        const std::shared_ptr<Card> card = record ? Card::CreateFromTemplate(record->CombatHero) : nullptr;
        if (!card) continue;
        // The quality goes first, so that the refresh of the skills finds both quality and level
        // in place.
        card->SetQuality(record->Class);
        card->SetLevelAndRefreshSkills(record->Level);
        TrainningPut put;
        put.Card = card;
        // Matched by the entry's own id, not by the CombatHero of its record. Without a match
        // IsPosition stays false and nobody is put on the field by himself.
        const auto place = std::ranges::find(training->DefaultPositions, entry.Id,
                                             &Template::TrainningDuplicateTemplate::DefaultPosition::Id);
        if (place != training->DefaultPositions.end()) {
            put.IsPosition = true;
            put.Pos = {place->Xposition, place->YPosition};
        }
        // Each pair becomes one fixed modifier: an Id of 4 with a Value of 50 gives the property
        // numbered 4 a FIX modifier of 50.
        for (const auto& number : record->BattleTimes) {
            put.Modifiers.push_back(
                {static_cast<PropertyType>(number.Id), PropertyModifier::FIX, number.Value});
        }
        // A story's hero is only preloaded, to be ready when he is spawned during the battle. For
        // the others the actor's id is kept, since PutStoryActor finds their cards by it. The
        // spawner needs no test, as SpawnHero has made it before calling.
        if (entry.Story != 0) {
            m_player->PreloadActor(record->CombatHero);
        } else if (const Hero* hero =
                       m_player->GetHeroSpawner()->SpawnHero(card, ActorRace::Red, put.Modifiers)) {
            put.ActorId = hero->GetActorId();
        }
        scene->StoryTrainningActorIn[entry.Story].push_back(std::move(put));
    }
}
// Takes the heroes from the first source that applies: those lent by a training stage, then
// HeroInfos of the settings, then the player's own cards with local ids 0 to 9, where ids without
// a card are skipped.
Routine PVELoader::SpawnHero() {
    constexpr int HAND = 10;
    Spawner* const spawner = m_player->GetHeroSpawner();
    if (!spawner) co_return;
    if (IsTraining()) {
        SpawnTrainingHeroes();
    } else if (!Settings()->HeroInfos.empty()) {
        for (const auto& hero : Settings()->HeroInfos)
            spawner->SpawnHero(hero, ActorRace::Red);
    } else if (const auto me = Me::Instance()) {
        for (int id = 0; id < HAND; ++id) {
            if (const auto card = me->GetCardByLocalId(id)) spawner->SpawnHero(card, ActorRace::Red, {});
        }
    }
    co_await NextFrame();
    if (EffectManager* const effects = spawner->GetEffectManager())
        effects->PreloadEffect(GameDefines::EFFECT_CFGID_BIRTH01);
}

Routine PVELoader::PostLoad() {
    if (m_settings->BattleMode == BattleMode::PVEMaze) {
        const ConfigManager& config = ConfigManager::Instance();
        const auto* const mainStage = config.FindDuplicateTemplate(Settings()->MazeMainDuplicateId);
        const auto* const maze = config.FindMazeTemplate(Settings()->MazeId);
        const int designed = mainStage && mainStage->DesignerPower ? mainStage->DesignerPower->Level : 1;
        // The higher of the two levels counts, and the maze's correction is added to it. A
        // designed level of 20, a MazeLevel of 25 and a correction of 3 give 28. Without a main
        // stage or its DesignerPower the designed level is 1.
        const int level = std::max(designed, Settings()->MazeLevel) + (maze ? maze->MonsterLevelFix : 0);
        // Replaces the level of every wave, before BattleLoading::PostLoad runs, so that it finds
        // the new ones.
        for (WaveSetting& wave : m_design->WaveSettings)
            wave.MonsterLevel = level;
    }
    co_await BattleLoading::PostLoad();
    auto* const player = dynamic_cast<BattlePlayer*>(m_player);
    // The level buffs are added only after the base has finished, one call for each modifier of a
    // profession.
    for (const auto& [profession, modifiers] : Settings()->Buffs) {
        for (const PropertyModifier& modifier : modifiers) {
            player->AddLevelBuff(profession, static_cast<int>(modifier.PropertyType), modifier.ModifyType,
                                 modifier.Value);
        }
    }
}

}  // namespace VelmorGames
