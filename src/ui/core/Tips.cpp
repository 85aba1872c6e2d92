#include "ui/core/Tips.h"

#include "ui/core/UIViewManager.h"

namespace VelmorGames {

void ShowTip(const std::string& text) {
    UIViewManager::Instance()->LocalizeTips(text);
}

void ShowItemTips(int itemId, SceneObject* target) {
    UIViewManager::Instance()->ShowItemTips(itemId, target);
}

void HideItemTips() {
    UIViewManager::Instance()->HideItemTips();
}

}  // namespace VelmorGames
