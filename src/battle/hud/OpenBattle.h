#pragma once

#include <memory>

#include "framework/kernel/GameManager.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {

// Leaves where the player is, behind the loading screen, for the battle of these settings:
//     OpenBattle<PVEPlayer>(settings);
template <class TPlayer, class Settings>
void OpenBattle(const std::shared_ptr<Settings>& settings) {
    settings->SetNeedLoadSceneObject(true);
    UIViewManager::Instance()->ShowLoading(
        [settings] { GameManager::Instance()->OpenPlayer<TPlayer>(settings); });
}

}  // namespace VelmorGames
