#include "ui/core/Tips.h"

#include "ui/core/UIViewManager.h"

namespace VelmorGames {

void ShowTip(const std::string& text, std::string_view sign) {
    UIViewManager::Instance()->LocalizeTips(text, std::string(sign));
}

std::string_view SignOf(std::string_view key) {
    // The first one that fits.
    constexpr struct {
        std::string_view m_word, m_sign;
    } SIGNS[] = {
        {"BLOCK", ""},  // what is in the way isn't locked
        {"LOCK", "plain-padlock"},
        {"NOT_YET_OPEN", "plain-padlock"},
        {"NETWORK_BACK", "lantern-flame"},
        {"NETWORK_", "breaking-chain"},
        {"SESSION_LOST", "breaking-chain"},
        {"NOT_ENOUGH", "two-coins"},
        {"CRYSTAL_LESS", "cut-diamond"},
        {"COST", "two-coins"},
        {"TRAINED", "round-star"},
    };
    for (const auto& row : SIGNS) {
        if (key.find(row.m_word) != std::string_view::npos) return row.m_sign;
    }
    return {};
}

void ShowItemTips(int itemId, SceneObject* target) {
    UIViewManager::Instance()->ShowItemTips(itemId, target);
}

void HideItemTips() {
    UIViewManager::Instance()->HideItemTips();
}

}  // namespace VelmorGames
