/*
 * Builds a battle in steps spread over several frames. RunLoading awaits the steps in a fixed
 * order, and they hand on their results in members: the level's document and theme, then the HUD's
 * view. A step that fails leaves its member null, and RunLoading checks theme and view once,
 * before heroes are spawned. RunUnloading takes the stage from the player and waits until the
 * panels are released.
 */
#include "battle/hud/BattleLoader.h"

#include "battle/IBattlePlayer.h"
#include "battle/arena/RecordPlayer.h"
#include "battle/flow/BattlePlayer.h"
#include "battle/flow/LevelBuilder.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/BattleStage.h"
#include "battle/hud/FieldView.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameFinished.h"
#include "battle/level/ZoneManager.h"
#include "framework/services/AssetManager.h"
#include "platform/content/Content.h"
#include "platform/object/Scenes.h"
#include "session/interfaces/SceneFlow.h"
#include "ui/core/Screens.h"
#include "ui/core/UIActionManager.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {

Routine BattleLoading::RunLoading(BattleScene* scene, IGamePlayer* player, ProgressDelegate progress) {
    m_scene = scene;
    m_player = dynamic_cast<IBattlePlayer*>(player);
    m_settings = dynamic_cast<BattleSettings*>(player->Settings().get());
    // Null is how a failed step is told below, so nothing of an earlier run may stay here.
    m_design = nullptr;
    m_theme = nullptr;
    m_gameView = nullptr;

    m_player->SetStage(scene->Stage(), nullptr);
    // SetPlaySpeed also drops the pick and writes the speed to the store, so an equal speed is
    // spared it.
    if (m_settings && m_settings->PlaySpeed != scene->PlaySpeed()) scene->SetPlaySpeed(m_settings->PlaySpeed);
    progress(0.3f, "");
    player->Preload();
    co_await NextFrame();
    co_await NextFrame();
    co_await LoadLevel();
    progress(0.35f, "");
    // A theme means that settings and design are there too, which FillHud and the later steps use
    // unchecked.
    if (m_theme) co_await LoadUI();
    if (!m_theme || !m_gameView) {
        m_logger.ErrorFormat("The battle on {0} is called off",
                             m_settings ? m_settings->LevelDesignPath : "");
        ShowPrompt("UI_BATTLE_LOAD_FAILED");
        SceneFlow::Current().OpenLobby(GameFinishedRules::WayBack(m_settings));
        co_return;
    }
    progress(0.4f, "");
    co_await BindObject();
    progress(0.5f, "");
    co_await LoadRecorder();
    co_await SpawnHero();
    progress(0.6f, "");
    // Waits for what the steps before have set loading, ahead of the waves in PostLoad.
    co_await WaitLoading();
    progress(0.9f, "");
    co_await PostLoad();
    progress(0.95f, "");
    player->PostLoad();
    if (UIActionManager* const rewards = UIActionManager::Instance()) rewards->TryReset();
    progress(1, "");
    platform::Content::Trim();
    co_await Seconds{0.1f};
    UIViewManager::Instance()->HideLoading();
}

Routine BattleLoading::RunUnloading(IGamePlayer* player) {
    // The scene's objects go with it.
    if (auto* const battle = dynamic_cast<IBattlePlayer*>(player)) battle->SetStage(nullptr, nullptr);
    UIViewManager::Instance()->CloseQuestions();
    // Shared by the callback and the wait, so it lives as long as either needs it.
    const auto isDone = std::make_shared<bool>(false);
    UIViewManager::Instance()->ReleaseAllPanel([isDone] { *isDone = true; });
    const Until released{[isDone] { return *isDone; }};
    co_await released;
    platform::Content::Trim();
    co_await Seconds{0.1f};
}

Routine BattleLoading::LoadLevel() {
    m_design = m_settings ? LevelBuilder::Load(m_settings->LevelDesignPath) : nullptr;
    if (!m_design) co_return;
    m_theme = LevelTheme::Load(m_design->ThemePath);
    if (!m_theme) co_return;
    co_await NextFrame();
    BuildField();
    // Has to come before LoadUI, whose FillHud reads CostMax from these settings.
    LevelBuilder::CopyCosts(*m_design, *m_settings);
    co_await NextFrame();
}
void BattleLoading::BuildField() {
    ZoneManager& zones = *m_player->GetZoneManager();
    // The grid comes first: the field is built from the zones it fills.
    LevelBuilder::BuildGrid(zones, *m_design, *m_theme);
    m_scene->Field()->Build({{*m_design, zones}}, *m_theme, m_scene->GetPropRoot());
}

void BattleLoading::FillHud(UIGameViewModel& model) {
    model.MaxCost = static_cast<float>(m_settings->CostMax);
    model.CrystalHealthProperty.Set(m_settings->CrystalLevel);
    model.BattleMode = m_settings->BattleMode;
    model.Extensions = m_design->Extensions;
}
Routine BattleLoading::LoadUI() {
    UIViewManager& views = *UIViewManager::Instance();
    views.SetIsActive(true);
    const auto isDone = std::make_shared<bool>(false);
    const bool isOpening =
        OpenScreen<UIGameViewModel>([this](UIGameViewModel& model) { FillHud(model); },
                                    {.PlayEnterEffects = false}, [isDone] { *isDone = true; });
    // Waiting for a screen that doesn't open might never end; the null view makes RunLoading call
    // the battle off.
    if (!isOpening) co_return;
    const Until opened{[isDone] { return *isDone; }};
    co_await opened;
    // If another screen has got on top the view stays null, which calls the battle off as well.
    if (const auto* const controller = dynamic_cast<UIGameController*>(views.Peek())) {
        m_gameView = controller->GetGameView();
    }
    // From now on: heroes get their bars as they come.
    m_scene->SetGameView(m_gameView.Get());
}

Routine BattleLoading::BindObject() {
    auto* const player = dynamic_cast<IGamePlayer*>(m_player);
    for (const auto& proxy : platform::Scenes::FindAll<ObjectProxy>())
        proxy->BindToGame(player);
    co_await NextFrame();
    // Early enough for WaitLoading to cover what this sets loading.
    for (const int monster : LevelBuilder::MonstersOf(*m_design))
        m_player->PreloadActor(monster);
}

Routine BattleLoading::SpawnRecorded(RecordPlayer* player) {
    constexpr int IN_A_FRAME = 20;
    // Counting from 1 puts the pause after each full batch: 45 actors pause after 20 and 40. A
    // null player ends the loop at once.
    for (int i = 1; player && player->SpawnNext(); ++i) {
        if (i % IN_A_FRAME == 0) co_await NextFrame();
    }
}
Routine BattleLoading::WaitLoading() {
    const Until loaded{[stage = m_scene->Stage()] {
        const AssetManager* const assets = AssetManager::Instance();
        // A missing asset manager counts as nothing to load.
        return stage->GetTaskCount() == 0 && (!assets || assets->GetTaskCount() == 0);
    }};
    co_await loaded;
}

Routine BattleLoading::PostLoad() {
    for (const auto& extension : m_design->Extensions) {
        if (const auto* buff = dynamic_cast<const LevelExtensionBuff*>(extension.get()))
            m_player->AddLevelBuff(*buff);
    }
    // The number told to the player becomes the HUD's total; BattleScene adds one for each monster
    // summoned later.
    const int shown = LevelBuilder::FillWaves(
        *m_player, *m_design, *m_settings,
        [this](int time, int monsterId) { m_scene->AddBossWarning(time, monsterId); });
    co_await NextFrame();
    if (m_gameView) m_gameView->Model()->TotalMonsterProperty.Set(shown);
    LevelBuilder::ApplyRestricts(*m_player, *m_settings);
    LevelBuilder::ApplyElementalBuffs(*m_player);
}

}  // namespace VelmorGames
