/*
 * Chooses the language at start-up, loads its file and answers lookups of texts. Setup registers
 * the languages found among the content keys, makes one current, parses its file and then clones
 * the phrase objects. Texts by key come from Localisation, those by number from a table that is
 * handed in from outside. Both kinds follow the one current language that Localisation holds.
 */
#include "framework/services/LanguageManager.h"

#include "framework/services/GameSettings.h"
#include "platform/content/Content.h"
#include "platform/local/Localisation.h"
#include "platform/store/Store.h"

namespace VelmorGames {
namespace {

constexpr const char* PREFS_LANGUAGE = "PrefsLanguage";
constexpr std::string_view FOLDER = "Localized/", PHRASES = "Localized_Phrases";

// Null until SetTextTable is called, and lookups by number then give "". Its owner must set null
// before destroying the table.
const ITextTable* s_table = nullptr;

// For the static lookups, which have no instance and so can't use m_logger.
const DebugLogger& Logger() {
    static const DebugLogger logger("LanguageManager");
    return logger;
}

// Every language that has a file: "Localized/English.csv".
void RegisterLanguages() {
    for (const std::string& key : Content::Keys()) {
        // "Localized/English.csv" becomes "Localized/English", and without the folder "English". A
        // file in a deeper folder still holds a slash then and is left out.
        const std::string_view name = std::string_view(key).substr(0, key.rfind('.'));
        if (!name.starts_with(FOLDER) || !key.ends_with(".csv")) continue;
        const std::string_view language = name.substr(FOLDER.size());
        if (language.find('/') == std::string_view::npos) Localisation::Register(language);
    }
}

// The player's stored choice comes first, then the configured default, then English. The settings
// service may not exist yet, hence the test for null.
std::string FirstLanguage() {
    std::string language = Store::GetText(PREFS_LANGUAGE);
    const GameSettings* const settings = GameSettings::Instance();
    if (language.empty() && settings) language = settings->DefaultLanguage;
    return language.empty() ? "English" : language;
}

}  // namespace

Routine LanguageManager::SetupAsync() {
    RegisterLanguages();
    const std::string language = FirstLanguage();
    // A stored or configured language need not have a file among the keys, so it is registered
    // here in its own right.
    Localisation::Register(language);
    // Done before the file is awaited, so texts by number already follow this language in the
    // meantime.
    Localisation::SetCurrent(language);

    LoadHandle<TextAsset> file = Content::Load<TextAsset>(std::string(FOLDER) + language);
    co_await file;
    if (const std::shared_ptr<TextAsset> texts = file.Result()) Localisation::Parse(language, texts->Text());
    file.Release();

    co_await Content::LoadAll<SceneObject>(std::string(PHRASES),
                                           [this](const AssetPointer<SceneObject>& phrase) {
                                               Clone(phrase, Object())->SetName(phrase->Name());
                                           });
}

void LanguageManager::SetLanguage(const std::string& language) {
    // The answer comes later, so the callback holds its own copy of the name rather than the
    // caller's reference.
    Content::Load<TextAsset>(std::string(FOLDER) + language)
        .Then(this, [this, language](const LoadHandle<TextAsset>& file) {
            const std::shared_ptr<TextAsset> texts = file.Result();
            if (!texts) {
                m_logger.ErrorFormat("No texts for {0}, {1} stays", language, GetLanguage());
                return;
            }
            // Must be compared before SetCurrent, after which both names would be equal and the
            // choice would never be stored.
            const bool isChoice = language != GetLanguage();
            Localisation::Parse(language, texts->Text());
            Localisation::SetCurrent(language);
            if (!isChoice) return;  // only newer texts
            Store::SetText(PREFS_LANGUAGE, language);
            Store::Save();
        });
}

const std::string& LanguageManager::GetLanguage() {
    return Localisation::Current();
}

std::vector<std::string> LanguageManager::GetLanguages() {
    return Localisation::Languages();
}

std::string LanguageManager::GetText(std::string_view key) {
    if (const std::string* const text = Localisation::Find(key)) return *text;
    Logger().ErrorFormat("Can't find key[{0}]", key);
    return {};
}

void LanguageManager::SetTextTable(const ITextTable* table) {
    s_table = table;
}

std::string LanguageManager::GetText(int textID) {
    const std::string& language = GetLanguage();
    if (!s_table || language == "Japanese") return {};
    // Each language other than English, Traditional and Japanese reads the simplified column, a
    // newly added one too.
    const TextColumn column = language == "English"       ? TextColumn::English
                              : language == "Traditional" ? TextColumn::ChineseTraditional
                                                          : TextColumn::ChineseSimplified;
    const std::string* const text = s_table->FindText(textID, column);
    return text ? *text : std::string();
}

std::string LanguageManager::GetPropertyName(int propertyType) {
    // No table and no name both give 0, so a text with the number 0 is never looked up.
    const int text = s_table ? s_table->FindPropertyNameText(propertyType) : 0;
    return text != 0 ? GetText(text) : std::string();
}

}  // namespace VelmorGames
