#pragma once

#include <string>

namespace platform {
class Image;
class Label;
class LocalImage;
}  // namespace platform

namespace VelmorGames {

class AttrItemView;
struct CardPropertyAttribute;
class Equip;
namespace Template {
struct EquipValueTemplate;
}

// In the colour of the piece's quality.
std::string InQualityColour(const Equip& equip, const std::string& text);
// Quality and profession of a piece, wherever a screen tells them.
void ShowGearKind(const Equip& equip, platform::Label* quality, platform::LocalImage* qualityImage,
                  platform::Label* profession, platform::Image* professionImage);
// One property of a piece, and what it rises to with `then`, if it does; `then` may be null.
void ShowStep(AttrItemView& row, const CardPropertyAttribute& now, const Template::EquipValueTemplate* then);

}  // namespace VelmorGames
