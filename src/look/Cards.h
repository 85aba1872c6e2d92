#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/render/Palette.h"
#include "platform/render/UiPainter.h"

// The colours and signs of cards, and what shows up on many screens: cards, items, gems, badges.
namespace look {

using namespace platform;

// The back of a tile.
enum class Quality : uint8_t { White, Green, Blue, Purple, Gold, Red, Rainbow, Count };
// The paint of its carving, by the game's own numbers.
enum class Element : uint8_t { Neutral, Gift, Life, Machine, YoungGods, OldGods, Count };
// The outline of its badge and token, by the game's own numbers.
enum class Profession : uint8_t { None, Tank, Guard, Firepower, Sniper, Support, Blade, Count };

ColourPair ColoursOf(Quality quality);
ColourPair ColoursOf(Element element);
std::string_view IconOf(Element element);
std::string_view IconOf(Profession profession);
// By their names in the tables of pictures: "gold", "life", "sniper".
std::optional<Quality> FindQuality(std::string_view name);
std::optional<Element> FindElement(std::string_view name);
std::optional<Profession> FindProfession(std::string_view name);

struct CardLook {
    Quality quality = Quality::White;
    bool isPlus = false;  // with a brass bead
    Element element = Element::Neutral;
    Profession profession = Profession::None;
    bool isSecondForm = false;
    std::string_view icon{};
    std::string_view name{}, level{};
    bool isMissing = false;  // not owned: an unlit plate with the icon as a silhouette
};

// All fill `rect` as far as their shape allows, and stay sharp at any size.
void PaintCard(UiPainter& paint, const Rect& rect, const CardLook& look);  // 1 wide, 1.34 high
// In the player's hand during a battle: no texts, but the cost.
void PaintHandCard(UiPainter& paint, const Rect& rect, const CardLook& look, std::string_view cost,
                   bool isTooDear);
void PaintItem(UiPainter& paint, const Rect& rect, std::string_view icon, Quality quality, ColourPair colours,
               std::string_view count = {});
void PaintGem(UiPainter& paint, const Rect& rect, Element element);
void PaintBadge(UiPainter& paint, const Rect& rect, Profession profession, bool isSecondForm = false);
void PaintBadge(UiPainter& paint, const Rect& rect, Profession profession, Colour plate, Colour icon);
// The parts of a card, for widgets that put pictures and texts of their own between them.
void PaintCardBack(UiPainter& paint, const Rect& rect, Quality quality);
void PaintCardFace(UiPainter& paint, const Rect& rect);
void PaintCardHollow(UiPainter& paint, const Rect& rect);
void PaintBead(UiPainter& paint, const Rect& rect);  // the brass "+"
void PaintDisc(UiPainter& paint, const Rect& rect, std::string_view icon, ColourPair colours,
               Colour iconColour, Colour rim);

// The plate behind cards and items alone, for frames that are put around other pictures.
BoxLook PlateOf(Quality quality, float radius);
// One line in the middle of `rect`, smaller if it has to be.
void PaintCaption(UiPainter& paint, const Rect& rect, std::string_view text, float size, Colour colour,
                  float outline = 0, Colour outlineColour = {0, 0, 0, 1});

}  // namespace look
