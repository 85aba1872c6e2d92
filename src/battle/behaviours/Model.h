#pragma once

#include <memory>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"

namespace VelmorGames {

class Card;

// Only shows a card's hero, beside the fight.
class Model : public Actor {
    VELMOR_CLASS(Model);
    using Actor::Actor;

    bool Initialize() override;
    void SetSpawnInfo(std::shared_ptr<Card> card) { m_spawnInfo = std::move(card); }
    const std::shared_ptr<Card>& GetSpawnInfo() const { return m_spawnInfo; }
    void SetVisible(bool isVisible);

private:
    std::shared_ptr<Card> m_spawnInfo;
};

}  // namespace VelmorGames
