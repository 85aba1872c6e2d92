#include "app/lobby/Lobby.h"

#include "app/lobby/UIHeroHall.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/LanguageManager.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/SceneFlow.h"
#include "session/net/NetManager.h"
#include "ui/core/Screens.h"
#include "ui/core/UIViewManager.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {
namespace {

constexpr float PATIENCE = 10;  // seconds

}  // namespace

bool LobbyPlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    return false;
}

void LobbyScene::OnGamePlayerStart() {
    Scene::OnGamePlayerStart();
    OnEvent<NetStateChangedEvent>()
        .Subscribe([this](const NetStateChangedEvent& event) { OnNetStateChanged(event); })
        .EndWith(Disposer());
    NetManager::Instance()->OnRecvReconnectMessage.Subscribe([this] { OnReconnected(); }).EndWith(Disposer());
    RewardQueue::Current().PopAction();  // what has been gained elsewhere
}

void LobbyScene::OnNetStateChanged(const NetStateChangedEvent& event) {
    if (m_hasGivenUp || event.ServerState == ServerState::Error) return;
    // Nobody knocks at the login server again but the player.
    if (event.ServerType == ServerType::Login) return GiveUp();
    if (!m_patience.IsEnded()) return;
    ShowPrompt("NETWORK_LOST");
    m_patience = After(this, PATIENCE, [this] { GiveUp(); });
}

void LobbyScene::OnReconnected() {
    if (m_patience.IsEnded()) return;
    m_patience.End();
    ShowPrompt("NETWORK_BACK");
}

void LobbyScene::GiveUp() {
    m_patience.End();
    m_hasGivenUp = true;
    NetManager::Instance()->Logout(false);
    AskPopup<UIPopupConfirmViewModel>(
        [](UIPopupConfirmViewModel& popup) {
            popup.TitleTextID = LanguageManager::TITLE_REMINDER;
            popup.ContentTextKey = "NETWORK_UNREACHABLE";
            popup.ConfirmTextKey = "BUTTON_TRY_AGAIN";
            popup.HideCancelButton = true;
        },
        [](DialogResult) { SceneFlow::Current().OpenEntry(); });
}

Routine LobbyPlayerLoader::LoadScene(LobbyScene*, LobbyPlayer* player, ProgressDelegate progress) {
    UIViewManager& views = *UIViewManager::Instance();
    const auto isDone = std::make_shared<bool>(false);
    const std::function<void()> finish = [isDone] { *isDone = true; };
    const Until finished{[isDone] { return *isDone; }};

    progress(0.3f, "");
    views.Restore(finish, false);
    co_await finished;
    progress(0.6f, "");
    if (!views.HasScreen<UIHeroHallController>()) {
        *isDone = false;
        if (OpenScreen<UIHeroHallViewModel>(nullptr, {.PlayEnterEffects = false}, finish)) co_await finished;
    }
    // Down to the screen that was asked for, or to a new one.
    const auto* const settings = dynamic_cast<const LobbyPlayerSettings*>(player->Settings().get());
    if (settings && !settings->ScreenType.empty()) {
        *isDone = false;
        views.RevokeToTargetScreen(settings->ScreenType + "Controller", finish, {.PlayEnterEffects = false, .PlayExitEffects = false});
        co_await finished;
    }
    progress(1, "");
    co_await NextFrame();
    views.HideLoading();
}

Routine LobbyPlayerLoader::UnloadScene(LobbyScene*, LobbyPlayer*, ProgressDelegate) {
    const auto isDone = std::make_shared<bool>(false);
    const std::function<void()> finish = [isDone] { *isDone = true; };
    const Until finished{[isDone] { return *isDone; }};
    const auto popups = GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
    for (const std::shared_ptr<UIMessageBoxViewModel>& popup : popups)
        popup->DialogResultProperty.Set(DialogResult::Close);
    UIViewManager::Instance()->SaveAndRelease(finish);
    co_await finished;
}

}  // namespace VelmorGames
