/*
 * Runs the arena's battle, with two halves on one table, and its replays. The loader builds the
 * lower half from the level and the upper one from its mirror image, then spawns heroes and
 * completes both sides; for a replay it leaves out those last steps. The scene follows the events
 * of the red field for its counters. A live battle ends in the result screen once the server's
 * answer is here, while a replay goes straight back to the lobby.
 */
#include "battle/hud/PVPScene.h"

#include <algorithm>

#include "battle/actors/Effect.h"
#include "battle/arena/ArenaBuilder.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/LevelBuilder.h"
#include "battle/hud/FieldView.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameFinished.h"
#include "battle/level/Placement.h"
#include "battle/level/Spawner.h"
#include "framework/kernel/GameDefines.h"
#include "platform/object/Scenes.h"
#include "platform/store/Store.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Item.h"
#include "session/model/Player.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Screens.h"
#include "ui/core/Tips.h"

namespace VelmorGames {

// === The scene

void PVPScene::OnGamePostLoad() {
    BattleScene::OnGamePostLoad();
    // Only the red side is listened to, since the HUD speaks for it. Without a PVPPlayer or a red
    // field nothing is subscribed.
    PVPField* const red = GetPlayer() ? GetPlayer()->GetBattleField(true) : nullptr;
    if (!red) return;
    red->OnRecive<CombatHeroCountChangedEvent>()
        .Subscribe(
            [this](const auto& event) { OnRemainingHeroCountChanged(event.HeroLimit - event.HeroCount); })
        .EndWith(Disposer());
    red->OnRecive<CombatMonsterDiedEvent>()
        .Subscribe([this](const auto& event) { OnActorDied(event.Died, event.Killer); })
        .EndWith(Disposer());
}
void PVPScene::OnGamePlayerStart() {
    BattleScene::OnGamePlayerStart();
    if (!GetPlayer()) return;
    const auto* const stage = GetPlayer()->GetPVPSettings()->Template;
    OnRemainingHeroCountChanged(stage ? stage->BattleHero : PVPField::HERO_LIMIT);
}

void PVPScene::OnBattleStateChanged(BattleState prevState, BattleState nextState) {
    BattleScene::OnBattleStateChanged(prevState, nextState);
    const PVPPlayer* const player = GetPlayer();
    // Only a replay leaves from here. A live battle waits for ShowGameResult.
    if (nextState != BattleState::Result || !player || !player->IsReplayMode()) return;
    const bool hadOpponent = !player->GetPVPSettings()->Player2ReportData.empty();
    SceneFlow::Current().OpenLobby(GameFinishedRules::ScreenAfter(BattleMode::PVPNormal, hadOpponent));
}

// Compares addresses, so the very actor must be in the player's list, not just one of the same
// kind.
bool PVPScene::HasPanels(Actor& actor) const {
    return std::ranges::count(Player()->GetHeroList(), &actor) > 0;
}

// Mirrors the camera to the other end of the table. With a height of 20, a z of -4 becomes 24, and
// a tilt of 60 becomes 120 while the roll goes from 0 to 180. Applied twice, the sums give the old
// values back, so it must be called once only.
void PVPScene::FlipCamera() {
    SceneObject* const camera = platform::Camera::Main()->Object();
    const Vec3 place = camera->Position(), angles = camera->Angles();
    camera->SetAngles({180 - angles.x, angles.y, 180 - angles.z});
    camera->SetPosition({place.x, place.y, PVPPlayer::BATTLEFILED_HEIGHT - place.z});
}

void PVPScene::ShowGameResult(const Protocol::S2CPvpBattleEndAck& ack) {
    constexpr int ALL_STARS = 3;
    OnShowGameResult();
    const PVPSettings& settings = *GetPlayer()->GetPVPSettings();
    if (!Network::PvpBattleEnd::IsSuccess(ack)) {
        ShowPrompt("UI_BATTLE_RESULT_REFUSED");
        return SceneFlow::Current().OpenLobby(
            GameFinishedRules::ScreenAfter(BattleMode::PVPNormal, !settings.PlaceId));
    }
    OpenScreen<UIGameFinishedViewModel>([&](UIGameFinishedViewModel& model) {
        model.BattleMode = BattleMode::PVPNormal;
        // A PlaceId of 0 means a challenge; then the stage's own id is shown instead.
        model.DuplicateId = settings.PlaceId ? settings.PlaceId : settings.DuplicateId;
        model.BattleResult = GetPlayer()->BattleResult();
        model.IsChallenge = !settings.PlaceId;
        model.Star = ALL_STARS;  // of a place
        if (ack.MyRank) {
            model.MyRank = ack.MyRank->Rank;
            // New rank minus old, so a climb from 12 to 9 gives -3. An OldRank of 0 counts as no
            // rank before and shows no change.
            model.MyRankChange = ack.OldRank != 0 ? ack.MyRank->Rank - ack.OldRank : 0;
            model.Dan = ack.MyRank->Dan;
            model.MyScore = ack.MyRank->Score;
            model.MyScoreChange = ack.MyScoreChange;
            model.TargetScore = ack.TragetTotalScore;
            model.TargetScoreChange = ack.TragetScoreChange;
            model.TargetPlayer = settings.Player2;
        }
        for (const auto& change : ack.Changes) {
            if (change.Count >= 0) model.AwardCollection.Add(Item::Create(change));
        }
    });
}

// === The loader

void PVPLoader::BuildField() {
    PVPPlayer& player = GetPlayer();
    // Lives only until the end of this function, and a FieldPart refers to its design without
    // copying it.
    const LevelDesign upper = LevelBuilder::Mirrored(*m_design, *m_theme);
    const auto build = [&](bool isLower, const LevelDesign& design,
                           std::unique_ptr<ZoneManager>& unused) -> FieldPart {
        BattleSide* const half = player.GetHalf(isLower);
        // A half where nobody plays has no zones of its own. The loader then keeps a ZoneManager
        // for it, so that its cells can be built and shown all the same.
        if (!half) unused = std::make_unique<ZoneManager>();
        ZoneManager& zones = half ? *half->GetZoneManager() : *unused;
        LevelBuilder::BuildGrid(zones, design, *m_theme);
        return {design, zones};
    };
    // The lower half has to come first, because cards are dragged over the first part.
    m_scene->Field()->Build({build(true, *m_design, m_lower), build(false, upper, m_upper)}, *m_theme,
                            m_scene->GetPropRoot());
}

void PVPLoader::FillHud(UIGameViewModel& model) {
    const PVPSettings& settings = *GetPlayer().GetPVPSettings();
    // The base goes first, so that the values set below are the ones that stay.
    BattleLoading::FillHud(model);
    model.BattleMode = BattleMode::PVPNormal;
    model.DuplicateId = settings.Template ? settings.Template->ID : 0;
    const bool isAuto = platform::Store::GetInt(GameDefines::PREFS_PLAYER_AUTO_MODE, 0) > 0;
    // A replay wins over the stored choice. That choice counts as automatic above 0, and as manual
    // if nothing was ever stored.
    model.AutoMode = settings.IsReplayMode() ? AutoMode::Replay
                     : isAuto                ? AutoMode::Trusted
                                             : AutoMode::Manual;
}

Routine PVPLoader::BindObject() {
    if (GetPlayer().IsWatchedFromAbove()) dynamic_cast<PVPScene*>(m_scene)->FlipCamera();
    co_await BattleLoading::BindObject();
    // The scene's field speaks for the lower half. The upper one's lanes show on it, too.
    BattleSide* const upper = GetPlayer().GetHalf(false);
    // Without an upper player these are the zones that BuildField made, so it has to run before
    // this.
    ZoneManager* const zones = upper ? upper->GetZoneManager() : m_upper.get();
    for (const auto& field : platform::Scenes::FindAll<ZoneProxy>()) {
        if (zones) zones->BindObject(field->Object());
    }
}

Routine PVPLoader::LoadRecorder() {
    // One after the other: the second record starts only when the first is done.
    co_await SpawnRecorded(GetPlayer().GetRecorder1());
    co_await SpawnRecorded(GetPlayer().GetRecorder2());
}

Routine PVPLoader::SpawnHero() {
    // A replay takes its actors from the records, so none are spawned here.
    if (GetPlayer().IsReplayMode()) co_return;
    ArenaBuilder::SpawnHeroes(GetPlayer());
    co_await NextFrame();
    if (EffectManager* const effects = m_player->GetHeroSpawner()->GetEffectManager()) {
        effects->PreloadEffect(GameDefines::EFFECT_CFGID_BIRTH01);
    }
}

Routine PVPLoader::PostLoad() {
    if (GetPlayer().IsReplayMode()) co_return;
    // The wave levels go into the design before the base works on it, and the sides are completed
    // after that. A replay skips all three steps.
    ArenaBuilder::SetWaveLevels(GetPlayer(), *m_design);
    co_await BattleLoading::PostLoad();
    ArenaBuilder::CompleteSides(GetPlayer(), *m_design);
}

}  // namespace VelmorGames
