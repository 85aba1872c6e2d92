/*
 * Looks up a hero by its id and shows that hero's picture on a plate, or the default head alone
 * when the config has no such hero. A click with button 0 raises OnAvatarClick, and other buttons
 * are ignored.
 */
#include "ui/widgets/UIPlayerAvatarComponent.h"

#include "config/ConfigManager.h"
#include "framework/util/Format.h"
#include "platform/ui/Image.h"
#include "ui/core/Links.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void UIPlayerAvatarComponent::Describe(Description& d) {
    VELMOR_LINKS(d, iconAvatar, iconQuality, defaultAvatar);
}

void UIPlayerAvatarComponent::SetHead(int headIconId) {
    const auto* const hero = ConfigManager::Instance().FindHeroTemplate(headIconId);
    SetShown(defaultAvatar, !hero);
    SetShown(iconAvatar, hero != nullptr);
    SetShown(iconQuality, hero != nullptr);
    if (!hero) return;
    // Each colour has two qualities, and its plate the number of the lower one.
    const int plate = hero->DefaultClass % 2 ? hero->DefaultClass : hero->DefaultClass - 1;
    ShowTexture(iconAvatar, hero->Icon);
    // A DefaultClass of 4 is even and becomes 3, and 3 stays 3, so both draw "dise_3".
    ShowSprite(iconQuality, ATLAS_NAME_CARD, Format("dise_{0}", plate));
}

void UIPlayerAvatarComponent::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0) OnAvatarClick.Raise();
}

}  // namespace VelmorGames
