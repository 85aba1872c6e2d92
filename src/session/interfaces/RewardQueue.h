#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "session/interfaces/Provided.h"

namespace VelmorGames {

class Card;
class Item;

// Announces gains one after another. The reward popup queue implements it.
class RewardQueue : public Provided<RewardQueue> {
public:
    virtual ~RewardQueue() = default;

    // These only queue.
    virtual void PushNewCard(const std::shared_ptr<Card>& /*card*/) {}
    virtual void PushPlayerLevelUp(int /*oldLevel*/, int /*newLevel*/) {}
    virtual void PushVipLevelUp(int /*oldLevel*/, int /*newLevel*/) {}
    virtual void PushTimeLimitPackage(int64_t /*endTime, Unix milliseconds*/) {}
    virtual void PushRewardList(const std::vector<std::shared_ptr<Item>>& /*list*/, bool /*isDecompose*/) {}

    // Shows the next one unless one is being shown.
    virtual void PopAction() {}
    // Forgets everything: the player logs out.
    virtual void Shutdown() {}
};

}  // namespace VelmorGames
