#pragma once

#include <memory>
#include <vector>

namespace VelmorGames {

class Item;

// What a deed that takes something back has returned, in one popup: each thing of the bag once, heroes and
// gear one by one. With `isGearApart` the gear that a hero wore stands below the rest, else among it.
void ShowReturned(const std::vector<std::shared_ptr<Item>>& items, bool isGearApart);

}  // namespace VelmorGames
