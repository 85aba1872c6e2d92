#pragma once

#include <memory>

namespace VelmorGames {

class Item;

// A tile that can show whatever a player owns or wins. Lists and popups clone a template that has one.
class IItemCell {
public:
    virtual ~IItemCell() = default;
    virtual void ShowItem(const std::shared_ptr<Item>& item) = 0;
};

}  // namespace VelmorGames
