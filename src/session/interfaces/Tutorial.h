#pragma once

#include <cstdint>
#include <vector>

#include "session/interfaces/Provided.h"

namespace VelmorGames {

namespace Protocol {
struct PlayerAllInfoProto_GuideInfoProto;
}

// The guide manager implements it.
class Guides : public Provided<Guides> {
public:
    virtual ~Guides() = default;

    // After every full state.
    virtual void Init(const Protocol::PlayerAllInfoProto_GuideInfoProto& /*info*/) {}
    virtual void RefreshGuideList(const std::vector<int32_t>& /*guideIds*/, bool /*isComplete*/) {}
    virtual void Shutdown() {}
};

// The story manager implements it.
class Story : public Provided<Story> {
public:
    virtual ~Story() = default;

    // True while a new player's first battle is unfinished. With `first` it has then started that battle.
    virtual bool CheckNewPlayer(bool /*first*/) { return false; }
    virtual void Shutdown() {}
};

}  // namespace VelmorGames
