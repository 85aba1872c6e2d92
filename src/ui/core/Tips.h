#pragma once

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
// `sign` is the icon before the text, a lantern unless told.
void ShowTip(const std::string& text, std::string_view sign = {});
// What suits a text with that key.
std::string_view SignOf(std::string_view key);
// The language's text of a key, or of an id of the text tables, its placeholders filled.
template <class... Args>
void ShowPrompt(std::string_view key, const Args&... args) {
    ShowTip(LanguageManager::GetText(key, args...), SignOf(key));
}
template <class... Args>
void ShowPrompt(int textId, const Args&... args) {
    ShowTip(LanguageManager::GetText(textId, args...));
}

// What an item is, beside the widget that is being pressed.
void ShowItemTips(int itemId, platform::SceneObject* target);
void HideItemTips();

}  // namespace VelmorGames
