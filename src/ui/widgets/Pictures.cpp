/*
 * Puts pictures on screens, and shows or hides what holds them. ShowSprite and ShowTexture switch
 * the object by whether there is a name and leave the loading to UIViewManager. The functions for
 * cards build on that: a record that isn't found becomes an empty name, which hides the picture.
 */
#include "ui/widgets/Pictures.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Image.h"
#include "session/model/Card.h"
#include "ui/core/UIViewManager.h"
#include "ui/widgets/CardKinds.h"

namespace VelmorGames {
namespace {

const std::string PROFESSIONS = "small_profession", FACTIONS = "small_faction";
constexpr const char* MIND_LINK_COLOUR = "<color=#67B3F3>";

}  // namespace

void ShowSprite(Image* image, const std::string& atlas, const std::string& sprite) {
    if (!image) return;
    // An empty name loads nothing, so the image keeps its last sprite while it is hidden.
    image->Object()->SetActive(!sprite.empty());
    if (!sprite.empty()) UIViewManager::Instance()->LoadSprite(image, atlas, sprite);
}

void ShowTexture(Image* image, const std::string& address) {
    if (!image) return;
    image->Object()->SetActive(!address.empty());
    if (!address.empty()) UIViewManager::Instance()->LoadTexture(image, address);
}

void PlayEffectScreen(const std::string& address) {
    UIViewManager::Instance()->PlayEffectScreen(address);
}

void SetShown(SceneObject* object, bool isShown) {
    if (object) object->SetActive(isShown);
}

void SetShown(const Component* component, bool isShown) {
    if (component) component->Object()->SetActive(isShown);
}

// The index wraps: with three children, 4 shows the one at 1. Without children the loop doesn't
// run, so nothing is divided by zero. The object itself must not be null.
void ShowChild(const SceneObject* object, size_t index) {
    const std::vector<SceneObject*>& children = object->Children();
    for (size_t i = 0; i < children.size(); ++i)
        children[i]->SetActive(i == index % children.size());
}

void ShowCardSigns(const Card& card, Image* profession, Image* faction) {
    const Template::HeroTemplateX* const hero = card.Template();
    ShowSprite(profession, PROFESSIONS, hero ? ProfessionSprite(hero->Profession) : "");
    ShowSprite(faction, FACTIONS, hero ? FactionSprite(hero->Elemental) : "");
}

// The id goes through the tables first, so that an unknown one hides the image.
void ShowProfession(Image* image, int profession) {
    const auto* const record = ConfigManager::Instance().FindProfessionTemplate(profession);
    ShowSprite(image, ATLAS_NAME_CARD, record ? ProfessionSprite(record->Id) : "");
}

// With level 3, maxLevel 5 and six images, the first three are lit, the next two are dark and the
// last is hidden.
void ShowStars(const std::vector<Link<Image>>& stars, int level, int maxLevel) {
    for (size_t i = 0; i < stars.size(); ++i) {
        const int place = static_cast<int>(i);
        ShowSprite(stars[i], ATLAS_NAME_CARD, place < level ? "star" : "star_di");
        // Has to follow ShowSprite, which shows the object again for any sprite with a name.
        SetShown(stars[i], place < maxLevel);
    }
}

std::string LevelText(const Card& card, bool isShowMindlinkLevel) {
    // A mind link level below 1 counts as none, and the card's own level is written.
    if (isShowMindlinkLevel && card.MindLinkLevel() >= 1)
        return MIND_LINK_COLOUR + LanguageManager::GetText("UI_LEVEL", card.MindLinkLevel());
    return LanguageManager::GetText("UI_LEVEL", card.Level());
}

}  // namespace VelmorGames
