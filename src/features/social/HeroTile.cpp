/*
 * Puts a hero's pictures into linked images that a template may lack. Show reads what belongs to
 * the hero (profession, faction, avatar) from the card's template, and what depends on the copy
 * owned (frame, background, line) from the card's quality. ShowHead and ShowGender stand apart
 * from the tile and keep no state.
 */
#include "features/social/HeroTile.h"

#include "config/ConfigManager.h"
#include "session/model/Card.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr const char* FACTIONS = "small_faction";

// Tested from the top down: Purple and better give 2, exactly Blue up to just below Purple gives
// 1, the rest 0.
size_t TierOf(int quality) {
    if (quality >= static_cast<int>(CardQuality::Purple)) return 2;
    return quality >= static_cast<int>(CardQuality::Blue) ? 1 : 0;
}

void ShowTier(Image* image, const std::vector<std::string>& pictures, int quality) {
    // A list too short for the tier leaves the image as it was: with two pictures, tier 2 changes
    // nothing.
    if (const size_t tier = TierOf(quality); tier < pictures.size()) ShowTexture(image, pictures[tier]);
}

}  // namespace

void HeroTile::Describe(Description& d) {
    d.Link("imgProfession", imgProfession, platform::Optional)
        .Link("imgFaction", imgFaction, platform::Optional)
        .Link("imgQuality", imgQuality, platform::Optional)
        .Link("imgAvatar", imgAvatar, platform::Optional)
        .Link("imgBackground", imgBackground, platform::Optional)
        .Link("imgLine", imgLine, platform::Optional)
        .Field("sptBackgrounds", sptBackgrounds)
        .Field("sptLines", sptLines);
}

void HeroTile::Show(const Card& card) const {
    const Template::HeroTemplateX& hero = *card.Template();
    ShowSprite(imgProfession, ATLAS_NAME_CARD, ProfessionSprite(hero.Profession));
    ShowSprite(imgFaction, FACTIONS, Format("zhenying_book_{0}", hero.Elemental));
    ShowSprite(imgQuality, ATLAS_NAME_CARD, LookOf(card.Quality()).m_background);
    ShowTexture(imgAvatar, std::string(hero.Icon));
    ShowTier(imgBackground, sptBackgrounds, card.Quality());
    ShowTier(imgLine, sptLines, card.Quality());
}

void ShowHead(int headIconId, Image* head, SceneObject* plainHead) {
    const auto* const hero = ConfigManager::Instance().FindHeroTemplate(headIconId);
    SetShown(plainHead, !hero);
    ShowTexture(head, hero ? std::string(hero->Icon) : "");
}

void ShowGender(Image* image, const std::vector<std::string>& icons, Protocol::GenderEnum gender) {
    if (!image) return;
    const auto place = static_cast<size_t>(gender);
    // With two icons, places 0 and 1 show and 2 hides the object. A negative gender turns into a
    // huge size_t and hides it too.
    image->Object()->SetActive(place < icons.size());
    if (place < icons.size()) image->SetIcon(icons[place]);
}

}  // namespace VelmorGames
