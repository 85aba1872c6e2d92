/*
 * Checks at each update whether a player is active, and shows the picture while there is none or
 * it is an EnterPlayer.
 */
#include "app/start/Title.h"

#include "app/start/EnterPlayer.h"
#include "framework/kernel/GameManager.h"
#include "platform/template/Description.h"

namespace VelmorGames {

void TitleView::Describe(Description& d) {
    d.Link("picture", picture);
}

void TitleView::OnUpdate() {
    picture->SetActive(!GameManager::GetActivePlayer<IGamePlayer>() ||
                       GameManager::GetActivePlayer<EnterPlayer>());
}

}  // namespace VelmorGames
