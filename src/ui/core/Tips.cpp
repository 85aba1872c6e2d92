/*
 * Hands tips to UIViewManager, which shows and hides them; a text tip gets its icon name here.
 */
#include "ui/core/Tips.h"

#include <algorithm>

#include "ui/core/UIViewManager.h"

namespace VelmorGames {

void ShowTip(const std::string& text, HintSign sign) {
    constexpr struct {
        HintSign m_sign;
        const char* m_icon;
    } ICONS[] = {
        {HintSign::Lantern, "lantern-flame"},  {HintSign::Locked, "plain-padlock"},
        {HintSign::Coins, "two-coins"},        {HintSign::Gems, "cut-diamond"},
        {HintSign::Offline, "breaking-chain"}, {HintSign::Star, "round-star"},
    };
    // The search result is dereferenced without a comparison with the end, so each HintSign needs
    // its own row in ICONS.
    const auto& row = *std::ranges::find(ICONS, sign, [](const auto& icon) { return icon.m_sign; });
    UIViewManager::Instance()->LocalizeTips(text, std::string(row.m_icon));
}

void ShowItemTips(int itemId, SceneObject* target) {
    UIViewManager::Instance()->ShowItemTips(itemId, target);
}

void HideItemTips() {
    UIViewManager::Instance()->HideItemTips();
}

}  // namespace VelmorGames
