#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/services/LanguageManager.h"

namespace platform {
class SceneObject;
}

namespace VelmorGames {

// Lines that float over the screen for a moment and go by themselves.
//     ShowTip(HintFor(training));
//     ShowPrompt("UI_CARDPACK_EXTEND_LIMIT_HINT");
//     ShowPrompt(HintSign::Gems, "TEXT_CRYSTAL_LESS");
enum class HintSign : uint8_t { Lantern, Locked, Coins, Gems, Offline, Star };  // the icon before the text
void ShowTip(const std::string& text, HintSign sign = HintSign::Lantern);
// The language's text of a key, or of an id of the text tables, its placeholders filled.
template <class... Args>
void ShowPrompt(std::string_view key, const Args&... args) {
    ShowTip(LanguageManager::GetText(key, args...));
}
template <class... Args>
void ShowPrompt(int textId, const Args&... args) {
    ShowTip(LanguageManager::GetText(textId, args...));
}

template <class... Args>
void ShowPrompt(HintSign sign, std::string_view key, const Args&... args) {
    ShowTip(LanguageManager::GetText(key, args...), sign);
}

// What an item is, beside the widget that is being pressed.
void ShowItemTips(int itemId, platform::SceneObject* target);
void HideItemTips();

}  // namespace VelmorGames
