#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

enum class TextColumn { ChineseSimplified, English, ChineseTraditional };

// The texts that stand in the tables. Implemented by whoever loads those.
class ITextTable {
public:
    virtual ~ITextTable() = default;
    // Null for an unknown id.
    virtual const std::string* FindText(int textId, TextColumn column) const = 0;
    // The id of a property's name; 0 when there is none.
    virtual int FindPropertyNameText(int propertyType) const = 0;
};

// Every text that the player sees: by key ("UI_MSG_NOT_ENOUGH") from the language's file, or by
// number from the tables.
//     LanguageManager::GetText("UI_MSG_LEVEL", level)
//     LanguageManager::GetText(LanguageManager::BUTTON_OK)
class LanguageManager : public SystemServiceComponent<LanguageManager> {
    VELMOR_CLASS(LanguageManager);

    static constexpr int BUTTON_OK = 101000055;
    static constexpr int BUTTON_CONFIM = 101000056;
    static constexpr int BUTTON_YES = 101000057;
    static constexpr int BUTTON_NO = 101000058;
    static constexpr int BUTTON_CANCEL = 101000059;
    static constexpr int BUTTON_COLLECT = 101000075;
    static constexpr int TITLE_REMINDER = 101000079;
    static constexpr int BUTTON_GO = 101000086;
    static constexpr int BUTTON_UNFINISH = 101000087;
    static constexpr int BUTTON_FINISH = 101000088;
    static constexpr int MSG_ERROR = 101000129;

    // An unknown key is logged and reads as "". Without values the text comes as it stands.
    static std::string GetText(std::string_view key);
    template <class First, class... Args>
    static std::string GetText(std::string_view key, const First& first, const Args&... args) {
        return Format(GetText(key), first, args...);
    }
    // "" for an unknown id and in a language that the tables lack.
    static std::string GetText(int textID);
    template <class First, class... Args>
    static std::string GetText(int textID, const First& first, const Args&... args) {
        return Format(GetText(textID), first, args...);
    }
    static std::string GetPropertyName(int propertyType);

    static const std::string& GetLanguage();
    static std::vector<std::string> GetLanguages();
    static bool IsEnglish() { return GetLanguage() == "English"; }
    // Once the language's file has come. Without one the present language stays.
    void SetLanguage(const std::string& language);

    // Null for none. Not owned.
    static void SetTextTable(const ITextTable* table);

    Routine SetupAsync() override;

private:
    DebugLogger m_logger{"LanguageManager"};
};

}  // namespace VelmorGames
