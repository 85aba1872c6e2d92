#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "platform/math/Colour.h"

namespace platform {
class Image;
}

namespace VelmorGames {

class Card;

constexpr const char* ATLAS_NAME_COMMON = "CommonAtlas";
constexpr const char* ATLAS_NAME_CARD = "CardAtlas";
constexpr const char* ATLAS_ITEM_FARME = "ItemFrameAtlas";

// How pictures come onto screens and widgets. Those that aren't there are passed over.
//
// One without a name leaves an empty place.
void ShowSprite(platform::Image* image, const std::string& atlas, const std::string& sprite);
void ShowTexture(platform::Image* image, const std::string& address);
// An effect's template, once, over the screens.
void PlayEffectScreen(const std::string& address);
void SetShown(SceneObject* object, bool isShown);
void SetShown(const Component* component, bool isShown);
// One of an object's children, the others hidden. They begin anew after the last.
void ShowChild(const SceneObject* object, size_t index);
// What a text goes back to: the colour of its style.
inline constexpr platform::Colour OWN_COLOUR{1, 1, 1, -1};

// The marks of a hero's profession and faction.
void ShowCardSigns(const Card& card, platform::Image* profession, platform::Image* faction);
// Of an equipment piece, when the tables have that profession.
void ShowProfession(platform::Image* image, int profession);
// As many as it can have, lit as far as it has got.
void ShowStars(const std::vector<Link<platform::Image>>& stars, int level, int maxLevel);
// "Lv. 12": of the mind link, in its own colour, where that lends one.
std::string LevelText(const Card& card, bool isShowMindlinkLevel = true);

}  // namespace VelmorGames
