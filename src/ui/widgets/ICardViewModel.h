#pragma once

#include <memory>

#include "platform/rx/Property.h"

namespace VelmorGames {

class Card;

// A view model that shows one card after the other. Parts of its view follow the card by themselves.
class ICardViewModel {
public:
    virtual ~ICardViewModel() = default;
    virtual platform::Property<std::shared_ptr<Card>>& GetCardProperty() = 0;
};

}  // namespace VelmorGames
