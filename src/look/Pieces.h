#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "look/Cards.h"
#include "platform/render/World.h"

// The pieces of the board game: tiles, stones, houses and the table that they stand on.
//
// One cell of the field is 1 wide. A piece stands around its own origin with its foot at height 0 and looks
// at the player, who sits at negative z. Equal looks share one model.
namespace look {

struct TileLook {
    std::string icon = "lion";
    Element element = Element::Neutral;
    Quality quality = Quality::White;
    Profession profession = Profession::Firepower;

    bool operator==(const TileLook&) const = default;
};

enum class StoneShape : uint8_t { Round, Egg, Hexagon, Triangle, Boss };
struct StoneLook {
    std::string icon = "imp-laugh";
    StoneShape shape = StoneShape::Round;
    float hover = 0;  // how high it flies
    bool hasRim = false;

    bool operator==(const StoneLook&) const = default;
};

std::shared_ptr<const Model> HeroTile(const TileLook& look);
std::shared_ptr<const Model> MonsterStone(const StoneLook& look);

// The wooden tray with its cells. Its nearest row is at z = 0, the middle column at x = 0.
struct BoardLook {
    enum class Cell : uint8_t { Field, Lane, Ground, Gap };  // Ground: the bare table
    enum class Arrow : uint8_t { None, Near, Far, Left, Right };

    int columns = 7, rows = 11;
    std::vector<Cell> cells{};    // the nearest row first, from left to right; Field where it ends
    std::vector<Arrow> arrows{};  // the same, where the lane leads
    Colour cloth = Colour::Hex(0x32768A);
    float gap = 0.05f;  // between two pieces of cloth
};
std::shared_ptr<const Model> Board(const BoardLook& look);

// The land of a chapter: a lane that winds from the player into the distance, from stage to stage, among
// blocks of cloth with trees and ponds. Beyond the stage that the player has got to it lies in the dark.
struct ChapterLook {
    int stages = 12;
    int current = 0;  // counted from 0
    Colour cloth = Colour::Hex(0x7A66A4);

    bool operator==(const ChapterLook&) const = default;
};
std::shared_ptr<const Model> ChapterLand(const ChapterLook& look);
// Where a stage lies.
Vec3 StagePlace(int stage);

// A model by its content address, as "models.txt" says: "Heroes/bruna", "Monsters/evil_bat", "Scenery/tree".
// One that the table lacks is a tile with the icon whose name comes closest.
std::shared_ptr<const Model> FindModel(std::string_view address);

}  // namespace look
