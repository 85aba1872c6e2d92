/*
 * Runs the lobby as a scene: LobbyPlayer owns the actors that its screens show, and
 * LobbyPlayerLoader brings the screens up and puts them away. Loading restores the earlier
 * screens, opens the requested one, requests the strongest heroes' models and lifts the loading
 * screen at the end. What is held for the visit stands in m_heldModels and m_heldViews and is
 * given back in UnloadScene.
 */
#include "app/lobby/Lobby.h"

#include <algorithm>
#include <stdexcept>

#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/Model.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/SystemContext.h"
#include "framework/services/AssetManager.h"
#include "framework/services/AudioManager.h"
#include "platform/content/Content.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/Tutorial.h"
#include "session/model/Me.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

// The panels of the bar that are opened most.
constexpr LobbyPanelType PRELOADED[] = {LobbyPanelType::BD_Map, LobbyPanelType::BD_HeroPack};
// What a player opens next who comes back to the village itself.
constexpr const char* OPENED_NEXT[] = {"UIPackView", "UICardAdvancedView"};
constexpr size_t PRELOADED_HEROES = 6;

}  // namespace

// --- LobbyPlayer

LobbyPlayer::LobbyPlayer() = default;
// Defined here because the header only declares ActorManager, and destroying the unique_ptr needs
// the whole type.
LobbyPlayer::~LobbyPlayer() = default;

void LobbyPlayer::OnActivate() {
    GamePlayer::OnActivate();
    m_actorMgr = std::make_unique<ActorManager>();
    const auto context = std::make_shared<SystemContext>();
    context->Set(std::make_shared<AbilityManager>());  // heroes come with their skills
    m_actorMgr->SetContext(context);
}
bool LobbyPlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    m_actorMgr->OnUpdate(time, delta);
    return false;
}
void LobbyPlayer::OnGameStop(int time, int delta) {
    GamePlayer::OnGameStop(time, delta);
    m_actorMgr->Reset();
}

Model* LobbyPlayer::SpawnModel(const std::shared_ptr<Card>& card) {
    // Null until OnActivate has created the manager.
    return m_actorMgr ? m_actorMgr->SpawnModel(card) : nullptr;
}
void LobbyPlayer::RecycleActor(Actor* actor) {
    if (m_actorMgr) m_actorMgr->RecycleActor(actor);
}
platform::SceneObject* LobbyPlayer::GetAttachRoot() const {
    throw std::logic_error("the lobby has no field that bars could hang over");
}
void LobbyPlayer::OnRecvCmd(const std::shared_ptr<ActorCommand>& /*command*/) {
    throw std::logic_error("nobody in the lobby takes a battle's orders");
}

// --- LobbyPlayerLoader

Routine LobbyPlayerLoader::LoadScene(LobbyScene* scene, LobbyPlayer* player, ProgressDelegate progress) {
    UIViewManager& views = *UIViewManager::Instance();
    // The flag is shared, so a finish callback that is kept longer than this routine still has
    // something to write to.
    const auto isDone = std::make_shared<bool>(false);
    const std::function<void()> finish = [isDone] { *isDone = true; };
    const Until finished{[isDone] { return *isDone; }};

    progress(0.3f, "");
    for (const LobbyPanelType panel : PRELOADED)
        co_await views.PreloadPanel(std::string(LobbyPanelOf(panel).Screen) + "Controller");
    views.Restore(finish, true);
    Guides::Current().LobbyLoaded = true;
    co_await finished;
    progress(0.5f, "");
    // With restored screens the player is not in the village itself, so these two views are loaded
    // ahead only when there are none.
    if (views.GetScreensCount() == 0) {
        for (const char* const view : OPENED_NEXT)
            m_heldViews.push_back(views.PreloadTemplate(view));
    }

    *isDone = false;
    const auto* const settings = dynamic_cast<const LobbyPlayerSettings*>(player->Settings().get());
    scene->OpenScreen(settings ? settings->ScreenType : "", finish);
    co_await finished;
    scene->SwitchBottomBar();
    PreloadHeroes();

    // Comes after the requests of PreloadHeroes, and waits until the AssetManager has no task left
    // at all.
    const Until loaded{[] { return AssetManager::Instance()->GetTaskCount() == 0; }};
    co_await loaded;
    scene->OnGamePostLoad();
    co_await NextFrame();
    AudioManager::Instance()->PlayMusic(GameDefines::LOBBY_BGM);
    progress(1, "");
    views.HideLoading();
}

void LobbyPlayerLoader::PreloadHeroes() {
    std::vector<std::shared_ptr<Card>> heroes = Me::Instance()->GetDescendCardListByRealLevel();
    heroes.resize(std::min(heroes.size(), PRELOADED_HEROES));
    for (const std::shared_ptr<Card>& hero : heroes) {
        if (!hero->Template()) continue;
        // One entry for each load, even if two heroes share a path, so that UnloadScene releases
        // as often as was loaded. Heroes without a template are skipped and not replaced by the
        // next in line.
        m_heldModels.push_back(hero->Template()->AssetPath);
        AssetManager::Instance()->LoadObjectAsync<SceneObject>(m_heldModels.back(), nullptr);
    }
}

Routine LobbyPlayerLoader::UnloadScene(LobbyScene*, LobbyPlayer*, ProgressDelegate) {
    AudioManager::Instance()->StopMusic(GameDefines::LOBBY_BGM);
    Guides::Current().LobbyLoaded = false;

    const auto isDone = std::make_shared<bool>(false);
    const std::function<void()> finish = [isDone] { *isDone = true; };
    const Until finished{[isDone] { return *isDone; }};
    RewardQueue::Current().Shutdown();  // else each popup that closes would open the next one
    UIViewManager::Instance()->CloseQuestions();
    UIViewManager::Instance()->SaveAndRelease(finish);
    // The held views and models are let go only after the screens have been saved and released, as
    // these may still use them.
    co_await finished;
    m_heldViews.clear();
    // The exchange leaves the list empty, so the next visit does not release these models again.
    for (const std::string& model : std::exchange(m_heldModels, {}))
        AssetManager::Instance()->Release(model);
    // Last, so that what was just given up can be trimmed too.
    Content::Trim();
}

}  // namespace VelmorGames
