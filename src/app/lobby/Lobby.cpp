#include "app/lobby/Lobby.h"

#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/AssetManager.h"
#include "framework/services/AudioManager.h"
#include "platform/content/Content.h"
#include "session/interfaces/Tutorial.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

// The panels of the bar that are opened most.
constexpr LobbyPanelType PRELOADED[] = {LobbyPanelType::BD_Map, LobbyPanelType::BD_HeroPack};

}  // namespace

bool LobbyPlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    return false;
}

Routine LobbyPlayerLoader::LoadScene(LobbyScene* scene, LobbyPlayer* player, ProgressDelegate progress) {
    UIViewManager& views = *UIViewManager::Instance();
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

    *isDone = false;
    const auto* const settings = dynamic_cast<const LobbyPlayerSettings*>(player->Settings().get());
    scene->OpenScreen(settings ? settings->ScreenType : "", finish);
    co_await finished;
    scene->SwitchBottomBar();

    const Until loaded{[] { return AssetManager::Instance()->GetTaskCount() == 0; }};
    co_await loaded;
    scene->OnGamePostLoad();
    co_await NextFrame();
    AudioManager::Instance()->PlayMusic(GameDefines::LOBBY_BGM);
    progress(1, "");
    views.HideLoading();
}

Routine LobbyPlayerLoader::UnloadScene(LobbyScene*, LobbyPlayer*, ProgressDelegate) {
    AudioManager::Instance()->StopMusic(GameDefines::LOBBY_BGM);
    Guides::Current().LobbyLoaded = false;

    const auto isDone = std::make_shared<bool>(false);
    const std::function<void()> finish = [isDone] { *isDone = true; };
    const Until finished{[isDone] { return *isDone; }};
    const auto popups = GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
    for (const std::shared_ptr<UIMessageBoxViewModel>& popup : popups)
        popup->DialogResultProperty.Set(DialogResult::Close);
    UIViewManager::Instance()->SaveAndRelease(finish);
    co_await finished;
    Content::Trim();
}

}  // namespace VelmorGames
