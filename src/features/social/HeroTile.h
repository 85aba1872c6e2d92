#pragma once

#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"
#include "protocol/records.h"

namespace VelmorGames {

class Card;

// The pictures on tiles and rows with somebody's hero. A template may leave out any of them.
class HeroTile {
public:
    void Describe(Description& d);
    void Show(const Card& card) const;
    platform::Image* Quality() const { return imgQuality; }

private:
    Link<platform::Image> imgProfession, imgFaction, imgQuality, imgAvatar, imgBackground, imgLine;
    // Of the hero's colour: up to green, blue, and better.
    std::vector<std::string> sptBackgrounds, sptLines;
};

// The head of the hero whose picture a player has chosen, or a plain one.
void ShowHead(int headIconId, platform::Image* head, SceneObject* plainHead);
// One of the icons by gender; nothing for who keeps it a secret.
void ShowGender(platform::Image* image, const std::vector<std::string>& icons, Protocol::GenderEnum gender);

}  // namespace VelmorGames
